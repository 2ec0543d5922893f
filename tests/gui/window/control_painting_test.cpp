/*
 * Checks which pixels and how many repaints result when controls are invalidated, hidden, resized
 * or laid over each other. Tests change a box, invalidate it and run the desktop, which does the
 * painting, before they read pixels or counters. Pixels are given in desktop coordinates: the
 * window starts at 100, 100 and red at 10, 10 inside it, so red's own 0, 0 is 110, 110. The last
 * test sends its requests from several threads.
 */
#include <array>
#include <thread>
#include <vector>

#include "gui/window/control_invalidator.h"
#include "gui/window/window_fixture.h"

namespace {

using ControlPaintingTest = WindowTest;

TEST_F(ControlPaintingTest, PaintsOnlyWhatIsInvalid) {
  EXPECT_EQ(windows.GetPixel({105, 105}), 0x0000FFu);
  EXPECT_EQ(windows.GetPixel({110, 110}), 0xFF0000u);
  EXPECT_EQ(windows.GetPixel({199, 149}), 0x00FF00u);

  red.paints = green.paints = 0;
  red.color = YColor::FromRGB(0xFFFF00);
  red.InvalidateRect({0, 0, 9, 9});
  windows.desktop->Run();
  EXPECT_EQ(windows.GetPixel({119, 119}), 0xFFFF00u);
  // Just outside the invalid 10 by 10 corner the old colour remains, although red's colour has
  // already changed.
  EXPECT_EQ(windows.GetPixel({120, 119}), 0xFF0000u);
  red.Invalidate();
  red.Invalidate();
  windows.desktop->Run();
  // One paint for the corner and one for both calls of Invalidate, which are merged because the
  // desktop didn't run between them.
  EXPECT_EQ(red.paints, 2);
  EXPECT_EQ(green.paints, 0);
  EXPECT_EQ(windows.GetPixel({149, 149}), 0xFFFF00u);
}

TEST_F(ControlPaintingTest, ShowsWhatLiesBehindAHiddenControl) {
  Box& inner = red.AddChild<Box>("inner", YRect{5, 5, 200, 200}, 0xFFFFFFu, log);
  window.Refresh();
  windows.desktop->Run();
  EXPECT_EQ(windows.GetPixel({149, 149}), 0xFFFFFFu);  // cut off at the edge of its parent
  EXPECT_EQ(windows.GetPixel({150, 149}), 0x0000FFu);

  red.SetVisible(false);
  inner.color = YColor::FromRGB(0x123456);
  inner.Invalidate();  // nobody sees it, so nothing happens
  windows.desktop->Run();
  EXPECT_EQ(windows.GetPixel({130, 130}), 0x0000FFu);
  red.SetVisible(true);
  windows.desktop->Run();
  // `inner` starts at 115, so this pixel is red's own.
  EXPECT_EQ(windows.GetPixel({112, 112}), 0xFF0000u);
  // Showing red paints its children with their present state, so the colour set while it was
  // hidden appears now.
  EXPECT_EQ(windows.GetPixel({130, 130}), 0x123456u);
}

TEST_F(ControlPaintingTest, FollowsTheSizeOfAControl) {
  red.SetSize({30, 45});
  windows.desktop->Run();
  EXPECT_EQ(windows.GetPixel({139, 110}), 0xFF0000u);
  // Red reached to 149 before; the strip it gave up has to show the window again.
  EXPECT_EQ(windows.GetPixel({140, 110}), 0x0000FFu);
  EXPECT_EQ(windows.GetPixel({110, 154}), 0xFF0000u);
}

// Graphs lie over each other like this: each paints by itself, and one sees all of them.
TEST_F(ControlPaintingTest, OverlaysShowWhatLiesBelow) {
  struct Line : Box {
    using Box::Box;
    // No frame and a single row: all other pixels are left as they are, so what lies below must be
    // painted first.
    void DrawFrame(YDrawer&) override {}
    void PaintContent(YDrawer& drawer) override {
      drawer.FillRectangle({0, row, width - 1, row}, color, YColorOp::Copy);
    }
    int32_t row = 0;
  };
  // The same place as red, so rows 0, 5 and 10 are the desktop's 110, 115 and 120.
  const YRect place{10, 10, 49, 49};
  Line& first = window.AddChild<Line>("first", place, 0x111111u, log);
  Line& second = window.AddChild<Line>("second", place, 0x222222u, log);
  first.overlayControl = second.overlayControl = true;
  second.row = 5;
  const auto shown = [&] {
    windows.desktop->Run();
    return std::array{windows.GetPixel({120, 110}), windows.GetPixel({120, 115}),
                      windows.GetPixel({120, 120})};
  };
  window.Refresh();
  EXPECT_THAT(shown(), testing::ElementsAre(0x111111u, 0x222222u, 0xFF0000u));
  red.color = YColor::FromRGB(0x333333);
  red.Invalidate();
  // Repainting red must bring back the lines above it, though neither was invalidated.
  EXPECT_THAT(shown(), testing::ElementsAre(0x111111u, 0x222222u, 0x333333u));
  first.row = 10;
  first.Invalidate();
  // The old row of `first` shows red again, and `second` keeps its row.
  EXPECT_THAT(shown(), testing::ElementsAre(0x333333u, 0x222222u, 0x111111u));
}

TEST_F(ControlPaintingTest, PaintsAWholeWindowAgainWhenItsSizeChanges) {
  window.SetSize({300, 50});
  windows.desktop->Run();
  EXPECT_EQ(windows.GetPixel({399, 149}), 0x0000FFu);
  EXPECT_EQ(windows.GetPixel({110, 149}), 0xFF0000u);
  // The window now ends at 149, so this is the empty desktop.
  EXPECT_EQ(windows.GetPixel({110, 150}), 0u);
}

using ControlInvalidatorThreadsTest = WindowTest;

TEST_F(ControlInvalidatorThreadsTest, ManyRequestsCostOneRepaint) {
  YControlInvalidator invalidator(red);
  red.paints = green.paints = 0;
  {
    // The jthreads join at the end of this block. All 4000 requests are therefore made before the
    // desktop advances again, and `invalidator` outlives its users.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
      threads.emplace_back([&] {
        for (int j = 0; j < 1000; ++j) invalidator.InvalidateAll();
      });
    }
    windows.desktop->Advance(40);
  }
  windows.desktop->Advance(100);
  // Counts over both advances, so the time that passes while the threads run must not cost a
  // repaint of its own.
  EXPECT_EQ(red.paints, 1);
  EXPECT_EQ(green.paints, 0);
}

}  // namespace
