/*
 * Gives layouts small controls of known size and weight, arranges them in a given area and
 * compares the resulting rectangles with sums worked out by hand. Controls are children of `root`,
 * while a layout only places them, so the rectangles can be read back from the root in the order
 * of creation. Arrange returns the area that is left for the next layout, and ComputeExtents adds
 * up what a layout needs without being given an area. Edges are inclusive: {0, 0, 99, 9} is 100
 * wide and 10 high. Gaps and borders are 0 unless a test sets them in the style.
 */
#include "gui/window/layout.h"

#include <gmock/gmock.h>

#include <vector>

#include "gui/window/test_windows.h"
#include "io/xml/xml_item.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;

/// A text that needs a certain area, whatever its shape.
class Paragraph : public YControl {
 public:
  Paragraph(YControl* within, int32_t textArea) : YControl(within), area(textArea) {
    plastic = true;
  }
  // Rounds up, so that the text fits: an area of 1000 at a width of 300 needs 4 rows, since 3 hold
  // only 900. An extent of 0 or less gives 0 and avoids the division.
  int32_t ComputePlasticSize(YAxis, int32_t other) override {
    return other > 0 ? (area + other - 1) / other : 0;
  }
  const int32_t area;
};

class LayoutTest : public testing::Test {
 protected:
  /// A control that keeps its size along each axis on which it has no weight.
  YControl& Add(YLayout& layout, YPoint size, YPoint weight = {0, 0}) {
    // The minimum equals the size, so a test that asks for minimal extents gets the numbers it
    // passed in. Weights are set before the control joins the layout.
    auto& control = root.AddChild<YControl>();
    control.width = control.minWidth = size.x;
    control.height = control.minHeight = size.y;
    control.layoutRatioX = weight.x;
    control.layoutRatioY = weight.y;
    layout.AddControl(control);
    return control;
  }
  // Takes the effective size, as a collapsed control is lower than its `height` says. A size of 0
  // gives a right or bottom edge one less than the left or top one.
  static YRect RectOf(const YControl& control) {
    return YRect::At({control.x, control.y}, control.GetEffectiveSize());
  }
  std::vector<YRect> Rects() const {
    std::vector<YRect> rects;
    for (const auto& child : root.children) rects.push_back(RectOf(*child));
    return rects;
  }

  // Declared before `style` and `root`: the style reference is taken from it, and the root is
  // destroyed while the windows still exist.
  TestWindows windows;
  PlainStyle& style = *windows.style;
  YControl root{nullptr};
};

TEST_F(LayoutTest, ColumnsAndRowsShareTheFreeSpaceByWeight) {
  auto& row = root.AddLayout<YLayoutHorizontal>();
  for (int i = 0; i < 3; ++i) Add(row, {1, 1}, {100, 100});
  // 100 pixels in three equal shares are 33, 33 and 34, so no pixel is lost to rounding. As the
  // row fills the area, nothing is left for a next layout.
  EXPECT_TRUE(row.Arrange(root, {0, 0, 99, 9}).IsEmpty());
  EXPECT_THAT(Rects(), ElementsAre(YRect{0, 0, 32, 9}, YRect{33, 0, 65, 9}, YRect{66, 0, 99, 9}));

  // What keeps its size comes first; gaps, borders and extra space count.
  style.sizes[YStdSize::LayoutSpace] = 4;
  row.space = 1;
  root.children[1]->layoutRatioX = 0;
  root.children[1]->width = 20;
  root.children[1]->layoutBorderX = 3;
  root.children[2]->layoutSpace = 2;
  // Each gap is 4 from the style, 1 from the row and 3 from the border of the middle control, 8 in
  // total. With the fixed 20 and the 2 behind the last control, 100 - 16 - 20 - 2 = 62 remain, 31
  // for each weighted control.
  row.Arrange(root, {0, 0, 99, 9});
  EXPECT_THAT(Rects(), ElementsAre(YRect{0, 0, 30, 9}, YRect{39, 0, 58, 9}, YRect{67, 0, 97, 9}));

  // Nothing can follow, so no gap is asked for below.
  YLayoutExtents extents;
  row.ComputeExtents(root, extents, YLayout::Minimal);
  EXPECT_EQ(extents.used, (YPoint{0, 1}));
}

