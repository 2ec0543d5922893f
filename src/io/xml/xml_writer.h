#pragma once

#include "text/string.h"

/// Makes text safe between quotes and tags: the six characters of `YXMLEntities` become references.
///
/// What no encoding can write is left out: half a surrogate pair would swallow the character behind
/// it, and the private characters for raw bytes could turn into a quote.
class YXMLEscaper {
 public:
  static YString Escape(const YString& text);
};
