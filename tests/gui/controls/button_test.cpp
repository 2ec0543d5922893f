/*
 * Drives a button with a simulated mouse and keyboard and checks the clicks it reports, the
 * variable it switches, its role as default button and the modal value it gives its window. The
 * fixture's helpers call Run after the input, so that posted events are handled before a test
 * reads the result. A separate test draws the button in two skins and measures from the pixels how
 * clearly it stands out.
 */
#include "gui/controls/button.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "gui/graphs/skinned_window.h"
#include "gui/window/test_windows.h"

namespace {
/// A window at (100, 100) with a button of 50 pixels in its corner.
class ButtonTest : public testing::Test, public YEventTarget {
 protected:
  ButtonTest() {
    window.InitializeWindow(nullptr, "Title", {200, 100}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
    button.SetSize({50, 50});
    button.OnClick.AddHandler<&ButtonTest::OnClick>(*this);
    window.ShowModeless();
    windows.desktop->Run();
  }
  void OnClick(const YOnClickParams&) { ++clicks; }
  // On the screen the button covers x from 100 to 149, so 110 hits it, while 180 is still in the
  // window but beside the button.
  void Press(int x) {
    windows.desktop->MoveTo({x, 120});
    windows.desktop->Press();
    windows.desktop->Run();
  }
  void Release(int x) {
    windows.desktop->MoveTo({x, 120});
    windows.desktop->Release();
    windows.desktop->Run();
  }

  // Comes before the window because members are built in this order and destroyed in reverse, so
  // the desktop outlives the window that is shown on it.
  TestWindows windows;
  YControl window{nullptr, "window"};
  YButton& button = window.AddChild<YButton>("button", YContentDataRef::FromText("a"));
  int clicks = 0;
};

TEST_F(ButtonTest, ClicksWhenTheMouseIsReleasedOnIt) {
  Press(110);
  EXPECT_TRUE(button.IsDown());
  EXPECT_EQ(clicks, 0);
  Release(110);
  EXPECT_FALSE(button.IsDown());
  EXPECT_EQ(clicks, 1);

  Press(110);
  Release(180);
  EXPECT_EQ(clicks, 1) << "the mouse was drawn away";
}

TEST_F(ButtonTest, SwitchesAVariableOfItsOwner) {
  bool on = true;
  button.switchable = true;
  // The button works on the variable itself: a click writes false to it and SetSwitched(true)
  // writes true.
  button.SetSwitchedVariable(&on);
  EXPECT_TRUE(button.IsSwitched());
  windows.desktop->Click({110, 120});
  windows.desktop->Run();
  EXPECT_FALSE(on);
  button.SetSwitched(true);
  EXPECT_TRUE(on);

  const auto switched = YContentDataRef::FromText("b");
  button.SetSwitchedContent(switched);
  EXPECT_EQ(button.GetContent()->GetText().ToStdString(), "b");
  // The variable changes behind the button's back, so GetContent has to look at it on each call to
  // return to "a".
  on = false;
  EXPECT_EQ(button.GetContent()->GetText().ToStdString(), "a");
}

TEST_F(ButtonTest, EnterClicksTheDefaultButtonOnlyWhenItWasPressedThere) {
  button.MakeDefaultButton();
  window.SetFocus();
  // A release without a press before it, as when Enter went down in another window and the focus
  // then moved here.
  windows.desktop->ReleaseKey(YKeyEnter);
  windows.desktop->Run();
  EXPECT_EQ(clicks, 0) << "the press went elsewhere";
  windows.desktop->PressKey(YKeyEnter);
  windows.desktop->ReleaseKey(YKeyEnter);
  windows.desktop->Run();
  EXPECT_EQ(clicks, 1);
  button.SetEnabled(false);
  windows.desktop->PressKey(YKeyEnter);
  windows.desktop->ReleaseKey(YKeyEnter);
  windows.desktop->Run();
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, ClosesAWindowWithItsModalValue) {
  button.modalValue = YModalValue::Yes;
  window.Hide();
  windows.desktop->Advance(200);  // Until clicks count again.
  // RunModal returns only after the window closes, so the click is arranged beforehand and arrives
  // while the modal loop runs.
  windows.desktop->Then([&] { windows.desktop->Click({110, 120}); });
  EXPECT_EQ(window.RunModal(), static_cast<int32_t>(YModalValue::Yes));
  windows.desktop->Run();
  EXPECT_EQ(clicks, 1) << "posted before the window closed";
}

TEST(Button, ShowsWhetherItIsEnabled) {
  for (const YString& skin : {YString("Silver"), YString("Default")}) {
    SkinnedWindow screen({120, 40}, skin);
    auto& button = screen.window.AddChild<YButton>("button", YContentDataRef::FromText("Reset"));
    screen.window.SetClientControl(&button);
    screen.Show();
    // How far text and frame stand out from what is behind them.
    const auto getContrast = [&] {
      const YPoint start = button.GetAbsolutePosition();
      const YBitmap picture = screen.GetPicture();
      // Both start at the opposite extreme, so that the first pixel replaces them. Green values
      // from 40 to 240 would give a contrast of 200.
      int darkest = 255, lightest = 0;
      for (int y = start.y; y < start.y + button.height; ++y) {
        for (int x = start.x; x < start.x + button.width; ++x) {
          darkest = std::min<int>(darkest, picture.Row(y)[x].green);
          lightest = std::max<int>(lightest, picture.Row(y)[x].green);
        }
      }
      return lightest - darkest;
    };
    const int enabled = getContrast();
    EXPECT_GT(enabled, 100) << skin;
    button.SetEnabled(false);
    // If the enabled button has a contrast of 200, the disabled one must stay below 120.
    EXPECT_LT(getContrast(), 0.6 * enabled) << skin;
    button.SetEnabled(true);
    EXPECT_EQ(getContrast(), enabled) << skin;
  }
}
}  // namespace
