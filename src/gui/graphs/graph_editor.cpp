/*
 * Keeps a list of graphs, gives them a common plot area and passes events, pointer shapes, help
 * and saved state on to them. Graph and editor hold pointers to each other: AddGraph enters both
 * lists, and whichever ends first takes itself out of the other's. ApplyLayout cuts `plot_` out of
 * the control, GetMapping combines it with the visible spans, and UpdateGraphs has the graphs take
 * over the result. Index 0 of `graphs_` is the front graph and is asked first.
 */
#include "gui/graphs/graph_editor.h"

#include "gui/controls/zoomer.h"
#include "gui/graphs/graph_overlay.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"

YGraphEditor::YGraphEditor(YControl* parentControl, const YString& name)
    : YControl(parentControl, name) {
  ApplyStyleDefaultSize();
  auto& frame = AddLayout<YLayoutCorner>();
  const auto add = [&](const YString& zoomerName, YAxis axis, YLayout& group) {
    constexpr double kSmallestPart = 1e-8;
    auto& zoomer = AddChild<YZoomer>(zoomerName, axis, 0.0, 1.0, YZoomer::All, kSmallestPart);
    // Both zoomers report to the same handler, which ends in UpdateZoom, so it needn't know which
    // one moved.
    zoomer.OnNotify.AddHandler<&YGraphEditor::OnZoom>(*this);
    group.AddControl(zoomer);
    zoomers_[axis] = &zoomer;
  };
  add("ZoomerX", YHorizontal, frame.bottomGroup);
  add("ZoomerY", YVertical, frame.rightGroup);
}

YGraphEditor::~YGraphEditor() {
  // A graph may live longer than the editor, and its Invalidate would otherwise call an editor
  // that is gone.
  for (YGraph* graph : graphs_) std::erase(graph->editors_, this);
}

void YGraphEditor::AddGraph(YGraph& graph, bool takeRanges) {
  const YControlLock lock(*this);
  graphs_.push_back(&graph);
  graph.editors_.push_back(this);
  // Has no effect while another graph is in the list, so a later graph can't shift the axes under
  // the first.
  if (takeRanges && graphs_.size() == 1) {
    const YGraph::Ranges ranges = graph.GetRanges();
    bottom.minimum = ranges.minX;
    bottom.maximum = ranges.maxX;
    left.minimum = ranges.minY;
    left.maximum = ranges.maxY;
  }
  // The pointer isn't kept here: UpdateGraphs and RemoveGraph reach the painter through the
  // graph's `overlayPainter`.
  if (graph.drawnAbove) new YGraph::YOverlayPainter(*this, graph);
  graph.UpdateMapping(*this);
  Invalidate();
}

// The graph's destructor calls this while it loops over `graph.editors_`, so that list must not be
// changed here.
void YGraphEditor::RemoveGraph(YGraph& graph) {
  const YControlLock lock(*this);
  std::erase(graphs_, &graph);
  if (graph.overlayPainter) graph.overlayPainter->Release();
}

// ---- Sizes

YGraphEditor::Margins YGraphEditor::GetMargins() const {
  YStyle& style = GetStyle();
  const auto width = [&](const Side& side) {
    return side.labels ? style.ScaleTextWidth(41) : style.ScaleX(5);
  };
  return {width(left), style.ScaleY(5), width(right), style.ScaleY(bottom.labels ? 17 : 5)};
}

// Asks for the width of one label distance and a height of 30, both scaled, besides the margins.
YPoint YGraphEditor::GetContentSize() {
  const Margins margins = GetMargins();
  return {GetStyle().ScaleX(bottom.labelDistance) + margins.left + margins.right,
          GetStyle().ScaleY(30) + margins.top + margins.bottom};
}

/// In a window that finds its own size there is some room for the graphs.
YPoint YGraphEditor::GetCurrentContentSize() {
  return GetContentSize() + YPoint{GetStyle().ScaleX(96), GetStyle().ScaleY(96)};
}

void YGraphEditor::ApplyLayout() {
  YControl::ApplyLayout();
  const Margins margins = GetMargins();
  // Cut out of `clientRect`, so the layout of the base class has to come first. The graphs follow
  // last, since their mappings depend on `plot_`.
  plot_ = {clientRect.left + margins.left, clientRect.top + margins.top,
           clientRect.right - margins.right, clientRect.bottom - margins.bottom};
  UpdateGraphs();
}

