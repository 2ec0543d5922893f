#pragma once

#include "core/event.h"
#include "gui/graphs/graph.h"
#include "values/variable_ref.h"

/// A line across the whole height that marks a place on the horizontal axis and can be dragged.
class YLineGraphVertical : public YGraphWithRanges {
 public:
  explicit YLineGraphVertical(const YVariableRef<double>& marked) : variable(marked) {}

  YVariableRef<double> variable;
  bool bold = false;
  YEvent<YOnNotifyParams> OnChange;

  void Draw(YGraphEditor& editor, YDrawer& drawer) override;
  bool HandleEvent(YGraphEditor& editor, const YSystemEvent& event) override;
  bool GetPointerShape(const YGraphEditor& editor, YPoint point, YStdCursor& shape) const override;

 protected:
  /// Between the variable and its place on the axis, for scales that aren't straight.
  virtual double ToPlace(double value) const { return value; }
  virtual double FromPlace(double place) const { return place; }

 private:
  bool IsNear(YPoint point) const;

  bool isDragged_ = false;
};
