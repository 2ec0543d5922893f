#include "gui/draw/shapes.h"

#include <cmath>
#include <cstdlib>

namespace {

/// The largest radius whose square fits into 32 bits. Nobody sees a larger circle as one.
constexpr int32_t kMaxRadius = 46340;

/// Whether a square of that radius around `center` meets the clip rectangle.
bool IsVisible(const YRect& clip, YPoint center, int64_t radius) {
  return center.x - radius <= clip.right && center.x + radius >= clip.left &&
         center.y - radius <= clip.bottom && center.y + radius >= clip.top;
}

int32_t LimitRadius(const YRect& rect, int32_t radius) {
  const int64_t width = int64_t{rect.right} - rect.left;
  const int64_t height = int64_t{rect.bottom} - rect.top;
  return static_cast<int32_t>(std::min<int64_t>({radius, width / 2, height / 2, kMaxRadius}));
}

/// Draws the quarters of a circle, each around its corner of `centers`, without the four pixels
/// that lie straight above, below and beside them. In each column of an eighth the circle passes
/// between two pixels, which share the coverage.
void DrawQuarters(const YPainter& painter, const YRect& centers, int32_t radius) {
  const auto plotFour = [&](int32_t x, int32_t y, int32_t coverage) {
    painter.Plot(centers.right + x, centers.bottom + y, coverage);
    painter.Plot(centers.right + x, centers.top - y, coverage);
    painter.Plot(centers.left - x, centers.bottom + y, coverage);
    painter.Plot(centers.left - x, centers.top - y, coverage);
  };
  const auto plotEight = [&](int32_t x, int32_t y, int32_t coverage) {
    plotFour(x, y, coverage);
    plotFour(y, x, coverage);
  };
  for (int32_t x = 1;; ++x) {
    const float height = std::sqrt(static_cast<float>(radius * radius - x * x));
    const int32_t outer = static_cast<int32_t>(height + 1.0f);
    const float beyond = std::abs(static_cast<float>(outer) - height);
    const int32_t coverage = static_cast<int32_t>(255.0f - beyond * 255.0f);
    if (outer > x + 1) {
      plotEight(x, outer, coverage);
      if (coverage < 255) plotEight(x, outer - 1, 255 - coverage);
      continue;
    }
    // The eighths meet here. What lies on the diagonal belongs to two of them and is drawn once.
    if (outer == x + 1) {
      plotEight(x, outer, coverage);
      if (coverage < 255) plotFour(x, outer - 1, 255 - coverage);
    } else {
      plotFour(x, outer, coverage);
    }
    return;
  }
}

/// All up to the radius is covered, and nothing from one pixel beyond it.
int32_t DiscCoverage(int32_t radius, int32_t x, int32_t y) {
  const float distance = std::sqrt(static_cast<float>(int64_t{x} * x + int64_t{y} * y));
  const float coverage = static_cast<float>(radius) - distance + 1.0f;
  return static_cast<int32_t>(std::clamp(coverage, 0.0f, 1.0f) * 255.0f);
}

}  // namespace

void DrawRectangle(const YPainter& painter, const YRect& rect) {
  const auto [left, right] = std::minmax(rect.left, rect.right);
  const auto [top, bottom] = std::minmax(rect.top, rect.bottom);
  painter.DrawRow(left, right, top);
  if (top == bottom) return;
  painter.DrawRow(left, right, bottom);
  painter.DrawColumn(left, top + 1, bottom - 1);
  if (left != right) painter.DrawColumn(right, top + 1, bottom - 1);
}

void FillRectangle(const YPainter& painter, const YRect& rect) {
  const YRect visible = rect & painter.GetClipRect();
  for (int32_t y = visible.top; y <= visible.bottom; ++y) {
    painter.DrawRow(visible.left, visible.right, y);
  }
}

void DrawRoundRectangle(const YPainter& painter, const YRect& rect, int32_t radius) {
  if (rect.IsEmpty()) return;
  radius = LimitRadius(rect, radius);
  if (radius <= 0) return DrawRectangle(painter, rect);
  const YRect centers = rect.Shrunk(radius);
  painter.DrawRow(centers.left, centers.right, rect.top);
  painter.DrawRow(centers.left, centers.right, rect.bottom);
  painter.DrawColumn(rect.left, centers.top, centers.bottom);
  painter.DrawColumn(rect.right, centers.top, centers.bottom);
  DrawQuarters(painter, centers, radius);
}

void FillRoundRectangle(const YPainter& painter, const YRect& rect, int32_t radius) {
  if (rect.IsEmpty()) return;
  radius = LimitRadius(rect, radius);
  if (radius <= 0) return FillRectangle(painter, rect);
  const YRect centers = rect.Shrunk(radius);
  const YRect& clip = painter.GetClipRect();
  const int32_t last = std::min(rect.bottom, clip.bottom);
  for (int32_t y = std::max(rect.top, clip.top); y <= last; ++y) {
    if (centers.top <= y && y < centers.bottom) {
      painter.DrawRow(rect.left, rect.right, y);
      continue;
    }
    const int32_t offset = y < centers.top ? centers.top - y : y - centers.bottom;
    const float height = static_cast<float>(offset) - 0.5f;
    const int32_t extent = static_cast<int32_t>(
        std::sqrt(static_cast<float>(radius * radius) - height * height) + 0.99f);
    // Of a row only the ends are smoothed, but all of the first and the last one, which the circle
    // leaves at a flat angle.
    int32_t x = offset == radius ? 1 : extent;
    painter.DrawRow(centers.left - x + 1, centers.right + x - 1, y);
    for (; x <= extent; ++x) {
      const int32_t coverage = DiscCoverage(radius, x, offset);
      painter.Plot(centers.left - x, y, coverage);
      painter.Plot(centers.right + x, y, coverage);
    }
  }
}

void DrawCircle(const YPainter& painter, YPoint center, int32_t radius) {
  if (radius < 0 || radius > kMaxRadius) return;
  if (!IsVisible(painter.GetClipRect(), center, radius)) return;
  if (radius == 0) return painter.Plot(center.x, center.y);
  painter.Plot(center.x, center.y + radius);
  painter.Plot(center.x, center.y - radius);
  painter.Plot(center.x + radius, center.y);
  painter.Plot(center.x - radius, center.y);
  DrawQuarters(painter, {center.x, center.y, center.x, center.y}, radius);
}

void FillCircle(const YPainter& painter, YPoint center, int32_t radius) {
  const YRect& clip = painter.GetClipRect();
  if (radius < 1 || radius > kMaxRadius || !IsVisible(clip, center, radius)) return;
  const int32_t first = std::max(clip.top - center.y, -radius);
  const int32_t last = std::min(clip.bottom - center.y, radius);
  for (int32_t y = first; y <= last; ++y) {
    const double height = std::abs(y) - 0.5;
    const double square = static_cast<double>(radius * radius) - height * height;
    const int32_t extent = static_cast<int32_t>(std::sqrt(static_cast<float>(square)) + 0.5f);
    const int32_t left = std::max(-extent, clip.left - center.x);
    const int32_t right = std::min(extent, clip.right - center.x);
    // Of a row only the ends are smoothed, but all of the first and the last one, which the circle
    // leaves at a flat angle.
    const bool isSmooth = y == last || (y == first && y < 0);
    if (!isSmooth) painter.DrawRow(center.x + left + 1, center.x + right - 1, center.y + y);
    const int32_t step = isSmooth ? 1 : std::max(right - left, 1);
    for (int32_t x = left; x <= right; x += step) {
      painter.Plot(center.x + x, center.y + y, DiscCoverage(radius, x, y));
    }
  }
}
