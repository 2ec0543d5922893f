/*
 * Draws on small bitmaps and compares the pixels with numbers worked out by hand or with a second
 * picture of the same drawing. The tests fill or number a bitmap, draw through a YDrawerToYBitmap
 * that works on it, and read one channel back through Blues or Greens. Rectangles include their
 * right and bottom edges. Integer blending drops fractions, so expected values are often one or
 * two below the exact ones. Two of the tests draw everything with and without a clip rectangle,
 * which may change only how much is drawn.
 */
#include "gui/draw/bitmap_drawer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "gui/draw/alpha_mask.h"
#include "gui/draw/font.h"
#include "gui/draw/numbered_bitmap.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

// The fields of a YColor run blue, green, red, alpha.
constexpr YColor kBlack = {0, 0, 0, 255};
constexpr YColor kWhite = {255, 255, 255, 255};

YBitmap Filled(YPoint size, YColor color, bool native = false) {
  YBitmap bitmap(size, native);
  // Relies on the rows lying one after another without gaps.
  std::fill_n(bitmap.Pixels(), size.x * size.y, color);
  return bitmap;
}

/// One channel of a row or a column, -1 where nothing was drawn.
std::vector<int> Blues(const YBitmap& bitmap, int32_t y = 0) {
  std::vector<int> values;
  for (int32_t x = 0; x < bitmap.Width(); ++x) {
    // Alpha decides, not the colour, so a pixel painted with alpha 0 counts as undrawn too.
    values.push_back(bitmap.Row(y)[x].alpha ? bitmap.Row(y)[x].blue : -1);
  }
  return values;
}
std::vector<int> Greens(const YBitmap& bitmap, int32_t x = 0) {
  std::vector<int> values;
  for (int32_t y = 0; y < bitmap.Height(); ++y) {
    values.push_back(bitmap.Row(y)[x].alpha ? bitmap.Row(y)[x].green : -1);
  }
  return values;
}

TEST(BitmapDrawer, ReadsAndWritesPixelsInsideItsClipRectangle) {
  YBitmap bitmap = Filled({4, 4}, kWhite);
  YDrawerToYBitmap drawer(bitmap);
  drawer.SetClipRect({1, 1, 2, 2});
  // A pixel with alpha 0 is stored as it is given, not blended away.
  drawer.SetPixel({1, 1}, {10, 20, 30, 0});
  drawer.SetPixel({0, 0}, {10, 20, 30, 0});
  EXPECT_EQ(bitmap.Row(1)[1], (YColor{10, 20, 30, 0}));
  EXPECT_EQ(bitmap.Row(0)[0], kWhite);
  // Outside the clip rectangle reading gives opaque black, although the bitmap is white there.
  EXPECT_EQ(drawer.GetPixel({0, 0}), kBlack);
  EXPECT_EQ(drawer.GetPixel({2, 2}), kWhite);
}

TEST(BitmapDrawer, FillsWithExactColors) {
  YBitmap bitmap = Filled({6, 2}, kBlack);
  YDrawerToYBitmap drawer(bitmap);
  drawer.FillRectangle({-5, 0, 0, 9}, kWhite, YColorOp::AlphaBlend);
  // 255 * 254 / 256 is 253, while the opaque white before it must come out as exactly 255.
  drawer.FillRectangle({1, 0, 1, 9}, kWhite.WithAlpha(254), YColorOp::AlphaBlend);
  drawer.FillRectangle({2, 0, 2, 9}, {10, 20, 30, 0}, YColorOp::Copy);
  // The right edge is left of the left one, so this rectangle is empty and columns 3 and 4 stay
  // black.
  drawer.FillRectangle({4, 0, 3, 9}, kWhite, YColorOp::Copy);
  EXPECT_THAT(Blues(bitmap), ElementsAre(255, 253, -1, 0, 0, 0));
}