TEST_F(LayoutTest, WithoutFreeSpaceWhatKeepsItsSizeRunsPastTheArea) {
  auto& column = root.AddLayout<YLayoutVertical>();
  Add(column, {10, 30});
  Add(column, {10, 5}, {0, 100});
  Add(column, {10, 30});
  column.Arrange(root, {0, 0, 9, 39});
  // The fixed controls need 60 of the 40 rows, so the weighted one gets a height of 0 in spite of
  // its minimum of 5: its bottom, 29, is just above its top, 30. The last control ends 20 rows
  // past the area.
  EXPECT_THAT(Rects(), ElementsAre(YRect{0, 0, 9, 29}, YRect{0, 30, 9, 29}, YRect{0, 30, 9, 59}));
}

TEST_F(LayoutTest, ACollapsedControlHasNoWeightInAColumnAndRemembersItsHeight) {
  auto& column = root.AddLayout<YLayoutVertical>();
  YControl& panel = Add(column, {10, 50}, {100, 100});
  YControl& list = Add(column, {10, 10}, {100, 100});
  style.captionHeight = 20;
  panel.captionType = YCaptionType::Normal;
  panel.collapsed = true;
  YLayoutExtents extents;
  column.ComputeExtents(root, extents, YLayout::Minimal);
  // The collapsed panel counts with the height of its caption, 20, instead of its minimum of 50;
  // the list adds its own 10.
  EXPECT_EQ(extents.inner.y, 20 + 10);
  // The flag was written directly, not through SetCollapsed, so the test supplies the collapsed
  // height as well.
  panel.collapsedHeight = 20;
  column.Arrange(root, {0, 0, 99, 99});
  EXPECT_EQ(RectOf(panel), (YRect{0, 0, 99, 19}));
  EXPECT_EQ(RectOf(list), (YRect{0, 20, 99, 99}));
  // The full height outlives the arrangement, although only 20 rows were used, so the panel can be
  // expanded to it again.
  EXPECT_EQ(panel.height, 50);
}

TEST_F(LayoutTest, SidesTakeStripsFromTheAreaAndLeaveTheRest) {
  style.sizes[YStdSize::LayoutSpace] = 4;
  struct Case {
    YLayoutSide::Side side;
    YRect control;
    YRect rest;
  };
  // Each rest leaves out the strip and the gap of 4. On the left, the control takes 0 to 19 and
  // the gap 20 to 23, so the rest begins at 24; on the right, the strip begins at 80 and the rest
  // ends at 75.
  const Case cases[] = {{YLayoutSide::Left, {0, 0, 19, 99}, {24, 0, 99, 99}},
                        {YLayoutSide::Top, {0, 0, 99, 9}, {0, 14, 99, 99}},
                        {YLayoutSide::Right, {80, 0, 99, 99}, {0, 0, 75, 99}},
                        {YLayoutSide::Bottom, {0, 90, 99, 99}, {0, 0, 99, 85}}};
  for (const Case& c : cases) {
    auto& layout = root.AddLayout<YLayoutSide>(c.side);
    // The weight runs along the strip, so the control fills its length and keeps its own thickness
    // of 20 or 10.
    const bool upright = c.side == YLayoutSide::Left || c.side == YLayoutSide::Right;
    YControl& control = Add(layout, {20, 10}, upright ? YPoint{0, 100} : YPoint{100, 0});
    // Larger than the other control: if hidden controls counted, the strip would become 50 thick.
    YControl& hidden = Add(layout, {50, 50});
    hidden.visible = false;
    EXPECT_EQ(layout.Arrange(root, {0, 0, 99, 99}), c.rest);
    EXPECT_EQ(RectOf(control), c.control);
    control.visible = false;
    // With no visible control left, the strip and its gap both vanish.
    EXPECT_EQ(layout.Arrange(root, {0, 0, 99, 99}), (YRect{0, 0, 99, 99}));
  }

  // A strip serves what outer layouts need, and gives back what nobody needs of its gap.
  YLayoutExtents extents;
  // Joins the bottom layout, whose two other controls are hidden by now, so only this one counts.
  YControl& ok = Add(*root.layouts.back(), {40, 36});
  root.layouts.back()->ComputeExtents(root, extents, YLayout::Minimal);
  // The two values of 40 have different sources: here it is the height of 36 plus the gap of 4,
  // while in `inner` it is the width of the control.
  EXPECT_EQ(extents.used, (YPoint{0, 40}));
  EXPECT_EQ(extents.inner, (YPoint{40, 0}));
  EXPECT_EQ(extents.spareAfter, (YPoint{0, 4}));
  EXPECT_EQ(extents.spareBefore, YPoint());
  EXPECT_EQ(ok.layout, root.layouts.back().get());
}

