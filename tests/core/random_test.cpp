/*
 * Checks both generators against the step state * 214013 + 2531011; from 0, the first draw is 38.
 */
#include "core/random.h"

#include <gtest/gtest.h>

namespace {

TEST(Random, FollowsItsState) {
  YSharedRandomState::Set(0);
  EXPECT_EQ(YSharedRandomState::Draw(), 2531011u >> 16);
  EXPECT_EQ(YSharedRandomState::Draw15(), (2531011u * 214013u + 2531011u) >> 16 & 0x7FFF);
  const uint64_t first = YRandomState::Next();
  EXPECT_EQ(YRandomState::Next(), first * 214013 + 2531011);
}

}  // namespace
