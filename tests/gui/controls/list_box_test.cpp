/*
 * Exercises a list box through mouse, keys and direct calls: selecting, scrolling, ticking,
 * dragging, columns and saved state. Tests set the list's options first and then call Show, which
 * fills it with numbered rows, opens the window and gives the list the focus. Since rows are named
 * by one digit in most tests, Texts can give their order, selection or ticks as a short string.
 * Handlers record the notifications, which arrive when the desktop runs and not at the call that
 * causes them.
 */
#include "gui/controls/list_box.h"

#include <gtest/gtest.h>

#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

namespace {

/// A list at (100, 100) of 200 x 90 pixels. Its rows are 20 high, so that the fifth is cut off.
class ListBoxTest : public testing::Test, public YEventTarget {
 public:
  ListBoxTest() {
    windows.style->defaultSize = {10, 10};  // of scroll bars
    windows.style->sizes[YStdSize::ListBoxItemHeight] = 20;
    windows.style->sizes[YStdSize::ListBoxItemCheckBoxSize] = 14;
    window.InitializeWindow(nullptr, "Title", {200, 90}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
    list = &window.AddChild<YListBox>("list");
    window.SetClientControl(list);
    list->OnSelectionChange.AddHandler<&ListBoxTest::OnSelection>(*this);
    list->OnItemCheck.AddHandler<&ListBoxTest::OnCheck>(*this);
  }
  // Adds to the rows that are already there, so Show(0) merely opens a list that the test has
  // filled itself.
  void Show(int count) {
    for (int i = 0; i < count; ++i)
      list->AddItem(std::make_unique<YStringListBoxItem>(YString::FromInteger(i)));
    window.ShowModeless();
    list->SetFocus();
    windows.desktop->Run();
  }
  void OnSelection(const YOnNotifyParams&) { ++selections; }
  void OnCheck(const YOnItemParams<YListBoxItem*>& parameters) {
    checked += parameters.item->GetText().ToStdString();
  }
  // The row is counted from the top of the visible part, not from the first item. It aims at the
  // middle: row 2 is at y = 150.
  void MoveTo(int row, int x = 100) {
    windows.desktop->MoveTo({100 + x, 110 + 20 * row});
    windows.desktop->Run();
  }
  void Click(int row, int modifier = 0, int x = 100) {
    // Lets time pass so that two clicks in a row are not taken for a double click.
    windows.desktop->Advance(1000);
    MoveTo(row, x);
    if (modifier) windows.desktop->PressKey(modifier);
    windows.desktop->Press();
    windows.desktop->Release();
    if (modifier) windows.desktop->ReleaseKey(modifier);
    windows.desktop->Run();
  }
  void Press(YKey key) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
    windows.desktop->Run();
  }
  /// The texts of all rows, of the selected ones, or of the checked ones.
  std::string Texts(uint8_t flag = 0) const {
    std::string texts;
    for (int32_t i = 0; i < list->GetItemCount(); ++i) {
      // A flag of 0 fits each row, which is how the default gives the whole list. In these tests 1
      // stands for checked and 2 for grayed.
      if ((list->GetItemAt(i).flags & flag) == flag)
        texts += list->GetItemAt(i).GetText().ToStdString();
    }
    return texts;
  }

