// The saturation of a tube, which adds harmonics above a sound.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L>
struct Saturation {
  /// With s = sin(0.65 π x) / 1.3, each x becomes amount · (s + (x − s)²) + (1 − amount) · x.
  /// The curve is meant for samples from −1 to 1. Beyond its ends the output grows as the input
  /// does.
  static VecStatus dSaturateInPlace(double amount, double* srcDst, int len);
};
}  // namespace vec
VECTOR_FAMILY(Saturation);
VECTOR_OPERATION(dSaturateInPlace, Saturation, dSaturateInPlace);