TEST(BitmapDrawer, MixesGradientsLineByLine) {
  YBitmap wide = Filled({256, 1}, {});
  YDrawerToYBitmap(wide).FillRectangleGradient({0, 0, 255, 0}, kBlack, kWhite,
                                               YGradient::LeftToRight, YColorOp::Copy);
  // The last column gets 255 * 255 >> 8 = 254, so the end colour is not quite reached.
  for (int32_t x = 0; x < 256; ++x) ASSERT_EQ(wide.Row(0)[x].green, 255 * x >> 8);
  YBitmap high = Filled({1, 4}, {});
  high.SetClipRect({0, 1, 0, 3});
  YDrawerToYBitmap(high).FillRectangleGradient({0, 0, 0, 2}, {0, 100, 0, 255}, {0, 200, 0, 255},
                                               YGradient::TopToBottom, YColorOp::Copy);
  // Row 1 is the middle of the gradient, because the steps count from the top of the rectangle and
  // not from the clip rectangle. Starting at the clip would give 100 there. Rows 0 and 3 keep the
  // opaque black of a default colour.
  EXPECT_THAT(Greens(high), ElementsAre(0, 149, 199, 0));
}

TEST(BitmapDrawer, AnchorsPatternsBeforeClipping) {
  const YBitmap source = Numbered({8, 8});
  const YRect tile = {2, 1, 5, 3};
  for (const bool native : {false, true}) {
    YBitmap target({10, 7}, native);
    target.SetClipRect({5, 1, 9, 6});
    YDrawerToYBitmap drawer(target);
    // The tile is 4 x 3 pixels and is laid from 0, 0. Column 5 therefore shows tile column 5 % 4 =
    // 1, which is source column 3, and row 1 shows source row 2. A pattern that began at the clip
    // rectangle would start with 2 and 1.
    drawer.PatBlt({0, 0, 9, 9}, source, tile, 255, native ? YColorOp::AlphaBlend : YColorOp::Copy);
    // Multiplying by the alpha takes one from each value.
    const int loss = native ? 1 : 0;
    EXPECT_THAT(Blues(target, 1),
                ElementsAre(-1, -1, -1, -1, -1, 3 - loss, 4 - loss, 5 - loss, 2 - loss, 3 - loss));
    EXPECT_THAT(Greens(target, 9),
                ElementsAre(-1, 2 - loss, 3 - loss, 1 - loss, 2 - loss, 3 - loss, 1 - loss));
  }
}

/// One mistyped image name in a skin gives a picture of one pixel, whose centre lies between
/// borders that overlap.
TEST(BitmapDrawer, DrawsNothingFromInvertedRectangles) {
  // Borders of 4 on a picture one pixel wide put the left edge of the centre at 4 and the right
  // edge at 0 - 4 = -4.
  const YBitmap source = Filled({1, 1}, kWhite);
  const YBitmap none;
  for (const bool native : {false, true}) {
    YBitmap target({20, 20}, native);
    YDrawerToYBitmap drawer(target);
    // The view takes the same calls by another route, so both have to cope with inverted and empty
    // sources.
    YDrawer view(drawer, {1, 1});
    for (YDrawer* any : {static_cast<YDrawer*>(&drawer), &view}) {
      for (const YBitmapFill fill : {YBitmapFill::Stretch, YBitmapFill::HPattern,
                                     YBitmapFill::VPattern, YBitmapFill::Pattern}) {
        for (int op = 0; op <= 17; ++op) {
          any->DrawBitmapFill({0, 0, 19, 19}, source, {4, 4, -4, -4}, fill, 255, YColorOp{op});
          any->DrawBitmapFill({0, 0, 19, 19}, none, {0, 0, 3, 3}, fill, 255, YColorOp{op});
          any->DrawBitmapFrame({0, 0, 19, 19}, source, source.Bounds(), {4, 4}, fill, fill, fill, 0,
                               YColorOp{op});
        }
      }
    }
    // Only the middle is checked, since the corners of the frame may leave pixels near the edges.
    ASSERT_THAT(Blues(target, 10)[10], -1);
  }
}

TEST(BitmapDrawer, StretchesFromCornerToCorner) {
  YBitmap source = Filled({2, 1}, kBlack);
  source.Row(0)[1] = kWhite;
  YBitmap target({3, 1});
  YDrawerToYBitmap drawer(target);
  drawer.StretchBlt({0, 0, 2, 0}, source, {0, 0, 1, 0}, 255, YColorOp::Copy);
  // The outer pixels of the source land on the outer pixels of the target, and the middle one lies
  // halfway between them. White ends at 253 because scaling takes one off in each of two passes,
  // and alpha loses as much as the colours.
  EXPECT_THAT(Blues(target), ElementsAre(0, 125, 253));
  EXPECT_EQ(target.Row(0)[1].alpha, 253);

  const YBitmap white = Filled({2, 2}, kWhite);
  YBitmap black = Filled({2, 2}, kBlack);
  YDrawerToYBitmap(black).StretchBlt({0, 0, 1, 1}, white, {0, 0, 1, 1}, 255, YColorOp::AlphaBlend);
  // White is 253 with an alpha of 253 after scaling, and blending multiplies the two: 253 * 253 /
  // 256 is 250. The black below adds nothing but keeps its alpha of 255.
  EXPECT_EQ(black.Row(1)[1], (YColor{250, 250, 250, 255}));
  YBitmap one = Filled({1, 1}, kWhite);
  YDrawerToYBitmap(black).StretchBlt({0, 0, 1, 1}, one, {0, 0, 0, 0}, 255, YColorOp::Copy);
  // A source of a single pixel loses only one.
  EXPECT_EQ(black.Row(1)[1], (YColor{254, 254, 254, 254}));
}

