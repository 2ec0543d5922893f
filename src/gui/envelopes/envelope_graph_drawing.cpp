/*
 * Paints the graph's copy of the envelope: the filled area, the line, then the handles, the
 * selection and a hint for what is being dragged. `Draw` first brings the copy and its mapping up
 * to date, then makes a `Painter` that lives for this one picture. The curve is sampled once per
 * pixel column, and the area and the line share these rows. The area is cut into few large
 * rectangles before it is filled.
 */
#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/draw/hsv.h"
#include "gui/envelopes/envelope_graph.h"
#include "gui/graphs/graph_editor.h"
#include "values/unit_values.h"

namespace {

/// Cuts what columns of these heights cover into rectangles, each as wide as it can be. A picture
/// has far fewer of them than columns, and is filled many times faster. Calls `draw` with the first
/// and the last column, and with the heights between which a rectangle lies.
template <class Draw>
void ForEachBlock(const std::vector<int32_t>& heights, Draw draw) {
  struct Step {
    int32_t left;
    int32_t height;
  };
  // The stack holds the steps that are still open, each higher than the one below it. The bottom
  // one has height 0 and is never taken off, as long as no height is negative, so `back` can be
  // used without a check.
  std::vector<Step> steps = {{0, 0}};  // upwards, to the column before
  const auto count = static_cast<int32_t>(heights.size());
  // Goes one column beyond the end, with height 0, which closes all steps that are still open.
  for (int32_t column = 0; column <= count; ++column) {
    const int32_t height = column < count ? heights[static_cast<size_t>(column)] : 0;
    int32_t left = column;
    // Heights 2, 3, 1 show how it works. At the third column the step of 3 closes as column 1 from
    // 2 to 3, then the step of 2 as columns 0 to 1 from 1 to 2. The end closes columns 0 to 2 from
    // 0 to 1. Together these are 6 cells, each covered once.
    while (steps.back().height > height) {
      const Step step = steps.back();
      steps.pop_back();
      left = step.left;
      draw(left, column - 1, std::max(height, steps.back().height), step.height);
    }
    // Begins where the last closed step began, since all columns from there on are at least this
    // high.
    if (height > steps.back().height) steps.push_back({left, height});
  }
}

}  // namespace

/// One picture of the envelope, from the copy that the graph has.
class YEnvelopeGraph::Painter {
 public:
  Painter(const YEnvelopeGraph& graph, const YGraphEditor& editor, YDrawer& drawer)
      : graph_(graph),
        view_(graph.shown_),
        drawer_(drawer),
        points_(view_.envelope.points),
        plot_(editor.GetPlot()),
        client_(editor.clientRect),
        base_(graph.GetColor(drawer)),
        color_(base_.Weakened(200)) {}

  void DrawCurve();
  void DrawHandles();
  void DrawSelection();

 private:
  /// Lines to what lies far outside end soon behind the edge.
  double GetRow(double value) const {
    return std::clamp(view_.y.ToPixel(value), plot_.top - 100.0, plot_.bottom + 100.0);
  }
  void DrawLine(int32_t first, const std::vector<double>& rows);
  void Fill(int32_t first, const std::vector<double>& rows);
  void FillRows(const YRect& rect);
  void DrawPoint(size_t index);
  bool IsSelected(const YEnvelopePoint& point) const;

  const YEnvelopeGraph& graph_;
  // This and `points_` refer into the graph's `shown_`, so the graph mustn't be refreshed while a
  // painter is at work.
  const YEnvelopeView& view_;
  YDrawer& drawer_;
  const std::vector<YEnvelopePoint>& points_;
  const YRect plot_;
  const YRect client_;
  const YColor base_;
  const YColor color_;
};

void YEnvelopeGraph::Draw(YGraphEditor& editor, YDrawer& drawer) {
  // Must come before the mapping, which takes its ranges from the copy.
  Refresh();
  UpdateMapping(editor);
  // The painter relies on both: it takes the first and last point without a check, and divides by
  // the scale.
  if (shown_.envelope.points.empty() || shown_.x.scale == 0) return;
  Painter painter(*this, editor, drawer);
  painter.DrawCurve();
  // In drawing mode, or when the graph can't be edited, the picture ends with the curve, and there
  // is no hint.
  if (!editable || shown_.envelope.drawingMode) return;
  painter.DrawHandles();
  if (dragged_.kind == Handle::Selection) painter.DrawSelection();
  if (const YString hint = GetHint(editor); !hint.IsEmpty()) editor.SetHint(hint);
}

// ---- The curve

