/*
 * Checks how marked-up text is parsed, wrapped, aligned and laid out in tables. Draw lets a text
 * paint itself on a GlyphDrawer, which turns the calls into a string, and Measure asks for the
 * size without painting. The tests compare both with numbers worked out from the widths of letters
 * and blanks. Broken markup either throws when the text is made or is drawn with the stray tags
 * passed over.
 */
#include "gui/markup/stml.h"

#include <gtest/gtest.h>

#include <sstream>

#include "gui/window/noting_drawer.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

/// Writes down where letters, pictures and rectangles stand. Letters take 4 pixels and blanks 2; a
/// line is 8 high. Fonts other than the normal one put as many pixels between their letters as
/// their number says.
class GlyphDrawer : public NotingDrawer {
 public:
  explicit GlyphDrawer(PlainStyle& drawnStyle) : NotingDrawer(drawnStyle) {
    for (int32_t i = 0; i < 8; ++i) {
      fonts[i].LoadFromMemory(MakePixelFont());
      fonts[i].SetSize(8);
      fonts[i].SetCharacterSpacing(i);
    }
  }
  int32_t ScaleX(int32_t x) override { return x; }
  int32_t ScaleY(int32_t y) override { return y; }
  YFont& GetStdFont(YStdFont font) override { return fonts[static_cast<int32_t>(font)]; }
  // Letters on one line are separated by a blank, lines by a bar: two letters above one give "0 4
  // | 0". An r marks letters whose colour has some red.
  void AlphaMask(const YRect& rect, const YAlphaMask&, YPoint, YColor color, YColorOp) override {
    if (rect.top != line) drawn += drawn.empty() ? "" : " | ";
    if (rect.top == line) drawn += ' ';
    line = rect.top;
    drawn += std::to_string(rect.left);
    if (color.red != 0) drawn += 'r';
  }
  void StretchBlt(const YRect& rect, const YBitmap&, const YRect&, uint8_t, YColorOp) override {
    Note("image", rect, 255);
  }

  YFont fonts[8];
  int32_t line = -1;
};

class MarkupTest : public testing::Test {
 protected:
  MarkupTest() { style.colors[YStdColor::Red] = YColor::FromRGB(0xFF0000); }

  /// The left edges of all letters, line by line.
  std::string Draw(const YString& markup, int32_t width, int32_t height = 1000) {
    drawer.drawn.clear();
    // No letter stands at -1. With the line of the last text left here, a first letter at the same
    // height would get a blank in front.
    drawer.line = -1;
    YSTML text(markup);
    text.Draw(drawer, YRect::OfSize({width, height}), kControlFont, {0, 0, 0, 0});
    return drawer.drawn;
  }
  YPoint Measure(const YString& markup, int32_t width) {
    YPoint size;
    size.y = YSTML(markup).GetHeightForWidth(drawer, width, size.x, kControlFont);
    return size;
  }

  PlainStyle style;
  GlyphDrawer drawer{style};
};

// ---- Markup

TEST_F(MarkupTest, ClosingTagsEndTheLatestStyle) {
  // Bold puts a pixel behind each letter, italics two.
  EXPECT_EQ(Draw("<b>a<i>a</b>a</i>a", 100), "0 5 11 16");
  EXPECT_EQ(Draw("</b><B>aa", 100), "0 5");
  EXPECT_EQ(Draw("a<cred>a<alpha value=0></cred>a</alpha>a", 100), "0 4r 8 12");
}

TEST_F(MarkupTest, KeepsBlanksButForThoseThatStartAParagraph) {
  EXPECT_EQ(Draw("<left> \n a  a\n\na", 100), "0 8 | 0");
  EXPECT_EQ(Draw("a&#10;a&lt;&amp;", 100), "0 | 0");
  EXPECT_EQ(Draw("<left><![CDATA[ a  a ]]>", 100), "0 8");
}

TEST_F(MarkupTest, AlignmentStaysBehindItsTag) {
  // The second letter still stands at 10 - 4 = 6 after the closing tag. A single line runs on past
  // the width, to 12.
  EXPECT_EQ(Draw("<right>a</right>a<left singleline=1>a a a", 10), "6 | 6 | 0 6 12");
  EXPECT_EQ(Draw("<center>a</center>", 10), "3");
}

TEST_F(MarkupTest, ExpandsTagSets) {
  const YString sets =
      "<tagset name=name><b><cred></tagset><tagset name=title><name></tagset>"
      "<tagset name=title><i></tagset>";
  EXPECT_EQ(Draw(sets + "<name>aa</name>a", 100), "0r 5r 10");
  // Both definitions of title apply: red from the first by way of name, italics from the second,
  // hence 6 pixels a letter. The closing tag ends them together, and the unknown tag does nothing.
  EXPECT_EQ(Draw(sets + "<title>aa</title>a<other>a", 100), "0r 6r 12 16");
  EXPECT_THROW(YSTML("<tagset name=a><a></tagset><a>"), YException);
}

