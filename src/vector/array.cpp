/*
 * Measures, scales, normalizes and resamples float arrays; the functions keep no state.
 */
#include "vector/array.h"

float MaxAbsArray(const float* array, int count) {
  constexpr int kLanes = 8;  // a chain of its own for each, so that they run side by side
  float lanes[kLanes] = {};
  int i = 0;
  for (; i + kLanes <= count; i += kLanes) {
    for (int lane = 0; lane < kLanes; ++lane) {
      const float value = std::fabs(array[i + lane]);
      // NaN fails the comparison and is passed over, as it is in the loop for the rest.
      lanes[lane] = value > lanes[lane] ? value : lanes[lane];
    }
  }
  float largest = *std::max_element(lanes, lanes + kLanes);
  for (; i < count; ++i) largest = std::max(largest, std::fabs(array[i]));
  return largest;
}

void ApplyGainRamp(float* dst, const float* src, int count, float gain, float step) {
  // Without a ramp the gain is constant: `ScaleArray` does the work, and a gain of 1 needs at most
  // a copy.
  if (std::fabs(step) < 1e-20f) {
    if (std::fabs(gain - 1) >= 1e-20f) {
      ScaleArray(dst, src, count, gain);
    } else if (dst != src) {
      std::copy_n(src, std::max(count, 0), dst);
    }
    return;
  }
  for (int i = 0; i < count; ++i) {
    dst[i] = gain * src[i];
    gain += step;
  }
}

void NormalizeToUnitRange(float* dst, const float* src, int count) {
  if (count < 1) return;
  const auto [low, high] = std::minmax_element(src, src + count);
  // Both are read before the loop writes, since `dst` may be `src`.
  const float minimum = *low, range = *high - *low;
  if (std::fabs(range) < 1e-20f) return;
  const float factor = 1 / range;
  VECTOR_INDEPENDENT
  for (int i = 0; i < count; ++i) dst[i] = (src[i] - minimum) * factor;
}

void ResampleCopyLinear(float* dst, int dstLength, const float* src, int srcLength) {
  if (dstLength < 1) return;
  if (srcLength == 1 || dstLength == 1) {
    std::fill_n(dst, dstLength, src[0]);
  } else if (srcLength == dstLength) {
    std::copy_n(src, srcLength, dst);
  } else {
    const double ratio = (srcLength - 1) / static_cast<double>(dstLength - 1);
    dst[0] = src[0];
    double position = ratio;
    for (int i = 1; i < dstLength - 1; ++i, position += ratio) {
      // The sum of ratios may round up to the last index; the limit keeps `before + 1` inside the
      // array. Squeezing or stretching 3 values onto 5 has a ratio of 0.5, so place 1 lies halfway
      // between the first two.
      const int before = std::min(static_cast<int>(position), srcLength - 2);
      const double fraction = position - before;
      dst[i] = static_cast<float>((1 - fraction) * src[before] + fraction * src[before + 1]);
    }
    // Copied, so that the end is exact whatever rounding has gathered in `position`.
    dst[dstLength - 1] = src[srcLength - 1];
  }
}
