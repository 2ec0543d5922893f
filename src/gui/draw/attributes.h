#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>

#include "gui/draw/color_text.h"
#include "gui/draw/drawing_modes.h"
#include "gui/draw/style_items.h"
#include "io/xml/xml_item.h"

/// Definitions may ask for this many columns, and as many rows.
constexpr int32_t kMostGridLines = 100;
/// No screen is longer. What is drawn has a picture of its own, so a control or a window that a
/// definition makes larger would only fill the memory.
constexpr int32_t kLongestSide = 8192;

/// Reads an attribute of a style or a window definition. Without one the value stays as it is,
/// since definitions inherit most of what they don't say. Numbers read as far as they go.
template <class T>
void ReadAttribute(const YXMLItem& item, const YString& name, T& value) {
  const YString* text = item.FindAttribute(name);
  if (!text) return;
  if constexpr (std::floating_point<T>) {
    value = static_cast<T>(text->ToDouble());
  } else if constexpr (std::same_as<T, bool>) {
    value = static_cast<uint8_t>(text->ToInteger()) != 0;
  } else if constexpr (sizeof(T) > 1 && std::integral<T>) {
    // Nothing is longer than this, and sums of such lengths stay in range.
    constexpr int64_t kLongest = 1 << 20;
    value = static_cast<T>(std::clamp(text->ToInteger(), -kLongest, kLongest));
  } else if constexpr (std::integral<T>) {
    value = static_cast<T>(text->ToInteger());
  } else if (text->IsEmpty()) {
    return;
  } else if constexpr (std::same_as<T, YColor>) {
    value = ParseColorText(*text);
  } else if constexpr (std::same_as<T, YColorOp>) {
    value = YParseColorOp(*text);
  } else if constexpr (std::same_as<T, YBitmapFill>) {
    value = YParseBitmapFill(*text);
  } else {
    value = YParseIdentifier<T>(*text);
  }
}

/// The same for a number of any size that goes to a function: without an attribute it is `present`.
inline int32_t GetNumberAttribute(const YXMLItem& item, const YString& name, int32_t present) {
  const YString* const text = item.FindAttribute(name);
  return text ? static_cast<int32_t>(text->ToInteger()) : present;
}

/// The same for lengths and counts of what stands on the screen.
inline int32_t GetSizeAttribute(const YXMLItem& item, const YString& name, int32_t present) {
  return std::clamp(GetNumberAttribute(item, name, present), 0, kLongestSide);
}
