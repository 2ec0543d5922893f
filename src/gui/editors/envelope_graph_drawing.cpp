/*
 * Draws an envelope into the plot of a graph editor: the filled area, the line, the handles and
 * the rectangle of a selection. `Draw` first brings the copy `shown_` and the axis mappings up to
 * date, then a `Painter` made for this one picture works from them. The curve is sampled once for
 * each pixel column, and the area and the line share these samples. Handles and hints follow only
 * if the graph can be edited and isn't in drawing mode.
 */
#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/draw/hsv.h"
#include "gui/editors/envelope_graph.h"
#include "gui/graphs/graph_editor.h"
#include "values/unit_values.h"

/// One picture of the envelope, from the copy that the graph has.
class YEnvelopeGraph::Painter {
 public:
  // Keeps references into `shown_`, so it must be made after `Refresh` and not outlive a change of
  // the points.
  Painter(const YEnvelopeGraph& graph, YGraphEditor& editor, YDrawer& drawer)
      : graph_(graph),
        drawer_(drawer),
        points_(graph.shown_.points),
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
    return std::clamp(graph_.y_.ToPixel(value), plot_.top - 100.0, plot_.bottom + 100.0);
  }
  void Fill(int32_t first, const std::vector<double>& rows);
  void FillRows(const YRect& rect);
  void DrawPoint(size_t index);
  bool IsSelected(const YEnvelopePoint& point) const;
  YRect GetSelection() const;
  void FillAround(YPoint center, YPoint size, YColor color) {
    drawer_.FillRectangle(YRect::At(center - YPoint{size.x / 2, size.y / 2}, size), color,
                          YColorOp::AlphaBlend);
  }

  const YEnvelopeGraph& graph_;
  YDrawer& drawer_;
  const std::vector<YEnvelopePoint>& points_;
  const YRect plot_;
  const YRect client_;
  const YColor base_;
  const YColor color_;
};

void YEnvelopeGraph::Draw(YGraphEditor& editor, YDrawer& drawer) {
  Refresh();
  UpdateMapping(editor);
  // `DrawCurve` divides by the scale, so it mustn't be 0 from here on.
  if (shown_.points.empty() || x_.scale == 0) return;
  Painter painter(*this, editor, drawer);
  painter.DrawCurve();
  if (!editable || shown_.drawingMode) return;
  painter.DrawHandles();
  if (dragged_.kind == Handle::Selection) painter.DrawSelection();
  // The editor empties its hint before the graphs draw and shows it after them, so it has to be
  // set again in each picture.
  if (const YString hint = GetHint(editor); !hint.IsEmpty()) editor.SetHint(hint);
}

// ---- The curve

void YEnvelopeGraph::Painter::DrawCurve() {
  const YRect frame = {plot_.left - 1, plot_.top - 1, plot_.right + 1, plot_.bottom + 1};
  const YDrawerClipGuard clip(drawer_, frame);
  const int32_t first = std::max(plot_.left, drawer_.GetClipRect().left);
  // Just the columns that are to be repainted are computed. With none left, `rows` would be empty
  // and `rows[0]` below invalid.
  const int32_t count = std::min(plot_.right, drawer_.GetClipRect().right) - first + 1;
  if (count < 1) return;

  // One sample for each column, for both the area and the line.
  std::vector<double> rows(static_cast<size_t>(count));
  // One pixel is `1 / scale` in x, so sample i belongs to column `first + i`.
  graph_.curve_.ComputeRange(rows.data(), graph_.x_.ToValue(first), 1 / graph_.x_.scale, count);
  for (double& row : rows) {
    row = GetRow(std::clamp(row, graph_.shown_.minY, graph_.shown_.maxY));
  }
  if (graph_.fillsUnderCurve) Fill(first, rows);
  // A single point still gets its area, but no line.
  if (points_.size() < 2) return;

  // Points between two columns are corners that the samples miss.
  auto point = std::ranges::lower_bound(points_, graph_.x_.ToValue(first), {}, &YEnvelopePoint::x);
  // The search above needs points sorted by x, and skips those left of the first column.
  drawer_.MoveToF({static_cast<double>(first), rows[0]});
  for (int32_t i = 1; i < count; ++i) {
    const double column = first + i;
    // With columns 10 and 11, a point at 10.4 gets its own stop between the two samples. Points
    // that share an x are visited one after the other, which gives an upright line.
    for (; point != points_.end() && graph_.x_.ToPixel(point->x) < column; ++point) {
      // A smoothed corner is rounded off, so a line to the point itself would leave the curve.
      if (point->smoothX1 > 0 || point->GetRightSmoothing() > 0) continue;
      drawer_.LineToF({graph_.x_.ToPixel(point->x), GetRow(point->y)}, color_,
                      YColorOp::AlphaBlend);
    }
    drawer_.LineToF({column, rows[static_cast<size_t>(i)]}, color_, YColorOp::AlphaBlend);
  }
}

