#include "dsp/gain_fades.h"

#include <algorithm>
#include <cmath>

void YPartFade::Begin(double factor, int32_t delay) {
  excess_ = 1 - factor * (1 - excess_);
  delay_ = delay;
}

void YPartFade::Process(float* const* outputs, int32_t channels, int32_t frames,
                        double sampleRate) {
  if (IsOver()) return;
  constexpr double kTime = 0.004;  // until a third is left
  const double rest = std::exp(-1 / (kTime * sampleRate));
  for (int32_t k = 0; k < frames; ++k) {
    if (delay_ > 0) {
      --delay_;
    } else {
      excess_ *= rest;
    }
    for (int32_t i = 0; i < channels; ++i) outputs[i][k] /= static_cast<float>(1 - excess_);
  }
  if (excess_ < 1e-5) excess_ = 0;
}

void YParameterDebt::Process(float* const* outputs, int32_t channels, int32_t frames,
                             int32_t glide) {
  if (IsOver()) return;
  if (passed_ == 0) glide_ = std::max(glide, frames);
  for (int32_t k = 0; k < frames; ++k) {
    const int32_t arrived = std::clamp(++passed_ - delay_, 0, glide_);
    const double rest = std::pow(factor_, 1 - static_cast<double>(arrived) / glide_);
    for (int32_t i = 0; i < channels; ++i) outputs[i][k] *= static_cast<float>(rest);
  }
  if (passed_ >= delay_ + glide_) Skip();
}
