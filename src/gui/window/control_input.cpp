/*
 * Takes the events of a window and routes them through its tree of controls. DispatchEvent sends a
 * mouse event down by position or along the capture path, and a key along the focusedChild links;
 * the style is asked before the control at each level. What stays unhandled climbs back through
 * FinishDispatch, which tries shortcuts and, at the root, the window's listeners. Hover, capture
 * and pressed buttons are kept as links and flags on each control, so HandleOwnEvent must update
 * them in a fixed order around HandleEvent.
 */
#include <algorithm>

#include "gui/window/control.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"

namespace {

// The kinds of mouse events come in threes: left, right, middle.
constexpr uint32_t ButtonOf(YSystemEvent::Kind kind) {
  // Relies on each group of three starting at a multiple of 3 in the enum: a kind of value 4 gives
  // 1, the right button. The result also indexes the two tables below.
  return kind % 3;
}
using Click = YEvent<YOnClickParams> YControl::*;
constexpr Click kClicks[] = {&YControl::OnLeftClick, &YControl::OnRightClick,
                             &YControl::OnMiddleClick};
constexpr Click kDoubleClicks[] = {&YControl::OnLeftDoubleClick, &YControl::OnRightDoubleClick,
                                   &YControl::OnMiddleDoubleClick};

}  // namespace

bool YControl::DispatchEvent(const YSystemEvent& event) {
  const YWindowAtWork guard(*this);
  if (event.IsMouse()) return DispatchMouse(event);
  if (event.IsKey()) return DispatchKey(event);
  return GetStyle().HandleEvent(*this, event) || HandleOwnEvent(event) || FinishDispatch(event);
}

/// A press belongs to the deepest control that takes it. What a control doesn't want goes on to its
/// parent, unless one of them has captured the mouse.
bool YControl::DispatchMouse(const YSystemEvent& event) {
  YControl* const child = GetChildAt(event.position);
  // The comparison depends on the order of the enum; kinds after MouseWheel leave the hover state
  // alone.
  if (event.kind <= YSystemEvent::MouseWheel) TrackMouseOver(child);
  if (GetStyle().HandleEvent(*this, event)) return true;
  if (ProcessWindowSystemEvent(child, event)) return FinishDispatch(event);
  // With a capture the position no longer matters: each level hands the event to the next control
  // on the path until one has no captureChild.
  if (captureChild) return captureChild->DispatchEvent(event) || FinishDispatch(event);

  // The capture target keeps the event even when a child of its own lies under the pointer.
  const bool passed = child && child->takesInput && child->IsEffectivelyEnabled() &&
                      child->IsVisibleOnScreen() && !IsCaptureTarget();
  if (passed && child->DispatchEvent(event)) return true;
  const bool isRelease =
      event.kind >= YSystemEvent::LeftButtonUp && event.kind <= YSystemEvent::MiddleButtonUp;
  // A release counts only if this control saw the press. A button pressed elsewhere and let go
  // here therefore makes no click.
  const bool handled = (!isRelease || IsPressed(ButtonOf(event.kind))) && HandleOwnEvent(event);
  // If a child was asked, it has already set the cursor in its own DispatchMouse, and setting it
  // again here would replace the deeper control's shape.
  if (!passed) UpdateCursor(ToLocal(event.position));
  return handled || FinishDispatch(event);
}

/// Controls above the focused one see keys on their way down, and match their shortcuts on the way
/// back.
bool YControl::DispatchKey(const YSystemEvent& event) {
  if (GetStyle().HandleEvent(*this, event)) return true;
  if (ProcessWindowSystemEvent(focusedChild, event)) return true;
  // The focusedChild links lead to the focused control, which has none itself and so handles the
  // key.
  const bool handled = Window().focusedControl && focusedChild ? focusedChild->DispatchEvent(event)
                                                               : HandleOwnEvent(event);
  return handled || FinishDispatch(event);
}

bool YControl::HandleOwnEvent(const YSystemEvent& event) {
  // HandleEvent runs between the two updates: on a press it finds the button already marked as
  // pressed, and on a release still marked.
  UpdateInputState(event);
  const bool handled = HandleEvent(event);
  PostMouseEvents(event);
  return handled;
}

