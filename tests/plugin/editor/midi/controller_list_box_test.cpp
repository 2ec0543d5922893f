/*
 * Checks that the list's check marks are the enabled flags of the assignments, read and written in
 * place.
 */
#include "plugin/editor/midi/controller_list_box.h"

#include "gui/window/test_windows.h"
#include "io/xml/xml_item.h"
#include "plugin/plugin_fixture.h"

namespace {

TEST(ControllerListBox, SwitchesTheAssignmentsThemselves) {
  TestWindows windows;
  TestPlugin plugin;
  auto& controllers = plugin.midi.controllers;
  controllers[3].enabled.toggle.value = true;
  controllers[3].parameterName = "Band 1 - Width";
  YControllerListBox list(nullptr, "Controllers", plugin, controllers);
  EXPECT_EQ(list.GetItemCount(), 32);
  EXPECT_EQ(list.GetItemAt(3).GetCheckState(), YCheckBoxState::On);
  EXPECT_EQ(list.GetItemAt(3).GetContent()->GetText(), "Band 1 - Width");
  list.ToggleItemCheck(5);
  EXPECT_TRUE(controllers[5].enabled.IsOn());

  // Nothing is stored for the list, as the flags belong to the plug-in. Restoring this empty state
  // must therefore leave row 3 on, and not take missing entries for unchecked ones.
  YXMLItem state("Controllers");
  list.SaveState(state);
  EXPECT_EQ(state.GetFirst(), nullptr);
  list.RestoreState(state);
  EXPECT_TRUE(controllers[3].enabled.IsOn()) << "a window's state switches nothing off";
}
}  // namespace
