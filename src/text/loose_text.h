#pragma once

#include <string_view>

#include "text/string.h"

/// Text from outside that should be UTF-8 but comes without a promise: plain text files, replies of
/// servers, names of files. Nothing is lost: a byte that belongs to no valid sequence becomes a
/// Latin-1 character, or, with `keepRaw`, the private character that the UTF-8 encoder turns back
/// into the same byte.
YString YDecodeLoosely(std::string_view bytes, bool keepRaw = false);
