#pragma once

#include <memory>

#include "gui/controls/message_window.h"
#include "gui/controls/selector.h"
#include "shell/editor/foot_row.h"
#include "shell/editor/morph_window.h"

/// The end of the foot row: chooses, compares and mixes the plug-in's eight settings, and carries
/// what is playing to other instances.
class YSlotControls final : public YEventTarget {
 public:
  YSlotControls(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root, YFootRow& row);

 private:
  using ABCDEditor = YKestovaAudioEffectPlugin::ABCDEditor;

  void OnPresetSelectorChange(const YOnNotifyParams&) { plugin_.OnChangePreset(); }
  void OnABButton(const YOnClickParams&) { plugin_.OnABButton(); }
  void OnPresetMorph(const YOnClickParams&);
  void OnMorphEnded(const YOnNotifyParams&);
  void OnQuestionClosed(const YOnNotifyParams&);
  void TakeAnswer();
  void OnCopySettings(const YOnClickParams&);
  void OnPasteSettings(const YOnClickParams&);
  /// MIDI and loaded states change the slot, too.
  void OnTick(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YAudioPlugin::YEditor& root_;
  YSelector& selector_;
  int32_t shownSlot_;
  std::unique_ptr<ABCDEditor> morph_;
  int32_t mixSlot_ = 0;  // that the question offers
  std::unique_ptr<YMessageDialogWindow> question_;
};
