// From the button in the title to another sound.
#include "gui/controls/button.h"
#include "shell/editor/frame_fixture.h"

namespace {

TEST_F(Frame, LoadsPresetsFromTheirWindow) {
  std::filesystem::create_directories(windows.home.Path() / "Kestova");
  windows.home.Write("Kestova/YCorvanepresets.xml",
                     R"(<presets><preset name="Neutral"/><preset name="Loud" parametergain="12"/>)"
                     "</presets>");
  const double before = plugin.GetGain();
  Caption("presetbutton").Click(false);
  YControl& presets = *YWindows::GetInstance()->windows.back();
  auto& list = static_cast<YListBox&>(*presets.clientControl->children[1]);
  list.SetFocus();
  for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
    windows.desktop->Run();
  }
  EXPECT_GT(plugin.GetGain(), before);
  EXPECT_TRUE(presets.visible);

  // The host closes the editor in the middle of a question.
  static_cast<YButton&>(*list.children.back()).Click({});
  YEventProcessor::ProcessEvents();
  EXPECT_NE(YWindows::GetInstance()->windows.back(), &presets);
}

}  // namespace
