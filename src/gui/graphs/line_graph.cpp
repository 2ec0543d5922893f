/*
 * Draws a vertical line at the place of a variable and moves it with the mouse. ToPlace and
 * FromPlace stand between variable and axis in both directions, so a subclass that changes one
 * must make the other its inverse.
 */
#include "gui/graphs/line_graph.h"

#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"

void YLineGraphVertical::Draw(YGraphEditor& editor, YDrawer& drawer) {
  const YColor line = GetColor(drawer);
  const YRect& plot = editor.GetPlot();
  const YDrawerClipGuard clip(drawer, plot);
  const auto x = static_cast<int32_t>(std::lround(x_.ToPixel(ToPlace(variable.Get()))));
  const auto draw = [&](int32_t column, YColor color) {
    drawer.FillRectangle({column, plot.top, column, plot.bottom}, color, YColorOp::AlphaBlend);
  };
  draw(x, line);
  if (bold) {
    // Half-strength columns on both sides make the line three pixels wide.
    draw(x - 1, line.Weakened(128));
    draw(x + 1, line.Weakened(128));
  }
  if (isDragged_) editor.SetHint(editor.bottom.Format(variable.Get()));
}

bool YLineGraphVertical::IsNear(YPoint point) const {
  // Takes hold up to 3 pixels away on either side of the rounded column.
  return std::abs(std::lround(x_.ToPixel(ToPlace(variable.Get()))) - point.x) < 4;
}

bool YLineGraphVertical::HandleEvent(YGraphEditor& editor, const YSystemEvent& event) {
  const YPoint point = editor.ToLocal(event.position);
  // A press elsewhere also clears a drag that was still marked as running.
  if (event.kind == YSystemEvent::LeftButtonDown) return isDragged_ = IsNear(point);
  if (!isDragged_) return false;
  if (event.kind == YSystemEvent::LeftButtonUp || event.kind == YSystemEvent::MouseLeave) {
    isDragged_ = false;
    editor.Invalidate();
    return true;
  }
  if (event.kind != YSystemEvent::MouseMove) return false;
  // Clamped before the conversion, so FromPlace gets nothing outside 0 to 1, even when the pointer
  // leaves the plot.
  variable.Set(FromPlace(std::clamp(x_.ToValue(point.x), 0.0, 1.0)));
  editor.Invalidate();
  OnChange.AddPending({});
  return true;
}

bool YLineGraphVertical::GetPointerShape(const YGraphEditor&, YPoint point,
                                         YStdCursor& shape) const {
  shape = YStdCursor::ArrowLeftRight;
  return isDragged_ || IsNear(point);
}
