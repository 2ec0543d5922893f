/*
 * Carries out on the platform's desktop what controls ask of their window, mostly through the
 * YNativeWindow that the window's YWindowState owns. CreateNativeWindow therefore comes before the
 * other calls for a window. Native operations hold a Nesting, and while its count is above zero
 * FinishMessage leaves posted events alone; the loops further down deliver them between two steps
 * of the desktop. The nesting count, the last timer number and the time until which the mouse is
 * blocked are shared by all windows.
 */
#include "gui/window/window_system.h"

#include <algorithm>
#include <thread>

#include "core/thread.h"
#include "gui/draw/alpha_mask.h"
#include "gui/draw/cursor.h"
#include "gui/window/control.h"
#include "gui/window/control_invalidator.h"
#include "gui/window/native_window.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "platform/host_loop.h"
#include "text/assert.h"
#include "text/exception.h"

namespace {

constexpr int64_t kMouseBlock = 100;  // milliseconds after a window was hidden
constexpr int32_t kInvalidatorInterval = 50;
constexpr int32_t kMostMessages = 1024;
constexpr int32_t kFrameThickness = 4;
// A shape consists of whole pixels, so a pixel is either in or out: coverage 100 is in, 99 is out.
constexpr uint8_t kShapeThreshold = 100;

// A box has an origin and a size, a rectangle has edges: the box {10, 20, 30, 40} reaches to 40 on
// the right and to 60 at the bottom.
YRect FromBox(const plat::Box& box) {
  return YRect::At({box.x, box.y}, {box.w, box.h});
}
plat::Box ToBox(const YRect& rect) {
  return {rect.left, rect.top, rect.Width(), rect.Height()};
}

// Needs the root of a tree between CreateNativeWindow and DestroyNativeWindow; at other times the
// pointer is null.
YNativeWindow& Native(const YControl& window) {
  return *window.Window().native;
}

/// The desktop's own pointer, kept with the shape from which it was made.
struct NativeCursor : YObject {
  std::unique_ptr<plat::Cursor> cursor;
};
// Under this key SetCursor finds the NativeCursor again among the slots of a cursor.
constexpr int32_t kNativeCursorKey = 0x44433357;

}  // namespace

YWindowSystem::YWindowSystem(std::unique_ptr<plat::Desktop> desktop)
    : desktop_(std::move(desktop)) {
  // Comes before the thread is registered: after a throw here the destructor doesn't run, and
  // nothing would take the registration back.
  if (!desktop_) throw YException("Could not open the display.");
  YSetUserInterfaceThread(std::this_thread::get_id());
}

YWindowSystem::~YWindowSystem() {
  YSetUserInterfaceThread({});
}

// Refers to the system's own counter, which the destructor lowers again, so a Nesting must end
// before its system does.
YWindowSystem::Nesting::Nesting(YWindowSystem& system) : depth_(system.nesting_) {
  YAssert(YIsUserInterfaceThread());
  ++depth_;
}

// ---- The life of a native window

void YWindowSystem::CreateNativeWindow(YControl& window, bool taskButton) {
  window.Window().native = std::make_unique<YNativeWindow>(*this, window, taskButton);
}

void YWindowSystem::DestroyNativeWindow(YControl& window) {
  const Nesting nesting(*this);
  window.Window().native.reset();
}

// An owner without a native window counts as none and gives handle 0. A window marked as the
// native child of its owner is embedded there instead of being kept above it.
void YWindowSystem::SetOwnerWindow(YControl& window, YControl* owner) {
  const Nesting nesting(*this);
  const uint64_t above = owner && owner->hasNativeWindow ? GetNativeHandle(*owner) : 0;
  if (window.nativeChildOfOwner) {
    Native(window).Embed(above);
  } else {
    Native(window).Get().SetOwner(above);
  }
}

// Has no effect on a visible window, so the choice must be made before Show.
void YWindowSystem::SetPopup(YControl& window, bool popup) {
  if (!IsVisible(window)) Native(window).Get().SetPopup(popup);
}

