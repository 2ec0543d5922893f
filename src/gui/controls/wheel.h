#pragma once

#include "gui/window/system_event.h"

/// How many notches a wheel event stands for. Fine wheels send less than one at a time, which
/// counts as one.
constexpr double YGetNotches(const YSystemEvent& event) {
  const double notches = event.wheelDelta / 120.0;
  return notches > -1 && notches < 1 ? (notches > 0) - (notches < 0) : notches;
}

/// The same for what goes in whole steps.
constexpr int32_t YCountNotches(const YSystemEvent& event) {
  return static_cast<int32_t>(YGetNotches(event));
}
