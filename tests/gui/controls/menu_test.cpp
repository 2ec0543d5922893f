/*
 * Drives menus with simulated mouse and keys and checks where they stand, which row is current and
 * what they hand back. Input goes to the desktop inside `TestWindows` and takes effect when the
 * desktop runs, so the helpers run it after each step. A choice shows in two ways: the closing
 * notification, which the fixture counts in `closed`, and the value that the menu keeps as its
 * result. The later tests use the same fixture for `YValueMenu`, which offers the choices of a
 * value as a plain menu or as a window with columns, and there the counter follows the owner's
 * notifications.
 */
#include "gui/controls/menu.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gui/controls/value_menu.h"
#include "gui/controls/window_menu.h"
#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"
#include "values/list_value.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// An owner at (100, 100), and menus with rows of 20 pixels.
class MenuTest : public testing::Test, public YEventTarget {
 public:
  MenuTest() {
    windows.style->defaultSize = {10, 10};  // of scroll bars
    windows.style->sizes[YStdSize::ListBoxItemHeight] = 20;
    // Counts twice in the height of a menu: three rows of 20 make 3 * 20 + 2 = 62.
    windows.style->border = {1, 1};
    owner.InitializeWindow(nullptr, "Title", {200, 100}, {100, 100});
    // Both must be off before the window is shown, or it might leave the place and size given
    // above. A later test clicks at (110, 110) and relies on hitting the owner there.
    owner.moveToScreenCenter = owner.autoDetectMinimalSize = false;
    owner.ShowModeless();
    windows.desktop->Run();
  }
  // Text and value differ once `firstValue` isn't 0: `Fill(menu, 4, 10)` makes rows reading 0 to 3
  // with the values 10 to 13. Tests can thus tell a row's index from its value.
  static void Fill(YMenu& menu, int count, int64_t firstValue = 0) {
    for (int i = 0; i < count; ++i) {
      menu.AddItem(std::make_unique<YMenuItem>(YContentDataRef::FromText(YString::FromInteger(i)),
                                               firstValue + i));
    }
  }
  // The item takes ownership of the submenu, so the reference is taken before the move. It holds
  // only as long as that item lives; clearing the parent menu ends it.
  static YMenu& AddSubmenu(YMenu& menu, int32_t index, int count, int64_t firstValue) {
    auto submenu = std::make_unique<YMenu>(nullptr, YString("sub"));
    YMenu& made = *submenu;
    Fill(made, count, firstValue);
    menu.GetMenuItem(index).SetOwnedSubmenu(std::move(submenu));
    return made;
  }
  // The menu gets no position of its own: it opens at the pointer, which therefore has to be moved
  // there first. Each call adds the closing handler again, which matters to tests that open the
  // same menu twice.
  void Open(YMenu& menu, YPoint at) {
    menu.OnNotify2.AddHandler<&MenuTest::OnClosed>(*this);
    windows.desktop->MoveTo({at.x, at.y});
    windows.desktop->Run();
    menu.ShowModeless(&owner);
    windows.desktop->Run();
  }
  void OnClosed(const YOnNotifyParams&) { ++closed; }
  void Press(YKey key) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
    windows.desktop->Run();
  }
  /// Moves to the middle of a row.
  void MoveTo(const YMenu& menu, int32_t index) {
    // Row rectangles are relative to the menu's window, while the desktop wants screen
    // coordinates, so the window's corner is added. With rows of 20 pixels, 10 below the top is
    // the middle.
    const YRect window = YWindows::GetInstance()->GetWindowSystem().GetRectangle(menu);
    const YRect row = menu.GetItemRect(index) + window.TopLeft();
    windows.desktop->MoveTo({row.left + 5, row.top + 10});
    windows.desktop->Run();
  }
  void Click() {
    windows.desktop->Press();
    windows.desktop->Release();
    windows.desktop->Run();
  }
  static YRect RectOf(const YControl& window) {
    return YWindows::GetInstance()->GetWindowSystem().GetRectangle(window);
  }

  // Declared before `owner`, so that it is constructed first and destroyed last; windows need it
  // for as long as they exist.
  TestWindows windows;
  YControl owner{nullptr, "owner"};
  int closed = 0;
};

