#pragma once

#include <atomic>
#include <cstdint>

/// The random generator that the whole library shares. It starts with the time at which the library
/// was loaded; equal states give equal draws.
class YSharedRandomState {
 public:
  /// 0 to 65535.
  static uint32_t Draw() noexcept;
  /// 0 to 32767, the lower bits of a draw.
  static int32_t Draw15() noexcept { return static_cast<int32_t>(Draw() & 0x7FFF); }
  static void Set(uint32_t state) noexcept { state_ = state; }

 private:
  static std::atomic<uint32_t> state_;
};

/// A second one with 64 bits, whose states are the seeds of signal generators.
class YRandomState {
 public:
  static uint64_t Next() noexcept;
  static void Set(uint64_t state) noexcept { state_ = state; }

 private:
  static std::atomic<uint64_t> state_;
};
