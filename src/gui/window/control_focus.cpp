#include "core/thread.h"
#include "gui/window/control.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/assert.h"

// Every window has a ring of all its controls, each before those in it. Tab walks the ring; whether
// a control takes the focus is asked on the way.

void YControl::BuildFocusChain() {
  const YControlLock lock(*this);
  YControl& root = *rootWindow;
  YControl* const last = root.LinkFocusSubtree(&root);
  last->nextInFocusOrder = &root;
  root.previousInFocusOrder = last;
}

/// Links the control behind `previous`, then all below it. Returns the last one.
YControl* YControl::LinkFocusSubtree(YControl* previous) {
  previous->nextInFocusOrder = this;
  previousInFocusOrder = previous;
  YControl* last = this;
  for (const std::unique_ptr<YControl>& child : children) last = child->LinkFocusSubtree(last);
  return last;
}

bool YControl::IsEffectivelyEnabled() const {
  const YSharedControlLock lock(*this);
  if (!enabled) return false;
  for (const YControl* control = this; control->parent; control = control->parent) {
    if (!control->parent->enabled) return false;
    if (!control->parent->childrenTakeInput && !control->passThrough) return false;
  }
  return true;
}

bool YControl::IsVisibleOnScreen() const {
  const YSharedControlLock lock(*this);
  for (const YControl* control = this; control; control = control->parent) {
    if (!control->visible) return false;
  }
  return !YRect::OfSize(GetEffectiveSize()).IsEmpty();
}

bool YControl::CanTakeFocus() const {
  const YSharedControlLock lock(*this);
  if (!tabStop || !takesInput || !IsEffectivelyEnabled()) return false;
  if (IsVisibleOnScreen()) return true;
  // A window that isn't on the screen yet has no sizes to judge by.
  return !rootWindow->hasNativeWindow ||
         !YWindows::GetInstance()->GetWindowSystem().IsVisible(*rootWindow);
}

/// The next control that can take the focus; this one when there is no other, and null when the
/// ring is open, since controls were added.
YControl* YControl::FindFocusable(FocusLink link) const {
  const YSharedControlLock lock(*this);
  YControl* control = this->*link;
  while (control && control != this && !control->CanTakeFocus()) control = control->*link;
  return control;
}

YControl* YControl::FindNextFocusable() const {
  return FindFocusable(&YControl::nextInFocusOrder);
}

YControl* YControl::FindPreviousFocusable() const {
  return FindFocusable(&YControl::previousInFocusOrder);
}

void YControl::FocusNext() {
  const YControlLock lock(*this);
  if (YControl* const next = FindNextFocusable()) next->SetFocus();
}

void YControl::FocusPrevious() {
  const YControlLock lock(*this);
  if (YControl* const previous = FindPreviousFocusable()) previous->SetFocus();
}

void YControl::SetFocus() {
  YAssert(YIsUserInterfaceThread());
  const YControlLock lock(*this);
  if (IsRoot()) ActivateWindow();
  YWindowState& window = Window();
  if (window.focusedControl == this || !CanTakeFocus()) return;
  YControl* const old = std::exchange(window.focusedControl, this);
  focusedChild = nullptr;
  for (YControl* control = this; control->parent; control = control->parent)
    control->parent->focusedChild = control;
  if (old) old->DispatchEvent({.kind = YSystemEvent::FocusLost});
  // The loser may have handed the focus on.
  if (window.focusedControl != this) return;
  bool letsSelect = false;
  for (const YControl* control = this; control; control = control->parent)
    letsSelect |= control->LetsSelect();
  YWindowSystem& system = YWindows::GetInstance()->GetWindowSystem();
  system.SetTyping(*rootWindow, TakesText());
  system.SetSelecting(*rootWindow, letsSelect);
  DispatchEvent({.kind = YSystemEvent::FocusGot});
}

bool YControl::HasFocus() const {
  const YSharedControlLock lock(*this);
  if (!Window().focusedControl) return false;
  const YControl* control = this;
  while (control->parent && control->parent->focusedChild == control) control = control->parent;
  return control == rootWindow;
}
