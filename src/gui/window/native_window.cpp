/*
 * Connects a window of controls with its native counterpart: calls from the desktop become events
 * for window_, and what the controls draw reaches the screen through a back buffer. The desktop's
 * calls run their bodies inside Handle, which contains failures and then lets the system finish
 * the message. Mouse input goes through ProcessMouse, which settles blocking and activation before
 * it dispatches, and keys go through ProcessKey. Two posted messages, taken up in OnMessage, show
 * the window and tell the controls where the pointer is.
 */
#include "gui/window/native_window.h"

#include <algorithm>

#include "gui/window/control.h"
#include "gui/window/control_invalidator.h"
#include "gui/window/window_state.h"
#include "gui/window/window_system.h"
#include "gui/window/windows.h"
#include "io/files/file.h"
#include "text/exception.h"

namespace {

// The three tables run left, middle, right and are read with the same index, so their order can
// only change together, along with the index in GetKind and OnMouse.
constexpr YSystemEvent::Kind kPresses[] = {
    YSystemEvent::LeftButtonDown, YSystemEvent::MiddleButtonDown, YSystemEvent::RightButtonDown};
constexpr YSystemEvent::Kind kReleases[] = {
    YSystemEvent::LeftButtonUp, YSystemEvent::MiddleButtonUp, YSystemEvent::RightButtonUp};
constexpr YSystemEvent::Kind kDoubleClicks[] = {
    YSystemEvent::LeftDoubleClick, YSystemEvent::MiddleDoubleClick, YSystemEvent::RightDoubleClick};

YSystemEvent::Kind GetKind(const plat::Mouse& mouse) {
  const int button = mouse.button == plat::Left ? 0 : mouse.button == plat::Middle ? 1 : 2;
  switch (mouse.kind) {
    case plat::Mouse::Down:
      return kPresses[button];
    case plat::Mouse::Up:
      return kReleases[button];
    case plat::Mouse::Double:
      return kDoubleClicks[button];
    case plat::Mouse::Wheel:
      return YSystemEvent::MouseWheel;
    case plat::Mouse::Move:
      break;
  }
  return YSystemEvent::MouseMove;
}

}  // namespace

YNativeWindow::YNativeWindow(YWindowSystem& system, YControl& window, bool taskButton)
    : system_(system),
      window_(window),
      native_(system.GetDesktop().Open(*this, window.caption.ToStdWide(),
                                       {window.x, window.y, window.width, window.height},
                                       taskButton)) {}

// The old position means nothing inside another parent, so it starts over at the origin, where
// Resize keeps an embedded window until Place sets another. With a parent of 0, Resize asks the
// native window for its position again.
void YNativeWindow::Embed(plat::NativeWindow parent) {
  native_->Embed(parent);
  embedded_ = parent != 0;
  position_ = {};
}

void YNativeWindow::Place(YPoint position, YPoint size) {
  position_ = position;
  native_->Place({position.x, position.y, size.x, size.y});
}

void YNativeWindow::Resize(YPoint size) {
  // The desktop may have moved it, as when the user drags it with a key of the window manager's.
  const plat::Box box = native_->GetBox();
  Place(embedded_ ? position_ : YPoint{box.x, box.y}, size);
}

YDrawer& YNativeWindow::GetDrawer() {
  // Set on each call, so that neither a clip left by earlier drawing nor the size of an older
  // buffer stays in force.
  drawer_.SetClipRect(backBuffer_.Bounds());
  return drawer_;
}

template <class Body>
bool YNativeWindow::Handle(const char* place, Body&& body) {
  // A local reference, because no member is read once body has run: the lines after it still work
  // if body destroyed this object.
  YWindowSystem& system = system_;
  bool handled = false;
  {
    // The nesting has to end before FinishMessage is called, hence the inner block.
    const YWindowSystem::Nesting nesting(system);
    handled = guarded(place, false, std::forward<Body>(body));
  }
  system.FinishMessage();
  return handled;
}

// ---- Painting

/// Returns whether everything has to be drawn again.
bool YNativeWindow::PrepareBackBuffer() {
  const YPoint size = window_.GetEffectiveSize();
  if (backBuffer_.Size() == size) return false;
  backBuffer_.CreateSystemBitmap(size, true);
  // A new bitmap has nothing of the old picture, so drawing only what had changed would leave the
  // rest of it unpainted.
  window_.MarkWholeWindowInvalid();
  return true;
}

