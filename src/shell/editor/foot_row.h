#pragma once

#include "gui/controls/button.h"
#include "gui/controls/switcher.h"
#include "gui/window/layout.h"
#include "plugin/editor/editor_window.h"
#include "shell/editor/gain_measurement.h"

/// The row at the foot of the editor: how the plug-in processes. Others add to it.
class YFootRow final : public YEventTarget {
 public:
  YFootRow(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root);

  /// Puts a control, or a button as wide as its content, behind the others.
  void AddControl(YControl& control) { row_.layouts.back()->AddControl(control); }
  YButton& AddButton(const YString& name, const YContentDataRef& content, const YString& help);
  YControl& GetRow() const { return row_; }

 private:
  void OnUpsamplingChange(const YOnNotifyParams&);
  void OnAGCChange(const YOnClickParams&) { plugin_.OnAGCChange(); }
  void OnSetButton(const YOnClickParams&) { gain_.Start(); }
  /// A loaded state changes them, too.
  void OnTick(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YGainMeasurement gain_;
  YControl& row_;
  YSwitcher* upsampling_;
  YButton* agc_;
  int32_t shownFactor_;
  bool shownAGC_;
};
