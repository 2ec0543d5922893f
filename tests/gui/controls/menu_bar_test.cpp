/*
 * Follows a user through a menu bar: pointing, opening, moving between menus by mouse and keys,
 * choosing and closing. The fixture builds two entries with menus of three items and one entry
 * without a menu, and notes each choice that the bar reports. Its helpers find an entry by its
 * index on the bar and run the desktop, so the open menus and the current entry can be read
 * straight afterwards.
 */
#include "gui/controls/menu_bar.h"

#include <gtest/gtest.h>

#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"

namespace {

/// A window at (100, 100) with a bar of 20 pixels: "File" and "Edit" with menus, and "Help".
class MenuBarTest : public testing::Test, public YEventTarget {
 public:
  MenuBarTest() {
    windows.style->sizes[YStdSize::ListBoxItemHeight] = 20;
    windows.style->sizes[YStdSize::MenuBarLeftSize] = 10;
    windows.style->sizes[YStdSize::MenuBarRightSize] = 10;
    window.InitializeWindow(nullptr, "Title", {300, 100}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
    bar = &window.AddChild<YMenuBar>("bar");
    bar->SetSize({300, 20});
    for (const char* name : {"File", "Edit"}) {
      auto menu = std::make_unique<YMenu>(nullptr, YString::FromCString(name));
      for (int64_t i = 0; i < 3; ++i) {
        menu->AddItem(
            std::make_unique<YMenuItem>(YContentDataRef::FromText(YString::FromInteger(i)), i));
      }
      // The entry takes over the menu just below, so this plain pointer is stored first. It stays
      // valid as long as the bar keeps the entry.
      menus.push_back(menu.get());
      bar->AddItem(std::make_unique<YMenuBar::Item>(
          YContentDataRef::FromText(YString::FromCString(name)), std::move(menu)));
    }
    bar->AddItem(std::make_unique<YMenuBar::Item>(YContentDataRef::FromText("Help")));
    bar->OnMenu.AddHandler<&MenuBarTest::OnMenu>(*this);
    window.ShowModeless();
    windows.desktop->Run();
  }
  void OnMenu(const YOnMenuParams& parameters) {
    ++choices;
    // Keeps a copy, as the parameters are only a reference here and tests look at them after the
    // call.
    chosen = parameters;
  }
  void MoveTo(int entry) {
    windows.desktop->MoveTo({100 + bar->GetItemRect(entry).left + 5, 110});
    windows.desktop->Run();
  }
  void Click(int entry) {
    windows.desktop->Advance(1000);
    MoveTo(entry);
    windows.desktop->Press();
    windows.desktop->Release();
    windows.desktop->Run();
  }
  void Press(YKey key) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
    windows.desktop->Run();
  }

  TestWindows windows;
  YControl window{nullptr, "window"};
  YMenuBar* bar;
  std::vector<YMenu*> menus;
  int choices = 0;
  YOnMenuParams chosen;
};

TEST_F(MenuBarTest, LeadsFromMenuToMenu) {
  // Pointing at an entry makes it current but opens nothing. Once a menu is open, pointing at
  // another entry switches to its menu.
  MoveTo(0);
  EXPECT_EQ(bar->GetCurrentItem(), 0);
  EXPECT_FALSE(menus[0]->IsOpen());
  Click(0);
  EXPECT_TRUE(menus[0]->IsOpen());
  MoveTo(1);
  EXPECT_FALSE(menus[0]->IsOpen());
  EXPECT_TRUE(menus[1]->IsOpen());
  Press(YKeyLeft);
  EXPECT_TRUE(menus[0]->IsOpen());
  Press(YKeyRight);
  Press(YKeyDown);
  // Chooses the second item, since a single Down after Right leads there. The choice closes the
  // menu, and no entry is current any more.
  Press(YKeyEnter);
  EXPECT_EQ(choices, 1);
  EXPECT_EQ(chosen.menu, menus[1]);
  EXPECT_EQ(chosen.item, &menus[1]->GetMenuItem(1));
  EXPECT_FALSE(bar->IsOpen());
  EXPECT_EQ(bar->GetCurrentItem(), -1);
  EXPECT_TRUE(window.active);
}

TEST_F(MenuBarTest, ClosesAgain) {
  Click(0);
  // A second click on the same entry closes its menu. The mouse is still over the entry, so it
  // remains current.
  Click(0);
  EXPECT_FALSE(menus[0]->IsOpen());
  EXPECT_EQ(bar->GetCurrentItem(), 0);
  Click(0);
  Press(YKeyEscape);
  EXPECT_FALSE(menus[0]->IsOpen() || bar->IsOpen());
  Click(1);
  // The point is in the window, but below the bar and away from the menu.
  windows.desktop->Click({250, 180});
  windows.desktop->Run();
  EXPECT_FALSE(menus[1]->IsOpen() || bar->IsOpen()) << "a click elsewhere";
  EXPECT_EQ(choices, 0);
}

TEST_F(MenuBarTest, HasEntriesThatAreButtons) {
  auto& help = bar->AddItem(std::make_unique<YMenuBar::Item>(YContentDataRef::FromText("Off")));
  help.enabled = false;
  Click(3);
  EXPECT_EQ(choices, 0);
  // "Help" has no menu, so the click itself is the choice and is reported with a null menu. The
  // disabled entry before it reports nothing.
  Click(2);
  EXPECT_EQ(choices, 1);
  EXPECT_EQ(chosen.menu, nullptr);

  auto menu = std::make_unique<YMenu>(nullptr, YString("menu"));
  auto& entry =
      bar->AddItem(std::make_unique<YMenuBar::Item>(YContentDataRef::FromText("a"), menu.get()));
  // The entry was given a plain pointer and does not own this menu. When the owner deletes it, the
  // entry has to forget it.
  menu = nullptr;
  EXPECT_EQ(entry.GetMenu(), nullptr) << "deleted elsewhere";
}
}  // namespace
