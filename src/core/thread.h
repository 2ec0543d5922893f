#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <string_view>
#include <thread>

#include "core/lock.h"
#include "core/object.h"
#include "text/enum_identifiers.h"

/// A worker thread: derive from it and override `Thread`.
///
/// The body works until `IsTerminationRequested` and waits on `signal` between two rounds, so that
/// a request wakes it at once. A derived class calls `Stop` in its destructor: its members are gone
/// when the one of this class runs.
class YThread : public YObject {
 public:
  enum Priority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };

  static constexpr uint32_t kForever = YSynchronizer::kForever;
  static constexpr uint32_t kNoExitCode = 0xFFFFFFFE;

  YThread() = default;
  ~YThread() override { Stop(); }
  YThread(const YThread&) = delete;
  YThread& operator=(const YThread&) = delete;

  /// Lets the thread run, also again after it was waited for.
  void Resume();
  /// May come before `Resume` or while the thread runs. Levels above normal are a wish that most
  /// systems refuse.
  void SetPriority(Priority priority);
  void RequestTermination();
  bool IsTerminationRequested() const { return terminationRequested_; }
  /// Tells whether the thread has ended, or never ran.
  bool WaitForTermination(uint32_t milliseconds = kForever);
  void Stop() {
    RequestTermination();
    WaitForTermination();
  }
  /// What the body returned, until the thread is waited for.
  uint32_t GetExitCode() const { return exitCode_; }

  /// Suspends the calling thread.
  static void Sleep(uint32_t milliseconds);

 protected:
  virtual uint32_t Thread() { return 0; }
  virtual void ThreadFinished() {}

  YSemaphore signal;

 private:
  void Run();

  std::mutex mutex_;
  std::condition_variable ended_;
  std::thread thread_;
  bool running_ = false;
  int32_t id_ = 0;
  Priority priority_ = Normal;
  std::atomic<bool> terminationRequested_{false};
  std::atomic<uint32_t> exitCode_{kNoExitCode};
};

/// Windows and their controls belong to the thread of the user interface; other threads post to it.
/// The window system names the thread for as long as there are windows. Without any, each thread
/// may pass for it.
void YSetUserInterfaceThread(std::thread::id thread);
bool YIsUserInterfaceThread();

constexpr std::string_view kThreadPriorityNames[] = {"Idle", "Lowest",  "Low",     "Normal",
                                                     "High", "Highest", "Critical"};
constexpr YEnumIdentifiers GetIdentifiers(YThread::Priority) {
  return YEnumIdentifiers(kThreadPriorityNames);
}
