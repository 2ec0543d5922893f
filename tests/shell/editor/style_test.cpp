// The look that all editors of a process share, changed from one of them.
#include <thread>

#include "gui/appearance/style_configuration.h"
#include "gui/controls/button.h"
#include "gui/controls/list_box.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/style/style_settings.h"
#include "plugin/test_host.h"
#include "shell/editor/kestova_editor.h"
#include "shell/shell_fixture.h"

namespace {

/// A plug-in whose editor is open in a host that has room for any size.
struct OpenEditor {
  // Grants each size that an editor asks for and writes it down, so that tests can check how often
  // and how far a host was asked to resize.
  struct Host : TestHost {
    using TestHost::TestHost;
    bool ChangeEditorSize(const YEditorSize& size) override {
      sizes.push_back(size.width);
      highest = std::max(highest, size.height);
      plugin_.editor->SetSize(size);
      return true;
    }
    std::vector<int32_t> sizes;
    // The greatest height asked for so far. It also catches an editor that is too high only for a
    // moment, which the final size would hide.
    int32_t highest = 0;
  };

  // The lambda keeps this pointer, so an OpenEditor must stay where it was constructed. The arrays
  // below comply, because their elements are built in place.
  explicit OpenEditor(plat::MemoryDesktop& desktop) {
    plugin.makeEditor = [this] { return YKestovaEditor::Make(plugin); };
    EXPECT_TRUE(plugin.ShowEditor(desktop.AddHostWindow({0, 0, 2000, 1500})));
  }
  // Runs before the members go, so the plug-in and the host both still exist while the editor is
  // taken down.
  ~OpenEditor() { plugin.DestroyEditor(); }
  /// As hosts do it, where the user is.
  YEditorSize Reopen(SkinnedWindows& windows, plat::Point place) {
    // The order matters: the editor is hidden and the mouse moved before the size is asked for,
    // since a new size is chosen only when no editor is open and depends on the screen where the
    // mouse is.
    plugin.HideEditor();
    windows.desktop->MoveTo(place);
    windows.Run();
    const YEditorSize size = plugin.FindEditorSize().value();
    plugin.ShowEditor(windows.desktop->AddHostWindow({place.x, place.y, size.width, size.height}));
    windows.Run();
    EXPECT_EQ(plugin.FindEditorSize(), size) << "some hosts ask again";
    return size;
  }
  YAudioPlugin::YEditor& Root() { return static_cast<YEditorWindow&>(*plugin.editor).GetRoot(); }
  YControl& OpenStyleWindow(SkinnedWindows& windows) {
    for (const auto& button : Root().ownedObjects) {
      if (button->identifier == "settings") button->Click(false);
    }
    windows.Run();
    // Walks down the menu that the settings button opens; the caption checked below shows that the
    // right entry was hit.
    for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) windows.PressKey(key);
    EXPECT_EQ(windows.GetTop().caption, "Style configuration");
    return windows.GetTop();
  }

  // Must be declared before the host, which takes a reference to it and is destroyed first.
  Plugin plugin;
  Host host{plugin};
};

TEST(SharedStyle, ReachesEveryEditorAndItsHost) {
  SkinnedWindows windows("Silver", 1, {2000, 1500});
  static_cast<YTexturedStyle&>(YWindows::GetInstance()->GetCurrentStyle()).stylesFolder = SKINS;
  OpenEditor editors[] = {OpenEditor(*windows.desktop), OpenEditor(*windows.desktop)};
  windows.Run();
  const int32_t width = editors[1].Root().width;

  YControl& window = editors[0].OpenStyleWindow(windows);
  // Each step adds 0.1 to the factor, so five steps from 1 make 1.5. The check allows 5% of the
  // old width for rounding in the layout.
  windows.Find<YTracker>(window, "size/resizex").StepValue(5);
  windows.Run();
  for (OpenEditor& editor : editors) {
    EXPECT_NEAR(editor.Root().width, 1.5 * width, 0.05 * width);
    // One request with the final width is expected from each host, though only the first editor's
    // window was used.
    EXPECT_EQ(editor.host.sizes, std::vector{editor.Root().width});
  }

  // The host closes the editor, and with it goes what nobody has accepted.
  editors[0].plugin.HideEditor();
  windows.Run();
  EXPECT_EQ(editors[0].host.sizes.size(), 1u) << "a host that is closing it wants no other size";
  EXPECT_EQ(editors[0].Root().width, width);
  EXPECT_EQ(editors[1].host.sizes.back(), width);
}

