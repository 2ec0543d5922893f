#pragma once

#include <memory>

#include "gui/controls/message_window.h"
#include "shell/kestova_plugin.h"

/// What the button "Set" does: it makes the output as loud as the input. With Ctrl, Shift and Alt
/// it does so for all presets.
class YGainMeasurement {
 public:
  YGainMeasurement(YKestovaAudioEffectPlugin& plugin, YControl& owner)
      : plugin_(plugin), owner_(owner) {}

  /// Returns when it is over.
  void Run();

 private:
  class Progress;

  YKestovaAudioEffectPlugin& plugin_;
  YControl& owner_;
  std::unique_ptr<YMessageDialogWindow> error_;
};
