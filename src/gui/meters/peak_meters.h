#pragma once

#include <functional>

#include "gui/graphs/axis_renderer.h"
#include "gui/meters/meter_peaks.h"
#include "gui/window/control_invalidator.h"
#include "gui/window/panels.h"

/// The meter of one stereo signal: its name, a bar for each channel, and the greatest peak so far.
/// A click on that resets it.
class YPeakMeter : public YContainer {
 public:
  YPeakMeter(YControl* parent, const YString& name, std::function<void()> resetAll);

  /// In dB, or "silence".
  static YString FormatLevel(double level);

  YPeakLevels levels;

 private:
  class MaximumButton;
};

/// The meters of some signals, side by side between two scales.
class YPeakMeters : public YControl {
 public:
  YPeakMeters(YControl* parent, const YString& name, std::initializer_list<YString> meterNames);

  /// On the audio thread.
  void AddPeaks(int meter, double left, double right, int frames);
  /// While no peaks come.
  void Reset(double sampleRate);

 private:
  void AddScale();
  void ResetMaxima();

  const YAxisRendererVolumedB decibels_{0};
  std::vector<YPeakMeter*> meters_;
  YControlInvalidator invalidator_{*this};
};
