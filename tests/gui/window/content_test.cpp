/*
 * Checks how content made of text, an image or a parsed object measures, draws, loads and copies
 * itself. The measuring and drawing tests fill a YContentData by hand and compare its sizes, or
 * the notes the drawer takes, with sums over the small sizes set in the fixture. Notes list the
 * text before the image, with rectangles that include their last pixel. Markup is a parsed object
 * with plain arithmetic for its sizes, which the loading and sharing tests use.
 */
#include "gui/window/content.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "gui/window/noting_drawer.h"
#include "gui/window/test_windows.h"
#include "io/xml/xml_item.h"
#include "support/pixel_font.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

class ContentTest : public testing::Test {
 protected:
  // With these sizes the borders add 2 to each direction, an image beside text adds 10 + 3 to the
  // width, and one above it adds 6 + 2 to the height.
  ContentTest() : drawer(style) {
    style.icon.CreateSystemBitmap({10, 6}, false);
    style.sizes[YStdSize::ContentSpaceX] = 3;
    style.sizes[YStdSize::ContentSpaceY] = 2;
    style.sizes[YStdSize::ContentBorderX] = 1;
    style.sizes[YStdSize::ContentBorderY] = 1;
  }

  // Returns the notes of this one drawing, and checks that DrawContent puts back the clip it
  // found.
  std::string Draw(const YContentData& content, const YRect& rect) {
    drawer.drawn.clear();
    content.DrawContent(drawer, rect);
    EXPECT_EQ(drawer.clip, (YRect{0, 0, 999, 999}));
    return drawer.drawn;
  }

  // Must be declared before `drawer`, whose constructor takes it, because members are built in the
  // order of their declaration.
  PlainStyle style;
  NotingDrawer drawer;
};

// The text is 18 wide in one line and 8 in two, and a line is 8 high.
TEST_F(ContentTest, MeasuresTextBesideImage) {
  YContentData text;
  text.SetText("ab cd");
  YContentData icon;
  icon.image = YStdIcon::Ok;
  YContentData beside = text;
  beside.image = YStdIcon::Ok;
  YContentData above = beside;
  above.imagePosition = YImagePosition::Above;
  YContentData line = text;
  line.textLayout |= YTextSingleLine;
  YContentData empty;
  YContentData emptyText;
  emptyText.SetText({});

  struct Case {
    const char* name;
    const YContentData& content;
    YPoint whole;
    // Narrowest width and least height, found separately, so they need not go together: the text
    // gives 10 by 10, but at width 10 it takes two lines and is 18 high.
    YPoint natural;
    int32_t heightForNaturalWidth;
    int32_t widthForTwoLines;
  };
  // Beside the text, the image makes 10 + 3 + 18 + 2 = 33. Above it, width 12 leaves 10 for the
  // text, so two lines give 16 + 2 + 6 + 2 = 26, while a height of 18 leaves 8 for one line and
  // asks for the full 20. With nothing to show, the whole width is 0 without borders, yet the
  // height keeps them, and a text that is set but empty still counts one line there.
  const Case cases[] = {
      {"text", text, {20, 10}, {10, 10}, 18, 10},      {"icon", icon, {12, 8}, {12, 8}, 8, 12},
      {"beside", beside, {33, 10}, {23, 10}, 18, 23},  {"above", above, {20, 18}, {12, 18}, 26, 20},
      {"line", line, {20, 10}, {20, 10}, 10, 20},      {"empty", empty, {0, 2}, {2, 2}, 2, 2},
      {"empty text", emptyText, {0, 10}, {2, 2}, 2, 2}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(c.content.Measure(drawer), c.whole);
    EXPECT_EQ(c.content.GetNaturalWidth(drawer), c.natural.x);
    EXPECT_EQ(c.content.GetNaturalHeight(drawer), c.natural.y);
    int32_t used = 0;
    EXPECT_EQ(c.content.GetHeightForWidth(drawer, c.natural.x, &used), c.heightForNaturalWidth);
    EXPECT_EQ(used, c.natural.x);
    EXPECT_EQ(c.content.MeasureWidthForHeight(drawer, 18), c.widthForTwoLines);
  }
  EXPECT_TRUE(text.IsWidthDependent());
  EXPECT_FALSE(line.IsWidthDependent());
}

