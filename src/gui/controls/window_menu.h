#pragma once

#include "gui/window/control.h"

/// A window that pops up like a menu, for choices that are no rows: it has no caption, remembers
/// nothing, and closes when the user goes elsewhere. Fill it, then `OpenAtPointer` and show it.
class YWindowMenu : public YControl {
 public:
  explicit YWindowMenu(const YString& name);
  void OpenAtPointer(YControl& owner);
};

/// What makes a window a popup. Menus share it.
void YMakePopup(YControl& window);
/// Moves a window to a point of the screen, or as near to it as it takes to be seen as a whole.
void YPopupAt(YControl& window, YPoint point);
