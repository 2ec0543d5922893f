/*
 * Draws one range of a bar meter straight into a bitmap, without showing a window, and counts the
 * lit pixels along its longer side, green below the split and red above it.
 */
#include "gui/graphs/bar_meter.h"

#include <gtest/gtest.h>

#include <limits>

#include "gui/draw/bitmap_drawer.h"
#include "gui/window/test_windows.h"

namespace {

/// Draws a meter of 100 pixels on black and tells how many of them are lit in each colour.
struct Lit {
  int low = 0;
  int high = 0;
  bool operator==(const Lit&) const = default;
};

Lit Draw(YPoint size, double from, double to, int32_t pitch = 2) {
  TestWindows windows;
  YControl window(nullptr, "window");
  auto& meter = window.AddChild<YBarMeter>("meter");
  meter.clientRect = YRect::OfSize(size);
  meter.pitch = pitch;
  auto& range = meter.AddRange<YBarMeter::Range2Colors>();
  range.start = from;
  range.end = to;
  range.split = 0.9;
  range.color = YColor::FromRGB(0x00FF00);
  range.colorAbove = YColor::FromRGB(0xFF0000);
  YBitmap bitmap(size, true);
  YDrawerToYBitmap drawer(bitmap);
  range.Draw(meter, drawer);
  Lit lit;
  for (int32_t i = 0; i < 100; ++i) {
    // The longer side is the direction of the meter, so the first row or the first column stands
    // for the whole bar.
    const YColor pixel = size.x > size.y ? bitmap.Row(0)[i] : bitmap.Row(i)[0];
    lit.low += pixel.green > 0;
    lit.high += pixel.red > 0;
  }
  return lit;
}

TEST(BarMeter, LightsWhatLiesBetweenTwoValues) {
  // Pixels 0 to 50 with every second one lit make 26.
  EXPECT_EQ(Draw({100, 8}, 0, 0.5), (Lit{26, 0}));
  EXPECT_EQ(Draw({8, 100}, 0, 0.5), (Lit{26, 0}));
  EXPECT_EQ(Draw({8, 100}, 0, 0), Lit()) << "silence";
  EXPECT_EQ(Draw({8, 100}, 0.4, 0.2), Lit());
  EXPECT_EQ(Draw({8, 100}, 0.5, 0.5), (Lit{1, 0})) << "a mark";
  EXPECT_EQ(Draw({8, 100}, 0, std::numeric_limits<double>::quiet_NaN()), Lit());
  EXPECT_EQ(Draw({8, 100}, 0, std::numeric_limits<double>::infinity()).high, 6);
  // Below the split lie 22 groups of four rows, 88 in all, with three lit in each: 66.
  EXPECT_EQ(Draw({8, 100}, 0, 1, 4).low, 3 * 22) << "three of four rows";
}

}  // namespace
