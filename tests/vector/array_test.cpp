#include "vector/array.h"

#include <gmock/gmock.h>

#include <bit>
#include <vector>

#include "vector/memory.h"

namespace {

TEST(Arrays, MultiplyCopyAndClearAtEveryLevel) {
  for (int level = 0; level <= CpuDispatchLevel; ++level) {
    SCOPED_TRACE(level);
    for (int len : {1, 2, 7, 8, 33, 1000}) {
      std::vector<double> source(len), copy(len);
      for (int i = 0; i < len; ++i) source[i] = i - 3;
      EXPECT_EQ(dCopy.levels[level](source.data(), copy.data(), len), kVecOk);
      EXPECT_EQ(copy, source);
      EXPECT_EQ(dMulScalarInPlace.levels[level](0.5, copy.data(), len), kVecOk);
      for (int i = 0; i < len; ++i) ASSERT_EQ(copy[i], (i - 3) * 0.5);
      EXPECT_EQ(dZero.levels[level](copy.data(), len), kVecOk);
      EXPECT_THAT(copy, testing::Each(0));
    }
  }
}

}  // namespace
