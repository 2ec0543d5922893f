#pragma once

#include <algorithm>
#include <cstdint>

/// Whole pixels. A size is a point, too: width and height.
struct YPoint {
  int32_t x = 0;
  int32_t y = 0;

  friend constexpr bool operator==(YPoint, YPoint) = default;
  friend constexpr YPoint operator+(YPoint a, YPoint b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr YPoint operator-(YPoint a, YPoint b) { return {a.x - b.x, a.y - b.y}; }
  constexpr YPoint& operator+=(YPoint other) { return *this = *this + other; }
  constexpr YPoint& operator-=(YPoint other) { return *this = *this - other; }
};

/// A place between pixels; the pixel (x, y) has its centre at exactly (x, y).
struct YPointF {
  double x = 0;
  double y = 0;

  friend constexpr bool operator==(YPointF, YPointF) = default;
};

/// A rectangle of pixels that includes its right column and its bottom row. What a window system or
/// a library wants to know without them is converted where it is called.
struct YRect {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = -1;
  int32_t bottom = -1;

  static constexpr YRect OfSize(YPoint size) { return {0, 0, size.x - 1, size.y - 1}; }
  static constexpr YRect At(YPoint place, YPoint size) { return OfSize(size) + place; }

  constexpr int32_t Width() const { return right - left + 1; }
  constexpr int32_t Height() const { return bottom - top + 1; }
  constexpr YPoint Size() const { return {Width(), Height()}; }
  constexpr YPoint TopLeft() const { return {left, top}; }
  constexpr bool IsEmpty() const { return right < left || bottom < top; }
  constexpr bool Contains(YPoint point) const {
    return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
  }

  /// What remains within a border on each side.
  constexpr YRect Shrunk(YPoint by) const {
    return {left + by.x, top + by.y, right - by.x, bottom - by.y};
  }
  constexpr YRect Shrunk(int32_t by) const { return Shrunk(YPoint{by, by}); }

  /// Moved just so far that it lies within the area. One that is too large begins where that does.
  constexpr YRect MovedInto(const YRect& area) const {
    return At({std::max(area.left, std::min(left, area.right + 1 - Width())),
               std::max(area.top, std::min(top, area.bottom + 1 - Height()))},
              Size());
  }

  /// Moved into the middle of the area, and no further up or to the left than that begins.
  constexpr YRect CenteredIn(const YRect& area) const {
    return At({(area.left + area.right) / 2 - Width() / 2,
               (area.top + area.bottom) / 2 - Height() / 2},
              Size())
        .MovedInto(area);
  }

  friend constexpr bool operator==(const YRect&, const YRect&) = default;
  friend constexpr YRect operator+(const YRect& rect, YPoint by) {
    return {rect.left + by.x, rect.top + by.y, rect.right + by.x, rect.bottom + by.y};
  }
  friend constexpr YRect operator-(const YRect& rect, YPoint by) {
    return rect + YPoint{-by.x, -by.y};
  }
  /// What both have in common; empty when that is nothing.
  friend constexpr YRect operator&(const YRect& a, const YRect& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
  }
  /// The smallest rectangle that holds both. An empty one adds nothing.
  friend constexpr YRect operator|(const YRect& a, const YRect& b) {
    if (a.IsEmpty()) return b;
    if (b.IsEmpty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
  }
};
