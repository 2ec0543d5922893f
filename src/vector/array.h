// Operations on arrays. Names begin with s for floats and with d for doubles.
#pragma once

#include "vector/level.h"

template <int L, typename T>
struct Arrays {
  // Elements move as bit patterns: whatever NaN or zero it is, it arrives as it was.

  static VecStatus Copy(const T* src, T* dst, int len);
  /// As Copy, for arrays that may overlap.
  static VecStatus Move(const T* src, T* dst, int len);
  static VecStatus Set(T value, T* dst, int len);
  static VecStatus Zero(T* dst, int len);

  /// Multiplies by a constant. By 0 it clears, also what was infinite or NaN.
  static VecStatus MulScalarInPlace(T value, T* srcDst, int len);
};

VECTOR_FAMILY(Arrays, float);
VECTOR_FAMILY(Arrays, double);
VECTOR_BOTH_WIDTHS(Arrays, Copy);
VECTOR_BOTH_WIDTHS(Arrays, Move);
VECTOR_BOTH_WIDTHS(Arrays, Set);
VECTOR_BOTH_WIDTHS(Arrays, Zero);
VECTOR_BOTH_WIDTHS(Arrays, MulScalarInPlace);
