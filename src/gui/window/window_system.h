#pragma once

#include <cstdint>
#include <memory>

#include "gui/draw/color.h"
#include "gui/draw/geometry.h"

class YAlphaMask;
class YBitmap;
class YControl;
class YCursor;
class YDrawer;
class YNativeWindow;

namespace plat {
class Desktop;
class Window;
}  // namespace plat

/// The desktop as controls see it: everything native that a window needs, from its place on the
/// screen to the loops that deliver its messages. Upper rooms seldom come here; `YControl` has an
/// operation for most of it.
///
/// A `window` is the root of its tree. Only the thread of the user interface calls, except where
/// marked (any).
class YWindowSystem {
 public:
  explicit YWindowSystem(std::unique_ptr<plat::Desktop> desktop);
  ~YWindowSystem();
  YWindowSystem(const YWindowSystem&) = delete;
  YWindowSystem& operator=(const YWindowSystem&) = delete;

  // ---- The life of a native window

  void CreateNativeWindow(YControl& window, bool taskButton);
  void DestroyNativeWindow(YControl& window);
  /// Keeps it above its owner.
  void SetOwnerWindow(YControl& window, YControl* owner);
  /// Menus: the desktop doesn't manage them, and a click elsewhere takes the focus from them.
  void SetPopup(YControl& window, bool popup);
  /// Puts it into a host's window, or takes it out with 0.
  void SetNativeParent(YControl& window, uint64_t parent);
  uint64_t GetNativeHandle(const YControl& window) const;

  /// Positions are those on the screen.
  void SetPosition(YControl& window, YPoint position);
  void SetSize(YControl& window, YPoint size);
  void SetRectangle(YControl& window, const YRect& rect);
  YRect GetRectangle(const YControl& window) const;
  /// Leaves of the window what the mask covers.
  void SetRegion(YControl& window, const YAlphaMask& mask);
  void SetTitle(YControl& window);

  void Maximize(YControl& window);
  void Restore(YControl& window);
  void Minimize(YControl& window);
  bool IsMaximized(const YControl& window) const;
  bool IsMinimized(const YControl& window) const;

  void Show(YControl& window);  // (any)
  /// For a moment clicks are dropped, so that the one that closed a menu doesn't hit what lies
  /// below.
  void Hide(YControl& window);
  bool IsVisible(const YControl& window) const;
  void Activate(YControl& window);
  YControl* GetForegroundWindow() const;

  // ---- Pictures

  /// Has that part of the window painted when nothing else is left to do.
  void InvalidateNative(YControl& window, const YRect& rect);
  void UpdateNow(YControl& window);
  /// Draws into the picture from which the window on the screen is painted.
  YDrawer& GetWindowDrawer(YControl& window);
  /// Paints what is out of date and copies the window's picture.
  void CopyWindowImage(YControl& window, YBitmap& copy);
  /// Draws a frame over everything on the screen; the same one again takes it away.
  void DrawTrackingFrame(const YRect& rect);

  // ---- Mouse and keyboard

  void SetCapture(YControl& window, bool take);
  void SetCursor(YControl& window, YCursor& cursor);
  YPoint GetScreenCursorPosition() const;
  YPoint GetCursorPosition(const YControl& window) const;
  bool SetCursorPosition(YControl& window, YPoint point);
  void TrackMouseLeave(YControl& window);
  /// Whether somebody is typing in the window. Else the host keeps its keys, the space bar above
  /// all.
  void SetTyping(YControl& window, bool typing);
  /// Whether the control with the focus lets the user select and delete things. The host then
  /// leaves it Ctrl+A and Delete while the mouse is over the window.
  void SetSelecting(YControl& window, bool selecting);
  /// Bits of `YModifier`: what is held now.
  uint8_t GetKeyboardState() const;
  void SetInputEnabled(bool mouse, bool keyboard);

  /// Restarts the control's timer, or stops it below 1.
  void SetTimer(YControl& control, int32_t milliseconds);

  /// The part of a monitor that windows may cover: of the one next to a point, or of the main one.
  YRect GetWorkArea(const YPoint* near = nullptr) const;

  // ---- Messages

  /// Delivers what waits and returns how much it was. Long work calls it to keep windows alive.
  int32_t ProcessPendingMessages();
  /// Delivers messages until the window has a result. A host around us goes on meanwhile.
  void RunModalLoop(YControl& window);
  /// The first result stays.
  void EndModal(YControl& window, int32_t result);
  void RunMessageLoop();
  void QuitMessageLoop();

  /// Whether the display has gone. Its windows can only end.
  bool IsLost() const;

  plat::Desktop& GetDesktop() const { return *desktop_; }

 private:
  friend class YControlInvalidator;
  friend class YNativeWindow;

  /// Raised while a native operation or a loop runs. What the desktop tells meanwhile is handled,
  /// but posted events wait until the controls are left.
  class Nesting {
   public:
    explicit Nesting(YWindowSystem& system);
    ~Nesting() { --depth_; }
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

   private:
    int32_t& depth_;
  };
  void FinishMessage();
  void TellLimits(const YControl& window);

  YControl* FindWindow(const plat::Window& native) const;
  bool IsMixerUnderPointer() const;
  bool IsMouseBlocked() const;
  /// Reads the window's invalidators regularly as long as there are any and it can be seen.
  void UpdateInvalidators(YControl& window);

  std::unique_ptr<plat::Desktop> desktop_;
  int32_t nesting_ = 0;
  uintptr_t lastTimer_ = 0;
  int64_t mouseBlockedUntil_ = 0;
  bool mouseEnabled_ = true;
  bool keyboardEnabled_ = true;
};
