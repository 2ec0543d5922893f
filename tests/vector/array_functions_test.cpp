/*
 * Compares array functions with results worked out element by element or written down by hand.
 * Random arrays cover long and odd lengths and destinations that are also sources; short ones pin
 * down resampling, gain ramps and normalising, including which elements past the given count stay
 * as they were.
 */
#include "vector/array.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

namespace {

using testing::ElementsAre;

// The fixed seed makes a failure repeatable, and different seeds give unrelated arrays.
std::vector<float> Noise(int count, int seed) {
  std::mt19937 random(seed);
  std::uniform_real_distribution<float> distribution(-1, 1);
  std::vector<float> noise(count);
  for (float& value : noise) value = distribution(random);
  return noise;
}

TEST(ArrayFunctions, OutputsMayBeInputs) {
  // 1003 leaves a remainder of three after blocks of eight, so the tail is covered as well.
  const int count = 1003;
  const std::vector<float> a = Noise(count, 1), b = Noise(count, 2);
  std::vector<float> mid(count), side(count);
  HalfSumAndDifference(mid.data(), side.data(), a.data(), b.data(), count);
  for (int i = 0; i < count; ++i) {
    ASSERT_EQ(mid[i], (a[i] + b[i]) * 0.5f);
    ASSERT_EQ(side[i], (a[i] - b[i]) * 0.5f);
  }
  // When crossed, the sum overwrites the right input and the difference the left one, so both
  // inputs must be read before either output is written.
  for (const bool crossed : {false, true}) {
    std::vector<float> left = a, right = b;
    float* sum = crossed ? right.data() : left.data();
    float* difference = crossed ? left.data() : right.data();
    HalfSumAndDifference(sum, difference, left.data(), right.data(), count);
    EXPECT_EQ(crossed ? right : left, mid);
    EXPECT_EQ(crossed ? left : right, side);
    // Undoes the step above in place: mid + side is a, mid - side is b, apart from rounding.
    SumAndDifference(left.data(), right.data(), sum, difference, count);
    for (int i = 0; i < count; ++i) {
      ASSERT_NEAR(left[i], a[i], 1e-6);
      ASSERT_NEAR(right[i], b[i], 1e-6);
    }
  }
  std::vector<float> mixed = a;
  MixArrays(mixed.data(), mixed.data(), 2.0f, b.data(), 3.0f, count);
  // Adding the array to itself with factor 1 doubles it.
  AddScaledArray(mixed.data(), mixed.data(), count, 1.0f);
  for (int i = 0; i < count; ++i) ASSERT_EQ(mixed[i], 2 * (2 * a[i] + 3 * b[i]));
}

TEST(ArrayFunctions, FindsPeaksInArraysOfAnyLength) {
  for (const int count : {0, 1, 3, 8, 21, 1000}) {
    std::vector<float> values = Noise(count, count);
    // Puts the peak last and makes it negative, so a skipped tail or a missing absolute value
    // shows. Clamping then turns it into -0.5.
    if (count > 0) values[count - 1] = -2;
    EXPECT_EQ(MaxAbsArray(values.data(), count), count > 0 ? 2 : 0);
    ClampArray(values.data(), count, -0.5f, 0.25f);
    EXPECT_EQ(MaxAbsArray(values.data(), count), count > 0 ? 0.5f : 0);
  }
}

TEST(ArrayFunctions, ResamplesLinearly) {
  double values[6] = {0, 1, 2, 9, 9, 9};
  // Both ends stay in place, so the stride is (3 - 1) / (5 - 1) = 0.5. Growing in place must not
  // overwrite inputs still needed.
  ResampleArrayLinear(values, 3, 5);
  EXPECT_THAT(values, ElementsAre(0, 0.5, 1, 1.5, 2, 9));
  ResampleArrayLinear(values, 5, 3);
  EXPECT_THAT(std::vector(values, values + 3), ElementsAre(0, 1, 2));
  // A new length of 1 or an old length of 0 changes nothing.
  ResampleArrayLinear(values, 3, 1);
  ResampleArrayLinear(values, 0, 3);
  EXPECT_THAT(std::vector(values, values + 3), ElementsAre(0, 1, 2));
  values[0] = 4;
  ResampleArrayLinear(values, 1, 3);
  EXPECT_THAT(std::vector(values, values + 3), ElementsAre(4, 4, 4));

  const float src[] = {1, 3, 5};
  float dst[5];
  ResampleCopyLinear(dst, 5, src, 3);
  EXPECT_THAT(dst, ElementsAre(1, 2, 3, 4, 5));
  ResampleCopyLinear(dst, 2, src, 3);
  EXPECT_THAT(dst, ElementsAre(1, 5, 3, 4, 5));
  ResampleCopyLinear(dst, 5, src, 1);
  EXPECT_THAT(dst, ElementsAre(1, 1, 1, 1, 1));
}

TEST(ArrayFunctions, RampsAndNormalises) {
  const float src[] = {1, 1, 2, 4};
  float dst[4];
  // The gain grows after each element: 0.5, 0.75, 1, 1.25.
  ApplyGainRamp(dst, src, 4, 0.5f, 0.25f);
  EXPECT_THAT(dst, ElementsAre(0.5, 0.75, 2, 5));
  ApplyGainRamp(dst, src, 4, 1, 0);
  EXPECT_THAT(dst, ElementsAre(1, 1, 2, 4));
  ApplyGainRamp(dst, dst, 4, 2, 0);
  EXPECT_THAT(dst, ElementsAre(2, 2, 4, 8));
  // The smallest of 2, 2, 4 becomes 0 and the largest 1; the 8 lies outside the count.
  NormalizeToUnitRange(dst, dst, 3);
  EXPECT_THAT(dst, ElementsAre(0, 0, 1, 8));
  NormalizeToUnitRange(dst, src, 2);  // two equal values: nothing to stretch
  EXPECT_THAT(dst, ElementsAre(0, 0, 1, 8));
}

}  // namespace
