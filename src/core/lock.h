#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "platform/robust_mutex.h"

/// What every simple lock looks like. A module that loads this library hands over an object of this
/// form, so the order of the operations is fixed and there is no virtual destructor.
class YSynchronizer {
 public:
  static constexpr uint32_t kForever = 0xFFFFFFFF;

  /// Returns 0 when the lock was acquired.
  virtual int32_t Lock(uint32_t wait) = 0;
  virtual int32_t Unlock() = 0;

 protected:
  ~YSynchronizer() = default;
};

/// The everyday lock; the thread that holds it may take it again.
class YLock final : public YSynchronizer {
 public:
  /// `wait` is a flag here: 0 tries once, anything else waits without limit.
  int32_t Lock(uint32_t wait = kForever) override {
    if (wait == 0) return mutex_.try_lock() ? 0 : 1;
    mutex_.lock();
    return 0;
  }
  int32_t Unlock() override {
    mutex_.unlock();
    return 0;
  }

 private:
  std::recursive_mutex mutex_;
};

/// A lock for waits with a time limit in milliseconds. When a thread ends while it holds the lock,
/// the next one gets it.
class YMutex final : public YSynchronizer {
 public:
  int32_t Lock(uint32_t wait = kForever) override { return mutex_.Lock(wait) ? 0 : 1; }
  int32_t Unlock() override {
    mutex_.Unlock();
    return 0;
  }

 private:
  RobustMutex mutex_;
};

/// Counts signals: each `Unlock` lets one `Lock` pass.
class YSemaphore final : public YSynchronizer {
 public:
  /// Without `consumeOnWait`, `Wait` leaves the count as it found it, so that one signal passes
  /// all.
  explicit YSemaphore(bool consumeOnWait = true) : consumeOnWait_(consumeOnWait) {}

  int32_t Lock(uint32_t wait = kForever) override;
  int32_t Unlock() override;
  /// Tells whether a signal came within the time.
  bool Wait(uint32_t milliseconds);

 private:
  std::mutex mutex_;
  std::condition_variable signalled_;
  int32_t count_ = 0;
  const bool consumeOnWait_;
};

/// Holds a lock for a scope. Throws "Could not acquire mutex." when it can't be taken.
class YLocker {
 public:
  explicit YLocker(YSynchronizer& lock, uint32_t wait = YSynchronizer::kForever)
      : YLocker(&lock, wait) {}
  ~YLocker() {
    if (lock_) lock_->Unlock();
  }
  YLocker(const YLocker&) = delete;
  YLocker& operator=(const YLocker&) = delete;

 protected:
  YLocker(YSynchronizer* lock, uint32_t wait);

 private:
  YSynchronizer* lock_;
};

/// The same for a lock that may be absent.
class YOptionalLocker : public YLocker {
 public:
  explicit YOptionalLocker(YSynchronizer* lock, uint32_t wait = YSynchronizer::kForever)
      : YLocker(lock, wait) {}
};

/// Tries a lock, once unless told otherwise, and holds it for the scope when it was free. This is
/// how the audio thread asks.
class YTryLocker {
 public:
  explicit YTryLocker(YSynchronizer& lock, uint32_t wait = 0)
      : lock_(lock.Lock(wait) == 0 ? &lock : nullptr) {}
  ~YTryLocker() {
    if (lock_) lock_->Unlock();
  }
  YTryLocker(const YTryLocker&) = delete;
  YTryLocker& operator=(const YTryLocker&) = delete;

  explicit operator bool() const { return lock_ != nullptr; }

 private:
  YSynchronizer* lock_;
};
