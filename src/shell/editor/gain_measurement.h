#pragma once

#include <memory>

#include "gui/controls/message_window.h"
#include "gui/dialogs/progress_window.h"
#include "plugin/editor/editor_window.h"
#include "shell/kestova_plugin.h"

/// What the button "Set" does: it makes the output as loud as the input. With Ctrl, Shift and Alt
/// it does so for all presets. A window shows how far it is; the host goes on meanwhile.
class YGainMeasurement final : public YEventTarget {
 public:
  YGainMeasurement(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root);
  ~YGainMeasurement() override { End(); }

  void Start();

 private:
  void OnTick(const YOnNotifyParams&);
  void Step();
  void OnProgressClosed(const YOnNotifyParams&);
  void End();
  void ShowError(const YString& text);

  YKestovaAudioEffectPlugin& plugin_;
  YControl& root_;
  std::unique_ptr<YMeasurement> measurement_;
  std::unique_ptr<YProgressWindow> progress_;
  std::unique_ptr<YMessageDialogWindow> error_;
  int32_t ticks_ = 0;
  bool isStepping_ = false;  // which may deliver the next tick
};
