#pragma once

#include "gui/graphs/graph.h"
#include "gui/window/control.h"
#include "gui/window/control_invalidator.h"

/// Draws one graph above its editor. `invalidator` lets any thread have just this graph painted.
class YGraph::YOverlayPainter : public YControl {
 public:
  YOverlayPainter(YGraphEditor& editor, YGraph& graph);
  ~YOverlayPainter() override;

  /// The graph ends, and the painter has nothing left to draw.
  void Release() { graph_ = nullptr; }
  /// Covers the plot with a border, and all that lies above it and right of it.
  void Place();
  void PaintContent(YDrawer& drawer) override;

 private:
  YGraphEditor& editor_;
  YGraph* graph_;

 public:
  YControlInvalidator invalidator{*this};
};
