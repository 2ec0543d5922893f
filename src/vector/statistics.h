// Sums, products and extremes of an array. Names begin with s for floats and with d for doubles.
//
// The order in which elements are added decides the last bits of a sum, so each operation keeps to
// an order of its own. Where level 0 has another one than the rest, or the address of an array
// matters, the same data can give sums that differ in these bits.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L>
struct Statistics {
  static VecStatus dSum(const double* src, int len, double* sum);
  static VecStatus dDotProduct(const double* a, const double* b, int len, double* result);
  static VecStatus sDotProduct(const float* a, const float* b, int len, float* result);

  static VecStatus dMinMax(const double* src, int len, double* min, double* max);
  static VecStatus sMinMax(const float* src, int len, float* min, float* max);
  static VecStatus sMax(const float* src, int len, float* max);
  /// The first index at which the maximum stands. `index` may be null.
  static VecStatus sMaxIndex(const float* src, int len, float* max, int* index);
};
}  // namespace vec
VECTOR_FAMILY(Statistics);

VECTOR_OPERATION(dSum, Statistics, dSum);
VECTOR_OPERATION(dDotProduct, Statistics, dDotProduct);
VECTOR_OPERATION(sDotProduct, Statistics, sDotProduct);
VECTOR_OPERATION(dMinMax, Statistics, dMinMax);
VECTOR_OPERATION(sMinMax, Statistics, sMinMax);
VECTOR_OPERATION(sMax, Statistics, sMax);
VECTOR_OPERATION(sMaxIndex, Statistics, sMaxIndex);
