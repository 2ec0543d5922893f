/*
 * Checks how controls work out their minimum size from children, layouts, borders and text that
 * reflows, and what size they take from it. Most of it happens on a panel without a window: a test
 * sets up children, calls ComputeMinimumSize and reads the fields it fills in. Picture supplies
 * content of a known size. The last test opens a real window to see the result arranged.
 */
#include <gtest/gtest.h>

#include "gui/window/content_controls.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/window_fixture.h"
#include "text/exception.h"

namespace {

/// Needs that much room for what it shows.
struct Picture : YControl {
  Picture(YControl* within, YPoint shownSize) : YControl(within), size(shownSize) {}
  YPoint GetContentSize() override { return size; }
  uint8_t GetStretchFlags() const override { return stretch; }
  const YPoint size;
  uint8_t stretch = 0;
};

class ControlSizesTest : public testing::Test {
 protected:
  ControlSizesTest() { panel.layoutRatioX = panel.layoutRatioY = 0; }

  // The result is left in the panel's fields, so it must be computed anew after each change.
  YPoint GetMinimum() {
    panel.ComputeMinimumSize();
    return {panel.minWidth, panel.minHeight};
  }

  // Stands first, so that the test windows exist before the controls and are destroyed after them.
  TestWindows windows;
  PlainStyle& style = *windows.style;
  YControl root{nullptr};
  YControl& panel = root.AddChild<YControl>();
};

TEST_F(ControlSizesTest, AControlIsLargeEnoughForAllThatIsInIt) {
  EXPECT_EQ(GetMinimum(), YPoint());
  panel.minClientWidth = 12;
  EXPECT_EQ(GetMinimum(), (YPoint{12, 0}));

  auto& loose = panel.AddChild<Picture>(YPoint{20, 10});
  loose.x = 5;
  loose.y = 7;
  // Position plus size: 5 + 20 and 7 + 10.
  EXPECT_EQ(GetMinimum(), (YPoint{25, 17}));
  auto& overlay = panel.AddChild<Picture>(YPoint{200, 100});
  overlay.overlayControl = true;
  EXPECT_EQ(GetMinimum(), (YPoint{25, 17}));
  // An overlay gets a minimum of its own but adds nothing to its parent's, and computing it
  // doesn't resize the control.
  EXPECT_EQ(overlay.minWidth, 200);
  EXPECT_EQ(overlay.width, 0);

  // The strip's gap counts only as long as there is something behind it.
  style.sizes[YStdSize::LayoutSpace] = 4;
  panel.AddLayout<YLayoutTop>().AddControl(panel.AddChild<Picture>(YPoint{60, 30}));
  EXPECT_EQ(GetMinimum(), (YPoint{60, 30 + 4 + 17}));
  loose.visible = false;
  EXPECT_EQ(GetMinimum(), (YPoint{60, 30}));

  auto& client = panel.AddChild<Picture>(YPoint{70, 40});
  client.layoutBorderX = 3;
  panel.SetClientControl(&client);
  style.border = {1, 2};
  // The border of 1 and 2 on each side counts for the panel and both pictures. Across: 70 + 2 for
  // the client, 6 for its layout border, 2 for the panel. Down: 30 + 4 for the strip, a gap of 4,
  // 40 + 4 for the client, 4 for the panel.
  EXPECT_EQ(GetMinimum(), (YPoint{70 + 2 + 6 + 2, 30 + 4 + 4 + 40 + 4 + 4}));
}

TEST_F(ControlSizesTest, AControlKeepsItsSizeUnlessItIsTooSmallOrFits) {
  panel.AddChild<Picture>(YPoint{20, 10});
  panel.width = 50;
  panel.height = 5;
  GetMinimum();
  // 50 is more than the needed 20 and stays, while 5 is raised to 10.
  EXPECT_EQ(panel.GetEffectiveSize(), (YPoint{50, 10}));
  panel.fitToMinimum = panel.ratioFromMinimum = true;
  GetMinimum();
  EXPECT_EQ(panel.GetEffectiveSize(), (YPoint{20, 10}));
  // With `ratioFromMinimum` the minimum width becomes the layout ratio too.
  EXPECT_EQ(panel.layoutRatioX, 20);
}

TEST_F(ControlSizesTest, AWindowTakesNoRoomThatItsControlsCannotUse) {
  auto& picture = root.AddChild<Picture>(YPoint{20, 10});
  root.SetClientControl(&picture);
  picture.stretch = YControl::StretchX;
  root.width = root.height = 100;
  root.ComputeMinimumSize();
  // The picture stretches across but not down, so the height shrinks from 100 to its 10.
  EXPECT_EQ(root.GetEffectiveSize(), (YPoint{100, 10}));
}

TEST_F(ControlSizesTest, AWrappingTextTakesTheShapeThatGrowsItsParentLeast) {
  auto& text =
      panel.AddChild<YStaticMultiLine>("text", YString("aa bb cc dd ee ff"));  // 58 in one line
  text.plastic = true;
  panel.SetClientControl(&text);
  // Six lines of one word add 8 + 48 = 56 to an empty panel, and one line adds 58 + 8 = 66.
  EXPECT_EQ(GetMinimum(), (YPoint{8, 48}));  // 56 against 66
  panel.minClientWidth = 40;
  // 40 is there anyway and holds four words, 38 wide, so two lines are enough.
  EXPECT_EQ(GetMinimum(), (YPoint{40, 16}));
  panel.minClientWidth = 0;
  panel.minClientHeight = 24;
  // 24 high has room for three lines of two words, each 8 + 2 + 8 wide.
  EXPECT_EQ(GetMinimum(), (YPoint{18, 24}));

  panel.plasticAdaptSize = true;
  EXPECT_THROW(GetMinimum(), YException);  // it has no content that reflows
  EXPECT_FALSE(panel.plastic);
}

TEST_F(ControlSizesTest, ALongTextGetsTheShapeOfTheScreen) {
  YString words;
  for (int i = 0; i < 400; ++i) words += YString("ab ");
  auto& text = root.AddChild<YStaticMultiLine>("text", words);
  text.plasticAdaptSize = true;
  text.ComputeMinimumSize();
  const double shape = static_cast<double>(text.minWidth) / text.minHeight;
  // Each word takes about 10 by 8, so 400 need some 32000 pixels, or about 207 by 155 at 4 to 3.
  // Width and height move in steps of words and lines, hence the tolerance.
  EXPECT_NEAR(shape, 800.0 / 600.0, 0.25);
  // At the chosen width the whole text must fit into the chosen height.
  EXPECT_LE(text.ComputePlasticSize(YVertical, text.minWidth), text.minHeight);
}

TEST_F(ControlSizesTest, WhatIsCollapsedNeedsRoomForItsCaptionWhenAWindowOpens) {
  style.captionHeight = 20;
  TestWindow window;
  window.autoDetectMinimalSize = true;
  window.captionType = YCaptionType::None;
  auto& column = window.AddLayout<YLayoutVertical>();
  YPanel* panels[2];
  for (YPanel*& each : panels) {
    each = &window.AddChild<YPanel>("", true);
    each->captionType = YCaptionType::Normal;
    each->AddChild<Picture>(YPoint{50, 50});
    column.AddControl(*each);
  }
  panels[0]->collapsed = true;
  window.ShowModeless();
  // The collapsed panel needs 20 for its caption, the open one 20 + 50. The window has no caption
  // that would add to it.
  EXPECT_EQ(window.height, 20 + 70);
  EXPECT_EQ(panels[1]->GetRectInParent(), (YRect{0, 20, 49, 89}));
}

}  // namespace
