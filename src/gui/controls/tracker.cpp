/*
 * Turns mouse and keyboard input into changes of one value, or of the two limits of a range when
 * there is a maximum. A press either starts an absolute drag, which follows the mouse position, or
 * a relative one, which makes fine steps, or leaves the work to the release. The flags
 * absoluteDrag_ and relativeDrag_ carry that decision from HandlePress through HandleMove to
 * HandleRelease. In absolute drags the mouse button picks the limit; for steps and keys Alt does.
 */
#include "gui/controls/tracker.h"

#include "gui/controls/help_text.h"
#include "gui/controls/wheel.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

YTracker::YTracker(YControl* parentControl, const YString& name, YEditedValue value,
                   YEditedValue maximum)
    : YControlValue(parentControl, name, std::move(value), std::move(maximum)) {
  controlType = YControlType::Tracker;
  showsInputState = true;
  layoutRatioY = 0;
  ApplyStyleDefaultSize();
}

bool YTracker::IsOnValueButton(YPoint point) const {
  const YSharedControlLock lock(*this);
  // Without text editing the area counts as an ordinary part of the track, so a press there moves
  // the value.
  return textEditAllowed && GetStyle().GetTrackerValueButtonRect(*this).Contains(point);
}

void YTracker::MoveTo(const YSystemEvent& event, bool upper) {
  // Only the horizontal position matters, so the mouse may leave the track upwards or downwards
  // during a drag.
  SetRelativeValue(GetStyle().GetTrackerPosition(*this, ToLocal(event.position).x), upper);
}

bool YTracker::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  // Without a maximum Alt has no effect, and the single value is changed.
  const bool upper = event.modifiers & YModifierAlt && GetMaximum();
  const bool dragging = relativeDrag_ || absoluteDrag_;
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    // The second press of a quick pair is treated like the first, so fast clicking keeps moving
    // the value.
    case YSystemEvent::LeftDoubleClick:
      return HandlePress(event, false);
    case YSystemEvent::RightButtonDown:
      return HandlePress(event, true);
    case YSystemEvent::MiddleButtonDown:
      // Saved before the drag changes anything, so that Escape or Backspace can bring the
      // positions back.
      SavePositions();
      BeginRelativeDrag(event.position);
      return true;
    case YSystemEvent::LeftButtonUp:
      return HandleRelease(event, false);
    case YSystemEvent::RightButtonUp:
      // Without a maximum the right button has done its work on the press; what remains is to end
      // a drag begun with Ctrl.
      if (GetMaximum()) return HandleRelease(event, true);
      relativeDrag_ = false;
      break;
    case YSystemEvent::MiddleButtonUp:
      relativeDrag_ = false;
      return true;
    case YSystemEvent::MouseMove:
      if (HandleMove(event, upper)) return true;
      break;
    case YSystemEvent::MouseLeave:
      // Only the absolute drag ends here. A relative one goes on until its button is released.
      absoluteDrag_ = false;
      break;
    case YSystemEvent::MouseWheel:
      // One notch makes four steps, so two notches change the value by eight.
      StepValue(4 * YCountNotches(event), upper);
      return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
      // Both keys have this meaning only during a drag and otherwise take the usual way below. The
      // release is taken along with the press but restores nothing.
      if (dragging && (event.keyCode == YKeyEscape || event.keyCode == YKeyBackspace)) {
        if (event.kind == YSystemEvent::KeyDown) RestorePositions();
        return true;
      }
      if (HandleValueKey(event, upper)) return true;
      break;
    default:
      break;
  }
  return YControlValue::HandleEvent(event);
}