TEST_F(ContentTest, FindsTheNarrowestWidthForAHeight) {
  YContentData content;
  content.SetText("aa bb cc dd ee ff gg hh");  // 8 for each word, 2 between them
  // Eight words and seven gaps make 64 + 14 = 78. Two lines need room for four words, 32 + 6, and
  // three lines for three words, 24 + 4.
  EXPECT_EQ(content.MeasureWidthForHeight(drawer, 8 + 2), 78 + 2);
  EXPECT_EQ(content.MeasureWidthForHeight(drawer, 16 + 2), 38 + 2);
  EXPECT_EQ(content.MeasureWidthForHeight(drawer, 24 + 2), 28 + 2);
  EXPECT_EQ(content.MeasureWidthForHeight(drawer, 7), 78 + 2);  // no width is enough
}

TEST_F(ContentTest, DrawsTheImageAtItsEnd) {
  YContentData content;
  content.SetText("ab");
  content.image = YStdIcon::Ok;
  const YRect rect = {0, 0, 41, 21};
  const auto at = [&](YImagePosition position) {
    content.imagePosition = position;
    return Draw(content, rect);
  };
  // Inside the borders lie 1 to 40 and 1 to 20. The image takes 1 to 10, a space of 3 follows, and
  // the text starts at 14. Across, the image is centred: (20 - 6) / 2 = 7 puts its top at 8.
  EXPECT_EQ(at(YImagePosition::Left), "ab 14 1 40 20\nimage 1 8 10 13\n");
  // The clip is the whole rectangle, borders included.
  EXPECT_EQ(drawer.clipped, rect);
  EXPECT_EQ(at(YImagePosition::Right), "ab 1 1 27 20\nimage 31 8 40 13\n");
  EXPECT_EQ(at(YImagePosition::Above), "ab 1 9 40 20\nimage 16 1 25 6\n");
  EXPECT_EQ(at(YImagePosition::Below), "ab 1 1 40 12\nimage 16 15 25 20\n");
}

TEST_F(ContentTest, AlignsWhatItShows) {
  YContentData content;
  content.SetText("ab");
  const auto at = [&](int alignment) {
    content.alignment = static_cast<uint8_t>(alignment);
    return Draw(content, {0, 0, 99, 99});
  };
  // Left and top pass on the whole inner rectangle. The other alignments narrow it to the text's 8
  // by 8, so centred it starts at 1 + (98 - 8) / 2 = 46.
  EXPECT_EQ(at(YAlignLeft | YAlignTop), "ab 1 1 98 98\n");
  EXPECT_EQ(at(YAlignCenter), "ab 46 46 53 53\n");
  EXPECT_EQ(at(YAlignRight | YAlignBottom), "ab 91 91 98 98\n");
  // What is too large starts where the rectangle does.
  content.alignment = YAlignCenter;
  // Centred without a limit, 8 in a room of 4 would start at -1.
  EXPECT_EQ(Draw(content, {0, 0, 5, 5}), "ab 1 1 4 4\n");
}

TEST_F(ContentTest, FadesWithItsState) {
  // Fades the image of enabled content, while the text follows its own `textAlpha`.
  style.sizes[YStdSize::AlphaEnabled] = 100;
  YContentData content;
  content.SetText("ab");
  content.textAlpha = 128;
  content.image = YStdIcon::Ok;
  EXPECT_EQ(Draw(content, {0, 0, 41, 21}), "ab 14 1 40 20 alpha 128\nimage 1 8 10 13 alpha 100\n");
}

