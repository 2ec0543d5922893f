#include "gui/controls/window_menu.h"

#include <algorithm>

#include "gui/window/window_state.h"
#include "gui/window/windows.h"

YWindowMenu::YWindowMenu(const YString& name) : YControl(nullptr, name) {
  InitializeWindow(nullptr, {}, {1, 1});
  YMakePopup(*this);
}

void YWindowMenu::OpenAtPointer(YControl& owner) {
  InheritStyle(owner);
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
  const YRect area = system.GetWorkArea(&point);
  const YPoint size = window.GetEffectiveSize();
  system.SetPosition(window, {std::max(area.left, std::min(point.x, area.right + 1 - size.x)),
                              std::max(area.top, std::min(point.y, area.bottom + 1 - size.y))});
}