void YNativeWindow::OnPaint(plat::Box part) {
  Handle("YNativeWindow::OnPaint", [&] {
    if (PrepareBackBuffer()) part = {0, 0, backBuffer_.Width(), backBuffer_.Height()};
    window_.PreparePaint(nullptr);
    // What was drawn before something failed is shown nevertheless.
    guarded("YWindowSystem::PaintWindow", [this] { window_.RenderTree(); });
    const auto* const pixels = reinterpret_cast<const uint32_t*>(backBuffer_.Pixels());
    native_->Present({pixels, {backBuffer_.Width(), backBuffer_.Height()}}, part);
    return true;
  });
}

// ---- The window as a whole

void YNativeWindow::OnResize(plat::Size size) {
  Handle("YWindowProc (messages)", [&] {
    window_.SizeFromNativeWindow({size.w, size.h});
    return true;
  });
}

void YNativeWindow::OnMaximizeRequest() {
  Handle("YWindowProc (messages)", [this] {
    system_.SetRectangle(window_, YControl::GetWorkArea(&window_));
    return true;
  });
}

void YNativeWindow::OnCloseRequest() {
  Handle("YWindowProc (messages)", [this] {
    // Only an open modal dialog is ended through the system, with result 0; modeless dialogs and
    // other windows are cancelled.
    if (window_.dialogOpen && !window_.modeless) {
      system_.EndModal(window_, 0);
    } else {
      window_.CancelWindow();
    }
    return true;
  });
}

void YNativeWindow::OnFocus(bool got, plat::Window* other) {
  Handle("YWindowProc (messages)", [&] {
    // A blocked window isn't told that it got the focus; ActivateWindow runs in place of the
    // event. Likewise, a dialog that closes on deactivation isn't told of the loss while the mixer
    // is under the pointer.
    if (got && window_.GetBlockingWindow()) {
      window_.ActivateWindow();
      return true;
    }
    if (!got && window_.dialogOpen && window_.closeOnDeactivation &&
        system_.IsMixerUnderPointer()) {
      window_.ActivateWindow();
      return true;
    }
    return window_.DispatchEvent({.kind = YSystemEvent::WindowFocus,
                                  .gained = got,
                                  .other = other ? system_.FindWindow(*other) : nullptr});
  });
}

void YNativeWindow::OnCaptureLost() {
  Handle("YWindowProc (messages)", [this] {
    window_.OnCaptureLost();
    // The controls under the pointer learn that it is there, as if it had just come.
    native_->Post(PointerMessage, 0);
    return true;
  });
}

// ---- Input

void YNativeWindow::OnPointerLeave() {
  Handle("YWindowProc (messages)", [this] {
    if (system_.mouseEnabled_) window_.OnMouseLeave();
    return true;
  });
}

bool YNativeWindow::OnMouse(const plat::Mouse& mouse) {
  return Handle("YWindowProc (messages)", [&] {
    YSystemEvent event{.kind = GetKind(mouse),
                       .position = {mouse.at.x, mouse.at.y},
                       .onScreen = {mouse.onScreen.x, mouse.onScreen.y},
                       .modifiers = mouse.held,
                       .wheelDelta = mouse.delta};
    // ProcessMouse gets a copy, so the event is intact for a second try. A right double click that
    // nobody handles comes back as RightButtonDown; other kinds are tried once.
    if (ProcessMouse(event)) return true;
    if (mouse.kind != plat::Mouse::Double) return false;
    // Who takes no double clicks gets the press that it would have had.
    event.kind = kPresses[mouse.button == plat::Left ? 0 : mouse.button == plat::Middle ? 1 : 2];
    return ProcessMouse(event);
  });
}

