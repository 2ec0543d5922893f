// The editor in a host's window, without a display.
#include "plugin/editor/editor_window.h"

#include <functional>
#include <thread>

#include "core/thread.h"
#include "gui/controls/edit.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/test_windows.h"
#include "plugin/plugin_configuration.h"
#include "plugin/plugin_fixture.h"
#include "support/reports.h"
#include "text/exception.h"

namespace {

// The least that an editor window can show: one spacer as the root's client control. The updates
// do nothing, so what the tests see comes from the window itself.
struct Contents : YEditorContents {
  Contents(YAudioPlugin::YEditor& root, YPoint size) {
    auto& content = root.AddChild<YSpacer>("content", size);
    content.tabStop = true;
    root.SetClientControl(&content);
  }
  void UpdateParameter(int32_t) override {}
  void UpdateAllParameters() override {}
};

class EditorWindow : public testing::Test {
 protected:
  EditorWindow() {
    // The factory keeps a pointer to the fixture, so each build reads size, extend and fails as
    // they stand at that moment. A test changes them and rebuilds to get other contents.
    plugin.makeEditor = [this] {
      return std::make_unique<YEditorWindow>(plugin, [this](YAudioPlugin::YEditor& root) {
        ++builds;
        auto contents = std::make_unique<Contents>(root, size);
        if (extend) extend(root);
        // Thrown after controls have been added to the root, so a failed build leaves something
        // behind that the window has to clear away.
        if (fails) throw YException("no");
        return contents;
      });
    };
  }
  // Members die in reverse order, so extend and size would be gone before plugin. The editor goes
  // first because its builder still refers to them.
  ~EditorWindow() override { plugin.DestroyEditor(); }

  YEditorWindow& Get() { return static_cast<YEditorWindow&>(*plugin.editor); }

  TestWindows windows{{1600, 1200}};
  TestPlugin plugin;
  YPoint size{800, 500};
  std::function<void(YControl& root)> extend;
  int builds = 0;
  bool fails = false;
};

TEST_F(EditorWindow, OpensInTheSizeThatTheUserChose) {
  YPluginConfiguration::SetTabletMode(true);
  YPluginConfiguration::SetDefaultSize(plugin.GetCompactName(), {900, 100});
  ASSERT_TRUE(plugin.CreateEditor());
  // 900 is wider than the contents' 800 and stays, while a height of 100 is less than they need
  // and rises to the minimum.
  EXPECT_EQ(Get().GetSize(), (YEditorSize{900, Get().GetMinimumSize().height}));
  EXPECT_TRUE(YWindows::GetInstance()->tabletMode);
  EXPECT_TRUE(plugin.CreateEditor());
  EXPECT_EQ(builds, 1);
}

TEST_F(EditorWindow, TakesKeysFromTheHostOnlyToType) {
  YEdit* edit = nullptr;
  extend = [&](YControl& root) {
    edit = &root.AddChild<YEdit>("edit", YString());
    edit->minClientWidth = 100;
    root.AddLayout<YLayoutTop>().AddControl(*edit);
  };
  ASSERT_TRUE(plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1600, 1200})));
  // The click comes first, since it decides where the keyboard goes, and the desktop has to run
  // before the text shows the letter.
  const auto type = [&](YPoint place) {
    windows.desktop->Click({place.x, place.y});
    windows.desktop->Type(u"a");
    windows.desktop->Run();
    return edit->GetText();
  };
  const YPoint inEdit = edit->GetAbsolutePosition() + YPoint{5, 5};
  EXPECT_EQ(type(inEdit), "a");
  // This place lies outside the edit, so the letter must not reach it and its text stays "a".
  EXPECT_EQ(type({400, 300}), "a");
  EXPECT_EQ(type(inEdit), "aa");
}

/// Something with parts that can be selected and deleted.
struct Selectable : YSpacer {
  using YSpacer::YSpacer;
  bool LetsSelect() const override { return true; }
  bool HandleEvent(const YSystemEvent& event) override {
    if (event.kind == YSystemEvent::KeyDown) keys.push_back(event.keyCode);
    return YSpacer::HandleEvent(event);
  }
  std::vector<uint32_t> keys;
};

