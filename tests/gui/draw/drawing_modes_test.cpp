/*
 * Checks that the parsers for colour operations, alignments and bitmap fills take their words in
 * any mix of capitals, and that empty text gives the operation AlphaBlend.
 */
#include "gui/draw/drawing_modes.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

TEST(DrawingModes, AreReadFromTheirNames) {
  EXPECT_EQ(YParseColorOp(""), YColorOp::AlphaBlend);
  EXPECT_EQ(YParseColorOp("alphablend"), YColorOp::AlphaBlend);
  EXPECT_EQ(YParseColorOp("ADDandoverflow"), YColorOp::AddAndOverflow);
  EXPECT_EQ(MessageOf([] { YParseColorOp("Blend"); }),
            "Invalid YColorOp identifier to parse (Blend).");
  EXPECT_EQ(YParseAlignment("LEFT,TOP"), YAlignLeft | YAlignTop);
  EXPECT_EQ(YParseBitmapFill("pattern"), YBitmapFill::Pattern);
}

}  // namespace