/// Hosts may hide the editor from which it was opened.
TEST(SharedStyle, HasItsWindowWhereItWasAskedForLast) {
  SkinnedWindows windows("Silver", 1, {2000, 1500});
  static_cast<YTexturedStyle&>(YWindows::GetInstance()->GetCurrentStyle()).stylesFolder = SKINS;
  OpenEditor editors[] = {OpenEditor(*windows.desktop), OpenEditor(*windows.desktop)};
  windows.Run();
  YControl& window = editors[0].OpenStyleWindow(windows);
  // Asking from the second editor gives the same window and ties it to that editor. From then on,
  // hiding or destroying the first must leave it open.
  EXPECT_EQ(&editors[1].OpenStyleWindow(windows), &window);
  editors[0].plugin.HideEditor();
  windows.Run();
  EXPECT_TRUE(window.windowOpen);
  editors[0].plugin.DestroyEditor();
  ASSERT_EQ(YFindStyleWindow(), &window);
  editors[1].plugin.HideEditor();
  windows.Run();
  EXPECT_FALSE(window.windowOpen);
}

/// Else nobody could reach "Settings" any more, to choose smaller ones.
TEST(SharedStyle, KeepsEditorsOnTheScreen) {
  constexpr int32_t kRoom = 768 - 60;  // of which a host takes that much at least
  SkinnedWindows windows("Silver", 2, {1366, 768});
  YStyle& style = YWindows::GetInstance()->GetCurrentStyle();
  static_cast<YTexturedStyle&>(style).stylesFolder = SKINS;
  OpenEditor editor(*windows.desktop);
  EXPECT_LE(editor.Root().height, kRoom);
  EXPECT_GT(editor.Root().height, 0.9 * kRoom) << "as large as there is room for";
  for (const int32_t mode : {1, 0}) {  // knobs need less height than sliders
    // Changing the mode alone does nothing to the open editor; rebuilding lays it out again, and
    // that must respect the room of 708 pixels too.
    editor.plugin.editorMode = mode;
    static_cast<YEditorWindow&>(*editor.plugin.editor).Rebuild();
    EXPECT_LE(editor.Root().height, kRoom);
  }

  YControl& window = editor.OpenStyleWindow(windows);
  const auto step = [&](const char* factor, int steps) {
    windows.Find<YTracker>(window, YString::FromCString(factor)).StepValue(steps);
    windows.Run();
  };
  // Ten steps down leave both factors at their lowest value, 1, as the settings stored at the end
  // show. Nine steps up then make the height's factor 1 + 9 * 0.1 = 1.9.
  step("size/resizey", -10);
  step("size/resizex", -10);
  editor.Root().SetSize({1200, kRoom});  // by hand, in the host's window
  step("size/resizey", 9);
  EXPECT_LE(editor.host.highest, kRoom);
  windows.Find<YButton>(window, "buttonok").Click({});
  windows.Run();
  YXMLItem settings;
  // Stores the user's factor of 1.9 even though the editor was kept smaller to fit this screen.
  YStyleSettings::CreateStyle()->StoreSettings(settings);
  EXPECT_EQ(settings.GetRequiredAttribute("ResizeX"), "1");
  EXPECT_EQ(settings.GetRequiredAttribute("ResizeY"), "1.9") << "what the user has chosen";
}

TEST(SharedStyle, SuitsTheScreenWhereTheFirstEditorOpens) {
  SkinnedWindows windows("Silver", 2, {4000, 1500});
  // Two screens side by side, 2634 + 1366 = 4000 pixels wide. The second is only 768 high, and
  // kSmall, at 2700, lies on it.
  windows.desktop->monitors = {{0, 0, 2634, 1500}, {2634, 0, 1366, 768}};
  constexpr plat::Point kLarge = {10, 10}, kSmall = {2700, 10};
  OpenEditor first(*windows.desktop), second(*windows.desktop);
  const YEditorSize full = first.Reopen(windows, kLarge);
  // The first editor is still open, so the second takes over its size although it opens on the
  // small screen.
  EXPECT_EQ(second.Reopen(windows, kSmall), full);
  EXPECT_EQ(first.host.sizes, std::vector<int32_t>()) << "the user works with it";

  first.plugin.HideEditor();
  // Reopen hides the second editor as well, so none is open and the size is chosen anew for the
  // small screen: at most 708 high.
  const YEditorSize fitting = second.Reopen(windows, kSmall);
  EXPECT_LE(fitting.height, 768 - 60);
  EXPECT_GT(fitting.height, 0.9 * (768 - 60));
  second.plugin.HideEditor();
  windows.desktop->MoveTo(kLarge);
  windows.Run();
  // On another thread the question must not choose a new size, even with the mouse on the large
  // screen. The answer is the last size, and the call after it, on the thread of the windows, goes
  // back to the full one.
  std::thread([&] { EXPECT_EQ(first.plugin.FindEditorSize(), fitting); }).join();
  EXPECT_EQ(first.Reopen(windows, kLarge), full);
}

}  // namespace
