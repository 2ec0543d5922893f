/*
 * Draws intervals between movable limits and lets the mouse change them. Draw and the mouse events
 * share FindHandle, so what is highlighted is what a press takes hold of. Press stores that handle
 * in `dragged_`, Drag moves the owner's values directly, KeepOrder restores the order of the
 * limits, and Release ends the drag or, without one, handles a label click or a selection. Handles
 * are mere indexes into lists that the owner may change, so Draw and HandleEvent check them with
 * Exists first. Hit tests also use what the last Draw left behind: the label rectangles and the
 * line thickness.
 */
#include "gui/graphs/interval_graph.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gui/controls/wheel.h"
#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"
#include "io/xml/xml_item.h"
#include "values/value.h"

namespace {
/// The least distance of two limits that push each other.
constexpr double kLeastDistance = 0.00001;
/// What a pixel is worth with Ctrl.
constexpr double kFineStep = 0.0002;
constexpr double kFineValueStep = 0.001;
// For one notch of the wheel: three notches change a value by 0.03.
constexpr double kWheelStep = 0.01;

constexpr int32_t kLabelBorder = 3;

// Stops at the ends: 0.995 moved by 0.01 becomes 1, not 1.005.
void MoveBy(YValue& value, double way) {
  value.SetPosition(std::clamp(value.GetPosition() + way, 0.0, 1.0));
}

}  // namespace

// ---- What is where

double YGraphIntervals::GetLimitPixel(int32_t limit) const {
  return x_.ToPixel(limits[limit]->GetPosition());
}

// Reads the limits on both sides, so it may be called for inner intervals only; FindHandle checks
// IsInner first.
double YGraphIntervals::GetCenter(int32_t interval) const {
  return (GetLimitPixel(interval - 1) + GetLimitPixel(interval)) / 2;
}

int32_t YGraphIntervals::GetIntervalAt(int32_t x) const {
  // The lists may not match for a while, so the shorter one decides: three limits with two
  // intervals count as two intervals, and just the first limit is read. Without intervals the
  // count is 0 and the result -1.
  const auto count = static_cast<int32_t>(std::min(limits.size() + 1, intervals.size()));
  for (int32_t i = 0; i < count - 1; ++i) {
    // A column exactly on a limit belongs to the interval on its right.
    if (x < GetLimitPixel(i)) return i;
  }
  return count - 1;
}

int32_t YGraphIntervals::FindLimit(int32_t x) const {
  for (int32_t i = 0; i < static_cast<int32_t>(limits.size()); ++i) {
    const auto pixel = static_cast<int32_t>(GetLimitPixel(i));
    // As the limits rise, the first one that isn't too far left decides. With a reach of 4 and x =
    // 100, limits at 90, 103 and 104 give index 1: 90 is below 96, and 103 is within 104. Of
    // several limits close together the leftmost is taken.
    if (pixel >= x - GetReach()) return pixel <= x + GetReach() ? i : -1;
  }
  return -1;
}

// Tests the rectangles that DrawLabels stored last, thus the labels as they are on the screen.
int32_t YGraphIntervals::FindLabel(int32_t interval, YPoint point) const {
  const std::vector<Label>& labels = intervals[interval].labels;
  const auto found =
      std::ranges::find_if(labels, [&](const Label& label) { return label.rect.Contains(point); });
  return found == labels.end() ? -1 : static_cast<int32_t>(found - labels.begin());
}

bool YGraphIntervals::IsOnValue(int32_t interval, YPoint point) const {
  const YValue* value = intervals[interval].value;
  return value && std::abs(y_.ToPixel(value->GetPosition()) - point.y) < GetReach();
}

// The order of the tests is the priority where handles overlap: a limit comes before a label, a
// label before the center, and the center before the value.
YGraphIntervals::Handle YGraphIntervals::FindHandle(YPoint point) const {
  const int32_t interval = GetIntervalAt(point.x);
  if (interval < 0) return {};
  if (const int32_t limit = FindLimit(point.x); limit >= 0) return {Handle::Limit, limit};
  if (FindLabel(interval, point) >= 0) return {Handle::LabelOf, interval};
  if (IsInner(interval) && std::abs(GetCenter(interval) - point.x) < GetReach() &&
      std::abs(y_.ToPixel(base) - point.y) < GetReach()) {
    return {Handle::Center, interval};
  }
  if (IsOnValue(interval, point)) return {Handle::Value, interval};
  return {};
}

