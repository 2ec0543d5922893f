#pragma once

#include <memory>

class YControl;

/// The window in which the user chooses skin, size and colours of all windows of the program. They
/// change at once; "cancel" gives back what was there, and "ok" keeps it for every later start.
std::unique_ptr<YControl> YMakeStyleWindow(YControl& owner);
