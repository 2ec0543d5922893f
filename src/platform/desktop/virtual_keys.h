#pragma once

#include <cstdint>

namespace plat {

/// The virtual key that stands for what a key types or does, by its X name ("keysym"; characters up
/// to 255 are their own). 0 when there is none.
int GetVirtualKey(uint32_t keysym);

}  // namespace plat