TEST_F(MarkupTest, SurvivesWhatIsOutOfOrder) {
  EXPECT_THROW(YSTML("<b"), YException);
  EXPECT_THROW(YSTML("<b x=\"1>"), YException);
  EXPECT_EQ(Draw("</tr></li></td><td>a</tr>a", 100), "0 4");
  // What stands in a row but outside its cells is dropped; the letter in the cell starts after a
  // padding of 2.
  EXPECT_EQ(Draw("<tr>x<img icon=ok><li>x</tr><tr><td>a</td>x<hline></tr>a", 100), "2 | 0");
  EXPECT_EQ(Draw("<tr><td><tr></tr>a<li>", 100), "2");
  EXPECT_EQ(Draw("", 100), "");
  EXPECT_EQ(Measure("", 100), YPoint());
}

// ---- Paragraphs

TEST_F(MarkupTest, WrapsAtBlanksAndWithinLongWords) {
  // Two words take 8 + 2 + 8 = 18. The third needs 20, so its last letter goes on to the next
  // line.
  EXPECT_EQ(Draw("<left>aa aa aaaaa a", 18), "0 4 10 14 | 0 4 8 12 | 0 6");
  EXPECT_EQ(Draw("<left>aa", 1), "0 | 0") << "a line takes at least one letter";
  EXPECT_EQ(Measure("<left>aa aa aaaaa a", 18), (YPoint{18, 24}));
  EXPECT_EQ(Measure("<p/>", 18), (YPoint{0, 8})) << "an empty line";
}

// Of the 12 pixels left in the first line, seven go to the characters. The blanks get 1, 2 and 2
// of the other five, so the letters stand 9, 10 and 10 apart.
TEST_F(MarkupTest, JustifiesAllButTheLastLine) {
  // Four letters and three blanks take 22 pixels of 34: each character gets one more, and the
  // blanks share the rest.
  EXPECT_EQ(Draw("a a a a aaaaaaa\na", 34), "0 9 19 29 | 0 4 8 12 16 20 24 | 0");
}

TEST_F(MarkupTest, FindsTheNarrowestWidthForAHeight) {
  YSTML text("<left>aaa aa aa a");
  const auto find = [&](int32_t height) {
    return text.GetWidthForHeight(drawer, height, kControlFont);
  };
  // One line takes 12 + 8 + 8 + 4 and three blanks, 38 in all. Two lines need 22 for "aaa aa",
  // three need 14 for "aa a".
  EXPECT_EQ(find(8), 38);
  EXPECT_EQ(find(16), 22);
  EXPECT_EQ(find(24), 14);
  EXPECT_EQ(find(1), 38) << "nothing fits";
  EXPECT_EQ(text.GetNaturalWidth(drawer, kControlFont), 12);
}

TEST_F(MarkupTest, PicturesStandInTheText) {
  style.icon = YBitmap({6, 12}, true);
  EXPECT_EQ(Draw("a<img icon=right>a", 100), "0image 4 0 9 11\n 10");
  EXPECT_EQ(Measure("a<img icon=right>a", 13), (YPoint{10, 20}));
  YSTML text("<img id=ab><img number=7>");
  const YBitmap own({3, 3}, true);
  // The id has its first letter in the low byte. The clone takes the picture along, while number 7
  // has none and needs no room.
  text.AddImage('a' | 'b' << 8, &own);
  int32_t width = 0;
  EXPECT_EQ(text.Clone()->GetHeightForWidth(drawer, 100, width, kControlFont), 3);
  EXPECT_EQ(width, 3);
}

// ---- Tables

TEST_F(MarkupTest, CellsShareTheWidth) {
  const auto cells = [&](const YString& tags, int32_t width) {
    return Draw("<tr>" + tags + "</tr>", width);
  };
  EXPECT_EQ(cells("<td padding=0>a<td padding=0>a<td padding=0>a", 100), "0 33 66");
  // The middle cell takes 20, and the others share the remaining 80.
  EXPECT_EQ(cells("<td padding=0>a<td width=20% padding=0>a<td padding=0>a", 100), "0 40 60");
  // A width in pixels comes without the padding: the first cell takes 1 + 30 + 1 = 32, and the
  // next letter starts one further.
  EXPECT_EQ(cells("<td width=30 padding=1>a<td padding=1>a", 100), "1 33");
  // Cells of their own size count their padding twice.
  EXPECT_EQ(cells("<td autosize=1>a<td>a", 100), "2 14");
  EXPECT_EQ(Measure("<tr cellspaces=5><td>aa<td>aaa</tr>", 1000), (YPoint{37, 12}));
}

TEST_F(MarkupTest, RowsAreAsHighAsTheyAreTold) {
  style.icon = YBitmap({6, 10}, true);
  EXPECT_EQ(Draw("<tr height=100%><td valign=center fill=112233><img icon=ok></tr>", 100, 30),
            "11>16 0 0 99 14\n16>11 0 15 99 29\nimage 2 10 7 19\n");
  // The padding of 2 keeps the rows 18 and 19 free below the picture.
  EXPECT_EQ(Draw("<tr height=20><td valign=bottom><img icon=ok></tr>", 100), "image 2 8 7 17\n");
  // The given height wins, although the picture alone is 10 high.
  EXPECT_EQ(Measure("<tr height=5><td><img icon=ok></tr>", 100).y, 5);
  EXPECT_EQ(Draw("<hline>", 100), "0 6 6 93 6 alpha 200\n");
}

}  // namespace
