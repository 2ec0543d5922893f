// A real FFT together with the memory it works in, for objects that transform again and again.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "vector/fft/fft.h"

/// Transforms in place between samples and their packed spectrum: X[0] and X[N/2], which are real,
/// then the other bins as pairs of real and imaginary part. Copies share the tables.
template <class T>
class YRealFFT {
 public:
  /// Gets ready for a power of two of samples. Allocates when the length changes.
  void Prepare(int length);
  int Length() const { return length_; }

  void Forward(T* data);
  /// Undoes `Forward`, scale included.
  void Inverse(T* data);

 private:
  int length_ = 0;
  std::shared_ptr<FFTSpec<T>> spec_;
  std::vector<uint8_t> buffer_;
};

extern template class YRealFFT<float>;
extern template class YRealFFT<double>;

using YFloatFFT = YRealFFT<float>;