/// The area between the curve and the base is cut into level pieces, each as wide as it can be:
/// with one for each column, filling would take longer than all the rest.
void YEnvelopeGraph::Painter::Fill(int32_t first, const std::vector<double>& rows) {
  const auto base = static_cast<int32_t>(std::lround(GetRow(graph_.fillBase)));
  struct Piece {
    int32_t left;
    int32_t height;
  };
  // First the part above the base, where rows are smaller, then the part below. A column has
  // height in only one of the two rounds, so nothing is blended twice.
  for (const int32_t side : {-1, 1}) {
    std::vector<Piece> open;  // each higher than the one before
    // The extra step past the last column has height 0 and so closes the pieces still open.
    for (size_t i = 0; i <= rows.size(); ++i) {
      const auto column = first + static_cast<int32_t>(i);
      const int32_t way =
          i < rows.size() ? (static_cast<int32_t>(std::lround(rows[i])) - base) * side : -1;
      // The height counts the base row too: two rows away from the base makes 3. A curve right on
      // the base counts in the first round only, with height 1.
      const int32_t height = way > 0 || (way == 0 && side < 0) ? way + 1 : 0;
      int32_t left = column;
      // Example with base 100 and rows 98, 97, 98: the heights are 3, 4, 3. The third column
      // closes the piece of height 4 and fills row 97 in the middle column. The end closes the
      // piece of height 3 and fills rows 98 to 100 across all three columns.
      while (!open.empty() && open.back().height > height) {
        const Piece piece = open.back();
        open.pop_back();
        // What remains below a closed piece reaches back to where that piece began. For heights 2,
        // 5, 3, the piece of height 3 starts at the second column.
        left = piece.left;
        // Only the rows above the next lower level are filled now; the rest belongs to a wider
        // piece that is still open or opened next.
        const int32_t filled = std::max(height, open.empty() ? 0 : open.back().height);
        const auto [top, bottom] =
            std::minmax({base + side * filled, base + side * (piece.height - 1)});
        FillRows({left, top, column - 1, bottom});
      }
      // An equal height carries on the open piece, which keeps the heights strictly rising.
      if (height > (open.empty() ? 0 : open.back().height)) open.push_back({left, height});
    }
  }
}

/// The colour becomes darker from the top of the plot to its bottom.
void YEnvelopeGraph::Painter::FillRows(const YRect& rect) {
  const auto colorAt = [&](int32_t row) {
    const int32_t brightness = GetBrightness(base_);
    const int32_t height = std::max(plot_.Height(), 1);
    const int32_t depth = std::clamp(row - plot_.top, 0, height);
    // Measured from the top of the plot and not of the piece, so that neighbouring pieces match. A
    // brightness of 200 loses 64 at half height; one below 128 falls to 0 at the full height.
    const int32_t loss = std::min(brightness, 128) * depth / height;
    return SetBrightness(base_, brightness - loss).Weakened(100);
  };
  drawer_.FillRectangleGradient(rect, colorAt(rect.top), colorAt(rect.bottom),
                                YGradient::TopToBottom, YColorOp::AlphaBlend);
}

// ---- What the mouse can take hold of

