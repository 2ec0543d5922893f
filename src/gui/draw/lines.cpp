#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "gui/draw/shapes.h"

namespace {

/// Where an end lies beyond the sides of a rectangle.
enum Side { Left = 1, Right = 2, Top = 4, Bottom = 8 };

template <class Point>
int FindSides(const Point& point, const YRect& rect) {
  return (point.x < rect.left ? Left : 0) | (point.x > rect.right ? Right : 0) |
         (point.y < rect.top ? Top : 0) | (point.y > rect.bottom ? Bottom : 0);
}

/// Moves one coordinate of an end by a * b / c. The product of two distances between whole pixels
/// may take more than 64 bits.
void Move(int32_t& coordinate, int64_t a, int64_t b, int64_t c) {
  coordinate = static_cast<int32_t>(coordinate + static_cast<int64_t>(__int128{a} * b / c));
}
void Move(double& coordinate, double a, double b, double c) {
  coordinate += a * b / c;
}

/// Cuts a segment to the rectangle, first at its left and right sides, and puts its left end first.
/// False when nothing of it lies inside.
template <class Point>
bool ClipLine(const YRect& rect, Point& a, Point& b) {
  using Distance = std::conditional_t<std::is_same_v<Point, YPoint>, int64_t, double>;
  const auto distance = [](auto from, auto to) {
    return static_cast<Distance>(to) - static_cast<Distance>(from);
  };
  if (a.x > b.x) std::swap(a, b);
  if (FindSides(a, rect) & FindSides(b, rect)) return false;
  if (a.x < rect.left) {
    Move(a.y, distance(a.y, b.y), distance(a.x, rect.left), distance(a.x, b.x));
    a.x = rect.left;
  }
  if (b.x > rect.right) {
    Move(b.y, distance(a.y, b.y), distance(b.x, rect.right), distance(a.x, b.x));
    b.x = rect.right;
  }
  const int sides[] = {FindSides(a, rect), FindSides(b, rect)};
  if (sides[0] & sides[1]) return false;
  if ((sides[0] | sides[1]) & Top) {
    Point& outer = a.y < rect.top ? a : b;
    Move(outer.x, distance(a.x, b.x), distance(outer.y, rect.top), distance(a.y, b.y));
    outer.y = rect.top;
  }
  if ((sides[0] | sides[1]) & Bottom) {
    Point& outer = a.y > rect.bottom ? a : b;
    Move(outer.x, distance(a.x, b.x), distance(outer.y, rect.bottom), distance(a.y, b.y));
    outer.y = rect.bottom;
  }
  return true;
}

/// Calls `plot(x, y, coverage)` for the pixels of a line. In each step along the longer axis the
/// line passes between two pixels, which share the coverage.
template <class Plot>
void WalkLine(const YRect& clip, YPoint from, YPoint to, Plot&& plot) {
  if (clip.IsEmpty() || !ClipLine(clip, from, to)) return;
  const YPoint delta = to - from;
  const bool isFlat = std::abs(delta.x) > std::abs(delta.y);
  const int32_t steps = isFlat ? std::abs(delta.x) : std::abs(delta.y);
  const int32_t rise = isFlat ? std::abs(delta.y) : std::abs(delta.x);
  const YPoint direction = {delta.x < 0 ? -1 : 1, delta.y < 0 ? -1 : 1};
  const YPoint along = isFlat ? YPoint{direction.x, 0} : YPoint{0, direction.y};
  const YPoint across = isFlat ? YPoint{0, direction.y} : YPoint{direction.x, 0};
  // How far the line passes beside the pixel, in 512ths of a pixel times the number of steps.
  int64_t offset = 0;
  for (int32_t i = 0; i < steps; ++i) {
    const int32_t share = static_cast<int32_t>(offset / (2 * int64_t{steps}));
    plot(from, 255 - std::abs(share));
    if (share > 0) plot(from + across, share);
    if (share < 0) plot(from - across, -share);
    offset += 512 * int64_t{rise};
    if (offset >= 256 * int64_t{steps}) {
      offset -= 512 * int64_t{steps};
      from += across;
    }
    from += along;
  }
  plot(from, 255);
}

/// Spreads the coverage of one point over the four pixels around it.
void PlotBetweenPixels(const YPainter& painter, double x, double y) {
  const int32_t column = static_cast<int32_t>(x);
  const int32_t row = static_cast<int32_t>(y);
  const int32_t right = static_cast<int32_t>((x - column) * 255.0);
  const int32_t below = static_cast<int32_t>((y - row) * 255.0);
  const auto plot = [&](int32_t dx, int32_t dy, int32_t coverage) {
    if (coverage > 0) painter.Plot(column + dx, row + dy, coverage);
  };
  plot(1, 1, ((right + 1) * below) >> 8);
  plot(1, 0, ((right + 1) * (255 - below)) >> 8);
  plot(0, 1, ((256 - right) * below) >> 8);
  plot(0, 0, ((256 - right) * (255 - below)) >> 8);
}

}  // namespace

void DrawLine(const YPainter& painter, YPoint from, YPoint to) {
  WalkLine(painter.GetClipRect(), from, to,
           [&](YPoint pixel, int32_t coverage) { painter.Plot(pixel.x, pixel.y, coverage); });
}

void DrawDottedLine(const YPainter& even, const YPainter& odd, YPoint from, YPoint to) {
  WalkLine(even.GetClipRect(), from, to, [&](YPoint pixel, int32_t) {
    ((pixel.x + pixel.y) % 2 == 0 ? even : odd).Plot(pixel.x, pixel.y);
  });
}

/// Points one pixel apart, from the first end on. The last end has one only when it falls on it.
void DrawLine(const YPainter& painter, YPointF from, YPointF to) {
  const YRect& clip = painter.GetClipRect();
  if (clip.left >= clip.right || clip.top >= clip.bottom || !ClipLine(clip, from, to)) return;
  // An end at infinity has left no direction to go.
  if (!std::isfinite(from.x + from.y + to.x + to.y)) return;

  const YPointF delta = {to.x - from.x, to.y - from.y};
  const double length = std::sqrt(delta.x * delta.x + delta.y * delta.y);
  const double scale = length > 0 ? 1 / length : 0;
  YPointF step = {length > 0 ? delta.x * scale : 1, delta.y * scale};
  const bool isSteep = std::abs(step.x) < 0.001;
  if (isSteep && from.y > to.y) {
    std::swap(from, to);
    step = {-step.x, -step.y};
  }
  for (; isSteep ? from.y <= to.y : from.x <= to.x; from.x += step.x, from.y += step.y) {
    PlotBetweenPixels(painter, from.x, from.y);
  }
}