TEST(BitmapDrawer, StretchesOnlyWhatTheSourceHolds) {
  YBitmap source({10, 1});
  for (int32_t x = 0; x < 10; ++x) source.Row(0)[x] = {static_cast<uint8_t>(25 * x), 0, 0, 255};
  // Draws on a fresh, clear target each time, so -1 marks the columns that the call left alone.
  const auto drawn = [&](const YRect& rect, const YRect& sourceRect, YRect clip = {0, 0, 11, 0}) {
    YBitmap target({12, 1});
    target.SetClipRect(clip);
    YDrawerToYBitmap(target).StretchBlt(rect, source, sourceRect, 255, YColorOp::Copy);
    return Blues(target);
  };
  // Two passes darken each value by up to two.
  EXPECT_THAT(drawn({0, 0, 9, 0}, {-4, 0, 5, 0}),
              ElementsAre(-1, -1, -1, -1, 0, 23, 48, 73, 98, 123, -1, -1));
  // The step is 9 / 4 = 2.25 source columns. Target column 0 falls at -3 and is skipped; the next
  // ones fit reads at 0, 2.25, 4.5 and 6.75, and 25 * 2.25 = 56 less two gives 54.
  EXPECT_THAT(drawn({0, 0, 4, 0}, {-3, 0, 6, 0}),
              ElementsAre(-1, 0, 54, 111, 167, -1, -1, -1, -1, -1, -1, -1));
  // The source ends at column 9, so the target stays clear from column 10 on instead of repeating
  // the last pixel.
  EXPECT_THAT(drawn({0, 0, 19, 0}, {0, 0, 19, 0}),
              ElementsAre(0, 23, 48, 73, 98, 123, 148, 173, 198, 223, -1, -1));
  // Two columns are cut off on the left, so column 0 shows source column 2: 50 less two. The clip
  // rectangle then ends the row after column 3.
  EXPECT_THAT(drawn({-2, 0, 7, 0}, {0, 0, 9, 0}, {0, 0, 3, 0}),
              ElementsAre(48, 73, 98, 123, -1, -1, -1, -1, -1, -1, -1, -1));
}

TEST(BitmapDrawer, RepeatsAlongTheOtherAxis) {
  const YBitmap source = Numbered({6, 6});
  // StretchBltH scales across and repeats downwards, so the green values name the source row that
  // each target row came from.
  const auto rows = [&](const YRect& sourceRect, int32_t clipTop) {
    YBitmap target({2, 10});
    target.SetClipRect({0, clipTop, 1, 9});
    YDrawerToYBitmap(target).StretchBltH({0, 0, 1, 9}, source, sourceRect, 255, YColorOp::Copy);
    // Undoes the darkening.
    std::vector<int> greens = Greens(target);
    // Rows that were not drawn keep their -1.
    for (int& green : greens) green += green >= 0 ? 1 : 0;
    return greens;
  };
  // Ends with the same added one as the helper above, so that both sides can be compared: 5
  // becomes 3 and then 4.
  const auto darkened = [](std::vector<int> numbers) {
    // 0 stays; each of two passes takes one from the others.
    for (int& number : numbers) number = number < 0 ? -1 : std::max(number - 2, 0) + 1;
    return numbers;
  };
  EXPECT_EQ(rows({0, 0, 1, 3}, 0), darkened({0, 1, 2, 3, 0, 1, 2, 3, 0, 1}));
  // Row 5 still shows 5 % 4 = 1, since the repetition counts from the top of the rectangle and not
  // from the clip rectangle.
  EXPECT_EQ(rows({0, 0, 1, 3}, 5), darkened({-1, -1, -1, -1, -1, 1, 2, 3, 0, 1}));
  // Rows -2 and -1 don't exist, so the period shrinks to the four rows 0 to 3 and starts with 0.
  EXPECT_EQ(rows({0, -2, 1, 3}, 0), darkened({0, 1, 2, 3, 0, 1, 2, 3, 0, 1}));
  // Only rows 2 to 5 exist, so these four repeat, without gaps for the missing ones.
  EXPECT_EQ(rows({0, 2, 1, 9}, 0), darkened({2, 3, 4, 5, 2, 3, 4, 5, 2, 3}));

  YBitmap wide({18, 2});
  // StretchBltV repeats across instead. Source columns 3, 4 and 5 lose two each and show as 1, 2,
  // 3, counted from column 10.
  YDrawerToYBitmap(wide).StretchBltV({10, 0, 17, 1}, source, {3, 0, 5, 1}, 255, YColorOp::Copy);
  EXPECT_THAT(Blues(wide),
              ElementsAre(-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, 1, 2, 3, 1, 2, 3, 1, 2));
}