/// The owner may have changed the lists since the handle was found.
bool YGraphIntervals::Exists(const Handle& handle) const {
  if (handle.kind == Handle::Limit) return handle.index < static_cast<int32_t>(limits.size());
  if (handle.kind == Handle::None || handle.index >= static_cast<int32_t>(intervals.size())) {
    return false;
  }
  return handle.kind == Handle::Center ? IsInner(handle.index)
                                       : intervals[handle.index].value != nullptr;
}

// ---- Drawing

void YGraphIntervals::Draw(YGraphEditor& editor, YDrawer& drawer) {
  // Must come before `dragged_` is used below, where its index goes straight into the lists.
  if (!Exists(dragged_)) dragged_ = {};
  // No limit lies right of the largest column, so this yields the last interval, or -1 and thus a
  // count of 0.
  const int32_t count = GetIntervalAt(std::numeric_limits<int32_t>::max()) + 1;
  if (count == 0) return;
  // Also sets how near the mouse must be, since GetReach is twice this: at least 4 pixels.
  thickness_ = std::max(kThickness, drawer.ScaleX(kThickness));
  const YRect& plot = editor.GetPlot();
  const YDrawerClipGuard clip(drawer, plot);
  const std::optional<YPoint> pointer = editor.GetPointerInPlot();
  // During a drag the held handle stays highlighted, even when the pointer has left it or the
  // plot.
  const Handle handle = dragged_.kind == Handle::None && pointer ? FindHandle(*pointer) : dragged_;

  double start = x_.ToPixel(0);
  for (int32_t i = 0; i < count; ++i) {
    // Each interval starts where the one before ended, so they join without gaps. The first starts
    // at place 0 and the last ends at place 1, even if there are more limits than intervals need.
    const double end = i + 1 < count ? GetLimitPixel(i) : x_.ToPixel(1);
    const YColor own = intervals[i].color;
    const YColor intervalColor = own.alpha != 0 ? own : GetColor(drawer);
    const auto left = static_cast<int32_t>(start);
    if (i == selected) {
      drawer.FillRectangle({left, plot.top, static_cast<int32_t>(end), plot.bottom},
                           intervalColor.Weakened(40), YColorOp::AlphaBlend);
    }
    DrawInterval(editor, drawer, intervalColor, i, start, end);
    // The line at the left edge is limit i - 1. Drawn now, it lies above the bars of both its
    // neighbours.
    if (i > 0) {
      drawer.FillRectangle({left, plot.top, left + thickness_ - 1, plot.bottom}, intervalColor,
                           YColorOp::AlphaBlend);
      // What the mouse would take hold of stands out.
      if (handle == Handle{Handle::Limit, i - 1}) {
        // Three times as wide as the line and centered on it: for a thickness of 2, the line
        // covers left to left + 1, and this covers left - 2 to left + 3.
        drawer.FillRectangle({left - thickness_, plot.top, left + 2 * thickness_ - 1, plot.bottom},
                             intervalColor.Weakened(80), YColorOp::AlphaBlend);
      }
    }
    if (handle == Handle{Handle::Value, i}) {
      const auto y = static_cast<int32_t>(y_.ToPixel(intervals[i].value->GetPosition()));
      const int32_t half = thickness_ / 2;
      drawer.FillRectangle({left, y - half, static_cast<int32_t>(end), y + half},
                           intervalColor.Weakened(160), YColorOp::AlphaBlend);
    }
    if (IsInner(i)) {
      const YPoint center = {static_cast<int32_t>((start + end) / 2),
                             static_cast<int32_t>(y_.ToPixel(base))};
      const bool held = handle == Handle{Handle::Center, i};
      drawer.FillCircle(center, held ? 2 * thickness_ : thickness_,
                        drawer.GetStdColor(YStdColor::Shape), YColorOp::AlphaBlend);
    }
    start = end;
  }
  // Comes after the return for an empty list, so GetHint can count on at least one interval.
  if (const YString hint = GetHint(pointer); !hint.IsEmpty()) editor.SetHint(hint);
}

