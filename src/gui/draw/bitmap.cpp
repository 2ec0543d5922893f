/*
 * Creates, moves, copies and scales the memory behind a picture, which holds either plain pixels
 * or 8-bit indices with one palette. The plain pixels of an indexed picture and the premultiplied
 * colours are caches, built at their first read and dropped by the calls that hand out writable
 * data they depend on. Creating a bitmap empties it first and sets size and clip last, so a failed
 * allocation leaves an empty picture.
 */
#include "gui/draw/bitmap.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

#include "gui/draw/blits.h"
#include "text/exception.h"
#include "text/translation.h"

namespace {

/// A damaged file may ask for any size; a gigabyte holds every real picture.
template <class Pixel>
void Allocate(std::vector<Pixel>& pixels, YPoint size, Pixel value) {
  constexpr int64_t kMaxPixels = int64_t{1} << 28;
  // Multiplied in 64 bits, since 65536 by 65536 would wrap to 0 in 32 bits and pass the check.
  const int64_t count = int64_t{size.x} * size.y;
  try {
    // Caught just below, so that a size over the limit and a lack of memory reach the caller as
    // the same YException.
    if (count > kMaxPixels) throw std::length_error("too large");
    // What grows once will grow again.
    if (pixels.capacity() > 0 && static_cast<size_t>(count) > pixels.capacity()) {
      // A quarter more than needed: with room for 1000 pixels, a request for 1200 reserves 1500. A
      // first allocation gets no such surplus.
      pixels.reserve(static_cast<size_t>(count + count / 4));
    }
    pixels.resize(static_cast<size_t>(count), value);
  } catch (const std::exception&) {
    throw YException(Translate("Could not create system bitmap with direct access."));
  }
}

}  // namespace

// Leaves `other` an empty bitmap, except that its pens keep their values.
YBitmap& YBitmap::operator=(YBitmap&& other) noexcept {
  if (this == &other) return *this;
  size_ = std::exchange(other.size_, {});
  clip_ = std::exchange(other.clip_, {});
  native_ = std::exchange(other.native_, false);
  pixels_ = std::exchange(other.pixels_, {});
  premultiplied_ = std::exchange(other.premultiplied_, {});
  isPremultiplied_ = std::exchange(other.isPremultiplied_, false);
  indices_ = std::exchange(other.indices_, {});
  palette_ = std::exchange(other.palette_, {});
  penPosition = other.penPosition;
  penPositionF = other.penPositionF;
  slots = std::exchange(other.slots, {});
  return *this;
}

void YBitmap::Release() {
  size_ = {};
  clip_ = {};
  native_ = false;
  pixels_ = {};
  premultiplied_ = {};
  isPremultiplied_ = false;
  indices_ = {};
  palette_ = {};
}

void YBitmap::CreateSystemBitmap(YPoint size, bool native) {
  if (size == size_ && !IsIndexed()) return;
  // A window that is being resized asks for another size at each step. New memory costs more than
  // all that is drawn there, so what there is stays.
  std::vector<YColor> pixels = std::move(pixels_);
  Release();
  if (size.x < 1 || size.y < 1) return;
  // `resize` writes the value only into elements it adds, so old pixels would show through without
  // this.
  pixels.clear();
  Allocate(pixels, size, YColor{0, 0, 0, 0});
  pixels_ = std::move(pixels);
  size_ = size;
  clip_ = Bounds();
  native_ = native;
}

void YBitmap::CreateIndexedSystemBitmap(YPoint size, const Palette& palette) {
  if (size == size_ && IsIndexed()) return;
  Release();
  if (size.x < 1 || size.y < 1) return;
  Allocate(indices_, size, uint8_t{0});
  palette_.assign(1, palette);
  size_ = size;
  clip_ = Bounds();
  native_ = true;
}

void YBitmap::Assign(const YBitmap& source) {
  if (this == &source) return;
  Release();
  pixels_ = source.pixels_;
  indices_ = source.indices_;
  palette_ = source.palette_;
  size_ = source.size_;
  clip_ = Bounds();
}

void YBitmap::CreateScaledCopy(YPoint size) {
  if (size == size_) return;
  if (size == YPoint{}) {
    native_ = false;
    clip_ = Bounds();
    return;
  }
  YBitmap scaled(size, true);
  // One shrinking side is enough: 100 x 50 to 200 x 40 goes this way, too.
  if (size.x < size_.x || size.y < size_.y) {
    CopySmaller(scaled, *this);
  } else {
    BlitPart(scaled, scaled.Bounds(), *this, Bounds(), YBlitAxis::Stretch, YBlitAxis::Stretch, 255,
             *YPixelRule::Find(YColorOp::Copy));
  }
  // Only now may the old pixels go, as the scaling read them. Indices and palette go as well, so
  // the result is never indexed.
  Release();
  pixels_ = std::move(scaled.pixels_);
  size_ = scaled.size_;
  clip_ = Bounds();
  native_ = true;
}

void YBitmap::CopyRectangle(YRect rect, const YBitmap& source, YPoint sourcePoint) {
  if (!ClipBlit(clip_, source.Size(), rect, sourcePoint)) return;
  const YColor* from = source.Row(sourcePoint.y) + sourcePoint.x;
  YColor* to = Row(rect.top) + rect.left;
  ptrdiff_t fromStride = source.Width();
  ptrdiff_t toStride = Width();
  // A picture that moves down within itself is copied from its last row up.
  if (from < to) {
    from += fromStride * (rect.Height() - 1);
    to += toStride * (rect.Height() - 1);
    fromStride = -fromStride;
    toStride = -toStride;
  }
  for (int32_t y = rect.top; y <= rect.bottom; ++y) {
    // Within one bitmap a row may overlap itself when it moves sideways, which `memcpy` would not
    // allow.
    std::memmove(to, from, static_cast<size_t>(rect.Width()) * sizeof(YColor));
    from += fromStride;
    to += toStride;
  }
}

// For indexed bitmaps only, as it clears `pixels_`. Write before the next call of `Pixels`, which
// expands the indices again and misses later changes through the same span.
std::span<uint8_t> YBitmap::Indices() {
  ForgetExpandedPixels();
  return indices_;
}

YBitmap::Palette& YBitmap::GetPalette() {
  ForgetExpandedPixels();
  return palette_.front();
}

void YBitmap::ExpandIndices() const {
  pixels_.resize(indices_.size());
  std::transform(indices_.begin(), indices_.end(), pixels_.begin(),
                 [this](uint8_t index) { return palette_.front()[index]; });
}

const YColor* YBitmap::PremultipliedPixels() const {
  if (isPremultiplied_) return premultiplied_.data();
  // Comes before the count, because this call may be what fills `pixels_` from the indices.
  const YColor* pixels = Pixels();
  const size_t count = pixels_.size();
  premultiplied_.resize(count);
  for (size_t i = 0; i < count; ++i) premultiplied_[i] = {0, 0, 0, pixels[i].alpha};
  // Drawn onto black, a pixel leaves its colours times its alpha.
  YPixelRule::Find(YColorOp::AlphaBlend)
      ->blend(premultiplied_.data(), pixels, static_cast<int32_t>(count), 255);
  isPremultiplied_ = true;
  return premultiplied_.data();
}