void YEnvelopeGraph::Painter::DrawHandles() {
  {
    // Points on the edge stick out of the plot, so they get a wider clip, up to the top of the
    // control. The curvature handles below keep to the plot.
    const YDrawerClipGuard clip(drawer_,
                                {plot_.left - 2, client_.top, plot_.right + 2, plot_.bottom + 2});
    for (size_t i = 0; i < points_.size(); ++i) DrawPoint(i);
  }
  const YDrawerClipGuard clip(drawer_, plot_);
  const int32_t radius = drawer_.ScaleX(3);
  const YColor inside = InvertBrightness(color_);
  for (size_t i = 0; i < points_.size(); ++i) {
    const std::optional<YPointF> handle = graph_.GetCurvatureHandle(i);
    if (!handle) continue;
    const YPoint center = graph_.GetPixel(*handle);
    drawer_.FillCircle(center, radius, inside, YColorOp::AlphaBlend);
    drawer_.Circle(center, radius, color_, YColorOp::AlphaBlend);
  }
}

/// The point itself, with the part of the axis on which its corner is smoothed.
void YEnvelopeGraph::Painter::DrawPoint(size_t index) {
  const YEnvelopePoint& point = points_[index];
  const YPoint center = graph_.GetPixel(point);
  if (points_.size() > 1) {
    const int32_t thickness = drawer_.ScaleX(3), height = drawer_.ScaleY(11);
    const Columns smoothed = graph_.GetSmoothedColumns(index);
    // The bar reaches at least 8 scaled pixels to each side, even without smoothing. At factor 1,
    // a centre of 100 with smoothed columns 98 to 130 gives 92 to 130.
    const int32_t left = std::min(smoothed.first, center.x - drawer_.ScaleX(8));
    const int32_t right = std::max(smoothed.last, center.x + drawer_.ScaleX(8));
    const int32_t above = thickness / 2;
    drawer_.FillRectangle({left, center.y - above, right, center.y - above + thickness - 1}, color_,
                          YColorOp::AlphaBlend);
    FillAround({left, center.y}, {thickness, height}, color_);
    FillAround({right, center.y}, {thickness, height}, color_);
  }
  // Selection goes before the lock: a locked point that is selected shows green.
  const YColor marker = IsSelected(point)            ? YColor::FromRGB(0x00FF00)
                        : point.Has(kEnvelopeLocked) ? YColor::FromRGB(0xFF0000)
                                                     : color_;
  drawer_.FillCircle(center, drawer_.ScaleX(2), marker, YColorOp::AlphaBlend);
}

bool YEnvelopeGraph::Painter::IsSelected(const YEnvelopePoint& point) const {
  // While the rectangle is being dragged, points inside it already look selected, whether or not
  // they have the flag.
  return point.Has(kEnvelopeSelected) ||
         (graph_.dragged_.kind == Handle::Selection && graph_.IsInSelection(point));
}

void YEnvelopeGraph::Painter::DrawSelection() {
  const YDrawerClipGuard clip(drawer_, plot_);
  const YPoint from = graph_.GetPixel(graph_.selection_[0]);
  const YPoint to = graph_.GetPixel(graph_.selection_[1]);
  // The drag may go in any direction; joining the two single pixels puts the edges in order.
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
    const YEnvelopePoint& point = shown_.points[index];
    return pointText ? pointText(point) : textOf({point.x, point.y});
  };
  switch (dragged_.kind) {
    case Handle::Selection:
      return textOf(selection_[0]) + "\n" + textOf(selection_[1]);
    case Handle::Point:
      return textOfPoint(dragged_.index);
    case Handle::Curvature:
      return shown_.points[dragged_.index].GetCurvatureText();
    case Handle::Line:
      // The index is that of the line's left point, so a point must follow it.
      return "A = " + textOfPoint(dragged_.index) + "\nB = " + textOfPoint(dragged_.index + 1);
    case Handle::LeftSmoothing:
      return YValuePercents::FormatFraction(shown_.points[dragged_.index].smoothX1);
    case Handle::RightSmoothing:
      return YValuePercents::FormatFraction(shown_.points[dragged_.index].GetRightSmoothing());
    default:
      return {};
  }
}
