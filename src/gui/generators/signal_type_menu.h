#pragma once

#include "gui/controls/menu.h"

/// Offers the built-in shapes of signal generators, each with its picture, and the way to presets.
/// The result is the index of a shape, or a command.
class YSignalTypeMenu final : public YMenu {
 public:
  enum Command : int64_t { kPresets = 100, kRandomize = 101 };

  explicit YSignalTypeMenu(YControl* owner);
};
