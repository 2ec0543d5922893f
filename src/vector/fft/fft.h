// Real FFTs of 2^order samples, in place: orders 0 to 26 in double, 0 to 27 in single precision.
//
//   dFFTSpec* spec;
//   if (dFFTInitAlloc(&spec, 11, 2, 0) != VecStatus::Ok) …
//   int32_t size;
//   dFFTGetBufferSize(spec, &size);
//   std::vector<uint8_t> buffer(size);
//   dFFTForwardInPlace(samples, spec, buffer.data());
//
// The spectrum X of N samples lies packed in the array that held them: X[0] and X[N/2], which are
// real, then the real and imaginary parts of X[1] to X[N/2 - 1]. The forward transform sums
// x[n] * exp(-2*pi*i*n*k/N), the inverse one takes the conjugate factors. The flag of a spec says
// which of them scales its result: 1 the forward one by 1/N, 2 the inverse one by 1/N, 4 both by
// 1/sqrt(N), 8 neither.
//
// The other headers of this folder are for fft_levels.cpp alone, which introduces them.
#pragma once

#include "vector/level.h"

/// The set-up of one transform: order, scaling and all tables. Nothing in it changes once it is
/// built, so any number of threads may share it, each with a buffer of its own.
template <class T>
struct FFTSpec;
using dFFTSpec = FFTSpec<double>;
using sFFTSpec = FFTSpec<float>;

namespace vec {
template <int L, class T>
struct RealFFT {
  /// Builds a spec. `hint` is stored and changes nothing.
  static VecStatus InitAlloc(FFTSpec<T>** spec, int32_t order, int32_t flag, int32_t hint);
  static VecStatus Free(FFTSpec<T>* spec);

  /// How many bytes a transform wants as its buffer, at any alignment.
  static VecStatus GetBufferSize(const FFTSpec<T>* spec, int32_t* size);

  /// Without a buffer, a transform that needs one allocates it: not for the audio thread.
  static VecStatus ForwardInPlace(T* data, const FFTSpec<T>* spec, void* buffer);
  static VecStatus InverseInPlace(T* data, const FFTSpec<T>* spec, void* buffer);

  /// The same from one array to another, or to the same one.
  static VecStatus ForwardReal(const T* source, T* destination, const FFTSpec<T>* spec,
                               void* buffer);
  static VecStatus InverseReal(const T* source, T* destination, const FFTSpec<T>* spec,
                               void* buffer);

  /// For a spec in memory of the caller, at any alignment: Free then only invalidates it. The
  /// second size is that of `initBuffer`, which is needed during the call alone.
  static VecStatus GetSpecSize(int32_t order, int32_t flag, int32_t hint, int32_t* specSize,
                               int32_t* initSize, int32_t* bufferSize);
  static VecStatus Init(FFTSpec<T>** spec, int32_t order, int32_t flag, int32_t hint, void* memory,
                        void* initBuffer);
};
}  // namespace vec

VECTOR_FAMILY(RealFFT, float);
VECTOR_FAMILY(RealFFT, double);

#define VECTOR_FFT(function)                                  \
  VECTOR_OPERATION(sFFT##function, RealFFT, function, float); \
  VECTOR_OPERATION(dFFT##function, RealFFT, function, double)
VECTOR_FFT(InitAlloc);
VECTOR_FFT(Free);
VECTOR_FFT(GetBufferSize);
VECTOR_FFT(ForwardInPlace);
VECTOR_FFT(InverseInPlace);
VECTOR_FFT(ForwardReal);
VECTOR_FFT(InverseReal);
VECTOR_FFT(GetSpecSize);
VECTOR_FFT(Init);
#undef VECTOR_FFT
