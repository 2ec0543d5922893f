#include <cstdint>
#include <tuple>
#include <utility>
#include <vector>

#include "gui/draw/shapes.h"

namespace {

/// A side of a polygon that isn't horizontal. It takes part in every row from its upper to its
/// lower end, both included.
struct Edge {
  int32_t x;  // in the row that is being drawn
  YPoint top;
  YPoint bottom;
  int32_t direction;  // of the polygon: 1 is down, -1 is up
};

bool IsGreater(const Edge& a, const Edge& b) {
  return std::tie(a.top.y, a.x) > std::tie(b.top.y, b.x);
}
bool IsEqual(const Edge& a, const Edge& b) {
  return a.top.y == b.top.y && a.x == b.x;
}

/// Sorts edges by their first row and their place in it. Where several start at one point, their
/// order decides which pixels a star-shaped polygon covers, so the steps of this sort may not
/// change.
void SortEdges(std::vector<Edge>& edges, int32_t first, int32_t last) {
  const auto isGreater = [&](int32_t a, int32_t b) { return IsGreater(edges[a], edges[b]); };
  const auto isEqual = [&](int32_t a, int32_t b) { return IsEqual(edges[a], edges[b]); };
  const auto swap = [&](int32_t a, int32_t b) { std::swap(edges[a], edges[b]); };

  while (last - first >= 7) {
    int32_t pivot = (first + last) / 2;
    if (isGreater(first, last)) swap(first, last);
    if (isGreater(first, pivot)) swap(first, pivot);
    if (isGreater(pivot, last)) swap(pivot, last);

    int32_t up = first;
    int32_t down = last;
    while (true) {
      if (pivot > up) {
        do ++up;
        while (up < pivot && !isGreater(up, pivot));
      }
      if (pivot <= up) {
        do ++up;
        while (up <= last && !isGreater(up, pivot));
      }
      do --down;
      while (down > pivot && isGreater(down, pivot));
      if (down < up) break;
      swap(up, down);
      if (down == pivot) pivot = up;
    }
    ++down;
    if (pivot < down) {
      do --down;
      while (down > pivot && isEqual(down, pivot));
    }
    if (pivot >= down) {
      do --down;
      while (down > first && isEqual(down, pivot));
    }
    SortEdges(edges, first, down);
    first = up;
  }
  for (; last > first; --last) {
    int32_t greatest = first;
    for (int32_t i = first + 1; i <= last; ++i) {
      if (isGreater(i, greatest)) greatest = i;
    }
    swap(greatest, last);
  }
}

std::vector<Edge> FindEdges(std::span<const YPoint> points) {
  std::vector<Edge> edges;
  edges.reserve(points.size());
  for (size_t i = 0; i < points.size(); ++i) {
    const YPoint from = points[i > 0 ? i - 1 : points.size() - 1];
    const YPoint to = points[i];
    if (from.y < to.y) edges.push_back({from.x, from, to, 1});
    if (from.y > to.y) edges.push_back({to.x, to, from, -1});
  }
  return edges;
}

/// Moves the edges to a row below and drops those that end above it. What ran side by side stays in
/// its order.
void Advance(std::vector<Edge>& edges, int32_t row) {
  std::erase_if(edges, [row](const Edge& edge) { return edge.bottom.y < row; });
  for (Edge& edge : edges) {
    const int64_t width = int64_t{edge.bottom.x} - edge.top.x;
    const int64_t height = int64_t{edge.bottom.y} - edge.top.y;
    edge.x = static_cast<int32_t>(edge.top.x + width * (int64_t{row} - edge.top.y) / height);
  }
}

/// Draws what the edges of a row enclose, each pixel once. An edge that only continues another one
/// at a corner, in the same direction, neither opens nor closes anything.
void DrawSpans(const YPainter& painter, const std::vector<Edge>& edges, int32_t row) {
  const YRect& clip = painter.GetClipRect();
  const size_t last = edges.size() - 1;
  int32_t free = clip.left;
  for (size_t i = 0; i <= last; ++i) {
    const int32_t direction = edges[i].direction;
    const int32_t start = std::max(free, edges[i].x);
    ++i;
    while (i < last) {
      if (i + 1 < last && edges[i].x == edges[i + 1].x &&
          edges[i].direction != edges[i + 1].direction) {
        i += 2;
      } else if (edges[i].direction == direction) {
        ++i;
      } else {
        break;
      }
    }
    if (i <= last && edges[i].x != edges[i - 1].x) {
      while (i < last && edges[i + 1].direction != direction) ++i;
    }
    const int32_t end = edges[std::min(i, last)].x;
    if (start > clip.right || end < clip.left) {
      free = start;
      continue;
    }
    free = std::max(std::min(end, clip.right), start) + 1;
    painter.DrawRow(start, free - 1, row);
  }
}

}  // namespace

void FillPolygon(const YPainter& painter, std::span<const YPoint> points) {
  std::vector<Edge> edges = FindEdges(points);
  if (edges.empty()) return;
  SortEdges(edges, 0, static_cast<int32_t>(edges.size()) - 1);

  std::vector<Edge> active;
  auto next = edges.begin();
  const YRect& clip = painter.GetClipRect();
  for (int32_t row = next->top.y; row <= clip.bottom; ++row) {
    Advance(active, row);
    for (; next != edges.end() && next->top.y == row; ++next) active.push_back(*next);
    if (active.empty()) return;
    const auto isLeft = [](const Edge& a, const Edge& b) { return a.x < b.x; };
    if (!std::is_sorted(active.begin(), active.end(), isLeft)) {
      std::stable_sort(active.begin(), active.end(), isLeft);
    }
    if (row >= clip.top) DrawSpans(painter, active, row);
  }
}