TEST_F(EditorWindow, DeletesWhatIsSelectedInItNotInTheHost) {
  Selectable* part = nullptr;
  extend = [&](YControl& root) {
    part = &root.AddChild<Selectable>("part", YPoint{100, 20});
    part->tabStop = true;
    root.AddLayout<YLayoutTop>().AddControl(*part);
  };
  ASSERT_TRUE(plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1600, 1200})));
  const YPoint inPart = part->GetAbsolutePosition() + YPoint{5, 5};
  // The list is not cleared between the rounds. Delete arrives in the first, with the part
  // clicked, and Space in neither. After the click outside the part nothing may be added, so one
  // entry remains.
  for (const YPoint place : {inPart, YPoint{400, 300}}) {
    windows.desktop->Click({place.x, place.y});
    for (const int key : {int{plat::KeyDelete}, int{plat::KeySpace}}) {
      windows.desktop->PressKey(key);
      windows.desktop->ReleaseKey(key);
    }
    windows.desktop->Run();
    EXPECT_EQ(part->keys, std::vector<uint32_t>{YKeyDelete});
  }
}

struct Host : TestHost {
  using TestHost::TestHost;
  bool ChangeEditorSize(const YEditorSize&) override { return hasRoom; }
  bool hasRoom = true;
};

TEST_F(EditorWindow, BuildsItsContentsAnewWhileOpen) {
  Host frame(plugin);
  const plat::NativeWindow host = windows.desktop->AddHostWindow({0, 0, 1600, 1200});
  ASSERT_TRUE(plugin.ShowEditor(host));
  const int32_t before = Get().GetMinimumSize().width;
  size.x += 100;
  Get().Rebuild();
  EXPECT_EQ(Get().GetMinimumSize().width, before + 100);
  // The host first refuses a new size, then grants it. With contents 880 wide the window must keep
  // its old width, and with 860 it must shrink to the new minimum.
  for (const bool hasRoom : {false, true}) {
    const int32_t width = Get().GetSize().width;
    frame.hasRoom = hasRoom;
    size.x -= 20;
    Get().Rebuild();
    EXPECT_EQ(Get().GetSize().width, hasRoom ? Get().GetMinimumSize().width : width);
  }
  EXPECT_EQ(Get().GetRoot().children.size(), 1u);
  EXPECT_TRUE(Get().GetRoot().IsVisibleOnScreen());
  EXPECT_TRUE(Get().GetRoot().HasFocus());

  fails = true;
  EXPECT_THROW(Get().Rebuild(), YException);
  EXPECT_TRUE(Get().GetRoot().children.empty()) << "nobody serves them any more";
  Get().UpdateAllParameters();
  plugin.HideEditor();
  fails = false;
  EXPECT_TRUE(plugin.ShowEditor(host));
  EXPECT_EQ(Get().GetRoot().children.size(), 1u) << "it gets another chance";
}

TEST_F(EditorWindow, AppearsOnWhicheverThreadTheHostShowsIt) {
  ASSERT_TRUE(plugin.CreateEditor());
  // The thread registers itself and ends, which leaves this test on a thread other than the
  // registered one when it shows the editor.
  std::thread([] { YSetUserInterfaceThread(std::this_thread::get_id()); }).join();
  ASSERT_TRUE(plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1600, 1200})));
  EXPECT_TRUE(YWindows::GetInstance()->GetWindowSystem().IsVisible(Get().GetRoot()));
}

/// For hosts that leave that to plug-ins: up to the one that is no frame around the editor.
TEST_F(EditorWindow, ResizesTheHostsWindowsAroundIt) {
  plat::MemoryDesktop& desktop = *windows.desktop;
  const plat::NativeWindow main = desktop.AddHostWindow({0, 0, 1500, 1100});
  const plat::NativeWindow frame = desktop.AddHostWindow({10, 10, 820, 540}, main);
  const plat::NativeWindow inner = desktop.AddHostWindow({14, 40, 800, 500}, frame);
  ASSERT_TRUE(plugin.ShowEditor(inner));
  // The inner window grows by 200 both ways, so its frame goes from 820 x 540 to 1020 x 740 and
  // keeps its borders. The main window is far larger than a frame would be and stays as it is.
  Get().ResizeHostWindows({1000, 700});
  const auto sizeOf = [&](plat::NativeWindow window) {
    const plat::Box box = desktop.GetBox(window);
    return std::pair(box.w, box.h);
  };
  EXPECT_EQ(sizeOf(inner), std::pair(1000, 700));
  EXPECT_EQ(sizeOf(frame), std::pair(1020, 740));
  EXPECT_EQ(sizeOf(main), std::pair(1500, 1100));
}

}  // namespace
