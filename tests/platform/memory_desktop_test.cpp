/*
 * Drives a desktop that lives in memory and checks it by its pixels and by what its windows have
 * heard. Both recorders write into one log, so a single string also fixes the order of events
 * across windows. Input, posted messages and timers wait until Run, Step or Advance handles them,
 * while Activate and the loss of a capture are expected to be reported at once. Time passes
 * through Advance, hence no test of clicks or timers has to sleep.
 */
#include "platform/desktop/memory_desktop.h"

#include <gtest/gtest.h>

#include <thread>

#include "platform/recorder.h"

using namespace plat;

namespace {

class MemoryDesktopTest : public testing::Test {
 protected:
  void Open(Recorder& recorder, const Box& box) {
    recorder.window = desktop.Open(recorder, u"", box, false);
    recorder.window->Show(true);
  }
  /// What has been heard since the last call.
  std::string Take() {
    // Handles what is still queued first, so that input given just before the call shows up in the
    // result.
    desktop.Run();
    return std::exchange(log, {});
  }
  uint32_t GetPixel(int x, int y) {
    const Image screen = desktop.GetScreen();
    // Rows follow one another without padding: on this screen, 200 wide, (14, 15) is 15 * 200 + 14
    // = 3014.
    return screen.pixels[y * screen.size.w + x];
  }

