#pragma once

#include <atomic>
#include <memory>
#include <span>

#include "gui/graphs/axis_renderer.h"
#include "gui/meters/meter_peaks.h"
#include "gui/window/control_invalidator.h"
#include "gui/window/panels.h"

class YMenu;
class YPeakMeters;

/// The meter of one stereo signal: its name, a bar for each channel, and the greatest peak so far.
/// A click on that resets it.
class YPeakMeter : public YContainer {
 public:
  YPeakMeter(YPeakMeters& meters, const YString& name);

  /// In dB, or "silence".
  static YString FormatLevel(double level);

  YPeakLevels levels;

 private:
  class MaximumButton;
};

/// The meters of some signals, side by side between two scales. Of signals with more than two
/// channels they show two neighbours, which the user chooses with a click.
class YPeakMeters : public YControl {
 public:
  YPeakMeters(YControl* parent, const YString& name, std::initializer_list<YString> meterNames,
              int32_t channels = YPeakLevels::kChannels);
  ~YPeakMeters() override;

  /// On the audio thread, with the peak of each channel.
  void AddPeaks(int meter, std::span<const double> peaks, int frames);
  /// While no peaks come.
  void Reset(double sampleRate);

  void ResetMaxima();
  void ShowChannelMenu(const YOnClickParams&);

 private:
  void AddScale();
  void OnChannelChoice(const YOnNotifyParams&);

  const YAxisRendererVolumedB decibels_{0};
  std::vector<YPeakMeter*> meters_;
  const int32_t channels_;
  std::atomic<int32_t> firstChannel_{0};  // of those that are shown
  std::unique_ptr<YMenu> menu_;
  YControlInvalidator invalidator_{*this};
};
