#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "gui/draw/drawer.h"

/// The one of some samples, which fill the width of a place, that lies at a column.
template <class Samples>
float YGetSampleAt(const Samples& samples, int32_t column, const YRect& place) {
  const auto count = static_cast<int32_t>(samples.size());
  return samples[(column - place.left) * count / place.Width()];
}

/// Draws a curve of one sample for each column, and fills what lies between it and a base line.
/// `rowAt` gives the height at a column, in pixels.
template <class RowAt>
void YDrawFilledCurve(YDrawer& drawer, int32_t first, int32_t last, int32_t baseRow, YColor fill,
                      YColor line, RowAt rowAt) {
  for (int32_t column = first; column <= last; ++column) {
    const double row = rowAt(column);
    const auto [top, bottom] = std::minmax({static_cast<int32_t>(std::floor(row + 0.5)), baseRow});
    drawer.FillRectangle({column, top, column, bottom}, fill, YColorOp::AlphaBlend);
    const YPointF point = {static_cast<double>(column), row};
    if (column == first) {
      drawer.MoveToF(point);
    } else {
      drawer.LineToF(point, line, YColorOp::AlphaBlend);
    }
  }
}
