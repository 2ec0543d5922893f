/*
 * Checks how bitmaps are created, moved, copied, scaled and read through a palette. Numbered
 * bitmaps hold their column in blue and their row in green, so a copied pixel tells where it came
 * from. Clear pixels have alpha 0, which marks what a copy didn't reach.
 */
#include "gui/draw/bitmap.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gui/draw/numbered_bitmap.h"
#include "text/exception.h"

namespace {

constexpr YColor kWhite = {255, 255, 255, 255};

TEST(Bitmap, KeepsPixelsOfTheSameSize) {
  YBitmap bitmap({4, 3});
  EXPECT_EQ(bitmap.Row(2)[3], (YColor{0, 0, 0, 0}));
  bitmap.Row(2)[3] = kWhite;
  bitmap.CreateSystemBitmap({4, 3}, true);
  // Creating a bitmap again in the size it has doesn't clear it.
  EXPECT_EQ(bitmap.Row(2)[3], kWhite);
  bitmap.CreateSystemBitmap({0, 10}, true);
  EXPECT_TRUE(bitmap.IsEmpty());
  // The number of pixels is 2 to the power of 60, whose lower 32 bits are all 0, so a product cut
  // to 32 bits would look like an empty bitmap.
  EXPECT_THROW(bitmap.CreateSystemBitmap({1 << 30, 1 << 30}, true), YException);
  EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(Bitmap, MovesWithAllThatBelongsToIt) {
  YBitmap bitmap = Numbered({4, 3});
  bitmap.slots.InsertSlot(7, 42);
  const YBitmap moved = std::move(bitmap);
  EXPECT_EQ(moved.Row(2)[3], (YColor{3, 2, 0, 255}));
  EXPECT_TRUE(bitmap.IsEmpty());  // NOLINT(bugprone-use-after-move): it must be usable
  // The slots must leave with the pixels, or two bitmaps would claim the same ones.
  EXPECT_EQ(bitmap.slots.FindSlot(7), nullptr);
}

TEST(Bitmap, HoldsItsClipRectangleInside) {
  YBitmap bitmap({100, 50});
  bitmap.SetClipRect({-5, -5, 10000, 10000});
  EXPECT_EQ(bitmap.GetClipRect(), (YRect{0, 0, 99, 49}));
  bitmap.SetClipRect({60, 10, 50, 20});
  // An inverted rectangle stays empty and isn't put in order.
  EXPECT_TRUE(bitmap.GetClipRect().IsEmpty());
}

TEST(Bitmap, CopiesRectanglesFromAnySourcePoint) {
  const YBitmap source = Numbered({10, 4});
  // Gives the first and the last copied column, each followed by the source column found there.
  const auto firstAndLast = [&](const YRect& rect, YPoint sourcePoint) {
    YBitmap target({30, 4});
    target.CopyRectangle(rect, source, sourcePoint);
    std::vector<int> copied;
    for (int32_t x = 0; x < 30; ++x) {
      if (target.Row(0)[x].alpha) copied.insert(copied.end(), {x, target.Row(0)[x].blue});
    }
    if (copied.empty()) return std::vector<int>{};
    return std::vector<int>{copied[0], copied[1], copied[copied.size() - 2], copied.back()};
  };
  using testing::ElementsAre;
  EXPECT_THAT(firstAndLast({5, 0, 8, 3}, {2, 0}), ElementsAre(5, 2, 8, 5));
  // The source begins at -3, so its column 0 lands on 13 and its last, 9, on 22.
  EXPECT_THAT(firstAndLast({10, 0, 29, 3}, {-3, 0}), ElementsAre(13, 0, 22, 9));
  // Cutting four columns off the left moves the source point along with them.
  EXPECT_THAT(firstAndLast({-4, 0, 29, 3}, {0, 0}), ElementsAre(0, 4, 5, 9));
  EXPECT_THAT(firstAndLast({0, 0, 19, 3}, {8, 0}), ElementsAre(0, 8, 1, 9));
  EXPECT_THAT(firstAndLast({0, 0, 19, 3}, {10, 0}), ElementsAre());
  EXPECT_THAT(firstAndLast({9, 0, 5, 3}, {0, 0}), ElementsAre());
  // The width of this rectangle doesn't fit 32 bits, nor does the sum of its edges and the source
  // point.
  EXPECT_THAT(firstAndLast({INT32_MIN, 0, INT32_MAX, 3}, {INT32_MAX, 0}), ElementsAre());
}

TEST(Bitmap, ScrollsWithinItself) {
  // Source and target overlap, so each direction needs its own copying order; otherwise pixels
  // would be overwritten before they are read. The shifts are small enough for every source pixel
  // to lie within the 12 x 9 bitmap.
  for (const YPoint by : {YPoint{0, 2}, {0, -2}, {3, 0}, {-3, 0}, {2, 1}, {-2, -1}}) {
    YBitmap bitmap = Numbered({12, 9});
    const YRect inner = {3, 2, 8, 6};
    bitmap.CopyRectangle(inner, bitmap, inner.TopLeft() - by);
    for (int32_t y = inner.top; y <= inner.bottom; ++y) {
      for (int32_t x = inner.left; x <= inner.right; ++x) {
        ASSERT_EQ(bitmap.Row(y)[x],
                  (YColor{static_cast<uint8_t>(x - by.x), static_cast<uint8_t>(y - by.y), 0, 255}));
      }
    }
  }
}

TEST(Bitmap, MultipliesColorsByTheirAlpha) {
  YBitmap bitmap({5, 1});
  for (int32_t x = 0; x < 5; ++x) bitmap.Row(0)[x] = {200, 100, 50, 128};
  EXPECT_EQ(bitmap.PremultipliedPixels()[4], (YColor{100, 50, 25, 128}));
  bitmap.Row(0)[4] = kWhite;
  // The write through Row must reach the multiplied pixels, although they were asked for before.
  // 255 * 255 / 256 is 254, but alpha itself isn't multiplied.
  EXPECT_EQ(bitmap.PremultipliedPixels()[4], (YColor{254, 254, 254, 255}));
}

TEST(Bitmap, ReadsIndexedPixelsThroughTheirPalette) {
  YBitmap::Palette palette{};
  palette[7] = {10, 20, 30, 40};
  YBitmap indexed;
  indexed.CreateIndexedSystemBitmap({3, 2}, palette);
  // Index 5 is column 2 of row 1, as rows have three pixels.
  indexed.Indices()[5] = 7;
  YBitmap target({3, 2});
  target.CopyRectangle(target.Bounds(), indexed, {});
  EXPECT_EQ(target.Row(1)[2], palette[7]);
  indexed.GetPalette()[7].red = 99;
  EXPECT_EQ(std::as_const(indexed).Row(1)[2].red, 99);
  YBitmap copy;
  copy.Assign(indexed);
  EXPECT_EQ(copy.Indices()[5], 7);
  copy.CreateScaledCopy({6, 4});
  EXPECT_FALSE(copy.IsIndexed());
  // Scaling mixes colours that the palette may not hold, so the result has pixels of its own, each
  // value two lower.
  EXPECT_EQ(copy.Row(3)[5], (YColor{8, 18, 97, 38}));
}

TEST(Bitmap, ScalesWhatItHolds) {
  YBitmap bitmap({2, 1});
  bitmap.Row(0)[0] = {0, 0, 0, 255};
  bitmap.Row(0)[1] = kWhite;
  bitmap.slots.InsertSlot(7, 42);
  bitmap.CreateScaledCopy({3, 1});
  EXPECT_THAT(std::vector<int>({bitmap.Row(0)[0].red, bitmap.Row(0)[1].red, bitmap.Row(0)[2].red}),
              testing::ElementsAre(0, 125, 253));
  EXPECT_EQ(bitmap.Row(0)[1].alpha, 253);
  EXPECT_EQ(bitmap.GetClipRect(), bitmap.Bounds());
  // Slots survive scaling, while the clip rectangle is set anew to the new size.
  EXPECT_NE(bitmap.slots.FindSlot(7), nullptr);
}

TEST(Bitmap, LosesNoPixelsWhenItIsMadeSmaller) {
  YBitmap bitmap({12, 8});
  // One red column in four, and nothing beside it.
  for (int32_t y = 0; y < 8; ++y) {
    for (int32_t x = 1; x < 12; x += 4) bitmap.Row(y)[x] = {0, 0, 240, 255};
  }
  // Each new pixel stands for 4 x 4 old ones with one column filled, so its alpha is 255 / 4.
  // Averaging red without regard to alpha would dim it to 60.
  bitmap.CreateScaledCopy({3, 2});
  for (int32_t x = 0; x < 3; ++x) {
    EXPECT_NEAR(bitmap.Row(1)[x].alpha, 64, 1);
    EXPECT_NEAR(bitmap.Row(1)[x].red, 240, 4) << "transparent pixels have no colour";
  }
}

}  // namespace