TEST_F(LayoutTest, AControlStandsInItsCellWhereItsPlacementSays) {
  YControl& control = root.AddChild<YControl>();
  control.layoutRatioX = control.layoutRatioY = 0;
  control.layoutBorderX = 5;
  // Takes an int because joining two alignments with | yields one. The size is set anew on each
  // call, so the placements do not depend on each other.
  const auto place = [&](int alignment) {
    control.width = control.height = 10;
    control.layoutPlacement = static_cast<YAlignment>(alignment);
    PlaceInCell(control, {100, 100, 199, 199});
    return YPoint{control.x, control.y};
  };
  EXPECT_EQ(place(YAlignCenter), (YPoint{145, 145}));
  EXPECT_EQ(place(YAlignLeft | YAlignTop), (YPoint{105, 100}));
  // Counted back from the edge at 199: 199 - 5 - 10 = 184 across and 199 - 10 = 189 down. The
  // border of 5 applies only along x.
  EXPECT_EQ(place(YAlignRight | YAlignBottom), (YPoint{184, 189}));
}

TEST_F(LayoutTest, AControlBelongsToOneLayoutAndSurvivesIt) {
  auto& first = root.AddLayout<YLayoutTop>();
  auto& second = root.AddLayout<YLayoutTop>();
  // A negative default leaves the border of the control as it is: x becomes 3, y stays 7.
  second.defaultBorder = {3, -1};
  YControl& control = Add(first, {10, 10});
  control.layoutBorderY = 7;
  second.AddControl(control);
  EXPECT_TRUE(first.GetControls().empty());
  EXPECT_EQ(control.layout, &second);
  EXPECT_EQ(control.layoutBorderX, 3);
  EXPECT_EQ(control.layoutBorderY, 7);
  // Joining the second layout has already taken the control out of the first, and detaching it
  // from a layout that does not hold it is an error.
  EXPECT_THROW(first.DetachControl(control), YException);
  root.DeleteLayouts();
  EXPECT_EQ(control.layout, nullptr);
  EXPECT_FALSE(control.placedByLayout);
}

// ---- Grids

TEST_F(LayoutTest, ColumnsOfAGridNeverGetLessThanTheyNeed) {
  auto& grid = root.AddLayout<YLayoutGrid>(2);
  Add(grid, {1, 10}, {100, 0});
  Add(grid, {1, 10}, {100, 0});
  Add(grid, {10, 10});
  Add(grid, {80, 10});
  // Equal weights would give each column 50 of the 101 pixels. The second needs 80 for the control
  // in its lower row, so it gets 80 and runs past the area to 129, while the first keeps its 50.
  EXPECT_EQ(grid.Arrange(root, {0, 0, 100, 99}), (YRect{0, 20, 100, 99}));
  EXPECT_EQ(RectOf(*root.children[0]), (YRect{0, 0, 49, 9}));
  EXPECT_EQ(RectOf(*root.children[1]), (YRect{50, 0, 129, 9}));
}

