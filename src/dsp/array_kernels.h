// Small operations on arrays of samples that run once or several times for each audio block,
// written so that the compiler turns them into vector code. What needs a filter, a transform or the
// processor's own way of copying stands in vector/.
//
// An output may be the same array as an input, whichever of them; arrays must not overlap
// otherwise.
#pragma once

#include <algorithm>
#include <cmath>

/// The samples of one loop don't depend on each other, also where an output is one of the inputs.
#define DSP_INDEPENDENT _Pragma("GCC ivdep")

template <class T>
void ScaleArray(T* dst, const T* src, int count, T factor) {
  DSP_INDEPENDENT
  for (int i = 0; i < count; ++i) dst[i] = src[i] * factor;
}

template <class T>
void ScaleArrayInPlace(T* array, int count, T factor) {
  ScaleArray(array, array, count, factor);
}

template <class T>
void AddScaledArray(T* dst, const T* src, int count, T factor) {
  DSP_INDEPENDENT
  for (int i = 0; i < count; ++i) dst[i] += src[i] * factor;
}

template <class T>
void MulArrays(T* dst, const T* a, const T* b, int count) {
  DSP_INDEPENDENT
  for (int i = 0; i < count; ++i) dst[i] = a[i] * b[i];
}

template <class T>
void MixArrays(T* dst, const T* a, T factorA, const T* b, T factorB, int count) {
  DSP_INDEPENDENT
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
  DSP_INDEPENDENT
  for (int i = 0; i < count; ++i) {
    const T x = a[i], y = b[i];
    sum[i] = x + y;
    difference[i] = x - y;
  }
}

/// The same, halved: mid and side from left and right.
template <class T>
void HalfSumAndDifference(T* sum, T* difference, const T* a, const T* b, int count) {
  DSP_INDEPENDENT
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
