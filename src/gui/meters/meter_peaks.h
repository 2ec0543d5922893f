#pragma once

#include <array>
#include <atomic>

#include "core/shared_value.h"

/// How loud a stereo signal is, as a level meter shows it: a level that falls, a mark that stays
/// for two seconds, and the greatest peak so far. The audio thread adds peaks, the face reads.
class YPeakLevels {
 public:
  static constexpr int kChannels = 2;

  /// Both are called while no peaks come.
  void SetSampleRate(double sampleRate);
  void Reset();

  /// The peaks of the next `frames` frames. Returns whether a meter would look different now.
  bool AddPeaks(const std::array<double, kChannels>& peaks, int frames);

  double GetMaximum() const { return maximum_.load(std::memory_order_relaxed); }
  void ResetMaximum() { maximum_.store(0, std::memory_order_relaxed); }

  /// On the scale of meters, which is the square root of the amplitude: quiet sounds show, too.
  std::array<YShared<double>, kChannels> shownLevel;
  std::array<YShared<double>, kChannels> shownHold;

 private:
  struct Channel {
    double power = 0;  // the square of the level
    double hold = 0;
    int heldFrames = 0;
  };
  std::array<Channel, kChannels> channels_;
  double sampleRate_ = 0;
  std::atomic<double> maximum_{0};
};
