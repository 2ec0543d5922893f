/*
 * Keeps a position within a range from which the page size is taken off, and moves it by mouse,
 * wheel, keys or code. HandleEvent passes buttons and pressed moves to the style, while
 * ProcessMouseEvent turns such an event into a step, a page or a drag, given the size of the
 * arrows. Wheel and drag end in SetPosition, which limits the value and notifies only when it
 * changes. State goes out through SaveState and comes back through SetParameters.
 */
#include "gui/controls/scroll_bar.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/wheel.h"
#include "gui/draw/attributes.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

YScrollBar::YScrollBar(YControl* parentControl, const YString& name, YAxis axis, int32_t lowest,
                       int32_t highest, int32_t start, int32_t page, int32_t step)
    : YControl(parentControl, name), increase(step) {
  minimum = lowest;
  maximum = highest;
  pageSize = page;
  // SetPosition compares with the old position and limits by the range and page, so all of these
  // must be set before it is called.
  position = lowest;
  tabStop = false;
  showsInputState = true;
  useParentHelp = true;
  SetOrientation(axis);
  SetPosition(start);
}

void YScrollBar::SetOrientation(YAxis axis) {
  const YControlLock lock(*this);
  controlType = axis == YHorizontal ? YControlType::HScrollBar : YControlType::VScrollBar;
  layoutRatioX = axis == YHorizontal ? 100 : 0;
  layoutRatioY = axis == YHorizontal ? 0 : 100;
  ApplyStyleDefaultSize();
  Invalidate();
}

void YScrollBar::SetPosition(int64_t wanted, Notify notify) {
  const YControlLock lock(*this);
  // Computed in 64 bits so that extreme limits can't overflow. For 0 to 99 with a page of 10 the
  // last position is 90, so 95 becomes 90. If the page exceeds the range, `last` falls below the
  // minimum, and the outer max makes the minimum win.
  const int64_t last = int64_t{maximum} - pageSize + 1;
  const auto next = static_cast<int32_t>(std::max<int64_t>(std::min(wanted, last), minimum));
  if (next == position) return;
  position = next;
  Invalidate();
  if (notify) PostNotify();
}

void YScrollBar::SetParameters(int32_t lowest, int32_t highest, int32_t start, int32_t page,
                               Notify notify) {
  const YControlLock lock(*this);
  const int64_t range = int64_t{highest} - lowest + 1;
  // The page is cut to the range first, because the start is then limited by the new page. A
  // reversed range gives a page of 0.
  const auto newPage = static_cast<int32_t>(std::max<int64_t>(0, std::min<int64_t>(page, range)));
  const auto newStart = static_cast<int32_t>(
      std::max<int64_t>(std::min<int64_t>(start, int64_t{highest} - newPage + 1), lowest));
  const bool changed =
      minimum != lowest || maximum != highest || pageSize != newPage || position != newStart;
  minimum = lowest;
  maximum = highest;
  pageSize = newPage;
  position = newStart;
  // Enabled only if there is somewhere to scroll: for 0 to 99, a page of 99 still leaves one step
  // and a page of 100 none.
  SetEnabled(int64_t{pageSize} + minimum <= maximum);
  if (changed) Invalidate();
  // Unlike SetPosition, this notifies even if nothing has changed.
  if (notify) PostNotify();
}

void YScrollBar::ResetAndDisable(Notify notify) {
  const YControlLock lock(*this);
  SetParameters(0, 100, 0, 100, notify);
  // Needed after SetParameters, which enables the bar for these values, as 100 + 0 <= 100.
  SetEnabled(false);
}

// ---- Input

