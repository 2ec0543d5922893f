#pragma once

#include "gui/graphs/axis_renderer.h"
#include "gui/window/control.h"

/// A scale that stands beside a meter or a graph.
class YStaticAxis : public YControl {
 public:
  /// The renderer may serve several of them; it lives longer.
  YStaticAxis(YControl* parent, const YString& name, const YAxisRenderer& renderer);

  void PaintContent(YDrawer& drawer) override;

  bool showsTicks = true;
  /// Ticks stand at the lower end of a row, and right of a column, whose labels they follow. This
  /// puts them on the other side.
  bool ticksBefore = false;

 protected:
  const YAxisRenderer& renderer_;
};
