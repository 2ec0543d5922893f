/*
 * Grants shared or exclusive access by changing one atomic word, and turns to a mutex and a
 * condition variable only when that can't be done or somebody waits. The lockers of a thread form
 * a chain, from `innermost_` outwards through `outer_`. `TryAcquire` searches it to learn what the
 * thread has already, and `Release` to learn whether that is still needed, so nested lockers with
 * equal access count once in the word.
 */
#include "gui/window/window_lock.h"

#include <chrono>

#include "text/exception.h"

bool YERWLock::Enter(Access access, bool sharing, int32_t timeout) {
  uint32_t state = sharing ? 1 : 0;
  // Expects 0, or 1 when the caller's own share is the only one; that share stays counted beside
  // `kExclusive`.
  if (access == Exclusive) {
    if (state_.compare_exchange_strong(state, state | kExclusive, std::memory_order_acquire))
      return true;
  } else {
    do {
      if (state_.compare_exchange_weak(state, state + 1, std::memory_order_acquire)) return true;
    } while (!(state & (kExclusive | kWaiting)));
  }
  return Wait(access, sharing, timeout);
}

void YERWLock::Leave(Access access) {
  const uint32_t part = access == Exclusive ? kExclusive : 1;
  uint32_t state = part;
  do {
    if (state_.compare_exchange_weak(state, state - part, std::memory_order_release)) return;
  } while (!(state & kWaiting));
  LeaveToWaiting(part);
}

bool YERWLock::CanEnter(Access access) const {
  const uint32_t state = state_.load(std::memory_order_acquire);
  if (state & kExclusive) return false;
  // Sharers that wait for exclusive access themselves don't stand in the way: with 2 sharing and
  // both waiting, 2 == 2 lets one in.
  return access == Exclusive ? (state & kSharing) == sharingWriters_ : waitingWriters_ == 0;
}

bool YERWLock::Wait(Access access, bool sharing, int32_t timeout) {
  std::unique_lock lock(mutex_);
  const uint32_t writer = access == Exclusive ? 1 : 0;
  const uint32_t sharingWriter = writer && sharing ? 1 : 0;
  // From here on the quick paths give way to the mutex, which is held until the wait begins, so a
  // departure can't slip by unnoticed.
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
    state_.fetch_add(writer ? kExclusive : 1, std::memory_order_relaxed);
  } else if (writer) {
    changed_.notify_all();  // those who want to share waited for this thread to have its turn
  }
  if (--waiting_ == 0) state_.fetch_and(~kWaiting, std::memory_order_relaxed);
  return entered;
}

void YERWLock::LeaveToWaiting(uint32_t part) {
  const std::lock_guard lock(mutex_);
  state_.fetch_sub(part, std::memory_order_release);
  changed_.notify_all();
}

YSynchronizationObjectLocker*& YERWLock::GetInnermost() {
  static constinit thread_local YSynchronizationObjectLocker* innermost = nullptr;
  return innermost;
}

void YSynchronizationObjectLocker::ThrowTimedOut() {
  throw YException("Could not acquire emulated synchronization object.");
}

bool YSynchronizationObjectLocker::TryAcquire(YERWLock& lock, YERWLock::Access access,
                                              int32_t timeout) {
  // Whatever this locker held is given up first, even if the new attempt then fails.
  Release();
  innermost_ = &lock.innermost_();
  outer_ = *innermost_;
  const bool entered = !outer_ ? lock.Enter(access, false, timeout)
                               : outer_->Holds(&lock, access) || EnterAgain(lock, access, timeout);
  if (!entered) return false;
  lock_ = &lock;
  access_ = access;
  *innermost_ = this;
  return true;
}

void YSynchronizationObjectLocker::Release() {
  if (!lock_) return;
  if (*innermost_ == this) {
    *innermost_ = outer_;
  } else {
    Unlink();
  }
  YERWLock* const lock = lock_;
  lock_ = nullptr;
  // This locker has left the chain by now, so only others can be found; the last one with this
  // access gives it back.
  if (*innermost_ && IsStillHeld(lock)) return;
  lock->Leave(access_);
}

/// For a thread that holds something, though perhaps another lock.
bool YSynchronizationObjectLocker::EnterAgain(YERWLock& lock, YERWLock::Access access,
                                              int32_t timeout) const {
  bool hasOtherAccess = false;
  for (auto* holder = outer_; holder; holder = holder->outer_) {
    if (holder->Holds(&lock, access)) return true;
    hasOtherAccess |= holder->lock_ == &lock;
  }
  // `hasOtherAccess` tells `Enter` that the thread shares already, or it would wait for its own
  // share to go.
  if (!hasOtherAccess || access == YERWLock::Exclusive)
    return lock.Enter(access, hasOtherAccess, timeout);
  // The thread has exclusive access, so this can't fail. It keeps the share when it gives the
  // exclusive access back first.
  lock.state_.fetch_add(1, std::memory_order_relaxed);
  return true;
}

// Needed when lockers are released out of order. This one must be in the chain but not innermost,
// or the walk runs past its end.
void YSynchronizationObjectLocker::Unlink() {
  YSynchronizationObjectLocker* inner = *innermost_;
  while (inner->outer_ != this) inner = inner->outer_;
  inner->outer_ = outer_;
}

bool YSynchronizationObjectLocker::IsStillHeld(const YERWLock* lock) const {
  for (auto* holder = *innermost_; holder; holder = holder->outer_) {
    if (holder->Holds(lock, access_)) return true;
  }
  return false;
}
