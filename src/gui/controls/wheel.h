#pragma once

#include "gui/window/system_event.h"

/// The number of notches that a wheel event stands for; a fraction of one counts as one.
constexpr int32_t YCountNotches(const YSystemEvent& event) {
  const int32_t notches = event.wheelDelta / 120;
  return notches != 0 ? notches : (event.wheelDelta > 0) - (event.wheelDelta < 0);
}
