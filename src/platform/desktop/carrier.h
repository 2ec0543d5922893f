#pragma once

#include <deque>
#include <mutex>

#include "platform/desktop.h"

namespace plat {

constexpr Box Intersect(const Box& a, const Box& b) {
  const int left = a.x > b.x ? a.x : b.x, top = a.y > b.y ? a.y : b.y;
  const int right = a.x + a.w < b.x + b.w ? a.x + a.w : b.x + b.w;
  const int bottom = a.y + a.h < b.y + b.h ? a.y + a.h : b.y + b.h;
  return {left, top, right - left, bottom - top};
}
/// The smallest box around both; an empty one adds nothing.
Box Unite(const Box& a, const Box& b);

class DesktopCarrier;

/// What windows of every carrier have in common: who is active, who has the mouse, what has to be
/// painted, timers and messages. A carrier adds the window that can be seen.
class WindowCarrier : public Window {
 public:
  ~WindowCarrier() override;

  void SetOwner(NativeWindow owner) override;
  void SetPopup(bool popup) override { isPopup_ = popup; }
  void Show(bool show) final;
  bool IsShown() const final { return isShown_; }
  void Place(const Box& box) final;
  void Activate() final;
  void SetTyping(bool typing) final;
  void SetSelecting(bool selecting) final;
  void Capture(bool take) final;
  void TellPointerLeave() final { wantsLeave_ = true; }
  void Invalidate(const Box& part) final;
  void InvalidateAll() final { Invalidate({0, 0, box_.w, box_.h}); }
  void PaintNow() final;
  void SetTimer(uintptr_t id, int milliseconds) final;
  void Post(unsigned number, uintptr_t value) final;

 protected:
  WindowCarrier(DesktopCarrier& desktop, Sink& sink, const Box& box);

  virtual void ShowNative(bool show) = 0;
  virtual void PlaceNative() = 0;
  /// The window has become the active one, or somebody wants it to be once more.
  virtual void ActivateNative() = 0;
  virtual void UpdateTyping() {}
  virtual void UpdateSelecting() {}

  /// Gives the mouse and the focus up; the owner becomes active. A window that dies isn't told.
  void Withdraw(bool dies);

  NativeWindow GetOwner() const;

  Sink& sink_;
  Box box_;  // an embedded window counts from its host's corner
  bool isPopup_ = false;
  bool isShown_ = false;
  bool isTyping_ = false;
  bool isSelecting_ = false;

 private:
  friend class DesktopCarrier;

  DesktopCarrier& desktop_;
  const uint64_t number_;  // never used again, unlike an address
  NativeWindow owner_ = 0;
  uint64_t ownerNumber_ = 0;  // when it is one of ours, whose native window may change
  Box dirty_;
  int64_t dirtySince_ = 0;
  bool wantsLeave_ = false;
};

/// The loop and the rules that hold on every carrier.
class DesktopCarrier : public Desktop {
 public:
  Item Step(int milliseconds) final;
  void Wake() final { Post(0, 0, 0); }
  void Quit() final;
  bool IsLost() const override { return false; }
  Window* GetActive() final { return active_; }

 protected:
  friend class WindowCarrier;

  /// Handles what has come in until something of it has reached a window.
  virtual bool DeliverInput() = 0;
  /// Waits until there may be something to do, without limit for -1; false when time is up.
  virtual bool Wait(int milliseconds) = 0;
  /// Any thread: there is something to do that the system doesn't know of.
  virtual void Signal() = 0;
  virtual void ScheduleTimers() {}
  /// Capture and popups need the mouse, or no longer do.
  virtual void UpdateGrab() {}
  virtual void OnHide() {}
  /// There will never be anything to do again.
  virtual void OnQuit() {}

  /// Makes a window active, or none of ours.
  void SetActive(WindowCarrier* winner);
  void SetCapture(WindowCarrier* winner);
  /// A press outside of all popups: every one of them loses the focus, the uppermost first.
  void LeavePopups(WindowCarrier* pressed);
  /// Adds the double clicks.
  void DeliverMouse(WindowCarrier& window, Mouse mouse, int64_t time);
  /// Tells a window that the pointer isn't there any more, when one is waiting to hear that.
  bool DeliverLeave();

  uint64_t GetNumber(const WindowCarrier& window) const { return window.number_; }
  /// Null when it is gone.
  WindowCarrier* Find(uint64_t number) const;
  WindowCarrier* FindNative(NativeWindow native) const;
  int64_t GetNextTimer() const;  // when it is due; -1 when there is none

  std::vector<WindowCarrier*> windows_;  // in the order of their creation
  WindowCarrier* active_ = nullptr;
  WindowCarrier* capture_ = nullptr;
  WindowCarrier* under_ = nullptr;  // the pointer

 private:
  struct Message {
    uint64_t window;
    unsigned number;
    uintptr_t value;
  };
  struct Timer {
    uint64_t window;
    uintptr_t id;
    int interval;
    int64_t due;
  };
  struct Click {
    uint64_t window = 0;
    Held button = Left;
    Point at;
    int64_t time = 0;
  };

  void Post(uint64_t window, unsigned number, uintptr_t value);
  bool DeliverPost();
  bool DeliverPaint(int64_t latest);
  bool DeliverTimer();

  std::mutex postLock_;
  std::deque<Message> posts_;
  std::vector<Timer> timers_;
  Click lastClick_;
  Item last_ = Item::None;
  uint64_t lastNumber_ = 0;
  bool hasQuit_ = false;
};

}  // namespace plat
