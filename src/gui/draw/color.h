#pragma once

#include <cstdint>

/// What is left of an alpha when that much of it is kept; 255 is all.
constexpr uint8_t YWeakenAlpha(uint8_t alpha, uint8_t by) {
  return static_cast<uint8_t>((alpha + 1) * by >> 8);
}

/// A colour, laid out like a pixel of a bitmap. Colours aren't premultiplied. One access reads or
/// writes a whole colour, so that a variable of this type can be shared.
struct alignas(uint32_t) YColor {
  uint8_t blue = 0;
  uint8_t green = 0;
  uint8_t red = 0;
  uint8_t alpha = 255;

  static constexpr YColor FromRGB(uint32_t rgb, uint8_t alpha = 255) {
    return {static_cast<uint8_t>(rgb), static_cast<uint8_t>(rgb >> 8),
            static_cast<uint8_t>(rgb >> 16), alpha};
  }
  constexpr YColor WithAlpha(uint8_t other) const { return {blue, green, red, other}; }
  constexpr YColor Weakened(uint8_t by) const { return WithAlpha(YWeakenAlpha(alpha, by)); }
  constexpr YColor Inverted() const {
    return {static_cast<uint8_t>(255 - blue), static_cast<uint8_t>(255 - green),
            static_cast<uint8_t>(255 - red), alpha};
  }

  friend constexpr bool operator==(YColor, YColor) = default;
};
static_assert(sizeof(YColor) == 4);
