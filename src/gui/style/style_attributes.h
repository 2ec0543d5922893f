#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "gui/draw/attributes.h"
#include "text/exception.h"

/// A length times one of the user's factors, cut to whole pixels.
inline int32_t ScaleLength(int32_t length, double factor) {
  constexpr std::numeric_limits<int32_t> kLimits;
  return static_cast<int32_t>(std::clamp<double>(length * factor, kLimits.min(), kLimits.max()));
}

/// With larger letters, borders, or gaps between controls, no window would fit on any screen. The
/// editor wouldn't open, or without "Settings", the way to another skin.
inline void CheckLength(double length, double longest = 200) {
  if (std::abs(length) <= longest) return;
  YThrowInvalidContents("The letters, borders or controls are too large.");
}
