/*
 * Writes sixteen frames in blocks of four and expects every third one back, which shows that the
 * count runs on from block to block.
 */
#include "gui/meters/frame_queue.h"

#include <gtest/gtest.h>

#include <array>

namespace {

TEST(FrameQueue, TakesOneInSoManyFrames) {
  YFrameQueue queue;
  for (float start = 0; start < 16; start += 4) {
    const float left[] = {start, start + 1, start + 2, start + 3}, right[4] = {};
    queue.Write(left, right, 4, 3);
  }
  std::array<float, 5> left, right;
  ASSERT_TRUE(queue.Read(left.data(), right.data(), 5));
  EXPECT_EQ(left, (std::array<float, 5>{0, 3, 6, 9, 12}));
}

}  // namespace
