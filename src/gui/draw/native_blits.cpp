/*
 * Blends and copies parts of bitmaps with pixman, scaled or repeated on each axis. `BlendNative`
 * chooses between a pattern, bands and a stretched picture, and each path ends in `Composite`,
 * which cuts to the target's clip rectangle. Blending reads premultiplied pixels, while
 * `CopyNative` takes them as they are. The images only wrap the memory of the bitmaps, so these
 * have to outlive them.
 */
#include <pixman.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>
#include <span>

#include "gui/draw/blits.h"
#include "text/exception.h"
#include "text/translation.h"

namespace {

struct ImageDeleter {
  void operator()(pixman_image_t* image) const { pixman_image_unref(image); }
};
using Image = std::unique_ptr<pixman_image_t, ImageDeleter>;

/// A part of a bitmap as an image of its own, so that no filter reads beside it.
Image MakeImage(const YColor* pixels, int32_t stride, const YRect& part) {
  // The part must lie within the bitmap, as nothing here checks it. `stride` counts pixels, but
  // pixman wants bytes, hence the 4 below.
  const YColor* first = pixels + ptrdiff_t{part.top} * stride + part.left;
  auto* bits = reinterpret_cast<uint32_t*>(const_cast<YColor*>(first));
  Image image(pixman_image_create_bits_no_clear(PIXMAN_a8r8g8b8, part.Width(), part.Height(), bits,
                                                stride * 4));
  if (!image) throw YException(Translate("GDI operation error."), YErrorCode::Drawing);
  return image;
}

/// Cuts a source at the edges of its bitmap, and what it fills in proportion.
bool ClipSource(const YRect& bounds, YRect& rect, YRect& sourceRect) {
  const YRect part = sourceRect & bounds;
  if (part.IsEmpty() || rect.IsEmpty()) return false;
  const auto clipAxis = [](int32_t& first, int32_t& last, int64_t whole, int64_t end, int64_t from,
                           int64_t to) {
    // Both ends are computed from the old start and size, so these are saved before `first`
    // changes. If a source from -5 to 4 fills 0 to 99 and is cut to 0 to 4, it fills 50 to 99.
    const int64_t start = first;
    const int64_t size = last - start + 1;
    first = static_cast<int32_t>(start + (from - whole) * size / (end - whole + 1));
    last = static_cast<int32_t>(start + (to - whole + 1) * size / (end - whole + 1) - 1);
  };
  clipAxis(rect.left, rect.right, sourceRect.left, sourceRect.right, part.left, part.right);
  clipAxis(rect.top, rect.bottom, sourceRect.top, sourceRect.bottom, part.top, part.bottom);
  sourceRect = part;
  // A small remainder can round to nothing: 2 of 10 source pixels on a target 2 wide leave no
  // pixel.
  return !rect.IsEmpty();
}

/// Scales a picture without losing pixels: those that meet where it becomes smaller are averaged.
void SetScale(pixman_image_t* image, YPoint from, YPoint to) {
  // Without a transform pixman copies pixel for pixel.
  if (from == to) return;
  const auto ratio = [](int32_t a, int32_t b) {
    // The transform leads from target to source, so halving a picture gives 2.0. The cap keeps the
    // ratio within the 16.16 format.
    return pixman_double_to_fixed(std::min(static_cast<double>(a) / b, 32767.0));
  };
  const pixman_fixed_t x = ratio(from.x, to.x);
  const pixman_fixed_t y = ratio(from.y, to.y);
  pixman_transform_t transform;
  pixman_transform_init_scale(&transform, x, y);
  pixman_image_set_transform(image, &transform);
  // Filters reach beyond the border; repeating the outermost pixels there keeps the edges from
  // fading into transparency.
  pixman_image_set_repeat(image, PIXMAN_REPEAT_PAD);

  // Mixing neighbours does until more than a third of them would be passed over.
  constexpr pixman_fixed_t kSmaller = pixman_double_to_fixed(4.0 / 3);
  if (std::max(x, y) <= kSmaller) {
    pixman_image_set_filter(image, PIXMAN_FILTER_BILINEAR, nullptr, 0);
    return;
  }
  // Each axis is judged by itself: one that shrinks a lot is averaged by boxes, while the other is
  // still interpolated between neighbours.
  const auto shape = [](pixman_fixed_t scale) {
    return scale > kSmaller ? PIXMAN_KERNEL_BOX : PIXMAN_KERNEL_LINEAR;
  };
  const auto sampling = [](pixman_fixed_t scale) {
    return scale > kSmaller ? PIXMAN_KERNEL_BOX : PIXMAN_KERNEL_IMPULSE;
  };
  int count = 0;
  const std::unique_ptr<pixman_fixed_t, decltype(&std::free)> filter(
      pixman_filter_create_separable_convolution(&count, x, y, shape(x), shape(y), sampling(x),
                                                 sampling(y), 4, 4),
      &std::free);
  // Pixman copies the filter values, so `filter` may be freed on return.
  pixman_image_set_filter(image, PIXMAN_FILTER_SEPARABLE_CONVOLUTION, filter.get(), count);
}

/// Draws on the part of `rect` that is visible. The source begins at its top left corner.
void Composite(pixman_op_t op, YBitmap& target, const YRect& rect, pixman_image_t* source,
               uint8_t alpha) {
  const YRect visible = rect & target.GetClipRect();
  if (visible.IsEmpty()) return;
  const Image image = MakeImage(target.Pixels(), target.Width(), target.Bounds());
  Image mask;
  if (alpha < 255) {
    // 257 spreads 8 bits over 16, so that 255 becomes 65535. Only the alpha of the mask counts.
    const pixman_color_t color = {0, 0, 0, static_cast<uint16_t>(alpha * 257)};
    mask.reset(pixman_image_create_solid_fill(&color));
  }
  // What the clip hides at the left and top is skipped in the source too: with `rect.left` at -10
  // and a clip from 0, drawing begins at source column 10.
  pixman_image_composite32(op, source, mask.get(), image.get(), visible.left - rect.left,
                           visible.top - rect.top, 0, 0, visible.left, visible.top, visible.Width(),
                           visible.Height());
}

/// The colour of a part that has only one, such as the middle of a frame.
std::optional<YColor> FindOnlyColor(const YColor* pixels, int32_t stride, const YRect& part) {
  // Reads a pixel at once, so the part must not be empty.
  const YColor first = pixels[ptrdiff_t{part.top} * stride + part.left];
  for (int32_t y = part.top; y <= part.bottom; ++y) {
    const YColor* const row = pixels + ptrdiff_t{y} * stride;
    if (!std::all_of(row + part.left, row + part.right + 1,
                     [=](YColor color) { return color == first; })) {
      return {};
    }
  }
  return first;
}

void BlendStretched(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect,
                    uint8_t alpha) {
  // Has to come first: it keeps the reads below inside the bitmap and moves `rect` to where the
  // remaining source belongs.
  if (!ClipSource(source.Bounds(), rect, sourceRect)) return;
  const YColor* const pixels = source.PremultipliedPixels();
  Image image;
  // A single colour looks the same at any scale, so it needs neither image nor filter.
  if (const auto color = FindOnlyColor(pixels, source.Width(), sourceRect)) {
    const auto wide = [](uint8_t channel) { return static_cast<uint16_t>(channel * 257); };
    const pixman_color_t solid = {wide(color->red), wide(color->green), wide(color->blue),
                                  wide(color->alpha)};
    image.reset(pixman_image_create_solid_fill(&solid));
  } else {
    image = MakeImage(pixels, source.Width(), sourceRect);
    SetScale(image.get(), sourceRect.Size(), rect.Size());
  }
  Composite(PIXMAN_OP_OVER, target, rect, image.get(), alpha);
}

void BlendPattern(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& tile,
                  uint8_t alpha) {
  const Image image = MakeImage(source.PremultipliedPixels(), source.Width(), tile);
  // The tiles are counted from the corner of `rect`, not of the clip, so the pattern stays in
  // place when only a part is redrawn.
  pixman_image_set_repeat(image.get(), PIXMAN_REPEAT_NORMAL);
  Composite(PIXMAN_OP_OVER, target, rect, image.get(), alpha);
}

/// Repeats along the axis with the sides `first` and `last`, and cuts the last band.
void BlendBands(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& part,
                int32_t YRect::*first, int32_t YRect::*last, uint8_t alpha) {
  const int64_t size = int64_t{part.*last} - part.*first + 1;
  const YRect& clip = target.GetClipRect();
  // Skips whole bands before the clip and keeps the rhythm: with a band of 16, a `rect` from 0 and
  // a clip from 40, two are skipped and drawing starts at 32.
  const int64_t hidden = std::max(int64_t{clip.*first} - rect.*first, int64_t{0}) / size;
  const int32_t end = std::min(rect.*last, clip.*last);
  YRect band = rect;
  YRect from = part;
  for (int64_t at = rect.*first + hidden * size; at <= end; at += size) {
    band.*first = static_cast<int32_t>(at);
    band.*last = static_cast<int32_t>(std::min<int64_t>(at + size - 1, rect.*last));
    // The source is cut as far as the band, so nothing is scaled along this axis: a `rect` of 40
    // with bands of 16 ends with 8 pixels from the start of the part.
    from.*last = part.*first + band.*last - band.*first;
    BlendStretched(target, band, source, from, alpha);
  }
}

}  // namespace