/// As long as `markup`, and half as wide as it should be.
struct Markup : YContentObject {
  Markup(YString newText, bool single) : text(std::move(newText)), singleLine(single) {}
  static std::unique_ptr<YContentObject> Parse(const YString& text, bool singleLine) {
    return std::make_unique<Markup>(text, singleLine);
  }
  std::unique_ptr<YContentObject> Clone() const override { return Parse(text, singleLine); }
  bool IsWidthDependent() const override { return !singleLine; }
  int32_t GetNaturalWidth(YDrawer&, YStdFont) override { return text.Length(); }
  int32_t GetNaturalHeight(YDrawer&, YStdFont) override { return 5; }
  int32_t GetWidthForHeight(YDrawer&, int32_t height, YStdFont) override { return 100 / height; }
  // Integer division makes this 1 for a width of 98 and 0 above 100. Neither this nor
  // GetWidthForHeight may be asked with 0.
  int32_t GetHeightForWidth(YDrawer&, int32_t width, int32_t& used, YStdFont) override {
    used = width / 2;
    return 100 / width;
  }
  void Draw(YDrawer& drawer, const YRect& rect, YStdFont, YColor color) override {
    static_cast<NotingDrawer&>(drawer).Note(text, rect, color.alpha);
  }
  YString text;
  bool singleLine;
};

TEST_F(ContentTest, LoadsWhatAnElementSays) {
  TestWindows windows;
  // Load gets its parser for rich text from the services, so this has to be set before an element
  // with `stml` is loaded.
  windows.services->makeRichText = &Markup::Parse;
  YXMLItem item("static");
  const auto load = [&](std::initializer_list<std::pair<const char*, const char*>> attributes) {
    // The item is shared by all calls, so attributes of an earlier one would otherwise still
    // count.
    item.ClearAttributes();
    for (const auto& [name, value] : attributes) {
      item.SetAttribute(YString::FromCString(name), YString::FromCString(value));
    }
    YContentData content;
    content.Load(item);
    return content;
  };

  // With both an icon and a bitmap given, the icon is what remains. An empty alignment means
  // centred, and a number may carry its unit.
  YContentData content = load({{"text", "ab"},
                               {"icon", "OK"},
                               {"bitmap", "notice"},
                               {"font", "bold"},
                               {"alignment", ""},
                               {"bordery", "-3px"},
                               {"spacebetweentextandbitmap", "7"}});
  EXPECT_EQ(content.GetText(), YString("ab"));
  EXPECT_EQ(std::get<YStdIcon>(content.image), YStdIcon::Ok);
  EXPECT_EQ(content.font, YStdFont::Bold);
  EXPECT_EQ(content.alignment, YAlignCenter);
  EXPECT_FALSE(content.borderX);  // stays the style's
  EXPECT_EQ(content.borderY, -3);
  EXPECT_EQ(content.spaceBetweenTextAndImage, 7);

  EXPECT_EQ(MessageOf([&] {
              load({{"alignment", "middle"}});
            }),
            YString("Invalid YAlignment identifier to parse (middle)."));

  // Rich text takes the place of plain text, so "ab" is gone although it was given too.
  content = load({{"text", "ab"}, {"stml", "rich"}, {"alignment", "right,bottom"}});
  EXPECT_FALSE(content.HasText());
  // The least height is 5, for which Markup wants 100 / 5 = 20, and the borders make that 22 by 7.
  // The natural width is the length of "rich", 4, plus 2.
  EXPECT_EQ(content.Measure(drawer), (YPoint{22, 7}));
  EXPECT_EQ(content.GetNaturalWidth(drawer), 6);
  // 98 wide, it uses 49 and is 1 high; and for that height it wants 100.
  EXPECT_EQ(Draw(content, {0, 0, 99, 99}), "rich 1 98 98 98 alpha 0\n");
}

TEST(ContentRef, CopiesWhatIsSharedBeforeItChanges) {
  const YContentDataRef first = YContentDataRef::FromAttachedObject(Markup::Parse("a", false));
  YContentDataRef second = first;
  EXPECT_EQ(first, second);
  // The copy has to reach into the object through Clone. If both references kept the same Markup,
  // `first` would read "b" as well.
  auto& changed = static_cast<Markup&>(*second.MakeUnique().object);
  changed.text = YString("b");
  EXPECT_EQ(static_cast<Markup&>(*first->object).text, YString("a"));
  EXPECT_EQ(&second.MakeUnique(), &*second);  // its own by now
  second.MakeUnique().SetText("text");
  second.MakeUnique().alignment = YAlignCenter;
  second.MakeUnique().Clear();
  // Clear drops what is shown but keeps how it is laid out.
  EXPECT_FALSE(second->HasText() || second->object);
  EXPECT_EQ(second->alignment, YAlignCenter);
}

}  // namespace
