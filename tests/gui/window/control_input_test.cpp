/*
 * Plays mouse and keyboard input on the test desktop and compares what the boxes log, in order.
 * Take hands out the log and empties it, so each check sees just what came since the last one.
 * Where a test reads fields after input instead, it first runs the desktop or processes the
 * pending messages. Advancing by 1000 keeps a press from counting as a double click with the one
 * before.
 */
#include "gui/window/window_fixture.h"

namespace {

class ControlInputTest : public WindowTest {
 protected:
  // Red is the one box with a click handler here, so a click on green logs down and up but no
  // click.
  ControlInputTest() { red.OnLeftClick.AddHandler<&Box::OnClick>(red); }
};

TEST_F(ControlInputTest, ClicksReachTheControlUnderThePointer) {
  windows.desktop->Click({120, 120});
  EXPECT_EQ(Take(), "red down\nred up\nred click\n");

  // Released beside the control, it isn't a click.
  windows.desktop->Advance(1000);
  // Red keeps the mouse from press to release: it gets the up although the pointer is over green
  // by then, and green gets nothing.
  windows.desktop->MoveTo({120, 120});
  windows.desktop->Press();
  windows.desktop->MoveTo({170, 120});
  windows.desktop->Release();
  EXPECT_EQ(Take(), "red down\nred up\n");

  windows.desktop->Advance(1000);
  windows.desktop->Click({170, 120});
  // The focus changes hands before the press is delivered, and the old owner hears of it first.
  EXPECT_EQ(Take(), "red blur\ngreen focus\ngreen down\ngreen up\n");
}

TEST_F(ControlInputTest, EachClickHasItsEffectBeforeTheNext) {
  struct Closer : YEventTarget {
    explicit Closer(YControl& closed) : target(closed) {}
    void On(const YOnClickParams&) { target.CloseWindow(); }
    YControl& target;
  } closer(window);
  green.OnLeftClick.AddHandler<&Closer::On>(closer);
  // The third click aims at red again, but green's click has closed the window by then, so the log
  // ends with green.
  for (const int x : {120, 170, 120}) windows.desktop->Click({x, 120});
  YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
  EXPECT_EQ(log, "red down\nred up\nred click\nred blur\ngreen focus\ngreen down\ngreen up\n");
  EXPECT_FALSE(window.visible);
}

TEST_F(ControlInputTest, WhoWantsNoDoubleClickGetsTheSecondPress) {
  windows.desktop->Click({120, 120});
  windows.desktop->Click({120, 120});
  // The second press is offered as a double click first. As red doesn't take it, an ordinary down
  // follows, so quick clicking loses no press.
  EXPECT_EQ(Take(), "red down\nred up\nred click\nred double\nred down\nred up\nred click\n");
  windows.desktop->Advance(1000);
  red.takesDoubleClicks = true;
  windows.desktop->Click({120, 120});
  windows.desktop->Click({120, 120});
  // Now the double click replaces the down, while up and click still come.
  EXPECT_EQ(Take(), "red down\nred up\nred click\nred double\nred up\nred click\n");
}

TEST_F(ControlInputTest, TellsWhereTheMouseIs) {
  windows.desktop->MoveTo({120, 120});
  windows.desktop->MoveTo({125, 120});
  windows.desktop->Run();
  EXPECT_TRUE(red.mouseInside);
  windows.desktop->MoveTo({170, 120});
  windows.desktop->Run();
  EXPECT_FALSE(red.mouseInside);
  EXPECT_TRUE(green.mouseInside);
  windows.desktop->MoveTo({500, 500});
  windows.desktop->Run();
  EXPECT_FALSE(green.mouseInside);
  EXPECT_FALSE(window.mouseInside);
  // Moving from 120 to 125 stays inside red and doesn't count as entering again.
  EXPECT_EQ(red.enters, 1);
  EXPECT_EQ(red.leaves, 1);
}

TEST_F(ControlInputTest, KeysGoToTheFocusedControl) {
  EXPECT_EQ(window.Window().focusedControl, &red);
  windows.desktop->Type(u"a");
  windows.desktop->PressKey(YKeyTab);
  windows.desktop->Type(u"b");
  EXPECT_EQ(Take(), "red a\nred blur\ngreen focus\ngreen b\n");
  windows.desktop->PressKey(plat::KeyShift);
  windows.desktop->PressKey(YKeyTab);
  EXPECT_EQ(Take(), "green blur\nred focus\n");
  // Shift stays held until here; otherwise the Tab further down would go backwards.
  windows.desktop->ReleaseKey(plat::KeyShift);

  // The focus moves on from a control that can't have it any more.
  red.SetEnabled(false);
  EXPECT_EQ(Take(), "red blur\ngreen focus\n");
  // Green is the last control that can have the focus, so Tab leaves it there without a blur or
  // focus.
  windows.desktop->PressKey(YKeyTab);
  EXPECT_EQ(Take(), "");

  windows.desktop->PressKey(YKeyF1);
  windows.desktop->MoveTo({120, 120});
  windows.desktop->PressKey(YKeyF1);
  windows.desktop->Run();
  // Help goes by the pointer, not the focus: green has the focus, and red is even disabled.
  EXPECT_EQ(windows.services->helped, &red);
}

TEST_F(ControlInputTest, ShortcutsWorkFromEverywhereInTheControl) {
  // One handler serves both shortcuts and tells them apart by the command and data registered with
  // each.
  struct Commands : YEventTarget {
    void On(const YOnKeyboardShortcutParams& params) {
      done.emplace_back(params.shortcut.command, params.shortcut.data);
    }
    std::vector<std::pair<uint32_t, uint64_t>> done;
  } commands;
  window.OnKeyboardShortcut.AddHandler<&Commands::On>(
      commands, {.keyCode = 'S', .modifiers = YModifierCtrl, .command = 1});
  window.OnKeyboardShortcut.AddHandler<&Commands::On>(
      commands,
      {.keyCode = 'S', .allowsMoreModifiers = true, .preview = true, .command = 2, .data = 7});
  windows.desktop->PressKey('S');
  windows.desktop->PressKey(plat::KeyCtrl);
  windows.desktop->PressKey('S');
  windows.desktop->Run();
  // S alone fits just the second shortcut. Ctrl+S fits both, but the preview one comes first and
  // uses up the key, so command 1 doesn't appear.
  EXPECT_THAT(commands.done, testing::ElementsAre(std::pair(2, 7), std::pair(2, 7)));
}

TEST_F(ControlInputTest, TheWindowMovesByItsCaptionAndResizesByItsEdges) {
  windows.style->captionHeight = 10;
  window.minWidth = 150;
  // 107 lies within the 10 high caption of a window that starts at 100. The drag goes 50 right and
  // 50 down in all, which takes the window to 150, 150.
  windows.desktop->MoveTo({250, 107});
  windows.desktop->Press();
  windows.desktop->MoveTo({260, 127});
  windows.desktop->MoveTo({300, 157});
  windows.desktop->Release();
  windows.desktop->Run();
  EXPECT_EQ((YPoint{window.x, window.y}), (YPoint{150, 150}));

  // From the left, the right edge stays, also below the smallest width.
  windows.desktop->MoveTo({152, 200});
  windows.desktop->Press();
  windows.desktop->MoveTo({132, 200});
  windows.desktop->Run();
  // 20 to the left moves x from 150 to 130 and widens the window from 200 to 220, so the right
  // edge remains 349.
  EXPECT_EQ((YPoint{window.x, window.width}), (YPoint{130, 220}));
  windows.desktop->MoveTo({300, 200});
  windows.desktop->Release();
  windows.desktop->Run();
  // The pointer is now 148 right of where it was pressed, which would leave a width of 52. The
  // minimum of 150 holds instead, and x stops at 349 - 149 = 200.
  EXPECT_EQ((YPoint{window.x, window.width}), (YPoint{200, 150}));
  EXPECT_EQ(windows.GetPixel({199, 200}), 0u);
  EXPECT_EQ(windows.GetPixel({349, 200}), 0x0000FFu);

  // Only a press, and nothing changes.
  windows.desktop->MoveTo({345, 245});
  windows.desktop->Press();
  windows.desktop->Release();
  windows.desktop->Run();
  EXPECT_EQ(window.width, 150);
}

}  // namespace