bool YTracker::HandlePress(const YSystemEvent& event, bool right) {
  // Comes before all branches, since the last one moves the value at once.
  SavePositions();
  // The order sets the priority: Ctrl wins over text editing, even on the value button, and text
  // editing wins over the reset by the right button.
  if (event.modifiers & YModifierCtrl) {
    BeginRelativeDrag(event.position);
  } else if (WantsTextEdit(event.modifiers) || IsOnValueButton(ToLocal(event.position))) {
    // The release opens the window.
  } else if (right && !GetMaximum()) {
    ResetToDefault();
  } else {
    // The value jumps to the mouse on the press itself; the right button gets here only with a
    // maximum, and moves that.
    absoluteDrag_ = true;
    MoveTo(event, right);
  }
  return true;
}

bool YTracker::HandleRelease(const YSystemEvent& event, bool right) {
  // Remembered before the flags are cleared: a drag that happens to end on the value button must
  // not open the text window.
  const bool dragged = absoluteDrag_ || relativeDrag_;
  // Cleared before the text window opens, so that no drag is in progress meanwhile.
  absoluteDrag_ = relativeDrag_ = false;
  if (!dragged && (WantsTextEdit(event.modifiers) || IsOnValueButton(ToLocal(event.position))))
    EditValueAsText(right);
  return true;
}

bool YTracker::HandleMove(const YSystemEvent& event, bool upper) {
  // Tested first, because a relative drag does not depend on which button is held.
  if (relativeDrag_) {
    StepValue(FollowRelativeDrag(event), upper);
    return true;
  }
  // An absolute drag also needs its button to be down still. Otherwise the move is left to the
  // base class.
  if (!absoluteDrag_ || (!leftPressed && !(rightPressed && GetMaximum()))) return false;
  // With both buttons down the left one decides, and the lower limit moves.
  MoveTo(event, !leftPressed);
  return true;
}

YStdCursor YTracker::GetPointerShape(YPoint point, YCursor*& cursor) const {
  // A running drag sets the pointer before the position is looked at, so it does not change while
  // passing over the value button.
  if (relativeDrag_) return YStdCursor::Hollow;
  if (absoluteDrag_) return YStdCursor::Arrow;
  if (WantsTextEdit() || IsOnValueButton(point)) return YStdCursor::Link;
  return YControlValue::GetPointerShape(point, cursor);
}

void YTracker::GetHelpDescription(YXMLItem& item) const {
  constexpr const char* kDescription =
      "Tracker (also known as slider) is an alternative to common knob control. However the "
      "tracker is typically quite small, easy to use and capable of quite high precision and in "
      "most cases provides immediate text or similar representation of value you are editing.";
  static constexpr const char* kRangeLines[] = {
      "<control>Click/drag using left mouse button</control> to change the bottom limit.",
      "<control>Shift + left mouse button</control> lets you edit the bottom value as text.",
      "<control>Click/drag using right mouse button</control> to change the top limit.",
      "<control>Shift + right mouse button</control> lets you edit the top value as text.",
      "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
      "<control>middle mouse button</control> or using <control>left mouse button while holding "
      "Ctrl</control> modifies the bottom limit more accurately.",
      "<control>Esc or Backspace keys</control> restore the original value when hit during "
      "dragging.",
      "<control>Home key</control> configures minimal possible value, conversely <control>End "
      "key</control> sets the maximal one to the bottom limit. Hold <control>Alt key</control> to "
      "apply remarked tasks to the top limit."};

  // Shares the lines of the dials except the first, because here a click sets the value directly.
  static constexpr const char* kLines[] = {
      "<control>Click/drag using left mouse button</control> to change the value.",
      kDialHelpLines[1],
      kDialHelpLines[2],
      kDialHelpLines[3],
      kDialHelpLines[4],
      kDialHelpLines[5]};

  YControlValue::GetHelpDescription(item);
  // The same test that gives the right button its meaning selects the text, so the help matches
  // the behaviour.
  if (GetMaximum()) {
    YWriteHelp({"Interval tracker", kDescription, kRangeLines}, item);
  } else {
    YWriteHelp({"Tracker", kDescription, kLines}, item);
  }
}
