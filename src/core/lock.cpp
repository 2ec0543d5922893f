#include "core/lock.h"

#include <chrono>

#include "text/exception.h"

int32_t YSemaphore::Lock(uint32_t wait) {
  std::unique_lock lock(mutex_);
  const auto signalled = [this] { return count_ > 0; };
  if (wait == kForever) {
    signalled_.wait(lock, signalled);
  } else if (!signalled_.wait_for(lock, std::chrono::milliseconds(wait), signalled)) {
    return 1;
  }
  --count_;
  return 0;
}

int32_t YSemaphore::Unlock() {
  const std::lock_guard lock(mutex_);
  ++count_;
  signalled_.notify_one();
  return 0;
}

bool YSemaphore::Wait(uint32_t milliseconds) {
  if (Lock(milliseconds) != 0) return false;
  if (!consumeOnWait_) Unlock();
  return true;
}

YLocker::YLocker(YSynchronizer* lock, uint32_t wait) : lock_(lock) {
  if (lock_ && lock_->Lock(wait) != 0) throw YException("Could not acquire mutex.");
}
