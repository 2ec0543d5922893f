#pragma once

#include "gui/controls/button.h"
#include "gui/controls/switcher.h"
#include "plugin/editor/editor_window.h"
#include "shell/kestova_plugin.h"

/// The row at the foot of the editor: how the plug-in processes, and which of its eight settings.
class YFootRow final : public YEventTarget {
 public:
  YFootRow(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root);

 private:
  void OnUpsamplingChange(const YOnNotifyParams&) { plugin_.UpdateUpsamplingFactor(); }
  void OnAGCChange(const YOnClickParams&) { plugin_.OnAGCChange(); }
  void OnSetButton(const YOnClickParams&);
  void OnABButton(const YOnClickParams&) { plugin_.OnABButton(); }
  /// A loaded state changes them, too.
  void OnTick(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YAudioPlugin::YEditor& root_;
  YSwitcher* upsampling_;
  YButton* agc_;
  int32_t shownFactor_;
  bool shownAGC_;
};
