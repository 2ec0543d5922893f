/*
 * Turns mouse and key events into changes of an envelope: its points are moved, bent, smoothed,
 * drawn, erased, selected and deleted. HandleEvent sorts the events. A press picks a handle,
 * BeginDrag notes where things stand, Drag carries on from there with the moves, and a release or
 * a leaving pointer drops the handle. What has to last between two events is kept in dragged_,
 * lastPlace_, start_, way_, selection_ and stroke_, so BeginDrag must run before Drag. Edits are
 * made in a copy of shown_.envelope, which then goes to Change or Replace.
 */
#include <algorithm>
#include <cmath>
#include <numeric>

#include "gui/controls/wheel.h"
#include "gui/controls/window_menu.h"
#include "gui/envelopes/envelope_graph.h"
#include "gui/envelopes/envelope_menu.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/windows.h"

namespace {

/// What a pixel is worth where the user wants to be precise, as a part of the range.
constexpr double kFineStep = 0.0001;
// Per pixel. As curvature runs from -1 to 1, a drag of 400 pixels leads from one end to the other.
constexpr double kBendStep = 0.005;
// Per notch, as a part of the widest smoothing, so 20 notches lead from 0 to 1.
constexpr double kWheelStep = 0.05;
/// A stroke clears this much beside it, so that no old point makes a spike at its end.
constexpr int32_t kStrokeReach = 3;

// Keeps a stroke on the border of the plot when the pointer goes beyond it. The area must have its
// smaller bounds at the left and top, as std::clamp needs them in order.
YPoint LimitTo(const YRect& area, YPoint place) {
  return {std::clamp(place.x, area.left, area.right), std::clamp(place.y, area.top, area.bottom)};
}

}  // namespace

// The corners lie in whatever order the user dragged them, so they are sorted for each axis first.
// Points right on the border count: corners at x 8 and 3 take in a point at 3.
bool YEnvelopeGraph::IsInSelection(const YEnvelopePoint& point) const {
  const auto [left, right] = std::minmax(selection_[0].x, selection_[1].x);
  const auto [low, high] = std::minmax(selection_[0].y, selection_[1].y);
  return left <= point.x && point.x <= right && low <= point.y && point.y <= high;
}

// Foretells what a press would do, by the same choice between drawing and FindHandle as in Press.
// During a drag the shape stays that of the dragged handle, wherever the pointer is. With Alt held
// and nothing dragged it returns false and leaves the shape untouched.
bool YEnvelopeGraph::GetPointerShape(const YGraphEditor&, YPoint point, YStdCursor& shape) const {
  const uint8_t held = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  Handle handle = dragged_;
  if (handle.kind == Handle::None) {
    if (held & YModifierAlt) return false;
    const bool draws = shown_.envelope.drawingMode || held & YModifierCtrl;
    handle = draws ? Handle{Handle::Stroke} : shown_.FindHandle(point);
  }
  // The kind of the handle is the index, so the shapes must stand in the order in which the kinds
  // are declared. A new kind needs its entry at the same place, or the shapes behind it are
  // shifted.
  constexpr YStdCursor kShapes[] = {
      YStdCursor::Arrow,          YStdCursor::Arrow,       YStdCursor::Move,
      YStdCursor::Link,           YStdCursor::ArrowUpDown, YStdCursor::ArrowLeftRight,
      YStdCursor::ArrowLeftRight, YStdCursor::Pen,         YStdCursor::Eraser};
  shape = kShapes[handle.kind];
  return true;
}

// ---- Events

