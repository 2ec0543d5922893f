#pragma once

#include <memory>

#include "gui/draw/bitmap.h"
#include "gui/draw/bitmap_drawer.h"
#include "gui/window/system_event.h"
#include "platform/desktop.h"

class YControl;
class YWindowSystem;

/// Ties a window of controls to the one that the desktop knows. What the desktop tells turns into
/// events for the controls here, and their picture is painted here.
class YNativeWindow final : private plat::Sink {
 public:
  YNativeWindow(YWindowSystem& system, YControl& window, bool taskButton);

  plat::Window& Get() const { return *native_; }

  /// A window within another one counts its place from there.
  void Embed(plat::NativeWindow parent);
  void Place(YPoint position, YPoint size);
  void Resize(YPoint size);

  /// What the screen shows, and a way to draw into it.
  YBitmap& GetBackBuffer() { return backBuffer_; }
  YDrawer& GetDrawer();

  /// Where the window goes back to, as long as it fills the work area.
  YRect restoreRect;
  bool maximized = false;

  /// Sent to oneself from other threads, or to be done once the desktop is through.
  enum Message : unsigned { ShowMessage = 1, PointerMessage };
  /// The one timer that isn't a control's. It serves the invalidators.
  static constexpr uintptr_t kInvalidatorTimer = 0;

 private:
  void OnPaint(plat::Box part) override;
  void OnResize(plat::Size size) override;
  void OnMaximizeRequest() override;
  void OnCloseRequest() override;
  void OnFocus(bool got, plat::Window* other) override;
  void OnCaptureLost() override;
  void OnPointerLeave() override;
  bool OnMouse(const plat::Mouse& mouse) override;
  bool OnKey(bool down, int virtualKey, uint8_t held) override;
  bool OnCharacter(char16_t character, uint8_t held) override;
  void OnTimer(uintptr_t id) override;
  void OnMessage(unsigned number, uintptr_t value) override;
  bool OnDrop(const std::vector<std::string>& paths) override;

  /// The way of everything that the desktop tells. Afterwards the posted events run, which may
  /// destroy the window.
  template <class Body>
  bool Handle(const char* place, Body&& body);
  bool ProcessMouse(YSystemEvent event);
  bool ProcessKey(const char* place, YSystemEvent event);
  bool PrepareBackBuffer();

  YWindowSystem& system_;
  YControl& window_;
  bool embedded_ = false;
  YPoint position_;  // in the window around it
  YBitmap backBuffer_;
  YDrawerToYBitmap drawer_{backBuffer_, true};
  std::unique_ptr<plat::Window> native_;
};
