#pragma once

#include <algorithm>
#include <cstdint>

#include "gui/draw/color.h"

/// A colour by hue, saturation and value, each from 0 to 255; a hue of 256 would be red again.
struct YHSV {
  uint8_t hue = 0;
  uint8_t saturation = 0;
  uint8_t value = 0;
};

/// Greys have the hue 0.
constexpr YHSV ConvertRGBToHSV(YColor color) {
  const int32_t blue = color.blue, green = color.green, red = color.red;
  const int32_t value = std::max({blue, green, red});
  const int32_t range = value - std::min({blue, green, red});
  if (range == 0) return {0, 0, static_cast<uint8_t>(value)};
  const auto hue = [&] {
    if (red == value) return (green - blue) * 255 / (6 * range);
    if (green == value) return (blue - red) * 255 / (6 * range) + 85;
    return (red - green) * 255 / (6 * range) + 170;
  };
  return {static_cast<uint8_t>(hue()), static_cast<uint8_t>(range * 255 / value),
          static_cast<uint8_t>(value)};
}

/// The same for a colour that takes the place of another one: black tells neither hue nor
/// saturation, and a grey no hue, so these stay.
constexpr YHSV ConvertRGBToHSV(YColor color, YHSV before) {
  YHSV hsv = ConvertRGBToHSV(color);
  if (hsv.value == 0) hsv.saturation = before.saturation;
  if (hsv.value == 0 || hsv.saturation == 0) hsv.hue = before.hue;
  return hsv;
}

constexpr YColor ConvertHSVToRGB(YHSV hsv, uint8_t alpha = 255) {
  const uint8_t value = hsv.value;
  if (hsv.saturation == 0) return {value, value, value, alpha};
  const int32_t sector = hsv.hue * 6 >> 8;
  const int32_t fraction = hsv.hue * 6 & 255;
  const auto weaken = [&](int32_t by) {
    return static_cast<uint8_t>((255 - by) * (value + 1) >> 8);
  };
  const uint8_t lowest = weaken(hsv.saturation);
  const uint8_t falling = weaken((hsv.saturation + 1) * fraction >> 8);
  const uint8_t rising = weaken((hsv.saturation + 1) * (255 - fraction) >> 8);
  switch (sector) {
    case 0:
      return {lowest, rising, value, alpha};
    case 1:
      return {lowest, value, falling, alpha};
    case 2:
      return {rising, value, lowest, alpha};
    case 3:
      return {value, falling, lowest, alpha};
    case 4:
      return {value, lowest, rising, alpha};
    default:
      return {falling, lowest, value, alpha};
  }
}

/// What `YHSV` calls the value.
constexpr uint8_t GetBrightness(YColor color) {
  return std::max({color.blue, color.green, color.red});
}

/// How bright it looks, its alpha left aside.
constexpr uint8_t GetLuminance(YColor color) {
  return static_cast<uint8_t>((19595 * color.red + 38469 * color.green + 7471 * color.blue) >> 16);
}

/// What can be read on a ground of that colour: black or white.
constexpr YColor GetReadableColor(YColor ground) {
  return YColor::FromRGB(GetLuminance(ground) < 128 ? 0xFFFFFF : 0);
}

/// Gives the brightest channel a new value; the others keep their proportion to it.
constexpr YColor SetBrightness(YColor color, int32_t brightness) {
  const int32_t old = GetBrightness(color);
  const auto scale = [=](int32_t channel) {
    return static_cast<uint8_t>(old > 0 ? channel * brightness / old : brightness);
  };
  return {scale(color.blue), scale(color.green), scale(color.red), color.alpha};
}

/// A bright colour gets darker by this much, a dark one brighter.
constexpr YColor ShadeColor(YColor color, uint8_t by) {
  const int32_t old = GetBrightness(color);
  return SetBrightness(color, static_cast<uint8_t>(old < 128 ? old + by : old - by));
}

/// What was dark becomes light, in the same hue.
constexpr YColor InvertBrightness(YColor color) {
  YHSV hsv = ConvertRGBToHSV(color);
  hsv.value = static_cast<uint8_t>(255 - hsv.value);
  return ConvertHSVToRGB(hsv, color.alpha);
}
