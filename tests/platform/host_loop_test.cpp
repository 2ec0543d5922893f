/*
 * Checks that RunHostLoop serves GLib's main loop and that HostTimer calls back through it. GLib
 * is looked up at run time, so the tests also pass where it's not installed.
 */
#include "platform/host_loop.h"

#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

#include "platform/library.h"

TEST(HostLoop, DoesWhatWaitsInProgramsWithGLib) {
  const LoadedLibrary glib("libglib-2.0.so.0");
  if (!glib) {
    EXPECT_EQ(RunHostLoop(), HostLoop::None);
    return;
  }
  int turns = 0;
  // GLib keeps an idle function as long as it returns nonzero, so this one runs three times: three
  // busy turns, then an idle one. The plus turns the lambda into a plain function pointer.
  const auto count = +[](void* counted) -> int { return ++*static_cast<int*>(counted) < 3; };
  using Add = unsigned (*)(int (*)(void*), void*);
  reinterpret_cast<Add>(glib.Find("g_idle_add"))(count, &turns);
  for (int turn = 1; turn <= 3; ++turn) {
    EXPECT_EQ(RunHostLoop(), HostLoop::Busy);
    EXPECT_EQ(turns, turn);
  }
  EXPECT_EQ(RunHostLoop(), HostLoop::Idle);
}

TEST(HostTimer, CallsOnItsOwnThreadUntilItEnds) {
  const LoadedLibrary glib("libglib-2.0.so.0");
  if (!glib) GTEST_SKIP() << "GLib is missing";
  struct Counted {
    std::optional<HostTimer> timer;
    int calls = 0;
  } counted, foreign;
  const auto count = [](void* object) {
    auto& self = *static_cast<Counted*>(object);
    // Destroys the timer from inside its own callback, which it has to survive.
    if (++self.calls == 3) self.timer.reset();
  };
  // This timer belongs to a thread that has ended, so the loop run here must never call it.
  std::thread([&] { foreign.timer.emplace(1, count, &foreign); }).join();
  counted.timer.emplace(1, count, &counted);
  const auto run = [](std::chrono::milliseconds time, const auto& isDone) {
    const auto end = std::chrono::steady_clock::now() + time;
    while (!isDone() && std::chrono::steady_clock::now() < end) RunHostLoop();
  };
  run(std::chrono::seconds(10), [&] { return !counted.timer; });
  // Long enough for a timer of one millisecond to show any call after its end.
  run(std::chrono::milliseconds(20), [] { return false; });
  EXPECT_EQ(counted.calls, 3);
  EXPECT_EQ(foreign.calls, 0);
}
