#pragma once

#include <atomic>
#include <cstdint>

/// The random generator that the whole library shares. It starts with the time at which the library
/// was loaded; equal states give equal draws.
class YSharedRandomState {
 public:
  static uint32_t Draw() noexcept;
  static void Set(uint32_t state) noexcept { state_ = state; }

 private:
  static std::atomic<uint32_t> state_;
};
