#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "gui/draw/attributes.h"

/// A length times one of the user's factors, cut to whole pixels.
inline int32_t ScaleLength(int32_t length, double factor) {
  constexpr std::numeric_limits<int32_t> kLimits;
  return static_cast<int32_t>(std::clamp<double>(length * factor, kLimits.min(), kLimits.max()));
}
