#pragma once

#include <cstdint>

#include "text/string.h"

/// The walk over a text by character. Two UTF-16 units may make one: fonts, carets, wrapping and
/// deleting go by characters, while positions and edits count units.

constexpr bool YIsHighSurrogate(char16_t unit) {
  return (unit & 0xFC00) == 0xD800;
}
constexpr bool YIsLowSurrogate(char16_t unit) {
  return (unit & 0xFC00) == 0xDC00;
}

/// The character at `position`, which is inside the text. Half a pair counts as a character of its
/// own.
inline char32_t YCharacterAt(const YString& text, int32_t position) {
  const char32_t unit = text[position];
  if (!YIsHighSurrogate(text[position])) return unit;
  const char32_t low = text[position + 1];
  return YIsLowSurrogate(text[position + 1]) ? 0x10000 + ((unit & 0x3FF) << 10 | (low & 0x3FF))
                                             : unit;
}

/// Where the character behind the one at `position` starts, and where the one before it does. Both
/// stay inside the text.
inline int32_t YNextCharacter(const YString& text, int32_t position) {
  if (position >= text.Length()) return text.Length();
  const bool isPair = YIsHighSurrogate(text[position]) && YIsLowSurrogate(text[position + 1]);
  return position + (isPair ? 2 : 1);
}
inline int32_t YPreviousCharacter(const YString& text, int32_t position) {
  if (position <= 1) return 0;
  const bool isPair = YIsLowSurrogate(text[position - 1]) && YIsHighSurrogate(text[position - 2]);
  return position - (isPair ? 2 : 1);
}

/// Whether a character stands in its line. Control characters don't, but for the tab.
constexpr bool YTakesRoom(char32_t character) {
  return character >= u' ' || character == u'\t';
}
