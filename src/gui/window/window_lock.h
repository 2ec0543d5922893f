#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>

class YSynchronizationObjectLocker;

/// The read/write lock that guards a window's controls. Every control operation takes it: shared to
/// ask, exclusive to change.
///
/// Operations call each other while they hold it, so a thread that has access gets more of it at
/// once, and one that only shares may ask for exclusive access. Threads that ask for exclusive
/// access go first: nobody starts to share while one of them waits. Two threads that share and both
/// ask for exclusive access don't block each other: either gets it while the other waits.
///
/// Access is taken and given back through `YSynchronizationObjectLocker` alone.
class YERWLock {
 public:
  enum Access : uint32_t { Shared = 0, Exclusive = 1 };

  YERWLock() = default;
  YERWLock(const YERWLock&) = delete;
  YERWLock& operator=(const YERWLock&) = delete;

 private:
  friend class YSynchronizationObjectLocker;

  // The state word: how many threads share, whether one has exclusive access, and whether anybody
  // waits. While somebody waits, the word changes under `mutex_` alone.
  static constexpr uint32_t kExclusive = 1u << 30;
  static constexpr uint32_t kWaiting = 1u << 31;
  static constexpr uint32_t kSharing = kExclusive - 1;

  bool Enter(Access access, bool sharing, int32_t timeout);
  bool Wait(Access access, bool sharing, int32_t timeout);
  bool CanEnter(Access access) const;
  void Leave(Access access);
  void LeaveToWaiting(uint32_t part);

  /// Where the calling thread's chain of holders begins. Each module has chains of its own, so a
  /// lock brings those of the module that made it: others that share its windows look there, too.
  static YSynchronizationObjectLocker*& GetInnermost();
  YSynchronizationObjectLocker*& (*const innermost_)() = GetInnermost;

  std::atomic<uint32_t> state_{0};
  std::mutex mutex_;
  std::condition_variable changed_;
  uint32_t waiting_ = 0;
  uint32_t waitingWriters_ = 0;
  uint32_t sharingWriters_ = 0;  // waiting writers that share at the same time
};

/// Holds a window lock for a scope, on one thread. What a thread holds is known from the chain of
/// these objects on its stack.
class YSynchronizationObjectLocker {
 public:
  static constexpr int32_t kForever = -1;

  YSynchronizationObjectLocker() = default;
  YSynchronizationObjectLocker(YERWLock* lock, YERWLock::Access access,
                               int32_t timeout = kForever) {
    Acquire(lock, access, timeout);
  }
  ~YSynchronizationObjectLocker() {
    if (lock_) Release();
  }
  YSynchronizationObjectLocker(const YSynchronizationObjectLocker&) = delete;
  YSynchronizationObjectLocker& operator=(const YSynchronizationObjectLocker&) = delete;

  /// Takes the lock within `timeout` milliseconds or throws. No lock, nothing to do.
  void Acquire(YERWLock* lock, YERWLock::Access access, int32_t timeout = kForever) {
    if (lock && !TryAcquire(*lock, access, timeout)) ThrowTimedOut();
  }
  /// The same without an exception; a time-out of 0 tries once.
  bool TryAcquire(YERWLock& lock, YERWLock::Access access, int32_t timeout);
  void Release();

 private:
  bool Holds(const YERWLock* lock, YERWLock::Access access) const {
    return lock_ == lock && access_ == access;
  }
  bool EnterAgain(YERWLock& lock, YERWLock::Access access, int32_t timeout) const;
  void Unlink();
  bool IsStillHeld(const YERWLock* lock) const;
  [[noreturn]] static void ThrowTimedOut();

  YERWLock* lock_ = nullptr;
  // These mean something only while a lock is held.
  YERWLock::Access access_;
  YSynchronizationObjectLocker* outer_;
  YSynchronizationObjectLocker** innermost_;  // of the lock's chain on this thread
};
