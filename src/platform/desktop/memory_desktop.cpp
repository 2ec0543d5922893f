/*
 * Plays a desktop in memory: the user's actions are queued as functions, the screen is an array of
 * pixels, and the clock stands still until Advance moves it. Step comes to DeliverInput, which
 * runs one action a call; the action finds its window through stack_, capture_ or active_.
 * GetScreen draws the same stack from its lowest window up. Host windows are mere boxes in which
 * windows can be embedded, and both draw their native numbers from one counter.
 */
#include "platform/desktop/memory_desktop.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <utility>

#include "platform/desktop/virtual_keys.h"

namespace plat {
namespace {

constexpr auto kPatience = std::chrono::seconds(5);
constexpr int kEndlessRun = 100'000;

class MemoryCursor : public Cursor {};

}  // namespace

// The object can outlive its native window: native_ is 0 from Destroy until Embed gives it a new
// one, and meanwhile it is neither hit nor drawn.
class MemoryWindow final : public WindowCarrier {
 public:
  MemoryWindow(MemoryDesktop& desktop, Sink& sink, std::u16string_view title, const Box& box)
      : WindowCarrier(desktop, sink, box), desktop_(desktop), title_(title) {
    native_ = ++desktop.lastNative_;
    desktop.stack_.push_back(this);
  }
  // stack_ lets go of the window first, so that a sink told by Withdraw can't reach it through
  // FindAt.
  ~MemoryWindow() override {
    std::erase(desktop_.stack_, this);
    Withdraw(true);
  }

  NativeWindow GetNative() const override { return native_; }
  int GetDescriptor() override { return -1; }
  void Embed(NativeWindow parent) override {
    if (!native_) native_ = ++desktop_.lastNative_;
    parent_ = parent;
    box_.x = box_.y = 0;
  }
  void SetTitle(std::u16string_view title) override { title_ = title; }
  Box GetBox() const override {
    const Box host = desktop_.GetBox(parent_);
    return {box_.x + host.x, box_.y + host.y, box_.w, box_.h};
  }
  void SetLimits(Size, Size) override {}
  // No part at all is a shape too: such a window can be neither hit nor seen.
  void SetShape(std::span<const Box> parts) override { shape_.emplace(parts.begin(), parts.end()); }
  void Minimize(bool minimize) override { isMinimized_ = minimize; }
  bool IsMinimized() const override { return isMinimized_; }
  void SetCursor(const Cursor& cursor) override { cursor_ = &cursor; }
  void AcceptDrops(bool accept) override { acceptsDrops_ = accept; }

  void Present(const Image& image, const Box& part) override {
    pixels_.resize(static_cast<size_t>(std::max(box_.w, 0)) * std::max(box_.h, 0));
    const Box inside =
        Intersect(Intersect(part, {0, 0, box_.w, box_.h}), {0, 0, image.size.w, image.size.h});
    for (int y = inside.y; y < inside.y + inside.h; ++y) {
      // Rows are as long as the image here and as long as the window below: with an image 80 wide
      // and a window 100 wide, x 5 of row 2 goes from 165 to 205.
      const uint32_t* from = image.pixels + static_cast<ptrdiff_t>(y) * image.size.w + inside.x;
      std::copy_n(from, std::max(inside.w, 0),
                  pixels_.begin() + static_cast<ptrdiff_t>(y) * box_.w + inside.x);
    }
  }

  /// Whether the window is there at a place of the screen.
  bool Covers(Point point) const {
    const Box box = GetBox();
    if (!isShown_ || isMinimized_ || !native_ || !box.Contains(point)) return false;
    if (parent_ && !desktop_.GetBox(parent_).Contains(point)) return false;
    const Point own = {point.x - box.x, point.y - box.y};
    return !shape_ || std::any_of(shape_->begin(), shape_->end(),
                                  [own](const Box& part) { return part.Contains(own); });
  }
  void DrawOn(std::vector<uint32_t>& screen, Size size) const {
    if (!isShown_ || isMinimized_ || !native_ || pixels_.empty()) return;
    const Box box = GetBox();
    Box visible = Intersect(box, {0, 0, size.w, size.h});
    if (parent_) visible = Intersect(visible, desktop_.GetBox(parent_));
    for (Box part : shape_.value_or(std::vector<Box>{{0, 0, box.w, box.h}})) {
      part = Intersect({part.x + box.x, part.y + box.y, part.w, part.h}, visible);
      // Boxes that don't meet can leave a negative width beside a good height: {0, 0, 10, 10} and
      // {20, 0, 10, 10} give {20, 0, -10, 10}. Hence the test of the width in a loop over rows.
      for (int y = part.y; y < part.y + part.h && part.w > 0; ++y) {
        std::copy_n(pixels_.begin() + static_cast<ptrdiff_t>(y - box.y) * box.w + part.x - box.x,
                    part.w, screen.begin() + static_cast<ptrdiff_t>(y) * size.w + part.x);
      }
    }
  }