void YWindowSystem::SetNativeParent(YControl& window, uint64_t parent) {
  const Nesting nesting(*this);
  Native(window).Embed(parent);
}

uint64_t YWindowSystem::GetNativeHandle(const YControl& window) const {
  return Native(window).Get().GetNative();
}

// ---- Geometry

void YWindowSystem::SetPosition(YControl& window, YPoint position) {
  const Nesting nesting(*this);
  // The control gets its new place before the native window does, so whatever the desktop reports
  // during Place already finds the new values.
  window.x = position.x;
  window.y = position.y;
  Native(window).Place(position, GetRectangle(window).Size());
}

/// How far the desktop may resize the window. The present size is right in any case.
void YWindowSystem::TellLimits(const YControl& window) {
  const YPoint size = window.GetEffectiveSize();
  plat::Size smallest = {size.x, size.y};
  plat::Size largest = smallest;
  // A direction that can't be resized keeps the present size as both limits. Otherwise the range
  // is widened to include it: with limits of 400 and 900 and a width of 1000, the desktop is told
  // 400 to 1000.
  if (window.resizableX) {
    smallest.w = std::min(window.minWidth, size.x);
    largest.w = std::max(window.maxWidth, size.x);
  }
  if (window.resizableY) {
    smallest.h = std::min(window.minHeight, size.y);
    largest.h = std::max(window.maxHeight, size.y);
  }
  Native(window).Get().SetLimits(smallest, largest);
}

void YWindowSystem::SetSize(YControl& window, YPoint size) {
  const Nesting nesting(*this);
  // Comes first because TellLimits takes the present size from the control.
  window.SizeFromNativeWindow(size);
  // Window managers hold even our own wishes to the limits, which another style moves.
  TellLimits(window);
  Native(window).Resize(size);
}

void YWindowSystem::SetRectangle(YControl& window, const YRect& rect) {
  const Nesting nesting(*this);
  window.x = rect.left;
  window.y = rect.top;
  window.SizeFromNativeWindow(rect.Size());
  TellLimits(window);
  Native(window).Place(rect.TopLeft(), rect.Size());
}

// Asks the native window, not the control's x and y.
YRect YWindowSystem::GetRectangle(const YControl& window) const {
  return FromBox(Native(window).Get().GetBox());
}

// Turns the mask into boxes one pixel high, one for each unbroken run in a row. Coverages of 0,
// 120, 255, 30, 100 give a box at x 1 with width 2 and one at x 4 with width 1. A row without
// enough coverage adds none.
void YWindowSystem::SetRegion(YControl& window, const YAlphaMask& mask) {
  std::vector<plat::Box> parts;
  for (int32_t y = 0; y < mask.Size().y; ++y) {
    const uint8_t* const row = mask.Row(y);
    const uint8_t* const end = row + mask.Size().x;
    const auto covers = [](uint8_t coverage) { return coverage >= kShapeThreshold; };
    for (const uint8_t* first = std::find_if(row, end, covers); first != end;) {
      const uint8_t* const behind = std::find_if_not(first, end, covers);
      parts.push_back({static_cast<int>(first - row), y, static_cast<int>(behind - first), 1});
      first = std::find_if(behind, end, covers);
    }
  }
  Native(window).Get().SetShape(parts);
}

void YWindowSystem::SetTitle(YControl& window) {
  Native(window).Get().SetTitle(window.caption.ToStdWide());
}

void YWindowSystem::Maximize(YControl& window) {
  YNativeWindow& native = Native(window);
  // A second call would otherwise store the maximized rectangle as the one to return to.
  if (native.maximized) return;
  native.maximized = true;
  native.restoreRect = GetRectangle(window);
  SetRectangle(window, YControl::GetWorkArea(&window));
}

