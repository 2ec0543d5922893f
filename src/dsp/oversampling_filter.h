// Linear-phase filters too long for direct convolution, designed as windowed sincs and applied by
// FFT, block by block. The up-sampler and the linear-phase cross-overs are made of them.
#pragma once

#include <array>

#include "dsp/finite.h"
#include "dsp/real_fft.h"
#include "dsp/signal_window.h"

/// What a filter keeps of one stream between two calls. A stream of its own needs queues of its
/// own; the filter may be shared by all streams of one thread.
template <class T, int kBlock>
class YOverlapAddQueues {
 public:
  /// Starts anew, with silence in the pipe. A stream that changes its rates does so by itself.
  void Reset() { *this = {}; }
  void DropInvalid() {
    if (!std::ranges::all_of(buffers_, [](const auto& buffer) { return YIsFinite(buffer); })) {
      Reset();
    }
  }

 private:
  template <typename, int>
  friend class YOversamplingFilter;

  // Two buffers take turns. The first half of one fills with input while that of the other, which
  // is filtered, is handed out; on top of it belongs what the former has kept in its second half.
  alignas(32) std::array<std::array<T, 2 * kBlock>, 2> buffers_{};
  int filling_ = 0;
  int filled_ = 0;
  int in_ = 1, out_ = 1;  // samples taken and handed out in each step
};

template <class T, int kFFTSize>
class YOversamplingFilter {
 public:
  static constexpr int kBlock = kFFTSize / 2;
  static constexpr int kMaxTaps = kBlock + 1;
  using Queues = YOverlapAddQueues<T, kBlock>;

  /// Designs a low-pass that is 6 dB down at `cutoff`, with the next odd number of taps. Where a
  /// `transition` in Hz above 0 needs fewer taps than that, the outer ones are 0. Call
  /// `ComputeSpectrum` afterwards.
  void Design(double cutoff, double sampleRate, int length, double transition = -1);
  /// Makes the filter pass what it held back and hold back what it passed.
  void Complement();

  /// Prepares the taps for `Process`, and for `Up` and `Down` by a factor.
  void ComputeSpectrum(int factor = 1);
  /// Puts another filter behind this one. Both in series have as many taps as the two together less
  /// one, and that must not be more than `kMaxTaps`.
  void AppendFilter(const YOversamplingFilter& other);

  /// Filters any number of samples; both may be the same array. What comes out is late by `kBlock`
  /// samples and by half of the taps.
  void Process(Queues& queues, const T* src, T* dst, int count);
  /// Raises the rate: hands out `factor` samples for each one of `src`. Late as `Process` is, in
  /// samples of the higher rate.
  void Up(Queues& queues, const T* src, T* dst, int count);
  /// Lowers the rate again: makes `count` samples from `factor` times as many.
  void Down(Queues& queues, const T* src, T* dst, int count);

  /// For one stream through several filters: turns the spectrum of `kBlock` samples and as many
  /// zeros into the filtered samples, twice as many, the second half of which belongs on top of the
  /// next block.
  void Apply(const T* spectrum, T* samples);

  const T* Taps() const { return taps_.data(); }
  int Length() const { return length_; }
  int EffectiveLength() const { return effectiveLength_; }

 private:
  void Stream(Queues& queues, const T* src, int in, T* dst, int out, int count);
  void FilterBlock(T* samples, int inputSize, int outputSize);
  YRealFFT<T>& TransformOf(int size) { return size == kFFTSize ? fft_ : lowRateFft_; }

  alignas(32) std::array<T, kFFTSize> spectrum_{};
  std::array<T, kMaxTaps> taps_{};
  int length_ = 0;
  int effectiveLength_ = 0;
  YSignalWindow<T> window_;
  int factor_ = 1;
  YRealFFT<T> fft_;
  YRealFFT<T> lowRateFft_;  // for factors that are powers of two
};

using YShortOversamplingFilter = YOversamplingFilter<float, 1024>;
using YLongOversamplingFilter = YOversamplingFilter<float, 4096>;
using YCrossoverFilter = YOversamplingFilter<double, 2048>;

extern template class YOversamplingFilter<float, 1024>;
extern template class YOversamplingFilter<float, 4096>;
extern template class YOversamplingFilter<double, 2048>;
