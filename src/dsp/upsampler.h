#pragma once

#include <cstdint>
#include <vector>

#include "dsp/filter_design.h"
#include "dsp/oversampling_filter.h"
#include "vector/rate_filter.h"

/// Lets an effect run at a multiple of the host's rate: each channel goes up before the effect and
/// down again behind it.
///
/// The normal quality filters with a steep recursive low-pass and adds no latency that is worth
/// reporting; the high quality filters with a linear-phase one.
class YUpsampler {
 public:
  static constexpr int32_t kMostFactor = RateFilter::kMostFactor;

  /// What the high quality delays up and down together, in samples at the effect's rate. 0 in
  /// normal quality and for a factor of 1.
  static int32_t GetLatency(int32_t factor, bool highQuality, double hostRate);

  /// Designs the filters. Where the rates, the quality and the channels stay, the sound goes on;
  /// otherwise it starts from silence. `largestBlock` is the most frames that one call will bring,
  /// at the host's rate. Returns whether the sound goes on.
  bool Setup(int32_t factor, bool highQuality, double hostRate, int32_t channels,
             int32_t largestBlock);
  /// Forgets the sound on its way.
  void Reset();

  /// Returns the channel at the effect's rate, for the effect to read and change.
  float* Up(int32_t channel, const float* src, int32_t frames);
  /// Where the effect writes the channel for `Down`; silent at first.
  float* GetOutput(int32_t channel, int32_t frames);
  void Down(int32_t channel, float* dst, int32_t frames);

 private:
  struct Channel {
    std::vector<float> input;
    std::vector<float> output;
    RateFilterPast upRecursive, downRecursive;
    YShortOversamplingFilter::Queues upShort, downShort;
    YLongOversamplingFilter::Queues upLong, downLong;

    void ForgetSound();
    void DropInvalid();
  };

  int32_t factor_ = 1;
  bool highQuality_ = true;
  double hostRate_ = 0;
  bool long_ = false;  // the long filter, for rates above 200 kHz
  RateFilter recursive_;
  YShortOversamplingFilter short_;
  YLongOversamplingFilter longFilter_;
  std::vector<Channel> channels_;
};

/// A Butterworth low-pass of twice as many poles as there are sections.
void DesignButterworthLowPass(YIIRFilterCascade<10>& cascade, double cutoff, double sampleRate,
                              int32_t sections);
