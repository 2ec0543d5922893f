#include <algorithm>
#include <array>

#include "core/thread.h"
#include "gui/draw/alpha_mask.h"
#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/native_window.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/assert.h"
#include "text/exception.h"
#include "text/translation.h"

namespace {

/// Visits the windows that one owns. Closing one may run handlers that delete it or others.
template <class Visit>
void ForEachOwnedWindow(const YControl& window, Visit visit) {
  const std::vector<YControl*> windows = window.Window().ownedWindows;
  for (YControl* const owned : windows) {
    const auto& present = window.Window().ownedWindows;
    if (std::ranges::find(present, owned) != present.end()) visit(*owned);
  }
}

YWindowSystem& System() {
  return YWindows::GetInstance()->GetWindowSystem();
}

/// A window that returns to its old place may need more room than it did there.
void MoveIntoWorkArea(YControl& window) {
  const YRect rect = System().GetRectangle(window);
  const YRect moved = rect.MovedInto(YControl::GetWorkArea(&window));
  if (moved != rect) System().SetPosition(window, moved.TopLeft());
}

}  // namespace

void YControl::InitializeWindow(YControl* owner, const YString& title, YPoint size, YPoint position,
                                bool taskButton) {
  if (owner) InheritStyle(*owner);
  if (controlType == YControlType::Empty || controlType == YControlType::NoBackground ||
      controlType == YControlType::Control)
    controlType = YControlType::Window;
  if (captionType == YCaptionType::None) captionType = YCaptionType::Large;
  x = position.x;
  y = position.y;
  width = std::max(1, GetStyle().ScaleX(size.x));
  height = std::max(1, GetStyle().ScaleY(size.y));
  Window().styleScale = GetStyle().GetScale();

  const YControlLock lock(*this);
  tabStop = false;
  caption = title;
  System().CreateNativeWindow(*this, taskButton);
  hasNativeWindow = true;
  YWindows::GetInstance()->windows.push_back(this);
  SetOwner(owner);
  AddEventListener();
}

void YControl::SetOwner(YControl* newOwner) {
  const YControlLock lock(*this);
  if (newOwner) newOwner = newOwner->rootWindow;
  YWindowState& window = Window();
  if (newOwner == window.owner) return;
  if (window.owner) std::erase(window.owner->Window().ownedWindows, this);
  window.owner = newOwner;
  if (newOwner) {
    newOwner->Window().ownedWindows.push_back(this);
    InheritStyle(*newOwner);
  }
  if (hasNativeWindow) System().SetOwnerWindow(*this, newOwner);
}

void YControl::SetParentWindow(uint64_t nativeParent) {
  System().SetNativeParent(*rootWindow, nativeParent);
  rootWindow->anchored = nativeParent != 0;
}

// ---- Showing

void YControl::InitializeShow() {
  const YControlLock lock(*this);
  const bool loadsState = autoSaveState && !stateFileLoaded;
  {
    const YWindowUnshown unshown(*this);
    if (loadsState) LoadWindowStateFile();
    FindSizes();
  }
  shown = true;

  if (hasNativeWindow) {
    YAlphaMask shape;
    GetStyle().GetWindowShape(*this, shape);
    if (!shape.IsEmpty()) System().SetRegion(*this, shape);
  }
  Relayout();
  if (!anchored && loadsState && geometryRestored) {
    MoveIntoWorkArea(*this);
  } else if (moveToScreenCenter && !anchored) {
    MoveToScreenCenter();
  }
  moveToScreenCenter = false;
  Invalidate();
  GetUnderCursorAndUpdate();
}

/// The part of a layout pass that is done once, unless somebody clears the flags.
void YControl::FindSizes() {
  if (collapsed) TakeCollapsedSize();
  BuildFocusChain();
  if (!adapted) {
    for (const std::unique_ptr<YControl>& child : children) child->AdaptSizes();
    if (adaptSize) AdaptSize();
    adapted = adaptsToStyle = true;
  }
  if (autoDetectMinimalSize && !minimumSizesComputed) {
    AdoptStyleSizesOfAll();
    ComputeMinimumSize();
    minimumSizesComputed = true;
    const uint8_t stretch = GetStretchFlags();
    resizableX = stretch & StretchX;
    resizableY = stretch & StretchY;
  }
}