void YGraphIntervals::DrawInterval(YGraphEditor& editor, YDrawer& drawer, YColor intervalColor,
                                   int32_t index, double left, double right) {
  Interval& interval = intervals[index];
  const YRect& plot = editor.GetPlot();
  const auto leftPixel = static_cast<int32_t>(left);
  const auto rightPixel = static_cast<int32_t>(right);
  if (interval.value) {
    // The value may lie on either side of the base line, and the bar spans from one to the other.
    const auto [top, bottom] =
        std::minmax({static_cast<int32_t>(y_.ToPixel(interval.value->GetPosition())),
                     static_cast<int32_t>(y_.ToPixel(base))});
    drawer.FillRectangle({leftPixel, top, rightPixel, bottom},
                         intervalColor.Weakened(index == selected ? 200 : 60),
                         YColorOp::AlphaBlend);
  }
  // The area is cut to the plot, so that the labels of an interval that reaches beyond the visible
  // part are laid out within what can be seen.
  DrawLabels(drawer, interval,
             {std::max(leftPixel, plot.left) + kLabelBorder, plot.top + kLabelBorder,
              std::min(rightPixel, plot.right) - kLabelBorder, plot.bottom - kLabelBorder});
}

void YGraphIntervals::DrawLabels(YDrawer& drawer, Interval& interval, YRect area) {
  // All have the size of the largest one, so that they form columns.
  YPoint size;
  for (const Label& label : interval.labels) {
    const YPoint needed = label.content->Measure(drawer);
    size = {std::max(size.x, needed.x), std::max(size.y, needed.y)};
  }
  // Two copies of the same area, each shrinking by itself: labels with LabelRight take room from
  // the second, all others from the first.
  YRect areas[2] = {area, area};
  for (Label& label : interval.labels) {
    YRect& free = areas[(label.placement & LabelRight) != 0];
    YPoint place = {free.left + (free.Width() - size.x) / 2,
                    free.top + (free.Height() - size.y) / 2};
    if (label.placement & LabelLeft) {
      place.x = free.left;
    } else if (label.placement & LabelRight) {
      // The right edge belongs to the rectangle: with a right of 100 and a width of 20 the label
      // starts at 81.
      place.x = free.right - size.x + 1;
    }
    if (label.placement & LabelTop) {
      place.y = free.top;
    } else if (label.placement & LabelBottom) {
      place.y = free.bottom - size.y + 1;
    }
    label.rect = YRect::At(place, size);
    // The alternative gets the same rectangle, but it isn't measured; the column width comes from
    // `content` alone.
    const bool isOn = label.condition && *label.condition && label.alternative;
    (isOn ? label.alternative : label.content)->DrawContent(drawer, label.rect);
    // A label at the top pushes the next ones down. Any other one, also one centered vertically,
    // leaves just the room above it, so labels at the bottom stack upwards in the order of the
    // list.
    if (label.placement & LabelTop) {
      free.top = label.rect.bottom + kLabelBorder;
    } else {
      free.bottom = label.rect.top - kLabelBorder;
    }
  }
}

YString YGraphIntervals::GetHint(std::optional<YPoint> pointer) const {
  const auto textOfLimit = [&](int32_t limit) { return limits[limit]->GetDisplayText(); };
  // What is dragged comes first, so its hint stays even when the pointer is elsewhere. The indexes
  // are valid because Draw has just checked `dragged_`.
  switch (dragged_.kind) {
    case Handle::Value:
      return intervals[dragged_.index].value->GetDisplayText();
    case Handle::Limit:
      return textOfLimit(dragged_.index);
    case Handle::Center:
      return textOfLimit(dragged_.index - 1) + " .. " + textOfLimit(dragged_.index);
    default:
      break;
  }
  if (!pointer) return {};
  const int32_t interval = GetIntervalAt(pointer->x);
  if (IsOnValue(interval, *pointer)) return intervals[interval].value->GetDisplayText();
  const int32_t limit = FindLimit(pointer->x);
  return limit >= 0 ? textOfLimit(limit) : YString();
}

// ---- The mouse

