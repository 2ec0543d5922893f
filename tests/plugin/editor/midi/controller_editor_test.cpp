/*
 * Drives the window for a plug-in's MIDI assignments through its own controls and compares what it
 * shows with the data in plugin.midi. Find and Caption reach the controls by identifier, Receive
 * plays the part of incoming controllers, and Deliver runs the pending window messages, which some
 * changes need before they can be seen. Window and tests share the assignments: what a control
 * changes lands there, while a change made there directly shows up once the window is told to look
 * again.
 */
#include "plugin/editor/midi/controller_editor.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/string_list_with_tree.h"
#include "gui/window/test_windows.h"
#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"

namespace {

class ControllerEditor : public testing::Test {
 protected:
  ControllerEditor() { window.ShowAndActivate(); }

  /// The control at the end of a way, such as {"Controllers", "MIDI", "Channel"}.
  template <class Control = YControlValue>
  Control& Find(std::initializer_list<const char*> names) {
    // The way starts at the window's first child and takes one direct child for each name. Every
    // name has to exist, as the result of the search is used without a check.
    YControl* control = window.children.front().get();
    EXPECT_EQ(control->identifier, "panels");
    for (const char* const name : names) {
      control = std::ranges::find(control->children, YString::FromLiteral(name), [](auto& child) {
                  return child->identifier;
                })->get();
    }
    // A control of another kind than the caller asked for throws std::bad_cast here, which fails
    // the test.
    return dynamic_cast<Control&>(*control);
  }
  // Caption buttons belong to a panel's ownedObjects and not to its children, so Find cannot reach
  // them.
  YCaptionButton& Caption(std::initializer_list<const char*> names, const YString& button) {
    return **std::ranges::find(Find<YControl>(names).ownedObjects, button,
                               [](const auto& each) { return each->identifier; });
  }
  static YString TextOf(const YControlContent& control) { return control.GetContent()->GetText(); }

  static void Deliver() { YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages(); }
  void Receive(int32_t channel, int32_t number) {
    plugin.OnControllerReceived.Raise({{}, {channel, number}});
  }