  /// The host has destroyed the window around this one.
  void Destroy() {
    // Cleared before Withdraw, so the sinks it tells find no native window any more. Withdraw
    // comes last because they may end this object.
    native_ = parent_ = 0;
    if (isShown_) Withdraw(false);
  }

 private:
  friend class MemoryDesktop;

  void ShowNative(bool show) override {
    if (show) desktop_.Raise(*this);
  }
  // box_ already has the new size, while width_ is still that of the old rows. From 4 by 3 to 6 by
  // 2, the 4 old pixels of both rows are kept and the 2 new ones are 0.
  void PlaceNative() override {
    // What was there stays in its place, as on a display. Two memories take turns, with some to
    // spare for a window that grows step by step.
    pixels_.swap(old_);
    const int width = std::exchange(width_, box_.w);
    const size_t count = static_cast<size_t>(std::max(box_.w, 0)) * std::max(box_.h, 0);
    pixels_.clear();
    if (count > pixels_.capacity()) pixels_.reserve(count + count / 4);
    pixels_.resize(count);
    if (width <= 0 || box_.w <= 0) return;
    const int rows = std::min(box_.h, static_cast<int>(old_.size() / width));
    for (int y = 0; y < rows; ++y) {
      std::copy_n(old_.begin() + static_cast<ptrdiff_t>(y) * width, std::min(width, box_.w),
                  pixels_.begin() + static_cast<ptrdiff_t>(y) * box_.w);
    }
  }
  void ActivateNative() override { desktop_.Raise(*this); }

