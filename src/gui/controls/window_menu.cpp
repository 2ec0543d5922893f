/*
 * Creates a small window without an owner, gives it the behaviour of a popup, and on opening sizes
 * it, places it at the pointer and shows it modeless. `YMakePopup` reaches into `Window()`, so the
 * window must be initialised first.
 */
#include "gui/controls/window_menu.h"

#include "gui/window/window_state.h"
#include "gui/window/windows.h"

YWindowMenu::YWindowMenu(const YString& name) : YControl(nullptr, name) {
  InitializeWindow(nullptr, {}, {1, 1});
  YMakePopup(*this);
}

void YWindowMenu::OpenAtPointer(YControl& owner) {
  InheritStyle(owner);
  // The size must be known before `YPopupAt`, which uses it to shift the window into the work area
  // around the pointer.
  ComputeMinimumSize();
  YPopupAt(*this, YWindows::GetInstance()->GetWindowSystem().GetScreenCursorPosition());
  ShowModeless(&owner);
}

void YMakePopup(YControl& window) {
  window.controlType = YControlType::Menu;
  window.captionType = YCaptionType::None;
  window.captionButtons = YControl::ButtonClose;
  window.moveToScreenCenter = window.autoSaveState = false;
  window.movable = window.resizableX = window.resizableY = false;
  window.Window().resizeEdgeWidth = 0;
  // The mouse works in it as soon as it gets there.
  window.movesWhileInactive = true;
  window.closeOnDeactivation = true;
}

void YPopupAt(YControl& window, YPoint point) {
  const YControlLock lock(window);
  YWindowSystem& system = YWindows::GetInstance()->GetWindowSystem();
  const YRect wished = YRect::At(point, window.GetEffectiveSize());
  system.SetPosition(window, wished.MovedInto(system.GetWorkArea(&point)).TopLeft());
}