void YWindowSystem::Restore(YControl& window) {
  const Nesting nesting(*this);
  YNativeWindow& native = Native(window);
  const bool wasMaximized = std::exchange(native.maximized, false);
  // Coming back from the minimized state goes first; the stored rectangle is used only for a
  // window that isn't minimized.
  if (IsMinimized(window)) {
    native.Get().Minimize(false);
  } else if (wasMaximized && !native.restoreRect.IsEmpty()) {
    SetRectangle(window, native.restoreRect);
  }
}

void YWindowSystem::Minimize(YControl& window) {
  const Nesting nesting(*this);
  Native(window).Get().Minimize(true);
}

bool YWindowSystem::IsMaximized(const YControl& window) const {
  return Native(window).maximized;
}

bool YWindowSystem::IsMinimized(const YControl& window) const {
  return Native(window).Get().IsMinimized();
}

// ---- On and off the screen

void YWindowSystem::Show(YControl& window) {
  plat::Window& native = Native(window).Get();
  // Another thread only posts the request, so the window needn't be visible yet when this returns.
  if (!YIsUserInterfaceThread()) {
    native.Post(YNativeWindow::ShowMessage, 0);
    return;
  }
  const Nesting nesting(*this);
  TellLimits(window);
  native.AcceptDrops(window.acceptsDroppedFiles);
  native.Show(true);
  // Asks whether the window is visible, so it has to follow the change; the same holds in Hide.
  UpdateInvalidators(window);
}

void YWindowSystem::Hide(YControl& window) {
  const Nesting nesting(*this);
  Native(window).Get().Show(false);
  // One time serves all windows, because the click may land in another one than the hidden. After
  // hiding at 5000, the mouse is blocked through 5099 and free again at 5100.
  mouseBlockedUntil_ = desktop_->GetTime() + kMouseBlock;
  UpdateInvalidators(window);
}

bool YWindowSystem::IsMouseBlocked() const {
  return desktop_->GetTime() < mouseBlockedUntil_;
}

bool YWindowSystem::IsVisible(const YControl& window) const {
  return Native(window).Get().IsShown();
}

void YWindowSystem::Activate(YControl& window) {
  const Nesting nesting(*this);
  Native(window).Get().Activate();
}

// Compares by address. Null means that no window in the list has this native one, and
// GetForegroundWindow passes that on.
YControl* YWindowSystem::FindWindow(const plat::Window& native) const {
  const auto& windows = YWindows::GetInstance()->windows;
  const auto found = std::ranges::find_if(
      windows, [&](const YControl* window) { return &Native(*window).Get() == &native; });
  return found == windows.end() ? nullptr : *found;
}

YControl* YWindowSystem::GetForegroundWindow() const {
  const plat::Window* const active = desktop_->GetActive();
  return active ? FindWindow(*active) : nullptr;
}

/// A menu stays open over the mixer of a host that takes the focus away from it.
bool YWindowSystem::IsMixerUnderPointer() const {
  return desktop_->GetTitleAt(desktop_->GetPointer()).find(u"mixer") != std::u16string::npos;
}

// ---- Pictures

void YWindowSystem::InvalidateNative(YControl& window, const YRect& rect) {
  Native(window).Get().Invalidate(ToBox(rect));
}

void YWindowSystem::UpdateNow(YControl& window) {
  const Nesting nesting(*this);
  Native(window).Get().PaintNow();
}

YDrawer& YWindowSystem::GetWindowDrawer(YControl& window) {
  return Native(window).GetDrawer();
}

void YWindowSystem::CopyWindowImage(YControl& window, YBitmap& copy) {
  // Marks the whole window as out of date and paints it at once, so the back buffer is current
  // when it is copied.
  window.Invalidate();
  window.UpdateWindowNow();
  copy.Assign(Native(window).GetBackBuffer());
  const size_t count = static_cast<size_t>(copy.Width()) * static_cast<size_t>(copy.Height());
  // Whatever alpha drawing left behind would show as transparency in a saved picture.
  std::for_each_n(copy.Pixels(), count, [](YColor& pixel) { pixel.alpha = 255; });
  YDrawerToYBitmap::UpdateBitmap(copy);
}

