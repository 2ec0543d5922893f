/*
 * Keeps one parameter held, by the host's index, from the last reported change until some ticks
 * have passed with the control released, and sends each reported value to the host.
 */
#include "plugin/editor/parameter_grip.h"

#include "gui/window/control.h"
#include "plugin/audio_plugin.h"

void YParameterGrip::Report(YAutomationAdapter& parameter, const YControl* control) {
  held_ = parameter.firstIndex;
  control_ = control;
  ticks_ = 0;
  plugin_.parameters.HoldParameter(held_);
  parameter.SendAllAutomation();
}

bool YParameterGrip::Tick() {
  constexpr int32_t kTicks = 4;
  if (held_ < 0) return false;
  if (control_ && (control_->leftPressed || control_->middlePressed)) ticks_ = 0;
  // After a Report with the control released, four ticks keep the hold and the fifth ends it.
  if (++ticks_ > kTicks) LetGo();
  return held_ >= 0;
}

void YParameterGrip::LetGo() {
  // Another one may have taken hold of something meanwhile.
  if (held_ >= 0 && plugin_.parameters.IsHeld(held_)) plugin_.parameters.HoldParameter(-1);
  held_ = -1;
}
