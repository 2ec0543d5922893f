#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>

#include "platform/desktop/carrier.h"

namespace plat {

class MemoryWindow;

/// A desktop without a display, for tests. The test is its user: what it does with mouse and keys
/// waits in line until a step delivers it, so it can be laid out before a modal loop begins. Time
/// stands still but for `Advance`. A step that would wait for ever throws after some seconds.
class MemoryDesktop final : public DesktopCarrier {
 public:
  explicit MemoryDesktop(Size screen);
  ~MemoryDesktop() override;

  // ---- The user

  void MoveTo(Point point);
  void Press(Held button = Left);
  void Release(Held button = Left);
  /// Moves there, presses and releases.
  void Click(Point point, Held button = Left);
  void Wheel(int delta);
  void PressKey(int virtualKey);
  void ReleaseKey(int virtualKey);
  /// Presses and releases the key of each character.
  void Type(std::u16string_view text);
  void Drop(Point point, std::vector<std::string> paths);
  /// Asks the active window to close.
  void Close();
  /// Runs when all that came before has been delivered: so a test acts inside a modal loop.
  void Then(std::function<void()> action);

  /// Delivers all that waits and answers how much it was.
  int Run();
  /// Lets time pass, and delivers what falls due on the way.
  void Advance(int milliseconds);

  // ---- What there is to see

  /// Without any the whole screen is one.
  std::vector<Box> monitors;
  /// All windows as they have been presented, one above the other, on black.
  Image GetScreen();
  /// Of the window under the pointer; null when it has set none.
  const Cursor* GetCursor() const;
  /// What `ShowText` has shown so far.
  std::vector<std::u16string> texts;

  // ---- Hosts

  /// A window of a host. Windows that are embedded in it move and end with it.
  NativeWindow AddHostWindow(const Box& box, NativeWindow parent = 0, std::u16string title = {});
  void DestroyHostWindow(NativeWindow window);

  std::unique_ptr<Window> Open(Sink& sink, std::u16string_view title, const Box& box,
                               bool taskButton) override;
  int64_t GetTime() const override { return time_; }
  Box GetWorkArea(std::optional<Point> near) override;
  Point GetPointer() override { return pointer_; }
  bool MovePointer(Point to) override;
  uint8_t GetHeld() override { return held_; }
  std::unique_ptr<Cursor> MakeCursor(const Image& image, Point hotSpot) override;
  void InvertFrame(const Box& box, int thickness) override;
  void ShowText(std::u16string_view text) override { texts.emplace_back(text); }
  void Copy(std::string_view format, Bytes data) override;
  void CopyText(std::u16string_view text) override;
  std::optional<Bytes> Paste(std::string_view format) override;
  std::optional<std::u16string> PasteText() override;
  NativeWindow GetParent(NativeWindow window) override;
  std::string GetClass(NativeWindow) override { return {}; }
  Box GetBox(NativeWindow window) override;
  void Resize(NativeWindow window, Size size) override;
  std::u16string GetTitleAt(Point point) override;

 private:
  friend class MemoryWindow;
  struct HostWindow {
    NativeWindow native;
    NativeWindow parent;
    Box box;
    std::u16string title;
  };

  bool DeliverInput() override;
  bool Wait(int milliseconds) override;
  void Signal() override;

  void Raise(MemoryWindow& window);
  HostWindow* FindHost(NativeWindow window);
  MemoryWindow* FindAt(Point point) const;
  void SendMouse(Mouse::Kind kind, Held button, int delta = 0);
  void SendKey(int virtualKey, bool down);
  /// The window that gets a key, or those that have no number.
  WindowCarrier* GetTyped(int virtualKey = 0) const;

  const Size size_;
  std::vector<uint32_t> screen_;
  std::vector<MemoryWindow*> stack_;  // the uppermost last
  std::vector<HostWindow> hosts_;
  std::vector<std::pair<Box, int>> frames_;
  NativeWindow lastNative_ = 0;
  std::deque<std::function<void()>> input_;
  Point pointer_;
  uint8_t held_ = 0;
  std::atomic<int64_t> time_ = 1000;

  std::string copiedFormat_;
  std::optional<Bytes> copied_;
  std::optional<std::u16string> copiedText_;

  std::mutex signalLock_;
  std::condition_variable signal_;
  bool isSignalled_ = false;
};

}  // namespace plat
