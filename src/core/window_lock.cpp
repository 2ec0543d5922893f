/*
 * Lets many threads share a lock or one have it exclusively. `state_` holds the number of shares
 * and two flags; while nobody waits, entering and leaving are single atomic steps, otherwise they
 * go through the mutex. Locker objects form a chain from `innermost_`, so that nested use of the
 * same lock and access takes it only once.
 */
#include "core/window_lock.h"

#include <chrono>

#include "core/exception.h"

bool YERWLock::Enter(Access access, bool sharing, int32_t timeout) {
  if (access == Exclusive) {
    // The only state that lets a writer in at once: no shares, or just the caller's own.
    uint32_t free = sharing ? 1 : 0;
    if (state_.compare_exchange_strong(free, free | kExclusive, std::memory_order_acquire))
      return true;
  } else {
    uint32_t state = state_.load(std::memory_order_relaxed);
    // Once anyone waits, new sharers queue up too, so that they can't keep overtaking a waiting
    // writer.
    while (!(state & (kExclusive | kWaiting))) {
      if (state_.compare_exchange_weak(state, state + 1, std::memory_order_acquire)) return true;
    }
  }
  return Wait(access, sharing, timeout);
}

bool YERWLock::CanEnter(Access access) const {
  const uint32_t state = state_.load(std::memory_order_acquire);
  if (state & kExclusive) return false;
  // Shares of writers that wait themselves don't count: if two sharing threads both want exclusive
  // access, 2 equals 2 and one may enter. A third share from elsewhere holds them back.
  return access == Exclusive ? (state & kSharing) == sharingWriters_ : waitingWriters_ == 0;
}

bool YERWLock::Wait(Access access, bool sharing, int32_t timeout) {
  std::unique_lock lock(mutex_);
  const uint32_t writer = access == Exclusive ? 1 : 0;
  const uint32_t sharingWriter = writer && sharing ? 1 : 0;
  // Set before the first check. From here on `Leave` needs the mutex and notifies, so no wake-up
  // gets lost.
  state_.fetch_or(kWaiting, std::memory_order_relaxed);
  ++waiting_;
  waitingWriters_ += writer;
  sharingWriters_ += sharingWriter;

  const auto canEnter = [&] { return CanEnter(access); };
  bool entered = true;
  if (timeout == YSynchronizationObjectLocker::kForever) {
    changed_.wait(lock, canEnter);
  } else {
    entered = changed_.wait_for(lock, std::chrono::milliseconds(timeout), canEnter);
  }

  waitingWriters_ -= writer;
  sharingWriters_ -= sharingWriter;
  if (entered) {
    // `kWaiting` still blocks the quick ways in, so nobody can slip in between the check and this
    // step.
    state_.fetch_add(writer ? kExclusive : 1, std::memory_order_relaxed);
  } else if (writer) {
    changed_.notify_all();  // those who want to share waited for this thread to have its turn
  }
  if (--waiting_ == 0) state_.fetch_and(~kWaiting, std::memory_order_relaxed);
  return entered;
}

void YERWLock::Leave(Access access) {
  const uint32_t part = access == Exclusive ? kExclusive : 1;
  uint32_t state = state_.load(std::memory_order_relaxed);
  while (!(state & kWaiting)) {
    if (state_.compare_exchange_weak(state, state - part, std::memory_order_release)) return;
  }
  const std::lock_guard lock(mutex_);
  // Done under the mutex, so that a waiter can't check the old state and then miss the
  // notification.
  state_.fetch_sub(part, std::memory_order_release);
  changed_.notify_all();
}

void YSynchronizationObjectLocker::Acquire(YERWLock* lock, YERWLock::Access access,
                                           int32_t timeout) {
  if (lock && !TryAcquire(*lock, access, timeout))
    throw YException("Could not acquire emulated synchronization object.");
}

bool YSynchronizationObjectLocker::TryAcquire(YERWLock& lock, YERWLock::Access access,
                                              int32_t timeout) {
  // A locker holds one lock at a time. If the new one can't be had, it ends up with none.
  Release();
  bool held = false;
  bool other = false;  // whether the thread has the other kind of access
  for (auto* holder = innermost_; holder && !held; holder = holder->outer_) {
    if (holder->lock_ != &lock) continue;
    (holder->access_ == access ? held : other) = true;
  }
  if (!held) {
    if (other && access == YERWLock::Shared) {
      // The thread has exclusive access, so this can't fail. It keeps the share when it gives the
      // exclusive access back first.
      lock.state_.fetch_add(1, std::memory_order_relaxed);
    } else if (!lock.Enter(access, other, timeout)) {
      return false;
    }
  }
  lock_ = &lock;
  access_ = access;
  outer_ = innermost_;
  innermost_ = this;
  return true;
}

void YSynchronizationObjectLocker::Release() {
  if (!lock_) return;
  YSynchronizationObjectLocker** link = &innermost_;
  while (*link != this) link = &(*link)->outer_;
  *link = outer_;
  YERWLock* const lock = lock_;
  lock_ = nullptr;
  // Another locker in the chain still relies on this access, so only the last one gives it back.
  for (auto* holder = innermost_; holder; holder = holder->outer_) {
    if (holder->lock_ == lock && holder->access_ == access_) return;
  }
  lock->Leave(access_);
}
