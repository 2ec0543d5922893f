#pragma once

#include <cstdint>

#include "core/shared_value.h"
#include "plugin/parameters/parameter_description.h"

/// A parameter that steps through the presets when its value rises above two thirds. The host
/// automates it from block to block, but a foot switch may go down and up within one.
///
/// Both operations answer by how many presets to step on. They run on the thread of the blocks.
struct YPresetTrigger {
  YPresetTrigger(const YString& name, int32_t offset);

  int32_t OnBlock();
  int32_t OnMIDI();

  YParameterDescription parameter;
  const int32_t step;
  YShared<double> last = 0;

 private:
  /// Returns whether a pedal has just been pressed.
  bool Follow(double value, double releasedBelow);

  bool isPressed_ = false;
  double furthest_ = 0;  // the highest value since it was pressed, or the lowest since its release
};