bool YEnvelopeGraph::HandleEvent(YGraphEditor& editor, const YSystemEvent& event) {
  // The handlers below search and convert with shown_, so these two calls come before them.
  Refresh();
  UpdateMapping(editor);
  const YPoint place = editor.ToLocal(event.position);
  const bool isInside = editor.clientRect.Contains(place);
  const bool isPlain = !(event.modifiers & (YModifierCtrl | YModifierShift | YModifierAlt));
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      return isInside && Press(editor, place, event.modifiers);
    case YSystemEvent::LeftDoubleClick:
      // With Alt it was for the editor, which has zoomed.
      if (event.modifiers & YModifierAlt) return true;
      return isInside && DoubleClick(editor, place, event.modifiers);
    case YSystemEvent::MiddleButtonDown:
      if (isInside) BeginDrag(editor, {Handle::Stroke}, place);
      return isInside;
    case YSystemEvent::RightButtonDown:
      // Without Ctrl the press is left to others, and the menu waits for the release of the
      // button.
      if (!isInside || !(event.modifiers & YModifierCtrl)) return false;
      BeginDrag(editor, {Handle::Eraser}, place);
      return true;
    case YSystemEvent::MouseMove:
      // An event at the same pixel would change nothing and is dropped. Moves count as handled
      // even when nothing is dragged.
      if (dragged_.kind != Handle::None && place != lastPlace_) {
        Drag(editor, place, event.modifiers);
        editor.Invalidate();
      }
      return true;
    case YSystemEvent::LeftButtonUp:
    case YSystemEvent::MiddleButtonUp:
    case YSystemEvent::RightButtonUp:
      // A release ends the drag, whichever button began it. This stands before the menu, so
      // letting go of the right button after erasing doesn't open one.
      if (dragged_.kind != Handle::None) {
        EndDrag(event.modifiers);
        editor.Invalidate();
        return true;
      }
      if (event.kind != YSystemEvent::RightButtonUp || !isInside || !isPlain) return false;
      OpenMenu(editor, place);
      return true;
    case YSystemEvent::MouseLeave:
      // EndDrag is passed over, so a selection that the pointer carries out of the editor selects
      // nothing. What a drag has changed up to here stays.
      dragged_ = {};
      editor.Invalidate();
      return false;
    case YSystemEvent::MouseWheel:
      return Turn(place, YCountNotches(event));
    case YSystemEvent::KeyDown:
      if (!HandleKey(event)) return false;
      editor.Invalidate();
      return true;
    default:
      return false;
  }
}

// Drawing goes before handles: in drawing mode or with Ctrl, even a press right on a point begins
// a stroke. Where no handle is found a selection begins, and the old one is given up unless Shift
// is held.
bool YEnvelopeGraph::Press(YGraphEditor& editor, YPoint place, uint8_t modifiers) {
  const bool draws = shown_.envelope.drawingMode || modifiers & YModifierCtrl;
  Handle handle = draws ? Handle{Handle::Stroke} : shown_.FindHandle(place);
  if (handle.kind == Handle::None) {
    handle.kind = Handle::Selection;
    if (!(modifiers & YModifierShift)) Select([](const YEnvelopePoint&) { return false; });
  }
  BeginDrag(editor, handle, place);
  editor.Invalidate();
  return true;
}

bool YEnvelopeGraph::DoubleClick(YGraphEditor& editor, YPoint place, uint8_t modifiers) {
  // Whoever draws quickly doesn't mean a double click.
  if (shown_.envelope.drawingMode || modifiers & YModifierCtrl)
    return Press(editor, place, modifiers);
  // The targets are tried in turn: a point is deleted, a curvature straightened, a smoothing
  // cleared, and if none of these applies, a point is inserted. A locked target counts as not
  // found, and the search goes on.
  YEnvelope changed = shown_.envelope;
  if (const auto i = shown_.FindPoint(place); i && !changed.points[*i].Has(kEnvelopeLocked)) {
    Delete(changed, [&](size_t index) { return index == *i; });
    // Delete may leave the envelope as it was, which shows in the number of points. Then the click
    // is tried on the next target.
    if (changed.points.size() < shown_.envelope.points.size()) {
      Change(std::move(changed));
      return true;
    }
  }
  const auto isFree = [&](std::optional<size_t> i) {
    return i && !changed.points[*i].Has(kEnvelopeLocked);
  };
  if (const auto i = shown_.FindCurvature(place); isFree(i)) {
    changed.points[*i].curvatureX = changed.points[*i].curvature = 0;
    Change(std::move(changed));
    return true;
  }
  if (const auto i = shown_.FindSmoothing(place); isFree(i)) {
    changed.points[*i].smoothX1 = changed.points[*i].smoothX2 = 0;
    Change(std::move(changed));
    return true;
  }
  // With the other points deselected, IsDraggedWith can't tie them to the new point in the drag
  // that follows.
  for (YEnvelopePoint& point : changed.points) point.flags &= ~kEnvelopeSelected;
  const std::optional<size_t> inserted = Insert(changed, GetValueAt(editor, place));
  // The index was found in the copy, but the drag uses it on shown_, so it is checked against that
  // after the change. The second press of the double click then already holds the new point.
  if (inserted && Change(std::move(changed)) && *inserted < shown_.envelope.points.size()) {
    BeginDrag(editor, {Handle::Point, *inserted}, place);
  }
  return true;
}

