/*
 * Runs the message loop and keeps the rules on focus, capture, painting, timers and posts that
 * hold however a window is shown. Step hands out one item a call in a fixed order of precedence,
 * and waits when there is none. Windows enter themselves in the desktop's list under a number, and
 * posts, timers and clicks hold that number instead of a pointer. Sinks may end windows while they
 * are told something, so numbers serve to find out which are left.
 */
#include "platform/desktop/carrier.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <limits>
#include <utility>

namespace plat {
namespace {

constexpr int kDoubleClickTime = 500;
constexpr int kDoubleClickDistance = 4;
// Fast mice would keep windows from being painted for as long as they move.
constexpr int kPaintPatience = 30;

int64_t GetRealTime() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

// Boxes that lie apart give the gap as well: {0, 0, 10, 10} and {20, 5, 10, 10} make {0, 0, 30,
// 15}.
Box Unite(const Box& a, const Box& b) {
  if (a.IsEmpty()) return b;
  if (b.IsEmpty()) return a;
  const int left = std::min(a.x, b.x), top = std::min(a.y, b.y);
  return {left, top, std::max(a.x + a.w, b.x + b.w) - left, std::max(a.y + a.h, b.y + b.h) - top};
}

// ---- Windows

WindowCarrier::WindowCarrier(DesktopCarrier& desktop, Sink& sink, const Box& box)
    : sink_(sink), box_(box), desktop_(desktop), number_(++desktop.lastNumber_) {
  desktop.windows_.push_back(this);
}

// Leaves windows_ alone: the concrete window has to call Withdraw(true) in its own destructor.
// Timers must go here, as DeliverTimer uses what Find returns without a check.
WindowCarrier::~WindowCarrier() {
  std::erase_if(desktop_.timers_, [this](const auto& timer) { return timer.window == number_; });
  const std::lock_guard lock(desktop_.postLock_);
  std::erase_if(desktop_.posts_, [this](const auto& post) { return post.window == number_; });
}

// A window that is only hidden hears of its losses through SetActive and SetCapture. A dying one
// is taken off the list and out of active_ and capture_ first, so the next window hears of no
// loser.
void WindowCarrier::Withdraw(bool dies) {
  isShown_ = false;
  wantsLeave_ = false;
  dirty_ = {};
  // A click on a window that comes back belongs to nothing that was there before.
  if (desktop_.lastClick_.window == number_) desktop_.lastClick_ = {};
  // Sinks are told below, and may end this window.
  DesktopCarrier& desktop = desktop_;
  const bool wasActive = desktop.active_ == this;
  WindowCarrier* next = desktop.FindNative(GetOwner());
  if (next && !next->isShown_) next = nullptr;
  if (desktop.under_ == this) desktop.under_ = nullptr;
  if (dies) {
    std::erase(desktop.windows_, this);
    if (wasActive) desktop.active_ = nullptr;
    if (desktop.capture_ == this) desktop.capture_ = nullptr;
  }
  desktop.UpdateGrab();
  if (wasActive) {
    desktop.SetActive(next);
    if (next && desktop.active_ == next) next->ActivateNative();
  }
  // This window may be gone by now, so it is only compared; its own end would have cleared
  // capture_.
  if (!dies && desktop.capture_ == this) desktop.SetCapture(nullptr);
  desktop.OnHide();
}

// A window of this desktop is kept by number, so the link holds when it gets another native
// window; a foreign one is kept as given.
void WindowCarrier::SetOwner(NativeWindow owner) {
  const WindowCarrier* own = desktop_.FindNative(owner);
  owner_ = owner;
  ownerNumber_ = own ? own->number_ : 0;
}

NativeWindow WindowCarrier::GetOwner() const {
  if (!ownerNumber_) return owner_;
  const WindowCarrier* own = desktop_.Find(ownerNumber_);
  return own ? own->GetNative() : 0;
}

void WindowCarrier::Place(const Box& box) {
  const bool isResized = box.w != box_.w || box.h != box_.h;
  box_ = box;
  PlaceNative();
  if (isResized) InvalidateAll();
}

void WindowCarrier::Show(bool show) {
  if (show == isShown_) return;
  if (show) {
    isShown_ = true;
    ShowNative(true);
    // Only after isShown_ is set, since Invalidate drops whatever a hidden window asks for.
    InvalidateAll();
    desktop_.UpdateGrab();
  } else {
    ShowNative(false);
    Withdraw(false);
  }
}

void WindowCarrier::Activate() {
  const uint64_t number = number_;
  DesktopCarrier& desktop = desktop_;
  desktop.SetCapture(nullptr);
  // Whoever lost the capture may have ended this window; then no member may be touched.
  if (!desktop.Find(number)) return;
  ActivateNative();
  desktop.SetActive(this);
}

void WindowCarrier::SetTyping(bool typing) {
  if (typing == isTyping_) return;
  isTyping_ = typing;
  UpdateTyping();
}

void WindowCarrier::SetSelecting(bool selecting) {
  if (selecting == isSelecting_) return;
  isSelecting_ = selecting;
  UpdateSelecting();
}

void WindowCarrier::Capture(bool take) {
  desktop_.SetCapture(take ? this : nullptr);
}

// Parts are gathered in one box until the next paint. dirtySince_ keeps the time of the first, so
// a window that goes on invalidating itself can't put off its turn.
void WindowCarrier::Invalidate(const Box& part) {
  const Box inside = Intersect(part, {0, 0, box_.w, box_.h});
  if (inside.IsEmpty() || !isShown_) return;
  if (dirty_.IsEmpty()) {
    dirtySince_ = desktop_.GetTime();
    desktop_.Signal();
  }
  dirty_ = Unite(dirty_, inside);
}

void WindowCarrier::PaintNow() {
  // Emptied before the sink is called, so what is invalidated while painting waits for the next
  // paint. Cut once more because the window may have shrunk since.
  const Box part = Intersect(std::exchange(dirty_, {}), {0, 0, box_.w, box_.h});
  if (!part.IsEmpty()) sink_.OnPaint(part);
}

// A window has one timer for each id: a new one replaces the old, and less than 1 ms only removes
// it.
void WindowCarrier::SetTimer(uintptr_t id, int milliseconds) {
  auto& timers = desktop_.timers_;
  std::erase_if(timers,
                [&](const auto& timer) { return timer.window == number_ && timer.id == id; });
  if (milliseconds >= 1) {
    timers.push_back({number_, id, milliseconds, desktop_.GetTime() + milliseconds});
  }
  desktop_.ScheduleTimers();
}

void WindowCarrier::Post(unsigned number, uintptr_t value) {
  desktop_.Post(number_, number, value);
}

// ---- The loop

Desktop::Item DesktopCarrier::Step(int milliseconds) {
  const int64_t end = GetRealTime() + milliseconds;
  while (true) {
    const auto done = [this](Item item) { return last_ = item; };
    if (hasQuit_ || IsLost()) {
      OnQuit();
      return done(Item::Quit);
    }
    if (DeliverPost()) return done(Item::Post);
    // Windows that have waited 30 ms go before input: one dirty since 100 is passed over at 129,
    // when the limit is 99, and painted at 130.
    if (DeliverPaint(GetTime() - kPaintPatience)) return done(Item::Paint);
    if (DeliverInput()) return done(Item::Input);
    // A window that always has something to paint leaves every other turn to the timers.
    if (last_ == Item::Paint && DeliverTimer()) return done(Item::Timer);
    if (DeliverPaint(std::numeric_limits<int64_t>::max())) return done(Item::Paint);
    if (DeliverTimer()) return done(Item::Timer);
    const int left = static_cast<int>(std::max<int64_t>(end - GetRealTime(), 0));
    if (!Wait(milliseconds < 0 ? -1 : left)) return done(Item::None);
  }
}

void DesktopCarrier::Quit() {
  hasQuit_ = true;
  Signal();
}

void DesktopCarrier::Post(uint64_t window, unsigned number, uintptr_t value) {
  {
    const std::lock_guard lock(postLock_);
    posts_.push_back({window, number, value});
  }
  Signal();
}

bool DesktopCarrier::DeliverPost() {
  Message message;
  {
    const std::lock_guard lock(postLock_);
    if (posts_.empty()) return false;
    // Taken out under the lock but delivered without it: a sink that posts from OnMessage would
    // otherwise lock postLock_ twice.
    message = posts_.front();
    posts_.pop_front();
  }
  // A mere wake-up has no window.
  if (WindowCarrier* window = Find(message.window)) {
    window->sink_.OnMessage(message.number, message.value);
  }
  // True even when no window was found, so that Wake makes Step return.
  return true;
}

bool DesktopCarrier::DeliverPaint(int64_t latest) {
  const auto waiting = std::find_if(windows_.begin(), windows_.end(), [latest](const auto* window) {
    return !window->dirty_.IsEmpty() && window->dirtySince_ <= latest;
  });
  if (waiting == windows_.end()) return false;
  (*waiting)->PaintNow();
  return true;
}

int64_t DesktopCarrier::GetNextTimer() const {
  const auto next = std::min_element(timers_.begin(), timers_.end(),
                                     [](const auto& a, const auto& b) { return a.due < b.due; });
  return next == timers_.end() ? -1 : next->due;
}

bool DesktopCarrier::DeliverTimer() {
  const int64_t due = GetNextTimer();
  if (due < 0 || due > GetTime()) return false;
  const auto timer = std::find_if(timers_.begin(), timers_.end(),
                                  [due](const auto& each) { return each.due == due; });
  // Counts from now, not from the last due time, so missed turns are dropped: 100 ms due at 1000
  // but run at 1250 comes next at 1350.
  timer->due = GetTime() + timer->interval;
  // Copied because OnTimer may call SetTimer, which changes the vector.
  const uintptr_t id = timer->id;
  WindowCarrier* window = Find(timer->window);
  ScheduleTimers();
  window->sink_.OnTimer(id);
  return true;
}

// ---- Focus and mouse

void DesktopCarrier::SetActive(WindowCarrier* winner) {
  if (winner == active_) return;
  const uint64_t winnerNumber = winner ? winner->number_ : 0;
  WindowCarrier* loser = std::exchange(active_, winner);
  const uint64_t loserNumber = loser ? loser->number_ : 0;
  if (loser) loser->sink_.OnFocus(false, winner);
  // The loser may have ended the winner, or made another window active.
  if (winnerNumber && active_ == Find(winnerNumber)) winner->sink_.OnFocus(true, Find(loserNumber));
}

void DesktopCarrier::SetCapture(WindowCarrier* winner) {
  if (winner == capture_) return;
  // The new holder is in place before the old one is told, so a sink that takes the capture back
  // at once isn't overwritten.
  WindowCarrier* loser = std::exchange(capture_, winner);
  UpdateGrab();
  if (loser) loser->sink_.OnCaptureLost();
}

void DesktopCarrier::LeavePopups(WindowCarrier* pressed) {
  // Numbers instead of pointers, since a popup that is told may end others, or the pressed window.
  std::vector<uint64_t> popups;
  for (const WindowCarrier* window : windows_) {
    if (window->isPopup_ && window->isShown_) popups.push_back(window->number_);
  }
  const uint64_t below = pressed ? pressed->number_ : 0;
  for (auto number = popups.rbegin(); number != popups.rend(); ++number) {
    WindowCarrier* popup = Find(*number);
    if (!popup || !popup->isShown_) continue;
    // Cleared directly, as SetActive would tell the popup a second time.
    if (popup == active_) active_ = nullptr;
    popup->sink_.OnFocus(false, Find(below));
  }
}

// A press at 1000 on (10, 10) and one at 1400 on (13, 8) make a double click: 400 ms, 3 across and
// 2 down are within the limits. lastClick_ is set before the sink is called, so that Withdraw can
// still clear it if the sink hides or ends the window.
void DesktopCarrier::DeliverMouse(WindowCarrier& window, Mouse mouse, int64_t time) {
  if (mouse.kind == Mouse::Down) {
    const Click click = {window.number_, mouse.button, mouse.at, time};
    const bool repeats = lastClick_.window == click.window && lastClick_.button == click.button &&
                         time - lastClick_.time <= kDoubleClickTime &&
                         std::abs(click.at.x - lastClick_.at.x) <= kDoubleClickDistance &&
                         std::abs(click.at.y - lastClick_.at.y) <= kDoubleClickDistance;
    if (repeats) mouse.kind = Mouse::Double;
    // A third press begins anew.
    lastClick_ = repeats ? Click{} : click;
  }
  window.sink_.OnMouse(mouse);
}

// Tells one window a call; the caller has to bring under_ up to date before. The wish is used up
// first, so the sink can ask again while it is told.
bool DesktopCarrier::DeliverLeave() {
  // While a window has the capture the mouse is still its own.
  const auto left = std::find_if(windows_.begin(), windows_.end(), [this](const auto* window) {
    return window->wantsLeave_ && window != under_ && window != capture_;
  });
  if (left == windows_.end()) return false;
  (*left)->wantsLeave_ = false;
  (*left)->sink_.OnPointerLeave();
  return true;
}

WindowCarrier* DesktopCarrier::Find(uint64_t number) const {
  const auto found = std::find_if(windows_.begin(), windows_.end(), [number](const auto* window) {
    return window->number_ == number;
  });
  return found == windows_.end() ? nullptr : *found;
}

WindowCarrier* DesktopCarrier::FindNative(NativeWindow native) const {
  // Windows whose native window is gone may have 0 too, and must not match.
  if (!native) return nullptr;
  const auto found = std::find_if(windows_.begin(), windows_.end(), [native](const auto* window) {
    return window->GetNative() == native;
  });
  return found == windows_.end() ? nullptr : *found;
}

}  // namespace plat