TEST_F(LayoutTest, AControlOverSeveralColumnsWidensThem) {
  auto& grid = root.AddLayout<YLayoutGrid>();
  YXMLItem element("grid");
  element.SetAttribute("columns", "2");
  grid.LoadProperties(element);
  YControl& wide = Add(grid, {101, 10});
  YXMLItem span("edit");
  span.SetAttribute("hspan", "2");
  // The span is read after the control has joined the grid. It then covers the whole first row, so
  // the next control begins the second.
  grid.LoadControlProperties(wide, span);
  YControl& left = Add(grid, {30, 10}, {0, 0});
  YControl& right = Add(grid, {40, 10}, {0, 0});
  grid.Arrange(root, {0, 0, 299, 99});
  EXPECT_EQ(RectOf(wide), (YRect{0, 0, 100, 9}));
  EXPECT_EQ(left.x, 0);
  // The lower controls need 30 + 40 = 70 of the 101 pixels. The missing 31 are split into 16 and
  // 15, so the first column is 46 wide and the second 55.
  EXPECT_EQ(right.x, 46);
  EXPECT_EQ(right.y, 10);
}

/// The columns below them are empty and share the width evenly.
TEST_F(LayoutTest, ControlsOverSeveralColumnsFitIntoTheSmallestWidth) {
  auto& grid = root.AddLayout<YLayoutGrid>(5);
  for (const int32_t width : {80, 20}) {
    // The span is set by hand once AddControl has moved the cursor on by one cell. SkipCells steps
    // over the second covered column, so the controls begin in columns 0 and 2.
    Add(grid, {width, 10}, {100, 0}).layoutSpanX = 2;
    grid.SkipCells(1);
  }
  YLayoutExtents extents;
  grid.ComputeExtents(root, extents, YLayout::Minimal);
  // The first control needs 80 over two columns, 40 for each. As the columns share evenly, all
  // four covered ones get 40, although the second control alone would need only 10 for each of its
  // two.
  EXPECT_EQ(extents.inner.x, 160) << "the last column, behind nothing that keeps its size, is none";
  grid.Arrange(root, {0, 0, extents.inner.x - 1, 99});
  EXPECT_THAT(Rects(), ElementsAre(YRect{0, 0, 79, 9}, YRect{80, 0, 159, 9}));
}

TEST_F(LayoutTest, ColumnsOfAPatternAreFixedUnlessAllHaveWeight) {
  auto& grid = root.AddLayout<YLayoutGrid>(4);
  grid.columnSpanCount = 2;
  Add(grid, {20, 10});
  Add(grid, {30, 10}, {100, 0});
  Add(grid, {25, 10});
  Add(grid, {45, 10});
  YLayoutExtents extents;
  grid.ComputeExtents(root, extents, YLayout::Minimal);
  // Columns 1 and 3 have the same place in the pattern of two, and both count 45, though the
  // control in column 1 needs only 30. Columns 0 and 2 keep their own 20 and 25.
  EXPECT_EQ(extents.inner.x, 20 + 45 + 25 + 45);
}

TEST_F(LayoutTest, RowsWithWeightFillAGridThatFillsItsArea) {
  auto& grid = root.AddLayout<YLayoutGrid>(1);
  grid.verticalFill = true;
  style.sizes[YStdSize::LayoutSpace] = 5;
  Add(grid, {10, 20}, {100, 0});
  YControl& list = Add(grid, {10, 20}, {100, 100});
  // Added without the helper, which would give it a fixed size; its height has to follow from the
  // width of the column.
  auto& text = root.AddChild<Paragraph>(1000);
  grid.AddControl(text);
  grid.Arrange(root, {0, 0, 99, 199});
  EXPECT_EQ(RectOf(text), (YRect{0, 190, 99, 199}));  // 1,000 pixels in 100 columns
  // The only row with vertical weight gets what the others leave: 200 - 20 - 10 and two gaps of 5
  // make 160 rows, from 25 to 184.
  EXPECT_EQ(RectOf(list), (YRect{0, 25, 99, 184}));
}

