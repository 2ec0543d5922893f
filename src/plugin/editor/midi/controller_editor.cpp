/*
 * The MIDI settings window stacks the panels for controllers, notes and the preset switch, and
 * passes them the messages that the plug-in receives, so that whatever is learning can take them
 * over. The panels edit the live settings of the plug-in directly, so there is no separate copy to
 * apply. Changes from outside, by host automation or by a loaded preset, lead to Actualise, which
 * shows all three panels anew. Presets of the assignments are written and read under the settings
 * lock.
 */
#include "plugin/editor/midi/controller_editor.h"

#include "gui/controls/standard_buttons.h"
#include "gui/window/layout.h"
#include "io/xml/storable.h"
#include "plugin/parameters/parameters.h"

using ControllerEditor = YAudioEffectPluginToAudioPluginAdapter::ControllerEditor;

// ---- The controller that steps through presets

ControllerEditor::PresetSwitchPanel::PresetSwitchPanel(YControl* parentControl,
                                                       YMIDIAssignments::PresetSwitch& presetSwitch)
    : YSwitchedPanel(
          parentControl, "PresetSwitchTrigger", Translate("Preset switch trigger"),
          Translate(
              "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which "
              "will switch presets. It provides the same action as clicking the arrows next to the "
              "main preset button. When the controller value gets below 33%, previous preset is "
              "loaded. When the controller value gets above 66%, next preset is loaded. A foot "
              "switch would do both: assign it to <value>Preset trigger - next</value> in the "
              "<reference>Controllers</reference> panel instead."),
          presetSwitch.enabled),
      presetSwitch_(presetSwitch),
      source_(*this, YMIDISource::Controller) {
  layoutRatioY = 0;
}

void ControllerEditor::PresetSwitchPanel::Learn(const Received& received) {
  // There is a single assignment here, so the state of the button itself serves as the learning
  // flag.
  if (!source_.learn.IsSwitched()) return;
  presetSwitch_.channel = received.channel;
  presetSwitch_.controller = received.number;
  Actualise();
}

void ControllerEditor::PresetSwitchPanel::Actualise() {
  YSwitchedPanel::Actualise();
  // The variables stay the same for the life of the panel. The call is still needed to bind the
  // controls the first time and to show values that changed elsewhere.
  source_.Show(presetSwitch_.channel, presetSwitch_.controller);
}

// ---- The window

ControllerEditor::ControllerEditor(YAudioEffectPluginToAudioPluginAdapter& plugin, int32_t row,
                                   bool learn)
    : YControl(nullptr, "MIDISettings"),
      plugin_(plugin),
      presetManager_(*this, plugin.productName + "Controllers"),
      presetButtons_(presetManager_, *this),
      panels_(AddChild<YContainer>("panels")),
      controllers_(panels_.AddChild<YControllerPanel>(plugin)),
      notes_(panels_.AddChild<YNotePanel>(plugin)),
      presetSwitch_(panels_.AddChild<PresetSwitchPanel>(plugin.midi.presetSwitch)) {
  InitializeWindow(nullptr, Translate("MIDI settings"), {1, 1});
  SetHelp(
      Translate("<name>MIDI settings</name> window lets you configure, how the plugin reacts to "
                "various MIDI messages. You can use MIDI controllers, MIDI notes and you can also "
                "configure a controller to switch between presets, which is especially useful for "
                "realtime performances."));
  minClientWidth = 600;
  saveSubControlState = false;  // the plug-in keeps what they show
  YOkCancelButtons(*this, false);
  auto& column = panels_.AddLayout<YLayoutVertical>();
  column.AddControl(controllers_);
  column.AddControl(notes_);
  column.AddControl(presetSwitch_);
  controllers_.ratioFromMinimum = notes_.ratioFromMinimum = true;
  SetClientControl(&panels_);

  // Controller messages and notes arrive by separate events, so a key press can't end up as the
  // number of a controller.
  plugin.OnControllerReceived.AddHandler<&ControllerEditor::OnController>(*this);
  plugin.OnNoteReceived.AddHandler<&ControllerEditor::OnNote>(*this);
  // The host may automate the assignments.
  for (YAutomationAdapter* const adapter : plugin.parameters.GetAutomationAdapters()) {
    // Adapters of other types give null and are skipped.
    auto* const parameter = dynamic_cast<ParameterBaseCustom*>(adapter);
    if (parameter) parameter->OnNotify.AddHandler<&ControllerEditor::OnActualiseEvent>(*this);
  }

  // A negative row, the default, leaves the selection and the learning flags alone. The Actualise
  // that follows is needed either way, since it gives the notes and the preset switch their first
  // values.
  if (row >= 0) controllers_.Select(row, learn);
  Actualise();
}

void ControllerEditor::Actualise() {
  controllers_.Actualise();
  notes_.Actualise();
  presetSwitch_.Actualise();
  // Redraws the window itself after the panels have taken their new values.
  Invalidate();
}

void ControllerEditor::OnController(const YOnItemParams<Received>& event) {
  // Both get the same message, and each decides by its own "Learn" state. If both are learning,
  // both take the controller.
  controllers_.Learn(event.item);
  presetSwitch_.Learn(event.item);
}

void ControllerEditor::StorePreset(YXMLItem& preset) {
  // Keeps the assignments from being changed by others that take this lock while they are being
  // written.
  const YLocker locker(plugin_.settingsLock);
  plugin_.midi.StoreControllers(Saving(preset));
}

bool ControllerEditor::LoadPreset(YXMLItem& preset) {
  {
    const YLocker locker(plugin_.settingsLock);
    // The same function serves both directions, and the wrapper around the preset decides whether
    // it reads or writes. A setting added there is therefore saved and loaded alike.
    plugin_.midi.StoreControllers(Loading(preset));
  }
  // Runs after the lock is released. The host has to hear of all values, because loading replaces
  // them without the single edits that the panels would send.
  plugin_.parameters.SendAllParametersToHost();
  Actualise();
  return true;
}