// Three notches take a smoothing of 0.5 to 0.65. If the point that was hit is selected, the other
// selected ones follow it, except for locked ones. Returns false where there is nothing to turn,
// so the event stays unhandled.
bool YEnvelopeGraph::Turn(YPoint place, int32_t notches) {
  std::optional<size_t> found = shown_.FindSmoothing(place);
  if (!found) found = shown_.FindPoint(place);
  if (shown_.envelope.drawingMode || !found || shown_.envelope.points[*found].Has(kEnvelopeLocked))
    return false;
  YEnvelope changed = shown_.envelope;
  const auto widen = [&](double& width) {
    width = std::clamp(width + kWheelStep * notches, 0.0, 1.0);
  };
  for (size_t i = 0; i < changed.points.size(); ++i) {
    YEnvelopePoint& point = changed.points[i];
    if (!IsDraggedWith(*found, i) || point.Has(kEnvelopeLocked)) continue;
    widen(point.smoothX1);
    widen(point.smoothX2);
    // The left side decides for both, so sides that differed until now become equal.
    if (point.Has(kEnvelopeLockSides)) point.smoothX2 = point.smoothX1;
  }
  Change(std::move(changed));
  return true;
}

bool YEnvelopeGraph::HandleKey(const YSystemEvent& event) {
  if (event.keyCode == 'A' && event.modifiers & YModifierCtrl) {
    Select([](const YEnvelopePoint&) { return true; });
    return true;
  }
  if (event.keyCode != YKeyDelete) return false;
  const auto isSelected = [](const YEnvelopePoint& point) { return point.Has(kEnvelopeSelected); };
  const std::vector<YEnvelopePoint>& points = shown_.envelope.points;
  if (std::ranges::none_of(points, isSelected)) return false;
  YEnvelope changed = shown_.envelope;
  Delete(changed, [&](size_t i) { return isSelected(points[i]); });
  // A drag holds the index of a point, which may be gone after the deletion or belong to another
  // one.
  dragged_ = {};
  Change(std::move(changed));
  return true;
}

void YEnvelopeGraph::Select(const std::function<bool(const YEnvelopePoint&)>& isMeant) {
  YEnvelope changed = shown_.envelope;
  for (YEnvelopePoint& point : changed.points) {
    // Asked before the flag is cleared, because isMeant may read it: that is how EndDrag keeps the
    // old selection when Shift is held.
    const bool selects = isMeant(point);
    point.flags &= ~kEnvelopeSelected;
    if (selects) point.flags |= kEnvelopeSelected;
  }
  Replace(std::move(changed));
}

// Finds the points that the menu is about. A point outside the selection, a curvature, a smoothing
// or a line names its own targets, a line its two ends. A selected point leaves the list empty and
// so stands for the whole selection. An empty list is filled with the selected points, and if
// there are none, with all points.
void YEnvelopeGraph::OpenMenu(YGraphEditor& editor, YPoint place) {
  const std::vector<YEnvelopePoint>& points = shown_.envelope.points;
  std::vector<size_t> targets;
  const auto point = shown_.envelope.drawingMode ? std::nullopt : shown_.FindPoint(place);
  if (shown_.envelope.drawingMode) {
    // Nothing else can be seen.
  } else if (point && !points[*point].Has(kEnvelopeSelected)) {
    targets = {*point};
  } else if (point) {
    // The selection.
  } else if (const auto bent = shown_.FindCurvature(place)) {
    targets = {*bent};
  } else if (const auto smoothed = shown_.FindSmoothing(place)) {
    targets = {*smoothed};
  } else if (const auto line = shown_.FindLine(place)) {
    targets = {*line, *line + 1};
  }
  if (targets.empty()) {
    for (size_t i = 0; i < points.size(); ++i) {
      if (points[i].Has(kEnvelopeSelected)) targets.push_back(i);
    }
  }
  if (targets.empty()) {
    targets.resize(points.size());
    std::iota(targets.begin(), targets.end(), 0);
  }
  // The last value offers to insert a point, which is left out when the pointer is on an existing
  // one. In drawing mode no point is looked for, so the offer is made there too.
  menu_ = YMakeEnvelopeMenu({editor, *this, place, std::move(targets), !point});
  menu_->OnNotify2.AddHandler<&YEnvelopeGraph::OnMenuClosed>(*this);
  menu_->OpenAtPointer(editor);
}