TEST(BitmapDrawer, LeavesAloneWhatRunsDontCover) {
  YAlphaMask mask;
  mask.SetSize({4, 1});
  mask.Row(0)[2] = 128;
  YBitmap bitmap = Filled({4, 1}, Filled({1, 1}, {100, 100, 100, 255}).Row(0)[0]);
  YDrawerToYBitmap drawer(bitmap);
  drawer.AlphaMask({0, 0, 3, 0}, mask, {}, {200, 0, 0, 255}, YColorOp::AlphaBlend);
  // Without runs the pixels of coverage 0 are blended too, and rounding takes one from them. The
  // covered pixel gets 200 * 128 / 256 = 100 from the colour and 100 * 127 / 256 = 49 from below.
  EXPECT_THAT(Blues(bitmap), ElementsAre(99, 99, 149, 99));
  mask.BuildSpans();
  drawer.AlphaMask({0, 0, 3, 0}, mask, {1, 0}, {200, 0, 0, 255}, YColorOp::AlphaBlend);
  // With runs, uncovered pixels aren't touched: a second blend would have made 98 of 99. The mask
  // is read from column 1, so its covered column 2 lands on column 1, while column 2 keeps the
  // result of the first call.
  EXPECT_THAT(Blues(bitmap), ElementsAre(99, 149, 149, 99));
}

TEST(BitmapDrawer, ShadowsTextInTheOppositeColor) {
  YFont font;
  font.LoadSystemFont("DejaVu Sans Book", false, false, true);
  font.SetSize(12);
  const auto drawn = [&](YColor color, uint8_t shadow) {
    YBitmap bitmap = Filled({60, 20}, {128, 128, 128, 255});
    YDrawerToYBitmap drawer(bitmap);
    drawer.textShadowAlpha = shadow;
    drawer.AlignedTextOut(font, bitmap.Bounds(), "Gain", 0, color, YColorOp::AlphaBlend);
    // Starts inverted, so that the first pixel sets both the darkest and the brightest value.
    std::pair<int, int> range = {255, 0};
    for (int32_t i = 0; i < 60 * 20; ++i) {
      range.first = std::min<int>(range.first, bitmap.Pixels()[i].red);
      range.second = std::max<int>(range.second, bitmap.Pixels()[i].red);
    }
    return range;
  };
  // Without a shadow nothing gets darker than the grey background, except for the one that
  // blending may lose.
  EXPECT_GE(drawn(kWhite, 0).first, 127);
  EXPECT_GT(drawn(kWhite, 0).second, 240);
  // White text has a black shadow.
  EXPECT_LT(drawn(kWhite, 255).first, 20);
  // The alpha of the text applies to its shadow as well, so invisible text leaves the background
  // exactly as it was.
  EXPECT_EQ(drawn(kWhite.WithAlpha(0), 255), std::pair(128, 128));
}

