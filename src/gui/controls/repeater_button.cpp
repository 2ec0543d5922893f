/*
 * Clicks at once on a press and then by a timer, until the button is released or disabled.
 */
#include "gui/controls/repeater_button.h"

#include <algorithm>

#include "gui/window/window_state.h"

namespace {
constexpr int32_t kFirstDelay = 200;
constexpr int32_t kShortestDelay = 40;
}  // namespace

void YRepeaterButton::Start(YPoint point) {
  if (IsHeldTwice()) return;
  Click(point);
  interval_ = kFirstDelay;
  SetTimer(interval_);
}

void YRepeaterButton::OnTimer() {
  const YControlLock lock(*this);
  if (!IsHeld() || !IsEffectivelyEnabled()) return SetTimer(0);
  Click(GetCursorPosition());
  // Gives 200, 180, 162 and so on, never below 40.
  interval_ = std::max(interval_ * 9 / 10, kShortestDelay);
  SetTimer(interval_);
}