TEST_F(MenuTest, StaysOnTheScreenAndTakesColumns) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 3);
  // The pointer is 5 pixels from the corner of the screen, far too close for a menu 62 pixels
  // high, which has to move up and to the left.
  Open(menu, {795, 595});
  EXPECT_EQ(RectOf(menu).right, 799);
  EXPECT_EQ(RectOf(menu).bottom, 599);
  EXPECT_EQ(RectOf(menu).Height(), 62);

  YMenu longMenu(nullptr, "long");
  Fill(longMenu, 70);
  Open(longMenu, {0, 0});
  // 70 rows at 30 to a column need three columns. They are then shared out evenly, 24 at the most,
  // instead of filling two columns and leaving 10 rows for the last, hence the height below.
  EXPECT_EQ(longMenu.columnCount, 3) << "30 rows fit";
  EXPECT_EQ(RectOf(longMenu).Height(), 24 * 20 + 2);
}

TEST_F(MenuTest, ScrollsWhatNoScreenHolds) {
  YMenu menu(nullptr, "menu");
  // 100 rows are too many for one column, and texts of 100 letters are too wide for more columns
  // side by side, so scrolling is what remains.
  for (int i = 0; i < 100; ++i) {
    menu.AddItem(std::make_unique<YMenuItem>(
        YContentDataRef::FromText(YString::FromUTF8(std::string(100, 'x').c_str())), i));
  }
  // A separator is lower than other rows, so positions can't be had by multiplying an index by 20.
  menu.GetMenuItem(1).isSeparator = true;
  // Selected before the menu opens: opening has to scroll to this row by itself.
  menu.SelectIndex(50);
  Open(menu, {10, 10});
  ASSERT_EQ(menu.columnCount, 1);
  EXPECT_GE(RectOf(menu).top, 0);
  EXPECT_LE(RectOf(menu).bottom, 599);
  // A row scrolled out of view has an empty rectangle; one cut off at the lower edge has a
  // rectangle that ends below the client area. Neither counts as whole.
  const auto isWhole = [&](int32_t index) {
    const YRect row = menu.GetItemRect(index);
    return !row.IsEmpty() && row.bottom <= menu.clientRect.bottom;
  };
  EXPECT_TRUE(isWhole(50));
  Press(YKeyEnd);
  EXPECT_TRUE(isWhole(99));
  const int32_t first = menu.GetFirstVisibleItem();
  MoveTo(menu, first + 3);
  // The wheel scrolls up by two rows while the pointer rests. It stood on row `first + 3`, so now
  // row `first + 1` lies under it and has to become the current one without any mouse move.
  windows.desktop->Wheel(240);
  windows.desktop->Run();
  EXPECT_EQ(menu.GetFirstVisibleItem(), first - 2);
  EXPECT_EQ(menu.GetCurrentIndex(), first + 1) << "the row under the mouse";
  Click();
  EXPECT_EQ(menu.GetResult(), first + 1);
}

TEST_F(MenuTest, HandsBackWhatWasClicked) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 4, 10);
  // The row keeps its place and its value 11, but it can be neither marked nor chosen.
  menu.GetMenuItem(1).flags &= ~YItemEnabled;
  Open(menu, {300, 300});
  MoveTo(menu, 2);
  EXPECT_EQ(menu.GetCurrentIndex(), 2);
  MoveTo(menu, 1);
  EXPECT_EQ(menu.GetCurrentIndex(), 2) << "disabled";
  // The pointer is still on the disabled row. The click must not choose row 2 either, although
  // that is the current one.
  Click();
  EXPECT_EQ(closed, 0);
  MoveTo(menu, 3);
  Click();
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(menu.GetResult(), 13);
  EXPECT_FALSE(menu.IsVisibleOnScreen());
  EXPECT_TRUE(owner.active);
}

