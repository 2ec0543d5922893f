/*
 * Tests a tree control through a window that shows four rows, with keys, clicks and the wheel as
 * well as direct calls. The fixture fills the tree with closed items, and the tests compare the
 * selected item and the one in the top row by name. Items may come and go while they are selected,
 * ticked or in view, and the tree has to follow. Further tests write open and selected items to
 * XML and apply them to a tree that was filled anew, also by way of closing one window and opening
 * the next.
 */
#include "gui/controls/tree_control.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

namespace {

using testing::ElementsAre;

/// A tree of four rows at (100, 100), each 20 pixels high, with a root that isn't shown: A holds B
/// and C, C holds D, and E to H follow.
class TreeTest : public testing::Test, public YEventTarget {
 public:
  TreeTest() {
    windows.style->defaultSize = {10, 10};  // of scroll bars
    windows.style->sizes[YStdSize::TreeItemHeight] = 20;
    windows.style->sizes[YStdSize::TreeItemCheckBoxSize] = 14;
    // 80 pixels hold four rows of 20.
    window.InitializeWindow(nullptr, "Title", {200, 80}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
    tree = &window.AddChild<YTreeControl>("tree");
    window.SetClientControl(tree);
    tree->OnSelectionChange.AddHandler<&TreeTest::OnSelection>(*this);
    tree->SetShowRoot(false);
    Fill(*tree);
    window.ShowModeless();
    tree->SetFocus();
    windows.desktop->Run();
  }
  // Closes each new item, so a filled tree starts with the five rows A, E, F, G and H, one more
  // than fit. The returned reference allows nested calls, as for D below C.
  static YTreeControlItem& Add(YTreeControlItem& to, const char* text) {
    YTreeControlItem& item = to.AddItem(
        std::make_unique<YTreeControlItem>(YContentDataRef::FromText(YString::FromUTF8(text))));
    item.SetOpen(false);
    return item;
  }
  static void Fill(YTreeControl& tree) {
    tree.Clear();
    YTreeControlItem& a = Add(*tree.GetRoot(), "A");
    Add(a, "B");
    Add(Add(a, "C"), "D");
    for (const char* text : {"E", "F", "G", "H"}) Add(*tree.GetRoot(), text);
  }
  void OnSelection(const YOnNotifyParams&) { ++selections; }
  void Press(std::initializer_list<YKey> keys) {
    for (const YKey key : keys) {
      windows.desktop->PressKey(key);
      windows.desktop->ReleaseKey(key);
      windows.desktop->Run();
    }
  }
  // Screen coordinates: the window starts at 100, and 110 + 20 * row is the middle of a row, so
  // row 2 is clicked at 150. A small `x` hits the boxes before the text.
  void Click(int row, int x = 150) {
    // Time has to pass, or two clicks in a row could count as a double click.
    windows.desktop->Advance(1000);
    windows.desktop->Click({100 + x, 110 + 20 * row});
    windows.desktop->Run();
  }
  static std::string NameOf(const YTreeControlItem* item) {
    return item ? item->GetText().ToStdString() : "none";
  }
  std::string Selected() const { return NameOf(tree->GetSelectedItem()); }
  std::string Top() const { return NameOf(tree->GetTopItem()); }

  TestWindows windows;
  YControl window{nullptr, "window"};
  YTreeControl* tree;
  int selections = 0;
};

TEST_F(TreeTest, WalksByKeys) {
  EXPECT_EQ(Selected(), "A") << "without an event";
  EXPECT_EQ(selections, 0);
  // Enter opens A, two steps down lead past B to C, Enter opens that, and the last step reaches D.
  // The rows are now A to H, with A to D in view.
  Press({YKeyEnter, YKeyDown, YKeyDown, YKeyEnter, YKeyDown});
  EXPECT_EQ(Selected(), "D");
  EXPECT_EQ(Top(), "A");
  Press({YKeyDown});
  EXPECT_EQ(Selected(), "E");
  EXPECT_EQ(Top(), "B") << "no further than it must";
  Press({YKeyEnd});
  EXPECT_EQ(Selected(), "H");
  EXPECT_EQ(Top(), "E");
  // A page is four rows: from H at index 7 to D at index 3.
  Press({YKeyPageUp});
  EXPECT_EQ(Selected(), "D");
  Press({YKeyHome, YKeyUp});
  EXPECT_EQ(Selected(), "A") << "the root can't be reached";
}

TEST_F(TreeTest, ClosingSelectsTheClosedItemAndFillsThePage) {
  Click(0, 5);  // The box before A.
  EXPECT_TRUE(tree->GetRoot()->GetChildren()[0]->IsOpen());
  // With A open the rows are A, B, C, E, F, G and H, so row 2 is C.
  Click(2);
  EXPECT_EQ(Selected(), "C");
  selections = 0;
  Click(0, 5);
  EXPECT_EQ(Selected(), "A");
  EXPECT_EQ(selections, 1) << "else others still show the old one";

  Press({YKeyEnter, YKeyEnd});
  EXPECT_EQ(Top(), "E");
  // Closing A takes away B and C above the view. E moves from index 3 to 1, and the rows from E to
  // H still fill the page.
  tree->ToggleOpen(*tree->GetFirstItem());
  EXPECT_EQ(Top(), "E") << "keeps its place";
  // Without H just A, E, F and G are left, so the page is full only if it starts at A again.
  tree->GetRoot()->RemoveItem(*tree->GetLastItem());
  tree->Actualise();
  EXPECT_EQ(Top(), "A") << "no empty row while there are others above";
}

TEST_F(TreeTest, FollowsItsItems) {
  YTreeControlItem& root = *tree->GetRoot();
  for (int i = 0; i < 30; ++i) Add(root, "more");
  Add(root, "last");
  windows.desktop->Advance(1000);
  windows.desktop->MoveTo({150, 150});
  // 40 notches are more than the 36 rows, so the view has to stop at the end, where the last item
  // is three rows below the top one.
  windows.desktop->Wheel(-120 * 40);
  windows.desktop->Run();
  EXPECT_EQ(NameOf(tree->GetItemAtIndex(tree->GetItemIndex(tree->GetTopItem()) + 3)), "last");

  while (root.GetChildren().size() > 3) root.RemoveItem(*root.GetChildren().back());
  // A, E and F are left. The top item must be right before the desktop runs, as the old one has
  // been destroyed.
  EXPECT_EQ(Top(), "A") << "also when it is painted at once";
  windows.desktop->Run();
  EXPECT_FALSE(tree->children.front()->enabled) << "nothing to scroll";
}

/// Finds out what it holds when it is opened, as folders on a disk do.
struct LazyItem : YTreeControlItem {
  // Starts closed, so that the first `SetOpen(true)` finds it so and adds the child.
  LazyItem() : YTreeControlItem(YContentDataRef::FromText("lazy")) { flags &= ~YItemExpanded; }
  // True even without children, as there is no other sign that the item can be opened.
  bool HasItems() const override { return true; }
  // The child is added only on the way from closed to open, so opening twice doesn't add a second
  // one. Closing destroys the children, and with them any deeper levels; opening again makes new
  // ones.
  void SetOpen(bool open) override {
    if (open && !IsOpen()) AddItem(std::make_unique<LazyItem>());
    YTreeControlItem::SetOpen(open);
    if (!open) ClearChildren();
  }
};

TEST_F(TreeTest, OpensItemsThatFillThemselves) {
  auto root = std::make_unique<LazyItem>();
  root->SetOpen(true);
  tree->SetRoot(std::move(root));
  Click(0, 5);
  // The box of the second row is further right, as it is one level deeper. Opening it brings the
  // third row, index 2.
  Click(1, 19);
  EXPECT_EQ(tree->GetItemIndex(tree->GetLastItem()), 2);
  tree->SelectItem(tree->GetLastItem());
  // Closing the first item destroys the selected one two levels below. The selection has to pass
  // to the item that was closed, which is now the only row.
  Click(0, 5);
  EXPECT_EQ(tree->GetLastItem(), tree->GetSelectedItem());
  EXPECT_TRUE(tree->GetFirstItem()->GetChildren().empty());
}

TEST_F(TreeTest, ForgetsRemovedItems) {
  YTreeControlItem& a = *tree->GetFirstItem();
  tree->SelectItem(a.GetChildren()[1]->GetChildren()[0].get());
  tree->EnsureVisible(*tree->GetSelectedItem());
  tree->itemChecks = true;
  tree->ToggleCheck(*tree->GetSelectedItem());
  // C goes and takes D along, which is selected and ticked. The selection moves to A, where C was;
  // running the desktop afterwards paints a tree that must not refer to D any more.
  a.RemoveItem(*a.GetChildren()[1]);
  EXPECT_EQ(Selected(), "A");
  windows.desktop->Run();
  tree->Clear();
  EXPECT_EQ(Selected(), "none");
  windows.desktop->Run();
}

TEST_F(TreeTest, TicksEnabledItemsAlone) {
  tree->itemChecks = true;
  // A is closed, so index 1 is E.
  tree->GetItemAtIndex(1)->flags &= ~YItemEnabled;
  Click(0, 20);
  Click(1, 20);
  EXPECT_EQ(tree->GetItemAtIndex(0)->GetCheckState(), 1);
  EXPECT_EQ(tree->GetItemAtIndex(1)->GetCheckState(), 0);
  EXPECT_EQ(Selected(), "A");
}

TEST_F(TreeTest, KeepsItsState) {
  YTreeControlItem& a = *tree->GetFirstItem();
  a.SetOpen(true);
  Add(*tree->GetRoot(), "resume").SetOpen(true);
  tree->SelectItem(a.GetChildren()[1].get());
  YXMLItem state("tree");
  EXPECT_TRUE(tree->SaveState(state));
  std::vector<std::string> path;
  // The path starts below the root and names one item for each level, here A and then C.
  for (const YXMLItem& step : state.GetRequiredSubItem("selected").SubItems())
    path.push_back(step.GetRequiredAttribute("id").ToStdString());
  EXPECT_THAT(path, ElementsAre("A", "C"));

  // Destroys the old items, `a` among them, so the state has to find the new ones by their texts.
  Fill(*tree);
  // Stands before the plain "resume" and differs in its accents alone. A search that took the
  // first similar text would open this one.
  Add(*tree->GetRoot(), "r\303\251sum\303\251");
  YTreeControlItem& plain = Add(*tree->GetRoot(), "resume");
  tree->RestoreState(state);
  EXPECT_EQ(Selected(), "C");
  EXPECT_TRUE(tree->GetFirstItem()->IsOpen());
  EXPECT_TRUE(plain.IsOpen()) << "the same text comes before a similar one";
}

TEST_F(TreeTest, LeavesItemsAsTheyAreThatTheStateDoesntKnow) {
  const auto open = [&] {
    std::string names;
    for (const auto& item : tree->GetRoot()->GetChildren()) {
      // Asks for children as well, since an item without any can be marked as open, too.
      if (item->IsOpen() && item->HasItems()) names += NameOf(item.get());
    }
    return names;
  };
  const auto fill = [&](std::initializer_list<const char*> folders) {
    tree->Clear();
    for (const char* const folder : folders) {
      YTreeControlItem& item = Add(*tree->GetRoot(), folder);
      Add(item, "in it");
      item.SetOpen(true);
    }
  };
  fill({"A", "B"});
  tree->GetFirstItem()->SetOpen(false);
  YXMLItem state("tree");
  tree->SaveState(state);
  // All three are open now. The state closes A, leaves B open and has no word on "new", which
  // stays as it was.
  fill({"A", "B", "new"});
  tree->RestoreState(state);
  EXPECT_EQ(open(), "Bnew");

  YXMLItem older("tree");  // tells of open items alone
  older.SetAttributeInt("open", 1);
  // In this form an item that isn't listed counts as closed. The state lists none, so B and "new"
  // close.
  tree->RestoreState(older);
  EXPECT_EQ(open(), "");
}

TEST_F(TreeTest, KeepsOpenItemsAlsoWithTheRootSelected) {
  tree->SetShowRoot(true);
  // Paths start below the root, so the root as the selected item has no step to write. Saving must
  // succeed nevertheless.
  tree->SelectItem(tree->GetRoot());
  YXMLItem state("tree");
  EXPECT_TRUE(tree->SaveState(state));
}

TEST_F(TreeTest, IsAsItWasInTheNextWindow) {
  // Makes a window with the same identifiers each time, by which the second finds what the first
  // left. The items are there before it is shown, so that the state has something to apply to.
  // Only the first round opens A and selects B; the second just reports what it finds.
  const auto select = [this](bool first) {
    YControl next(nullptr, "KeepsTree");
    next.InitializeWindow(nullptr, "Title", {200, 80});
    auto& folders = next.AddChild<YTreeControl>("folders");
    next.SetClientControl(&folders);
    Fill(folders);
    next.ShowModeless();
    windows.desktop->Run();
    YTreeControlItem& a = *folders.GetRoot()->GetChildren()[0];
    if (first) {
      folders.ToggleOpen(a);
      folders.SelectItem(a.GetChildren()[0].get());
    }
    next.CloseWindow();
    return NameOf(folders.GetSelectedItem()) + (a.IsOpen() ? ", open" : ", closed");
  };
  EXPECT_EQ(select(true), "B, open");
  EXPECT_EQ(select(false), "B, open");
}
}  // namespace
