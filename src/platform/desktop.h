#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The desktop as our windows need it: native windows without any frame of the system's, their
// input, one loop, timers, the clipboard, and a look at the host's windows. `Desktop::OpenX11`
// talks to a display; `MemoryDesktop` (platform/desktop/memory_desktop.h) holds everything in
// memory, for tests.
//
// All of it belongs to the user-interface thread, but for what is marked "any thread". Coordinates
// are pixels of the screen unless they are said to be a window's own.
namespace plat {

struct Point {
  int x = 0, y = 0;
  friend constexpr bool operator==(Point, Point) = default;
};

struct Size {
  int w = 0, h = 0;
  friend constexpr bool operator==(Size, Size) = default;
};

struct Box {
  int x = 0, y = 0, w = 0, h = 0;
  constexpr bool IsEmpty() const { return w <= 0 || h <= 0; }
  constexpr bool Contains(Point point) const {
    return x <= point.x && point.x < x + w && y <= point.y && point.y < y + h;
  }
  friend constexpr bool operator==(const Box&, const Box&) = default;
};

/// Pixels from the top row down, without gaps; each holds blue, green, red and alpha bytes.
struct Image {
  const uint32_t* pixels = nullptr;
  Size size;
};

/// A window of ours or of a host, as the system and the host interfaces name it; 0 is none.
using NativeWindow = uint64_t;
using Bytes = std::vector<std::byte>;

/// Mouse buttons and modifier keys, each a bit of what is held down.
enum Held : uint8_t { Left = 1, Middle = 2, Right = 4, Ctrl = 16, Alt = 32, Shift = 64 };

struct Mouse {
  /// `Double` stands in for the second `Down` of a double click.
  enum Kind : uint8_t { Down, Up, Double, Move, Wheel } kind;
  Held button;   // the one that `Down`, `Up` and `Double` are about
  Point at;      // in the window's own coordinates; outside it while the window has the capture
  uint8_t held;  // after the event
  int delta;     // of the wheel: 120 for each notch away from the user
  Point onScreen = {};  // where the pointer was then, though the window may have moved since
};

/// The virtual keys that have no character to name them, by the numbers that hosts use as well.
/// Letters and digits go by their capital character.
enum Key : int {
  KeyBackspace = 0x08,
  KeyTab = 0x09,
  KeyEnter = 0x0D,
  KeyShift = 0x10,
  KeyCtrl = 0x11,
  KeyAlt = 0x12,
  KeyEscape = 0x1B,
  KeySpace = 0x20,
  KeyPageUp = 0x21,
  KeyPageDown = 0x22,
  KeyEnd = 0x23,
  KeyHome = 0x24,
  KeyLeft = 0x25,
  KeyUp = 0x26,
  KeyRight = 0x27,
  KeyDown = 0x28,
  KeyInsert = 0x2D,
  KeyDelete = 0x2E,
  KeyMenu = 0x5D,
  KeyPad0 = 0x60,  // to 0x69 for 9
  KeyF1 = 0x70,    // to 0x87 for F24
};

class Window;

/// What a window tells its owner. Any of these calls may destroy the window, open others or run a
/// loop of its own.
class Sink {
 public:
  /// Everything that has become invalid, as one part of the window; answer with `Window::Present`.
  virtual void OnPaint(Box part) = 0;
  /// The host or the desktop has changed the size. Sizes that `Window::Place` gave don't come back.
  virtual void OnResize(Size size) = 0;
  virtual void OnMaximizeRequest() = 0;
  virtual void OnCloseRequest() = 0;
  /// The window has become active, or `other` has instead of it (null when that isn't ours).
  virtual void OnFocus(bool got, Window* other) = 0;
  virtual void OnCaptureLost() = 0;
  /// Comes once for each `Window::TellPointerLeave`.
  virtual void OnPointerLeave() = 0;
  virtual bool OnMouse(const Mouse& mouse) = 0;
  /// A key that is held down repeats `down` alone. `held` is what was held after the event: the
  /// user may have let go of it since.
  virtual bool OnKey(bool down, int virtualKey, uint8_t held) = 0;
  /// What a key has typed, after its `OnKey`. Characters beyond 16 bits come as two.
  virtual bool OnCharacter(char16_t character, uint8_t held) = 0;
  virtual void OnTimer(uintptr_t id) = 0;
  virtual void OnMessage(unsigned number, uintptr_t value) = 0;
  virtual bool OnDrop(const std::vector<std::string>& paths) = 0;

 protected:
  ~Sink() = default;
};

/// The shape of the pointer. Windows may outlive the one that they show.
class Cursor {
 public:
  virtual ~Cursor() = default;
};

/// One native window: it has no frame, stays above the windows that it belongs to, and is hidden
/// until it is shown. Its messages and timers end with it.
class Window {
 public:
  virtual ~Window() = default;

  /// 0 once a host has destroyed its window and ours with it. `Embed` makes a new one.
  virtual NativeWindow GetNative() const = 0;
  /// Readable when the desktop has something to deliver, for the loops of hosts. They call `Step`
  /// until it answers `None`. Each window has a number of its own: many hosts keep but one handler
  /// for each.
  virtual int GetDescriptor() = 0;
  /// Moves the window into a host's, at its upper left corner; 0 makes it stand free again.
  virtual void Embed(NativeWindow parent) = 0;
  /// Keeps the window above the outermost one around `owner`; 0 is none.
  virtual void SetOwner(NativeWindow owner) = 0;
  /// Menus and the like: the desktop neither manages nor lists them, and while one is shown the
  /// mouse is its own. A press outside of all of them tells them that they have lost the focus. Has
  /// to be set while the window is hidden.
  virtual void SetPopup(bool popup) = 0;
  virtual void SetTitle(std::u16string_view title) = 0;

