/*
 * Enters the invalidator in a list of its control's window for as long as it lives, and tells the
 * window system after each change of that list.
 */
#include "gui/window/control_invalidator.h"

#include "gui/window/control.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"

YControlInvalidator::YControlInvalidator(YControl& control) : control_(control) {
  const YControlLock lock(control_);
  control_.Window().invalidators.push_back(this);
  UpdateTimer();
}

YControlInvalidator::~YControlInvalidator() {
  const YControlLock lock(control_);
  std::erase(control_.Window().invalidators, this);
  UpdateTimer();
}

void YControlInvalidator::UpdateTimer() {
  if (control_.rootWindow->hasNativeWindow)
    YWindows::GetInstance()->GetWindowSystem().UpdateInvalidators(*control_.rootWindow);
}

void YControlInvalidator::Process() {
  // The mark is cleared before the painting, so a request that arrives meanwhile stays for the
  // next call.
  if (marked_.exchange(false, std::memory_order_acquire)) control_.Actualise();
}
