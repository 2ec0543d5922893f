/*
 * Checks the lowercase text that stands for icons, sizes, control types and cursors, read in one
 * case and written in the others.
 */
#include "gui/draw/style_items.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

TEST(StyleItems, KeepTheirIdentifiers) {
  EXPECT_EQ(YParseIdentifier<YStdIcon>("phone"), YStdIcon::Phone);
  EXPECT_EQ(YGetIdentifier(YStdSize::WindowBorderSizeY), "windowbordersizey");
  EXPECT_EQ(YGetIdentifier(YControlType::MenuBar), "menubar");
  EXPECT_EQ(YGetIdentifier(YStdCursor::Hollow), "hollow");
}

}  // namespace
