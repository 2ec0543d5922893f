#include "core/random.h"

#include <chrono>

std::atomic<uint32_t> YSharedRandomState::state_ =
    static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(
                              std::chrono::steady_clock::now().time_since_epoch())
                              .count());

uint32_t YSharedRandomState::Draw() noexcept {
  uint32_t old = state_.load(std::memory_order_relaxed);
  uint32_t next;
  do {
    next = old * 214013 + 2531011;
  } while (!state_.compare_exchange_weak(old, next, std::memory_order_relaxed));
  return next >> 16;
}
