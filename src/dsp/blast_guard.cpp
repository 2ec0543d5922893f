#include "dsp/blast_guard.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kMargin = 2;       // above the input's peak
constexpr float kSilence = 0.01f;  // the end of a sound may be heard, whatever comes in
constexpr float kKnee = 0.85f;     // of the limit: what is below stays as it is
constexpr float kAnything = 1e6f;  // no sound is as loud

// Seconds until a third is left of the way.
constexpr double kFall = 0.002;
constexpr double kRise = 0.03;
constexpr double kFollow = 0.01;

double GetPart(double time, double sampleRate) {
  return 1 - std::exp(-1 / (time * sampleRate));
}

/// Holds a sample below the limit without a corner, which would tick in a bass that is heard alone.
float Bend(float sample, float limit) {
  const float straight = kKnee * limit;
  const float excess = std::abs(sample) - straight;
  if (!(excess > 0)) return sample;
  const float rest = limit - straight;
  return std::copysign(limit - rest / (1 + excess / rest), sample);
}

}  // namespace

void YBlastGuard::Setup(double sampleRate, double memory) {
  periodLength_ = static_cast<int32_t>(memory * sampleRate / (peaks_.size() - 1));
  periodRest_ = std::min(periodRest_, periodLength_);
  fall_ = GetPart(kFall, sampleRate);
  rise_ = GetPart(kRise, sampleRate);
  following_ = static_cast<float>(GetPart(kFollow, sampleRate));
}

void YBlastGuard::Grow(int32_t frames) {
  if (limits_.size() < static_cast<size_t>(frames)) limits_.resize(frames);
}

void YBlastGuard::Spare() {
  Assume(kAnything);
}

void YBlastGuard::Assume(float peak) {
  peaks_.fill(peak);
  peak_ = peak;
  limit_ = 0;
  isHolding_ = false;
  gain_ = 1;
}

void YBlastGuard::Hear(const float* const* inputs, int32_t channels, int32_t frames) {
  Grow(frames);
  if (channels < 1) {
    std::fill_n(limits_.begin(), frames, kMargin * kAnything);
    return;
  }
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

void YBlastGuard::LetGo(int32_t frames) {
  Grow(frames);
  // `Process` goes a part of the way to each of these. As they are twice its own limit, that grows
  // by this part with each sample, however short the blocks are.
  float limit = limit_;
  for (int32_t k = 0; k < frames; ++k) {
    limit = std::min(limit * (1 + following_), kAnything);
    limits_[k] = 2 * limit;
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
    // A step of the limit would be heard in what it holds, but music that begins doesn't wait.
    const bool leaps = !isHolding_ && limits_[k] > limit_;
    limit_ += (limits_[k] - limit_) * (leaps ? 1 : following_);
    isHolding_ = gain_ < 1 || peak > kKnee * limit_;
    if (!isHolding_) continue;
    const double wanted = peak > limit_ ? limit_ / peak : 1;
    gain_ += (wanted - gain_) * (wanted < gain_ ? fall_ : rise_);
    if (wanted == 1 && gain_ > 0.9999) gain_ = 1;
    for (int32_t i = 0; i < channels; ++i) {
      outputs[i][k] = Bend(outputs[i][k] * static_cast<float>(gain_), limit_);
    }
  }
}