// Releases the menu after it has closed. OpenMenu connects this before it opens the menu, so that
// the closing can't be missed.
void YEnvelopeGraph::OnMenuClosed(const YOnNotifyParams&) {
  menu_ = nullptr;
}

// ---- Dragging

void YEnvelopeGraph::BeginDrag(const YGraphEditor& editor, Handle handle, YPoint place) {
  // The fields are set before the first step of a stroke or an eraser at the end, since Erase
  // reads lastPlace_ and DrawStroke reads stroke_. That step is taken at once, so a click without
  // a move draws or erases too.
  dragged_ = handle;
  lastPlace_ = place;
  start_.clear();
  // DragPoints and LimitWay pair these places with the points by index, so the two lists must
  // match for as long as the drag lasts.
  for (const YEnvelopePoint& point : shown_.envelope.points) start_.push_back({point.x, point.y});
  way_ = {};
  selection_[0] = selection_[1] = shown_.GetValue(place);
  if (handle.kind == Handle::Stroke) {
    stroke_ = YFreehandStroke(LimitTo(editor.GetPlot(), place));
    DrawStroke(editor);
  } else if (handle.kind == Handle::Eraser) {
    Erase(place);
  }
}

void YEnvelopeGraph::Drag(const YGraphEditor& editor, YPoint place, uint8_t modifiers) {
  const bool fine = modifiers & YModifierShift;
  switch (dragged_.kind) {
    case Handle::Selection:
      selection_[1] = shown_.GetValue(place);
      break;
    case Handle::Point:
      DragPoints(editor, place, fine);
      break;
    case Handle::Curvature:
      DragCurvature(place);
      break;
    case Handle::Line:
      // A press with Ctrl would have begun a stroke, so here Ctrl was pressed after the line had
      // been taken.
      DragLine(editor, place, fine || modifiers & YModifierCtrl);
      break;
    case Handle::LeftSmoothing:
    case Handle::RightSmoothing:
      DragSmoothing(place);
      break;
    case Handle::Stroke:
      stroke_.MoveTo(LimitTo(editor.GetPlot(), place));
      DrawStroke(editor);
      break;
    case Handle::Eraser:
      Erase(place);
      break;
    case Handle::None:
      break;
  }
  // Set after the step, because fine drags, bending and erasing measure from the place before it.
  lastPlace_ = place;
}

// Shift adds to the old selection; without it the frame alone decides. The other kinds have done
// their work during the drag, so for them it is enough to drop the handle.
void YEnvelopeGraph::EndDrag(uint8_t modifiers) {
  const bool adds = modifiers & YModifierShift;
  if (dragged_.kind == Handle::Selection) {
    Select([&](const YEnvelopePoint& point) {
      return IsInSelection(point) || (adds && point.Has(kEnvelopeSelected));
    });
  }
  dragged_ = {};
}

YPointF YEnvelopeGraph::GetValueAt(const YGraphEditor& editor, YPoint place) const {
  return {Snap(editor, YHorizontal, shown_.x.ToValue(place.x)),
          Snap(editor, YVertical, shown_.y.ToValue(place.y))};
}

