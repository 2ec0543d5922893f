#pragma once

#include <memory>

#include "plugin/editor/editor_window.h"
#include "plugin/editor/plugin_parameters.h"
#include "shell/editor/foot_row.h"
#include "shell/editor/slot_controls.h"
#include "shell/editor/title_bar.h"
#include "shell/kestova_plugin.h"

/// What the product shows in the host's window.
class YKestovaEditor final : public YEditorContents {
 public:
  YKestovaEditor(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root);

  /// For `YAudioPlugin::makeEditor`. The first editor also opens the display and loads the skin;
  /// null when there is none of either.
  static std::unique_ptr<YPluginEditor> Make(YKestovaAudioEffectPlugin& plugin);

  void UpdateParameter(int32_t effectIndex) override;
  void UpdateAllParameters() override;

 private:
  void OnParameterChange(const YOnItemParams<int32_t>& event);

  YKestovaAudioEffectPlugin& plugin_;
  YPluginParameters& parameters_;
  YTitleBar titleBar_;
  YFootRow footRow_;
  YSlotControls slots_;
};
