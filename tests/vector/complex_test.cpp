/*
 * Compares complex products with the schoolbook formula exactly, and magnitudes and phases with
 * double precision results within a tolerance. Numbers are stored as alternating real and
 * imaginary parts, and lengths count pairs. Level 0 has its own expectations for very small
 * magnitudes and for some phases around signed zeros and infinity; the other levels share one set.
 */
#include "vector/complex.h"

#include <cfenv>
#include <cmath>
#include <complex>
#include <limits>

#include "levels.h"

#define AT(name) name.levels[level]

namespace {

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
constexpr float kInfinity = std::numeric_limits<float>::infinity();
constexpr float kPi = 0x1.921fb6p+1f;

// A length of len means 2 * len array elements. For example, (1, 2) times (3, 4) gives 1 * 3 - 2 *
// 4 = -5 and 1 * 4 + 2 * 3 = 10.
template <class T, class Operation>
void CheckProducts(const Operation& multiply) {
  for (int len : {1, 2, 3, 4, 5, 8, 11}) {
    const auto a = RandomNumbers<T>(2 * len), b = RandomNumbers<T>(2 * len);
    std::vector<T> expected(2 * len);
    for (int i = 0; i < 2 * len; i += 2) {
      const T realA = a[i], imaginaryA = a[i + 1], realB = b[i], imaginaryB = b[i + 1];
      expected[i] = realA * realB - imaginaryA * imaginaryB;
      expected[i + 1] = realA * imaginaryB + imaginaryA * realB;
    }
    for (int offset : {0, 4, 8, 1}) {
      AtEveryLevel([&](int level) {
        PlacedArray<T> first(a, offset), second(b, 8), product(a, offset);
        ASSERT_EQ(multiply.levels[level](first.data(), second.data(), product.data(), len),
                  VecStatus::Ok);
        ASSERT_EQ(product.values(), expected);
        // Writes over the first source and, below, over the second one. Storing a real part before
        // both parts of that source are read would spoil the imaginary part.
        multiply.levels[level](first.data(), second.data(), first.data(), len);
        ASSERT_EQ(first.values(), expected);
        PlacedArray<T> again(a, 0);
        multiply.levels[level](again.data(), second.data(), second.data(), len);
        ASSERT_EQ(second.values(), expected);
      });
    }
  }
}

TEST(Complex, ProductsAreTheSameAtEveryLevel) {
  CheckProducts<float>(sComplexMul);
  CheckProducts<double>(dComplexMul);
}

/// The magnitude or phase of one number, computed among `company` others.
template <class Operation>
float Single(const Operation& operation, int level, float x, float y,
             std::vector<float> company = {}) {
  // The number under test goes in front, so its answer is result[0] whatever the company is.
  company.insert(company.begin(), {x, y});
  std::vector<float> result(company.size() / 2);
  EXPECT_EQ(operation.levels[level](company.data(), result.data(), result.size()), VecStatus::Ok);
  return result[0];
}

TEST(Complex, MagnitudesAndPhasesAreCloseToTheExactOnes) {
  for (int len : {1, 3, 8, 13, 500}) {
    // Magnitudes from 1e-15 to 1e15.
    auto numbers = RandomNumbers<float>(2 * len);
    const auto scales = RandomNumbers<float>(len, -15, 15);
    // Both parts of a number share one scale, which keeps its phase spread out while the magnitude
    // varies.
    for (int i = 0; i < 2 * len; ++i) numbers[i] *= std::pow(10.0f, scales[i / 2]);
    for (int offset : {0, 4}) {
      AtEveryLevel([&](int level) {
        PlacedArray<float> source(numbers, 0), magnitudes(scales, offset), phases(scales, offset);
        ASSERT_EQ(AT(sComplexMagnitude)(source.data(), magnitudes.data(), len), VecStatus::Ok);
        ASSERT_EQ(AT(sComplexPhase)(source.data(), phases.data(), len), VecStatus::Ok);
        for (int i = 0; i < len; ++i) {
          const std::complex<double> exact(numbers[2 * i], numbers[2 * i + 1]);
          // The magnitude is checked by its ratio because it spans thirty decades; an absolute
          // limit would mean nothing at 1e-15.
          ASSERT_NEAR(magnitudes.values()[i] / std::abs(exact), 1, 1e-6);
          ASSERT_NEAR(phases.values()[i], std::arg(exact), 1e-6);
        }
      });
    }
  }
}

TEST(Complex, MagnitudesAtTheEndsOfTheRange) {
  AtEveryLevel([&](int level) {
    const auto magnitude = [&](float x, float y, std::vector<float> company = {}) {
      return Single(sComplexMagnitude, level, x, y, company);
    };
    EXPECT_EQ(magnitude(3, 4, {0, 0}), 5);
    EXPECT_EQ(magnitude(-0.0f, -0.0f), 0);
    // The square, 1e-46, is below half the smallest float and becomes 0; only level 0 still finds
    // the magnitude.
    EXPECT_EQ(magnitude(1e-23f, 0), level == 0 ? 1e-23f : 0);
    // The square, 4e38, exceeds the largest float although the magnitude itself fits.
    EXPECT_EQ(magnitude(2e19f, 0), 2e19f);
    EXPECT_EQ(magnitude(3e38f, 1e38f, {1, 1, 0, 0}), std::hypot(3e38f, 1e38f));
    EXPECT_EQ(magnitude(-kInfinity, 1), kInfinity);
    EXPECT_TRUE(std::isnan(magnitude(kNan, 1)));
  });
}

TEST(Complex, PhasesOfSpecialNumbers) {
  const struct {
    // Level 0 agrees with atan2 on signed zeros: (-0, 0) gives pi and (0, -0) gives -0. The other
    // levels give 0 for both.
    float x, y, phase, phaseAtLevel0;
  } cases[] = {
      {1, 0, 0, 0},
      {1, -0.0f, -0.0f, -0.0f},
      {-1, 0, kPi, kPi},
      {-1, -0.0f, -kPi, -kPi},
      {0, 1, kPi / 2, kPi / 2},
      {-0.0f, -1, -kPi / 2, -kPi / 2},
      {-0.0f, 0, 0, kPi},
      {0, -0.0f, 0, -0.0f},
      {kInfinity, -1, 0, -0.0f},
      {-kInfinity, -1, -kPi, -kPi},
      {1, -kInfinity, -kPi / 2, -kPi / 2},
      {kInfinity, kInfinity, kPi / 4, kPi / 4},
      {-kInfinity, kInfinity, 0x1.2d97c8p+1f, 0x1.2d97c8p+1f},
      // The ratio of the parts exceeds every float.
      {1e-30f, 1e30f, kPi / 2, kPi / 2},
      {-1e-30f, -1e30f, -kPi / 2, -kPi / 2},
      {1e-40f, 1, kPi / 2, kPi / 2},
  };
  // The others of the group must not matter.
  const std::vector<float> companies[] = {{}, {1, 1, kInfinity, 1, -1, 1, 2, 0}};
  AtEveryLevel([&](int level) {
    for (const auto& test : cases) {
      SCOPED_TRACE(testing::Message() << test.x << " " << test.y);
      for (const std::vector<float>& company : companies) {
        const float phase = Single(sComplexPhase, level, test.x, test.y, company);
        // Compares bits because 0 and -0 would otherwise count as the same phase.
        EXPECT_EQ(Bits(std::vector{phase}),
                  Bits(std::vector{level == 0 ? test.phaseAtLevel0 : test.phase}));
      }
    }
    // Both parts are subnormal. 1e-40 is only some 71,000 times the smallest float, so the ratio
    // is too coarse for the usual 1e-6.
    EXPECT_NEAR(Single(sComplexPhase, level, 1e-40f, 2e-40f), std::atan(2.0), 1e-4);
    EXPECT_TRUE(std::isnan(Single(sComplexPhase, level, kNan, 1)));
    EXPECT_TRUE(std::isnan(Single(sComplexPhase, level, 0, kNan)));
  });
}

TEST(Complex, PhasesLeaveNoFlagsOfSpecialNumbers) {
  // Dividing the parts carelessly would raise flags: 0 / 0 is invalid, and 1e-38 / 1e38
  // underflows.
  const float numbers[] = {kInfinity, kNan, 0, 0, 1e-38f, 1e38f};
  float phases[3];
  AtEveryLevel([&](int level) {
    if (level == 0) return;
    // Flags stay set until cleared, so those of earlier work must go before the call.
    std::feclearexcept(FE_ALL_EXCEPT);
    AT(sComplexPhase)(numbers, phases, 3);
    EXPECT_EQ(std::fetestexcept(FE_INVALID | FE_UNDERFLOW), 0);
  });
}

}  // namespace
