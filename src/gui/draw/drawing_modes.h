#pragma once

#include <cstdint>
#include <string_view>

#include "text/enum_identifiers.h"
#include "text/string.h"

/// How pictures, texts and controls are laid out and drawn, as settings and definitions name it.

enum class YHorizontalObjectLayout : int32_t { Left, Center, Right };
constexpr std::string_view kHorizontalObjectLayoutNames[] = {"Left", "Center", "Right"};
constexpr YEnumIdentifiers GetIdentifiers(YHorizontalObjectLayout) {
  return YEnumIdentifiers(kHorizontalObjectLayoutNames);
}

enum class YVerticalObjectLayout : int32_t { Top, Center, Bottom };
constexpr std::string_view kVerticalObjectLayoutNames[] = {"Top", "Center", "Bottom"};
constexpr YEnumIdentifiers GetIdentifiers(YVerticalObjectLayout) {
  return YEnumIdentifiers(kVerticalObjectLayoutNames);
}

/// Where a content stands in its rectangle: one horizontal and one vertical place, added.
enum YAlignment : uint8_t {
  YAlignCenter = 0,
  YAlignLeft = 1,
  YAlignRight = 2,
  YAlignTop = 4,
  YAlignBottom = 8,
};
/// "center,center" when the text is empty; throws for a text that names no alignment.
YAlignment YParseAlignment(const YString& text);

enum class YBitmapFill : uint8_t { Stretch, HPattern, VPattern, Pattern };
/// "Stretch" when the text is empty; throws for a text that names no way to fill.
YBitmapFill YParseBitmapFill(const YString& text);

/// How drawn pixels meet what is there.
enum class YColorOp : int32_t {
  None,
  AlphaBlend,
  Modulate,
  Copy,
  Overlay,
  Color,
  Invert,
  Add,
  Subtract,
  Lighten,
  Darken,
  Difference,
  IncreaseContrast,
  DecreaseContrast,
  LightenByContrast,
  DarkenByContrast,
  AddAndOverflow
};
/// "Alphablend" when the text is empty; throws for a text that names no operation.
YColorOp YParseColorOp(const YString& text);
