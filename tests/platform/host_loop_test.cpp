#include "platform/host_loop.h"

#include <gtest/gtest.h>

#include "platform/library.h"

TEST(HostLoop, DoesWhatWaitsInProgramsWithGLib) {
  const LoadedLibrary glib("libglib-2.0.so.0");
  if (!glib) {
    EXPECT_EQ(RunHostLoop(), HostLoop::None);
    return;
  }
  int turns = 0;
  const auto count = +[](void* counted) -> int { return ++*static_cast<int*>(counted) < 3; };
  using Add = unsigned (*)(int (*)(void*), void*);
  reinterpret_cast<Add>(glib.Find("g_idle_add"))(count, &turns);
  for (int turn = 1; turn <= 3; ++turn) {
    EXPECT_EQ(RunHostLoop(), HostLoop::Busy);
    EXPECT_EQ(turns, turn);
  }
  EXPECT_EQ(RunHostLoop(), HostLoop::Idle);
}