bool YNativeWindow::ProcessMouse(YSystemEvent event) {
  // The comparison relies on the order in which YSystemEvent declares its kinds: moving the double
  // clicks there changes what counts as a press here.
  const bool press = event.IsPress() || (event.kind >= YSystemEvent::LeftDoubleClick &&
                                         event.kind <= YSystemEvent::MiddleDoubleClick);
  // A blocked window reports the event as not handled and only keeps the cursor up to date. A
  // press also activates it, unless the mouse is switched off.
  if (!system_.mouseEnabled_ || window_.GetBlockingWindow()) {
    // Hosts that show an editor again put it above the window that waits.
    if (press && system_.mouseEnabled_) window_.ActivateWindow();
    window_.GetUnderCursorAndUpdate();
    return false;
  }
  // The wheel turns what lies under the pointer and leaves the keyboard to the host or another
  // window. An editor in a host's window answers to the pointer in the same way, as few hosts give
  // it the focus. Only an open menu comes first.
  const YControl* const front = system_.GetForegroundWindow();
  const bool needsNoFocus = event.kind == YSystemEvent::MouseWheel ||
                            (event.kind == YSystemEvent::MouseMove && window_.anchored);
  const bool leavesFocus = needsNoFocus && !(front && front->closeOnDeactivation);
  // An inactive window drops moves and releases unless movesWhileInactive is set, while a press
  // activates it first and is then dispatched. Events that leave the focus alone skip all this, as
  // do those over a control with clicksWhileInactive.
  if (!window_.active && !leavesFocus &&
      !window_.FindDeepestChildAt(event.position).clicksWhileInactive) {
    if (!press && !window_.movesWhileInactive) {
      window_.GetUnderCursorAndUpdate();
      return false;
    }
    window_.ActivateWindow();
  }
  // Reported as handled, so OnMouse doesn't try a blocked double click again as a press.
  if (event.kind != YSystemEvent::MouseMove && system_.IsMouseBlocked()) return true;
  return window_.DispatchEvent(event);
}

bool YNativeWindow::ProcessKey(const char* place, YSystemEvent event) {
  return Handle(place, [&] {
    if (!system_.keyboardEnabled_) return false;
    // A key brings no position from the desktop, so it gets that of the pointer.
    event.position = window_.GetCursorPosition();
    return window_.DispatchEvent(event);
  });
}

bool YNativeWindow::OnKey(bool down, int virtualKey, uint8_t held) {
  const auto code = static_cast<uint32_t>(virtualKey);
  return down ? ProcessKey("Processing keyboard event YSystemEvent::KeyDown",
                           {.kind = YSystemEvent::KeyDown, .modifiers = held, .keyCode = code})
              : ProcessKey("Processing keyboard event YSystemEvent::KeyUp",
                           {.kind = YSystemEvent::KeyUp, .modifiers = held, .keyCode = code});
}

bool YNativeWindow::OnCharacter(char16_t character, uint8_t held) {
  return ProcessKey("Processing keyboard event YSystemEvent::Character",
                    {.kind = YSystemEvent::Character, .modifiers = held, .character = character});
}

bool YNativeWindow::OnDrop(const std::vector<std::string>& paths) {
  return Handle("YWindowProc (messages)", [&] {
    YStringList files;
    for (const std::string& path : paths)
      files.Append(YFile::NormalizePath(YString::FromUTF8(path)));
    return window_.DropFiles(files);
  });
}

// ---- Timers and messages

void YNativeWindow::OnTimer(uintptr_t id) {
  Handle("YWindowProc (messages)", [&] {
    const auto& timers = window_.Window().timers;
    // This id belongs to all invalidators of the window together. Any other id is looked up, and
    // an unknown one is ignored, as when a tick arrives after its timer was removed.
    if (id == kInvalidatorTimer) {
      for (YControlInvalidator* const invalidator : window_.Window().invalidators)
        invalidator->Process();
    } else if (const auto timer = timers.find(id); timer != timers.end()) {
      timer->second->OnTimer();
    }
    return true;
  });
}

void YNativeWindow::OnMessage(unsigned number, uintptr_t) {
  Handle("YWindowProc (messages)", [&] {
    if (number == ShowMessage) system_.Show(window_);
    // Takes up what OnCaptureLost posted. By now the window may be hidden or the pointer
    // elsewhere, so both are checked before a move is made up from the current pointer and
    // keyboard state.
    if (number == PointerMessage && native_->IsShown()) {
      const YPoint point = window_.GetCursorPosition();
      if (backBuffer_.Bounds().Contains(point))
        ProcessMouse({.kind = YSystemEvent::MouseMove,
                      .position = point,
                      .onScreen = system_.GetScreenCursorPosition(),
                      .modifiers = system_.GetKeyboardState()});
    }
    return true;
  });
}