void BlendNative(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                 YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha) {
  const YRect inside = sourceRect & source.Bounds();
  if (inside.IsEmpty()) return;
  if (horizontal == YBlitAxis::Repeat && vertical == YBlitAxis::Repeat) {
    BlendPattern(target, rect, source, inside, alpha);
  } else if (horizontal == YBlitAxis::Repeat) {
    // Only the repeated axis gets the cut sides. The stretched one keeps the full source, from
    // which `ClipSource` works out the proportion.
    BlendBands(target, rect, source, {inside.left, sourceRect.top, inside.right, sourceRect.bottom},
               &YRect::left, &YRect::right, alpha);
  } else if (vertical == YBlitAxis::Repeat) {
    BlendBands(target, rect, source, {sourceRect.left, inside.top, sourceRect.right, inside.bottom},
               &YRect::top, &YRect::bottom, alpha);
  } else {
    BlendStretched(target, rect, source, sourceRect, alpha);
  }
}

void CopyNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect) {
  if (!ClipSource(source.Bounds(), rect, sourceRect)) return;
  const Image image = MakeImage(source.Pixels(), source.Width(), sourceRect);
  SetScale(image.get(), sourceRect.Size(), rect.Size());
  // Replaces the target including its alpha, instead of blending over it.
  Composite(PIXMAN_OP_SRC, target, rect, image.get(), 255);
}

void CopySmaller(YBitmap& target, const YBitmap& source) {
  // Multiplied by their alpha, transparent pixels don't colour their neighbours.
  const Image image = MakeImage(source.PremultipliedPixels(), source.Width(), source.Bounds());
  SetScale(image.get(), source.Size(), target.Size());
  Composite(PIXMAN_OP_SRC, target, target.Bounds(), image.get(), 255);
  // Undoes the multiplication for the whole target, so the clip rectangle must cover all of it:
  // pixels that `Composite` left alone would be divided as well.
  const std::span pixels(target.Pixels(), static_cast<size_t>(target.Width()) * target.Height());
  for (YColor& pixel : pixels) {
    if (pixel.alpha == 0) continue;
    const auto divide = [alpha = pixel.alpha](int32_t channel) {
      // Rounds to nearest: channel 64 at alpha 128 becomes 128. The limit catches a channel that
      // rounding left above its alpha.
      return static_cast<uint8_t>(std::min((channel * 255 + alpha / 2) / alpha, 255));
    };
    pixel = {divide(pixel.blue), divide(pixel.green), divide(pixel.red), pixel.alpha};
  }
}
