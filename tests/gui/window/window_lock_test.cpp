/*
 * Checks a lock with shared and exclusive access that a thread may take repeatedly and in both
 * kinds. The tests ask from a second thread what is still free while the first takes, upgrades and
 * releases access. Others let writers queue or time out, or let several threads change guarded
 * values at once.
 */
#include "gui/window/window_lock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "support/printers.h"

namespace {

using Locker = YSynchronizationObjectLocker;

/// Whether another thread gets access at once.
bool OthersGet(YERWLock& lock, YERWLock::Access access) {
  bool entered = false;
  std::thread([&] {
    Locker locker;
    // A timeout of 0 tries without waiting. The locker ends with the thread, so a successful try
    // leaves nothing held.
    entered = locker.TryAcquire(lock, access, 0);
  }).join();
  return entered;
}

TEST(WindowLockThreads, GivesMoreAccessToTheThreadThatHasSome) {
  YERWLock lock;
  {
    Locker shared(&lock, YERWLock::Shared);
    EXPECT_TRUE(OthersGet(lock, YERWLock::Shared));
    EXPECT_FALSE(OthersGet(lock, YERWLock::Exclusive));
    {
      const Locker exclusive(&lock, YERWLock::Exclusive);
      const Locker again(&lock, YERWLock::Exclusive);
      const Locker sharedInside(&lock, YERWLock::Shared);
      EXPECT_FALSE(OthersGet(lock, YERWLock::Shared));
      // The outer share goes first, but the thread still has exclusive access, so others stay out
      // until the inner block ends.
      shared.Release();
      EXPECT_FALSE(OthersGet(lock, YERWLock::Shared));
    }
  }
  EXPECT_TRUE(OthersGet(lock, YERWLock::Exclusive));

  // Exclusive access given back first leaves the share in place.
  Locker exclusive(&lock, YERWLock::Exclusive);
  Locker shared(&lock, YERWLock::Shared);
  exclusive.Release();
  EXPECT_TRUE(OthersGet(lock, YERWLock::Shared));
  EXPECT_FALSE(OthersGet(lock, YERWLock::Exclusive));
  shared.Release();
  EXPECT_TRUE(OthersGet(lock, YERWLock::Exclusive));
}

TEST(WindowLockThreads, LetsWaitingWritersGoFirst) {
  YERWLock lock;
  Locker shared(&lock, YERWLock::Shared);
  std::atomic<bool> written = false;
  std::thread writer([&] {
    const Locker exclusive(&lock, YERWLock::Exclusive);
    written = true;
  });
  while (OthersGet(lock, YERWLock::Shared)) std::this_thread::yield();
  // The loop above ends when a new reader is refused. The share alone wouldn't refuse it, so the
  // writer must be queued by now.
  EXPECT_FALSE(written);
  const Locker nested(&lock, YERWLock::Shared);  // at once, although the writer waits
  {
    // A thread that already has a share must pass the queued writer. Waiting behind it would never
    // end, since the writer waits for that share.
    const Locker upgraded(&lock, YERWLock::Exclusive);
    EXPECT_FALSE(written);
  }
  // One of two shares is gone, so the writer still has to wait.
  shared.Release();
  EXPECT_FALSE(written);
  const_cast<Locker&>(nested).Release();
  writer.join();
  EXPECT_TRUE(written);
}

TEST(WindowLockThreads, TimedOutWriterLetsReadersIn) {
  YERWLock lock;
  const Locker shared(&lock, YERWLock::Shared);
  std::thread([&] {
    Locker locker;
    EXPECT_EQ(MessageOf([&] { locker.Acquire(&lock, YERWLock::Exclusive, 20); }),
              "Could not acquire emulated synchronization object.");
  }).join();
  // A writer that gives up must leave the queue as well, or it would go on keeping readers out.
  EXPECT_TRUE(OthersGet(lock, YERWLock::Shared));
  // A null lock is accepted and nothing is locked.
  const Locker nothing(nullptr, YERWLock::Exclusive);
}

TEST(WindowLockThreads, TwoReadersUpgradeWhileAWriterQueues) {
  for (int round = 0; round < 200; ++round) {
    YERWLock lock;
    int value = 0;
    std::atomic<int> reading = 0;
    const auto upgrade = [&] {
      // Both readers hold a share before either asks for more, so they would block each other if
      // each waited for the other's share to end.
      const Locker shared(&lock, YERWLock::Shared);
      ++reading;
      while (reading < 2) std::this_thread::yield();
      const Locker exclusive(&lock, YERWLock::Exclusive);
      ++value;
    };
    std::thread first(upgrade);
    std::thread second(upgrade);
    std::thread writer([&] {
      while (reading < 2) std::this_thread::yield();
      const Locker exclusive(&lock, YERWLock::Exclusive);
      ++value;
    });
    first.join();
    second.join();
    writer.join();
    EXPECT_EQ(value, 3);
  }
}

TEST(WindowLockThreads, GuardsWhatManyThreadsReadAndChange) {
  YERWLock lock;
  int a = 0;
  int b = 0;
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; ++t) {
    threads.emplace_back([&, t] {
      for (int i = 0; i < 2000; ++i) {
        const Locker shared(&lock, YERWLock::Shared);
        EXPECT_EQ(a, b);
        // Each thread writes in one pass out of eight, shifted by its number: 250 times in 2000,
        // so 1000 for all four.
        if ((i + t) % 8 != 0) continue;
        const Locker exclusive(&lock, YERWLock::Exclusive);
        // Between these two lines a and b differ, which a reader let in too early would notice.
        ++a;
        ++b;
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(a, 4 * 2000 / 8);
}

}  // namespace
