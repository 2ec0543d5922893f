/*
 * Keeps the tables and work buffer of a real FFT ready for one length. Prepare must succeed before
 * Forward or Inverse, which work in place on both.
 */
#include "dsp/real_fft.h"

#include <bit>
#include <new>

#include "vector/for_width.h"

template <class T>
void YRealFFT<T>::Prepare(int length) {
  if (length == length_) return;
  // 1024 has a bit width of 11, which gives order 10.
  const int order = std::bit_width(static_cast<unsigned>(length)) - 1;
  constexpr int kScaleInverse = 2;
  FFTSpec<T>* spec = nullptr;
  if (ForWidth<T>(sFFTInitAlloc, dFFTInitAlloc)(&spec, order, kScaleInverse, 1) != VecStatus::Ok) {
    // Until here nothing has changed, so the previous length still works.
    throw std::bad_alloc();
  }
  spec_.reset(spec, [](FFTSpec<T>* old) { ForWidth<T>(sFFTFree, dFFTFree)(old); });
  int32_t size = 0;
  ForWidth<T>(sFFTGetBufferSize, dFFTGetBufferSize)(spec, &size);
  buffer_.resize(size);
  length_ = length;
}

template <class T>
void YRealFFT<T>::Forward(T* data) {
  ForWidth<T>(sFFTForwardInPlace, dFFTForwardInPlace)(data, spec_.get(), buffer_.data());
}

template <class T>
void YRealFFT<T>::Inverse(T* data) {
  ForWidth<T>(sFFTInverseInPlace, dFFTInverseInPlace)(data, spec_.get(), buffer_.data());
}

template class YRealFFT<float>;
template class YRealFFT<double>;