  /// An embedded window counts its position from the host's corner. `GetBox` is right at once.
  virtual void Place(const Box& box) = 0;
  /// Always on the screen.
  virtual Box GetBox() const = 0;
  /// How far the desktop may resize the window.
  virtual void SetLimits(Size smallest, Size largest) = 0;
  /// The parts of the window that are there; nothing of it can be seen or clicked elsewhere.
  virtual void SetShape(std::span<const Box> parts) = 0;

  virtual void Show(bool show) = 0;
  virtual bool IsShown() const = 0;
  virtual void Minimize(bool minimize) = 0;
  virtual bool IsMinimized() const = 0;

  /// Raises the window and makes it the active one, which gets the keys. Whoever loses the focus or
  /// the capture by it learns that before the call returns.
  virtual void Activate() = 0;
  /// Whether somebody is typing here. Only then does an embedded window take the keyboard away from
  /// its host, whose transport listens to it.
  virtual void SetTyping(bool typing) = 0;
  /// Whether something can be selected and deleted here. While the mouse is over an embedded
  /// window, Ctrl+A and Delete are then meant for that, not for what the host has selected.
  virtual void SetSelecting(bool selecting) = 0;
  /// Takes the mouse, also where it leaves the window, or frees it from whichever window has it.
  /// Escape and Backspace come along, which an embedded window would otherwise leave to its host.
  virtual void Capture(bool take) = 0;
  virtual void TellPointerLeave() = 0;
  virtual void SetCursor(const Cursor& cursor) = 0;
  virtual void AcceptDrops(bool accept) = 0;

  /// Asks for a repaint of a part in the window's own coordinates, or of everything.
  virtual void Invalidate(const Box& part) = 0;
  virtual void InvalidateAll() = 0;
  /// Repaints what is invalid at once.
  virtual void PaintNow() = 0;
  /// Copies a part of the window's image to the screen.
  virtual void Present(const Image& image, const Box& part) = 0;

  /// Starts a timer, or starts it anew; an interval below 1 stops it. It never piles up calls.
  virtual void SetTimer(uintptr_t id, int milliseconds) = 0;
  /// Any thread, as long as the window lives. Messages arrive in order.
  virtual void Post(unsigned number, uintptr_t value) = 0;
};

/// The connection to a desktop, its loop, and all that isn't about one window.
class Desktop {
 public:
  /// Null when no display answers.
  static std::unique_ptr<Desktop> OpenX11();
  virtual ~Desktop() = default;

  virtual std::unique_ptr<Window> Open(Sink& sink, std::u16string_view title, const Box& box,
                                       bool taskButton) = 0;

  // ---- The loop. `Step` may be called from inside a call of a `Sink`.

  /// What a step has delivered.
  enum class Item { None, Post, Input, Paint, Timer, Quit };
  /// Delivers one item, and waits for it: without limit for -1. Messages go first, then input,
  /// painting when nothing else is left, and timers.
  virtual Item Step(int milliseconds) = 0;
  /// Any thread: ends the wait of a step, which answers `Post`.
  virtual void Wake() = 0;
  /// From now on every step answers `Quit`, so that all nested loops end.
  virtual void Quit() = 0;
  /// Whether the display has gone. It won't come back: every step answers `Quit` from then on.
  virtual bool IsLost() const = 0;
  /// Milliseconds of the clock that times this desktop.
  virtual int64_t GetTime() const = 0;

  // ---- Screen, mouse and keyboard

  /// The part of a monitor that panels leave free: of the one nearest to a point, or the first.
  virtual Box GetWorkArea(std::optional<Point> near) = 0;
  virtual Point GetPointer() = 0;
  /// False when the pointer didn't get there.
  virtual bool MovePointer(Point to) = 0;
  /// The buttons and modifiers that are down right now.
  virtual uint8_t GetHeld() = 0;
  /// The window of ours that has the focus, or null.
  virtual Window* GetActive() = 0;
  virtual std::unique_ptr<Cursor> MakeCursor(const Image& image, Point hotSpot) = 0;
  /// Inverts a frame on the screen, inwards from the box; a second call removes it.
  virtual void InvertFrame(const Box& box, int thickness) = 0;
  /// Shows a text and waits until the user has read it, without any of our windows.
  virtual void ShowText(std::u16string_view text) = 0;

  // ---- The clipboard holds one thing at a time: bytes in a format of its own, or text.

  virtual void Copy(std::string_view format, Bytes data) = 0;
  virtual void CopyText(std::u16string_view text) = 0;
  virtual std::optional<Bytes> Paste(std::string_view format) = 0;
  virtual std::optional<std::u16string> PasteText() = 0;

  // ---- Windows of others

  /// 0 above the outermost window; the frame that a window manager puts around it doesn't count.
  virtual NativeWindow GetParent(NativeWindow window) = 0;
  virtual std::string GetClass(NativeWindow window) = 0;
  virtual Box GetBox(NativeWindow window) = 0;
  virtual void Resize(NativeWindow window, Size size) = 0;
  /// The title of the outermost window at a place of the screen.
  virtual std::u16string GetTitleAt(Point point) = 0;
};

}  // namespace plat