void YControl::AdaptSizes() {
  for (const std::unique_ptr<YControl>& child : children) child->AdaptSizes();
  if (adaptSize) AdaptSize();
}

void YControl::AdoptStyleSizes() {
  if (!placedByLayout) return;
  const YPoint size = GetStyle().GetDefaultSize(*this);
  width = size.x;
  height = size.y;
}

void YControl::AdoptStyleSizesOfAll() {
  const YControlLock lock(*this);
  AdoptStyleSizes();
  for (const std::unique_ptr<YControl>& child : children) child->AdoptStyleSizesOfAll();
}

/// The next layout pass finds those of another style.
void YControl::ForgetSizes() {
  minimumSizesComputed = false;
  if (!adaptsToStyle) return;
  minWidth = minHeight = 0;
  AdoptStyleSizesOfAll();
  adapted = false;
}

bool YControl::FitStyle() {
  const YControlLock lock(*this);
  const YWindowUnshown unshown(*this);
  const YPoint room = GetRoom();
  const YPoint present = {width, height};
  const YPoint least = {minWidth, minHeight};
  const auto findLeast = [this] {
    ForgetSizes();
    FindSizes();
    return YPoint{minWidth, minHeight};
  };
  bool shrinks = false;
  while (GetStyle().Shrink(findLeast(), room)) shrinks = true;
  // The window itself has yet to follow.
  minimumSizesComputed = false;
  minWidth = least.x;
  minHeight = least.y;
  SetSize(present);
  return shrinks;
}

void YControl::FollowStyle() {
  const YControlLock lock(*this);
  const YPoint room = GetRoom();
  const YPoint present = {width, height};
  auto& before = Window().sizeBeforeStyle;
  const YPoint scaleBefore = std::exchange(Window().styleScale, GetStyle().GetScale());
  if (present != before.asked && present != before.given) {
    before.size = present;
    before.scale = scaleBefore;
    before.isNarrowest = width == minWidth;
    before.isLowest = height == minHeight;
  }
  const YPoint scale = Window().styleScale;
  YPoint size = {static_cast<int32_t>(int64_t{before.size.x} * scale.x / before.scale.x),
                 static_cast<int32_t>(int64_t{before.size.y} * scale.y / before.scale.y)};
  if (shown) {
    // A host that has no room for another size keeps its window as it is, and the editor fills
    // that.
    ForgetSizes();
    InitializeShow();
    size = {before.isNarrowest ? minWidth : std::max(std::min(size.x, room.x), minWidth),
            before.isLowest ? minHeight : std::max(std::min(size.y, room.y), minHeight)};
    if (!anchored) {
      SetSize(size);
      MoveIntoWorkArea(*this);
    } else if (size != present) {
      RequestSize(size);
    }
  } else {
    width = size.x;
    height = size.y;
  }
  before.asked = size;
  before.given = {width, height};
}

void YControl::Show() {
  const YControlLock lock(*this);
  windowOpen = true;
  visible = true;
  SyncWithNativeWindow();
  InitializeShow();
  if (!Window().focusedControl && previousInFocusOrder) {
    if (YControl* const first = previousInFocusOrder->FindNextFocusable()) first->SetFocus();
  }
  if (hasNativeWindow) System().Show(*this);
  ForEachOwnedWindow(*this, [](YControl& owned) {
    if (owned.windowOpen) owned.Show();
  });
}

/// The desktop or a host may have moved and resized the window while it was hidden.
void YControl::SyncWithNativeWindow() {
  if (!hasNativeWindow) return;
  const YWindowUnshown unshown(*this);
  const YRect rect = System().GetRectangle(*this);
  x = rect.left;
  y = rect.top;
  if (collapsed) {
    collapsedWidth = rect.Width();
    collapsedHeight = rect.Height();
  } else {
    SetSize({std::max(minWidth, rect.Width()), std::max(minHeight, rect.Height())});
  }
}