bool YScrollBar::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    case YSystemEvent::LeftButtonUp:
      GetStyle().ScrollBarMouseEvent(*this, event);
      return true;
    case YSystemEvent::MouseMove:
      if (!leftPressed) break;
      GetStyle().ScrollBarMouseEvent(*this, event);
      return true;
    case YSystemEvent::MouseLeave:
      dragging = false;
      grabOffset_ = -1;
      break;
    case YSystemEvent::MouseWheel: {
      // Rounds to whole positions, halves upwards: a step of 3 and half a notch give 2. On a
      // vertical bar positive notches lower the position.
      const auto way = static_cast<int64_t>(std::floor(increase * YGetNotches(event) + 0.5));
      SetPosition(GetAxis() == YHorizontal ? position + way : position - way, Notifying);
      return true;
    }
    case YSystemEvent::KeyDown:
      switch (event.keyCode) {
        case YKeyPageUp:
          PageBackward(Notifying);
          return true;
        case YKeyPageDown:
          PageForward(Notifying);
          return true;
        case YKeyEnd:
          MoveToMaximum(Notifying);
          return true;
        case YKeyHome:
          MoveToMinimum(Notifying);
          return true;
        case YKeyLeft:
        case YKeyDown:
          StepForward(Notifying);
          return true;
        case YKeyUp:
        case YKeyRight:
          StepBackward(Notifying);
          return true;
        default:
          break;
      }
      break;
    case YSystemEvent::KeyUp:
      if (YKeyPageUp <= event.keyCode && event.keyCode <= YKeyDown) return true;
      break;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

/// Arrows and track act on every event that comes while the mouse is over them: on the press, on
/// each move and on the release.
void YScrollBar::ProcessMouseEvent(int32_t arrowSize, const YSystemEvent& event) {
  const YAxis axis = GetAxis();
  const int32_t length = EffectiveSize(axis);
  // Held within the bar, so a drag beyond its end still counts as being at the end.
  const int32_t place = std::max(0, std::min(Along(axis, ToLocal(event.position)), length - 1));
  const auto pageTowards = [&] {
    grabOffset_ = -1;
    place >= thumbStart ? PageForward(Notifying) : PageBackward(Notifying);
  };
  // During a drag these zones are ignored, so the mouse may cross an arrow without causing a step.
  if (!dragging) {
    if (place < arrowSize) return StepBackward(Notifying);
    if (place > length - arrowSize) return StepForward(Notifying);
    if (place < thumbStart || place > thumbEnd) return pageTowards();
  }
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      dragging = true;
      // Remembers where the thumb was gripped, so that it doesn't jump to the mouse on the first
      // move. -1 means that it isn't held.
      grabOffset_ = place - thumbStart;
      break;
    case YSystemEvent::LeftButtonUp:
      dragging = false;
      grabOffset_ = -1;
      break;
    case YSystemEvent::MouseMove: {
      // The press began outside the thumb, which has since come under the mouse, so paging goes
      // on.
      if (grabOffset_ < 0) return pageTowards();
      const int32_t track = length - 2 * arrowSize;
      if (track <= 0) return;
      const double range = static_cast<double>(maximum) - minimum + 1;
      // With 0 to 99, a length of 232, arrows of 16 and a grip at 5, the track is 200. The mouse
      // at 121 then gives 100 * (121 - 5 - 16) / 200 = 50.
      SetPosition(static_cast<int64_t>(minimum + range * (place - grabOffset_ - arrowSize) / track),
                  Notifying);
      break;
    }
    default:
      break;
  }
}

YStdCursor YScrollBar::GetPointerShape(YPoint point, YCursor*&) const {
  const YSharedControlLock lock(*this);
  return GetStyle().GetScrollBarCursor(*this, point);
}

// ---- Properties and state

void YScrollBar::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const YControlLock lock(*this);
  // Without the attribute the bar is vertical.
  SetOrientation(GetNumberAttribute(element, "vertical", 1) != 0 ? YVertical : YHorizontal);
  minimum = GetNumberAttribute(element, "mmin", minimum);
  maximum = GetNumberAttribute(element, "mmax", maximum);
  pageSize = GetNumberAttribute(element, "pagesize", pageSize);
  increase = GetNumberAttribute(element, "increase", increase);
  position = GetNumberAttribute(element, "position", position);
}

bool YScrollBar::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  const YSharedControlLock lock(*this);
  item.SetAttributeInt("mmin", minimum);
  item.SetAttributeInt("mmax", maximum);
  // RestoreState reads this same name, while LoadProperties uses "position".
  item.SetAttributeInt("pos", position);
  item.SetAttributeInt("pagesize", pageSize);
  return true;
}

void YScrollBar::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  const YControlLock lock(*this);
  // Attributes that are absent keep the present values. SetParameters limits what was read and
  // decides anew whether the bar is enabled.
  SetParameters(
      GetNumberAttribute(item, "mmin", minimum), GetNumberAttribute(item, "mmax", maximum),
      GetNumberAttribute(item, "pos", position), GetNumberAttribute(item, "pagesize", pageSize));
}
