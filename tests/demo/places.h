#pragma once

#include <cstdint>

/// Something of the demonstration plug-in on the screen, for tests that use the mouse as a user
/// does.
struct DemoPlace {
  int32_t left, top, right, bottom;
  char window[64];  // the name of the window
};

/// The service of the plug-in's module that finds one: it takes the name of a control, and the
/// place to be filled. Without a name it finds the window in front. It answers 0 when there is
/// nothing to be seen.
inline constexpr char kFindPlace[] = "FindDemoPlace";