/// Whatever is drawn under a clip rectangle is the unclipped picture inside it.
TEST(BitmapDrawer, ClippingOnlyCuts) {
  // The fixed seed repeats the same cases in every run, so a failure can be reproduced. Adding or
  // moving a call to the generator changes all the cases after it.
  std::mt19937 random(3);
  const auto number = [&](int from, int to) {
    return from + static_cast<int>(random() % static_cast<uint32_t>(to - from + 1));
  };
  const auto byte = [&] { return static_cast<uint8_t>(random()); };
  const YPoint size = {40, 30};
  const auto noise = [&](YPoint extent) {
    YBitmap bitmap(extent);
    std::generate_n(bitmap.Pixels(), extent.x * extent.y, [&] {
      return YColor{byte(), byte(), byte(), byte()};
    });
    return bitmap;
  };
  const YBitmap source = noise({13, 9});
  YAlphaMask mask;
  mask.SetSize({13, 9});
  // About a third of the pixels are 0, which gives the runs gaps to skip. The index runs on past
  // the first row, so the rows must lie one after another.
  for (int32_t i = 0; i < 13 * 9; ++i) mask.Row(0)[i] = random() % 3 ? byte() : 0;
  YAlphaMask withRuns = mask;
  withRuns.BuildSpans();
  YFont font;
  font.LoadSystemFont("DejaVu Sans Book", false, false, true);
  font.SetSize(11);

  for (int i = 0; i < 6000; ++i) {
    const YColorOp op{number(0, 17)};
    const YColor color = {byte(), byte(), byte(), byte()};
    // Edges are chosen independently, so rectangles may stick out of the 40 x 30 picture or be
    // inverted.
    const YRect rect = {number(-9, 39), number(-9, 29), number(0, 48), number(0, 38)};
    const YRect part = {number(-2, 6), number(-2, 4), number(6, 15), number(4, 11)};
    const YPoint place = {number(-9, 48), number(-9, 38)};
    const int radius = number(0, 14);
    // May be empty or hold too few points for an area.
    std::vector<YPoint> points(number(0, 9));
    for (YPoint& point : points) point = {number(-9, 48), number(-9, 38)};
    const int kind = i % 9;
    // Is called twice in each round and must draw the same both times, so the random values are
    // chosen before it. The number(0, 0) in case 4 still advances the generator, but can only give
    // 0.
    const auto draw = [&](YDrawer& drawer) {
      switch (kind) {
        case 0:
          return drawer.FillRectangle(rect, color, op);
        case 1:
          return drawer.Rectangle(rect, color, op);
        case 2:
          return drawer.BitBlt(rect, source, place, color.alpha, op);
        case 3:
          return drawer.PatBlt(rect, source, part, color.alpha, op);
        case 4:
          // This kind comes up at i = 4, 13, 22 and so on, by turns even and odd, so both masks
          // get used.
          return drawer.AlphaMask(rect, i % 2 ? mask : withRuns, {number(0, 0), 1}, color, op);
        case 5:
          return drawer.Circle(place, radius, color, op);
        case 6:
          return drawer.RoundRectangle(rect, radius, color, op);
        case 7:
          return drawer.FillPolygon(points, color, op);
        default:
          return drawer.AlignedTextOut(font, rect, "Wide stereo", 2, color, op);
      }
    };
    // Both pictures start from the same noise, so blending sees the same pixels below and a
    // difference can only come from the clip rectangle.
    const YBitmap before = noise(size);
    YBitmap whole, clipped;
    whole.Assign(before);
    clipped.Assign(before);
    const YRect clip = YRect{number(-5, 39), number(-5, 29), number(0, 45), number(0, 35)};
    clipped.SetClipRect(clip);
    YDrawerToYBitmap toWhole(whole), toClipped(clipped);
    draw(toWhole);
    draw(toClipped);
    for (int32_t y = 0; y < size.y; ++y) {
      for (int32_t x = 0; x < size.x; ++x) {
        // Outside the clip rectangle the noise must be untouched. An inverted clip rectangle holds
        // no pixel, so then nothing at all may change.
        const YBitmap& expected = clip.Contains({x, y}) ? whole : before;
        ASSERT_EQ(std::as_const(clipped).Row(y)[x], expected.Row(y)[x])
            << "kind " << kind << " at " << x << ", " << y;
      }
    }
  }
}