/// For what the control, and those in it, didn't want.
bool YControl::FinishDispatch(const YSystemEvent& event) {
  bool handled = false;
  if (event.kind == YSystemEvent::KeyDown) {
    // The last argument tells the two passes apart: true on the way down in
    // ProcessWindowSystemEvent, false here on the way back. A key release fires nothing and is
    // merely claimed if it belongs to a shortcut.
    handled = OnKeyboardShortcut.Post(*this, event, false);
  } else if (event.kind == YSystemEvent::KeyUp) {
    handled = OnKeyboardShortcut.HasShortcut(event.keyCode, event.modifiers, false);
  }
  if (IsRoot()) {
    // A listener may add or remove listeners while it runs, so the loop walks a copy and looks
    // each one up in the present list before calling it.
    const std::vector<YControl*> listeners = Window().eventListeners;
    for (YControl* const listener : listeners) {
      if (handled) break;
      const auto& present = Window().eventListeners;
      if (std::ranges::find(present, listener) != present.end())
        handled = listener->OnWindowEvent(event);
    }
    if (f1Help && event.kind == YSystemEvent::KeyDown && event.keyCode == YKeyF1) {
      YControl& control = FindDeepestChildAt(event.position);
      control.OpenHelp(YHelpRequest::Key, control);
    }
  }
  // With captionMoveOnly, a press on a control that isn't passThrough ends here as handled, so it
  // doesn't reach the root's listeners. Otherwise it climbs on and may move the window.
  return handled || (event.IsPress() && !passThrough && rootWindow->captionMoveOnly);
}

bool YControl::IsPressed(uint32_t button) const {
  return button == 0 ? leftPressed : button == 1 ? rightPressed : middlePressed;
}

void YControl::SetPressed(uint32_t button, bool on) {
  if (button == 0) leftPressed = on;
  if (button == 1) rightPressed = on;
  if (button == 2) middlePressed = on;
}

void YControl::RepaintInputState() {
  if (showsInputState && !noPressRepaint) Invalidate();
}

/// What every control does before it sees an event itself.
void YControl::UpdateInputState(const YSystemEvent& event) {
  const YControlLock lock(*this);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    case YSystemEvent::RightButtonDown:
    case YSystemEvent::MiddleButtonDown: {
      const bool left = event.kind == YSystemEvent::LeftButtonDown;
      SetFocus();
      // Raised at the press, unlike OnLeftClick, which waits for the release.
      if (left && raisesLeftDown && innerRect.Contains(ToLocal(event.position)))
        OnLeftDown.AddPending({{this}, event.position});
      // The capture brings the release back to this control even if the pointer has left it by
      // then. Right and middle presses capture regardless of the flag.
      if (!left || !noCaptureOnLeftPress) CaptureMouse();
      SetPressed(ButtonOf(event.kind), true);
      RepaintInputState();
      break;
    }
    case YSystemEvent::LeftDoubleClick:
    case YSystemEvent::RightDoubleClick:
    case YSystemEvent::MiddleDoubleClick:
      // The second press of a double click arrives as this kind alone. Marking it as pressed lets
      // its release pass the check in DispatchMouse, so a plain click follows the double click.
      CaptureMouse();
      SetPressed(ButtonOf(event.kind), true);
      RepaintInputState();
      break;
    case YSystemEvent::MouseEnter:
      RepaintInputState();
      break;
    case YSystemEvent::FocusGot:
    case YSystemEvent::FocusLost:
      if (!noPressRepaint) Invalidate();
      break;
    case YSystemEvent::WindowFocus:
      active = event.gained;
      if (active) GetUnderCursorAndUpdate();
      break;
    default:
      break;
  }
}

