/*
 * Draws the owner's numbers as bars and lets the mouse paint them. Drawing works on a copy made
 * under the lock, while painting holds the lock as it writes. A mouse event becomes an index and a
 * value, and `Paint` joins it to the previous point of the same stroke, passing each bar to the
 * virtual `SetValue` and then posting its index.
 */
#include "gui/graphs/bar_graph.h"

#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"

YAxisMapping YBarGraph::GetColumns(const YGraphEditor& editor) const {
  const auto count = static_cast<double>(values.size());
  const YGraphEditor::Span& visible = editor.GetVisible(YHorizontal);
  const YRect& plot = editor.GetPlot();
  // The last pixel of the plot belongs to it, hence the 1. With ten values and the first half
  // visible, indices 0 to 5 span the plot.
  return YAxisMapping::Between(count * visible.from, count * visible.to, plot.left, plot.right + 1);
}

/// Nobody who needs the numbers waits for the drawing.
std::vector<float> YBarGraph::GetCopy() const {
  const YOptionalLocker locker(lock);
  return {values.begin(), values.end()};
}

void YBarGraph::Draw(YGraphEditor& editor, YDrawer& drawer) {
  const YAxisMapping columns = GetColumns(editor);
  const bool hasFrames = editable && columns.scale >= kThinnestFrame;
  const YDrawerClipGuard clip(drawer, editor.GetPlot());
  const YAxisMapping rows = editor.GetMapping(YVertical, minimum, maximum);
  const YColor frame = GetColor(drawer);
  const auto baseRow = static_cast<int32_t>(rows.ToPixel(base));
  const std::vector<float> shown = GetCopy();
  for (int32_t i = 0; i < static_cast<int32_t>(shown.size()); ++i) {
    // The braces matter: with a list `std::minmax` returns values, whereas two temporaries would
    // leave dangling references. The order also lets bars below the base hang down from it.
    const auto [top, bottom] = std::minmax({static_cast<int32_t>(rows.ToPixel(shown[i])), baseRow});
    const YRect bar = {static_cast<int32_t>(columns.ToPixel(i)), top,
                       static_cast<int32_t>(columns.ToPixel(i + 1)) - 1, bottom};
    // Neighbours of the same height can be told apart.
    drawer.FillRectangle(bar, frame.Weakened(i % 2 == 0 ? 100 : 80), YColorOp::AlphaBlend);
    if (hasFrames) drawer.Rectangle(bar, frame, YColorOp::AlphaBlend);
  }
}

bool YBarGraph::HandleEvent(YGraphEditor& editor, const YSystemEvent& event) {
  const bool isMove = event.kind == YSystemEvent::MouseMove;
  const bool paints = event.kind == YSystemEvent::LeftButtonDown || (isMove && editor.leftPressed);
  const bool resets =
      event.kind == YSystemEvent::RightButtonDown || (isMove && editor.rightPressed);
  if ((!paints && !resets) || values.empty()) return false;

  const YPoint point = editor.ToLocal(event.position);
  // Rounding down keeps a pointer just left of the first bar at −1 instead of painting bar 0.
  const auto index = static_cast<int32_t>(std::floor(GetColumns(editor).ToValue(point.x)));
  const double value =
      paints ? std::clamp(editor.GetMapping(YVertical, minimum, maximum).ToValue(point.y), minimum,
                          maximum)
             : base;
  // A press starts a new stroke, which isn't joined to the last one.
  if (!isMove) lastIndex_ = -1;
  Paint(index, value);
  editor.Invalidate();
  return true;
}

/// A fast hand leaves out bars on its way, which are painted as well.
void YBarGraph::Paint(int32_t index, double value) {
  const YOptionalLocker locker(lock);
  const int32_t from = lastIndex_ < 0 ? index : lastIndex_;
  const int32_t way = std::abs(index - from);
  // The previous bar is already painted, so it is skipped unless the pointer is still on it. From
  // bar 2 at 0.2 to bar 5 at 0.8, bars 3, 4 and 5 get 0.4, 0.6 and 0.8.
  for (int32_t i = way == 0 ? 0 : 1; i <= way; ++i) {
    const int32_t at = from + (index > from ? i : -i);
    if (at < 0 || at >= static_cast<int32_t>(values.size())) continue;
    SetValue(at, way == 0 ? value : lastValue_ + (value - lastValue_) * i / way);
    OnChange.AddPending({{}, at});
  }
  // A negative index would mean that no stroke has begun, so one that leaves at the left goes on
  // from 0.
  lastIndex_ = std::max(index, 0);
  lastValue_ = value;
}

void YStepSequencerGraph::SetValue(int32_t index, double value) {
  // `Paint` has checked the index against `values` only, and `types` may be shorter. Resetting
  // with the right button sets the type as well.
  if (chosenType >= 0 && index < static_cast<int32_t>(types.size())) {
    types[index] = static_cast<int8_t>(chosenType);
    if (onTypeChange) onTypeChange->AddPending({{}, index});
  }
  YBarGraph::SetValue(index, value);
}
