#pragma once

#include <cstdint>

#include "gui/draw/geometry.h"

/// Columns are rows that stand upright. What works along both axes is written once and takes the
/// axis as an argument. As a bool, an axis tells whether it is the vertical one.
enum YAxis : bool { YHorizontal = false, YVertical = true };

constexpr YAxis operator!(YAxis axis) {
  return axis == YVertical ? YHorizontal : YVertical;
}

constexpr int32_t& Along(YAxis axis, YPoint& point) {
  return axis == YVertical ? point.y : point.x;
}
constexpr int32_t Along(YAxis axis, const YPoint& point) {
  return axis == YVertical ? point.y : point.x;
}

/// The first and the last pixel of a rectangle.
constexpr int32_t& Start(YAxis axis, YRect& rect) {
  return axis == YVertical ? rect.top : rect.left;
}
constexpr int32_t Start(YAxis axis, const YRect& rect) {
  return axis == YVertical ? rect.top : rect.left;
}
constexpr int32_t& End(YAxis axis, YRect& rect) {
  return axis == YVertical ? rect.bottom : rect.right;
}
constexpr int32_t End(YAxis axis, const YRect& rect) {
  return axis == YVertical ? rect.bottom : rect.right;
}
constexpr int32_t Length(YAxis axis, const YRect& rect) {
  return End(axis, rect) - Start(axis, rect) + 1;
}
