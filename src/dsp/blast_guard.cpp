#include "dsp/blast_guard.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kMargin = 2;
constexpr float kSilence = 0.01f;  // the end of a sound may be heard, whatever comes in
constexpr double kReturn = 0.03;   // seconds until a third of a fall is left

}  // namespace

void YBlastGuard::Setup(double sampleRate, double memory) {
  periodLength_ = static_cast<int32_t>(memory * sampleRate / (peaks_.size() - 1));
  rest_ = std::exp(-1 / (kReturn * sampleRate));
  Forget();
}

void YBlastGuard::Grow(int32_t frames) {
  if (limits_.size() < static_cast<size_t>(frames)) limits_.resize(frames);
}

double YBlastGuard::Spare() {
  const double gain = gain_;
  Assume(std::numeric_limits<float>::infinity());
  return gain;
}

void YBlastGuard::Assume(float peak) {
  peaks_.fill(peak);
  peak_ = peak;
  gain_ = 1;
}

void YBlastGuard::Hear(const float* const* inputs, int32_t channels, int32_t frames) {
  Grow(frames);
  if (channels < 1) Spare();
  for (int32_t k = 0; k < frames; ++k) {
    if (--periodRest_ < 0) BeginPeriod();
    for (int32_t i = 0; i < channels; ++i) {
      const float sample = std::abs(inputs[i][k]);
      if (sample <= peaks_.back()) continue;
      peaks_.back() = sample;
      peak_ = std::max(peak_, sample);
    }
    limits_[k] = kMargin * std::max(peak_, kSilence);
  }
}

void YBlastGuard::BeginPeriod() {
  periodRest_ = periodLength_;
  std::shift_left(peaks_.begin(), peaks_.end(), 1);
  peaks_.back() = 0;
  peak_ = *std::ranges::max_element(peaks_);
}

void YBlastGuard::Process(float* const* outputs, int32_t channels, int32_t frames) {
  for (int32_t k = 0; k < frames; ++k) {
    float peak = 0;
    for (int32_t i = 0; i < channels; ++i) peak = std::max(peak, std::abs(outputs[i][k]));
    gain_ = 1 - (1 - gain_) * rest_;
    if (gain_ > 0.9999) gain_ = 1;
    if (peak * gain_ > limits_[k]) gain_ = limits_[k] / peak;
    if (gain_ == 1) continue;
    for (int32_t i = 0; i < channels; ++i) outputs[i][k] *= static_cast<float>(gain_);
  }
}