  MemoryDesktop& desktop_;
  NativeWindow native_;
  NativeWindow parent_ = 0;
  std::u16string title_;
  std::optional<std::vector<Box>> shape_;
  std::vector<uint32_t> pixels_;
  std::vector<uint32_t> old_;
  int width_ = box_.w;
  // Not owned: the cursor has to live for as long as GetCursor may hand it out.
  const Cursor* cursor_ = nullptr;
  bool isMinimized_ = false;
  bool acceptsDrops_ = false;
};

MemoryDesktop::MemoryDesktop(Size screen) : size_(screen) {}
MemoryDesktop::~MemoryDesktop() = default;

std::unique_ptr<Window> MemoryDesktop::Open(Sink& sink, std::u16string_view title, const Box& box,
                                            bool) {
  return std::make_unique<MemoryWindow>(*this, sink, title, box);
}

// ---- The user

void MemoryDesktop::MoveTo(Point point) {
  Then([this, point] {
    pointer_ = point;
    SendMouse(Mouse::Move, {});
  });
}

// The window found first is only tested for null once the popups have been told, since their sinks
// may end it. SendMouse searches again, so the press reaches whatever is there by then.
void MemoryDesktop::Press(Held button) {
  Then([this, button] {
    held_ |= button;
    const MemoryWindow* at = FindAt(pointer_);
    if (!capture_ && !(at && at->isPopup_)) LeavePopups(FindAt(pointer_));
    // A press on the bare screen takes the focus from the active window, unless that is an
    // embedded one that isn't typing.
    if (!capture_ && !at && GetTyped()) SetActive(nullptr);
    SendMouse(Mouse::Down, button);
  });
}

void MemoryDesktop::Release(Held button) {
  Then([this, button] {
    held_ &= ~button;
    SendMouse(Mouse::Up, button);
  });
}

void MemoryDesktop::Click(Point point, Held button) {
  MoveTo(point);
  Press(button);
  Release(button);
}

void MemoryDesktop::Wheel(int delta) {
  Then([this, delta] { SendMouse(Mouse::Wheel, {}, delta); });
}

void MemoryDesktop::PressKey(int virtualKey) {
  Then([this, virtualKey] { SendKey(virtualKey, true); });
}

void MemoryDesktop::ReleaseKey(int virtualKey) {
  Then([this, virtualKey] { SendKey(virtualKey, false); });
}

// Key down, character and key up are separate actions, and each finds its window when it runs: if
// the key moves the focus, the character goes to the new window. Without a virtual key only the
// character is sent.
void MemoryDesktop::Type(std::u16string_view text) {
  for (const char16_t character : text) {
    const int virtualKey = GetVirtualKey(character);
    if (virtualKey) PressKey(virtualKey);
    Then([this, character] {
      if (WindowCarrier* window = GetTyped()) {
        static_cast<MemoryWindow*>(window)->sink_.OnCharacter(character, held_);
      }
    });
    if (virtualKey) ReleaseKey(virtualKey);
  }
}

void MemoryDesktop::Drop(Point point, std::vector<std::string> paths) {
  Then([this, point, paths = std::move(paths)] {
    MemoryWindow* window = FindAt(point);
    if (window && window->acceptsDrops_) window->sink_.OnDrop(paths);
  });
}

void MemoryDesktop::Close() {
  Then([this] {
    if (active_) static_cast<MemoryWindow*>(active_)->sink_.OnCloseRequest();
  });
}

// Actions run in the order they were queued, one for each DeliverInput, so posts and overdue
// paints get their turn between two of them.
void MemoryDesktop::Then(std::function<void()> action) {
  input_.push_back(std::move(action));
}

// Gives the number of items handled before nothing was left or the desktop had quit.
int MemoryDesktop::Run() {
  for (int count = 0; count < kEndlessRun; ++count) {
    const Item item = Step(0);
    if (item == Item::None || item == Item::Quit) return count;
  }
  throw std::logic_error("Windows keep each other busy for ever.");
}

// Stops at each due time instead of jumping to the end, because DeliverTimer counts the next turn
// from the current time. From 0, Advance(100) runs a 40 ms timer at 40 and at 80, and ends at 100.
void MemoryDesktop::Advance(int milliseconds) {
  const int64_t end = time_ + milliseconds;
  Run();
  for (int64_t due = GetNextTimer(); due >= 0 && due <= end; due = GetNextTimer()) {
    time_ = std::max<int64_t>(time_, due);
    Run();
  }
  time_ = std::max<int64_t>(time_, end);
}

bool MemoryDesktop::DeliverInput() {
  // Windows may have moved beneath a resting pointer, so it is looked up anew, and a window it has
  // left hears of that before the next action.
  under_ = FindAt(pointer_);
  if (DeliverLeave()) return true;
  if (input_.empty()) return false;
  // Taken off the queue before it runs, or a sink that calls Step from within would run it again.
  const std::function<void()> next = std::move(input_.front());
  input_.pop_front();
  next();
  return true;
}

// With the capture, places outside the window are sent too: a window at (100, 50) and the pointer
// at (90, 60) give (-10, 10).
void MemoryDesktop::SendMouse(Mouse::Kind kind, Held button, int delta) {
  under_ = FindAt(pointer_);
  WindowCarrier* window = capture_ ? capture_ : under_;
  if (!window) return;
  const Box box = window->GetBox();
  const Point at = {pointer_.x - box.x, pointer_.y - box.y};
  DeliverMouse(*window, {kind, button, at, held_, delta, pointer_}, time_);
}

void MemoryDesktop::SendKey(int virtualKey, bool down) {
  held_ = GetHeldAfter(held_, virtualKey, down);
  if (WindowCarrier* window = GetTyped(virtualKey)) {
    static_cast<MemoryWindow*>(window)->sink_.OnKey(down, virtualKey, held_);
  }
}

// A window without a parent gets every key. An embedded one gets them all while typing, Delete and
// Ctrl+A while selecting, and Escape and Backspace while it has the capture. For other keys the
// result is null, and nobody here is told.
WindowCarrier* MemoryDesktop::GetTyped(int virtualKey) const {
  const auto* window = static_cast<const MemoryWindow*>(active_);
  if (!window) return nullptr;
  const bool isForSelection = virtualKey == KeyDelete || (virtualKey == 'A' && held_ & Ctrl);
  const bool isForDrag = virtualKey == KeyEscape || virtualKey == KeyBackspace;
  const bool takesKey = !window->parent_ || window->isTyping_ ||
                        (window->isSelecting_ && isForSelection) ||
                        (window == capture_ && isForDrag);
  return takesKey ? active_ : nullptr;
}

// The flag outlasts the call of Signal, so one that came before the wait ends it at once, and is
// used up here. A wait without limit throws after kPatience, so a run that is stuck fails instead
// of hanging.
bool MemoryDesktop::Wait(int milliseconds) {
  std::unique_lock lock(signalLock_);
  const auto limit = milliseconds < 0 ? kPatience : std::chrono::milliseconds(milliseconds);
  const bool isSignalled = signal_.wait_for(lock, limit, [this] { return isSignalled_; });
  isSignalled_ = false;
  if (!isSignalled && milliseconds < 0) {
    throw std::logic_error("Nothing is left that could end this wait.");
  }
  return isSignalled;
}

void MemoryDesktop::Signal() {
  {
    // Set under the lock, or a waiter between its test and its sleep could miss the change.
    const std::lock_guard lock(signalLock_);
    isSignalled_ = true;
  }
  signal_.notify_one();
}

// ---- The screen

void MemoryDesktop::Raise(MemoryWindow& window) {
  // The end of stack_ is the top. Owned windows follow their owner: if A owns B, raising A in A,
  // B, C gives first B, C, A and then C, A, B. They are gathered beforehand because each turn
  // reorders stack_.
  std::erase(stack_, &window);
  // Embedded windows lie in their hosts, and those below all others.
  stack_.insert(window.parent_ ? stack_.begin() : stack_.end(), &window);
  std::vector<MemoryWindow*> owned;
  std::copy_if(stack_.begin(), stack_.end(), std::back_inserter(owned), [&](const auto* other) {
    return other != &window && other->GetOwner() == window.native_;
  });
  for (MemoryWindow* each : owned) Raise(*each);
}

MemoryWindow* MemoryDesktop::FindAt(Point point) const {
  const auto found = std::find_if(stack_.rbegin(), stack_.rend(),
                                  [point](const auto* window) { return window->Covers(point); });
  return found == stack_.rend() ? nullptr : *found;
}

// Frames come last, as they invert what the windows have drawn. The image points into screen_, so
// the next call overwrites it.
Image MemoryDesktop::GetScreen() {
  screen_.assign(static_cast<size_t>(size_.w) * size_.h, 0);
  for (const MemoryWindow* window : stack_) window->DrawOn(screen_, size_);
  for (const auto& [frame, thickness] : frames_) {
    const Box inner = {frame.x + thickness, frame.y + thickness, frame.w - 2 * thickness,
                       frame.h - 2 * thickness};
    const Box part = Intersect(frame, {0, 0, size_.w, size_.h});
    for (int y = part.y; y < part.y + part.h; ++y) {
      for (int x = part.x; x < part.x + part.w; ++x) {
        if (!inner.Contains({x, y})) screen_[static_cast<size_t>(y) * size_.w + x] ^= 0xFFFFFF;
      }
    }
  }
  return {screen_.data(), size_};
}

// The same frame a second time takes it away, just as inverting twice would.
void MemoryDesktop::InvertFrame(const Box& box, int thickness) {
  const std::pair frame(box, thickness);
  const auto found = std::find(frames_.begin(), frames_.end(), frame);
  if (found == frames_.end()) {
    frames_.push_back(frame);
  } else {
    frames_.erase(found);
  }
}

const Cursor* MemoryDesktop::GetCursor() const {
  const auto* window = capture_ ? static_cast<const MemoryWindow*>(capture_) : FindAt(pointer_);
  return window ? window->cursor_ : nullptr;
}

// Without a place the first monitor will do; a place on none of them gets the whole screen.
Box MemoryDesktop::GetWorkArea(std::optional<Point> near) {
  for (const Box& monitor : monitors) {
    if (!near || monitor.Contains(*near)) return monitor;
  }
  return {0, 0, size_.w, size_.h};
}

bool MemoryDesktop::MovePointer(Point to) {
  MoveTo(to);
  // Set at once too, so that FindAt sees the new place before the queued move has run.
  pointer_ = to;
  return true;
}

std::unique_ptr<Cursor> MemoryDesktop::MakeCursor(const Image&, Point) {
  return std::make_unique<MemoryCursor>();
}

// ---- The clipboard

void MemoryDesktop::Copy(std::string_view format, Bytes data) {
  copiedFormat_ = format;
  copied_ = std::move(data);
  copiedText_.reset();
}

void MemoryDesktop::CopyText(std::u16string_view text) {
  copiedText_ = text;
  copied_.reset();
}

std::optional<Bytes> MemoryDesktop::Paste(std::string_view format) {
  // copiedFormat_ stays when text is copied, but CopyText has emptied copied_, so the old format
  // gives nothing either.
  return format == copiedFormat_ ? copied_ : std::nullopt;
}

std::optional<std::u16string> MemoryDesktop::PasteText() {
  return copiedText_;
}

// ---- Hosts

NativeWindow MemoryDesktop::AddHostWindow(const Box& box, NativeWindow parent,
                                          std::u16string title) {
  hosts_.push_back({++lastNative_, parent, box, std::move(title)});
  return lastNative_;
}

// Hosts inside this one go first, then the windows embedded in it. Both loops run over copies: the
// recursion changes hosts_, and sinks told by Destroy may end windows, so each is looked for in
// stack_ before it is touched.
void MemoryDesktop::DestroyHostWindow(NativeWindow window) {
  std::erase_if(hosts_, [window](const HostWindow& host) { return host.native == window; });
  const std::vector<HostWindow> hosts = hosts_;
  for (const HostWindow& host : hosts) {
    if (host.parent == window) DestroyHostWindow(host.native);
  }
  const std::vector<MemoryWindow*> all = stack_;
  for (MemoryWindow* each : all) {
    if (std::find(stack_.begin(), stack_.end(), each) != stack_.end() && each->parent_ == window) {
      each->Destroy();
    }
  }
}

MemoryDesktop::HostWindow* MemoryDesktop::FindHost(NativeWindow window) {
  const auto found = std::find_if(hosts_.begin(), hosts_.end(), [window](const HostWindow& host) {
    return host.native == window;
  });
  return found == hosts_.end() ? nullptr : &*found;
}

NativeWindow MemoryDesktop::GetParent(NativeWindow window) {
  if (const HostWindow* host = FindHost(window)) return host->parent;
  const auto* own = static_cast<const MemoryWindow*>(FindNative(window));
  return own ? own->parent_ : 0;
}

// Adds up the corners on the way to the top: a host at (10, 20) in one at (100, 50) lies at (110,
// 70). An unknown window gives an empty box, which ends the sum.
Box MemoryDesktop::GetBox(NativeWindow window) {
  if (const HostWindow* host = FindHost(window)) {
    const Box outer = GetBox(host->parent);
    return {outer.x + host->box.x, outer.y + host->box.y, host->box.w, host->box.h};
  }
  const WindowCarrier* own = window ? FindNative(window) : nullptr;
  return own ? own->GetBox() : Box{};
}

void MemoryDesktop::Resize(NativeWindow window, Size size) {
  if (HostWindow* host = FindHost(window)) {
    host->box.w = size.w;
    host->box.h = size.h;
  } else if (auto* own = static_cast<MemoryWindow*>(FindNative(window))) {
    // Takes box_ and not GetBox(), which would add the host's corner a second time.
    own->Place({own->box_.x, own->box_.y, size.w, size.h});
    own->sink_.OnResize(size);
  }
}

// Windows count as lying above all hosts. Of the hosts only those without a parent are asked, and
// where two overlap the one added first wins.
std::u16string MemoryDesktop::GetTitleAt(Point point) {
  if (const MemoryWindow* window = FindAt(point)) return window->title_;
  for (const HostWindow& host : hosts_) {
    if (!host.parent && GetBox(host.native).Contains(point)) return host.title;
  }
  return {};
}

}  // namespace plat
