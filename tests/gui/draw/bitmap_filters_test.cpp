/*
 * Runs the colour filters over small bitmaps of one colour and checks single pixels. The filters
 * change the bitmap in place, so each later call in a test starts from the result of the one
 * before. Alpha stays as it was except when smoothing.
 */
#include "gui/draw/bitmap_filters.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

YBitmap Filled(YColor color) {
  YBitmap bitmap({5, 4});
  std::fill_n(bitmap.Pixels(), 20, color);
  return bitmap;
}

TEST(BitmapFilters, ChangeContrastInsideTheClipRectangle) {
  YBitmap bitmap = Filled({27, 127, 227, 9});
  bitmap.SetClipRect({1, 1, 2, 2});
  ChangeBitmapContrast(bitmap, 510, 10);
  // Values move away from 127 by 510 / 255 = 2, then 10 is added: 27 gives -63 and is held at 0,
  // while 227 gives 337 and is held at 255.
  EXPECT_EQ(bitmap.Row(1)[1], (YColor{0, 137, 255, 9}));
  EXPECT_EQ(bitmap.Row(0)[0], (YColor{27, 127, 227, 9}));
  // The product with the largest contrast doesn't fit 32 bits.
  ChangeBitmapContrast(bitmap, std::numeric_limits<int32_t>::max(), 0);
  EXPECT_EQ(bitmap.Row(1)[1], (YColor{0, 255, 255, 9}));
}

TEST(BitmapFilters, ChangeSaturation) {
  YBitmap bitmap = Filled({50, 100, 200, 9});
  ChangeBitmapSaturation(bitmap, 0, 0);
  // Without saturation all colours take the largest value.
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{200, 200, 200, 9}));
  ChangeBitmapSaturation(bitmap, 255, 1);
  // Grey has no hue and turns red.
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{0, 0, 200, 9}));
  ChangeBitmapSaturation(bitmap, 0, std::numeric_limits<float>::quiet_NaN());
  // A factor that isn't a number acts like 0 here.
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{200, 200, 200, 9}));
}

TEST(BitmapFilters, ColorizeByAlpha) {
  YBitmap bitmap = Filled({50, 100, 200, 9});
  ColorizeBitmapHue(bitmap, {255, 0, 0, 0});
  // Even without any effect, rounding takes one.
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{49, 99, 199, 9}));
  // The hue of blue with the saturation and brightness that were there.
  ColorizeBitmapHue(bitmap, {255, 0, 0, 255});
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{198, 50, 48, 9}));
  ColorizeBitmapHueSaturation(bitmap, {0, 0, 90, 255});
  // Only hue and saturation come from the colour; its brightness of 90 is ignored.
  EXPECT_EQ(bitmap.Row(3)[4], (YColor{0, 0, 197, 9}));

  YBitmap::Palette palette{};
  palette[3] = {50, 100, 200, 9};
  YBitmap indexed;
  indexed.CreateIndexedSystemBitmap({5, 4}, palette);
  ColorizeBitmapHueSaturation(indexed, {0, 0, 90, 255});
  // Indexed bitmaps change in their palette.
  EXPECT_EQ(indexed.GetPalette()[3], (YColor{0, 0, 199, 9}));
}

TEST(BitmapFilters, SmoothAllButTheBorder) {
  YBitmap bitmap = Filled({200, 200, 200, 200});
  SmoothBitmap(bitmap, 0.2f);
  EXPECT_EQ(bitmap.Row(0)[0].red, 200);
  EXPECT_EQ(bitmap.Row(1)[1], (YColor{199, 199, 199, 199}));
  YBitmap small({2, 9});
  // Two columns are all border, leaving nothing to smooth.
  SmoothBitmap(small, 0.2f);
}

}  // namespace
