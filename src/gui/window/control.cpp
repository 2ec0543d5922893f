/*
 * Builds and takes apart the tree of controls and holds the setters for what a control shows. A
 * new control enters its parent's list and copies the parent's root pointer; one without a parent
 * creates the window state that its whole tree then shares through `Window`. The destructor runs
 * the other way and clears the pointers that the parent, the siblings and the window state hold.
 * Setters take the lock, mostly return early if nothing changes, store the value and then repaint
 * or lay out. Style data is bound to a control by `ApplyStyle` and has to be given back before the
 * window's style pointer changes.
 */
#include "gui/window/control.h"

#include <algorithm>
#include <atomic>

#include "core/thread.h"
#include "gui/window/caption_button.h"
#include "gui/window/content.h"
#include "gui/window/layout.h"
#include "gui/window/native_window.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/assert.h"
#include "text/exception.h"

namespace {

// Counts up from "0" for the whole process, not per parent, so the number that an unnamed control
// gets depends on how many were made before it.
YString MakeIdentifier() {
  static std::atomic<int32_t> unnamed{0};
  return YString::FromInteger(unnamed++);
}

}  // namespace

YWindowState::YWindowState() = default;
YWindowState::~YWindowState() = default;

YControl::YControl(YControl* parent, const YString& name)
    : identifier(name.IsEmpty() ? MakeIdentifier() : name),
      parent(parent),
      rootWindow(parent ? parent->rootWindow : this) {
  YAssert(YIsUserInterfaceThread());
  if (parent) {
    // The parent owns the control from here on, before derived constructors have run, which is why
    // `AddChild` can return the result of a plain `new`. If a derived constructor throws,
    // `~YControl` runs and `Unlink` takes the entry out again.
    parent->children.emplace_back(this);
  } else {
    windowState = std::make_unique<YWindowState>();
  }
}

// Children are destroyed in the body and not left to the member destructors. Members die in
// reverse order of declaration, so `windowState` would be gone before `children`, whose
// destructors still read it through `Window()`.
YControl::~YControl() {
  YAssert(YIsUserInterfaceThread());
  guarded("YControl::~YControl", [this] {
    const YControlLock lock(*this);
    if (IsRoot()) {
      while (!Window().ownedWindows.empty()) {
        YControl& owned = *Window().ownedWindows.front();
        // The entry and the link back go before the window is cancelled, so the loop is sure to
        // end and the owned window no longer points to this one. It is only ended here, not
        // deleted.
        Window().ownedWindows.erase(Window().ownedWindows.begin());
        owned.Window().owner = nullptr;
        owned.CancelWindow();
      }
      // What derived classes know of the window's state is gone. Whoever wants it saved hides the
      // window first.
      autoSaveState = false;
      // So are their handlers; only others still hear that it closes.
      OnNotify2.RemoveTarget(*this);
      if (hasNativeWindow && YWindows::GetInstance()->GetWindowSystem().IsVisible(*this))
        CloseWindow();
    }
    // Has to come while `hasNativeWindow` is still set, as `SetTimer` does nothing without a
    // native window.
    SetTimer(0);
    if (layout) layout->DetachControl(*this);
    layouts.clear();
    ReleaseStyleData();
    ownedObjects.clear();
    while (!children.empty()) DestroyChild(children.size() - 1);
    Unlink();
    if (hasNativeWindow) {
      std::erase(YWindows::GetInstance()->windows, this);
      if (Window().owner) std::erase(Window().owner->Window().ownedWindows, this);
      YWindows::GetInstance()->GetWindowSystem().DestroyNativeWindow(*this);
    }
  });
}

/// A child that is on its way out isn't in the list any more, so that nobody finds it there.
void YControl::DestroyChild(size_t index) {
  const std::unique_ptr<YControl> child = std::move(children[index]);
  // The moved-out slot is null and has to be gone before `child` dies at the end of the function:
  // its `Unlink` dereferences every sibling in the list.
  children.erase(children.begin() + static_cast<ptrdiff_t>(index));
}

/// Nothing may lead to a control that is gone.
void YControl::Unlink() {
  UnlinkFromRings();
  YWindowState& window = Window();
  if (window.focusedControl == this) window.focusedControl = nullptr;
  std::erase(window.eventListeners, this);
  if (!parent) return;

  // Remembered now because the loop below clears `captureChild`.
  const bool captured = parent->captureChild == this;
  for (YControl* YControl::*link : {&YControl::clientControl, &YControl::focusedChild,
                                    &YControl::hoverChild, &YControl::captureChild}) {
    if (parent->*link == this) parent->*link = nullptr;
  }
  for (const std::unique_ptr<YControl>& sibling : parent->children) {
    if (sibling->linkedControl == this) sibling->linkedControl = nullptr;
  }
  // Whoever deletes a child that its parent still holds does that in the parent's place.
  const auto place = std::ranges::find(parent->children, this, &std::unique_ptr<YControl>::get);
  if (place != parent->children.end()) {
    // Gives up ownership first; erasing an owning pointer would delete this control a second time.
    place->release();
    parent->children.erase(place);
  }
  // The mouse finds others now.
  if (captured) parent->ReleaseCapture();
}