void YWindowSystem::DrawTrackingFrame(const YRect& rect) {
  desktop_->InvertFrame(ToBox(rect), kFrameThickness);
}

// ---- Mouse and keyboard

void YWindowSystem::SetCapture(YControl& window, bool take) {
  const Nesting nesting(*this);
  Native(window).Get().Capture(take);
}

// The native pointer is made on the first use of a cursor and then kept in its slots. A later
// change of image, threshold or hot spot doesn't reach a pointer that is already kept there.
void YWindowSystem::SetCursor(YControl& window, YCursor& cursor) {
  YObjectSlot* slot = cursor.slots.FindSlot(kNativeCursorKey);
  if (!slot) {
    YBitmap image;
    image.Assign(cursor.image);
    const size_t count = static_cast<size_t>(image.Width()) * static_cast<size_t>(image.Height());
    std::for_each_n(image.Pixels(), count, [&](YColor& pixel) {
      // Clears the colour along with the alpha; pixels at the threshold or above stay as they are.
      // With a threshold of 128, alpha 127 is cleared and 128 stays.
      if (pixel.alpha < cursor.alphaThreshold) pixel = {0, 0, 0, 0};
    });
    auto native = std::make_unique<NativeCursor>();
    // The cast relies on YColor having the layout of one 32-bit pixel and on rows that follow each
    // other without gaps.
    native->cursor = desktop_->MakeCursor(
        {reinterpret_cast<const uint32_t*>(image.Pixels()), {image.Width(), image.Height()}},
        {cursor.hotSpot.x, cursor.hotSpot.y});
    cursor.slots.InsertSlot(kNativeCursorKey, std::move(native));
    slot = cursor.slots.FindSlot(kNativeCursorKey);
  }
  // The key alone vouches for the type in this cast, so nothing but a NativeCursor may be stored
  // under it.
  Native(window).Get().SetCursor(*static_cast<NativeCursor&>(*slot->object).cursor);
}

YPoint YWindowSystem::GetScreenCursorPosition() const {
  const plat::Point point = desktop_->GetPointer();
  return {point.x, point.y};
}

// Negative to the left of the window or above it: with the window at (100, 50) and the pointer at
// (90, 70) the result is (-10, 20).
YPoint YWindowSystem::GetCursorPosition(const YControl& window) const {
  return GetScreenCursorPosition() - GetRectangle(window).TopLeft();
}

bool YWindowSystem::SetCursorPosition(YControl& window, YPoint point) {
  point += GetRectangle(window).TopLeft();
  return desktop_->MovePointer({point.x, point.y});
}

void YWindowSystem::TrackMouseLeave(YControl& window) {
  Native(window).Get().TellPointerLeave();
}

void YWindowSystem::SetTyping(YControl& window, bool typing) {
  // A tree without a native window is left alone, since Native would dereference null for it.
  if (window.hasNativeWindow) Native(window).Get().SetTyping(typing);
}

void YWindowSystem::SetSelecting(YControl& window, bool selecting) {
  if (window.hasNativeWindow) Native(window).Get().SetSelecting(selecting);
}

uint8_t YWindowSystem::GetKeyboardState() const {
  return desktop_->GetHeld();
}

void YWindowSystem::SetInputEnabled(bool mouse, bool keyboard) {
  mouseEnabled_ = mouse;
  keyboardEnabled_ = keyboard;
}

YRect YWindowSystem::GetWorkArea(const YPoint* near) const {
  return FromBox(
      desktop_->GetWorkArea(near ? std::optional(plat::Point{near->x, near->y}) : std::nullopt));
}

// ---- Timers