TEST_F(MenuTest, OpensThreeLevelsByMouse) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 3);
  // The values tell the levels apart: 0 to 2 in the first menu, 10 to 12 in the second and 20 to
  // 22 in the third. A result of 21 can only come from the third.
  YMenu& second = AddSubmenu(menu, 1, 3, 10);
  YMenu& third = AddSubmenu(second, 2, 3, 20);
  Open(menu, {300, 300});
  MoveTo(menu, 1);
  ASSERT_EQ(menu.GetOpenSubmenu(), &second);
  EXPECT_EQ(RectOf(second).left, RectOf(menu).right + 1);
  // Both menus have a border of one pixel, so the item starts at 1 + 20 below the top of the first
  // menu. The submenu has to start at 20 for its first row to be level with it.
  EXPECT_EQ(RectOf(second).top, RectOf(menu).top + 20) << "its first row beside the item";
  MoveTo(second, 2);
  ASSERT_EQ(second.GetOpenSubmenu(), &third);
  MoveTo(third, 1);
  EXPECT_TRUE(third.active) << "so that it marks the row under the mouse";
  EXPECT_EQ(closed, 0);
  Click();
  EXPECT_EQ(closed, 1);
  // The choice was made two levels down, but the menu that was opened first hands it back.
  EXPECT_EQ(menu.GetResult(), 21);
  EXPECT_FALSE(second.IsVisibleOnScreen() || third.IsVisibleOnScreen());

  windows.desktop->Advance(200);
  Open(menu, {300, 300});
  MoveTo(menu, 1);
  MoveTo(menu, 2);
  EXPECT_EQ(menu.GetOpenSubmenu(), nullptr) << "another item";
  MoveTo(menu, 1);
  MoveTo(second, 2);
  closed = 0;
  // This point is on the owner and outside the menus, so the click closes all three levels. The
  // result of the first round, 21, must not survive it.
  windows.desktop->Click({110, 110});
  windows.desktop->Run();
  // `Open` has added the handler a second time, so one closing may be counted more than once.
  EXPECT_GE(closed, 1);
  EXPECT_EQ(menu.GetResult(), YMenu::kNothingChosen);
  EXPECT_FALSE(menu.IsVisibleOnScreen() || second.IsVisibleOnScreen() || third.IsVisibleOnScreen());
}

TEST_F(MenuTest, ClosesTheSubmenuOfARowThatGoes) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 3);
  const YMenu& second = AddSubmenu(menu, 1, 3, 10);
  Open(menu, {300, 300});
  MoveTo(menu, 1);
  ASSERT_EQ(menu.GetOpenSubmenu(), &second);
  // Destroys the items while the submenu of one is open. `second` is gone after this and must not
  // be used any more.
  menu.Clear();
  windows.desktop->Run();
  EXPECT_EQ(menu.GetOpenSubmenu(), nullptr);
  // The menu itself is still open, and has to work with new items as before.
  Fill(menu, 3);
  Press(YKeyDown);
  Press(YKeyEnter);
  EXPECT_EQ(menu.GetResult(), 1);
}

TEST_F(MenuTest, OpensThreeLevelsByKeys) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 3);
  YMenu& second = AddSubmenu(menu, 1, 3, 10);
  YMenu& third = AddSubmenu(second, 0, 3, 20);
  Open(menu, {300, 300});
  Press(YKeyDown);
  // Right opens the submenu of the current row and passes the keyboard on to it; Left below closes
  // that level alone and hands the keyboard back.
  Press(YKeyRight);
  EXPECT_TRUE(second.active);
  Press(YKeyRight);
  EXPECT_TRUE(third.active);
  Press(YKeyLeft);
  EXPECT_TRUE(second.active);
  EXPECT_FALSE(third.IsVisibleOnScreen());
  Press(YKeyRight);
  Press(YKeyDown);
  Press(YKeyEnter);
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(menu.GetResult(), 21);

  // Shown directly, since `Open` would add the handler again. The count can so be exact: one for
  // the choice above and one for Escape.
  menu.ShowModeless(&owner);
  windows.desktop->Run();
  Press(YKeyRight);
  Press(YKeyEscape);
  EXPECT_EQ(closed, 2) << "all of it";
  EXPECT_FALSE(menu.IsVisibleOnScreen());
}

TEST_F(MenuTest, RunsModally) {
  YMenu menu(nullptr, "menu");
  Fill(menu, 3, 5);
  // Queued without running the desktop, because `RunModal` returns only when the menu has closed.
  // Its own loop takes the keys: Down goes from the first row to the second, whose value is 5 + 1
  // = 6, and Space chooses it.
  windows.desktop->PressKey(YKeyDown);
  windows.desktop->PressKey(YKeySpace);
  EXPECT_EQ(menu.RunModal(&owner), static_cast<int32_t>(YModalValue::Ok));
  EXPECT_EQ(menu.GetResult(), 6);
  windows.desktop->PressKey(YKeyEscape);
  EXPECT_EQ(menu.RunModal(&owner), static_cast<int32_t>(YModalValue::Cancel));
}