// The editor's grid counts in parts of the range, so the value is turned into such a part and
// back. In a range from -1 to 1, a value of 0.2 goes in as 0.6, and if the grid answers 0.5, the
// result is 0. An empty range returns the value as it is, since it can't be divided by.
double YEnvelopeGraph::Snap(const YGraphEditor& editor, YAxis axis, double value) const {
  const bool upright = axis == YVertical;
  const double low = upright ? shown_.envelope.minY : shown_.envelope.minX;
  const double range = (upright ? shown_.envelope.maxY : shown_.envelope.maxX) - low;
  if (!(upright ? shown_.envelope.snapToGridY : shown_.envelope.snapToGridX) || range <= 0)
    return value;
  return low + range * editor.SnapToGrid(axis, (value - low) / range);
}

/// Who takes one of several selected points has them all.
bool YEnvelopeGraph::IsDraggedWith(size_t taken, size_t index) const {
  return index == taken || (shown_.envelope.points[taken].Has(kEnvelopeSelected) &&
                            shown_.envelope.points[index].Has(kEnvelopeSelected));
}

/// All are moved from where they were at first, so those that an edge has held back get their
/// distances again.
void YEnvelopeGraph::DragPoints(const YGraphEditor& editor, YPoint place, bool fine) {
  YEnvelope changed = shown_.envelope;
  const YEnvelopePoint& taken = shown_.envelope.points[dragged_.index];
  const YPointF start = start_[dragged_.index];
  // Fine moves add up in way_, event by event: in a range of 10, 20 pixels make 0.02. Otherwise
  // the way is found anew from the snapped pointer, so it is the taken point that lands on the
  // grid, while its companions keep their distances to it. Pixels count downwards and values
  // upwards, hence the reversed difference for y.
  if (fine) {
    way_.x += (place.x - lastPlace_.x) * kFineStep * (changed.maxX - changed.minX);
    way_.y += (lastPlace_.y - place.y) * kFineStep * (changed.maxY - changed.minY);
  } else {
    const YPointF value = GetValueAt(editor, place);
    way_ = {value.x - start.x, value.y - start.y};
  }
  // The limited way is what way_ keeps, so pushing on against a limit in fine mode saves up
  // nothing that would have to be undone on the way back. If the taken point is fixed on an axis,
  // its companions don't move along that axis either.
  way_.x = taken.Has(kEnvelopeFixedX) ? 0 : LimitWay(way_.x);
  way_.y = taken.Has(kEnvelopeFixedY)
               ? 0
               : std::clamp(way_.y, changed.minY - start.y, changed.maxY - start.y);
  for (size_t i = 0; i < changed.points.size(); ++i) {
    YEnvelopePoint& point = changed.points[i];
    if (!IsDraggedWith(dragged_.index, i) || point.Has(kEnvelopeLocked)) continue;
    if (!point.Has(kEnvelopeFixedX)) point.x = start_[i].x + way_.x;
    if (!point.Has(kEnvelopeFixedY)) point.y = start_[i].y + way_.y;
  }
  Change(std::move(changed));
}

/// Points stop at those that stay, and at the ends of the range.
double YEnvelopeGraph::LimitWay(double way) const {
  const auto moves = [&](size_t i) {
    return IsDraggedWith(dragged_.index, i) &&
           !shown_.envelope.points[i].Has(kEnvelopeFixedX | kEnvelopeLocked);
  };
  // Begins with the whole range in both directions and narrows it at the moving points. In a range
  // from 0 to 10 with points at 2, 5, 6 and 9, of which the middle two move, the way may go from
  // -3 to 3, less kLeastDistance at either end. A neighbour that moves along sets no limit, as the
  // gap to it stays the same.
  double least = shown_.envelope.minX - shown_.envelope.maxX, most = -least;
  const std::vector<YEnvelopePoint>& points = shown_.envelope.points;
  for (size_t i = 0; i < start_.size(); ++i) {
    if (!moves(i)) continue;
    const double x = start_[i].x;
    if (i == 0) {
      least = std::max(least, shown_.envelope.minX - x);
    } else if (!moves(i - 1)) {
      least = std::max(least, points[i - 1].x + YEnvelope::kLeastDistance - x);
    }
    if (i + 1 == start_.size()) {
      most = std::min(most, shown_.envelope.maxX - x);
    } else if (!moves(i + 1)) {
      most = std::min(most, points[i + 1].x - YEnvelope::kLeastDistance - x);
    }
  }
  // If the neighbours that stay are too close together, there is no room at all and nothing moves.
  // This also spares std::clamp bounds in the wrong order.
  return least > most ? 0 : std::clamp(way, least, most);
}

