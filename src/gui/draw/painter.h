#pragma once

#include <algorithm>
#include <cstdint>

#include "gui/draw/bitmap.h"
#include "gui/draw/pixel_rules.h"

/// A colour on its way onto a bitmap by one of the colour operations. Every shape consists of the
/// pixels, rows and columns drawn here; what lies outside the clip rectangle is left out.
class YPainter {
 public:
  YPainter(YBitmap& target, YColor color, const YPixelRule& rule)
      : pixels_(target.Pixels()),
        width_(target.Width()),
        clip_(target.GetClipRect()),
        color_(color),
        rule_(rule) {}

  const YRect& GetClipRect() const { return clip_; }

  void Plot(int32_t x, int32_t y, int32_t coverage = 255) const {
    if (clip_.Contains({x, y})) rule_.plot(At(x, y), color_, static_cast<uint8_t>(coverage));
  }
  /// From `first` to `last`, both included; nothing when they are in reverse order.
  void DrawRow(int32_t first, int32_t last, int32_t y) const {
    if (y < clip_.top || y > clip_.bottom) return;
    first = std::max(first, clip_.left);
    last = std::min(last, clip_.right);
    if (first <= last) rule_.fill(At(first, y), last - first + 1, color_, 255);
  }
  void DrawColumn(int32_t x, int32_t first, int32_t last) const {
    if (x < clip_.left || x > clip_.right) return;
    last = std::min(last, clip_.bottom);
    for (int32_t y = std::max(first, clip_.top); y <= last; ++y) {
      rule_.plot(At(x, y), color_, 255);
    }
  }
  void DrawMaskRow(int32_t x, int32_t y, const uint8_t* coverage, int32_t count) const {
    rule_.mask(At(x, y), coverage, count, color_);
  }

 private:
  YColor* At(int32_t x, int32_t y) const { return pixels_ + ptrdiff_t{y} * width_ + x; }

  YColor* pixels_;
  int32_t width_;
  YRect clip_;
  YColor color_;
  const YPixelRule& rule_;
};
