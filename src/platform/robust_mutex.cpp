/*
 * Wraps a pthread mutex that is both recursive and robust, and turns a wait in milliseconds into
 * an absolute deadline. The deadline must be read from the clock that LockUntil() waits on, so
 * kClock and LockUntil() are chosen together. A lock whose owner died is taken over, and the
 * caller sees an ordinary success.
 */
#include "platform/robust_mutex.h"

#include <pthread.h>

#include <cerrno>
#include <ctime>

namespace {

// ThreadSanitizer doesn't know the call that takes a clock, only the one bound to the wall clock.
#ifdef __SANITIZE_THREAD__
constexpr clockid_t kClock = CLOCK_REALTIME;
int LockUntil(pthread_mutex_t* mutex, const timespec& end) {
  return pthread_mutex_timedlock(mutex, &end);
}
#else
constexpr clockid_t kClock = CLOCK_MONOTONIC;
int LockUntil(pthread_mutex_t* mutex, const timespec& end) {
  return pthread_mutex_clocklock(mutex, kClock, &end);
}
#endif

}  // namespace

struct RobustMutex::Native {
  pthread_mutex_t mutex;
};

RobustMutex::RobustMutex() : native_(std::make_unique<Native>()) {
  pthread_mutexattr_t attributes;
  pthread_mutexattr_init(&attributes);
  pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
  pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
  pthread_mutex_init(&native_->mutex, &attributes);
  pthread_mutexattr_destroy(&attributes);
}

RobustMutex::~RobustMutex() {
  pthread_mutex_destroy(&native_->mutex);
}

bool RobustMutex::Lock(uint32_t milliseconds) {
  int result = 0;
  if (milliseconds == 0) {
    result = pthread_mutex_trylock(&native_->mutex);
  } else if (milliseconds == 0xFFFFFFFF) {
    result = pthread_mutex_lock(&native_->mutex);
  } else {
    timespec end;
    clock_gettime(kClock, &end);
    // The sum can exceed one second and must be carried, as tv_nsec has to stay below 1000000000.
    // With 1500 ms from .7 s it is 1200000000: tv_sec grows by 2 and 200000000 remain.
    const int64_t nanoseconds = end.tv_nsec + milliseconds % 1000 * int64_t{1000000};
    end.tv_sec += milliseconds / 1000 + nanoseconds / 1000000000;
    end.tv_nsec = nanoseconds % 1000000000;
    result = LockUntil(&native_->mutex, end);
  }
  // With EOWNERDEAD this thread already holds the mutex; unlocking it without this call would make
  // it unusable.
  if (result == EOWNERDEAD) result = pthread_mutex_consistent(&native_->mutex);
  return result == 0;
}

void RobustMutex::Unlock() {
  pthread_mutex_unlock(&native_->mutex);
}
