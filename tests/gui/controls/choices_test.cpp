/*
 * Tries the controls that let a user choose or adjust something: check boxes, a selector, a
 * splitter, a zoomer, tabs and an on-screen keyboard. Most tests add a control to the fixture's
 * window, bind it to a local variable or list where it takes one, and pass it to Show, which lets
 * it fill the window and gives it the focus. Click and Key then send input and run the desktop, so
 * that values and the notification count are up to date when they are compared. Stored states with
 * values out of range are restored as well.
 */
#include <gtest/gtest.h>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/keyboard.h"
#include "gui/controls/selector.h"
#include "gui/controls/splitter.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/zoomer.h"
#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"
#include "values/list_value.h"

namespace {

/// A window at (100, 100) that is filled by one control.
class ChoicesTest : public testing::Test, public YEventTarget {
 public:
  void OnNotify(const YOnNotifyParams&) { ++notifications; }

 protected:
  ChoicesTest() { Make(); }
  // Replaces the window of the fixture. The controls of the previous window are destroyed with it,
  // so references to them must not be used after a second call.
  void Make(YPoint size = {300, 100}) {
    window = std::make_unique<YControl>(nullptr, YString("Choices"));
    window->InitializeWindow(nullptr, "Title", size, {100, 100});
    window->moveToScreenCenter = window->autoDetectMinimalSize = window->resizableX =
        window->resizableY = false;
    window->Window().resizeEdgeWidth = 0;
  }
  // The control must already be a child of the window. It takes the focus last, once the window is
  // shown, because Key sends its strokes to whatever has the focus.
  void Show(YControl& control) {
    control.layoutRatioX = control.layoutRatioY = 100;
    control.OnNotify.AddHandler<&ChoicesTest::OnNotify>(*this);
    window->SetClientControl(&control);
    window->ShowModeless();
    control.SetFocus();
    desktop.Run();
  }
  // Takes a point relative to the window's corner and shifts it by the window's position: {10, 10}
  // becomes (110, 110) on the screen.
  void Click(YPoint point) {
    desktop.Click({100 + point.x, 100 + point.y});
    desktop.Run();
  }
  void Key(int key) {
    desktop.PressKey(key);
    desktop.ReleaseKey(key);
    desktop.Run();
  }