TEST_F(MenuTest, GivesSeparatorsLittleRoom) {
  YMenu menu(nullptr, "menu");
  menu.AddItem(YMenuItem::CreateWithIcon("Copy", {}, 1));
  menu.AddItem(YMenuItem::CreateSeparator());
  menu.AddItem(YMenuItem::CreateWithDescription("Paste", "what was copied", YStdIcon::Eye, 2));
  Open(menu, {300, 300});
  EXPECT_LT(menu.GetItemRect(1).Height(), 20);
  EXPECT_EQ(menu.GetItemRect(0).Height(), menu.GetItemRect(2).Height());
  // The rectangles have to add up even with a low row between two others: the last one ends
  // exactly where the client area does.
  EXPECT_EQ(menu.GetItemRect(2).bottom, menu.clientRect.bottom);
  Press(YKeyDown);
  EXPECT_EQ(menu.GetCurrentIndex(), 2) << "keys pass them by";
  MoveTo(menu, 2);
  Click();
  EXPECT_EQ(menu.GetResult(), 2);
}

TEST_F(MenuTest, MakesRoomForPicturesOfTheCaller) {
  // Three times as high as the row height of the style, which is thus a minimum and not a fixed
  // size.
  const YBitmap picture({12, 60});
  YMenu menu(nullptr, "menu");
  menu.AddItem(YMenuItem::CreateWithImage("Drums", picture, 1));
  Open(menu, {300, 300});
  EXPECT_GE(menu.GetItemRect(0).Height(), 60);
}

// ---- The choices of a value

std::vector<YString> Number(std::initializer_list<std::pair<const char*, int>> groups) {
  // `{"Bass", 2}` gives "Bass 1" and "Bass 2"; the groups follow each other in the order given.
  std::vector<YString> texts;
  for (const auto& [name, count] : groups) {
    for (int i = 1; i <= count; ++i)
      texts.push_back(YString::FromCString(name) + " " + YString::FromInteger(i));
  }
  return texts;
}

// The result holds the index at which each column starts. Bass takes 0 to 4, Lead 5 to 14 and Kick
// 17 to 24; Pad and Fx have one text each and share the column that starts at 15. An empty result
// means no columns.
TEST(ValueMenuColumns, GiveEachGroupItsOwn) {
  EXPECT_THAT(YValueMenu::FindColumns(
                  Number({{"Bass", 5}, {"Lead", 10}, {"Pad", 1}, {"Fx", 1}, {"Kick", 8}})),
              ElementsAre(0, 5, 15, 17));
  EXPECT_THAT(YValueMenu::FindColumns(Number({{"Bass", 19}})), IsEmpty()) << "short enough";
  // 20 texts, one more than above, yet five groups of four don't get columns.
  EXPECT_THAT(YValueMenu::FindColumns(Number({{"A", 4}, {"B", 4}, {"C", 4}, {"D", 4}, {"E", 4}})),
              IsEmpty());
  EXPECT_THAT(YValueMenu::FindColumns(Number({{"12", 25}})), IsEmpty());
}

YStringList ListOf(const std::vector<YString>& texts) {
  YStringList list;
  for (const YString& text : texts) list.Append(text);
  return list;
}

TEST_F(MenuTest, SetsAValue) {
  owner.OnNotify.AddHandler<&MenuTest::OnClosed>(*this);
  windows.desktop->MoveTo({300, 300});
  windows.desktop->Run();
  // Starts at index 1, so that the current row can be told from the first one.
  YValueList few(1, ListOf(Number({{"Mode", 3}})));
  YValueMenu plain(owner, few);
  windows.desktop->Run();
  EXPECT_EQ(plain.GetMenu()->GetCurrentIndex(), 1) << "where the value stands";
  Press(YKeyEscape);
  EXPECT_EQ(closed, 0);
  // Escape only hid the menu; it can be shown again and still sets the value.
  plain.GetMenu()->ShowModeless(&owner);
  windows.desktop->Run();
  Press(YKeyDown);
  Press(YKeyEnter);
  EXPECT_EQ(few.Get(), 2);
  EXPECT_EQ(closed, 1);

  YValueList many(0, ListOf(Number({{"Bass", 6}, {"Lead", 16}})));
  YValueMenu grouped(owner, many);
  windows.desktop->Run();
  ASSERT_TRUE(grouped.GetWindow());
  // The children follow the order of the texts: 0 to 5 are Bass, 6 is "Lead 1" and 7 is "Lead 2".
  // The index of the child is thus also the value expected below.
  const YControl& lead2 = *grouped.GetWindow()->children[7];
  const YPoint place = RectOf(*grouped.GetWindow()).TopLeft() + lead2.GetAbsolutePosition();
  windows.desktop->Advance(200);
  windows.desktop->Click({place.x + 2, place.y + 2});
  windows.desktop->Run();
  EXPECT_EQ(many.Get(), 7);
  EXPECT_EQ(closed, 2);
}
}  // namespace
