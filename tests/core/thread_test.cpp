/*
 * Checks the life of a YThread from Resume to WaitForTermination, the notion of a user interface
 * thread, and the locks. Worker runs whatever function a test hands it. Since the locks may be
 * taken again by their holder, refusals are tried from a second thread.
 */
#include "core/thread.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <thread>

#include "support/printers.h"
#include "support/reports.h"

namespace {

class Worker : public YThread {
 public:
  explicit Worker(std::function<uint32_t(Worker&)> body) : body_(std::move(body)) {}
  // Must happen here, not in the base: the thread uses body_ and the override of Thread, and both
  // are gone once this destructor is done.
  ~Worker() override { Stop(); }

  bool WaitForSignal() { return signal.Wait(60000); }

 private:
  uint32_t Thread() override { return body_(*this); }

  std::function<uint32_t(Worker&)> body_;
};

TEST(WorkerThreads, RunAgainAfterAWait) {
  std::atomic<int> runs = 0;
  const int processNiceness = getpriority(PRIO_PROCESS, getpid());
  Worker worker([&](Worker& self) {
    // On Linux niceness belongs to the single thread, and 19 is its upper limit.
    EXPECT_EQ(getpriority(PRIO_PROCESS, 0), std::min(processNiceness + 10, 19));
    ++runs;
    while (!self.IsTerminationRequested()) EXPECT_TRUE(self.WaitForSignal());
    return 7u;
  });
  // Nothing has been started yet, so there is nothing to wait for.
  EXPECT_TRUE(worker.WaitForTermination());
  for (int run = 1; run <= 3; ++run) {
    worker.SetPriority(YThread::Lowest);
    worker.Resume();
    while (runs < run) std::this_thread::yield();
    EXPECT_FALSE(worker.WaitForTermination(1));
    worker.SetPriority(YThread::Idle);
    worker.RequestTermination();
    while (worker.GetExitCode() != 7) std::this_thread::yield();
    EXPECT_TRUE(worker.WaitForTermination());
    EXPECT_EQ(worker.GetExitCode(), YThread::kNoExitCode);
    EXPECT_EQ(runs, run);
  }
}

TEST(WorkerThreads, EndWhateverTheirBodyThrows) {
  Worker polite([](Worker&) -> uint32_t { throw YException("x"); });
  Worker rude([](Worker&) -> uint32_t { throw 1; });
  // Is destroyed without having run, which Stop must cope with.
  Worker neverResumed([](Worker&) { return 0u; });
  const ExpectedReport report("YThreadProc");
  polite.Resume();
  rude.Resume();
  neverResumed.SetPriority(YThread::Critical);
  EXPECT_TRUE(polite.WaitForTermination());
  EXPECT_TRUE(rude.WaitForTermination());
}

TEST(UserInterfaceThread, IsTheOneThatWasNamed) {
  const auto ask = [] {
    bool answer = false;
    std::thread([&] { answer = YIsUserInterfaceThread(); }).join();
    return answer;
  };
  // As long as no thread is named, any thread passes for it. The last lines restore that state for
  // later tests.
  EXPECT_TRUE(ask());
  YSetUserInterfaceThread(std::this_thread::get_id());
  EXPECT_TRUE(YIsUserInterfaceThread());
  EXPECT_FALSE(ask());
  YSetUserInterfaceThread({});
  EXPECT_TRUE(ask());
}

TEST(LockThreads, TryWaitAndRecover) {
  YLock lock;
  const YLocker locker(lock);
  const YLocker again(lock, 0);
  std::thread([&] {
    EXPECT_FALSE(YTryLocker(lock));
    EXPECT_EQ(MessageOf([&] { YLocker other(lock, 0); }), "Could not acquire mutex.");
  }).join();
  const YOptionalLocker none(nullptr);

  YMutex mutex;
  std::thread([&] { mutex.Lock(); }).join();  // ends while it holds the lock
  EXPECT_EQ(mutex.Lock(), 0);
  // 0 means that the lock was taken, 1 that the time ran out.
  std::thread([&] { EXPECT_EQ(mutex.Lock(5), 1); }).join();
  mutex.Unlock();

  YSemaphore gate(false);
  EXPECT_FALSE(gate.Wait(0));
  gate.Unlock();
  EXPECT_TRUE(gate.Wait(0));
  // Waiting doesn't close the gate again: one Unlock lets both waits through.
  EXPECT_TRUE(gate.Wait(0));
}

}  // namespace
