#pragma once

#include "plugin/editor/midi/assignment_panels.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_buttons.h"

/// The window "MIDI settings": which controllers and notes drive which parameters, and what steps
/// through the presets. It edits what the plug-in plays with, and keeps presets of it.
/// Whoever shows it keeps it until it has closed.
class YAudioEffectPluginToAudioPluginAdapter::ControllerEditor final : public YControl,
                                                                       public YPresetBase {
 public:
  /// May begin with one of the controllers, which can learn at once.
  explicit ControllerEditor(YAudioEffectPluginToAudioPluginAdapter& plugin, int32_t row = -1,
                            bool learn = false);

  void Actualise() override;

  void StorePreset(YXMLItem& preset) override;
  bool LoadPreset(YXMLItem& preset) override;

 private:
  /// What steps through the plug-in's presets.
  class PresetSwitchPanel : public YSwitchedPanel {
   public:
    PresetSwitchPanel(YControl* parent, YMIDIAssignments::PresetSwitch& presetSwitch);
    void Learn(const Received& received);
    void Actualise() override;

   private:
    YMIDIAssignments::PresetSwitch& presetSwitch_;
    YMIDISource source_;
  };

  void OnController(const YOnItemParams<Received>& event);
  void OnNote(const YOnItemParams<Received>& event) { notes_.Learn(event.item); }

  YAudioEffectPluginToAudioPluginAdapter& plugin_;
  YPresetManagerT<ControllerEditor> presetManager_;
  YPresetButtons presetButtons_;
  YContainer& panels_;
  YControllerPanel& controllers_;
  YNotePanel& notes_;
  PresetSwitchPanel& presetSwitch_;
};
