#include "gui/meters/meter_peaks.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr double kFallSeconds = 0.3;  // until the power has fallen to 1/e
constexpr double kHoldSeconds = 2;
/// What falls below 140 dB under full scale is silence, long before it becomes a denormal number.
constexpr double kSilence = 1e-14;
/// Less than that is no pixel of any meter.
constexpr double kVisible = 0.0005;
}  // namespace

void YPeakLevels::SetSampleRate(double sampleRate) {
  sampleRate_ = sampleRate;
}

void YPeakLevels::Reset() {
  channels_ = {};
  shownLevel = shownHold = {};
  ResetMaximum();
}

bool YPeakLevels::AddPeaks(const std::array<double, kChannels>& peaks, int frames) {
  // All of a block falls at once.
  const double fall = sampleRate_ > 0 ? std::exp(-frames / (kFallSeconds * sampleRate_)) : 0;
  bool isVisible = false;
  const auto show = [&](YShared<double>& shown, double value) {
    if (value < kVisible) value = 0;  // or the lowest line would stay lit
    if (std::abs(shown - value) < kVisible) return;
    shown = value;
    isVisible = true;
  };
  for (int i = 0; i < kChannels; ++i) {
    // An infinite peak would never fall again.
    const double peak = std::isfinite(peaks[i]) ? peaks[i] : 0;
    Channel& channel = channels_[i];
    channel.power = std::max(peak * peak, channel.power * fall);
    if (channel.power < kSilence) channel.power = 0;
    channel.heldFrames += frames;
    if (peak > channel.hold || channel.heldFrames >= kHoldSeconds * sampleRate_) {
      channel.hold = peak;
      channel.heldFrames = 0;
    }
    show(shownLevel[i], std::sqrt(std::sqrt(channel.power)));
    show(shownHold[i], std::sqrt(channel.hold));

    // The user may reset it at any moment, and that must not be lost.
    double maximum = GetMaximum();
    while (peak > maximum && !maximum_.compare_exchange_weak(maximum, peak)) {
    }
    isVisible |= peak > maximum;
  }
  return isVisible;
}
