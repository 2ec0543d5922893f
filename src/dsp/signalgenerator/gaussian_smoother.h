#pragma once

#include <vector>

#include "dsp/real_fft.h"

/// Smooths a period of a signal that goes on for ever, with a Gaussian kernel.
class YGaussianSmoother {
 public:
  /// How many samples to each side count.
  void SetWidth(double width);
  /// Expects a period at least as long as the width. Both may be the same array.
  void Apply(float* out, const float* in, int length);

 private:
  void ApplyDirectly(float* out, const float* in, int length);
  void ApplyThroughFFT(float* out, const float* in, int length);

  double width_ = 0;
  std::vector<float> kernel_{1};  // from the centre to one side
  std::vector<float> work_;
  std::vector<float> spectrum_;  // of the whole kernel; empty when it is out of date
  YFloatFFT fft_;
};
