/*
 * Checks labels, wrapping text and headline panels against sizes and drawing notes worked out by
 * hand. The controls hang under a bare root without a window, so each test sets what it needs and
 * calls the layout, measuring or painting step itself. `windows` stands first in the fixture
 * because `style` refers into it.
 */
#include "gui/window/content_controls.h"

#include <gtest/gtest.h>

#include "gui/window/layout.h"
#include "gui/window/noting_drawer.h"
#include "gui/window/test_windows.h"
#include "support/printers.h"

namespace {

class ContentControlsTest : public testing::Test {
 protected:
  TestWindows windows;
  PlainStyle& style = *windows.style;
  YControl root{nullptr};
};

TEST_F(ContentControlsTest, LabelsStandBeforeTheirControlsInOneForm) {
  auto& first = root.AddChild<YControl>("gain");
  auto& second = root.AddChild<YControl>("width");
  for (YControl* control : {&first, &second}) {
    control->width = control->height = 10;
    control->layoutRatioX = control->layoutRatioY = 0;
    YStatic& label = YStatic::CreateLabel(root, YContentDataRef::FromText("abc"), *control);
    label.width = 12;
    label.height = 8;
    EXPECT_EQ(label.identifier, control->identifier + "Label");
    EXPECT_EQ(control->linkedControl, &label);
  }
  // The second label joins the layout that the first one made on `root`, which is what stacks the
  // two rows.
  ASSERT_EQ(root.layouts.size(), 1u);
  root.layouts.front()->Arrange(root, {0, 0, 99, 99});
  EXPECT_EQ((YPoint{first.x, first.y}), (YPoint{12, 0}));
  EXPECT_EQ((YPoint{second.x, second.y}), (YPoint{12, 10}));
  // Rectangles include their last pixel, so 0 to 99 is 100 wide, and the label's 12 leave 88.
  EXPECT_EQ(second.width, 88);
}

TEST_F(ContentControlsTest, AWrappingTextKnowsTheSizesThatGoTogether) {
  auto& text = root.AddChild<YStaticMultiLine>("text", YString("aa bb cc dd"));
  // Four words of 8 and three gaps of 2 make 38.
  EXPECT_EQ(text.GetContentSize(), (YPoint{38, 8}));
  text.plastic = true;
  // A plastic text reports its narrowest width and its least height separately: one word wide, one
  // line high.
  EXPECT_EQ(text.GetContentSize(), (YPoint{8, 8}));
  // 18 holds two words, 8 + 2 + 8, so four words need two lines of 8.
  EXPECT_EQ(text.ComputePlasticSize(YVertical, 18), 16);
  EXPECT_EQ(text.ComputePlasticSize(YHorizontal, 16), 18);
}

TEST_F(ContentControlsTest, AHeadlineHasAContentOfItsOwn) {
  const auto content = YContentDataRef::FromText("ab");
  auto& panel = root.AddChild<YPanelGradientBlack>("headline", content);
  // The panel sets its border on a copy, so others that hold `content` don't see the change.
  EXPECT_NE(panel.GetContent(), content);
  EXPECT_FALSE(content->borderX);

  style.colors[YStdColor::Light] = YColor::FromRGB(0xC00000);
  panel.topLine = {YStdColor::Light, 0.5f};
  panel.rightLine = {YStdColor::Light, 2.0f};
  panel.fullClientRect = panel.innerRect = {0, 0, 99, 29};
  NotingDrawer drawer(style);
  panel.PaintContent(drawer);
  // 0xC0 halved is 60, and doubled it is capped at FF. The right line starts below the top line,
  // the gradient fills what both leave, and the text lies 8 inside `innerRect`.
  EXPECT_EQ(drawer.drawn,
            "60 0 0 99 0\n"
            "FF 99 1 99 29\n"
            "40>0 0 1 98 29\n"
            "ab 8 8 91 21\n");
}

}  // namespace