bool YGraphIntervals::HandleEvent(YGraphEditor& editor, const YSystemEvent& event) {
  if (!Exists(dragged_)) dragged_ = {};
  const YPoint point = editor.ToLocal(event.position);
  const bool isInside = editor.clientRect.Contains(point);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      return isInside && Press(point);
    case YSystemEvent::LeftButtonUp:
      // Not bound to the editor's area, so a drag also ends when the button is released outside.
      return Release(editor, point);
    case YSystemEvent::LeftDoubleClick:
      return isInside && DoubleClick(point);
    case YSystemEvent::RightButtonDown:
      return true;
    case YSystemEvent::RightButtonUp:
      // Posted with the point in the editor's coordinates, wherever the button was released.
      OnRightClick.AddPending({{}, point});
      return true;
    case YSystemEvent::MouseWheel:
      return Turn(editor, point, YGetNotches(event));
    case YSystemEvent::MouseMove:
      if (dragged_.kind != Handle::None) {
        Drag(editor, point, event.modifiers & YModifierCtrl);
        editor.Invalidate();
        return true;
      }
      editor.Invalidate();  // the hint follows the pointer
      return false;
    case YSystemEvent::MouseLeave:
      dragged_ = {};
      editor.Invalidate();
      return false;
    default:
      return false;
  }
}

bool YGraphIntervals::Press(YPoint point) {
  if (GetIntervalAt(point.x) < 0) return false;
  // Drags with Ctrl count from here, so it must be set before the first move arrives.
  lastPointer_ = point;
  const Handle handle = FindHandle(point);
  // The press alone selects nothing; that is left to Release, which sees that no drag was begun.
  if (handle.kind == Handle::None) return selectable;
  // A label is clicked, not dragged.
  if (handle.kind == Handle::LabelOf) return true;
  dragged_ = handle;
  if (handle.kind == Handle::Center) {
    // Keeps the interval from jumping to the pointer: with limits at 100 and 200, a press at 152
    // stores 52 and 48.
    toLeft_ = point.x - GetLimitPixel(handle.index - 1);
    toRight_ = GetLimitPixel(handle.index) - point.x;
  }
  return true;
}

bool YGraphIntervals::Release(YGraphEditor& editor, YPoint point) {
  // The release that ends a drag neither selects an interval nor clicks a label.
  if (dragged_.kind != Handle::None) {
    dragged_ = {};
    editor.Invalidate();
    return true;
  }
  const int32_t interval = GetIntervalAt(point.x);
  if (interval < 0) return false;
  if (const int32_t label = FindLabel(interval, point); label >= 0) {
    OnLabelClick.AddPending({{}, {interval, label}});
  } else if (selectable) {
    // A click on the selected interval clears the selection if `deselectable` is set, and
    // otherwise selects it anew; OnSelectionChange is posted in either case.
    selected = deselectable && selected == interval ? -1 : interval;
    OnSelectionChange.AddPending({});
    editor.Invalidate();
  }
  return true;
}

bool YGraphIntervals::DoubleClick(YPoint point) {
  const int32_t interval = GetIntervalAt(point.x);
  if (interval < 0 || FindLimit(point.x) >= 0 || FindLabel(interval, point) >= 0 ||
      !IsOnValue(interval, point)) {
    return false;
  }
  // While nobody listens it is an ordinary press: one that drags the value again, soon after a
  // click.
  return OnValueDoubleClick.AddPending({{}, interval});
}

// The pointer needn't be near the edge of the bar: the whole column of the interval counts, as
// long as it has a value.
bool YGraphIntervals::Turn(YGraphEditor& editor, YPoint point, double notches) {
  const int32_t interval = GetIntervalAt(point.x);
  if (interval < 0 || !intervals[interval].value) return false;
  MoveBy(*intervals[interval].value, notches * kWheelStep);
  OnValueChange.AddPending({{}, interval});
  editor.Invalidate();
  return true;
}

void YGraphIntervals::Drag(YGraphEditor& editor, YPoint point, bool fine) {
  const int32_t index = dragged_.index;
  switch (dragged_.kind) {
    case Handle::Value: {
      YValue& value = *intervals[index].value;
      // With Ctrl the value moves by the way since the last event, and 10 pixels upwards add 0.01.
      // Without it, the value goes to where the pointer is.
      if (fine) {
        MoveBy(value, (lastPointer_.y - point.y) * kFineValueStep);
      } else {
        value.SetPosition(y_.ToValue(point.y));
      }
      OnValueChange.AddPending({{}, index});
      break;
    }
    case Handle::Limit:
      if (fine) {
        MoveBy(*limits[index], (point.x - lastPointer_.x) * kFineStep);
      } else {
        limits[index]->SetPosition(x_.ToValue(point.x));
      }
      KeepOrder(index);
      OnLimitChange.AddPending({{}, index});
      break;
    default:
      // Just the center is left here: HandleEvent doesn't call this without a handle, and Press
      // never stores a label. DragCenter looks after `lastPointer_` itself, hence the return.
      DragCenter(editor, point, fine);
      return;
  }
  lastPointer_ = point;
}

