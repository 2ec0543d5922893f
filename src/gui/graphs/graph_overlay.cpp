/*
 * Ties a transparent child control to one graph of an editor, places it over the plot and has the
 * graph draw itself there.
 */
#include "gui/graphs/graph_overlay.h"

#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"

YGraph::YOverlayPainter::YOverlayPainter(YGraphEditor& editor, YGraph& graph)
    : YControl(&editor), editor_(editor), graph_(&graph) {
  controlType = YControlType::NoBackground;
  overlayControl = true;
  takesInput = tabStop = false;
  enableSaveState = false;
  graph.overlayPainter = this;
}

YGraph::YOverlayPainter::~YOverlayPainter() {
  // The graph may have been given another painter since, whose pointer must stay.
  if (graph_ && graph_->overlayPainter == this) graph_->overlayPainter = nullptr;
}

void YGraph::YOverlayPainter::Place() {
  const YRect& plot = editor_.GetPlot();
  const YRect& client = editor_.clientRect;
  const YRect area = {plot.left - 2, client.top, client.right, plot.bottom + 2};
  x = area.left - client.left;
  y = area.top - client.top;
  UpdateAbsolutePosition();
  SetSize(area.Size());
}

void YGraph::YOverlayPainter::PaintContent(YDrawer& drawer) {
  if (!graph_) return;
  const YPoint place = GetPositionInParent();
  // The origin moves back by the control's own place, so the graph can draw in the editor's
  // coordinates.
  YDrawer view(drawer, YPoint{} - place, place + GetEffectiveSize());
  graph_->Draw(editor_, view);
}
