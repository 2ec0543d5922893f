#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/event.h"
#include "gui/draw/geometry.h"
#include "gui/graphs/graph.h"
#include "gui/window/content.h"

class YValue;

/// Divides an axis into intervals, such as the bands of a cross-over, by limits that can be
/// dragged. Each interval may have a value, which is drawn as a bar from the base line and dragged
/// by its edge, and labels that can be clicked. An interval between two limits is moved and resized
/// by the point in its middle.
///
/// Limits and values are typed values of the owner's, and their positions are what the axes show.
/// The owner changes the lists whenever it likes, and has the editor painted.
class YGraphIntervals : public YGraphWithRanges {
 public:
  enum LabelPlacement : uint8_t {
    LabelLeft = 1,
    LabelRight = 2,  // in a stack of its own, which the others don't see
    LabelTop = 4,
    LabelBottom = 8,
  };
  struct Label {
    YContentDataRef content;
    /// Shown in place of the other one while `*condition` is true.
    YContentDataRef alternative;
    const bool* condition = nullptr;
    uint8_t placement = 0;
    YRect rect = {};  // where it was drawn
  };
  struct Interval {
    YValue* value = nullptr;
    YColor color = {0, 0, 0, 0};  // in place of that of the graph, unless transparent
    std::vector<Label> labels = {};
  };

  /// In rising order, and one less than there are intervals.
  std::vector<YValue*> limits;
  std::vector<Interval> intervals;

  /// The place of the base line, from 0 to 1.
  double base = 0;
  /// A click selects an interval, and a second one may deselect it.
  bool selectable = true;
  bool deselectable = false;
  /// The selected interval or -1.
  int32_t selected = -1;

  // All of these are posted, with the index of the limit or the interval.
  YEvent<YOnItemParams<int32_t>> OnLimitChange;
  YEvent<YOnItemParams<int32_t>> OnValueChange;
  YEvent<YOnItemParams<int32_t>> OnValueDoubleClick;
  YEvent<YOnNotifyParams> OnSelectionChange;
  /// With the point in the editor.
  YEvent<YOnItemParams<YPoint>> OnRightClick;
  struct LabelIndex {
    int32_t interval;
    int32_t label;
  };
  YEvent<YOnItemParams<LabelIndex>> OnLabelClick;

  /// The interval at a column of the editor; -1 when there are none.
  int32_t GetIntervalAt(int32_t x) const;

  void Draw(YGraphEditor& editor, YDrawer& drawer) override;
  bool HandleEvent(YGraphEditor& editor, const YSystemEvent& event) override;
  bool GetPointerShape(const YGraphEditor& editor, YPoint point, YStdCursor& shape) const override;
  void GetHelpDescription(YXMLItem& item) const override;

 protected:
  /// Draws one interval between two columns.
  virtual void DrawInterval(YGraphEditor& editor, YDrawer& drawer, YColor color, int32_t index,
                            double left, double right);

 private:
  /// What the mouse can take hold of. `index` is that of a limit or an interval.
  struct Handle {
    enum Kind { None, Limit, LabelOf, Center, Value } kind = None;
    int32_t index = -1;
    bool operator==(const Handle&) const = default;
  };
  Handle FindHandle(YPoint point) const;
  bool Exists(const Handle& handle) const;
  int32_t FindLimit(int32_t x) const;
  int32_t FindLabel(int32_t interval, YPoint point) const;
  bool IsOnValue(int32_t interval, YPoint point) const;
  bool IsInner(int32_t interval) const {
    return interval > 0 && interval < static_cast<int32_t>(limits.size());
  }
  double GetLimitPixel(int32_t limit) const;
  double GetCenter(int32_t interval) const;

  bool Press(YPoint point);
  bool Release(YGraphEditor& editor, YPoint point);
  bool DoubleClick(YPoint point);
  bool Turn(YGraphEditor& editor, YPoint point, double notches);
  void Drag(YGraphEditor& editor, YPoint point, bool fine);
  void DragCenter(YGraphEditor& editor, YPoint point, bool fine);
  void KeepOrder(int32_t moved);

  YString GetHint(std::optional<YPoint> pointer) const;
  void DrawLabels(YDrawer& drawer, Interval& interval, YRect area);

  /// How near the mouse must be to what it takes hold of.
  int32_t GetReach() const { return 2 * thickness_; }

  static constexpr int32_t kThickness = 2;
  int32_t thickness_ = kThickness;  // of lines, which grow with the user's sizes
  Handle dragged_;
  YPoint lastPointer_;
  /// From the pointer to the limits of the interval that is moved.
  double toLeft_ = 0;
  double toRight_ = 0;
};