void YEnvelopeGraph::DragCurvature(YPoint place) {
  YEnvelope changed = shown_.envelope;
  // The bend belongs to the point at which the line begins, and the next one is read too, so the
  // index must not be that of the last point.
  YEnvelopePoint& from = changed.points[dragged_.index];
  const YEnvelopePoint& to = changed.points[dragged_.index + 1];
  const YEnvelopePointTypeInfo& info = GetInfo(from.type);
  if (info.handleOnCurve) {
    // Goes by the pixels since the last event: 40 pixels upwards make 0.2, which is taken off the
    // curvature of a rising line and added to that of a falling or level one.
    const double way = (lastPlace_.y - place.y) * kBendStep;
    from.curvature += to.y > from.y ? -way : way;
  } else {
    // From -1 at one point to 1 at the other.
    const auto between = [](double value, double start, double end, double& curvature) {
      // Between points at 2 and 6, a pointer at 5 gives 2 * 3 / 4 - 1 = 0.5. If both points have
      // the same value there is nothing to divide by, and the curvature stays.
      if (start != end) curvature = 2 * (value - start) / (end - start) - 1;
    };
    if (info.usesCurvatureX) between(shown_.x.ToValue(place.x), from.x, to.x, from.curvatureX);
    between(shown_.y.ToValue(place.y), from.y, to.y, from.curvature);
  }
  from.curvatureX = std::clamp(from.curvatureX, -1.0, 1.0);
  from.curvature = std::clamp(from.curvature, -1.0, 1.0);
  Change(std::move(changed));
}

void YEnvelopeGraph::DragLine(const YGraphEditor& editor, YPoint place, bool fine) {
  YEnvelope changed = shown_.envelope;
  const YPointF value = GetValueAt(editor, place);
  // Without fine, this is what the curve lacks at the pointer: a curve at 0.3 and a pointer at 0.5
  // lift the ends by 0.2. Both ways are measured from the present state, so they are added to the
  // points as they are now and not to start_.
  const double way = fine ? (lastPlace_.y - place.y) * kFineStep * (changed.maxY - changed.minY)
                          : value.y - shown_.curve.GetValue(value.x);
  for (const size_t i : {dragged_.index, dragged_.index + 1}) {
    // If one end is fixed, the line turns about it instead of shifting.
    if (!changed.points[i].Has(kEnvelopeFixedY)) changed.points[i].y += way;
  }
  Change(std::move(changed));
}

void YEnvelopeGraph::DragSmoothing(YPoint place) {
  YEnvelope changed = shown_.envelope;
  YEnvelopePoint& point = changed.points[dragged_.index];
  const YEnvelope::Reach reach = changed.GetSmoothingReach(dragged_.index);
  const bool isLeft = dragged_.kind == Handle::LeftSmoothing;
  // Negative on the left, like the way from the point to the pointer, so the quotient is positive
  // on both sides. A point at 4 with a left reach of 2 and a pointer at 3 gives -1 / -2 = 0.5. A
  // pointer on the wrong side gives less than 0 and is held at 0.
  const double whole = isLeft ? -reach.left : reach.right;
  // Without any reach there is no room to smooth, and nothing to divide by.
  if (whole == 0) return;
  double& width = isLeft ? point.smoothX1 : point.smoothX2;
  width = std::clamp((shown_.x.ToValue(place.x) - point.x) / whole, 0.0, 1.0);
  if (point.Has(kEnvelopeLockSides)) point.smoothX1 = point.smoothX2 = width;
  Change(std::move(changed));
}

// ---- Strokes

