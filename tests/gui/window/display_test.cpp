#include <atomic>
#include <thread>

#include "gui/window/window_fixture.h"
#include "support/display.h"

namespace {

void Do(const std::string& command) {
  Program program("sh -c '" + command + "'");
  while (!program.ReadLine().empty()) {
  }
}

/// Waits until the dialog is where it should be. The test fails at its end otherwise.
void WaitFor(const std::string& geometry) {
  Do("for i in $(seq 200); do xdotool search --onlyvisible --name Title getwindowgeometry |"
     " grep -q " +
     geometry + " && break; sleep 0.05; done");
}

// What a user does to a dialog, with the mouse and the keys of a real display.
TEST(Display, ADialogOpensInTheMiddleFollowsTheMouseAndEnds) {
  const EmptyHome home;
  const TestDisplay display;
  auto style = std::make_unique<PlainStyle>();
  style->SetRenderer(std::make_unique<YRenderer_YBitmap>());
  style->captionHeight = 20;
  YWindows::CreateGlobalInstance(std::make_unique<TestServices>(), std::move(style));
  {
    TestWindow dialog(nullptr, {}, {400, 300}, "Dialog");
    dialog.moveToScreenCenter = true;
    dialog.minWidth = dialog.minHeight = 100;
    std::thread user([] {
      WaitFor("759,389");
      Do("xdotool mousemove 900 400 mousedown 1 mousemove 850 380 mousemove 800 350 mouseup 1");
      WaitFor("659,339");
      Do("xdotool mousemove 1056 636 mousedown 1 mousemove 1100 650 mousemove 1156 686 mouseup 1");
      WaitFor("500x350");
      Do("xdotool key Escape");
    });
    EXPECT_EQ(dialog.RunModal(), 2);
    user.join();
    EXPECT_EQ((YPoint{dialog.x, dialog.y}), (YPoint{659, 339}));
    EXPECT_EQ((YPoint{dialog.width, dialog.height}), (YPoint{500, 350}));

    // Another size, as under another style, leaves it where the window manager has put it.
    YWindowSystem& system = YWindows::GetInstance()->GetWindowSystem();
    dialog.ShowModeless();
    const auto isMoved = [&] { return system.GetRectangle(dialog).TopLeft() == YPoint{300, 200}; };
    for (int i = 0; i < 200 && !isMoved(); ++i) {
      Do("xdotool search --onlyvisible --name Title windowmove --sync 300 200");
      system.ProcessPendingMessages();
    }
    dialog.minWidth = dialog.minHeight = 80;
    dialog.SetSize({90, 85});
    std::atomic<bool> isDone = false;
    std::thread watcher([&] {
      WaitFor("90x85");
      isDone = true;
    });
    while (!isDone) system.ProcessPendingMessages();
    watcher.join();
    EXPECT_TRUE(isMoved());
    EXPECT_EQ(system.GetRectangle(dialog).Size(), (YPoint{90, 85}));
  }
  YWindows::DestroyGlobalInstance();
}

}  // namespace
