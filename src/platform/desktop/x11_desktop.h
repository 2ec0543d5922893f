#pragma once

#include "platform/desktop/carrier.h"
#include "platform/desktop/x11_clipboard.h"
#include "platform/desktop/x11_connection.h"
#include "platform/desktop/x11_keyboard.h"

namespace plat {

class X11Window;

class X11Cursor final : public Cursor {
 public:
  X11Cursor(X11Connection& connection, const Image& image, Point hotSpot);
  ~X11Cursor() override;
  uint32_t GetNative() const { return cursor_; }

 private:
  X11Connection& x_;
  uint32_t cursor_;
};

class X11Desktop final : public DesktopCarrier {
 public:
  explicit X11Desktop(std::unique_ptr<X11Connection> connection);
  ~X11Desktop() override;

  std::unique_ptr<Window> Open(Sink& sink, std::u16string_view title, const Box& box,
                               bool taskButton) override;
  bool IsLost() const override { return x_.IsLost(); }
  int64_t GetTime() const override { return X11Connection::GetTime(); }
  Box GetWorkArea(std::optional<Point> near) override;
  Point GetPointer() override;
  bool MovePointer(Point to) override;
  uint8_t GetHeld() override;
  std::unique_ptr<Cursor> MakeCursor(const Image& image, Point hotSpot) override;
  void InvertFrame(const Box& box, int thickness) override;
  void ShowText(std::u16string_view text) override;
  void Copy(std::string_view format, Bytes data) override;
  void CopyText(std::u16string_view text) override;
  std::optional<Bytes> Paste(std::string_view format) override { return clipboard_.Paste(format); }
  std::optional<std::u16string> PasteText() override { return clipboard_.PasteText(); }
  NativeWindow GetParent(NativeWindow window) override;
  std::string GetClass(NativeWindow window) override;
  Box GetBox(NativeWindow window) override;
  void Resize(NativeWindow window, Size size) override;
  std::u16string GetTitleAt(Point point) override;

  // ---- For the windows

  X11Connection& GetConnection() { return x_; }
  X11Clipboard& GetClipboard() { return clipboard_; }
  const X11Keyboard& GetKeyboard() const { return keyboard_; }
  /// When the user did something last; window managers let no window come forward for less.
  xcb_timestamp_t GetUserTime() const { return userTime_; }
  /// The window around this one that a window manager knows.
  xcb_window_t GetOutermost(xcb_window_t window);
  /// The outermost window of the host behind all owners of this one; 0 when there is no host.
  xcb_window_t FindHost(xcb_window_t window);
  /// Whether that window is mapped. `HandleHost` hears from now on when it changes.
  bool WatchHost(xcb_window_t host);
  xcb_window_t GetFocus();
  bool IsOwnFocus();
  void Focus(xcb_window_t window);

 private:
  bool DeliverInput() override;
  bool Wait(int milliseconds) override;
  void Signal() override { x_.Signal(); }
  void ScheduleTimers() override { x_.SetTimer(GetNextTimer()); }
  void UpdateGrab() override;
  void OnHide() override;
  void OnQuit() override { x_.Silence(); }

  X11Window* FindWindow(xcb_window_t window) const;
  bool Handle(const xcb_generic_event_t& event);
  /// The window of ours where something has happened to the mouse, or null.
  X11Window* FindUnder(const xcb_button_press_event_t& event) const;
  bool HandleButton(const xcb_button_press_event_t& event, bool isPress);
  bool HandleMotion(const xcb_button_press_event_t& event);
  bool HandleKey(const xcb_key_press_event_t& event, bool isPress);
  /// Who has the mouse, also beside the window during a drag.
  WindowCarrier* GetPointed() const { return capture_ ? capture_ : under_; }
  /// Whoever asks for help means what lies under the mouse, wherever in the host's window the focus
  /// is. So that window's F1 is ours while the pointer is over an editor in it, and during a drag
  /// there so are Escape and Backspace, which take the drag back.
  void UpdateHostKeys();
  bool IsViewable(xcb_window_t window);
  bool HandleFocus();
  /// Menus close when their host is hidden. Dialogs come and go with it.
  bool HandleHost(xcb_window_t host, bool isMapped);
  /// The mouse then stands still until each press has been judged.
  bool IsGrabbedByPopup() const { return grabbed_ == x_.GetRoot(); }
  void SendMouse(WindowCarrier& window, const xcb_button_press_event_t& event, Mouse mouse);

  const std::unique_ptr<X11Connection> connection_;
  X11Connection& x_;
  X11Keyboard keyboard_;
  X11Clipboard clipboard_;
  xcb_timestamp_t userTime_ = XCB_CURRENT_TIME;

  xcb_window_t grabbed_ = 0;  // where the mouse has been grabbed
  bool isGrabRefused_ = false;
  xcb_window_t keyHost_ = 0;  // whose F1 has been grabbed
  bool isDragKeyGrabbed_ = false;
};

}  // namespace plat