/// And what it does afterwards: a button that is released ends the press and, on the control, is a
/// click.
void YControl::PostMouseEvents(const YSystemEvent& event) {
  const YControlLock lock(*this);
  const bool inside = innerRect.Contains(ToLocal(event.position));
  switch (event.kind) {
    case YSystemEvent::LeftButtonUp:
    case YSystemEvent::RightButtonUp:
    case YSystemEvent::MiddleButtonUp:
      // Must come after HandleEvent, which may still ask whether the button is down.
      SetPressed(ButtonOf(event.kind), false);
      ReleaseMouse();
      RepaintInputState();
      if (inside) (this->*kClicks[ButtonOf(event.kind)]).AddPending({{this}, event.position});
      break;
    case YSystemEvent::LeftDoubleClick:
    case YSystemEvent::RightDoubleClick:
    case YSystemEvent::MiddleDoubleClick:
      if (inside) (this->*kDoubleClicks[ButtonOf(event.kind)]).AddPending({{this}, event.position});
      break;
    case YSystemEvent::MouseLeave:
      // Forgets the presses, so a release that arrives later is not taken for a click.
      leftPressed = middlePressed = rightPressed = false;
      RepaintInputState();
      break;
    default:
      break;
  }
}

bool YControl::ProcessWindowSystemEvent(YControl*, const YSystemEvent& event) {
  switch (event.kind) {
    case YSystemEvent::LeftButtonUp:
      // Moving and resizing use the screen position, since a position within the window shifts as
      // the window itself moves.
      return IsRoot() && EndMoveResize(event.onScreen);
    case YSystemEvent::MouseMove:
      return IsRoot() && TrackMoveResize(event.onScreen);
    case YSystemEvent::KeyDown:
      GetUnderCursorAndUpdate();
      return OnKeyboardShortcut.Post(*this, event, true);
    case YSystemEvent::KeyUp:
      GetUnderCursorAndUpdate();
      return OnKeyboardShortcut.HasShortcut(event.keyCode, event.modifiers, true);
    default:
      return false;
  }
}

/// A press that no control wanted takes the window by its frame or its caption.
bool YControl::OnWindowEvent(const YSystemEvent& event) {
  if (!IsRoot() || event.kind != YSystemEvent::LeftButtonDown) return false;
  const YSharedControlLock lock(*this);
  // Edges come before the caption, so a press where both overlap resizes the window. Zero means no
  // edge was hit.
  if (const uint8_t edges = GetResizeEdgesAt(event.position)) {
    BeginResize(event.position, edges);
    return true;
  }
  if (!movable || anchored ||
      (captionMoveOnly && !GetStyle().IsInCaption(*this, ToLocal(event.position))))
    return false;
  BeginMove(event.position);
  return true;
}

bool YControl::HandleEvent(const YSystemEvent& event) {
  const bool closes = event.keyCode == YKeyEscape && rootWindow->ClosesOnEscape();
  // Left, Up and Shift+Tab go back; Right, Down and plain Tab go forward. A control that needs
  // these keys has to handle them before this default does.
  const bool back = event.keyCode == YKeyLeft || event.keyCode == YKeyUp ||
                    (event.keyCode == YKeyTab && event.modifiers & YModifierShift);
  const bool moves =
      back || event.keyCode == YKeyRight || event.keyCode == YKeyDown || event.keyCode == YKeyTab;
  switch (event.kind) {
    case YSystemEvent::KeyDown:
      if (moves) back ? FocusPrevious() : FocusNext();
      // OnCloseRequest can refuse; Escape still counts as handled then.
      if (closes && rootWindow->OnCloseRequest()) rootWindow->CancelWindow();
      return moves || closes;
    // Claims the release of each key whose press was claimed above, so that the two don't end up
    // with different controls.
    case YSystemEvent::KeyUp:
      return moves || closes;
    case YSystemEvent::WindowFocus:
      // An open window owned by this one keeps it from closing, as the focus may just have gone
      // there.
      if (!event.gained && IsRoot() && closeOnDeactivation && dialogOpen && !FindOpenOwnedWindow())
        EndWindow(YModalValue::Cancel);
      return false;
    default:
      return false;
  }
}

// ---- The mouse over controls

YControl* YControl::GetChildAt(YPoint point) const {
  const YSharedControlLock lock(*this);
  // The first match wins, so where children overlap, the earlier one in the list gets the mouse.
  for (const std::unique_ptr<YControl>& child : children) {
    if (child->visible && child->ContainsPoint(point)) return child.get();
  }
  return nullptr;
}