void YControl::SizeFromNativeWindow(YPoint size) {
  const YControlLock lock(*this);
  if (size == YPoint{width, height}) return;
  if (!collapsed) {
    width = std::max(size.x, minWidth);
    height = std::max(size.y, minHeight);
  }
  if (shown) Refresh();
}

/// What modal and modeless windows have in common: the owner, and a fresh start.
void YControl::Open(Owner owner, bool isModeless) {
  const YWindowAtWork guard(*this);
  // A popup mustn't close while it opens.
  const bool closes = closeOnDeactivation;
  if (hasNativeWindow) System().SetPopup(*this, closes);
  {
    const YControlLock lock(*this);
    if (owner) SetOwner(*owner);
    dialogOpen = true;
    modeless = isModeless;
    closeOnDeactivation = false;
    Window().modalResult = 0;
    Window().modalEnded = false;
  }
  try {
    const YSharedControlLock lock(*this);
    Show();
    ActivateWindow();
  } catch (...) {
    // A window that nobody sees would block its owner.
    dialogOpen = windowOpen = visible = false;
    closeOnDeactivation = closes;
    throw;
  }
  closeOnDeactivation = closes;
}

int32_t YControl::RunModal(Owner owner) {
  YAssert(YIsUserInterfaceThread());
  Open(owner, false);
  System().RunModalLoop(*this);

  const YControlLock lock(*this);
  dialogOpen = windowOpen = false;
  Hide();
  if (YControl* const above = Window().owner) {
    above->Window().modalResult = 0;
    if (above->visible) above->ActivateWindow();
  }
  return Window().modalResult;
}

void YControl::ShowModeless(Owner owner) {
  Open(owner, true);
}

void YControl::ShowAndActivate() {
  const YControlLock lock(*this);
  ShowModeless();
  ActivateWindow();
  UpdateWindowNow();
}

// ---- Ending

bool YControl::OnCloseRequest() {
  if (!confirmClose) return true;
  return YWindows::GetInstance()->GetServices().AskQuestion(
      YContentDataRef::FromText(Translate("Are you sure you want to close the application?")),
      this);
}

void YControl::Hide() {
  const YControlLock lock(*this);
  Window().modalEnded = true;  // nobody could end a loop whose window can't be seen
  dialogOpen = false;
  // A window that was never open has nothing to say about the state that is there.
  const bool isAccepted = HasEndedWith(YModalValue::None) || HasEndedWith(YModalValue::Ok);
  if (shown && autoSaveState && (!saveOnlyOnAccept || isAccepted)) SaveWindowStateFile();
  ForEachOwnedWindow(*this, [](YControl& owned) { owned.Hide(); });
  ReleaseMouse();
  if (rootWindow->hasNativeWindow) System().Hide(*rootWindow);
  visible = false;
  NotifyHidden();
}

void YControl::CloseWindow() {
  {
    const YControlLock lock(*this);
    ForEachOwnedWindow(*this, [](YControl& owned) { owned.CloseWindow(); });
    if (!visible) return;
    Hide();
    windowOpen = false;
    if (YControl* const above = Window().owner; above && above->visible) above->ActivateWindow();
  }
  // Its handlers may delete the window: at once, or when the event that closed it is through.
  if (Window().dispatching) {
    OnNotify2.AddPending({this});
  } else {
    RaiseClosedNotify();
  }
}

void YControl::EndWindow(int32_t result) {
  if (dialogOpen && !modeless) {
    System().EndModal(*this, result);
    return;
  }
  if (dialogOpen) Window().modalResult = result;
  CloseWindow();
}

bool YControl::HasEndedWith(YModalValue result) const {
  return Window().modalResult == static_cast<int32_t>(result);
}