TEST_F(LayoutTest, TheNextControlGoesWhereItWouldHaveGoneWithoutTheOnesThatLeft) {
  auto& grid = root.AddLayout<YLayoutGrid>(2);
  YControl& only = Add(grid, {10, 10});
  // With its only control gone, the grid starts again at the first cell. The next two controls
  // fill row 0, and the third opens row 1.
  grid.DetachControl(only);
  Add(grid, {10, 10});
  Add(grid, {10, 10});
  YControl& third = Add(grid, {10, 10});
  grid.DetachControl(third);  // the cursor stood in its row
  YControl& fourth = Add(grid, {10, 10});
  grid.Arrange(root, {0, 0, 19, 99});
  EXPECT_EQ(fourth.x, 0);
  EXPECT_EQ(fourth.y, 10);
  grid.SetRowCount(1);
  YControl& fifth = Add(grid, {10, 10});
  grid.SetColumnCount(1);
  grid.Arrange(root, {0, 0, 19, 99});
  EXPECT_EQ(fifth.y, 10);
  EXPECT_EQ(grid.GetControls().size(), 3u);  // the second one left with its column
}

// ---- Frames

TEST_F(LayoutTest, CornersAndEdgesFrameTheArea) {
  style.sizes[YStdSize::LayoutSpace] = 2;
  auto& corner = root.AddLayout<YLayoutCorner>();
  const auto add = [&](YPoint size, YPoint weight, const YString& target) -> YControl& {
    YControl& control = Add(corner, size, weight);  // which leaves the target to the element
    YXMLItem element("scrollbar");
    element.SetAttribute("target", target);
    corner.LoadControlProperties(control, element);
    return control;
  };
  // Targets are matched regardless of case, as "Bottom", "RIGHT" and "corner3" show; an unknown
  // one throws.
  YControl& horizontal = add({20, 16}, {100, 0}, "Bottom");
  // The strip takes 20 rows, the control's 16 and twice the space of 2, which leaves 0 to 79.
  EXPECT_EQ(corner.Arrange(root, {0, 0, 99, 99}), (YRect{0, 0, 99, 79}));
  YControl& vertical = add({16, 20}, {0, 100}, "RIGHT");
  YControl& zoom = add({10, 10}, {0, 0}, "corner3");
  EXPECT_EQ(corner.Arrange(root, {0, 0, 99, 99}), (YRect{0, 0, 79, 79}));
  // The bottom strip now stops at 79 as well, which leaves the corner to the zoom control.
  EXPECT_EQ(RectOf(horizontal), (YRect{0, 83, 79, 98}));
  EXPECT_EQ(RectOf(vertical), (YRect{82, 0, 97, 79}));
  EXPECT_EQ(RectOf(zoom), (YRect{86, 86, 95, 95}));
  // A corner holds one control, so the newcomer pushes out the earlier one, which then belongs to
  // no layout.
  YControl& other = add({10, 10}, {0, 0}, "corner3");
  EXPECT_EQ(zoom.layout, nullptr);
  EXPECT_EQ(other.layout, &corner);
  EXPECT_THROW(add({1, 1}, {}, "middle"), YException);
}

TEST_F(LayoutTest, ASwitchShowsItsFirstVisibleControlInRoomForAll) {
  style.sizes[YStdSize::LayoutSpace] = 2;
  auto& pages = root.AddLayout<YLayoutSwitch>();
  YControl& hidden = Add(pages, {70, 10});
  YControl& page = Add(pages, {10, 30});
  hidden.visible = false;
  // Only the visible page counts here: 10 + 2 across and 30 + 2 down, not the hidden 70.
  EXPECT_EQ(pages.Arrange(root, {0, 0, 99, 99}), (YRect{12, 32, 99, 99}));
  EXPECT_EQ(RectOf(page), (YRect{0, 0, 9, 29}));
  page.layoutRatioX = page.layoutRatioY = 100;
  EXPECT_TRUE(pages.Arrange(root, {0, 0, 99, 99}).IsEmpty());
  YLayoutExtents extents;
  // Current measures the page at the 100 by 100 that the last Arrange gave it, not at its minimum
  // of 10 by 30.
  pages.ComputeExtents(root, extents, YLayout::Current);
  EXPECT_EQ(extents.inner, (YPoint{100, 100}));
}

