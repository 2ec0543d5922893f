#pragma once

#include <cstdint>

namespace plat {

/// The virtual key that stands for what a key types or does, by its X name ("keysym"; characters up
/// to 255 are their own). 0 when there is none.
int GetVirtualKey(uint32_t keysym);

/// What is held once a key has gone down or up: bits of `Held`, which only some keys change.
uint8_t GetHeldAfter(uint8_t held, int virtualKey, bool down);

}  // namespace plat
