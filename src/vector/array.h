// Operations that treat every element of an array alike. At the end stand functions for either
// width of numbers, which is what sound is made with. Before them come the operations that have an
// implementation for each processor level: their names begin with s for floats and with d for
// doubles.
//
// A destination may be the very same array as a source; apart from that, arrays overlap only where
// an operation says so. Any address will do: alignment changes nothing but speed.
#pragma once

#include <algorithm>
#include <cmath>

#include "vector/for_width.h"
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
  static VecStatus MulScalar(const T* src, T value, T* dst, int len);
  static VecStatus Mul(const T* a, const T* b, T* dst, int len);
  /// srcDst[i] += src[i] * value
  static VecStatus AddScaledInPlace(const T* src, T value, T* srcDst, int len);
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
VECTOR_BOTH_WIDTHS(Arrays, MulScalar);
VECTOR_BOTH_WIDTHS(Arrays, Mul);
VECTOR_BOTH_WIDTHS(Arrays, AddScaledInPlace);

namespace vec {
/// What exists for one width only.
template <int L>
struct MoreArrays {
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

VECTOR_OPERATION(sAddScalar, MoreArrays, sAddScalar);
VECTOR_OPERATION(sAdd, MoreArrays, sAdd);
VECTOR_OPERATION(sSub, MoreArrays, sSub);
VECTOR_OPERATION(sSubInPlace, MoreArrays, sSubInPlace);
VECTOR_OPERATION(sSquare, MoreArrays, sSquare);
VECTOR_OPERATION(sSquareInPlace, MoreArrays, sSquareInPlace);
VECTOR_OPERATION(sAddProduct, MoreArrays, sAddProduct);
VECTOR_OPERATION(sConvertFromInt16, MoreArrays, sConvertFromInt16);
VECTOR_OPERATION(sConvertFromInt32, MoreArrays, sConvertFromInt32);

// ---- For either width

/// The samples of one loop don't depend on each other, also where an output is one of the inputs.
#ifdef __clang__
#define VECTOR_INDEPENDENT _Pragma("clang loop vectorize(assume_safety)")
#else
#define VECTOR_INDEPENDENT _Pragma("GCC ivdep")
#endif

template <class T>
void ScaleArray(T* dst, const T* src, int count, T factor) {
  ForWidth<T>(sMulScalar, dMulScalar)(src, factor, dst, count);
}

template <class T>
void ScaleArrayInPlace(T* array, int count, T factor) {
  ForWidth<T>(sMulScalarInPlace, dMulScalarInPlace)(factor, array, count);
}

template <class T>
void AddScaledArray(T* dst, const T* src, int count, T factor) {
  ForWidth<T>(sAddScaledInPlace, dAddScaledInPlace)(src, factor, dst, count);
}

template <class T>
void MulArrays(T* dst, const T* a, const T* b, int count) {
  ForWidth<T>(sMul, dMul)(a, b, dst, count);
}

template <class T>
void MixArrays(T* dst, const T* a, T factorA, const T* b, T factorB, int count) {
  VECTOR_INDEPENDENT
  for (int i = 0; i < count; ++i) dst[i] = a[i] * factorA + b[i] * factorB;
}

template <class T>
void ClampArray(T* array, int count, T low, T high) {
  for (int i = 0; i < count; ++i) {
    const T limited = array[i] > high ? high : array[i];
    array[i] = limited < low ? low : limited;
  }
}

/// sum = a + b and difference = a − b, in one pass: left and right from mid and side.
template <class T>
void SumAndDifference(T* sum, T* difference, const T* a, const T* b, int count) {
  VECTOR_INDEPENDENT
  for (int i = 0; i < count; ++i) {
    const T x = a[i], y = b[i];
    sum[i] = x + y;
    difference[i] = x - y;
  }
}

/// The same, halved: mid and side from left and right.
template <class T>
void HalfSumAndDifference(T* sum, T* difference, const T* a, const T* b, int count) {
  VECTOR_INDEPENDENT
  for (int i = 0; i < count; ++i) {
    const T x = a[i], y = b[i];
    sum[i] = (x + y) * T(0.5);
    difference[i] = (x - y) * T(0.5);
  }
}

/// The largest absolute value; 0 for an empty array.
float MaxAbsArray(const float* array, int count);

/// Multiplies by `gain`, which grows by `step` from one sample to the next.
void ApplyGainRamp(float* dst, const float* src, int count, float gain, float step);

/// Maps the values linearly onto 0 to 1. An array of equal values has no such map: nothing is
/// written.
void NormalizeToUnitRange(float* dst, const float* src, int count);

/// Stretches or squeezes `srcLength` values onto `dstLength` places of another array.
void ResampleCopyLinear(float* dst, int dstLength, const float* src, int srcLength);

/// Stretches or squeezes the first `oldLength` values of an array onto its first `newLength`
/// places, for which it must have room. Does nothing for a new length below 2.
template <class T>
void ResampleArrayLinear(T* array, int oldLength, int newLength) {
  if (newLength < 2 || newLength == oldLength || oldLength < 1) return;
  if (oldLength == 1) {
    std::fill_n(array + 1, newLength - 1, array[0]);
    return;
  }
  const T ratio = T(oldLength - 1) / T(newLength - 1);
  const auto interpolate = [&](int i) {
    const T position = T(i) * ratio;
    const int before = std::min(static_cast<int>(position), oldLength - 2);
    const T fraction = position - T(before);
    array[i] = (1 - fraction) * array[before] + fraction * array[before + 1];
  };
  // In this order no value is overwritten before its last use.
  if (newLength < oldLength) {
    for (int i = 1; i < newLength - 1; ++i) interpolate(i);
    array[newLength - 1] = array[oldLength - 1];
  } else {
    array[newLength - 1] = array[oldLength - 1];
    for (int i = newLength - 2; i > 0; --i) interpolate(i);
  }
}
