#include "plugin/midi/preset_trigger.h"

#include <utility>

namespace {

constexpr double kPressed = 2.0 / 3, kReleased = 1.0 / 3;

/// Wheels rest in the middle, and many keyboards send half the velocity for the end of a note.
constexpr double kRestsBelow = 0.55;

}  // namespace

YPresetTrigger::YPresetTrigger(const YString& name, int32_t offset)
    : parameter(YParameterDescription::MakeFloat(name, {}, 0, 1, 0)), step(offset) {
  parameter.flags &= ~uint32_t{kParameterRandomizable};
}

int32_t YPresetTrigger::OnBlock() {
  const double value = parameter.number.value;
  const double before = last;
  last = value;
  if (value < kRestsBelow) wasReleased_ = true;
  if (before >= kPressed || value < kPressed) return 0;
  wasReleased_ = false;
  return step;
}

int32_t YPresetTrigger::OnMIDI() {
  const double value = parameter.number.value;
  last = value;  // the next block has nothing to add
  if (value < kReleased) wasReleased_ = true;
  if (value < kPressed || !std::exchange(wasReleased_, false)) return 0;
  return step;
}
