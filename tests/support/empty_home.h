#pragma once

#include <cstdlib>

#include "support/temp_folder.h"

/// A user's data without any file of ours, as on the day of installation.
class EmptyHome : public TempFolder {
 public:
  EmptyHome() { setenv("XDG_DATA_HOME", Path().c_str(), 1); }
  ~EmptyHome() { unsetenv("XDG_DATA_HOME"); }
};
