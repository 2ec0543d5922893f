#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "core/object.h"
#include "core/object_slot.h"
#include "gui/draw/color.h"
#include "gui/draw/geometry.h"

/// A picture in memory: what every control draws into, what image files load into and what every
/// blit takes its pixels from. Rows lie top-down without gaps. An empty bitmap stands for "no
/// picture": drawing it draws nothing.
///
/// A picture from a file with a palette keeps its 8-bit indices, so that filters and writers see
/// the palette. Blits read such a bitmap through `Pixels`, too.
class YBitmap : public YObject {
 public:
  using Palette = std::array<YColor, 256>;

  YBitmap() = default;
  /// A native bitmap is one that windows draw on: shapes and blits then take the fast road, whose
  /// rounding may differ from that of the sixteen colour operations.
  explicit YBitmap(YPoint size, bool native = false) { CreateSystemBitmap(size, native); }
  YBitmap(YBitmap&& other) noexcept { *this = std::move(other); }
  YBitmap& operator=(YBitmap&& other) noexcept;

  int32_t Width() const { return size_.x; }
  int32_t Height() const { return size_.y; }
  YPoint Size() const { return size_; }
  YRect Bounds() const { return YRect::OfSize(size_); }
  bool IsEmpty() const { return size_.x < 1; }
  bool IsNative() const { return native_; }
  bool IsIndexed() const { return !indices_.empty(); }

  /// No kernel draws outside the clip rectangle, which never leaves the bitmap and may be empty.
  const YRect& GetClipRect() const { return clip_; }
  void SetClipRect(const YRect& clip) { clip_ = clip & Bounds(); }

  /// Makes a bitmap of that size with transparent pixels. One that has the size already keeps its
  /// pixels.
  void CreateSystemBitmap(YPoint size, bool native);
  void CreateIndexedSystemBitmap(YPoint size, const Palette& palette);
  /// Becomes a copy of the size and the pixels of `source`, not of what is attached to it.
  void Assign(const YBitmap& source);
  /// Scales what it holds to a new size.
  void CreateScaledCopy(YPoint size);
  /// Copies whole pixels, their alpha included, from `sourcePoint` on.
  void CopyRectangle(YRect rect, const YBitmap& source, YPoint sourcePoint);
  void Release();

  /// The pixels, row by row; the pixel (x, y) stands at y * width + x. Whoever keeps this pointer
  /// and changes pixels calls `YDrawerToYBitmap::UpdateBitmap` before the bitmap is drawn again.
  YColor* Pixels() {
    isPremultiplied_ = false;
    return const_cast<YColor*>(std::as_const(*this).Pixels());
  }
  const YColor* Pixels() const {
    if (pixels_.empty() && IsIndexed()) ExpandIndices();
    return pixels_.data();
  }
  YColor* Row(int32_t y) { return Pixels() + Offset(y); }
  const YColor* Row(int32_t y) const { return Pixels() + Offset(y); }

  /// Of an indexed bitmap: one byte a pixel, and the colours that they stand for.
  std::span<const uint8_t> Indices() const { return indices_; }
  const Palette& GetPalette() const { return palette_.front(); }
  std::span<uint8_t> Indices();
  Palette& GetPalette();

  /// The pixels with their colours multiplied by their alpha. They are made at their first use and
  /// kept until somebody asks for pixels to change.
  const YColor* PremultipliedPixels() const;
  void ForgetPremultipliedPixels() { isPremultiplied_ = false; }

  /// Where the next line begins. All drawers onto this bitmap share it.
  YPoint penPosition;
  YPointF penPositionF;

  YObjectSlots<8> slots;

 private:
  ptrdiff_t Offset(int32_t y) const { return static_cast<ptrdiff_t>(y) * size_.x; }
  void ExpandIndices() const;
  void ForgetExpandedPixels() {
    pixels_.clear();
    isPremultiplied_ = false;
  }

  YPoint size_;
  YRect clip_;
  bool native_ = false;
  // Of an indexed bitmap, these are made from the indices when somebody reads them.
  mutable std::vector<YColor> pixels_;
  mutable std::vector<YColor> premultiplied_;
  mutable bool isPremultiplied_ = false;
  std::vector<uint8_t> indices_;
  std::vector<Palette> palette_;
};
