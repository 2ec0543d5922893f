/*
 * Changes the colours of a picture in place. The saturation and hue filters turn each colour into
 * HSV and back, and work on the palette where there is one, otherwise on all pixels, whatever the
 * clip rectangle. Contrast leaves indexed pictures alone and keeps to the clip, while smoothing
 * mixes each inner pixel with its neighbours.
 */
#include "gui/draw/bitmap_filters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "gui/draw/hsv.h"

namespace {

/// Replaces each colour of the palette, or each pixel where there is no palette.
template <class Change>
void ChangeColors(YBitmap& bitmap, Change&& change) {
  // Asking for the writable palette also drops the expanded pixels, so the next reader sees the
  // new colours.
  const std::span<YColor> colors =
      bitmap.IsIndexed()
          ? std::span<YColor>(bitmap.GetPalette())
          : std::span(bitmap.Pixels(), static_cast<size_t>(bitmap.Width()) * bitmap.Height());
  std::transform(colors.begin(), colors.end(), colors.begin(), change);
}

uint8_t ToByte(int64_t value) {
  return static_cast<uint8_t>(std::clamp<int64_t>(value, 0, 255));
}

/// `other` weighted by `alpha`, with the alpha of `color`.
YColor Mix(YColor color, YColor other, int32_t alpha) {
  const auto mix = [=](int32_t a, int32_t b) {
    // The shift divides by 256 though the weights add up to 255, so even an `alpha` of 0 turns 200
    // into 199.
    return static_cast<uint8_t>((a * (255 - alpha) + b * alpha) >> 8);
  };
  return {mix(color.blue, other.blue), mix(color.green, other.green), mix(color.red, other.red),
          color.alpha};
}

}  // namespace

void ChangeBitmapContrast(YBitmap& bitmap, int32_t contrast, int32_t brightness) {
  if (bitmap.IsIndexed()) return;
  std::array<uint8_t, 256> changed;
  for (int32_t i = 0; i < 256; ++i) {
    // A contrast of 255 with a brightness of 0 changes nothing. With 510, the value 200 becomes 73
    // * 2 + 127 = 273, which is cut to 255.
    changed[i] = ToByte(int64_t{i - 127} * contrast / 255 + brightness + 127);
  }
  const YRect& clip = bitmap.GetClipRect();
  for (int32_t y = clip.top; y <= clip.bottom; ++y) {
    YColor* row = bitmap.Row(y);
    for (int32_t x = clip.left; x <= clip.right; ++x) {
      row[x] = {changed[row[x].blue], changed[row[x].green], changed[row[x].red], row[x].alpha};
    }
  }
}

void ChangeBitmapSaturation(YBitmap& bitmap, int32_t offset, float factor) {
  std::array<uint8_t, 256> changed;
  for (int32_t i = 0; i < 256; ++i) {
    // Skins hold any number; what is no number at all counts as the least.
    const float scaled = std::fmin(std::fmax(static_cast<float>(i) * factor, -1e9f), 1e9f);
    // The limits above keep this conversion defined, as a float outside the integer's range has no
    // defined result. A factor of 1.5 and an offset of 10 turn 100 into 160.
    changed[i] = ToByte(static_cast<int64_t>(scaled) + offset);
  }
  ChangeColors(bitmap, [&](YColor color) {
    YHSV hsv = ConvertRGBToHSV(color);
    hsv.saturation = changed[hsv.saturation];
    return ConvertHSVToRGB(hsv, color.alpha);
  });
}

void ColorizeBitmapHue(YBitmap& bitmap, YColor color) {
  const uint8_t hue = ConvertRGBToHSV(color).hue;
  ChangeColors(bitmap, [=](YColor old) {
    const YHSV hsv = ConvertRGBToHSV(old);
    // Only the hue comes from `color`; its alpha says how strongly the new colour replaces the
    // old.
    return Mix(old, ConvertHSVToRGB({hue, hsv.saturation, hsv.value}), color.alpha);
  });
}

void ColorizeBitmapHueSaturation(YBitmap& bitmap, YColor color) {
  const YHSV tint = ConvertRGBToHSV(color);
  ChangeColors(bitmap, [=](YColor old) {
    return Mix(old, ConvertHSVToRGB({tint.hue, tint.saturation, GetBrightness(old)}), color.alpha);
  });
}

void SmoothBitmap(YBitmap& bitmap, float weight) {
  const int32_t share = static_cast<uint8_t>(static_cast<int32_t>(weight * 255.0f));
  const int32_t width = bitmap.Width();
  // The border is left out because its pixels lack a neighbour, so a picture under three pixels
  // wide or high stays unchanged.
  for (int32_t y = 1; y < bitmap.Height() - 1; ++y) {
    YColor* row = bitmap.Row(y);
    for (int32_t x = 1; x < width - 1; ++x) {
      YColor& pixel = row[x];
      // The pixels above and to the left are already smoothed, those below and to the right are
      // not, so the order of the loops affects the result.
      const YColor &up = row[x - width], &down = row[x + width], &left = row[x - 1],
                   &right = row[x + 1];
      const auto smooth = [&](uint8_t YColor::*byte) {
        // Each neighbour is quartered before adding. Four times 200 gives 200, and with a weight
        // of 0.5, a `share` of 127, a pixel of 100 becomes 38200 >> 8 = 149.
        const int32_t around =
            (up.*byte >> 2) + (down.*byte >> 2) + (left.*byte >> 2) + (right.*byte >> 2);
        return static_cast<uint8_t>((around * share + pixel.*byte * (255 - share)) >> 8);
      };
      pixel = {smooth(&YColor::blue), smooth(&YColor::green), smooth(&YColor::red),
               smooth(&YColor::alpha)};
    }
  }
}