  // The order matters: the assignment window needs the window system and the plug-in when it is
  // made, and goes before both when the fixture ends.
  TestWindows windows;
  TestPlugin plugin;
  YMIDIAssignments& midi = plugin.midi;
  TestPlugin::ControllerEditor window{plugin};
};

TEST_F(ControllerEditor, LearnsWhatIsMoved) {
  auto& list = Find<YListBox>({"Controllers", "Controllers"});
  YCaptionButton& learn = Caption({"Controllers", "MIDI"}, "Learn");
  // Learning belongs to a row and not to the button: after row 2 has begun to learn, choosing row
  // 5 must show the button off again. Then both rows wait, and one message serves them together.
  for (const int32_t row : {2, 5}) {
    list.SelectIndex(row, true);
    Deliver();
    EXPECT_FALSE(learn.IsSwitched()) << row;
    learn.Click(true);
  }
  Receive(3, 74);
  for (const int32_t row : {2, 5}) {
    EXPECT_EQ(midi.controllers[row].channel, 3);
    EXPECT_EQ(midi.controllers[row].controller, 74);
  }
  // Row 0 never learned, so it keeps the controller that it had from the start.
  EXPECT_EQ(midi.controllers[0].controller, 1);
  EXPECT_EQ(TextOf(Find({"Controllers", "MIDI", "Channel"})), "3");
  EXPECT_EQ(TextOf(Find({"Controllers", "MIDI", "Controller"})), "74 - Brightness");
  // Learning goes on after the first message, so a later one takes its place.
  Receive(1, kPitchBendController);
  EXPECT_EQ(TextOf(Find({"Controllers", "MIDI", "Controller"})), "Pitch-bend");

  Caption({"NoteControllers", "MIDI"}, "Learn").Click(true);
  Caption({"PresetSwitchTrigger"}, "Learn").Click(true);
  plugin.OnNoteReceived.Raise({{}, {2, 60}});
  Receive(2, kNoteOnVelocityController);
  EXPECT_EQ(midi.noteControllers[0].note, 60);
  EXPECT_EQ(midi.presetSwitch.controller, kNoteOnVelocityController);
  EXPECT_EQ(midi.presetSwitch.channel, 2);
}

TEST_F(ControllerEditor, SpeaksTheUnitsOfWhatIsDriven) {
  midi.controllers[0].parameter = plugin.parameters.FindParameterIndexByID("Globals - Gain");
  window.Actualise();
  auto& value = Find({"Controllers", "Values", "Value"});
  EXPECT_EQ(TextOf(value), "-24.00 dB");
  // Gain runs from -24 to 24 dB, so 12 dB is stored as (12 + 24) / 48 = 0.75. The 90 below lies
  // beyond the end and is cut to 1.
  value.GetValue()->SetFromUserText("12");
  EXPECT_EQ(midi.controllers[0].value.number.value, 0.75);
  value.GetValue()->SetFromUserText("90");
  EXPECT_EQ(midi.controllers[0].value.number.value, 1);
}

TEST_F(ControllerEditor, LetsTheUserPickTheParameter) {
  auto& button = Find<YButton>({"Controllers", "Parameter"});
  const YString before = TextOf(button);
  EXPECT_EQ(before, plugin.parameters.GetParameterID(0));
  // Opens the selector, which is then the newest window, chooses in it and ends it with the given
  // answer. The second Deliver lets the answer reach the button.
  const auto pick = [&](const YString& parameter, YModalValue end) {
    button.Click({});
    Deliver();
    auto& selector =
        dynamic_cast<YStringListBoxWithTreeWindow&>(*YWindows::GetInstance()->windows.back());
    selector.SetSelectedItem(plugin.parameters.FindParameterIndexByID(parameter));
    selector.EndWindow(static_cast<int32_t>(end));
    Deliver();
  };
  pick("Globals - Steps", YModalValue::Cancel);
  EXPECT_EQ(TextOf(button), before);
  pick("Globals - Steps", YModalValue::Ok);
  EXPECT_EQ(TextOf(button), "Globals - Steps");
  // An assignment holds its parameter both by name and by index, and the two have to agree.
  EXPECT_EQ(midi.controllers[0].parameterName, "Globals - Steps");
  EXPECT_EQ(midi.controllers[0].parameter,
            plugin.parameters.FindParameterIndexByID("Globals - Steps"));

  // The host may end everything while the user is still picking.
  button.Click({});
  Deliver();
}

TEST_F(ControllerEditor, SwitchesWholePanels) {
  auto& depth = Find({"Controllers", "Values", "Depth"});
  EXPECT_FALSE(depth.IsEffectivelyEnabled());
  Caption({"Controllers"}, "Enable").Click(true);
  EXPECT_TRUE(midi.controllersEnabled);
  EXPECT_TRUE(depth.IsEffectivelyEnabled());
  midi.controllersEnabled = false;  // by a project that the host loads
  window.Actualise();
  EXPECT_FALSE(depth.IsEffectivelyEnabled());
}

TEST_F(ControllerEditor, ChecksWithSpaceAndClosesWithEnter) {
  Caption({"Controllers"}, "Enable").Click(true);
  auto& list = Find<YListBox>({"Controllers", "Controllers"});
  list.SelectIndex(1);
  list.SetFocus();
  windows.desktop->PressKey(YKeySpace);
  windows.desktop->ReleaseKey(YKeySpace);
  windows.desktop->Run();
  EXPECT_TRUE(midi.controllers[1].enabled.IsOn());
  EXPECT_TRUE(window.visible);
  // Enter must close the window without touching the row that has the focus, so the check that
  // Space has set remains.
  windows.desktop->PressKey(YKeyEnter);
  windows.desktop->ReleaseKey(YKeyEnter);
  windows.desktop->Run();
  EXPECT_TRUE(midi.controllers[1].enabled.IsOn());
  EXPECT_FALSE(window.visible);
}

TEST_F(ControllerEditor, FollowsTheHost) {
  plugin.parameters.SetParameter(
      plugin.parameters.FindParameterIndexByID("MIDI controllers - Controller 1 Range"), 0.5);
  plugin.parameters.SetParameter(
      plugin.parameters.FindParameterIndexByID("MIDI controllers - Controller 1 Invert"), 1);
  // Setting a parameter changes the data; the controls follow when the adapters update the editor
  // and the messages have run.
  for (YAutomationAdapter* const adapter : plugin.parameters.GetAutomationAdapters())
    adapter->UpdateEditor();
  Deliver();
  EXPECT_EQ(TextOf(Find({"Controllers", "Values", "Depth"})), "50.0%");
  auto& invert = Find<YCheckBox>({"Controllers", "Values", "Invert"});
  EXPECT_EQ(invert.GetState(), YCheckBoxState::On);
  invert.Toggle();
  Deliver();
  EXPECT_FALSE(midi.controllers[0].invert.IsOn());
}

TEST_F(ControllerEditor, TellsTheHostWhatTheUserChanges) {
  TestHost host(plugin);
  TestEditor::Open(plugin);
  // Looks at the last entry alone, so it has to follow each change at once. A failed ASSERT leaves
  // this lambda, not the test.
  const auto expectSent = [&](const char* parameter, double value) {
    Deliver();
    ASSERT_FALSE(host.sent.empty()) << parameter;
    const auto [index, sent] = host.sent.back();
    EXPECT_EQ(plugin.parameters.GetParameterName(index), YString::FromLiteral(parameter));
    EXPECT_EQ(sent, value) << parameter;
    EXPECT_TRUE(plugin.parameters.IsHeld(index)) << "the host hands back older values";
  };
  Find({"Controllers", "Values", "Value"}).SetRelativeValue(0.25);
  expectSent("Controller 1 Value", 0.25);
  Find({"Controllers", "Values", "MaxValue"}).SetRelativeValue(0.75);
  expectSent("Controller 1 MaxValue", 0.75);
  Find({"Controllers", "Values", "Depth"}).SetRelativeValue(0.5);
  expectSent("Controller 1 Range", 0.5);
  Find<YCheckBox>({"Controllers", "Values", "Invert"}).Toggle();
  expectSent("Controller 1 Invert", 1);
  // Rows count from 0 and the parameter names from 1, so row 2 is note controller 3.
  Find<YListBox>({"NoteControllers", "NoteControllers"}).ToggleItemCheck(2, true);
  expectSent("Note controller 3 Enabled", 1);

  YXMLItem preset("preset");
  window.StorePreset(preset);
  // Loading reports every parameter to the host, even though the preset holds the values that are
  // already set.
  host.sent.clear();
  window.LoadPreset(preset);
  EXPECT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
}

TEST_F(ControllerEditor, KeepsPresetsOfAllAssignments) {
  midi.controllers[0].enabled.toggle.value = true;
  midi.controllers[0].controller = 20;
  midi.noteControllers[1].enabled.toggle.value = true;
  YXMLItem preset("preset");
  window.StorePreset(preset);
  midi.controllers[0].controller = 21;
  midi.noteControllers[1].enabled.toggle.value = false;
  EXPECT_TRUE(window.LoadPreset(preset));
  EXPECT_EQ(midi.controllers[0].controller, 20);
  EXPECT_TRUE(midi.noteControllers[1].enabled.IsOn());
  EXPECT_EQ(TextOf(Find({"Controllers", "MIDI", "Controller"})), "20");
}

}  // namespace