  static constexpr int kShift = 16;
  static constexpr int kCtrl = 17;
  TestWindows windows;
  YControl window{nullptr, "window"};
  YListBox* list;
  int selections = 0;
  std::string checked;
};

TEST_F(ListBoxTest, SelectsAndScrolls) {
  Show(10);
  Click(2);
  EXPECT_EQ(list->GetCurrentIndex(), 2);
  EXPECT_EQ(selections, 1);
  Press(YKeyDown);
  // Row 4 is the one cut off, so the list scrolls by one to show it whole.
  Press(YKeyDown);
  EXPECT_EQ(list->GetFirstVisibleItem(), 1);
  Press(YKeyEnd);
  // Four rows fit completely, so with ten the last page starts at 6.
  EXPECT_EQ(list->GetFirstVisibleItem(), 6);
  Press(YKeyDown);
  Press(YKeyPageDown);
  EXPECT_EQ(list->GetCurrentIndex(), 9) << "beyond the end nothing happens";
  // The click, two steps down and End; the keys pressed at the end of the list do not count.
  EXPECT_EQ(selections, 4);
  list->Clear();
  EXPECT_EQ(list->GetItemIndexAtPoint({5, 5}), -1);
  // Without rows there is nothing to move to, and the key must be harmless.
  Press(YKeyDown);
}

TEST_F(ListBoxTest, ShowsTheCurrentRowFromTheStart) {
  for (int i = 0; i < 10; ++i) list->AddItem(std::make_unique<YStringListBoxItem>(YString("row")));
  // The choice is made before the window is shown. Row 7 then has to be the last of the four whole
  // rows, so the first is 4.
  list->SelectIndex(7);
  Show(0);
  EXPECT_EQ(list->GetFirstVisibleItem(), 4);
}

TEST_F(ListBoxTest, LeavesOtherRowsAloneWhenOneGoes) {
  list->itemChecks = list->itemsMovable = true;
  Show(10);
  list->SelectIndex(5);
  for (const int row : {0, 7}) list->ToggleItemCheck(row, true);
  // Both ticks are still waiting to be reported. The one of the removed row is dropped, and the
  // current row is still "5" although its index is now 4.
  list->RemoveItem(list->GetItemAt(0));
  EXPECT_EQ(list->GetItemAt(list->GetCurrentIndex()).GetText(), "5");
  windows.desktop->Run();
  EXPECT_EQ(checked, "7");

  MoveTo(1);
  windows.desktop->Press();
  MoveTo(2);
  const std::string moved = Texts();
  // Removing a row in the middle of a drag ends the drag, so the later move and release change
  // nothing. The removed row is the last, hence the first 8 characters remain.
  list->RemoveItem(list->GetItemAt(8));
  MoveTo(0);
  windows.desktop->Release();
  EXPECT_EQ(Texts(), moved.substr(0, 8)) << "the drag is over";
}

TEST_F(ListBoxTest, DragsSelectedRows) {
  list->multiSelect = list->itemsMovable = true;
  Show(5);
  Click(2);
  Click(1, kCtrl);
  EXPECT_EQ(Texts(YItemSelected), "12");
  windows.desktop->Advance(1000);
  MoveTo(1);
  windows.desktop->Press();
  // The pointer ends at y = 190, one pixel below the list. Both selected rows go to the end, in
  // their old order and still selected.
  MoveTo(4);
  windows.desktop->Release();
  windows.desktop->Run();
  EXPECT_EQ(Texts(), "03412");
  EXPECT_EQ(Texts(YItemSelected), "12");
}

TEST_F(ListBoxTest, SelectsRanges) {
  list->multiSelect = true;
  Show(5);
  EXPECT_EQ(Texts(YItemSelected), "0") << "one always is";
  Click(2);
  Click(3, kShift);
  EXPECT_EQ(Texts(YItemSelected), "23");
  // Shift measures from row 2, where the plain click was, and not from row 3, so the range turns
  // round.
  Click(1, kShift);
  EXPECT_EQ(Texts(YItemSelected), "12") << "from the same start";
  Click(1, kCtrl);
  EXPECT_EQ(Texts(YItemSelected), "2");
  Click(1);
  EXPECT_EQ(Texts(YItemSelected), "1") << "although it was the current one";
}

TEST_F(ListBoxTest, TicksSelectedRowsTogether) {
  list->multiSelect = list->itemChecks = true;
  Show(4);
  list->GetItemAt(3).flags &= ~YItemEnabled;
  list->SelectAll(true);
  // x = 10 is on the check box. As the row is selected, its tick goes to the other selected rows
  // as well, except to the disabled one.
  Click(1, 0, 10);
  EXPECT_EQ(Texts(1), "012") << "but not the disabled one";
  EXPECT_EQ(checked, "012");
  list->ToggleItemCheck(0, true);
  // The rows go before the desktop runs, so the waiting notice of row 0 is never delivered.
  list->Clear();
  windows.desktop->Run();
  EXPECT_EQ(checked, "012") << "nobody hears of a row that is gone";
}

TEST_F(ListBoxTest, PicksTheRowThatIsDrawnThere) {
  // With a height of 0 each row is as high as its content, which the borders below make different.
  list->SetItemHeight(0);
  for (const int height : {30, 40, 50, 20}) {
    auto content = YContentDataRef::FromText(YString::FromInteger(height));
    content.MakeUnique().borderY = static_cast<int16_t>(height / 2);
    list->AddItem(std::make_unique<YListBoxItem>(std::move(content)));
  }
  Show(0);
  const YRect second = list->GetItemRect(1);
  const YRect third = list->GetItemRect(2);
  // The bottom of a rectangle is its last pixel, so the next row starts one further down.
  EXPECT_EQ(second.bottom + 1, third.top);
  EXPECT_GT(third.bottom, 89) << "cut off";
  EXPECT_EQ(list->GetItemIndexAtPoint({5, second.bottom}), 1);
  // 89 is the last pixel of the list, where the third row is still drawn in part.
  EXPECT_EQ(list->GetItemIndexAtPoint({5, 89}), 2);
  list->EnsureVisible(3);
  EXPECT_LE(list->GetItemRect(3).bottom, 89);
  EXPECT_GT(list->GetFirstVisibleItem(), 0);
}

TEST_F(ListBoxTest, FillsColumns) {
  list->columnCount = 3;
  Show(17);
  // The scroll bar takes 10 of the 200 pixels, and a third of 190 is 63. Item 4 is in the second
  // column of the second row.
  EXPECT_EQ(list->GetItemRect(4).TopLeft(), (YPoint{63, 20}));
  Press(YKeyRight);
  // Down moves by a whole row of three, from 1 to 4.
  Press(YKeyDown);
  EXPECT_EQ(list->GetCurrentIndex(), 4);
  list->SetFirstVisibleItem(5);
  EXPECT_EQ(list->GetFirstVisibleItem(), 3) << "a row begins there";
  MoveTo(1);
  windows.desktop->Wheel(120);
  windows.desktop->Run();
  EXPECT_EQ(list->GetFirstVisibleItem(), 0) << "one notch, one row";
  // 17 items make 6 rows. Four of them fit, so the list can start at the third row at the latest,
  // which is item 6.
  list->SetFirstVisibleItem(16);
  EXPECT_EQ(list->GetFirstVisibleItem(), 6);
}

TEST_F(ListBoxTest, KeepsItsState) {
  list->multiSelect = list->itemChecks = true;
  Show(5);
  list->SelectIndex(3);
  // Row 0 has been selected since the list was shown, so the stored selection is 0 and 3.
  list->SelectItem(3, true);
  list->SetItemCheck(1, YCheckBoxState::Grayed);
  YXMLItem state("list");
  EXPECT_TRUE(list->SaveState(state));
  list->SelectAll(false);
  list->SelectIndex(0);
  list->SetItemCheck(1, YCheckBoxState::Off);
  // This tick is not in the stored state. Restoring has to remove it as well as set the stored
  // ones.
  list->SetItemCheck(2, YCheckBoxState::On);
  list->RestoreState(state);
  EXPECT_EQ(list->GetCurrentIndex(), 3);
  EXPECT_EQ(Texts(YItemSelected), "03");
  EXPECT_EQ(Texts(2), "1");
  EXPECT_EQ(Texts(1), "");
}
}  // namespace