/// Takes the place of all that stood in its columns. On a grid it has a point on each line, and
/// elsewhere only where it turns.
void YEnvelopeGraph::DrawStroke(const YGraphEditor& editor) {
  const bool snaps = shown_.envelope.snapToGridX;
  // Rows are snapped in a copy, since stroke_ goes on growing during the drag and must keep the
  // rows as they were drawn.
  YFreehandStroke stroke = stroke_;
  if (shown_.envelope.snapToGridY) {
    for (double& row : stroke.rows) {
      row = shown_.y.ToPixel(Snap(editor, YVertical, shown_.y.ToValue(row)));
    }
  }
  const auto valueAt = [&](int32_t column) {
    return Snap(editor, YHorizontal, shown_.x.ToValue(column));
  };
  const int32_t reach = snaps ? 1 : kStrokeReach;
  const int32_t first = shown_.GetColumn(valueAt(stroke.GetFirst())) - reach;
  const int32_t last = shown_.GetColumn(valueAt(stroke.GetLast())) + reach;

  YEnvelope changed = shown_.envelope;
  if (!snaps) Clear(changed, first, last);
  // Points that are still in these columns are moved onto the stroke. Clear has to come before
  // this and work on the untouched copy, because it finds its points by their indices in shown_.
  std::vector<int32_t> taken = LayOnto(stroke, changed, first, last);
  std::vector<int32_t> columns(stroke.rows.size());
  std::iota(columns.begin(), columns.end(), stroke.GetFirst());
  if (!snaps) columns = stroke.FindCorners();
  // On a grid these are all columns of the stroke, and many of them snap to the same line. If
  // columns 10 to 14 snap to 12, the first inserts a point and the other four find 12 in taken.
  // That list must stay in ascending order for lower_bound.
  for (const int32_t place : columns) {
    const double x = valueAt(place);
    const int32_t column = shown_.GetColumn(x);
    const auto next = std::ranges::lower_bound(taken, column);
    if (next != taken.end() && *next == column) continue;
    taken.insert(next, column);
    const auto inserted = Insert(changed, {x, shown_.y.ToValue(stroke.GetRow(column))});
    // When a point can't be inserted the rest is given up, but what has been laid down so far
    // still goes to Change.
    if (!inserted) break;
    // The kinds behind this one aren't lines, even while nothing bends them.
    YEnvelopePoint& point = changed.points[*inserted];
    // The comparison depends on the order in which the kinds are declared.
    if (point.type > YEnvelopePointType::Double1) point.type = YEnvelopePointType::Mode2;
  }
  Change(std::move(changed));
}

/// Deletes the points in some columns, but for locked ones.
void YEnvelopeGraph::Clear(YEnvelope& envelope, int32_t first, int32_t last) const {
  // The indices are looked up in shown_, so the envelope passed in must still have the same points
  // in the same order.
  Delete(envelope, [&](size_t i) {
    const YEnvelopePoint& point = shown_.envelope.points[i];
    const int32_t column = shown_.GetColumn(point.x);
    return first <= column && column <= last && !point.Has(kEnvelopeLocked);
  });
}

/// Moves the points in some columns up or down to a stroke. Returns the columns in which there are
/// any.
std::vector<int32_t> YEnvelopeGraph::LayOnto(const YFreehandStroke& stroke, YEnvelope& envelope,
                                             int32_t first, int32_t last) const {
  std::vector<int32_t> columns;
  for (YEnvelopePoint& point : envelope.points) {
    const int32_t column = shown_.GetColumn(point.x);
    if (column < first || column > last) continue;
    // Noted before the flags are checked, so a point that keeps its height still holds its column,
    // and DrawStroke puts no second one there.
    columns.push_back(column);
    if (point.Has(kEnvelopeFixedY | kEnvelopeLocked)) continue;
    point.y = shown_.y.ToValue(stroke.GetRow(column));
  }
  return columns;
}

void YEnvelopeGraph::Erase(YPoint place) {
  // Covers the way since the last event, so a quick move leaves no gaps: from 40 to 52, columns 37
  // to 55 are cleared. At the start of a drag both places are the same, and seven columns are
  // cleared.
  const auto [from, to] = std::minmax(lastPlace_.x, place.x);
  YEnvelope changed = shown_.envelope;
  Clear(changed, from - kStrokeReach, to + kStrokeReach);
  Change(std::move(changed));
}
