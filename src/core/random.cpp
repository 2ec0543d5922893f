#include "core/random.h"

#include <chrono>

#include "core/date_time.h"

namespace {
/// Moves the state on in one step, so that no two threads get the same draw.
template <class Word>
Word Advance(std::atomic<Word>& state) noexcept {
  Word old = state.load(std::memory_order_relaxed);
  Word next;
  do {
    next = old * 214013 + 2531011;
  } while (!state.compare_exchange_weak(old, next, std::memory_order_relaxed));
  return next;
}

uint64_t SeedFromLocalTime() {
  const YDateTime now = YDateTime::GetLocalTime();
  const uint64_t time = static_cast<uint64_t>(now.GetTotalSeconds()) * 1000000 + now.microseconds;
  return (time + 1) * (time * 0xABCDEF12);
}
}  // namespace

std::atomic<uint32_t> YSharedRandomState::state_ =
    static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(
                              std::chrono::steady_clock::now().time_since_epoch())
                              .count());
std::atomic<uint64_t> YRandomState::state_ = SeedFromLocalTime();

uint32_t YSharedRandomState::Draw() noexcept {
  return Advance(state_) >> 16;
}

uint64_t YRandomState::Next() noexcept {
  return Advance(state_);
}