TEST_F(LayoutTest, AnOccupiedBorderStaysFree) {
  auto& border = root.AddLayout<YLayoutOccupyBorder>(5, 10, 5, 10);
  EXPECT_EQ(border.Arrange(root, {0, 0, 99, 99}), (YRect{5, 10, 94, 89}));
  // Borders larger than the area would turn the rectangle inside out; it shrinks to a single pixel
  // at the inner corner instead.
  EXPECT_EQ(border.Arrange(root, {0, 0, 7, 7}), (YRect{5, 10, 5, 10}));
  EXPECT_THROW(border.AddControl(root.AddChild<YControl>()), YException);
  YXMLItem element("occupyborder");
  element.SetAttribute("y1", "7");
  border.LoadProperties(element);
  // "y1" alone sets both borders along y, so the bottom edge is 99 - 7 = 92; those along x stay 5.
  EXPECT_EQ(border.Arrange(root, {0, 0, 99, 99}), (YRect{5, 7, 94, 92}));
}

// What a layout asks for has to be enough: arranged in just that, no control is cut off.
TEST_F(LayoutTest, ControlsFitIntoWhatTheirLayoutAsksFor) {
  style.sizes[YStdSize::LayoutSpace] = 3;
  style.border = {1, 2};
  YLayoutStack* groups[4];
  auto& corner = root.AddLayout<YLayoutCorner>();
  // The groups are members of the corner layout, not layouts of the root, so they are measured and
  // arranged through it.
  groups[0] = &corner.leftGroup;
  groups[1] = &corner.topGroup;
  groups[2] = &corner.rightGroup;
  groups[3] = &corner.bottomGroup;
  auto& top = root.AddLayout<YLayoutTop>();
  auto& right = root.AddLayout<YLayoutRight>();
  auto& grid = root.AddLayout<YLayoutGrid>(3);
  auto& rest = root.AddLayout<YLayoutVertical>();
  uint32_t state = 1;
  const auto random = [&](int32_t limit) {
    // A fixed start value makes a failure repeatable, and the unsigned product simply wraps. The
    // low bits of such a generator repeat quickly, hence the shift. The first call with a limit of
    // 40 gets the state 1015568748, which becomes 3967065 and then 25.
    state = state * 1664525 + 1013904223;
    return static_cast<int32_t>((state >> 8) % static_cast<uint32_t>(limit));
  };
  const auto fill = [&](YLayout& layout, int count) {
    for (int i = 0; i < count; ++i) {
      // Sizes lie between 5 and 44, weights are 0, 50 or 100, and borders 0 to 3.
      YControl& control =
          Add(layout, {5 + random(40), 5 + random(40)}, {random(3) * 50, random(3) * 50});
      control.layoutBorderX = random(4);
      control.layoutBorderY = random(4);
    }
  };
  for (YLayoutStack* group : groups) fill(*group, 2);
  corner.SetCorner(0, root.AddChild<YControl>());
  // Larger than any size that `fill` can make, so the corner itself decides how much room its
  // sides need.
  root.children.back()->minWidth = root.children.back()->minHeight = 50;
  for (YLayout* layout : {static_cast<YLayout*>(&top), static_cast<YLayout*>(&right),
                          static_cast<YLayout*>(&grid), static_cast<YLayout*>(&rest)}) {
    fill(*layout, 7);
  }

  YLayoutExtents extents;
  // One set of extents runs through the layouts in the order in which Arrange is called below, as
  // each layout works on what the earlier ones left.
  for (const auto& layout : root.layouts) layout->ComputeExtents(root, extents, YLayout::Minimal);
  const YRect area = YRect::OfSize(extents.used + extents.inner);
  YRect left = area;
  for (const auto& layout : root.layouts) left = layout->Arrange(root, left);
  for (const auto& child : root.children) {
    const YRect rect = RectOf(*child);
    // The intersection equals the rectangle only if the control lies wholly inside the area.
    EXPECT_EQ(rect & area, rect) << child->identifier.ToStdString();
    EXPECT_GE(child->width, child->minWidth) << child->identifier.ToStdString();
    EXPECT_GE(child->height, child->minHeight) << child->identifier.ToStdString();
  }
}

}  // namespace
