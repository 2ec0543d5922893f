/*
 * Checks how windows open, take input, close, resize and remember their place, both on their own
 * and inside a host's window. Most tests queue input or callbacks on the test desktop and let Run
 * or a modal loop work through them, then look at flags, pixels and the text the boxes wrote. The
 * placement tests also use the saved state file, which carries a position from one dialog to the
 * next of the same name.
 */
#include <functional>
#include <memory>
#include <thread>

#include "gui/window/caption_button.h"
#include "gui/window/window_fixture.h"
#include "io/files/file.h"
#include "io/files/memory_stream.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "library/module.h"
#include "text/exception.h"

namespace {

class WindowLifeTest : public WindowTest {
 protected:
  void OnClosed(const YOnNotifyParams&) { ++closed; }
  // The dialogs of the placement tests are named "Dialog", so this is the file they share.
  static YString StateFile() {
    return YPath::Combine(YModule::GetOwnDataPath(), "Dialog.winstate");
  }
  int closed = 0;
};

// Lets a lambda serve as a notification handler: AddHandler takes a method and its target, and On
// passes the call to the stored function.
struct Listener : YEventTarget {
  explicit Listener(std::function<void()> what) : action(std::move(what)) {}
  void On(const YOnNotifyParams&) { action(); }
  std::function<void()> action;
};

TEST_F(WindowLifeTest, AModalWindowTakesTheInputUntilItEnds) {
  TestWindow dialog(nullptr, {400, 100}, {100, 100}, "Dialog");
  // Queued here but handled inside RunModal below. The click falls on red in the blocked window
  // and must leave no note, and Escape then ends the loop with 2.
  windows.desktop->Click({120, 120});
  windows.desktop->Then([&] {
    EXPECT_EQ(log, "");
    EXPECT_TRUE(dialog.active);
    EXPECT_FALSE(window.active);
  });
  windows.desktop->PressKey(YKeyEscape);
  // Red is a control and no window, so the owner becomes the window that holds it.
  EXPECT_EQ(dialog.RunModal(&red), 2);
  EXPECT_EQ(dialog.Window().owner, &window);
  EXPECT_TRUE(window.active);
  EXPECT_FALSE(dialog.visible);

  // The desktop closes it without a result.
  windows.desktop->Close();
  EXPECT_EQ(dialog.RunModal(), 0);

  windows.desktop->Then([&] {
    // The first result stands: 5 comes back, and the second call changes nothing.
    dialog.EndWindow(5);
    dialog.EndWindow(6);
  });
  EXPECT_EQ(dialog.RunModal(nullptr), 5);
  EXPECT_EQ(dialog.Window().owner, nullptr);
}

#ifdef YCORVANE_CHECKS
using ControlDeathTest = WindowTest;

// EXPECT_DEATH runs its statement in a child process, so one fault doesn't spoil the fixture for
// the next. The expected text is the check that has to stop the second thread.
TEST_F(ControlDeathTest, OtherThreadsMustNotTouchControls) {
  const std::function<void()> faults[] = {[&] { window.AddChild<YControl>("new"); },
                                          [&] { red.SetFocus(); }, [&] { window.RunModal(); }};
  for (const auto& fault : faults) {
    EXPECT_DEATH(std::thread(fault).join(), "YIsUserInterfaceThread");
  }
}
#endif

TEST_F(WindowLifeTest, AQuitEndsEveryLoop) {
  TestWindow outer(&window), inner(&outer);
  // The outer loop runs this callback, which starts the inner loop, and that one runs the quit. A
  // single quit therefore arrives two loops deep and has to end both with 0.
  windows.desktop->Then([&] {
    windows.desktop->Then([&] { windows.desktop->Quit(); });
    EXPECT_EQ(inner.RunModal(), 0);
  });
  EXPECT_EQ(outer.RunModal(), 0);
}

TEST_F(WindowLifeTest, ALoopEndsWithItsWindow) {
  TestWindow dialog(&window);
  // The owner is closed from within the dialog's own loop, which must then return instead of
  // waiting on.
  windows.desktop->Then([&] { window.CloseWindow(); });
  EXPECT_EQ(dialog.RunModal(), 0);
  EXPECT_FALSE(window.visible);
  EXPECT_FALSE(window.active);
}

TEST_F(WindowLifeTest, AFailedShowingLeavesTheOwnerFree) {
  // Throws while the dialog is being shown. If the owner stayed blocked after that, the click
  // below would leave no notes.
  struct Broken : TestWindow {
    using TestWindow::TestWindow;
    void ApplyLayout() override { throw YException("broken"); }
  } dialog(&window);
  EXPECT_THROW(dialog.RunModal(), YException);
  windows.desktop->Click({120, 120});
  EXPECT_EQ(Take(), "red down\nred up\n");
}

TEST_F(WindowLifeTest, AskedBeforeItCloses) {
  window.confirmClose = true;
  // Answering no keeps the window open, answering yes lets it close. Both key presses ask, hence
  // two questions.
  windows.services->answer = false;
  windows.desktop->PressKey(YKeyEscape);
  windows.desktop->Run();
  EXPECT_TRUE(window.visible);
  windows.services->answer = true;
  windows.desktop->PressKey(YKeyEscape);
  windows.desktop->Run();
  EXPECT_FALSE(window.visible);
  EXPECT_EQ(windows.services->questions, 2);
}

// Those who open a window without waiting for it delete it when it tells that it was closed.
TEST_F(WindowLifeTest, MayBeDeletedByItsOwnCloseHandler) {
  auto first = std::make_unique<TestWindow>(&window);
  auto second = std::make_unique<TestWindow>(&window);
  Listener deletesFirst([&] { first.reset(); }), deletesSecond([&] { second.reset(); });
  first->OnNotify2.AddHandler<&Listener::On>(deletesFirst);
  second->OnNotify2.AddHandler<&Listener::On>(deletesSecond);
  first->ShowModeless();
  second->ShowModeless();
  second->ActivateWindow();
  windows.desktop->PressKey(YKeyEscape);
  windows.desktop->Run();
  // True when exactly one of the two is gone. Which one Escape reaches is left open.
  EXPECT_TRUE(!first != !second);

  // Makes first the survivor. After a swap its earlier handler resets second, which is empty by
  // then, so it needs a new handler that resets first.
  if (!first) std::swap(first, second);
  Listener deletes([&] { first.reset(); });
  first->OnNotify2.AddHandler<&Listener::On>(deletes);
  // Closing the owner closes the window it owns, whose handler deletes it in the middle of that.
  // No entry for it may stay behind in the owner's list.
  window.CloseWindow();
  EXPECT_FALSE(first);
  EXPECT_TRUE(window.Window().ownedWindows.empty());
}

TEST_F(WindowLifeTest, APopupClosesWhenTheUserClicksElsewhere) {
  TestWindow menu(nullptr, {400, 100});
  menu.closeOnDeactivation = true;
  menu.ShowModeless(&window);
  windows.desktop->Run();
  EXPECT_TRUE(menu.visible);
  EXPECT_TRUE(menu.closeOnDeactivation);
  // The click lies over red, but it is used up by closing the menu. The menu ends with 2, the same
  // result that Escape gives a modal window.
  windows.desktop->Click({120, 120});
  EXPECT_EQ(Take(), "");  // this click was for the menu
  EXPECT_FALSE(menu.visible);
  EXPECT_EQ(menu.Window().modalResult, 2);
  // Time passes between two clicks on the same spot, so that the second one reaches red as a click
  // of its own.
  windows.desktop->Advance(1000);
  windows.desktop->Click({120, 120});
  EXPECT_EQ(Take(), "red down\nred up\n");
}

TEST_F(WindowLifeTest, StandsInAHostsWindowAndSurvivesIt) {
  TestWindow editor(nullptr, {0, 0});
  editor.moveToScreenCenter = true;
  // Puts the editor into a new host window and checks two opposite corners. The editor is 200 by
  // 100, so its last pixel is 199 right of and 99 below its first. It has to start at the host's
  // corner although moveToScreenCenter is set.
  const auto open = [&](const plat::Box& box) {
    const plat::NativeWindow host = windows.desktop->AddHostWindow(box);
    editor.SetParentWindow(host);
    editor.Show();
    windows.desktop->Run();
    EXPECT_EQ(windows.GetPixel({box.x, box.y}), 0x0000FFu);
    EXPECT_EQ(windows.GetPixel({box.x + 199, box.y + 99}), 0x0000FFu);
    return host;
  };
  const plat::NativeWindow host = open({350, 300, 220, 120});
  // The editor's left side stays at the host's corner and can't be dragged, while the right side
  // can.
  EXPECT_EQ(editor.GetResizeEdgesAt({1, 50}), 0);
  EXPECT_EQ(editor.GetResizeEdgesAt({199, 50}), YAlignRight);
  // The host goes first, and the editor object must stay usable for another one.
  windows.desktop->DestroyHostWindow(host);
  windows.desktop->Run();
  editor.Hide();  // which saves its size, and a place that means nothing in another host
  editor.SetParentWindow(0);
  // Cleared so that the next showing takes up the state that Hide has just saved.
  editor.stateFileLoaded = false;
  open({100, 250, 220, 120});
}

TEST_F(WindowLifeTest, TurnsTheWheelWhoeverHasTheKeyboard) {
  // The window ends at (299, 199), so this click falls outside and takes the activation away. The
  // wheel then has to find red by the pointer alone.
  windows.desktop->Click({700, 500});
  windows.desktop->MoveTo({120, 120});
  windows.desktop->Wheel(120);
  EXPECT_EQ(Take(), "red wheel\n");
  EXPECT_FALSE(window.active);

  TestWindow menu(nullptr, {400, 100});
  menu.closeOnDeactivation = true;
  menu.ShowModeless();
  // The pointer is still over red, but an open popup keeps the wheel from the window below.
  windows.desktop->Wheel(120);
  EXPECT_EQ(Take(), "");
}

TEST_F(WindowLifeTest, AnEditorAnswersToThePointerWithoutTheKeyboard) {
  TestWindow editor;
  Box& dial = editor.AddChild<Box>("dial", YRect{10, 10, 49, 49}, 0xFF0000u, log);
  dial.raisesLeftDown = true;
  editor.SetParentWindow(windows.desktop->AddHostWindow({400, 300, 200, 100}));
  editor.Show();
  // The host stands at (400, 300), so this is (20, 20) in the editor, inside the dial.
  windows.desktop->MoveTo({420, 320});
  windows.desktop->Run();
  EXPECT_FALSE(editor.active);
  EXPECT_TRUE(dial.mouseInside);
  EXPECT_EQ(windows.style->pointer, YStdCursor::Link);

  // But it doesn't promise anything while a dialog waits.
  TestWindow dialog(&editor, {0, 0}, {50, 50});
  dialog.ShowModeless();
  // One pixel on and still over the dial. The move makes the pointer's shape be chosen again while
  // the dialog blocks the editor.
  windows.desktop->MoveTo({421, 320});
  windows.desktop->Run();
  EXPECT_EQ(windows.style->pointer, YStdCursor::Arrow);
  // And windows of their own wait for the keyboard.
  windows.desktop->MoveTo({120, 120});
  windows.desktop->Run();
  EXPECT_FALSE(window.active);
  EXPECT_FALSE(red.mouseInside);
}

TEST_F(WindowLifeTest, OpensOnTheMonitorOfItsHost) {
  // Two monitors side by side: columns 0 to 599 and 600 to 799.
  windows.desktop->monitors = {{0, 0, 600, 600}, {600, 0, 200, 600}};
  const auto open = [&](int hostX, YPoint move = {0, 0}) {
    TestWindow editor;
    editor.SetParentWindow(windows.desktop->AddHostWindow({hostX, 100, 100, 100}));
    editor.Show();
    TestWindow dialog(&editor, {0, 0}, {100, 100}, "Dialog");
    dialog.moveToScreenCenter = true;
    dialog.ShowModeless();
    const YPoint place{dialog.x, dialog.y};
    // Stands for the user dragging the dialog. Hide comes afterwards, so that it saves the new
    // place.
    YWindows::GetInstance()->GetWindowSystem().SetPosition(dialog, place + move);
    dialog.Hide();
    return place;
  };
  // The middle of the first monitor is 299, less half of 100 gives 249. On the second it is 699,
  // which gives 649. A dialog left where it was centred doesn't bind the next one, but the move by
  // 20 does: the last call opens at 669, although its host is on the first monitor.
  EXPECT_EQ(open(50), (YPoint{249, 249}));
  EXPECT_EQ(open(650, {20, 0}), (YPoint{649, 249}));
  EXPECT_EQ(open(50), (YPoint{669, 249})) << "where the user has put it";
}

TEST_F(WindowLifeTest, BringsBackWhatHasToBeAnsweredFirst) {
  TestWindow editor;
  editor.SetParentWindow(windows.desktop->AddHostWindow({0, 0, 300, 200}));
  editor.ShowModeless();
  TestWindow dialog(&editor, {400, 100});
  dialog.ShowModeless();
  window.ActivateWindow();
  windows.desktop->Run();
  ASSERT_FALSE(dialog.active);
  // Hits the editor in its host, but the dialog it owns has to be answered first and gets the
  // activation instead.
  windows.desktop->Click({20, 20});
  windows.desktop->Run();
  EXPECT_TRUE(dialog.active);
}

TEST_F(WindowLifeTest, OpensInTheMiddleAndWhereItWasLeft) {
  const auto open = [&] {
    TestWindow dialog(nullptr, {}, {400, 300}, "Dialog");
    dialog.moveToScreenCenter = true;
    dialog.Show();
    dialog.Hide();
    return YPoint{dialog.x, dialog.y};
  };
  // Changes one attribute of the saved state between two openings, as if the last dialog had left
  // it that way.
  const auto edit = [](const char* key, const char* value) {
    YXMLItem item;
    item.LoadFromFile(StateFile());
    EXPECT_EQ(item.GetName().ToStdString(), "ControlState");
    item.SetAttribute(YString::FromCString(key), YString::FromCString(value));
    item.SaveToFile(StateFile());
  };
  // The screen is 800 by 600 with its middle at (399, 299), and half of the dialog's 400 by 300 is
  // taken off.
  const YPoint center{399 - 200, 299 - 150};
  EXPECT_EQ(open(), center);
  edit("windowposx", "50");
  EXPECT_EQ(open(), (YPoint{50, center.y}));
  // At 700 the dialog would reach beyond the screen, so it is pushed back to 800 - 400 = 400.
  edit("windowposx", "700");
  EXPECT_EQ(open(), (YPoint{400, center.y}));
  {
    TestWindow wider(nullptr, {}, {400, 300}, "Dialog");
    wider.adapted = false;
    // Needs more width than the dialogs before it, so the place has to be fitted to the grown
    // width for the right edge to end at 799.
    wider.minClientWidth = 500;
    wider.Show();
    EXPECT_EQ(YWindows::GetInstance()->GetWindowSystem().GetRectangle(wider).right, 799);
  }
  // Wholly off the screen, so the place is dropped and the dialog is centred.
  edit("windowposx", "-2000");
  EXPECT_EQ(open(), center);
  // The largest 32-bit int. Adding it to a left edge would overflow, and the dialog must still
  // open in the middle.
  edit("windowsizex", "2147483647");
  EXPECT_EQ(open(), center);
  {
    // Never shown, so it has no place to save. When its owner closes, the 50 just written to the
    // file must survive.
    TestWindow unopened(&window, {}, {400, 300}, "Dialog");
    edit("windowposx", "50");
    window.CloseWindow();
  }
  EXPECT_EQ(open(), (YPoint{50, center.y}));
  edit("maximized", "1");
  EXPECT_EQ(open(), (YPoint{0, 0}));

  // Higher than the screen: centring would give 299 - 500 = -201, so the top is held at 0.
  TestWindow high(nullptr, {}, {400, 1000}, "High");
  high.moveToScreenCenter = true;
  high.Show();
  EXPECT_EQ(high.y, 0) << "with its caption";
}

TEST_F(WindowLifeTest, MaximizesAndGoesBack) {
  window.Maximize();
  // The second call must not take the full screen for the size to go back to. ToggleMaximize still
  // has to restore 200 by 100 at (100, 100).
  window.Maximize();
  windows.desktop->Run();
  EXPECT_EQ((YPoint{window.width, window.height}), (YPoint{800, 600}));
  EXPECT_EQ(windows.GetPixel({799, 599}), 0x0000FFu);
  EXPECT_EQ(window.GetResizeEdgesAt({1, 1}), 0);
  window.ToggleMaximize();
  windows.desktop->Run();
  EXPECT_EQ((YRect::At({window.x, window.y}, {window.width, window.height})),
            YRect::At({100, 100}, {200, 100}));
}

TEST_F(WindowLifeTest, KeepsWhatTheUserHasSet) {
  YXMLItem item("ControlState");
  // With neither place nor size to keep and nothing collapsed, there is nothing to save, so no
  // item is added.
  window.saveWindowPos = window.saveWindowSize = false;
  EXPECT_FALSE(window.SaveState(item));
  EXPECT_EQ(item.GetFirst(), nullptr);

  bool muted = true;
  YCaptionButton& mute = red.AddOwnedObject(
      std::make_unique<YCaptionButton>(YString("mute"), YContentDataRef(), muted));
  green.collapsable = green.collapsed = true;
  // A second child of the same name takes nothing away from the first.
  red.identifier = green.identifier = "1st band";
  YControl panel(&window);  // has a number, which will be another one next time
  Box& inner = panel.AddChild<Box>("inner", YRect{0, 0, 9, 9}, 0u, log);
  panel.collapsable = inner.collapsable = inner.collapsed = true;
  EXPECT_TRUE(window.SaveState(item));
  // Goes through the written form and back, so that anything lost in writing or reading shows up.
  YMemoryStream file;
  item.SaveToStream(file);
  file.Seek(0);
  YXMLItem saved;
  saved.LoadFromStream(file);
  // Cleared after saving, so the collapsed flags can come back just through RestoreState.
  muted = green.collapsed = inner.collapsed = false;
  window.RestoreState(saved);
  EXPECT_TRUE(inner.collapsed);
  EXPECT_TRUE(mute.IsSwitched());
  EXPECT_TRUE(green.collapsed);
}

}  // namespace
