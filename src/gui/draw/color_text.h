#pragma once

#include "gui/draw/color.h"
#include "text/string.h"

/// Reads a colour as styles write it: RRGGBB, or RRGGBBAA for a text of eight characters. Reading
/// ends at what isn't a hexadecimal digit.
inline YColor ParseColorText(const YString& text) {
  const auto number = static_cast<uint64_t>(text.ToInteger(16));
  if (text.Length() != 8) return YColor::FromRGB(static_cast<uint32_t>(number));
  return YColor::FromRGB(static_cast<uint32_t>(number >> 8), static_cast<uint8_t>(number));
}

/// Writes it as RRGGBBAA.
inline YString ColorToText(YColor color) {
  const uint32_t number =
      static_cast<uint32_t>(color.red) << 24 | color.green << 16 | color.blue << 8 | color.alpha;
  return YString::FromInteger(number, 16, 8, u'0');
}