void YControl::UnlinkFromRings() {
  if (nextInFocusOrder) nextInFocusOrder->previousInFocusOrder = previousInFocusOrder;
  if (previousInFocusOrder) previousInFocusOrder->nextInFocusOrder = nextInFocusOrder;
  nextInFocusOrder = previousInFocusOrder = nullptr;

  // Looks for the predecessor in the ring. With A→B→C→A and A leaving, the walk stops at C, which
  // then points to B. With A→B→A, B would point to itself and gets null instead. The last
  // condition ends the walk when it is back at its start without having met this control.
  YControl* before = collapseLink;
  while (before && before->collapseLink != this && before->collapseLink != collapseLink)
    before = before->collapseLink;
  if (before && before->collapseLink == this)
    before->collapseLink = collapseLink == before ? nullptr : collapseLink;
  collapseLink = nullptr;
}

void YControl::AdoptLayout(std::unique_ptr<YLayout> made) {
  const YControlLock lock(*this);
  layouts.push_back(std::move(made));
}

void YControl::MoveLastLayoutOut() {
  const YControlLock lock(*this);
  // Turns [A, B, C] into [C, A, B]. There must be at least one layout.
  std::rotate(layouts.begin(), layouts.end() - 1, layouts.end());
}

void YControl::DeleteLayouts() {
  const YControlLock lock(*this);
  layouts.clear();
}

void YControl::SetClientControl(YControl* child) {
  const YControlLock lock(*this);
  if (child == clientControl) return;
  for (YControl* control : {std::exchange(clientControl, child), child}) {
    if (control) control->placedByLayout = true;
  }
}

YCaptionButton& YControl::AddOwnedObject(std::unique_ptr<YCaptionButton> button) {
  const YControlLock lock(*this);
  return *ownedObjects.emplace_back(std::move(button));
}

void YControl::DeleteOwnedObjects() {
  const YControlLock lock(*this);
  ownedObjects.clear();
}

bool YControl::DestroyChildren(int32_t firstIndex) {
  const YControlLock lock(*this);
  SetClientControl(nullptr);
  layouts.clear();
  if (firstIndex == 0) ReleaseStyleData();

  // Climbs from the focused control to the direct child that contains it. This has to happen
  // before anything is destroyed, since `Unlink` clears `focusedControl`. Focus on this control
  // itself doesn't count as lost.
  const YControl* focused = Window().focusedControl;
  while (focused && focused != this && focused->parent != this) focused = focused->parent;
  bool hadFocus = false;
  for (size_t i = static_cast<size_t>(firstIndex); i < children.size();) {
    YControl& child = *children[i];
    // Caption parts survive only a partial reset; from index 0 they go as well. The index advances
    // only past a kept child, because destroying one moves the next into its place.
    if (firstIndex > 0 && child.keptOnChildReset) {
      ++i;
      continue;
    }
    hadFocus |= focused == &child;
    DestroyChild(i);
  }
  positionOffset = {};
  return hadFocus;
}

YStyle* YControl::FindStyle() const {
  if (Window().style) return Window().style;
  return YWindows::GetInstance() ? &YWindows::GetInstance()->GetCurrentStyle() : nullptr;
}

YStyle& YControl::GetStyle() const {
  // Needs a style of the window's own or an existing `YWindows`; otherwise the pointer is null.
  return *FindStyle();
}

void YControl::ReleaseStyleData() {
  styleApplied = false;
  if (YStyle* const style = FindStyle()) {
    style->GetRenderer().DetachControl(*this);
    style->ReleaseControl(*this);
  }
}

void YControl::DetachStyle() {
  if (styleApplied) ReleaseStyleData();
  for (const std::unique_ptr<YControl>& child : children) child->DetachStyle();
}

void YControl::ApplyStyle() {
  GetStyle().PrepareControl(*this);
  styleApplied = true;
}

void YControl::SetStyle(YStyle* style) {
  const YControlLock lock(*this);
  // Compares with the style in effect, so passing the common style to a window that already uses
  // it changes nothing.
  if (style == FindStyle()) return;
  // Must precede the assignment: `ReleaseStyleData` looks the style up again and has to reach the
  // old one.
  rootWindow->DetachStyle();
  Window().style = style;
  rootWindow->minimumSizesComputed = false;
  if (!FindStyle()) return;
  rootWindow->ApplyStyle();
  rootWindow->Refresh();
}

void YControl::InheritStyle(const YControl& other) {
  if (other.Window().style != Window().style) SetStyle(other.Window().style);
}

