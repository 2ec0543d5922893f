// Operations on complex numbers, which lie in memory as real and imaginary part in turn. Lengths
// count complex numbers.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L, class T>
struct ComplexArrays {
  /// dst[i] = a[i] * b[i]. `dst` may be `a` or `b`.
  static VecStatus ComplexMul(const T* a, const T* b, T* dst, int len);
};
}  // namespace vec
VECTOR_FAMILY(ComplexArrays, float);
VECTOR_FAMILY(ComplexArrays, double);
VECTOR_BOTH_WIDTHS(ComplexArrays, ComplexMul);

namespace vec {
/// Level 0 is exact to the last bit. The others work from the processor's estimates: magnitudes
/// come within 1e-6 of their size and those below 1e-19 fade to 0, phases within 1e-6.
template <int L>
struct Polar {
  static VecStatus sComplexMagnitude(const float* src, float* dst, int len);
  /// Angles from -π to π.
  static VecStatus sComplexPhase(const float* src, float* dst, int len);
};
}  // namespace vec
VECTOR_FAMILY(Polar);
VECTOR_OPERATION(sComplexMagnitude, Polar, sComplexMagnitude);
VECTOR_OPERATION(sComplexPhase, Polar, sComplexPhase);
