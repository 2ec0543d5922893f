#include "platform/thread_priority.h"

#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

int32_t CurrentThreadId() {
  return gettid();
}

bool SetThreadNiceness(int32_t thread, int niceness) {
  // A thread that an audio thread started has inherited its real-time scheduling.
  const sched_param ordinary{};
  sched_setscheduler(thread, SCHED_OTHER, &ordinary);

  const int process = getpriority(PRIO_PROCESS, getpid());
  const auto set = [&](int level) {
    return setpriority(PRIO_PROCESS, thread, std::clamp(process + level, -20, 19)) == 0;
  };
  // An ordinary user may not even take back what the thread was lowered by.
  return set(niceness) || (niceness < 0 && set(0)) || errno == EACCES || errno == EPERM;
}
