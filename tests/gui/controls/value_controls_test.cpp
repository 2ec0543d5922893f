/*
 * Tests the controls that change a value: trackers, dials, switchers, number buttons and repeating
 * buttons. `Show` puts one control into the window, gives it the keyboard and moves the pointer
 * over it, after which the helpers send keys, wheel turns and mouse moves and run the desktop. The
 * tests then compare the value itself and the number of notifications, since a step that changes
 * nothing must not notify. Several of them break off a drag, by a key or by another window, and
 * check what remains of it.
 */
#include <gtest/gtest.h>

#include "gui/controls/edit.h"
#include "gui/controls/edit_text_dialog.h"
#include "gui/controls/knob.h"
#include "gui/controls/menu.h"
#include "gui/controls/repeater_button.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/window/test_windows.h"
#include "io/xml/xml_item.h"
#include "values/list_value.h"
#include "values/number_value.h"
#include "values/unit_values.h"

namespace {

/// A window at (100, 100) with one control of 101 by 20 pixels in its corner.
class ValueControlsTest : public testing::Test, public YEventTarget {
 protected:
  // The window's corner is at (100, 100), so a control in it covers x from 100 to 200 and y from
  // 100 to 119 on the screen.
  ValueControlsTest() {
    windows.style->defaultSize = {20, 20};
    window.InitializeWindow(nullptr, "Title", {200, 100}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
  }
  template <class Control, class... Values>
  Control& Show(Values&&... values) {
    auto& control = window.AddChild<Control>("control", std::forward<Values>(values)...);
    // A width of 101 gives one pixel to each whole number from 0 to 100: a tracker pressed at x =
    // 170 is set to 70.
    control.SetSize({101, 20});
    control.OnNotify.template AddHandler<&ValueControlsTest::OnNotify>(*this);
    window.ShowModeless();
    control.SetFocus();
    // The pointer has to be over the control for the wheel to reach it.
    desktop.MoveTo({110, 110});
    desktop.Run();
    return control;
  }

 public:
  // Public, because the tests are derived classes that name it as `&ValueControlsTest::OnNotify`,
  // and C++ doesn't allow that for a protected member of the base.
  void OnNotify(const YOnNotifyParams&) { ++notifications; }

 protected:
  void Key(int key) {
    desktop.PressKey(key);
    desktop.ReleaseKey(key);
    desktop.Run();
  }
  void Wheel(int delta) {
    desktop.Wheel(delta);
    desktop.Run();
  }
  void Press(YPoint point, plat::Held button = plat::Left) {
    desktop.MoveTo({point.x, point.y});
    desktop.Press(button);
    desktop.Run();
  }
  // Relative to where the pointer is now, which matters for dials: they put it back during a drag.
  void MoveBy(int x, int y) {
    const plat::Point pointer = desktop.GetPointer();
    desktop.MoveTo({pointer.x + x, pointer.y + y});
    desktop.Run();
  }
  void Release(plat::Held button = plat::Left) {
    desktop.Release(button);
    desktop.Run();
  }

  /// By a double click on the control.
  void Enter(const char16_t* text) {
    desktop.Advance(1000);  // until clicks count again
    // The double click opens a field for typing. Delete then empties it, so that an empty `text`
    // really leaves no text.
    desktop.Click({110, 110});
    desktop.Click({110, 110});
    desktop.Run();
    Key(YKeyDelete);
    desktop.Type(text);
    Key(YKeyEnter);
  }

  TestWindows windows;
  // Refers into `windows`, which therefore has to be declared first.
  plat::MemoryDesktop& desktop = *windows.desktop;
  YControl window{nullptr, "window"};
  YValueNumber<double> value{40.0};
  YValueNumber<double> upper{60.0};
  YValueList choice{1, {"Mono", "Stereo", "Wide"}};
  int notifications = 0;
};

TEST_F(ValueControlsTest, ATrackerFollowsKeysWheelAndMouse) {
  auto& tracker = Show<YTracker>(value);
  Key(YKeyEnd);
  EXPECT_EQ(value.Get(), 100);
  Key(YKeyHome);
  EXPECT_EQ(value.Get(), 0);
  Key(YKeyUp);
  EXPECT_DOUBLE_EQ(value.Get(), 0.1);
  // One notch is worth 0.4 here, more than the 0.1 of a key.
  Wheel(120);
  EXPECT_DOUBLE_EQ(value.Get(), 0.5);
  EXPECT_EQ(notifications, 4);
  EXPECT_EQ(tracker.GetContent()->GetText(), value.GetDisplayText());

  Press({170, 110});
  EXPECT_DOUBLE_EQ(value.Get(), 70);
  // 100 pixels further is far beyond the control. The drag goes on there, but the value stops at
  // its maximum.
  MoveBy(100, 0);
  EXPECT_DOUBLE_EQ(value.Get(), 100);
  // Takes back the whole drag, to the value from before the press. The release that follows must
  // not set it again.
  Key(YKeyEscape);
  EXPECT_DOUBLE_EQ(value.Get(), 0.5) << "as before the drag";
  Release();
  // The right button returns to the default wherever it is pressed; the place would stand for 50.
  Press({150, 110}, plat::Right);
  Release(plat::Right);
  EXPECT_EQ(value.Get(), value.defaultValue);
}

TEST_F(ValueControlsTest, ARangeIsDrawnFromBothEndsAndNeverCrosses) {
  auto& tracker = Show<YTracker>(value, upper);
  // With two values the left button sets the lower end and the right button the upper one.
  Press({130, 110});
  Release();
  Press({180, 110}, plat::Right);
  Release(plat::Right);
  EXPECT_EQ(value.Get(), 30);
  EXPECT_EQ(upper.Get(), 80);
  // 90 lies above the upper end of 80. The ends change roles: the old upper end becomes the lower
  // one, and 90 becomes the upper.
  Press({190, 110});
  Release();
  EXPECT_EQ(value.Get(), 80);
  EXPECT_EQ(upper.Get(), 90);

  Press({200, 110}, plat::Right);
  Key(YKeyEscape);
  Release(plat::Right);
  EXPECT_EQ(value.Get(), 80) << "each end returns to where it was";
  EXPECT_EQ(upper.Get(), 90);

  YXMLItem state("state");
  tracker.SaveState(state);
  // Set past the control to numbers that differ from the saved ones, so that the check below can't
  // succeed by chance.
  value.variable.Set(1);
  upper.variable.Set(2);
  tracker.RestoreState(state);
  EXPECT_EQ(value.Get(), 80);
  EXPECT_EQ(upper.Get(), 90);
}

TEST_F(ValueControlsTest, ADragHoldsThePointer) {
  Show<YRotator>(value);
  Press({110, 110});
  // Only the way up counts: 5 pixels at 0.4 each make 2, and the 3 pixels to the side add nothing.
  // The pointer is set back afterwards, so a drag can't run into the edge of the screen.
  MoveBy(3, -5);
  EXPECT_DOUBLE_EQ(value.Get(), 42);
  EXPECT_EQ(desktop.GetPointer(), (plat::Point{110, 110}));
  Key(YKeyBackspace);
  EXPECT_DOUBLE_EQ(value.Get(), 40);
  Release();
  MoveBy(0, -5);
  EXPECT_DOUBLE_EQ(value.Get(), 40);
}

TEST_F(ValueControlsTest, ADragEndsWhereTheButtonWasReleased) {
  Show<YRotator>(value);
  // A busy host passes the events on when the user is already elsewhere.
  desktop.MoveTo({500, 500});
  desktop.Run();
  // Hands events to the window directly, while the desktop's pointer stays at (500, 500). The dial
  // must go by the positions in the events: 2 and then 3 pixels up give 5 * 0.4 = 2.
  const auto send = [this](YSystemEvent::Kind kind, YPoint point) {
    window.DispatchEvent({.kind = kind, .position = point, .modifiers = YModifierLeftButton});
  };
  send(YSystemEvent::LeftButtonDown, {10, 10});
  send(YSystemEvent::MouseMove, {10, 8});
  send(YSystemEvent::MouseMove, {10, 5});
  send(YSystemEvent::LeftButtonUp, {10, 5});
  EXPECT_DOUBLE_EQ(value.Get(), 42);
  EXPECT_EQ(desktop.GetPointer(), (plat::Point{500, 500}));
}

TEST_F(ValueControlsTest, ANumberHasRoomForAllItsTexts) {
  value.format = "{+0.2} dB";
  auto& button = Show<YValueButton>(value);
  const auto measure = [&](double number) {
    value.variable.Set(number);
    // The size is taken from the button after it has learned of the new value.
    button.Actualise();
    return button.GetContentSize().x;
  };
  // The button asks for the room of its widest text, so it doesn't change size while the number
  // does. Without the sign, the decimals and the unit it needs less.
  const int32_t widest = measure(100);
  EXPECT_EQ(measure(0), widest);
  value.format = "";
  EXPECT_LT(measure(0), widest);
}

TEST_F(ValueControlsTest, ADialRepaintsOnlyItself) {
  struct Counted : YControl {
    using YControl::YControl;
    void PaintContent(YDrawer&) override { ++paints; }
    int paints = 0;
  };
  auto& other = window.AddChild<Counted>("other");
  other.y = 40;
  other.SetSize({100, 20});
  Show<YRotator>(value);
  // Painting while the window opened doesn't count.
  other.paints = 0;
  Press({110, 110});
  // Ten pixels up and ten down in turn. At 0.4 each the value swings between 40 and 44 and never
  // meets an end of its range, so each of the 1000 moves changes it and notifies once.
  for (int i = 0; i < 1000; ++i) MoveBy(0, i % 20 < 10 ? -1 : 1);
  Release();
  EXPECT_EQ(notifications, 1000);
  EXPECT_EQ(other.paints, 0);
}

/// A window that opens in the middle of a press takes the mouse away: the release never comes.
TEST_F(ValueControlsTest, APressEndsWhenAnotherWindowOpens) {
  auto& button = window.AddChild<YRepeaterButton>("more", YContentDataRef::FromText("+"));
  button.OnClick.AddHandler<&ValueControlsTest::OnNotify>(*this);
  button.SetSize({20, 20});
  button.y = 40;
  Show<YRotator>(value);
  // The first height is on the dial, the second on the repeating button.
  for (const int y : {110, 150}) {
    desktop.Advance(1000);  // until clicks count again
    Press({110, y});
    YWindow other(nullptr, "other", "Other", {50, 50});
    other.ShowModeless();
    desktop.Run();
    // The press itself may have notified; what counts is what comes after the other window has
    // opened. A button still held would click as time advances, and a dial still dragged would
    // turn with the move.
    notifications = 0;
    desktop.Advance(1000);
    other.CloseWindow();
    Release();
    window.ActivateWindow();
    MoveBy(0, -5);
    EXPECT_EQ(notifications, 0) << y;
  }
  EXPECT_FALSE(button.IsDown());
}

TEST_F(ValueControlsTest, ATypedValueGoesTheSameWay) {
  Show<YValueButton>(value);
  Enter(u"12.5");
  EXPECT_DOUBLE_EQ(value.Get(), 12.5);
  EXPECT_EQ(notifications, 1);
  Enter(u"");
  EXPECT_DOUBLE_EQ(value.Get(), 12.5) << "no text, no change";
  EXPECT_EQ(notifications, 1);
}

TEST_F(ValueControlsTest, ATypedValueTakesTheWordsThatItShows) {
  double place = 0;
  YValuePan pan(&place, -1, 1);
  Show<YValueButton>(pan);
  // The order matters: "loud", "right 30" and "--12" aren't understood and leave the value of the
  // entry before. Numbers are hundredths, so "50% left" is -0.5. A comma may stand for the point,
  // a space may follow the minus, and the typographic minus works like the plain one.
  constexpr std::pair<const char16_t*, double> kTyped[] = {
      {u"50% left", -0.5},   {u"loud", -0.5}, {u"Center", 0},        {u"- 12,5", -0.125},
      {u"right 30", -0.125}, {u"50 L", -0.5}, {u"\u2212.5", -0.005}, {u"--12", -0.005}};
  for (const auto& [text, expected] : kTyped) {
    Enter(text);
    EXPECT_DOUBLE_EQ(place, expected);
  }
}

TEST_F(ValueControlsTest, ASwitcherStepsAndOpensItsChoices) {
  auto& switcher = Show<YSwitcher>(choice);
  Key(YKeyUp);
  EXPECT_EQ(choice.Get(), 2);
  // Already at the last choice. Keys stop there and don't notify, hence 2 notifications for three
  // inputs.
  Key(YKeyUp);
  EXPECT_EQ(choice.Get(), 2);
  Wheel(-120);
  EXPECT_EQ(choice.Get(), 1);
  EXPECT_EQ(notifications, 2);
  desktop.Click({110, 110});
  desktop.Run();
  // In the open menu Up goes to the row above, from 1 to 0, while on the switcher itself it raised
  // the index.
  desktop.PressKey(YKeyUp);
  desktop.PressKey(YKeyEnter);
  desktop.Run();
  EXPECT_EQ(choice.Get(), 0);
  // Unlike the keys, this goes round: from 0 back to 2, and then 2 + 4 = 6, which is 0 among three
  // choices.
  switcher.StepChoice(-1);
  EXPECT_EQ(choice.Get(), 2);
  switcher.StepChoice(4);
  EXPECT_EQ(choice.Get(), 0);

  YValueNumber<int32_t> many(0, 0, 2'000'000'000);
  // A range of two thousand million numbers can't be offered as a list.
  EXPECT_FALSE(window.AddChild<YSwitcher>("many", many).HasValueChoices());
}

TEST_F(ValueControlsTest, ARepeaterClicksFasterAndFaster) {
  auto& button = Show<YRepeaterButton>(YContentDataRef::FromText("+"));
  button.OnClick.AddHandler<&ValueControlsTest::OnNotify>(*this);
  Press({110, 110});
  desktop.Advance(933);
  EXPECT_EQ(notifications, 6);
  // Six clicks by 933 and a seventh by 1000, after which the release ends the series.
  desktop.Advance(67);
  EXPECT_EQ(notifications, 7);
  Release();
  desktop.Advance(1000);
  EXPECT_EQ(notifications, 7);
}
}  // namespace
