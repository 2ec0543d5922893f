#include "dsp/oversampling_filter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "dsp/denormals.h"
#include "vector/array.h"
#include "vector/complex.h"
#include "vector/for_width.h"
#include "vector/vec.h"

namespace {

/// Multiplies two packed spectra; the product may take the place of either.
template <class T>
void MultiplySpectra(T* product, const T* a, const T* b, int size) {
  // The first pair holds two bins that are real, not one that is complex.
  const T first = a[0] * b[0], last = a[1] * b[1];
  ForWidth<T>(sComplexMul, dComplexMul)(a, b, product, size / 2);
  product[0] = first;
  product[1] = last;
}

/// Turns the spectrum of `size` samples into that of the zero-stuffed signal, which is twice as
/// long. It repeats itself, mirrored.
template <class T>
void RepeatSpectrum(T* spectrum, int size) {
  spectrum[size] = spectrum[1];
  spectrum[size + 1] = 0;
  spectrum[1] = spectrum[0];
  using Bin = vec::Vec<T, 2>;
  const Bin mirror = typename Bin::Register{1, -1};
  for (int low = 2, high = 2 * size - 2; low < size; low += 2, high -= 2) {
    (Bin::Load(spectrum + low) * mirror).Store(spectrum + high);
  }
}

/// Turns the spectrum of twice `size` samples into that of every second one of them.
template <class T>
void FoldSpectrum(T* spectrum, int size) {
  spectrum[0] = (spectrum[0] + spectrum[1]) / 2;
  spectrum[1] = spectrum[size];
  for (int low = 2, high = 2 * size - 2; low < size; low += 2, high -= 2) {
    spectrum[low] = (spectrum[low] + spectrum[high]) / 2;
    spectrum[low + 1] = (spectrum[low + 1] - spectrum[high + 1]) / 2;
  }
}

}  // namespace

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Design(double cutoff, double sampleRate, int length,
                                              double transition) {
  length_ = effectiveLength_ = std::min(length | 1, kMaxTaps);
  if (transition > 0) {
    // How many taps a Kaiser window needs for this slope.
    const double taps = 180 / (transition / sampleRate * 14.357078426905355);
    effectiveLength_ = std::min(static_cast<int>(std::min<double>(taps, kMaxTaps)) | 1, length_);
  }
  window_.Build(effectiveLength_, YWindowType::Kaiser);

  const double pass = 2 * cutoff / sampleRate;
  const int centre = length_ / 2, reach = effectiveLength_ / 2;
  taps_.fill(0);
  taps_[centre] = static_cast<T>(pass);
  for (int i = 1; i <= reach; ++i) {
    const double x = i * std::numbers::pi;
    taps_[centre - i] = taps_[centre + i] = static_cast<T>(std::sin(x * pass) / x);
  }
  T* first = &taps_[centre - reach];
  MulArrays(first, first, window_.Values(), effectiveLength_);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Complement() {
  for (T& tap : taps_) tap = -tap;
  taps_[length_ / 2] += 1;
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::ComputeSpectrum(int factor) {
  std::fill(std::copy(taps_.begin(), taps_.end(), spectrum_.begin()), spectrum_.end(), T(0));
  fft_.Prepare(kFFTSize);
  fft_.Forward(spectrum_.data());
  for (T& value : spectrum_) value += kDenormalGuard;
  factor_ = factor;
  if (factor > 1 && std::has_single_bit<unsigned>(factor)) lowRateFft_.Prepare(kFFTSize / factor);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::AppendFilter(const YOversamplingFilter& other) {
  MultiplySpectra(spectrum_.data(), spectrum_.data(), other.spectrum_.data(), kFFTSize);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Apply(const T* spectrum, T* samples) {
  MultiplySpectra(samples, spectrum, spectrum_.data(), kFFTSize);
  fft_.Inverse(samples);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Process(Queues& queues, const T* src, T* dst, int count) {
  Stream(queues, src, 1, dst, 1, count);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Up(Queues& queues, const T* src, T* dst, int count) {
  if (std::has_single_bit<unsigned>(factor_)) {
    Stream(queues, src, 1, dst, factor_, count);
    return;
  }
  std::fill_n(dst, count * factor_, T(0));
  for (int i = 0; i < count; ++i) dst[i * factor_] = src[i] * T(factor_);
  Process(queues, dst, dst, count * factor_);
}

template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Down(Queues& queues, const T* src, T* dst, int count) {
  if (std::has_single_bit<unsigned>(factor_)) {
    Stream(queues, src, factor_, dst, 1, count);
    return;
  }
  T filtered[kBlock];
  for (int run; count > 0; count -= run) {
    run = std::min(count, kBlock / factor_);
    Process(queues, src, filtered, run * factor_);
    for (int i = 0; i < run; ++i) *dst++ = filtered[i * factor_];
    src += run * factor_;
  }
}

/// Takes `in` samples and hands out `out` samples, `count` times. One of them is 1, the other one 1
/// or the factor.
template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Stream(Queues& queues, const T* src, int in, T* dst, int out,
                                              int count) {
  if (queues.in_ != in || queues.out_ != out) {
    queues.Reset();
    queues.in_ = in;
    queues.out_ = out;
  }
  const int steps = kBlock / std::max(in, out);  // of a block
  while (count > 0) {
    const int run = std::min(count, steps - queues.filled_);
    T* filling = queues.buffers_[queues.filling_].data();
    const T* filtered = queues.buffers_[1 - queues.filling_].data() + queues.filled_ * out;
    const T* overlap = filling + kBlock + queues.filled_ * out;
    // The zeros between the samples of a higher rate take level away, which is put in here.
    ScaleArray(filling + queues.filled_ * in, src, run * in, T(out));
    VECTOR_INDEPENDENT
    for (int i = 0; i < run * out; ++i) dst[i] = filtered[i] + overlap[i];
    src += run * in;
    dst += run * out;
    count -= run;
    queues.filled_ += run;
    if (queues.filled_ < steps) return;
    queues.filled_ = 0;
    queues.filling_ = 1 - queues.filling_;
    FilterBlock(filling, 2 * steps * in, 2 * steps * out);
  }
}

/// Filters the first half of `inputSize` samples. Leaves half of `outputSize` at the start of the
/// buffer and what belongs on top of the next block from its middle on.
template <class T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::FilterBlock(T* samples, int inputSize, int outputSize) {
  std::fill_n(samples + inputSize / 2, inputSize / 2, T(0));
  TransformOf(inputSize).Forward(samples);
  for (int size = inputSize; size < kFFTSize; size *= 2) RepeatSpectrum(samples, size);
  MultiplySpectra(samples, samples, spectrum_.data(), kFFTSize);
  for (int size = kFFTSize; size > outputSize; size /= 2) FoldSpectrum(samples, size / 2);
  samples[0] += kDenormalGuard * outputSize;  // a constant of that size, once transformed
  TransformOf(outputSize).Inverse(samples);
  if (outputSize < kFFTSize)
    std::copy_n(samples + outputSize / 2, outputSize / 2, samples + kBlock);
}

template class YOversamplingFilter<float, 1024>;
template class YOversamplingFilter<float, 4096>;
template class YOversamplingFilter<double, 2048>;
