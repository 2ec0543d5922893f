// Operations that treat every element of an array alike. Names begin with s for floats and with d
// for doubles. A destination may be the very same array as a source; apart from that, arrays
// overlap only where an operation says so. Any address will do: alignment changes nothing but
// speed.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L, class T>
struct Arrays {
  // Elements move as bit patterns: whatever NaN or zero it is, it arrives as it was.

  static VecStatus Copy(const T* src, T* dst, int len);
  /// As Copy, for arrays that may overlap.
  static VecStatus Move(const T* src, T* dst, int len);
  static VecStatus Set(T value, T* dst, int len);
  static VecStatus Zero(T* dst, int len);

  // The constants 0 and 1 are no arithmetic. Adding 0 and multiplying by 1 leave every bit as it
  // is, and multiplying by 0 clears, also what was infinite or NaN.

  static VecStatus AddScalarInPlace(T value, T* srcDst, int len);
  static VecStatus MulScalarInPlace(T value, T* srcDst, int len);
  static VecStatus AddInPlace(const T* src, T* srcDst, int len);
};
}  // namespace vec
VECTOR_FAMILY(Arrays, float);
VECTOR_FAMILY(Arrays, double);

VECTOR_BOTH_WIDTHS(Arrays, Copy);
VECTOR_BOTH_WIDTHS(Arrays, Move);
VECTOR_BOTH_WIDTHS(Arrays, Set);
VECTOR_BOTH_WIDTHS(Arrays, Zero);
VECTOR_BOTH_WIDTHS(Arrays, AddScalarInPlace);
VECTOR_BOTH_WIDTHS(Arrays, MulScalarInPlace);
VECTOR_BOTH_WIDTHS(Arrays, AddInPlace);

namespace vec {
/// What exists for one width only.
template <int L>
struct MoreArrays {
  static VecStatus dMulScalar(const double* src, double value, double* dst, int len);
  static VecStatus dMul(const double* a, const double* b, double* dst, int len);

  static VecStatus sAddScalar(const float* src, float value, float* dst, int len);
  static VecStatus sAdd(const float* a, const float* b, float* dst, int len);
  /// Subtracts the first array from the second: dst[i] = b[i] - a[i].
  static VecStatus sSub(const float* a, const float* b, float* dst, int len);
  static VecStatus sSubInPlace(const float* src, float* srcDst, int len);
  static VecStatus sSquare(const float* src, float* dst, int len);
  static VecStatus sSquareInPlace(float* srcDst, int len);

  /// srcDst[i] += a[i] * b[i], one index after the other: `srcDst` may overlap the others in any
  /// way, and later elements then see the sums already stored.
  static VecStatus sAddProduct(const float* a, const float* b, float* srcDst, int len);

  // The numbers stay as they are: full scale of 16 bits becomes 32767.0, not 1.0.

  static VecStatus sConvertFromInt16(const int16_t* src, float* dst, int len);
  static VecStatus sConvertFromInt32(const int32_t* src, float* dst, int len);
};
}  // namespace vec
VECTOR_FAMILY(MoreArrays);

VECTOR_OPERATION(dMulScalar, MoreArrays, dMulScalar);
VECTOR_OPERATION(dMul, MoreArrays, dMul);
VECTOR_OPERATION(sAddScalar, MoreArrays, sAddScalar);
VECTOR_OPERATION(sAdd, MoreArrays, sAdd);
VECTOR_OPERATION(sSub, MoreArrays, sSub);
VECTOR_OPERATION(sSubInPlace, MoreArrays, sSubInPlace);
VECTOR_OPERATION(sSquare, MoreArrays, sSquare);
VECTOR_OPERATION(sSquareInPlace, MoreArrays, sSquareInPlace);
VECTOR_OPERATION(sAddProduct, MoreArrays, sAddProduct);
VECTOR_OPERATION(sConvertFromInt16, MoreArrays, sConvertFromInt16);
VECTOR_OPERATION(sConvertFromInt32, MoreArrays, sConvertFromInt32);
