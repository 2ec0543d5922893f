/*
 * Collects what has to be painted, then paints it in two passes. `InvalidateRect` gives the part
 * to the renderer, marks the ancestors and tells the window system. `PreparePaint` follows the
 * marks down, turns invalid rectangles into paint rectangles and clears the marks; `RenderTree`
 * goes by the result, so it has to come second.
 */
#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/native_window.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"

void YControl::Invalidate() {
  const YSharedControlLock lock(*this);
  InvalidateRect(visibleRect);
}

void YControl::InvalidateRect(const YRect& rect) {
  if (!rootWindow->shown || !IsVisibleOnScreen()) return;
  const YRect part = rect & visibleRect;
  if (part.IsEmpty() || !GetStyle().GetRenderer().AddInvalidRect(*this, part)) return;
  // Without these marks `PreparePaint` would turn back at an ancestor that is up to date, and not
  // get to this control.
  for (YControl* above = parent; above; above = above->parent) above->invalidBelow = true;
  if (!rootWindow->hasNativeWindow) return;
  YWindows::GetInstance()->GetWindowSystem().InvalidateNative(*rootWindow,
                                                              part + GetAbsolutePosition());
}

void YControl::UpdateWindowNow() {
  const YSharedControlLock lock(*this);
  if (rootWindow->shown && rootWindow->hasNativeWindow)
    YWindows::GetInstance()->GetWindowSystem().UpdateNow(*rootWindow);
}

void YControl::RepaintNow() {
  const YSharedControlLock lock(*this);
  Invalidate();
  UpdateWindowNow();
}

void YControl::Actualise() {
  Invalidate();
}

void YControl::DrawFrame(YDrawer& drawer) {
  GetStyle().DrawControl(*this, drawer);
}

void YControl::PaintContent(YDrawer&) {}

uint8_t YControl::GetDrawState() const {
  uint8_t state = 0;
  if (IsEffectivelyEnabled()) state |= YDrawEnabled;
  if (Window().focusedControl == this) state |= YDrawFocused;
  if (mouseInside && showsInputState) state |= YDrawHighlighted;
  if (leftPressed && showsPressedState) state |= YDrawClicked;
  return state;
}

YColor YControl::GetColor(YStdColor color) const {
  return GetStyle().GetStdColor(color, this, GetDrawState());
}

/// Returns the part that will be painted, the control's children included. Most of a window is up
/// to date, and skipped.
YRect YControl::PreparePaint(const YRect* requested) {
  const bool visitsChildren = requested || invalidFlag || invalidBelow;
  paintFlag = invalidFlag || requested;
  paintBelow = invalidBelow = false;
  // `paintRect` keeps an old value here, but with both flags down `RenderTree` returns before it
  // reads it.
  if (!visitsChildren) return {};
  paintRect = requested ? invalidRect | *requested : invalidRect;
  invalidFlag = false;
  invalidRect = {};
  YRect painted;  // by the children so far
  for (const std::unique_ptr<YControl>& child : children) {
    if (!child->visible || YRect::OfSize(child->GetEffectiveSize()).IsEmpty()) {
      // What was asked for a child that is hidden or has no size is dropped. It has to be
      // invalidated anew when it shows.
      child->paintFlag = child->invalidFlag = false;
      child->invalidRect = {};
      continue;
    }
    // What changes behind a control has it painted, too. Only overlays stand on other children.
    // Most of a window is up to date: where it is, nobody asks where its controls stand.
    const YRect ground = child->overlayControl ? paintRect | painted : paintRect;
    YRect behind;
    if (!ground.IsEmpty()) {
      // In the child's coordinates: if the first 50 pixels of this control change and a child
      // starts at 40, the child is asked for its own first 10.
      behind = (ground & child->GetRectInParent()) - child->GetPositionInParent();
    }
    const YRect part = child->PreparePaint(behind.IsEmpty() ? nullptr : &behind);
    // Grows from child to child, so an overlay is painted again for what changed in the children
    // before it, not in those after it.
    if (!part.IsEmpty()) painted = painted | (part + child->GetPositionInParent());
  }
  paintBelow = !painted.IsEmpty();
  return (paintRect & visibleRect) | painted;
}

void YControl::RenderTree() {
  if (!paintFlag && !paintBelow) return;
  if (!visible || YRect::OfSize(GetEffectiveSize()).IsEmpty()) return;
  const YRect part = paintRect & visibleRect;
  // The control comes before its children, which paint over it. With `paintBelow` alone it is left
  // out, and only the walk goes on.
  if (paintFlag && !part.IsEmpty()) GetStyle().GetRenderer().RenderControl(*this, part);
  for (const std::unique_ptr<YControl>& child : children) child->RenderTree();
  NotifyCallback2.Raise({this});
}

void YControl::MarkWholeWindowInvalid() {
  // Unlike `InvalidateRect`, this neither asks whether the window is shown nor marks ancestors nor
  // tells the window system.
  const YSharedControlLock lock(*this);
  const YRect whole = YRect::OfSize(GetEffectiveSize());
  if (!whole.IsEmpty()) GetStyle().GetRenderer().AddInvalidRect(*this, whole);
}
