#include <pixman.h>

#include <memory>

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
  const YColor* first = pixels + ptrdiff_t{part.top} * stride + part.left;
  auto* bits = reinterpret_cast<uint32_t*>(const_cast<YColor*>(first));
  Image image(pixman_image_create_bits_no_clear(PIXMAN_a8r8g8b8, part.Width(), part.Height(), bits,
                                                stride * 4));
  if (!image) throw YException(Translate("GDI operation error."), YErrorDrawing);
  return image;
}

/// Cuts a source at the edges of its bitmap, and what it fills in proportion. False when nothing is
/// left.
bool ClipSource(const YRect& bounds, YRect& rect, YRect& sourceRect) {
  const YRect part = sourceRect & bounds;
  if (part.IsEmpty() || rect.IsEmpty()) return false;
  const auto clipAxis = [](int32_t& first, int32_t& last, int64_t whole, int64_t end, int64_t from,
                           int64_t to) {
    const int64_t start = first;
    const int64_t size = last - start + 1;
    first = static_cast<int32_t>(start + (from - whole) * size / (end - whole + 1));
    last = static_cast<int32_t>(start + (to - whole + 1) * size / (end - whole + 1) - 1);
  };
  clipAxis(rect.left, rect.right, sourceRect.left, sourceRect.right, part.left, part.right);
  clipAxis(rect.top, rect.bottom, sourceRect.top, sourceRect.bottom, part.top, part.bottom);
  sourceRect = part;
  return !rect.IsEmpty();
}

void SetScale(pixman_image_t* image, YPoint from, YPoint to) {
  if (from == to) return;
  const auto ratio = [](int32_t a, int32_t b) {
    return pixman_double_to_fixed(static_cast<double>(a) / b);
  };
  pixman_transform_t transform;
  pixman_transform_init_scale(&transform, ratio(from.x, to.x), ratio(from.y, to.y));
  pixman_image_set_transform(image, &transform);
  pixman_image_set_filter(image, PIXMAN_FILTER_BILINEAR, nullptr, 0);
  pixman_image_set_repeat(image, PIXMAN_REPEAT_PAD);
}

/// Draws on the part of `rect` that is visible. The source begins at its top left corner.
void Composite(pixman_op_t op, YBitmap& target, const YRect& rect, pixman_image_t* source,
               uint8_t alpha) {
  const YRect visible = rect & target.GetClipRect();
  if (visible.IsEmpty()) return;
  const Image image = MakeImage(target.Pixels(), target.Width(), target.Bounds());
  Image mask;
  if (alpha < 255) {
    const pixman_color_t color = {0, 0, 0, static_cast<uint16_t>(alpha * 257)};
    mask.reset(pixman_image_create_solid_fill(&color));
  }
  pixman_image_composite32(op, source, mask.get(), image.get(), visible.left - rect.left,
                           visible.top - rect.top, 0, 0, visible.left, visible.top, visible.Width(),
                           visible.Height());
}

}  // namespace

void BlendNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect,
                 uint8_t alpha) {
  if (!ClipSource(source.Bounds(), rect, sourceRect)) return;
  const Image image = MakeImage(source.PremultipliedPixels(), source.Width(), sourceRect);
  SetScale(image.get(), sourceRect.Size(), rect.Size());
  Composite(PIXMAN_OP_OVER, target, rect, image.get(), alpha);
}

void BlendNativePattern(YBitmap& target, const YRect& rect, const YBitmap& source,
                        const YRect& sourceRect, uint8_t alpha) {
  const YRect tile = sourceRect & source.Bounds();
  if (tile.IsEmpty()) return;
  const Image image = MakeImage(source.PremultipliedPixels(), source.Width(), tile);
  pixman_image_set_repeat(image.get(), PIXMAN_REPEAT_NORMAL);
  Composite(PIXMAN_OP_OVER, target, rect, image.get(), alpha);
}

void CopyNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect) {
  if (!ClipSource(source.Bounds(), rect, sourceRect)) return;
  const Image image = MakeImage(source.Pixels(), source.Width(), sourceRect);
  SetScale(image.get(), sourceRect.Size(), rect.Size());
  Composite(PIXMAN_OP_SRC, target, rect, image.get(), 255);
}
