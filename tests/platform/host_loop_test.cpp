#include "platform/host_loop.h"

#include <gtest/gtest.h>

#include "platform/library.h"

TEST(HostLoop, DoesWhatWaitsInProgramsWithGLib) {
  const LoadedLibrary glib("libglib-2.0.so.0");
  if (!glib) {
    EXPECT_FALSE(RunHostLoop());
    return;
  }
  int turns = 0;
  const auto count = +[](void* counted) -> int { return ++*static_cast<int*>(counted) < 3; };
  using Add = unsigned (*)(int (*)(void*), void*);
  reinterpret_cast<Add>(glib.Find("g_idle_add"))(count, &turns);
  EXPECT_TRUE(RunHostLoop());
  EXPECT_EQ(turns, 3);
}
