/*
 * Turns the movement of one parameter into a number of presets to step on. Both ways of asking go
 * through Follow, which keeps the state of the pedal and the last value, so a press that OnMIDI
 * has answered is not counted again by the next block.
 */
#include "plugin/midi/preset_trigger.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kPressed = 2.0 / 3, kReleased = 1.0 / 3;

/// How far a foot goes up and down while it presses slowly.
constexpr double kTremble = 0.125;

}  // namespace

YPresetTrigger::YPresetTrigger(const YString& name, int32_t offset)
    : parameter(YParameterDescription::MakeFloat(name, {}, 0, 1, 0)), step(offset) {
  parameter.flags &= ~uint32_t{kParameterRandomizable};
}

int32_t YPresetTrigger::OnBlock() {
  const double before = last, value = parameter.number.value;
  Follow(value, kPressed);  // not every pedal rests at 0
  return before < kPressed && value >= kPressed ? step : 0;
}

int32_t YPresetTrigger::OnMIDI() {
  return Follow(parameter.number.value, kReleased) ? step : 0;
}

bool YPresetTrigger::Follow(double value, double releasedBelow) {
  last = value;
  // After a low of 0.6, a rise to 0.7 is too little; 0.73 is a press.
  furthest_ = isPressed_ ? std::max(furthest_, value) : std::min(furthest_, value);
  const bool hasTurned = isPressed_ ? value < releasedBelow : value >= kPressed;
  if (!hasTurned || std::abs(value - furthest_) < kTremble) return false;
  furthest_ = value;
  isPressed_ = !isPressed_;
  return isPressed_;
}