void YGraphIntervals::DragCenter(YGraphEditor& editor, YPoint point, bool fine) {
  const int32_t left = dragged_.index - 1;
  const int32_t right = dragged_.index;
  const YPoint way = point - lastPointer_;
  if (fine) {
    MoveBy(*limits[left], (way.x - way.y) * kFineStep);
    MoveBy(*limits[right], (way.x + way.y) * kFineStep);
    // The pointer stays where it is, so that the screen has no end. Where it can't be moved, it
    // goes its way.
    if (way != YPoint{} && !editor.SetCursorPosition(lastPointer_)) lastPointer_ = point;
  } else {
    // The distances don't fall below 0, so neither limit is placed beyond the pointer. With 52 and
    // 48, a level move to column 160 puts the limits at 108 and 208.
    toLeft_ = std::max(toLeft_ - way.y, 0.0);
    toRight_ = std::max(toRight_ - way.y, 0.0);
    limits[left]->SetPosition(x_.ToValue(point.x - toLeft_));
    limits[right]->SetPosition(x_.ToValue(point.x + toRight_));
    lastPointer_ = point;
  }
  // Both limits have moved, so both are checked against their neighbours and each other.
  KeepOrder(left);
  KeepOrder(right);
  OnLimitChange.AddPending({{}, left});
  OnLimitChange.AddPending({{}, right});
}

/// A limit that was moved over others pushes them along. It leaves them the room that they need.
void YGraphIntervals::KeepOrder(int32_t moved) {
  const auto last = static_cast<int32_t>(limits.size()) - 1;
  const auto placeOf = [&](int32_t limit) { return limits[limit]->GetPosition(); };
  // Rounding may still reach the ends.
  const auto place = [&](int32_t limit, double position) {
    limits[limit]->SetPosition(std::clamp(position, 0.0, 1.0));
  };
  // Leaves room for the limits on either side. Of three limits, the middle one stays between
  // 0.00001 and 0.99999, and the first one between 0 and 0.99998.
  limits[moved]->SetPosition(
      std::clamp(placeOf(moved), moved * kLeastDistance, 1 - (last - moved) * kLeastDistance));
  // Pushes to the left until a limit already lies lower. If the middle one of 0.2, 0.5 and 0.8
  // goes to 0.1, the first one moves to 0.09999 and the last one stays.
  for (int32_t i = moved - 1; i >= 0 && placeOf(i) >= placeOf(i + 1); --i) {
    place(i, placeOf(i + 1) - kLeastDistance);
  }
  // The same to the right: with the middle one at 0.9, the last one moves from 0.8 to 0.90001.
  for (int32_t i = moved + 1; i <= last && placeOf(i) <= placeOf(i - 1); ++i) {
    place(i, placeOf(i - 1) + kLeastDistance);
  }
}

bool YGraphIntervals::GetPointerShape(const YGraphEditor&, YPoint point, YStdCursor& shape) const {
  // The method is const and can't clear a handle that has become stale, so it passes over it and
  // looks under the pointer instead.
  const bool isDragging = Exists(dragged_);
  switch ((isDragging ? dragged_ : FindHandle(point)).kind) {
    case Handle::Limit:
      shape = YStdCursor::ArrowLeftRight;
      return true;
    case Handle::Value:
      shape = YStdCursor::ArrowUpDown;
      return true;
    case Handle::LabelOf:
      shape = YStdCursor::Link;
      return true;
    case Handle::Center:
      shape = isDragging ? YStdCursor::Hollow : YStdCursor::Link;
      return true;
    default:
      shape = YStdCursor::Arrow;
      return selectable && !intervals.empty();
  }
}

void YGraphIntervals::GetHelpDescription(YXMLItem& item) const {
  const auto add = [&](const YString& text) {
    item.AddSubItem("controlitem").SetText(Translate(text));
  };
  add("<control>Left mouse button</control> can be used to select an interval. Drag interval "
      "limits or vertical values. Drag band center point to move or resize the entire interval. "
      "Hold "
      "<control>Ctrl</control> to get more precision.");
  if (deselectable) {
    add("<control>Left mouse button click on a selected interval</control> deselects the "
        "interval.");
  }
  add("<control>Mouse wheel</control> modifies interval vertical value.");
}