// With a range of 0 to 200 and 0.25 to 0.75 visible, 50 to 150 spans the plot; between the pixels
// 40 and 240 the value 100 then lies at 140. The upright axis starts at the bottom, so its scale
// is negative.
YAxisMapping YGraphEditor::GetMapping(YAxis axis, double minimum, double maximum) const {
  const Span& visible = visible_[axis];
  const double first = minimum + (maximum - minimum) * visible.from;
  const double last = minimum + (maximum - minimum) * visible.to;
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
  // A zoom drag comes before the graphs, then the graphs from front to back, then the wheel, the
  // zoom keys and the base class. While the plot is empty, no graph is asked.
  if (HandleZoomDrag(event)) return true;
  if (!plot_.IsEmpty()) {
    for (YGraph* graph : graphs_) {
      // The first graph that returns true ends the search. The base class still sees the event
      // unless it is a key, but its answer is ignored.
      if (!graph->editable || !graph->visible || !graph->HandleEvent(*this, event)) continue;
      // Keys would move the focus.
      if (!event.IsKey()) YControl::HandleEvent(event);
      return true;
    }
  }
  // If neither axis can be zoomed, the wheel goes on to the base class. A delta of 0 zooms in.
  if (event.kind == YSystemEvent::MouseWheel && (CanZoom(YHorizontal) || CanZoom(YVertical))) {
    ZoomAt(ToLocal(event.position), event.wheelDelta >= 0);
    return true;
  }
  return HandleZoomKey(event) || YControl::HandleEvent(event);
}

YStdCursor YGraphEditor::GetPointerShape(YPoint point, YCursor*& cursor) const {
  // A drag under way decides first, so the pointer keeps its shape while it passes over graphs.
  if (drag_ != Drag::None) return drag_ == Drag::Pan ? YStdCursor::Move : YStdCursor::Cross;
  for (const YGraph* graph : graphs_) {
    // Has no value yet, so a graph that returns true must have set it.
    YStdCursor shape;
    if (graph->editable && graph->visible && graph->GetPointerShape(*this, point, shape)) {
      return shape;
    }
  }
  const uint8_t held = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  if (held & YModifierAlt && (CanZoom(YHorizontal) || CanZoom(YVertical))) {
    return held & YModifierCtrl ? YStdCursor::Move : YStdCursor::Cross;
  }
  return YControl::GetPointerShape(point, cursor);
}

// ---- Help and state

void YGraphEditor::GetHelpDescription(YXMLItem& item) const {
  YControl::GetHelpDescription(item);
  item.SetAttribute("controlname", Translate("Graph editor"));
  item.SetAttribute("control", Translate("Graph editor will show and edit one or more graphs."));
  const auto add = [&](const YString& text) { item.AddSubItem("controlitem").SetText(text); };
  if (CanZoom(YHorizontal) || CanZoom(YVertical)) {
    add(
        Translate("<control>Zoomers</control> below and on the right control zoom and position of "
                  "the view."));
  }
  if (CanZoom(YHorizontal) && CanZoom(YVertical)) {
    add(Translate(
        "<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using "
        "<control>Alt + right button double click</control> and out using <control>Alt + left "
        "button double click</control>. You can also use keyboard <control>numbers 0 to "
        "9</control> to quickly set zoom level."));
    add(
        Translate("<control>Drag a rectangle using the left mouse button while holding "
                  "Alt</control> zooms into the selected rectangle if possible."));
    add(
        Translate("<control>Drag using the left mouse button while holding Alt and Ctrl</control> "
                  "to scroll the view. This is not possible when zoomed all the way out."));
  }
  for (const YGraph* graph : graphs_) graph->GetHelpDescription(item);
}

bool YGraphEditor::SaveState(YXMLItem& item) {
  bool stored = YControl::SaveState(item);
  for (size_t i = 0; i < graphs_.size(); ++i) {
    // Graphs are stored by their position, as "graph0", "graph1" and so on. They have to be added
    // in the same order before RestoreState, or they get each other's state.
    YXMLItem& graph = item.GetOrAddSubItem("graph" + YString::FromInteger(i));
    // `|=` doesn't stop early as `||` would, so Store runs for each graph even once `stored` is
    // true.
    stored |= graphs_[i]->Store(graph);
  }
  return stored;
}

void YGraphEditor::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  for (size_t i = 0; i < graphs_.size(); ++i) {
    const YXMLItem* graph = item.FindSubItem("graph" + YString::FromInteger(i));
    // A graph without an item of its own keeps the state it has.
    if (graph) graphs_[i]->Load(*graph);
  }
  UpdateZoom();
}