  TestWindows windows;
  plat::MemoryDesktop& desktop = *windows.desktop;
  std::unique_ptr<YControl> window;
  int notifications = 0;
};

TEST_F(ChoicesTest, ACheckBoxGoesThroughItsStates) {
  // 5 is beyond the last state and counts as Grayed, so the first click goes on to 0. With two
  // states the next step is 1, and only threeState allows the step from 1 to 2.
  int8_t state = 5;
  auto& box = window->AddChild<YCheckBox>("box", YContentDataRef::FromText("Box"), &state);
  EXPECT_EQ(box.GetState(), YCheckBoxState::Grayed);
  Show(box);
  Click({10, 10});
  EXPECT_EQ(state, 0);
  Key(YKeyEnter);
  EXPECT_EQ(state, 1);
  box.threeState = true;
  Key(YKeyEnter);
  EXPECT_EQ(state, 2);
  EXPECT_EQ(notifications, 3);

  YXMLItem stored("state");
  // 77 is no valid state, and restoring it must not put it into the variable.
  stored.SetAttributeInt("check", 77);
  box.RestoreState(stored);
  EXPECT_EQ(state, 2);
}

TEST_F(ChoicesTest, OneBoxOfAGroupIsOn) {
  YCheckBoxGroup group;
  std::vector<YCheckBox*> boxes;
  // Two boxes come in checked. The first of them keeps its mark and the later one is turned off as
  // it joins the group.
  for (const int8_t state : {0, 1, 1}) {
    boxes.push_back(&window->AddChild<YCheckBox>({}, YContentDataRef::FromText("Box"), state));
    group.Add(*boxes.back());
  }
  EXPECT_EQ(group.GetChecked(), boxes[1]);
  EXPECT_EQ(boxes[2]->GetState(), YCheckBoxState::Off);
  // The second round toggles a box that is already on. It has to stay on, or the group would be
  // left without a choice.
  for (int i = 0; i < 2; ++i) {
    boxes[0]->Toggle();
    EXPECT_EQ(group.GetChecked(), boxes[0]);
    EXPECT_EQ(boxes[0]->GetState(), YCheckBoxState::On);
    EXPECT_EQ(boxes[1]->GetState(), YCheckBoxState::Off);
  }
}

TEST_F(ChoicesTest, ASelectorTurnsItsValue) {
  YValueList mode{0, {"Stereo", "Mono", "Elements"}};
  auto& selector = window->AddChild<YSelector>("selector", mode);
  Show(selector);
  Click({150, 50});
  EXPECT_EQ(mode.Get(), 1);
  Key(YKeyRight);
  // The value is already 2, the last one. This key neither wraps around to 0 nor notifies, hence
  // two notifications for three inputs.
  Key(YKeyRight);
  EXPECT_EQ(mode.Get(), 2);
  EXPECT_EQ(notifications, 2);
  mode.variable.Set(0);
  // The variable was set directly, so the selector is told to read it again.
  selector.Actualise();
  EXPECT_EQ(selector.GetSelected(), 0);
}

TEST_F(ChoicesTest, ASplitterKeepsWhatTheUserDragged) {
  windows.style->sizes[YStdSize::VSplitterSize] = 6;
  const auto open = [&]() -> YSplitter& {
    // Of 206 pixels the bar takes 6 and the two columns share the other 200: 100 each, with the
    // second starting at 106.
    Make({206, 100});
    auto& splitter = window->AddChild<YSplitter>("splitter");
    splitter.SetGridSize(2, 1);
    for (const int32_t column : {0, 1})
      splitter.SetCellControl(column, 0,
                              &splitter.AddChild<YControl>(YString::FromInteger(column)));
    Show(splitter);
    return splitter;
  };
  auto& splitter = open();
  EXPECT_EQ(splitter.children[0]->width, 100);
  EXPECT_EQ(splitter.children[1]->x, 106);
  // On the screen the bar covers x from 200 to 205, so 203 grabs it. Moving by 50 turns 100 and
  // 100 into 150 and 50.
  desktop.MoveTo({203, 150});
  desktop.Press();
  desktop.MoveTo({253, 150});
  desktop.Release();
  desktop.Run();
  YXMLItem state("state");
  splitter.SaveState(state);
  EXPECT_EQ(*state.FindAttribute("columns0"), "150");
  EXPECT_EQ(*state.FindAttribute("columns1"), "50");
  window->CloseWindow();
  desktop.Run();

  // A new window and splitter under the same names take over the dragged widths instead of sharing
  // the space evenly. The reference to the first splitter is dead from here on.
  auto& again = open();
  EXPECT_EQ(again.children[0]->width, 150);
  EXPECT_EQ(again.children[1]->width, 50);
}

TEST_F(ChoicesTest, AZoomerKeepsItsPartWithinTheRange) {
  double end = 0;
  auto& zoomer = window->AddChild<YZoomer>("zoomer", YHorizontal, 10.0, 20.0);
  zoomer.boundEnd = &end;
  // Takes a tenth of the length off each end: 10 to 20 becomes 11 to 19, and the bound variable
  // follows the end.
  zoomer.ZoomIn(false);
  EXPECT_DOUBLE_EQ(zoomer.GetStart(), 11);
  EXPECT_DOUBLE_EQ(end, 19);
  // The part is 8 long, so its start can be 12 at most if it is to end by 20.
  zoomer.SetStart(15, false);
  EXPECT_DOUBLE_EQ(zoomer.GetStart(), 12);
  // Back at a length of 10, only the place from 10 to 20 fits into the range, whatever the start
  // was before.
  zoomer.ZoomOut(false);
  EXPECT_DOUBLE_EQ(zoomer.GetStart(), 10);
  EXPECT_DOUBLE_EQ(end, 20);
  // A length of zero is not accepted; the part stops shrinking at 0.1 here.
  zoomer.SetLength(0, false);
  EXPECT_DOUBLE_EQ(zoomer.GetPageSize(), 0.1);
}

TEST_F(ChoicesTest, TabsShowTheirPages) {
  auto& tabs = window->AddChild<YTabSet>("tabs", YTabSet::FitAll);
  std::vector<YControl*> pages;
  for (const char* name : {"a", "b", "c"}) {
    pages.push_back(&window->AddChild<YControl>(YString::FromCString(name)));
    tabs.AddTab(YContentDataRef::FromText(YString::FromCString(name)), pages.back());
  }
  Show(tabs);
  EXPECT_TRUE(pages[0]->visible && !pages[1]->visible && !pages[2]->visible);
  // Three tabs share 300 pixels, so x = 150 lies in the middle of the second.
  Click({150, 50});
  EXPECT_TRUE(!pages[0]->visible && pages[1]->visible && !pages[2]->visible);
  Key(YKeyRight);
  // The last tab is already reached, and the selection stays there rather than wrapping to the
  // first.
  Key(YKeyRight);
  EXPECT_TRUE(pages[2]->visible);
  YXMLItem state("state");
  state.SetAttribute("selected", "-4");
  tabs.RestoreState(state);
  EXPECT_EQ(tabs.GetSelected(), 0);
}

TEST_F(ChoicesTest, TheKeyboardBeginsSentencesWithCapitals) {
  windows.style->defaultSize = {10, 10};
  auto& edit = window->AddChild<YEdit>("edit");
  auto& keyboard = window->AddChild<YKeyboardControl>("keyboard", YCharFilter::All(), false);
  keyboard.targetEdit = &edit;
  Show(keyboard);
  const auto press = [&](const YString& name) {
    // Searches the tree of controls depth first. It is a std::function because a lambda cannot
    // call itself by its own name. The result is null if nothing has the name, so press needs
    // names that exist.
    const std::function<YControl*(YControl&)> find = [&](YControl& from) -> YControl* {
      if (from.identifier == name) return &from;
      for (const auto& child : from.children) {
        if (YControl* const found = find(*child)) return found;
      }
      return nullptr;
    };
    auto& key = dynamic_cast<YButton&>(*find(keyboard));
    key.Click({});
    YEventProcessor::ProcessEvents();
  };
  // The keys keep their names whatever case they type. O is a capital at the start and again after
  // the full stop and space, but N after a plain space is small; BackSpace removes the last o.
  for (const char* name : {"O", "K", ".", "Spacebar", "O", "K", "Spacebar", "N", "O", "BackSpace"})
    press(YString::FromCString(name));
  EXPECT_EQ(edit.GetText().ToStdString(), "Ok. Ok n");
}
}  // namespace