void YWindowSystem::SetTimer(YControl& control, int32_t milliseconds) {
  // The desktop knows the timers by numbers, of which none comes twice: one that is still on its
  // way when its control dies finds nobody.
  auto& timers = control.Window().timers;
  // A control has at most one timer. Setting it again finds the entry by the control and keeps its
  // number, so the desktop changes the running timer instead of starting a second.
  const auto running =
      std::ranges::find_if(timers, [&](const auto& timer) { return timer.second == &control; });
  uintptr_t id = 0;
  if (running != timers.end()) {
    id = running->first;
  } else if (milliseconds < 1) {
    return;
  } else {
    // The counter belongs to the system and not to the window, which keeps numbers distinct across
    // all windows.
    id = ++lastTimer_;
    timers[id] = &control;
  }
  // To stop a timer, the entry goes and the desktop then gets the old number with a time below 1.
  if (milliseconds < 1) timers.erase(id);
  Native(*control.rootWindow).Get().SetTimer(id, milliseconds);
}

// Needs a call whenever the window's visibility changes or its list of invalidators becomes empty
// or stops being so; nothing here looks at these conditions by itself.
void YWindowSystem::UpdateInvalidators(YControl& window) {
  const bool needed = IsVisible(window) && !window.Window().invalidators.empty();
  Native(window).Get().SetTimer(YNativeWindow::kInvalidatorTimer,
                                needed ? kInvalidatorInterval : 0);
}

// ---- Messages

/// The desktop is through with a message. Within a loop of ours, that one runs the events.
void YWindowSystem::FinishMessage() {
  if (nesting_ == 0) YWindows::ProcessEvents();
}

int32_t YWindowSystem::ProcessPendingMessages() {
  const YWindows* const windows = YWindows::GetInstance();
  int32_t count = 0;
  for (int32_t run = 0;; ++count) {
    // A click has its effect before the next one arrives. It may end all windows, and this object.
    YWindows::ProcessEvents();
    // The handlers may have destroyed this object, so up to the return only locals and the static
    // instance are touched.
    if (YWindows::GetInstance() != windows) return count;
    // Painting and timers alone could go on for ever.
    if (count == kMostMessages || run > 10) return count;
    // Keeps FinishMessage from running posted events during Step. It ends with each turn of the
    // loop, before ProcessEvents may destroy the counter it refers to.
    const Nesting nesting(*this);
    const plat::Desktop::Item item = desktop_->Step(0);
    if (item == plat::Desktop::Item::None || item == plat::Desktop::Item::Quit) return count;
    run = item == plat::Desktop::Item::Input ? 0 : run + 1;
  }
}

void YWindowSystem::RunModalLoop(YControl& window) {
  constexpr int32_t kHostPause = 10;
  // A reference into the window, which therefore has to outlive the loop.
  const YWindowState& state = window.Window();
  const auto hasEnded = [&] { return state.modalResult || state.modalEnded; };
  while (!hasEnded()) {
    const HostLoop host = RunHostLoop();
    // The host's turn may have ended the window, so this is asked again before Step can wait.
    if (hasEnded()) break;
    // With a busy host Step doesn't wait at all, with an idle one it waits briefly so that the
    // host soon gets its next turn, and otherwise it waits until something arrives.
    const int32_t wait = host == HostLoop::Busy ? 0 : host == HostLoop::Idle ? kHostPause : -1;
    if (desktop_->Step(wait) == plat::Desktop::Item::Quit) break;
    YWindows::ProcessEvents();
  }
}

void YWindowSystem::EndModal(YControl& window, int32_t result) {
  YWindowState& state = window.Window();
  // A result of 0 doesn't count as one: it ends the loop through modalEnded, and a later call can
  // still set another result.
  if (state.modalResult) return;
  state.modalResult = result;
  state.modalEnded = true;
  // The loop may be waiting in Step without a limit and would otherwise notice the end only with
  // the next message.
  desktop_->Wake();
}

// Waits without a limit for each item and delivers the posted events after it, until
// QuitMessageLoop makes Step return Quit.
void YWindowSystem::RunMessageLoop() {
  while (desktop_->Step(-1) != plat::Desktop::Item::Quit) YWindows::ProcessEvents();
}

void YWindowSystem::QuitMessageLoop() {
  desktop_->Quit();
}

bool YWindowSystem::IsLost() const {
  desktop_->GetPointer();  // nobody may have asked the display anything since it went
  return desktop_->IsLost();
}
