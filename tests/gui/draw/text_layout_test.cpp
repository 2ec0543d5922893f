/*
 * Pins down how text is measured, broken into lines, aligned and fitted into a width. The fixture
 * loads a small font from memory in which a letter advances by 4 pixels, a space by 2 and a line
 * by 8, so the expected numbers can be added up by hand. The drawing tests compare pen positions
 * as text, while the others ask for sizes and fitting lengths directly.
 */
#include "gui/draw/text_layout.h"

#include <gtest/gtest.h>

#include "support/pixel_font.h"
#include "support/printers.h"

namespace {
class TextLayoutTest : public testing::Test {
 protected:
  TextLayoutTest() {
    font_.LoadFromMemory(MakePixelFont());
    font_.SetSize(8);
  }

  /// Where the pens of all letters stood, as "x,y" one after another.
  std::string Draw(const YString& text, const YRect& rect, int layout = 0) {
    std::string places;
    const YTextLayout lines(text, font_, rect, static_cast<uint8_t>(layout));
    lines.DrawGlyphs([&](const YAlphaMask&, YPoint place) {
      // Takes off the offset of an 'a' for whatever letter was drawn, which leaves the pen
      // position. Spaces report no place.
      const YPoint pen = place - font_.GetGlyph(U'a').place;
      if (!places.empty()) places += " ";
      places += std::to_string(pen.x) + "," + std::to_string(pen.y);
    });
    return places;
  }

  YFont font_;
};

TEST_F(TextLayoutTest, CountsLines) {
  // A break at the very end opens no further line: "a\n" is 8 high and "a\n\n" 16. The characters
  // \x01 and \r take no width.
  const struct {
    YString text;
    YPoint size;
  } cases[] = {
      {"", {0, 0}},       {"\n", {0, 8}},      {"a\n", {4, 8}},      {"a\na", {4, 16}},
      {"a\n\n", {4, 16}}, {"ab cd ", {20, 8}}, {"a\x01\rb", {8, 8}},
  };
  for (const auto& sample : cases) EXPECT_EQ(YMeasureText(font_, sample.text), sample.size);
  EXPECT_EQ(YMeasureText(font_, "ab cd", 10), (YPoint{8, 16}));
  EXPECT_EQ(YMeasureText(font_, "abcd", 10), (YPoint{8, 16}));
  EXPECT_EQ(YMeasureText(font_, "abcd", 3), (YPoint{0, 0}));
  // A single line ignores the width of 3 and ends at the break.
  EXPECT_EQ(YMeasureText(font_, "ab\ncd", 3, YTextSingleLine), (YPoint{8, 8}));
}

TEST_F(TextLayoutTest, BreaksBehindWordsOrInsideLongOnes) {
  const YRect rect = YRect::At({100, 50}, {10, 40});
  EXPECT_EQ(Draw("ab cd", rect), "100,50 104,50 100,58 104,58");
  // "a b" would fill the 10 pixels exactly, but "bcd" moves down as a word and is then cut behind
  // "bc".
  EXPECT_EQ(Draw("a bcd", rect), "100,50 100,58 104,58 100,66");
  // Two of the three spaces go with the first line; the third opens the next one and shifts c by
  // 2.
  EXPECT_EQ(Draw("ab   c", rect), "100,50 104,50 102,58");
  EXPECT_EQ(Draw("ab\n\nc", rect), "100,50 104,50 100,66");
  EXPECT_EQ(Draw("ab cd", rect, YTextSingleLine), "100,50 104,50 110,50 114,50");
  EXPECT_EQ(Draw("ab\ncd", rect, YTextSingleLine), "100,50 104,50");
}

TEST_F(TextLayoutTest, AlignsLines) {
  const YRect rect = YRect::OfSize({11, 20});
  // 11 - 8 leaves 3 pixels, and their half is rounded from 1.5 to 2.
  EXPECT_EQ(Draw("ab", rect, YTextCenter), "2,0 6,0");
  EXPECT_EQ(Draw("ab", rect, YTextRight), "3,0 7,0");
  EXPECT_EQ(Draw("ab", rect, YTextBottom), "0,12 4,12");
  // Centering wins over the bottom: (20 - 8) / 2 = 6.
  EXPECT_EQ(Draw("ab", rect, YTextVerticalCenter | YTextBottom), "0,6 4,6");
  // What is too large sticks out on both sides, but never above.
  EXPECT_EQ(Draw("abc", YRect::OfSize({9, 5}), YTextSingleLine | YTextCenter | YTextVerticalCenter),
            "-1,0 3,0 7,0");
}

TEST_F(TextLayoutTest, JustifiesLinesThatWrap) {
  // "ab c" takes 14 of 21 pixels: each of its characters gets 1 more, and the space 3 more still.
  EXPECT_EQ(Draw("ab c defg", YRect::OfSize({21, 40}), YTextJustified),
            "0,0 5,0 16,0 0,8 4,8 8,8 12,8");
  // A line ended by a break keeps its natural width.
  EXPECT_EQ(Draw("ab c\ndefg", YRect::OfSize({21, 40}), YTextJustified),
            "0,0 4,0 10,0 0,8 4,8 8,8 12,8");
}

TEST_F(TextLayoutTest, LeavesOutLinesBelowTheRectangle) {
  EXPECT_EQ(Draw("a\nb\nc", YRect::OfSize({9, 9})), "0,0 0,8");
  // The second line would start at 8, just outside the height.
  EXPECT_EQ(Draw("a\nb\nc", YRect::OfSize({9, 8})), "0,0");
  // The first line is drawn whatever the height.
  EXPECT_EQ(Draw("a\nb\nc", YRect::OfSize({9, -5})), "0,0");
}

TEST_F(TextLayoutTest, FitsTextsIntoWidths) {
  const auto words = [&](const YString& text, int32_t width) {
    const auto fit = font_.FitWords(text, width);
    return YPoint{fit.length, fit.width};
  };
  const auto characters = [&](const YString& text, int32_t width) {
    const auto fit = font_.FitCharacters(text, width);
    return YPoint{fit.length, fit.width};
  };
  // The space behind a word counts in the length but not in the width.
  EXPECT_EQ(words("ab cd", 12), (YPoint{3, 8}));
  EXPECT_EQ(words("ab cd", 18), (YPoint{5, 18}));
  EXPECT_EQ(words("abcd", 9), (YPoint{2, 8}));
  EXPECT_EQ(words("ab\ncd", 100), (YPoint{3, 8}));
  // Here the space counts in both, giving 8 + 2 = 10.
  EXPECT_EQ(characters("ab cd", 12), (YPoint{3, 10}));
  EXPECT_EQ(characters("ab\ncd", 100), (YPoint{2, 8}));
}
}  // namespace
