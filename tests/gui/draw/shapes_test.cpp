/*
 * Draws lines, circles, rectangles and polygons and checks how strongly each pixel is covered.
 * Most tests hand a drawing function to Coverage, which runs it on a small picture and answers for
 * single pixels, rows and the number of pixels touched. There -1 means that a pixel wasn't drawn
 * at all, while 0 means it was drawn with no effect, and rows are given from the first touched
 * pixel to the last. Other tests draw straight into a bitmap, mostly with colours that reveal a
 * pixel drawn twice, and also follow the pen, which lives in the bitmap.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <string>

#include "gui/draw/coverage.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr YColor kWhite = {255, 255, 255, 255};

// The picture leaves a free pixel on all sides: a radius of 5 gives 13 by 13 pixels with the
// centre at 6, so the circle reaches from 1 to 11.
Coverage Circle(int32_t radius) {
  const int32_t size = 2 * radius + 3;
  return {{size, size}, [=](YDrawer& drawer, YColor color, YColorOp op) {
            drawer.Circle({radius + 1, radius + 1}, radius, color, op);
          }};
}

Coverage Disc(int32_t radius) {
  const int32_t size = 2 * radius + 3;
  return {{size, size}, [=](YDrawer& drawer, YColor color, YColorOp op) {
            drawer.FillCircle({radius + 1, radius + 1}, radius, color, op);
          }};
}

TEST(Shapes, CirclesShareCoverageBetweenTwoPixels) {
  const Coverage five = Circle(5);
  // Two columns from the centre the circle is sqrt(25 - 4) = 4.583 high. The outer pixel gets
  // 0.583 * 255 = 148 and the one below it the remaining 107, as the next row shows. Three columns
  // out the height is exactly 4, so the outer pixel is drawn with 0 and the inner one with 255.
  EXPECT_THAT(five.Row(1), ElementsAre(0, 148, 229, 255, 229, 148, 0));
  EXPECT_THAT(five.Row(2), ElementsAre(0, 255, 107, 26, -1, 26, 107, 255, 0));
  EXPECT_THAT(five.Row(6), ElementsAre(255, -1, -1, -1, -1, -1, -1, -1, -1, -1, 255));
  EXPECT_THAT(Circle(1).Row(1), ElementsAre(0, 255, 0));
  EXPECT_THAT(Circle(2).Row(2), ElementsAre(186, 69, -1, 69, 186));
  EXPECT_THAT(Circle(3).Row(2), ElementsAre(60, 195, 44, -1, 44, 195, 60));
  EXPECT_EQ(Circle(10).Count(), 112);
  // These two lie above each other and again share 255: 219 + 36.
  EXPECT_EQ(Circle(10).At(4, 4), 219);
  EXPECT_EQ(Circle(10).At(4, 3), 36);
}

TEST(Shapes, DiscsAreSmoothAtTheirRim) {
  const Coverage three = Disc(3);
  EXPECT_THAT(three.Row(1), ElementsAre(100, 213, 255, 213, 100));
  EXPECT_THAT(three.Row(2), ElementsAre(100, 255, 255, 255, 255, 255, 100));
  EXPECT_THAT(three.Row(3), ElementsAre(213, 255, 255, 255, 255, 255, 213));
  EXPECT_EQ(three.Count(), 45);
  EXPECT_THAT(Disc(1).Row(1), ElementsAre(149, 255, 149));
  EXPECT_EQ(Disc(5).Count(), 101);
  // A radius of 0 draws nothing, not even the centre.
  EXPECT_EQ(Disc(0).Count(), 0);
}

TEST(Shapes, OutlinesAreSymmetrical) {
  for (int32_t radius = 1; radius <= 64; ++radius) {
    const Coverage circle = Circle(radius);
    const Coverage disc = Disc(radius);
    // The rectangle reaches from 1 to 2 * radius + 8, so there is a straight piece between the
    // corners and a free pixel around the shape.
    const int32_t size = 2 * radius + 10;
    const Coverage frame({size, size}, [&](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.RoundRectangle({1, 1, size - 2, size - 2}, radius, color, op);
    });
    const Coverage panel({size, size}, [&](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.FillRoundRectangle({1, 1, size - 2, size - 2}, radius, color, op);
    });
    // Compares each pixel with its mirror images to the left or right and above or below. It
    // returns a result instead of asserting, so that the caller can name the radius.
    const auto isMirrored = [](const Coverage& shape, int32_t width) {
      for (int32_t y = 0; y < width; ++y) {
        for (int32_t x = 0; x < width; ++x) {
          const int here = shape.At(x, y);
          if (here != shape.At(width - 1 - x, y) || here != shape.At(x, width - 1 - y))
            return false;
        }
      }
      return true;
    };
    const int32_t circleSize = 2 * radius + 3;
    for (int32_t y = 0; y < circleSize; ++y) {
      // Circles must also be the same when rows and columns are swapped. Pixels on one side of the
      // diagonal are enough, as each is compared with its partner on the other.
      for (int32_t x = 0; x < y; ++x) ASSERT_EQ(circle.At(x, y), circle.At(y, x)) << radius;
    }
    ASSERT_TRUE(isMirrored(circle, circleSize)) << radius;
    ASSERT_TRUE(isMirrored(disc, circleSize)) << radius;
    ASSERT_TRUE(isMirrored(frame, size)) << radius;
    ASSERT_TRUE(isMirrored(panel, size)) << radius;
  }
}

TEST(Shapes, RoundRectanglesHaveTheCornersOfCircles) {
  const auto outline = [](const YRect& rect, int32_t radius) {
    return Coverage({30, 20}, [=](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.RoundRectangle(rect, radius, color, op);
    });
  };
  // The right and bottom edges belong to the rectangle, so this one is 6 pixels wide. Its top row
  // has only 4 because the corner pixels stay untouched, and the 186 and 69 are those of a circle
  // with radius 2.
  const Coverage small = outline({0, 0, 5, 5}, 2);
  EXPECT_THAT(small.Row(0), ElementsAre(186, 255, 255, 186));
  EXPECT_THAT(small.Row(1), ElementsAre(186, 69, -1, -1, 69, 186));
  EXPECT_THAT(small.Row(2), ElementsAre(255, -1, -1, -1, -1, 255));
  EXPECT_EQ(small.Count(), 20);
  // The radius is limited to half of the shorter side: 13 / 2 gives 6, so asking for 50 touches as
  // many pixels.
  EXPECT_EQ(outline({0, 0, 21, 13}, 50).Count(), outline({0, 0, 21, 13}, 6).Count());
  // Too small for corners: the border, each pixel once.
  EXPECT_THAT(outline({3, 3, 4, 5}, 9).Row(4), ElementsAre(255, 255));

  const auto panel = [](const YRect& rect, int32_t radius) {
    return Coverage({30, 20}, [=](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.FillRoundRectangle(rect, radius, color, op);
    });
  };
  const Coverage large = panel({0, 0, 16, 16}, 6);
  EXPECT_THAT(large.Row(0), ElementsAre(74, 172, 233, 255, 255, 255, 255, 255, 233, 172, 74));
  // The coverage at both ends of each row, from top to bottom, and below it the number of pixels
  // in the row.
  const int ends[] = {74,  152, 152, 74,  172, 233, 255, 255, 255,
                      255, 255, 233, 172, 74,  152, 152, 74};
  const int widths[] = {11, 13, 15, 17, 17, 17, 17, 17, 17, 17, 17, 17, 17, 17, 15, 13, 11};
  for (int32_t y = 0; y <= 16; ++y) {
    const std::vector<int> row = large.Row(y);
    ASSERT_EQ(row.size(), static_cast<size_t>(widths[y])) << y;
    ASSERT_EQ(row.front(), ends[y]) << y;
    ASSERT_EQ(row.back(), ends[y]) << y;
    if (y == 0 || y == 16) continue;
    // Between its two ends a row must be fully covered: row 1 sums up to 2 * 152 + 255 * 11 =
    // 3,109. The first and last rows are skipped above because they have three partly covered
    // pixels at each end.
    ASSERT_EQ(std::accumulate(row.begin(), row.end(), 0), 2 * ends[y] + 255 * (widths[y] - 2));
  }
  EXPECT_THAT(panel({0, 0, 2, 2}, 1).Row(0), ElementsAre(149, 255, 149));
  EXPECT_THAT(panel({0, 0, 1, 9}, 5).Row(0), ElementsAre(255, 255));
  // The right edge lies left of the left one, so the panel is empty. Rectangle, in contrast,
  // accepts swapped corners, as the next test shows.
  EXPECT_EQ(panel({5, 5, 4, 9}, 0).Count(), 0);
}

/// Rectangles leave their corners and every other pixel drawn once, however flat they are.
TEST(Shapes, OutlinesOfRectanglesDrawEachPixelOnce) {
  for (const YRect& rect :
       {YRect{2, 2, 9, 7}, {2, 2, 9, 2}, {2, 2, 2, 7}, {2, 2, 9, 3}, {4, 4, 4, 4}, {9, 7, 2, 2}}) {
    YBitmap bitmap({12, 10});
    // The colour is added, so a pixel drawn twice would hold 20 instead of 10.
    YDrawerToYBitmap(bitmap).Rectangle(rect, {10, 10, 10, 0}, YColorOp::AddAndOverflow);
    // The last rectangle has its corners swapped, so the edges are put in order before they are
    // compared.
    const YRect inner = {std::min(rect.left, rect.right), std::min(rect.top, rect.bottom),
                         std::max(rect.left, rect.right), std::max(rect.top, rect.bottom)};
    for (int32_t y = 0; y < 10; ++y) {
      for (int32_t x = 0; x < 12; ++x) {
        const bool isBorder = inner.Contains({x, y}) && (x == inner.left || x == inner.right ||
                                                         y == inner.top || y == inner.bottom);
        ASSERT_EQ(bitmap.Row(y)[x].red, isBorder ? 10 : 0) << x << ", " << y;
      }
    }
  }
}

TEST(Shapes, LinesShareCoverageAcross) {
  YBitmap bitmap({6, 4});
  YDrawerToYBitmap drawer(bitmap);
  // Sets all channels to 0, the alpha too, so the values below come from the line alone.
  drawer.FillRectangle(bitmap.Bounds(), {}, YColorOp::Copy);
  drawer.MoveTo({0, 0});
  drawer.LineTo({4, 2}, kWhite, YColorOp::AlphaBlend);
  std::vector<int> drawn;
  // The line passes halfway between two pixels in columns 1 and 3, which get 126 and 127. Where it
  // meets a pixel exactly, that one gets 254, as much as blending opaque white over black gives.
  for (const YPoint point : {YPoint{0, 0}, {1, 1}, {1, 0}, {2, 1}, {3, 2}, {3, 1}, {4, 2}}) {
    drawn.push_back(drawer.GetPixel(point).green);
  }
  EXPECT_THAT(drawn, ElementsAre(254, 126, 127, 254, 126, 127, 254));
  EXPECT_EQ(bitmap.penPosition, (YPoint{4, 2}));
  // A point draws nothing, and an unknown operation leaves the pen.
  drawer.LineTo({4, 2}, kWhite, YColorOp::AddAndOverflow);
  EXPECT_EQ(drawer.GetPixel({4, 2}).green, 254);
  drawer.LineTo({0, 0}, kWhite, YColorOp::None);
  EXPECT_EQ(bitmap.penPosition, (YPoint{4, 2}));
}

TEST(Shapes, LinesAreCutToTheClipRectangle) {
  const auto line = [](YPoint from, YPoint to) {
    return Coverage({10, 10}, [=](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.MoveTo(from);
      drawer.LineTo(to, color, op);
    });
  };
  // The line follows y = x + 5, so columns 0 to 4 lie in the picture, in rows 5 to 9. Cutting it
  // must not shift the pixels that remain.
  const Coverage cut = line({-5, 0}, {5, 10});
  for (int32_t i = 0; i < 5; ++i) EXPECT_EQ(cut.At(i, i + 5), 255);
  EXPECT_EQ(cut.Count(), 5);
  EXPECT_EQ(line({-5, -5}, {-1, 20}).Count(), 0);
  // The distance between these ends doesn't fit into 32 bits, so the cutting must calculate with
  // wider numbers. What is left is the diagonal of the picture.
  EXPECT_EQ(line({INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}).Count(), 10);
  EXPECT_EQ(line({INT32_MIN, 3}, {INT32_MAX, 3}).Count(), 10);
}

TEST(Shapes, DottedLinesAlternateLikeAChessBoard) {
  YBitmap bitmap({8, 1});
  YDrawerToYBitmap(bitmap).DrawDottedLine({1, 0}, {6, 0}, {0, 0, 100, 255}, {0, 0, 200, 255});
  std::vector<int> reds;
  for (int32_t x = 0; x < 8; ++x) reds.push_back(bitmap.Row(0)[x].red);
  // Which colour a pixel gets depends on its place, not on the start of the line: even columns get
  // the first and odd ones the second. Both ends are drawn, and blending turns 200 into 199 and
  // 100 into 99.
  EXPECT_THAT(reds, ElementsAre(0, 199, 99, 199, 99, 199, 99, 0));
}

TEST(Shapes, SmoothLinesArePointsOnePixelApart) {
  const auto line = [](YPointF from, YPointF to) {
    return Coverage({12, 12}, [=](YDrawer& drawer, YColor color, YColorOp op) {
      drawer.MoveToF(from);
      drawer.LineToF(to, color, op);
    });
  };
  // Both ends count, and the direction doesn't matter: 5 down to 2 makes four points.
  EXPECT_THAT(line({5, 3}, {2, 3}).Row(3), ElementsAre(255, 255, 255, 255));
  // Points stand at 0, 1 and so on up to 10. The last half pixel is too short for another one.
  EXPECT_THAT(line({0, 0}, {10.5, 0}).Row(0), testing::SizeIs(11));
  EXPECT_EQ(line({4, 9}, {4, 2}).Count(), 8);
  // A line of almost no length is still one point. It lies in the middle of four pixels, which
  // share it in quarters: 64 + 64 + 63 + 63 = 254.
  const Coverage between = line({2.5, 3.5}, {2.5 + 1e-9, 3.5});
  EXPECT_THAT(between.Row(3), ElementsAre(64, 64));
  EXPECT_THAT(between.Row(4), ElementsAre(63, 63));
  const double infinite = std::numeric_limits<double>::infinity();
  // Lines to such places must come to an end and return. What they draw is left open, except that
  // the far corner stays untouched when both coordinates of the end are wild.
  for (const double wild : {infinite, -infinite, std::numeric_limits<double>::quiet_NaN(), 1e300}) {
    line({3, 3}, {wild, 5});
    line({wild, 3}, {5, wild});
    EXPECT_EQ(line({3, 3}, {wild, wild}).At(11, 0), -1);
  }
}

/// Each row as the columns that are covered.
std::vector<std::string> Polygon(YPoint size, std::vector<YPoint> points) {
  const Coverage shape(size, [&](YDrawer& drawer, YColor color, YColorOp op) {
    drawer.FillPolygon(points, color, op);
  });
  std::vector<std::string> rows(size.y);
  for (int32_t y = 0; y < size.y; ++y) {
    for (int32_t x = 0; x < size.x; ++x) rows[y] += shape.At(x, y) < 0 ? '.' : '#';
  }
  return rows;
}

TEST(Shapes, PolygonsCoverWhatTheirSidesEnclose) {
  // Two points enclose no area, but a sloping side still leaves one pixel in each of its rows, at
  // half the row number rounded down.
  EXPECT_THAT(Polygon({6, 9}, {{0, 0}, {4, 8}}),
              ElementsAre("#.....", "#.....", ".#....", ".#....", "..#...", "..#...", "...#..",
                          "...#..", "....#."));
  EXPECT_THAT(
      Polygon({22, 8}, {{10, 0}, {0, 7}, {20, 7}}),
      ElementsAre("..........#...........", ".........###..........", "........#####.........",
                  "......#########.......", ".....###########......", "...###############....",
                  "..#################...", "#####################."));
  // Notches from above and from below leave their own ends open.
  EXPECT_THAT(Polygon({13, 10}, {{1, 1}, {4, 1}, {4, 6}, {8, 6}, {8, 1}, {11, 1}, {11, 9}, {1, 9}}),
              ElementsAre(".............", ".####...####.", ".####...####.", ".####...####.",
                          ".####...####.", ".####...####.", ".####...####.", ".###########.",
                          ".###########.", ".###########."));
  // The notch from below is open from row 4 on, the row of its upper side, and columns 4 and 8 at
  // its edges stay covered.
  EXPECT_THAT(Polygon({13, 10}, {{1, 1}, {11, 1}, {11, 9}, {8, 9}, {8, 4}, {4, 4}, {4, 9}, {1, 9}}),
              ElementsAre(".............", ".###########.", ".###########.", ".###########.",
                          ".####...####.", ".####...####.", ".####...####.", ".####...####.",
                          ".####...####.", ".####...####."));
  // A single flat side crosses no rows and so covers nothing, unlike the sloping one above.
  EXPECT_THAT(Polygon({4, 2}, {{0, 0}, {3, 0}}), Each(std::string("....")));
  EXPECT_THAT(Polygon({4, 2}, {}), Each(std::string("....")));
}

TEST(Shapes, PolygonsDrawEachPixelOnce) {
  YBitmap bitmap({12, 8});
  const YPoint points[] = {{2, 2}, {10, 2}, {10, 6}, {2, 6}};
  YDrawerToYBitmap(bitmap).FillPolygon(points, {1, 1, 1, 255}, YColorOp::AddAndOverflow);
  int sum = 0;
  for (int32_t i = 0; i < 12 * 8; ++i) sum += bitmap.Pixels()[i].red;
  // Columns 2 to 10 and rows 2 to 6 make 9 * 5 = 45 pixels, each of which adds 1. Edges drawn
  // twice would raise the sum.
  EXPECT_EQ(sum, 45);
}

TEST(Shapes, ConvexPolygonsDontDependOnTheOrderOfPoints) {
  std::mt19937 random(5);
  for (int i = 0; i < 300; ++i) {
    // Points on a circle by growing angle.
    std::vector<double> angles(3 + random() % 7);
    for (double& angle : angles) angle = random() % 6283 / 1000.0;
    std::sort(angles.begin(), angles.end());
    std::vector<YPoint> points;
    for (const double angle : angles) {
      points.push_back({static_cast<int32_t>(20 + 19 * std::cos(angle)),
                        static_cast<int32_t>(20 + 19 * std::sin(angle))});
    }
    const std::vector<std::string> expected = Polygon({40, 40}, points);
    // The same outline now starts at another point, may run the other way round and has its first
    // point twice, which makes a side of no length.
    std::rotate(points.begin(), points.begin() + random() % points.size(), points.end());
    if (random() % 2) std::reverse(points.begin(), points.end());
    points.insert(points.begin() + 1, points.front());
    ASSERT_EQ(Polygon({40, 40}, points), expected);
  }
}

TEST(Shapes, PolylinesStayOpenAndLeaveThePenAtTheirEnd) {
  YBitmap bitmap({12, 12});
  YDrawerToYBitmap drawer(bitmap);
  const YPoint points[] = {{0, 0}, {0, 0}, {10, 0}, {10, 10}};
  drawer.PolyLine(points, {255, 255, 255, 128}, YColorOp::AlphaBlend);
  // One layer of this white gives 255 * 128 / 256 = 127. The corner at 10, 0 belongs to two sides
  // and is blended twice: (255 * 128 + 127 * 127) / 256 = 190.
  EXPECT_EQ(drawer.GetPixel({5, 0}).red, 127);
  EXPECT_EQ(drawer.GetPixel({10, 0}).red, 190);
  // A side that closes the shape from the last point to the first would pass through here.
  EXPECT_EQ(drawer.GetPixel({5, 5}).red, 0);
  EXPECT_EQ(bitmap.penPosition, (YPoint{10, 10}));
  // Without points there is no end to move to, so the pen stays where it was.
  drawer.PolyLine({}, kWhite, YColorOp::AlphaBlend);
  EXPECT_EQ(bitmap.penPosition, (YPoint{10, 10}));
}

}  // namespace