void YControl::CancelWindow() {
  CancelOwnedWindows();
  EndWindow(YModalValue::Cancel);
}

void YControl::CancelOwnedWindows() {
  ForEachOwnedWindow(*this, [](YControl& owned) { owned.CancelWindow(); });
}

// ---- Activation, and who gets the input

void YControl::ActivateWindow() {
  const YSharedControlLock lock(*this);
  YControl* const blocking = GetBlockingWindow();
  YControl& window = blocking ? *blocking->rootWindow : *rootWindow;
  if (window.hasNativeWindow) System().Activate(window);
}

/// The first one that is open, also among those that a closed one owns.
YControl* YControl::FindOpenOwnedWindow() const {
  const YSharedControlLock lock(*this);
  for (YControl* const owned : Window().ownedWindows) {
    if (owned->dialogOpen && owned->IsVisibleOnScreen()) return owned;
    if (YControl* const inner = owned->FindOpenOwnedWindow()) return inner;
  }
  return nullptr;
}

/// The open window that the user has to deal with first, or null.
YControl* YControl::GetBlockingWindow() const {
  const YSharedControlLock lock(*this);
  const YControl* start = rootWindow;
  while (!start->dialogOpen && start->Window().owner) start = start->Window().owner;
  YControl* innermost = nullptr;
  while (YControl* const owned = (innermost ? innermost : start)->FindOpenOwnedWindow())
    innermost = owned;
  return innermost;
}

// ---- Place and size on the screen

