/*
 * Lets several graphs share one plot. The layout derives the plot from the client area and its
 * margins, and each graph then gets its mapping between values and pixels anew. Input and the
 * pointer's shape are offered to the graphs in the order they were added, and the control itself
 * deals with what none of them takes. State is stored for each graph by its position in that
 * order.
 */
#include "gui/editors/graph_editor.h"

#include "gui/editors/graph_overlay.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

YGraphEditor::YGraphEditor(YControl* parentControl, const YString& name)
    : YControl(parentControl, name) {
  ApplyStyleDefaultSize();
}

void YGraphEditor::AddGraph(YGraph& graph, bool takeRanges) {
  const YControlLock lock(*this);
  // Only the address is kept, so the graph must stay in place while it is listed.
  graphs_.push_back(&graph);
  // The graph is already in the list, so a size of 1 means the first one; later graphs leave the
  // ranges alone.
  if (takeRanges && graphs_.size() == 1) {
    const YGraph::Ranges ranges = graph.GetRanges();
    bottom.minimum = ranges.minX;
    bottom.maximum = ranges.maxX;
    left.minimum = ranges.minY;
    left.maximum = ranges.maxY;
  }
  if (graph.drawnAbove) new YGraph::YOverlayPainter(*this, graph);
  graph.UpdateMapping(*this);
  Invalidate();
}

// ---- Sizes

YGraphEditor::Margins YGraphEditor::GetMargins() const {
  YStyle& style = GetStyle();
  const auto width = [&](const Side& side) { return style.ScaleX(side.labels ? 41 : 5); };
  return {width(left), style.ScaleY(5), width(right), style.ScaleY(bottom.labels ? 17 : 5)};
}

YPoint YGraphEditor::GetContentSize() {
  const Margins margins = GetMargins();
  return {GetStyle().ScaleX(bottom.labelDistance) + margins.left + margins.right,
          GetStyle().ScaleY(30) + margins.top + margins.bottom};
}

void YGraphEditor::ApplyLayout() {
  YControl::ApplyLayout();
  const Margins margins = GetMargins();
  // `clientRect` is read after the base class has done its layout, and the graphs are updated once
  // the plot is known.
  plot_ = {clientRect.left + margins.left, clientRect.top + margins.top,
           clientRect.right - margins.right, clientRect.bottom - margins.bottom};
  UpdateGraphs();
}

YAxisMapping YGraphEditor::GetMapping(YAxis axis, double minimum, double maximum) const {
  const Span& visible = visible_[axis];
  // The visible span is a share of the range: 0 to 10 with a span of 0.25 to 0.75 shows 2.5 to
  // 7.5.
  const double first = minimum + (maximum - minimum) * visible.from;
  const double last = minimum + (maximum - minimum) * visible.to;
  // Rows count downwards, so the bottom is given first to put low values there.
  return axis == YVertical ? YAxisMapping::Between(first, last, plot_.bottom, plot_.top)
                           : YAxisMapping::Between(first, last, plot_.left, plot_.right);
}

void YGraphEditor::UpdateGraphs() {
  for (YGraph* graph : graphs_) {
    graph->UpdateMapping(*this);
    if (graph->overlayPainter) graph->overlayPainter->Place();
  }
}

// ---- Input

bool YGraphEditor::HandleEvent(const YSystemEvent& event) {
  if (!plot_.IsEmpty()) {
    for (YGraph* graph : graphs_) {
      // The first graph to accept the event ends the search. An empty plot offers it to none, as
      // there is no usable mapping.
      if (!graph->editable || !graph->visible || !graph->HandleEvent(*this, event)) continue;
      // Keys would move the focus.
      if (!event.IsKey()) YControl::HandleEvent(event);
      return true;
    }
  }
  return YControl::HandleEvent(event);
}

YStdCursor YGraphEditor::GetPointerShape(YPoint point, YCursor*& cursor) const {
  for (const YGraph* graph : graphs_) {
    YStdCursor shape;
    if (graph->editable && graph->visible && graph->GetPointerShape(*this, point, shape)) {
      return shape;
    }
  }
  return YControl::GetPointerShape(point, cursor);
}

// ---- Help and state

void YGraphEditor::GetHelpDescription(YXMLItem& item) const {
  YControl::GetHelpDescription(item);
  item.SetAttribute("controlname", Translate("Graph editor"));
  item.SetAttribute("control", Translate("Graph editor will show and edit one or more graphs."));
  for (const YGraph* graph : graphs_) graph->GetHelpDescription(item);
}

bool YGraphEditor::SaveState(YXMLItem& item) {
  bool stored = YControl::SaveState(item);
  for (size_t i = 0; i < graphs_.size(); ++i) {
    YXMLItem& graph = item.GetOrAddSubItem("graph" + YString::FromInteger(i));
    // `|=` doesn't short-circuit, so each graph is stored even after an earlier one has reported
    // something.
    stored |= graphs_[i]->Store(graph);
  }
  return stored;
}

void YGraphEditor::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  for (size_t i = 0; i < graphs_.size(); ++i) {
    // Found by index, so the graphs must have been added in the same order before. One without an
    // entry keeps its state.
    const YXMLItem* graph = item.FindSubItem("graph" + YString::FromInteger(i));
    if (graph) graphs_[i]->Load(*graph);
  }
  Refresh();
}
