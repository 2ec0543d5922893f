/*
 * Checks sums, dot products and extremes at each level, down to the last bit where the order of
 * additions matters. Rounding makes that order visible, so levels may differ from each other, but
 * each has to keep its own results. PlacedArray supplies aligned and unaligned addresses and
 * notices writes around the data. Results start out as 7, so that a value left unwritten is
 * noticed.
 */
#include "vector/statistics.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <numeric>

#include "levels.h"

#define AT(name) name.levels[level]

namespace {

TEST(Statistics, SumsKeepTheirOrderOfAdditions) {
  // From left to right this would give 0, because 1e16 + 1 rounds to 1e16. Separate sums for even
  // and odd places give (1 + 1) + (1e16 - 1e16) = 2.
  const std::vector<double> wide = {1, 1e16, 1, -1e16};
  const std::vector<float> narrow = {0x1p24f, 1, 1, -0x1p24f}, ones(4, 1);
  AtEveryLevel([&](int level) {
    double sum = 7;
    PlacedArray<double> even(wide, 0), odd(wide, 8);
    AT(dSum)(even.data(), 4, &sum);
    EXPECT_EQ(sum, 2);
    AT(dSum)(odd.data(), 4, &sum);
    // Above level 0 the grouping depends on the address: 8 bytes past a multiple of 16, one of the
    // ones is lost.
    EXPECT_EQ(sum, level == 0 ? 2 : 1);
    const double negativeZero = -0.0;
    AT(dSum)(&negativeZero, 1, &sum);
    // A sum that starts from positive zero stays positive: 0.0 + -0.0 is 0.0.
    EXPECT_FALSE(std::signbit(sum));

    float product = 7;
    AT(sDotProduct)(narrow.data(), ones.data(), 4, &product);
    // One by one, each 1 is lost against 2^24 and the result is 0. Added in pairs, 1 - 2^24 is
    // still exact and a 1 remains.
    EXPECT_EQ(product, level == 0 ? 0 : 1);
  });
}

/// The order of the additions shows in the last bits. The hashes over all results are those of the
/// orders written out term by term.
TEST(Statistics, SumsKeepEveryBitAtEveryLengthAndAddress) {
  std::array<uint64_t, kVecLevels> hashes = {};
  for (int len = 1; len < 70; ++len) {
    std::vector<double> a, b;
    for (int i = 0; i < len; ++i) {
      // The numbers must be the same in every run, since the hashes depend on them. RandomNumbers
      // draws from one shared generator, so its numbers would depend on the tests run before.
      a.push_back((i % 3 - 1.1) / (i + 7));
      b.push_back((i % 5 - 2.3) / (i + 3));
    }
    const std::vector<float> c(a.begin(), a.end()), d(b.begin(), b.end());
    const double sum = std::accumulate(a.begin(), a.end(), 0.0);
    const double product = std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
    // Offsets count bytes. 4 suits floats but not doubles, while 1 and 2 suit neither.
    for (int offsetA : {0, 4, 8, 2}) {
      for (int offsetB : {0, 4, 8, 1}) {
        PlacedArray<double> doublesA(a, offsetA), doublesB(b, offsetB);
        PlacedArray<float> floatsA(c, offsetA), floatsB(d, offsetB);
        AtEveryLevel([&](int level) {
          double onlySum = 7, result = 7;
          ASSERT_EQ(AT(dSum)(doublesA.data(), len, &onlySum), VecStatus::Ok);
          ASSERT_NEAR(onlySum, sum, 1e-13);
          ASSERT_EQ(AT(dDotProduct)(doublesA.data(), doublesB.data(), len, &result), VecStatus::Ok);
          ASSERT_NEAR(result, product, 1e-13);
          float small = 7;
          ASSERT_EQ(AT(sDotProduct)(floatsA.data(), floatsB.data(), len, &small), VecStatus::Ok);
          ASSERT_NEAR(small, product, 1e-5);
          for (const double value : {onlySum, result, double{small}}) {
            // Multiplying after each step makes the order of the results count too. Each level
            // takes in 69 lengths * 16 pairs of offsets * 3 values = 3312 results, so a change to
            // these loops changes the hashes.
            hashes[level] = (hashes[level] ^ std::bit_cast<uint64_t>(value)) * 1099511628211u;
          }
        });
      }
    }
  }
  AtEveryLevel([&](int level) {
    const uint64_t expected[] = {0x5e4725dff6240440, 0xd4d5ab46a9d3e808, 0x3a9d5f0b09d3e808};
    // Levels from 2 on share one order of additions and so one hash.
    EXPECT_EQ(hashes[level], expected[std::min(level, 2)]);
  });
}

TEST(Statistics, ExtremesOfDoublesWithNanAndZeros) {
  constexpr double kNan = std::numeric_limits<double>::quiet_NaN();
  // Level 0 keeps what it has unless the next element is greater; the others take every new element
  // that isn't less.
  const struct {
    std::vector<double> values;
    // The first value is for level 0, the second for all levels above.
    double min[2], max[2];
  } cases[] = {
      {{-3}, {-3, -3}, {-3, -3}},
      {{3, -7, 12, 0, 5}, {-7, -7}, {12, 12}},
      {{kNan, 1, 2, 3}, {kNan, 1}, {kNan, 3}},
      {{1, kNan}, {1, kNan}, {1, kNan}},
      {{1, 2, 3, kNan}, {1, 1}, {3, 3}},
      {{0.0, -0.0, 1}, {0.0, -0.0}, {1, 1}},
  };
  for (const auto& test : cases) {
    AtEveryLevel([&](int level) {
      std::vector<double> result(2);
      ASSERT_EQ(AT(dMinMax)(test.values.data(), test.values.size(), &result[0], &result[1]),
                VecStatus::Ok);
      const std::vector<double> expected = {test.min[level > 0], test.max[level > 0]};
      for (int i = 0; i < 2; ++i) {
        // A NaN equals nothing, itself included, so it needs its own check. The others are
        // compared as bits, because 0.0 == -0.0 would hide the sign that the last case is about.
        if (std::isnan(expected[i])) {
          EXPECT_TRUE(std::isnan(result[i]));
        } else {
          EXPECT_EQ(Bits(std::vector{result[i]}), Bits(std::vector{expected[i]}));
        }
      }
    });
  }
}

TEST(Statistics, ExtremesAtEveryLengthAndAddress) {
  for (int len : {1, 2, 5, 8, 31, 32, 33, 100, 2048, 5000}) {
    const auto numbers = RandomNumbers<float>(len);
    // Among equal maxima this finds the last, but sMaxIndex the first, so the index check needs a
    // greatest number that occurs once.
    const auto [least, greatest] = std::minmax_element(numbers.begin(), numbers.end());
    for (int offset : {0, 4, 8, 1}) {
      PlacedArray<float> floats(numbers, offset);
      // Every float fits a double exactly, so the same extremes hold for both.
      PlacedArray<double> doubles({numbers.begin(), numbers.end()}, offset);
      AtEveryLevel([&](int level) {
        float min = 7, max = 7;
        double dMin = 7, dMax = 7;
        int index = 7;
        ASSERT_EQ(AT(sMinMax)(floats.data(), len, &min, &max), VecStatus::Ok);
        EXPECT_EQ(min, *least);
        EXPECT_EQ(max, *greatest);
        ASSERT_EQ(AT(dMinMax)(doubles.data(), len, &dMin, &dMax), VecStatus::Ok);
        EXPECT_EQ(dMin, *least);
        EXPECT_EQ(dMax, *greatest);
        ASSERT_EQ(AT(sMax)(floats.data(), len, &max), VecStatus::Ok);
        EXPECT_EQ(max, *greatest);
        ASSERT_EQ(AT(sMaxIndex)(floats.data(), len, &max, &index), VecStatus::Ok);
        EXPECT_EQ(max, *greatest);
        EXPECT_EQ(index, greatest - numbers.begin());
      });
    }
  }
}

TEST(Statistics, IndexIsTheFirstOfEqualMaxima) {
  const struct {
    int len, first, second;
  } cases[] = {{50, 3, 40}, {10000, 100, 5000}, {10000, 0, 9999}, {10000, 9000, 9998}, {2, 0, 1}};
  for (const auto& test : cases) {
    std::vector<float> numbers(test.len, -1);
    // All numbers are negative, so a search that starts from zero instead of the first element
    // would fail.
    numbers[test.first] = numbers[test.second] = -0.5f;
    AtEveryLevel([&](int level) {
      float max = 7;
      int index = 7;
      AT(sMaxIndex)(numbers.data(), test.len, &max, &index);
      EXPECT_EQ(max, -0.5f);
      EXPECT_EQ(index, test.first);
      // The index may be left out, but the maximum may not.
      EXPECT_EQ(AT(sMaxIndex)(numbers.data(), test.len, &max, nullptr), VecStatus::Ok);
      EXPECT_EQ(max, -0.5f);
    });
  }
}

TEST(Statistics, ArgumentsAreCheckedBeforeAnythingIsWritten) {
  const double wide[] = {1, 2};
  const float narrow[] = {1, 2};
  AtEveryLevel([&](int level) {
    double a = 7, b = 7;
    float c = 7, d = 7;
    int index = 7;
    // Null pointers are reported before a bad length.
    EXPECT_EQ(AT(dSum)(nullptr, 0, &a), VecStatus::NullPointer);
    EXPECT_EQ(AT(dSum)(wide, 0, &a), VecStatus::BadLength);
    EXPECT_EQ(AT(dDotProduct)(wide, wide, 2, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(dDotProduct)(wide, wide, -1, &a), VecStatus::BadLength);
    EXPECT_EQ(AT(dMinMax)(wide, 2, &a, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(dMinMax)(wide, 0, &a, &b), VecStatus::BadLength);
    EXPECT_EQ(AT(sDotProduct)(narrow, nullptr, 0, &c), VecStatus::NullPointer);
    EXPECT_EQ(AT(sMinMax)(narrow, 0, &c, &d), VecStatus::BadLength);
    EXPECT_EQ(AT(sMax)(narrow, 2, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(sMaxIndex)(narrow, 0, &c, &index), VecStatus::BadLength);
    // All five variables must still hold their 7 after the refused calls.
    EXPECT_EQ(a + b + c + d + index, 5 * 7);
  });
}

}  // namespace