void YEnvelopeGraph::Painter::DrawCurve() {
  const YRect frame = {plot_.left - 1, plot_.top - 1, plot_.right + 1, plot_.bottom + 1};
  const YDrawerClipGuard clip(drawer_, frame);
  // Only columns that are to be painted are sampled. With a plot from 10 to 209 and a clip from 50
  // to 99, `first` is 50 and `count` is 50. Nothing in common gives a count below 1, which must
  // not become the size of the vector.
  const int32_t first = std::max(plot_.left, drawer_.GetClipRect().left);
  const int32_t count = std::min(plot_.right, drawer_.GetClipRect().right) - first + 1;
  if (count < 1) return;

  // One sample for each column, for both the area and the line.
  std::vector<double> rows(static_cast<size_t>(count));
  // The step is the value's width of one column: with 200 pixels to a unit it is 0.005.
  view_.curve.ComputeRange(rows.data(), view_.x.ToValue(first), 1 / view_.x.scale, count);
  for (double& row : rows) {
    // The inner limit keeps the curve within the envelope's range, the one in `GetRow` within
    // reach of the plot.
    row = GetRow(std::clamp(row, view_.envelope.minY, view_.envelope.maxY));
  }
  // The area comes first, so that the line lies on top of it.
  if (graph_.fillsUnderCurve) Fill(first, rows);
  DrawLine(first, rows);
}

/// Leads from the first point to the last one. Points between two columns are corners that the
/// samples miss.
void YEnvelopeGraph::Painter::DrawLine(int32_t first, const std::vector<double>& rows) {
  const auto rowAt = [&](int32_t column) { return rows[static_cast<size_t>(column - first)]; };
  // `start` and `end` stay within the sampled columns, which `rowAt` needs: with `first` at 50,
  // column 52 is `rows[2]`.
  const int32_t start = std::max(first, view_.GetColumn(points_.front().x));
  const int32_t end =
      std::min(first + static_cast<int32_t>(rows.size()) - 1, view_.GetColumn(points_.back().x));
  // A single point, or points that share one column, give no line.
  if (start >= end) return;
  // Points up to the start column are passed over, since the line begins at the sample there.
  auto point = std::ranges::upper_bound(points_, view_.x.ToValue(start), {}, &YEnvelopePoint::x);
  drawer_.MoveToF({static_cast<double>(start), rowAt(start)});
  for (int32_t column = start + 1; column <= end; ++column) {
    // Several points may lie between two columns, as at a jump, and each gets its own corner. One
    // that lies right on this column has its turn with the next.
    for (; point != points_.end() && view_.x.ToPixel(point->x) < column; ++point) {
      // The curve doesn't reach a smoothed corner, so a line to the point itself would stick out
      // as a spike.
      if (point->smoothX1 > 0 || point->GetRightSmoothing() > 0) continue;
      drawer_.LineToF({view_.x.ToPixel(point->x), GetRow(point->y)}, color_, YColorOp::AlphaBlend);
    }
    drawer_.LineToF({static_cast<double>(column), rowAt(column)}, color_, YColorOp::AlphaBlend);
  }
}

void YEnvelopeGraph::Painter::Fill(int32_t first, const std::vector<double>& rows) {
  const auto base = static_cast<int32_t>(std::lround(GetRow(graph_.fillBase)));
  std::vector<int32_t> above, below;
  for (const double row : rows) {
    // Rows count downwards, so what lies above the base has the smaller row. With the base at 100,
    // row 70 is 30 above it and row 120 is 20 below. Each column gets a height on one side and 0
    // on the other.
    const int32_t height = base - static_cast<int32_t>(std::lround(row));
    above.push_back(std::max(height, 0));
    below.push_back(std::max(-height, 0));
  }
  // The row of the base is filled on its own, and the blocks begin beside it. The colour is
  // blended, so a row that was filled twice would stand out.
  FillRows({first, base, first + static_cast<int32_t>(rows.size()) - 1, base});
  ForEachBlock(above, [&](int32_t left, int32_t right, int32_t low, int32_t high) {
    // With the base at 100, a block from 0 to 30 fills rows 70 to 99.
    FillRows({first + left, base - high, first + right, base - low - 1});
  });
  ForEachBlock(below, [&](int32_t left, int32_t right, int32_t low, int32_t high) {
    // With the base at 100, a block from 0 to 20 fills rows 101 to 120.
    FillRows({first + left, base + low + 1, first + right, base + high});
  });
}

/// The colour becomes darker from the top of the plot to its bottom.
void YEnvelopeGraph::Painter::FillRows(const YRect& rect) {
  // Depends on the row within the plot, not within the rectangle, so that neighbouring blocks of
  // different heights join without a visible edge.
  const auto colorAt = [&](int32_t row) {
    const int32_t brightness = GetBrightness(base_);
    const int32_t height = std::max(plot_.Height(), 1);
    const int32_t depth = std::clamp(row - plot_.top, 0, height);
    // Up to 128 steps of brightness are lost on the way down: 200 ends at 72, and 90 ends at 0.
    // The limit to the brightness itself keeps the result from falling below 0.
    const int32_t loss = std::min(brightness, 128) * depth / height;
    return SetBrightness(base_, brightness - loss).Weakened(100);
  };
  drawer_.FillRectangleGradient(rect, colorAt(rect.top), colorAt(rect.bottom),
                                YGradient::TopToBottom, YColorOp::AlphaBlend);
}

// ---- What the mouse can take hold of

