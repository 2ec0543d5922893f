#pragma once

#include "text/string.h"

/// Turns a help text into HTML, in place. What help texts call a name or a value becomes a span of
/// that class; what HTML has, too, stays.
void YSTMLToHTML(YString& text);