// The same point serves at each level, because ContainsPoint converts it to the child's own
// coordinates. Returns this control if no child is hit.
YControl& YControl::FindDeepestChildAt(YPoint point) {
  YControl* control = this;
  while (YControl* const child = control->GetChildAt(point)) control = child;
  return *control;
}

bool YControl::ContainsPoint(YPoint point) const {
  const YSharedControlLock lock(*this);
  return GetStyle().ContainsPoint(*this, ToLocal(point));
}

void YControl::TrackMouseOver(YControl* child) {
  const YControlLock lock(*this);
  // During a capture or a drag the hover state stays frozen; OnCaptureLost catches up afterwards.
  if (captureChild || dragInProgress || IsCaptureTarget()) return;
  SetHoverChild(child);
  if (!mouseInside) OnMouseEnter();
}

void YControl::SetHoverChild(YControl* child) {
  const YControlLock lock(*this);
  if (child == hoverChild) return;
  // The old child must leave before the new one is stored, because OnMouseLeave sets its parent's
  // hoverChild to null.
  if (hoverChild) hoverChild->OnMouseLeave();
  hoverChild = child;
}

/// For what a control learns without an event of the window's.
void YControl::DispatchAtPointer(YSystemEvent::Kind kind) {
  DispatchEvent({.kind = kind,
                 .position = GetCursorPosition(),
                 .modifiers = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState()});
}

void YControl::OnMouseEnter() {
  const YControlLock lock(*this);
  mouseInside = true;
  if (parent) parent->hoverChild = this;
  DispatchAtPointer(YSystemEvent::MouseEnter);
  if (hasNativeWindow) YWindows::GetInstance()->GetWindowSystem().TrackMouseLeave(*this);
}

void YControl::OnMouseLeave() {
  const YControlLock lock(*this);
  // The innermost control leaves first. The links are cleared before the event goes out, so
  // handlers find the mouse already gone.
  if (hoverChild) hoverChild->OnMouseLeave();
  hoverChild = nullptr;
  mouseInside = false;
  captureChild = nullptr;
  if (parent) parent->hoverChild = nullptr;
  DispatchAtPointer(YSystemEvent::MouseLeave);
}

void YControl::OnCaptureLost() {
  const YControlLock lock(*this);
  if (captureChild) captureChild->OnCaptureLost();
  captureChild = nullptr;
  mouseInside = false;
  // Clears the remaining hover path without sending events; the call to TrackMouseOver below then
  // starts afresh from where the pointer is now.
  for (YControl* control = this; control->hoverChild;) {
    control = std::exchange(control->hoverChild, nullptr);
    control->mouseInside = false;
  }
  DispatchAtPointer(YSystemEvent::MouseLeave);
  TrackMouseOver(GetChildAt(GetCursorPosition()));
}

// ---- Capture: from the window down, each control knows the next one on the way to the one that
// has the mouse

bool YControl::IsCaptureTarget() const {
  // The target is the end of the path: its parent points to it and it points to nobody. The root,
  // having no parent, never counts as one.
  return parent && parent->captureChild == this && !captureChild;
}

// Builds the path from the target upwards. For a button in a panel in a window, the button stores
// null, the panel the button and the window the panel; then the window system is asked for the
// capture.
void YControl::SetCapture(YControl* child) {
  captureChild = child;
  if (child) SetHoverChild(child);
  if (parent) {
    parent->SetCapture(this);
  } else if (hasNativeWindow) {
    YWindows::GetInstance()->GetWindowSystem().SetCapture(*this, true);
  }
}

void YControl::CaptureMouse() {
  const YControlLock lock(*this);
  SetCapture(nullptr);
}

void YControl::ReleaseCapture() {
  const YControlLock lock(*this);
  captureChild = nullptr;
  if (parent) {
    parent->ReleaseCapture();
  } else if (hasNativeWindow) {
    YWindows::GetInstance()->GetWindowSystem().SetCapture(*this, false);
  }
}

