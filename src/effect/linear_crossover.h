#pragma once

#include <array>

#include "dsp/oversampling_filter.h"
#include "dsp/real_fft.h"

/// Splits a stereo signal into four bands without turning its phase, by convolution. All bands come
/// out `kLatency` samples late and add up to the input.
class LinearCrossover {
 public:
  static constexpr int kBands = 4;
  static constexpr int kLatency = 1536;

  LinearCrossover();

  /// Sets the cross-overs, in rising order and below half the sample rate. `hybrid` makes the
  /// slopes gentler the higher a cross-over lies. What is sounding goes on.
  void Design(const double (&frequencies)[kBands - 1], double sampleRate, bool hybrid);
  /// `lanes` are the left and right arrays of the bands in turn, none of them an input.
  void Split(const double* left, const double* right, double* const* lanes, int frames);
  /// Forgets the sound that is on its way.
  void Reset();
  /// Silences stored blocks that hold anything but numbers; the rest sounds on.
  void DropInvalid();

 private:
  static constexpr int kBlock = YCrossoverFilter::kBlock;

  /// A filtered block of all bands. It is twice as long as its input: the second half sounds
  /// together with the first half of the next one.
  using Filtered = std::array<std::array<double, 2 * kBlock>, kBands>;

  /// The sound of one channel on its way. A block of input fills up while the one before it is
  /// handed out, sample for sample.
  struct Channel {
    alignas(32) std::array<double, 2 * kBlock> input{};
    alignas(32) std::array<Filtered, 2> filtered{};  // take turns
  };
  void FilterBlock();

  std::array<YCrossoverFilter, kBands> filters_;
  YCrossoverFilter lower_;  // for the design alone
  YCrossoverFilter delay_;
  YRealFFT<double> fft_;
  std::array<Channel, 2> channels_;
  int filled_ = 0;
  int latest_ = 0;  // of the filtered blocks
};
