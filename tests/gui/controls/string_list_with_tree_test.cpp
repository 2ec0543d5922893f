/*
 * Tests a window that lists named items by group, where the path of an item gives its groups first
 * and its own name last. Items are added with a value, and selecting a value brings up the group
 * that holds it. `Picker` makes the visible list readable, so that a test can compare its rows as
 * one string or find a row to click.
 */
#include "gui/controls/string_list_with_tree.h"

#include <gtest/gtest.h>

#include "gui/controls/list_box.h"
#include "gui/window/test_windows.h"
#include "support/printers.h"

namespace {

// `Rows` puts a space after each text, the last one included, so expected strings end with one.
struct Picker : YStringListBoxWithTreeWindow {
  Picker() : YStringListBoxWithTreeWindow("ParameterSelector", "Select parameter", "Global") {}
  std::string Rows() const {
    std::string rows;
    for (int32_t i = 0; i < GetVisibleList().GetItemCount(); ++i)
      rows += GetVisibleList().GetItemAt(i).GetText().ToStdString() + " ";
    return rows;
  }
  using YStringListBoxWithTree::GetVisibleList;
};

TEST(StringListWithTree, ListsWhatTheSelectedGroupHolds) {
  TestWindows windows;
  Picker picker;
  // A slash in a name doesn't split it: this is a path of one step, which belongs to no group.
  picker.AddItem({"Dry/wet"}, 1);
  picker.ShowModeless();
  windows.desktop->Run();
  EXPECT_EQ(picker.Rows(), "Dry/wet ") << "without a choice of a group";
  EXPECT_EQ(picker.GetSelectedValue(), 1);

  picker.AddItem({"Band 1", "Low", "Gain"}, 2);
  picker.AddItem({"band 1", "Level"}, 3);
  picker.AddItem({"Band 1", "Low", "Q"}, 4);
  picker.Refresh();
  EXPECT_EQ(picker.Rows(), "Dry/wet ");
  // Value 4 is "Q" in "Low" in "Band 1", so its neighbour "Gain" is listed with it. "Level" lies
  // one step higher and is not.
  picker.SetSelectedItem(4);
  EXPECT_EQ(picker.Rows(), "Gain Q ");
  picker.Refresh();
  EXPECT_EQ(picker.GetSelectedValue(), 4);
  picker.SetSelectedItem(3);
  EXPECT_EQ(picker.Rows(), "Level ") << "the same group in other letters";
  EXPECT_EQ(MessageOf([&] { picker.SetSelectedItem(5); }), "Unknown item to set.");
}

TEST(StringListWithTree, PicksByDoubleClick) {
  TestWindows windows;
  windows.style->sizes[YStdSize::ListBoxItemHeight] = 20;
  Picker picker;
  picker.AddItem({"A"}, 1);
  picker.AddItem({"B"}, 2);
  // `RunModal` returns only when the window closes, so the clicks are handed to the desktop
  // beforehand and run inside its loop, when the rows have their places. Two clicks on one spot
  // with no time between them make the double click.
  windows.desktop->Then([&] {
    const YRect row = picker.GetVisibleList().GetItemRect(1);
    const YPoint place = YWindows::GetInstance()->GetWindowSystem().GetRectangle(picker).TopLeft() +
                         picker.GetVisibleList().GetAbsolutePosition() + row.TopLeft();
    windows.desktop->Click({place.x + 5, place.y + 5});
    windows.desktop->Click({place.x + 5, place.y + 5});
  });
  EXPECT_EQ(picker.RunModal(), static_cast<int32_t>(YModalValue::Ok));
  EXPECT_EQ(picker.GetSelectedValue(), 2);
}
}  // namespace