TEST(BitmapDrawer, BlendsNativelyWithoutLoss) {
  YBitmap target = Filled({8, 8}, {40, 40, 40, 255}, true);
  YBitmap source = Filled({4, 4}, {200, 200, 200, 128});
  YDrawerToYBitmap drawer(target);
  // Starting at column -2 makes source column 2 land on column 0. Each value is 200 * 128 / 255 =
  // 100 from the source plus 40 * 127 / 255 = 20 from below.
  drawer.BitBlt({-2, 0, 7, 1}, source, {0, 0}, 255, YColorOp::AlphaBlend);
  EXPECT_THAT(Blues(target), ElementsAre(120, 120, 40, 40, 40, 40, 40, 40));
  EXPECT_EQ(target.Row(0)[0].alpha, 255);
  // Pixels that change are seen at the next blit.
  source.Row(0)[0] = {200, 200, 200, 0};
  drawer.BitBlt({0, 4, 7, 4}, source, {0, 0}, 255, YColorOp::AlphaBlend);
  EXPECT_THAT(Blues(target, 4), ElementsAre(40, 120, 120, 120, 40, 40, 40, 40));
  // Scaling never reads beside the source rectangle.
  YBitmap parts = Filled({9, 3}, {255, 0, 0, 255});
  for (int32_t y = 0; y < 3; ++y) std::fill_n(parts.Row(y) + 3, 3, YColor{0, 0, 100, 255});
  // The middle three columns have no blue and both sides are full of it, so any blue in the result
  // was read from outside the rectangle.
  drawer.StretchBlt(target.Bounds(), parts, {3, 0, 5, 2}, 255, YColorOp::AlphaBlend);
  EXPECT_THAT(Blues(target, 3), ElementsAreArray(std::vector<int>(8, 0)));
}

TEST(BitmapDrawer, ClipsNativePicturesWithoutMovingThem) {
  const YBitmap source = Numbered({12, 12});
  const YRect part = {1, 2, 5, 7};
  // The first rectangle sticks out on the left and top and enlarges the part; the second is 3 x 3
  // and shrinks it. The clip rectangle cuts the first column and row off the second.
  for (const YRect& rect : {YRect{-3, -4, 27, 25}, {3, 2, 5, 4}}) {
    for (const YBitmapFill fill : {YBitmapFill::Stretch, YBitmapFill::HPattern,
                                   YBitmapFill::VPattern, YBitmapFill::Pattern}) {
      YBitmap whole({30, 30}, true), clipped({30, 30}, true);
      const YRect clip = {4, 3, 22, 21};
      clipped.SetClipRect(clip);
      YDrawerToYBitmap(whole).DrawBitmapFill(rect, source, part, fill, 200, YColorOp::AlphaBlend);
      YDrawerToYBitmap(clipped).DrawBitmapFill(rect, source, part, fill, 200, YColorOp::AlphaBlend);
      for (int32_t y = 0; y < 30; ++y) {
        for (int32_t x = 0; x < 30; ++x) {
          // Scaling or tiling only the visible piece would shift the pixels, so they are compared
          // with those of the unclipped picture.
          const YColor expected = clip.Contains({x, y}) ? whole.Row(y)[x] : YColor{0, 0, 0, 0};
          ASSERT_EQ(clipped.Row(y)[x], expected)
              << static_cast<int>(fill) << ": " << x << ", " << y;
        }
      }
    }
  }
}

TEST(BitmapDrawer, DrawsOpaqueShapesNatively) {
  YBitmap target = Filled({12, 12}, {0, 0, 0, 0}, true);
  YDrawerToYBitmap plain(target);
  plain.Rectangle({0, 0, 11, 11}, kWhite.WithAlpha(240), YColorOp::AlphaBlend);
  // The outline comes out fully opaque in spite of its alpha of 240.
  EXPECT_EQ(target.Row(0)[0], kWhite);
  plain.FillCircle({5, 5}, 2, kWhite.WithAlpha(240), YColorOp::AlphaBlend);
  // The plain drawer leaves the alpha of the target at 0 here; the same call on a native drawer
  // below writes opaque white.
  EXPECT_EQ(target.Row(5)[5].alpha, 0);
  YDrawerToYBitmap native(target, true);
  native.FillCircle({5, 5}, 2, kWhite.WithAlpha(240), YColorOp::AlphaBlend);
  EXPECT_EQ(target.Row(5)[5], kWhite);
  // A native polyline is closed and leaves the pen.
  target.penPosition = {7, 7};
  const YPoint points[] = {{1, 9}, {9, 9}, {1, 1}};
  native.PolyLine(points, {0, 0, 9, 255}, YColorOp::Copy);
  // 1, 5 lies on the edge from the last point back to the first, which only a closed line draws.
  EXPECT_EQ(target.Row(5)[1], (YColor{0, 0, 9, 255}));
  EXPECT_EQ(target.penPosition, (YPoint{7, 7}));
}

}  // namespace