void YControl::ReleaseMouse() {
  const YControlLock lock(*this);
  // Starts at the parent, whose captureChild names this control; the root has none and starts with
  // itself.
  parent ? parent->ReleaseCapture() : ReleaseCapture();
}

// ---- The pointer

YStdCursor YControl::GetPointerShape(YPoint point, YCursor*& cursor) const {
  if (IsRoot()) {
    const uint8_t edges = GetResizeEdgesAt(point);
    // One bit of each pair means a corner, as with left and top together, and gives the Size
    // shape.
    const bool horizontal = edges & (YAlignLeft | YAlignRight);
    const bool vertical = edges & (YAlignTop | YAlignBottom);
    if (horizontal && vertical) return YStdCursor::Size;
    if (horizontal) return YStdCursor::ArrowLeftRight;
    return vertical ? YStdCursor::ArrowUpDown : YStdCursor::Arrow;
  }
  if (raisesLeftDown) return YStdCursor::Link;
  // Asks the parent, with the point moved into its coordinates. The parent pointer is valid, since
  // the root has returned above.
  if (noPressRepaint) return parent->GetPointerShape(point + GetPositionInParent(), cursor);
  return YStdCursor::Arrow;
}

void YControl::UpdateCursor(YPoint point) {
  const YSharedControlLock lock(*this);
  if (!rootWindow->hasNativeWindow) return;
  YWindows& windows = *YWindows::GetInstance();
  YCursor* cursor = nullptr;
  YStdCursor shape = YStdCursor::Arrow;
  // The override beats everything. Without it, an inactive window shows the plain arrow unless it
  // is anchored and nothing blocks it.
  if (windows.cursorOverride) {
    shape = *windows.cursorOverride;
  } else if (rootWindow->active || (rootWindow->anchored && !GetBlockingWindow())) {
    shape = GetPointerShape(point, cursor);
  }
  // GetPointerShape may supply a cursor of its own through the reference; the style's cursor for
  // the shape is used if it doesn't.
  if (!cursor) cursor = &GetStyle().GetStdCursor(shape, this, GetDrawState());
  windows.GetWindowSystem().SetCursor(*rootWindow, *cursor);
}

void YControl::GetUnderCursorAndUpdate() {
  const YSharedControlLock lock(*this);
  const YPoint point = GetCursorPosition();
  if (!ContainsPoint(point)) return;
  YControl& control = FindDeepestChildAt(point);
  control.UpdateCursor(control.ToLocal(point));
}

YPoint YControl::GetCursorPosition() const {
  if (!rootWindow->hasNativeWindow) return {};
  return YWindows::GetInstance()->GetWindowSystem().GetCursorPosition(*rootWindow);
}

bool YControl::SetCursorPosition(YPoint point) {
  const YSharedControlLock lock(*this);
  YWindows& windows = *YWindows::GetInstance();
  // The caller's point is relative to this control, while the window system takes it relative to
  // the window.
  return !windows.tabletMode && rootWindow->hasNativeWindow &&
         windows.GetWindowSystem().SetCursorPosition(*rootWindow, point + GetAbsolutePosition());
}

void YControl::NotifyHidden() {
  const YControlLock lock(*this);
  // Without a style there is no renderer to detach from and no event is sent, but the children are
  // still told.
  if (YStyle* const style = FindStyle()) {
    style->GetRenderer().DetachControl(*this);
    DispatchEvent({.kind = YSystemEvent::Hidden});
  }
  for (const std::unique_ptr<YControl>& child : children) {
    // A child that was hidden already is skipped with all below it, as nothing changes for them.
    if (child->visible) child->NotifyHidden();
  }
}

// ---- Dropped files

bool YControl::DropFiles(const YStringList& files) {
  if (GetBlockingWindow()) return false;
  // Starts at the deepest control under the pointer and climbs to the first that accepts files. By
  // default OnDropFiles then passes them further up, without looking at acceptsDroppedFiles again.
  YControl* control = &FindDeepestChildAt(GetCursorPosition());
  while (control && !control->acceptsDroppedFiles) control = control->parent;
  return control && control->OnDropFiles(files);
}

bool YControl::OnDropFiles(const YStringList& files) {
  return parent && parent->OnDropFiles(files);
}
