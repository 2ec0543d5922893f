// The look that all editors of a process share, changed from one of them.
#include "gui/controls/list_box.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/skinned_windows.h"
#include "plugin/test_host.h"
#include "shell/editor/kestova_editor.h"
#include "shell/shell_fixture.h"

namespace {

/// A plug-in whose editor is open in a host that has room for any size.
struct OpenEditor {
  struct Host : TestHost {
    using TestHost::TestHost;
    bool ChangeEditorSize(const YEditorSize& size) override {
      sizes.push_back(size.width);
      return true;
    }
    std::vector<int32_t> sizes;
  };

  explicit OpenEditor(plat::MemoryDesktop& desktop) {
    plugin.makeEditor = [this] { return YKestovaEditor::Make(plugin); };
    EXPECT_TRUE(plugin.ShowEditor(desktop.AddHostWindow({0, 0, 2000, 1500})));
  }
  ~OpenEditor() { plugin.DestroyEditor(); }
  YAudioPlugin::YEditor& Root() { return static_cast<YEditorWindow&>(*plugin.editor).GetRoot(); }

  Plugin plugin;
  Host host{plugin};
};

TEST(SharedStyle, ReachesEveryEditorAndItsHost) {
  SkinnedWindows windows("Silver", 1, {2000, 1500});
  static_cast<YTexturedStyle&>(YWindows::GetInstance()->GetCurrentStyle()).stylesFolder = SKINS;
  OpenEditor editors[] = {OpenEditor(*windows.desktop), OpenEditor(*windows.desktop)};
  windows.Run();
  const int32_t width = editors[1].Root().width;

  for (const auto& button : editors[0].Root().ownedObjects) {
    if (button->identifier == "settings") button->Click(false);
  }
  windows.Run();
  for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) windows.PressKey(key);
  YControl& window = windows.GetTop();
  ASSERT_EQ(window.caption, "Style configuration");
  windows.Find<YTracker>(window, "size/resizex").StepValue(5);
  windows.Run();
  for (OpenEditor& editor : editors) {
    EXPECT_NEAR(editor.Root().width, 1.5 * width, 0.05 * width);
    EXPECT_EQ(editor.host.sizes, std::vector{editor.Root().width});
  }

  // The host closes the editor, and with it goes what nobody has accepted.
  editors[0].plugin.HideEditor();
  windows.Run();
  EXPECT_EQ(editors[0].host.sizes.size(), 1u) << "a host that is closing it wants no other size";
  EXPECT_EQ(editors[0].Root().width, width);
  EXPECT_EQ(editors[1].host.sizes.back(), width);
}

}  // namespace
