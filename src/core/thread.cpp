/*
 * Starts, runs and ends one system thread per object. `Resume` launches `Run`, which calls the
 * derived class's `Thread` and reports the end through `ended_`; `WaitForTermination` joins and
 * resets the object, so that it can start again. `mutex_` guards the handle, the id, the priority
 * and `running_`, while the termination request and the exit code are atomic.
 */
#include "core/thread.h"

#include <chrono>
#include <iterator>
#include <system_error>

#include "platform/thread_priority.h"
#include "text/exception.h"

namespace {

/// Steps behind the process for each priority.
constexpr int kNiceness[] = {19, 10, 5, 0, -5, -10, -15};
static_assert(std::size(kNiceness) == YThread::Critical + 1);

std::atomic<std::thread::id> userInterfaceThread;

}  // namespace

void YThread::Resume() {
  const std::lock_guard lock(mutex_);
  terminationRequested_ = false;
  // A thread that has ended stays joinable until someone waits for it; until then this call starts
  // nothing new.
  if (thread_.joinable()) return;
  running_ = true;
  try {
    thread_ = std::thread([this] { Run(); });
  } catch (const std::system_error&) {
    running_ = false;
    throw YException(Translate("Could not create system thread."));
  }
}

void YThread::SetPriority(Priority priority) {
  const std::lock_guard lock(mutex_);
  if (id_ != 0 && !SetThreadNiceness(id_, kNiceness[priority]))
    throw YException(Translate("Could not set thread priority."));
  priority_ = priority;
}

void YThread::RequestTermination() {
  terminationRequested_ = true;
  signal.Unlock();
}

bool YThread::WaitForTermination(uint32_t milliseconds) {
  std::unique_lock lock(mutex_);
  if (!thread_.joinable()) return true;
  const auto ended = [this] { return !running_; };
  if (milliseconds == kForever) {
    ended_.wait(lock, ended);
  } else if (!ended_.wait_for(lock, std::chrono::milliseconds(milliseconds), ended)) {
    return false;
  }
  // Another waiter may have joined already. `Run` clears `running_` in its last locked section, so
  // joining under the mutex can't block it.
  if (thread_.joinable()) thread_.join();
  exitCode_ = kNoExitCode;
  terminationRequested_ = false;
  return true;
}

void YThread::Sleep(uint32_t milliseconds) {
  std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void YThread::Run() {
  {
    const std::lock_guard lock(mutex_);
    id_ = CurrentThreadId();
    SetThreadNiceness(id_, kNiceness[priority_]);
  }
  guarded("YThreadProc", [this] {
    if (IsTerminationRequested()) return;
    try {
      exitCode_ = Thread();
    } catch (const YException&) {
      // The exit code stays as it was; that is how an owner sees it.
    }
    // Also runs after a `YException`, and while `running_` is still set, so no waiter sees the end
    // before this is done.
    ThreadFinished();
  });
  const std::lock_guard lock(mutex_);
  id_ = 0;
  running_ = false;
  ended_.notify_all();
}

void YSetUserInterfaceThread(std::thread::id thread) {
  userInterfaceThread.store(thread, std::memory_order_relaxed);
}

bool YIsUserInterfaceThread() {
  const std::thread::id thread = userInterfaceThread.load(std::memory_order_relaxed);
  return thread == std::thread::id() || thread == std::this_thread::get_id();
}