YRect YControl::GetWorkArea(const YControl* control) {
  if (!control || !control->rootWindow->hasNativeWindow) return System().GetWorkArea();
  const YRect rect = System().GetRectangle(*control->rootWindow);
  const YPoint center{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  return System().GetWorkArea(&center);
}

void YControl::MoveToScreenCenter() {
  const YSharedControlLock lock(*this);
  const YRect area = GetWorkArea(Window().owner);
  // The caption of one that is too high stays within reach.
  const YRect place = YRect::At({0, 0}, GetEffectiveSize()).CenteredIn(area);
  if (hasNativeWindow) System().SetPosition(*rootWindow, place.TopLeft());
}

bool YControl::IsMaximized() const {
  return rootWindow->hasNativeWindow && System().IsMaximized(*rootWindow);
}

void YControl::Maximize() {
  const YControlLock lock(*this);
  if (!resizableX && !resizableY) return;
  System().SetCapture(*rootWindow, false);
  System().Maximize(*rootWindow);
  Window().dragEdges = 0;
  moving = false;
}

void YControl::Restore() {
  const YControlLock lock(*this);
  if (!resizableX && !resizableY) return;
  System().SetCapture(*rootWindow, false);
  System().Restore(*rootWindow);
  Window().dragEdges = 0;
  moving = false;
}

void YControl::ToggleMaximize() {
  IsMaximized() ? Restore() : Maximize();
}

bool YControl::CanMinimize() const {
  const YSharedControlLock lock(*this);
  // Desktops minimize a window with all that it belongs to. That can be the host's.
  const YControl* window = rootWindow;
  while (!window->anchored && window->Window().owner) window = window->Window().owner;
  return !window->anchored;
}

/// An open window takes those that own it along.
void YControl::Minimize() {
  const YControlLock lock(*this);
  if (!CanMinimize()) return;
  for (YControl* window = rootWindow; window;
       window = window->dialogOpen ? window->Window().owner : nullptr) {
    System().SetCapture(*window, false);
    System().Minimize(*window);
  }
  Window().dragEdges = 0;
  moving = false;
}

// ---- Moving and resizing with the mouse. Its place on the screen counts, not that in the window:
// the event may be older than the window's last move. The capture of the press goes over into that
// of the move; a release in between would be lost, and the window would stick to the mouse.

uint8_t YControl::GetResizeEdgesAt(YPoint point) const {
  const YSharedControlLock lock(*this);
  if (collapsed || !(resizableX || resizableY) || IsMaximized()) return 0;
  const YPoint size = GetEffectiveSize();
  const int32_t edge = Window().resizeEdgeWidth;
  // Corners are easier to hit.
  const bool corner = std::min(point.x, size.x - point.x) <= 4 * edge &&
                      std::min(point.y, size.y - point.y) <= 4 * edge;
  const int32_t margin = corner ? 4 * edge : edge;
  uint8_t edges = 0;
  if (resizableX) {
    if (point.x > size.x - margin) {
      edges |= YAlignRight;
    } else if (point.x < margin && !anchored) {
      edges |= YAlignLeft;
    }
  }
  if (resizableY) {
    if (point.y > size.y - margin) {
      edges |= YAlignBottom;
    } else if (point.y < margin && !anchored) {
      edges |= YAlignTop;
    }
  }
  return edges && !GetChildAt(point) ? edges : 0;
}

void YControl::BeginMove(YPoint point) {
  const YControlLock lock(*this);
  if (IsMaximized()) return;
  const YRect rect = System().GetRectangle(*rootWindow);
  x = rect.left;
  y = rect.top;
  Window().dragStart = point;
  moving = dragInProgress = true;
  CaptureMouse();
}

void YControl::BeginResize(YPoint point, uint8_t edges) {
  const YControlLock lock(*this);
  if (IsMaximized()) return;
  const YRect rect = System().GetRectangle(*rootWindow);
  x = rect.left;
  y = rect.top;
  Window().dragEdges = edges;
  dragInProgress = true;
  // The edge keeps its distance from the pointer.
  const YPoint size = GetEffectiveSize();
  Window().dragStart = {edges & YAlignRight ? size.x - point.x : point.x,
                        edges & YAlignBottom ? size.y - point.y : point.y};
  CaptureMouse();
}

bool YControl::TrackMoveResize(YPoint pointer) {
  const YControlLock lock(*this);
  if (moving) {
    System().SetPosition(*rootWindow, pointer - Window().dragStart);
    return true;
  }
  if (!Window().dragEdges) return false;
  ApplyResize(pointer);
  return true;
}

bool YControl::EndMoveResize(YPoint pointer) {
  const YControlLock lock(*this);
  if (!moving && !Window().dragEdges) return false;
  if (Window().dragEdges) {
    ApplyResize(pointer);
    Invalidate();
    UpdateWindowNow();
  }
  Window().dragEdges = 0;
  moving = dragInProgress = false;
  ReleaseMouse();
  return true;
}

void YControl::ApplyResize(YPoint pointer) {
  const YRect rect = ComputeResizeRect(pointer);
  if (anchored) {
    rootWindow->RequestSize(rect.Size());
  } else {
    System().SetRectangle(*rootWindow, rect);
  }
}

/// The edges that were grabbed follow the pointer as far as the size may change; the others stay.
YRect YControl::ComputeResizeRect(YPoint point) const {
  const YWindowState& window = Window();
  YRect rect = YRect::At({x, y}, GetEffectiveSize());
  for (const YAxis axis : {YHorizontal, YVertical}) {
    const bool vertical = axis == YVertical;
    const bool first = window.dragEdges & (vertical ? YAlignTop : YAlignLeft);
    const bool last = window.dragEdges & (vertical ? YAlignBottom : YAlignRight);
    const int32_t smallest = MinSize(axis);
    const int32_t largest = !(vertical ? resizableY : resizableX) ? smallest
                            : vertical                            ? maxHeight
                                                                  : maxWidth;
    int32_t extent = Length(axis, rect);
    const int32_t pointer = Along(axis, point);
    const int32_t grip = Along(axis, window.dragStart);
    if (first) extent = End(axis, rect) + 1 - (pointer - grip);
    if (last) extent = pointer + grip - Start(axis, rect);
    extent = std::max(smallest, std::min(largest, extent));
    if (first) {
      Start(axis, rect) = End(axis, rect) + 1 - extent;
    } else {
      End(axis, rect) = Start(axis, rect) + extent - 1;
    }
  }
  return rect;
}