  // The recorders come last because they refer to the log and own windows of the desktop. Members
  // die in reverse order, so the windows go before both.
  MemoryDesktop desktop{{200, 100}};
  std::string log;
  Recorder a{"a", log, 1}, b{"b", log, 2};
};

TEST_F(MemoryDesktopTest, PaintsOnlyWhatHasChanged) {
  Open(a, {10, 10, 50, 50});
  desktop.Run();
  a.color = 3;
  a.window->Invalidate({5, 5, 10, 10});
  // Reaches from 45 to 55, past the edge at 50. Cut there and joined with the part above, it gives
  // x 5 to 50 and y 5 to 15, painted in one go as {5, 5, 45, 10}.
  a.window->Invalidate({45, 5, 10, 1});
  desktop.Run();
  EXPECT_EQ(a.painted, (std::vector<Box>{{0, 0, 50, 50}, {5, 5, 45, 10}}));
  // The recorder presents a whole image in the new colour, but just the invalid part may reach the
  // screen. Screen x 14 is the window's 4, one pixel left of that part.
  EXPECT_EQ(GetPixel(14, 15), 1u);
  EXPECT_EQ(GetPixel(15, 15), 3u);

  Open(b, {20, 10, 50, 50});
  desktop.Run();
  EXPECT_EQ(GetPixel(20, 15), 2u);
  // Shapes count from the window's own corner: without column 0, screen x 20 shows the window
  // below again.
  b.window->SetShape(std::vector<Box>{{1, 0, 49, 50}});
  EXPECT_EQ(GetPixel(20, 15), 3u);
  a.window->Activate();
  EXPECT_EQ(GetPixel(21, 15), 3u);
  a.window->Show(false);
  EXPECT_EQ(GetPixel(21, 15), 2u);
}

TEST_F(MemoryDesktopTest, TellsWhoLosesTheFocusAndTheMouseBeforeActivateReturns) {
  Open(a, {0, 0, 50, 50});
  Open(b, {50, 0, 50, 50});
  a.window->Activate();
  a.window->Capture(true);
  log.clear();
  b.window->Activate();
  // Reads the log directly, since Take would run the loop and hide a report that comes too late.
  EXPECT_EQ(log, "a capture lost\na blur other\nb focus other\n");
  EXPECT_EQ(desktop.GetActive(), b.window.get());

  b.window->SetOwner(a.window->GetNative());
  log.clear();
  // The focus falls back to the owner. No " other" follows, as the window that had it is not
  // passed on.
  b.window.reset();
  EXPECT_EQ(log, "a focus\n");
}

TEST_F(MemoryDesktopTest, GivesTheMouseToTheWindowThatHasCapturedIt) {
  Open(a, {0, 0, 50, 50});
  Open(b, {50, 0, 50, 50});
  a.window->TellPointerLeave();
  desktop.MoveTo({10, 10});
  desktop.Press();
  // Then queues the call between the press and the move. Called directly, it would run before the
  // press had been handled.
  desktop.Then([this] { a.window->Capture(true); });
  desktop.MoveTo({60, 10});
  desktop.Release();
  desktop.Then([this] { a.window->Capture(false); });
  // The pointer has been over b since x 60, but a hears of the leave after its capture has ended.
  desktop.MoveTo({70, 10});
  EXPECT_EQ(Take(),
            "a move 10,10\na down1 10,10 held1\na move 60,10 held1\na up1 60,10\na capture lost\n"
            "a leave\nb move 20,10\n");
}

TEST_F(MemoryDesktopTest, RecognisesDoubleClicks) {
  Open(a, {0, 0, 50, 50});
  // Both limits are inclusive: 4 pixels and 500 ms still make a double click, 5 pixels or 501 ms
  // do not.
  const struct {
    int distance, delay;
    const char* second;
  } cases[] = {{4, 500, "double1"}, {5, 0, "down1"}, {0, 501, "down1"}};
  for (const auto& each : cases) {
    desktop.Advance(1000);
    desktop.Click({10, 10});
    // Drops the first click, whose own "down1" would satisfy the search below.
    Take();
    desktop.Advance(each.delay);
    desktop.Click({10 + each.distance, 10});
    EXPECT_NE(Take().find(each.second), std::string::npos) << each.distance << " " << each.delay;
  }
  desktop.Advance(1000);
  // A third press starts over instead of making a second double click.
  for (int press = 0; press < 3; ++press) desktop.Press(Right);
  EXPECT_EQ(Take(), "a down4 10,10 held4\na double4 10,10 held4\na down4 10,10 held4\n");
}

TEST_F(MemoryDesktopTest, SendsKeysToTheActiveWindowButNotAwayFromHosts) {
  const NativeWindow host = desktop.AddHostWindow({20, 20, 100, 50});
  Open(a, {0, 0, 50, 50});
  a.window->Embed(host);
  a.window->Activate();
  Take();
  desktop.Type(u"x");
  EXPECT_EQ(Take(), "");
  a.window->SetTyping(true);
  desktop.Type(u"x");
  EXPECT_EQ(Take(), "a key 88\na char 120\na key up 88\n");

  EXPECT_EQ(a.window->GetBox(), (Box{20, 20, 50, 50}));
  b.window = desktop.Open(b, u"", {0, 0, 10, 10}, false);
  b.window->SetOwner(a.window->GetNative());
  desktop.DestroyHostWindow(host);
  // The native window dies with its host, but the object lives on without a handle and can be
  // embedded again.
  EXPECT_EQ(a.window->GetNative(), 0u);
  EXPECT_FALSE(a.window->IsShown());
  EXPECT_EQ(Take(), "a blur\n");
  a.window->Embed(desktop.AddHostWindow({30, 30, 100, 50}));
  a.window->Show(true);
  desktop.Run();
  EXPECT_EQ(GetPixel(30, 30), 1u);
  // Its dialogs still belong to it.
  b.window->Show(true);
  b.window->Activate();
  // The owner was named by the handle that a had before its host went, yet the focus still finds
  // a.
  b.window->Show(false);
  EXPECT_EQ(Take(), "b focus\nb blur other\na focus other\n");
}

TEST_F(MemoryDesktopTest, TellsPopupsOfPressesOutside) {
  Open(a, {0, 0, 50, 50});
  a.window->Activate();
  Recorder submenu("submenu", log);
  for (Recorder* menu : {&b, &submenu}) {
    menu->window = desktop.Open(*menu, u"", {60, menu == &b ? 0 : 50, 50, 50}, false);
    menu->window->SetPopup(true);
    menu->window->Show(true);
    menu->window->Activate();
    menu->then = [menu](const std::string& event) {
      if (event == "blur" || event == "blur other") menu->window->Show(false);
    };
  }
  // It hid itself when the submenu took the focus, so it has to come back for two popups to be
  // open.
  b.window->Show(true);
  Take();
  desktop.Click({60, 0});  // inside
  EXPECT_EQ(Take(), "b move 0,0\nb down1 0,0 held1\nb up1 0,0\n");
  desktop.Click({10, 10});
  EXPECT_EQ(Take(),
            "a move 10,10\nsubmenu blur other\nb blur other\na down1 10,10 held1\na up1 10,10\n");
}

TEST_F(MemoryDesktopTest, RunsTimersWhenTimePasses) {
  Open(a, {0, 0, 50, 50});
  a.window->SetTimer(1, 10);
  a.window->SetTimer(2, 25);
  // Replaces the interval of 10: timer 1 is now due at 20 and 40, timer 2 at 25 and then at 50,
  // which is after the 45 that pass.
  a.window->SetTimer(1, 20);
  desktop.Advance(45);
  EXPECT_EQ(Take(), "a timer 1\na timer 2\na timer 1\n");
  a.window->SetTimer(1, 0);
  a.window->SetTimer(2, -1);
  desktop.Advance(100);
  EXPECT_EQ(Take(), "");
}

TEST_F(MemoryDesktopTest, LetsLoopsNestUntilItQuits) {
  Open(a, {0, 0, 50, 50});
  desktop.Run();
  a.then = [this](const std::string& event) {
    if (event != "message 1,0") return;
    while (desktop.Step(-1) != Desktop::Item::Quit) {
    }
  };
  a.window->Post(1, 0);
  a.window->Post(2, 0);
  desktop.Click({1, 1});
  desktop.Then([this] { desktop.Quit(); });
  EXPECT_EQ(desktop.Step(-1), Desktop::Item::Post);
  EXPECT_EQ(log, "a message 1,0\na message 2,0\na move 1,1\na down1 1,1 held1\na up1 1,1\n");
  // The nested loop has already seen the quit, but the outer one must hear of it too.
  EXPECT_EQ(desktop.Step(-1), Desktop::Item::Quit);
}

TEST_F(MemoryDesktopTest, EndsQuietlyWithWhatWasMeantForAWindow) {
  Open(a, {0, 0, 50, 50});
  desktop.Run();
  a.window->Post(1, 0);
  a.window->SetTimer(1, 1);
  a.window->InvalidateAll();
  a.window->Activate();
  // Set after Activate, so the first event to destroy the window is the message. The timer, the
  // painting and the click then have nobody left to go to.
  a.then = [this](const std::string&) { a.window.reset(); };
  desktop.Click({1, 1});
  desktop.Advance(10);
  EXPECT_EQ(log, "a focus\na message 1,0\n");
}

TEST(DesktopThreads, WakeTheLoop) {
  MemoryDesktop desktop({10, 10});
  std::string log;
  Recorder a("a", log);
  a.window = desktop.Open(a, u"", {0, 0, 1, 1}, false);
  std::vector<std::thread> threads;
  for (int each = 0; each < 4; ++each) {
    threads.emplace_back([&] {
      for (uintptr_t value = 0; value < 100; ++value) a.window->Post(1, value);
      desktop.Wake();
    });
  }
  // Four threads with 100 messages and one wake each make 404 items, as a wake counts as a Post
  // too.
  for (int item = 0; item < 404; ++item) ASSERT_EQ(desktop.Step(-1), Desktop::Item::Post);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(desktop.Step(0), Desktop::Item::None);
}

}  // namespace