void YControl::ApplyStyleDefaultSize() {
  const YPoint size = GetStyle().GetDefaultSize(*this);
  width = size.x;
  height = size.y;
  minWidth = minHeight = 0;
}

void YControl::SetVisible(bool on) {
  const YControlLock lock(*this);
  if (on == visible) return;
  // Taken before the flag changes, as afterwards a hidden control no longer counts as being on the
  // screen.
  const bool wasOnScreen = IsVisibleOnScreen();
  visible = on;
  if (wasOnScreen) NotifyHidden();
  // Comes before the check for `shown`, so that a label also follows its control while the window
  // is being built.
  if (linkedControl) linkedControl->SetVisible(on);
  if (!rootWindow->shown) return;
  if (!on && HasFocus()) FocusNext();
  if (IsRoot()) {
    Invalidate();
  } else if (!parent->IsVisibleOnScreen()) {
    return;
  } else if (placedByLayout) {
    // The layout has to share out the room anew, so the whole parent is laid out; a control placed
    // by hand only needs its own rectangle repainted.
    parent->Refresh();
  } else {
    if (on) Relayout();  // it was left out while it was hidden
    parent->InvalidateRect(GetRectInParent());
  }
}

void YControl::SetEnabled(bool on) {
  const YControlLock lock(*this);
  if (on == enabled) return;
  enabled = on;
  Invalidate();
  if (linkedControl) linkedControl->SetEnabled(on);
  if (!on && HasFocus()) FocusNext();
}

void YControl::SetCollapsed(bool on) {
  const YControlLock lock(*this);
  if (on == collapsed) return;
  collapsed = on;
  OnCollapseChanged();
  // Sets only the flag: the others get neither `OnCollapseChanged` nor the event. The loop ends at
  // null too, so an open chain works like a ring.
  for (YControl* other = collapseLink; other && other != this; other = other->collapseLink)
    other->collapsed = on;
  if (!rootWindow->shown) return;
  DispatchEvent({.kind = YSystemEvent::CollapsedChanged});
  if (parent) {
    parent->Relayout();
    parent->Invalidate();
  } else {
    Refresh();
    // Takes the collapsed extent where one is set: at height 300, a `collapsedHeight` of 20 gives
    // 20, and 0 leaves 300.
    const YPoint size = GetEffectiveSize();
    if (hasNativeWindow) {
      YWindows::GetInstance()->GetWindowSystem().SetSize(*this, size);
      OnSizeChanged(size, size);
    }
  }
}

void YControl::OnCollapseChanged() {}

void YControl::SetCaption(const YString& text, YCaptionType type) {
  const YControlLock lock(*this);
  // Drops the content before comparing, so that setting the same text again still brings the text
  // back in its place.
  const bool hadContent = std::exchange(captionContent, nullptr) != nullptr;
  if (!hadContent && type == captionType && text == caption) return;
  caption = text;
  captionType = type;
  if (hasNativeWindow) YWindows::GetInstance()->GetWindowSystem().SetTitle(*this);
  Refresh();
}

void YControl::SetCaptionType(YCaptionType type) {
  const YControlLock lock(*this);
  captionType = type;
  Refresh();
}

void YControl::SetShowHelp(uint8_t buttons) {
  const YControlLock lock(*this);
  if (buttons == captionButtons) return;
  captionButtons = buttons;
  Refresh();
}

void YControl::MakeDefaultButton() {
  const YControlLock lock(*this);
  SetFont(YStdFont::Bold);
  AddEventListener();
}

void YControl::SetHelp(const YString& text) {
  const YControlLock lock(*this);
  help = text;
}

void YControl::SetCaptionContent(const YContentDataRef& content) {
  const YControlLock lock(*this);
  captionContent = std::make_unique<YContentDataRef>(content);
}

void YControl::SetFont(YStdFont standardFont) {
  const YControlLock lock(*this);
  font = standardFont;
  Invalidate();
}

void YControl::SetControlType(YControlType type) {
  const YControlLock lock(*this);
  controlType = type;
  Invalidate();
}

void YControl::AddEventListener() {
  const YControlLock lock(*this);
  Window().eventListeners.push_back(this);
}

void YControl::SetTimer(int32_t milliseconds) {
  const YControlLock lock(*this);
  // Asks the root, since only it has a native window. A timer requested earlier isn't remembered
  // and must be set again.
  if (rootWindow->hasNativeWindow)
    YWindows::GetInstance()->GetWindowSystem().SetTimer(*this, milliseconds);
}

void YControl::OnTimer() {
  RepaintNow();
}

void YControl::PostNotify() {
  OnNotify.AddPending({this});
}

void YControl::RaiseNotify() {
  OnNotify.Raise({this});
}

void YControl::RaiseClosedNotify() {
  OnNotify2.Raise({this});
}
