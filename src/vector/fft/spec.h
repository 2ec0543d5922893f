// The record behind dFFTSpec and sFFTSpec.
#pragma once

#include "vector/fft/fft.h"

/// Rows of a long transform may be cut into rows once more, never further.
inline constexpr int kFFTDepths = 2;

/// N samples are transformed as N/2 complex points. The tables serve that transform and the two
/// passes between its spectrum and that of the samples. They lie behind this record in the same
/// block, laid out for the passes of one processor level, which alone can use them.
template <class T>
struct FFTSpec {
  uint32_t id;
  int32_t order;
  uint32_t scaleForward;
  uint32_t scaleInverse;
  T scaleFactor;
  int32_t hint;
  int32_t workSize;  // bytes
  uint32_t allocated;
  uint32_t* bitReverseTable;
  T* twiddleTable;
  T* combineTable;
  T* splitTable;  // of RealPass forward
  T* mergeTable;  // and inverse
  T* columnTwiddleTables[kFFTDepths];
  T* columnRecords[kFFTDepths];
};
