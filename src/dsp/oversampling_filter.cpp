#include "dsp/oversampling_filter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/array_kernels.h"
#include "dsp/denormals.h"
#include "dsp/for_width.h"
#include "vector/complex.h"

namespace {

/// Multiplies two packed spectra; the product may take the place of either.
template <typename T>
void MultiplySpectra(T* product, const T* a, const T* b, int size) {
  // The first pair holds two bins that are real, not one that is complex.
  const T first = a[0] * b[0], last = a[1] * b[1];
  ForWidth<T>(sComplexMul, dComplexMul)(a, b, product, size / 2);
  product[0] = first;
  product[1] = last;
}

}  // namespace

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Design(double cutoff, double sampleRate, int length,
                                              double transition) {
  length_ = effectiveLength_ = std::min(length | 1, kMaxTaps);
  if (transition > 0) {
    // How many taps a Kaiser window needs for this slope.
    const double taps = 180 / (transition / sampleRate * 14.357078426905355);
    effectiveLength_ = std::min(static_cast<int>(std::min<double>(taps, kMaxTaps)) | 1, length_);
  }
  window_.Build(effectiveLength_, YWindowKaiser);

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

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Complement() {
  for (T& tap : taps_) tap = -tap;
  taps_[length_ / 2] += 1;
}

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::ComputeSpectrum() {
  std::fill(std::copy(taps_.begin(), taps_.end(), spectrum_.begin()), spectrum_.end(), T(0));
  fft_.Prepare(kFFTSize);
  fft_.Forward(spectrum_.data());
  for (T& value : spectrum_) value += kDenormalGuard;
}

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::AppendFilter(const YOversamplingFilter& other) {
  MultiplySpectra(spectrum_.data(), spectrum_.data(), other.spectrum_.data(), kFFTSize);
}

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Apply(const T* spectrum, T* samples) {
  MultiplySpectra(samples, spectrum, spectrum_.data(), kFFTSize);
  fft_.Inverse(samples);
}

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::Process(Queues& queues, const T* src, T* dst, int count) {
  if (dst != src) std::copy_n(src, std::max(count, 0), dst);
  while (count > 0) {
    const int run = std::min(count, kBlock - queues.exchanged_);
    std::swap_ranges(dst, dst + run, queues.samples_.data() + queues.exchanged_);
    dst += run;
    count -= run;
    queues.exchanged_ += run;
    if (queues.exchanged_ == kBlock) ProcessBlock(queues);
  }
}

template <typename T, int kFFTSize>
void YOversamplingFilter<T, kFFTSize>::ProcessBlock(Queues& queues) {
  T* samples = queues.samples_.data();
  T* tail = samples + kBlock;
  T* overlap = queues.overlap_.data();
  fft_.Forward(samples);
  Apply(samples, samples);
  for (int i = 0; i < kBlock; ++i) {
    samples[i] += overlap[i] + kDenormalGuard;
    overlap[i] = tail[i];
    tail[i] = 0;
  }
  queues.exchanged_ = 0;
}

template class YOversamplingFilter<float, 1024>;
template class YOversamplingFilter<float, 4096>;
template class YOversamplingFilter<double, 2048>;
