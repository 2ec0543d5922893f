#pragma once

#include "gui/window/control.h"

/// Holds other controls, on a background or on that of its parent.
class YPanel : public YControl {
 public:
  YPanel(YControl* parent, const YString& name, bool withBackground);
};

/// A group of controls without a look of its own. The help on it is that on its controls.
class YContainer : public YPanel {
 public:
  explicit YContainer(YControl* parent, const YString& name = {});
};

/// Keeps room free in a layout.
class YSpacer : public YControl {
 public:
  /// The size is one before scaling by the style.
  YSpacer(YControl* parent, const YString& name, YPoint size);
};