void YEnvelopeGraph::Painter::DrawHandles() {
  // Room for points and handles that lie on the edges.
  const int32_t beside = drawer_.ScaleX(2), below = drawer_.ScaleY(4);
  // Upwards there is room as far as the client area goes, on the other sides only for what reaches
  // a little over the edge.
  const YDrawerClipGuard clip(
      drawer_, {plot_.left - beside, client_.top, plot_.right + beside, plot_.bottom + below});
  for (size_t i = 0; i < points_.size(); ++i) DrawPoint(i);
  const int32_t radius = drawer_.ScaleX(3);
  // The opposite brightness makes the inside stand out from the ring: 60 gives 195.
  const auto light = static_cast<uint8_t>(255 - GetBrightness(color_));
  const YColor inside = {light, light, light, color_.alpha};
  for (size_t i = 0; i < points_.size(); ++i) {
    // Not every point has a curvature to take hold of. The circles come after all points and so
    // lie above them.
    const std::optional<YPointF> handle = view_.GetCurvatureHandle(i);
    if (!handle) continue;
    const YPoint center = view_.GetPixel(*handle);
    drawer_.FillCircle(center, radius, inside, YColorOp::AlphaBlend);
    drawer_.Circle(center, radius, color_, YColorOp::AlphaBlend);
  }
}

/// The point itself, with the part of the axis on which its corner is smoothed.
void YEnvelopeGraph::Painter::DrawPoint(size_t index) {
  const YEnvelopePoint& point = points_[index];
  const YPoint center = view_.GetPixel(point);
  if (const auto columns = view_.GetSmoothingHandle(index)) {
    const auto [left, right] = *columns;
    const int32_t thin = drawer_.ScaleX(1);
    // `reach` is how far the rectangle extends above and below the point's row, so the three calls
    // make a thin bar with a taller stop at each end.
    const auto fill = [&](int32_t from, int32_t to, int32_t reach) {
      drawer_.FillRectangle({from, center.y - reach, to, center.y + reach}, color_,
                            YColorOp::AlphaBlend);
    };
    fill(left, right, thin);
    fill(left - thin, left + thin, drawer_.ScaleY(5));
    fill(right - thin, right + thin, drawer_.ScaleY(5));
  }
  // Selection goes before the lock: a locked point that is selected is green, not red.
  const YColor marker = IsSelected(point)            ? YColor::FromRGB(0x00FF00)
                        : point.Has(kEnvelopeLocked) ? YColor::FromRGB(0xFF0000)
                                                     : color_;
  drawer_.FillCircle(center, drawer_.ScaleX(2), marker, YColorOp::AlphaBlend);
}

bool YEnvelopeGraph::Painter::IsSelected(const YEnvelopePoint& point) const {
  // While the rectangle is being drawn, points within it look selected already, though they don't
  // have the flag yet.
  return point.Has(kEnvelopeSelected) ||
         (graph_.dragged_.kind == Handle::Selection && graph_.IsInSelection(point));
}

void YEnvelopeGraph::Painter::DrawSelection() {
  const YDrawerClipGuard clip(drawer_, plot_);
  const YPoint from = view_.GetPixel(graph_.selection_[0]);
  const YPoint to = view_.GetPixel(graph_.selection_[1]);
  // The user may draw in any direction, so the corners come in any order. The union puts them
  // right: from (50, 80) to (20, 30) it spans 20 to 50 and 30 to 80.
  const YRect rect = YRect{from.x, from.y, from.x, from.y} | YRect{to.x, to.y, to.x, to.y};
  const YColor green = drawer_.GetStdColor(YStdColor::Green);
  drawer_.FillRectangle(rect, green.Weakened(50), YColorOp::AlphaBlend);
  drawer_.Rectangle(rect, green.WithAlpha(255), YColorOp::AlphaBlend);
}

// ---- Hints

YString YEnvelopeGraph::GetHint(const YGraphEditor& editor) const {
  const auto textOf = [&](YPointF value) {
    return editor.bottom.Format(value.x) + ", " + editor.left.Format(value.y);
  };
  const auto textOfPoint = [&](size_t index) {
    const YEnvelopePoint& point = shown_.envelope.points[index];
    return pointText ? pointText(point) : textOf({point.x, point.y});
  };
  // The indices fit the copy, because a refresh that finds another number of points ends the drag.
  switch (dragged_.kind) {
    case Handle::Selection:
      return textOf(selection_[0]) + "\n" + textOf(selection_[1]);
    case Handle::Point:
      return textOfPoint(dragged_.index);
    case Handle::Curvature:
      return shown_.envelope.points[dragged_.index].GetCurvatureText();
    case Handle::Line:
      // A line is known by the index of its left point, and its right one is the next.
      return "A = " + textOfPoint(dragged_.index) + "\nB = " + textOfPoint(dragged_.index + 1);
    case Handle::LeftSmoothing:
      return YValuePercents::FormatFraction(shown_.envelope.points[dragged_.index].smoothX1);
    case Handle::RightSmoothing:
      return YValuePercents::FormatFraction(
          shown_.envelope.points[dragged_.index].GetRightSmoothing());
    default:
      // An empty text means that `Draw` sets no hint.
      return {};
  }
}
