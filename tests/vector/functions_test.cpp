/*
 * Checks sines with cosines, square roots and powers of float arrays at each level that
 * AtEveryLevel hands to the test's lambda. Results for many random numbers are compared with
 * double precision references, special values with exact bit patterns. Many arrays have lengths
 * such as 9 or 1003 that aren't multiples of 4 or 8, so values left over after the last full
 * vector are tested as well. Several calls use one array as input and output, which the functions
 * must allow.
 */
#include "vector/functions.h"

#include <immintrin.h>

#include <bit>
#include <cfenv>
#include <cmath>
#include <limits>

#include "levels.h"

// Needs a variable called level where it is used, which the lambdas take as their parameter.
#define AT(name) name.levels[level]

namespace {

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
constexpr float kInfinity = std::numeric_limits<float>::infinity();
// The quiet NaN that x86 produces for an invalid operation: sign bit set and no payload.
constexpr uint32_t kInvalid = 0xFFC00000;

// Compares where == can't: it tells 0 from -0 and lets a NaN equal itself.
uint32_t Pattern(float x) {
  return std::bit_cast<uint32_t>(x);
}

/// How many floats lie between a result and the exact value.
double UnitsApart(float result, double exact) {
  const float nearest = static_cast<float>(exact);
  // The gap from the nearest float to the next larger one, 2^-23 for an exact value of 1. For 0 it
  // is the smallest subnormal, so the division holds.
  const float unit = std::nextafter(std::abs(nearest), kInfinity) - std::abs(nearest);
  return std::abs(result - exact) / unit;
}

TEST(Functions, SinesOfManyAngles) {
  // Angles of all sizes: most take the fast road, those above 10000 the exact one.
  constexpr int kCount = 1000003;
  auto angles = RandomNumbers<float>(kCount, -10000, 10000);
  const auto scales = RandomNumbers<float>(kCount, -30, 20);
  // Every third angle is scaled by 2^-30 to 2^20, which reaches tiny angles as well as some near
  // 10^10.
  for (int i = 0; i < kCount; i += 3) angles[i] *= std::exp2(scales[i]);
  std::vector<double> sines(kCount), cosines(kCount);
  for (int i = 0; i < kCount; ++i) {
    sines[i] = std::sin(double{angles[i]});
    cosines[i] = std::cos(double{angles[i]});
  }
  AtEveryLevel([&](int level) {
    std::vector<float> s(kCount), c(kCount);
    ASSERT_EQ(AT(sSinCos_HA)(angles.data(), s.data(), c.data(), kCount), VecStatus::Ok);
    for (int i = 0; i < kCount; ++i) {
      ASSERT_LT(UnitsApart(s[i], sines[i]), 1) << "sine of " << angles[i];
      ASSERT_LT(UnitsApart(c[i], cosines[i]), 1) << "cosine of " << angles[i];
    }
  });
}

TEST(Functions, SinesOfGivenAngles) {
  // Sines and cosines are given as bits. The last angle is a signalling NaN, which must come back
  // quiet with its payload kept: 0xFF812345 with bit 22 set is 0xFFC12345.
  const struct {
    float angle;
    uint32_t sine, cosine;
  } cases[] = {
      {0, 0, 0x3F800000},
      {-0.0f, 0x80000000, 0x3F800000},
      {1, 0x3F576AA4, 0x3F0A5140},
      {-2.5f, 0xBF193578, 0xBF4D17BF},
      {1000000, 0xBEB33259, 0x3F6FCEFD},
      {0x1p30f, 0xBF1E091B, 0x3F4965A3},
      {1e10f, 0xBEF99A64, 0x3F5F84C5},
      {3.4028235e38f, 0xBF0599B3, 0x3F5A5F96},
      {std::bit_cast<float>(0xFF812345), 0xFFC12345, 0xFFC12345},
  };
  AtEveryLevel([&](int level) {
    for (const auto& test : cases) {
      // Alone, and in a group with an angle that sends it down the other road.
      for (float company : {1.0f, 20000.0f}) {
        // Places 0 and 8 put the angle both in a full group of eight and in the rest behind it.
        std::vector<float> angles(9, company), cosines(9);
        angles[0] = angles[8] = test.angle;
        ASSERT_EQ(AT(sSinCos_HA)(angles.data(), angles.data(), cosines.data(), 9), VecStatus::Ok);
        for (int i : {0, 8}) {
          EXPECT_EQ(Pattern(angles[i]), test.sine) << test.angle;
          EXPECT_EQ(Pattern(cosines[i]), test.cosine) << test.angle;
        }
      }
    }
  });
}

TEST(Functions, InfiniteAnglesAreReportedAndTheRestIsComputed) {
  AtEveryLevel([&](int level) {
    const std::vector<float> angles = {0, -kInfinity, 0, 0, 0, 0, 0, 0, 0, kInfinity, 0};
    std::vector<float> sines(11), cosines(11);
    // Exception flags stay set until cleared, so an earlier one would make the check of FE_INVALID
    // pass by itself.
    std::feclearexcept(FE_ALL_EXCEPT);
    EXPECT_EQ(AT(sSinCos_HA)(angles.data(), sines.data(), cosines.data(), 11),
              VecStatus::DomainError);
    EXPECT_TRUE(std::fetestexcept(FE_INVALID));
    for (int i = 0; i < 11; ++i) {
      EXPECT_EQ(Pattern(sines[i]), std::isinf(angles[i]) ? kInvalid : 0);
      EXPECT_EQ(Pattern(cosines[i]), std::isinf(angles[i]) ? kInvalid : Pattern(1));
    }
  });
}

TEST(Functions, RootsAreExact) {
  auto numbers = RandomNumbers<float>(1003, 0, 1);
  for (int i = 0; i < 1003; i += 2) numbers[i] *= std::exp2(i % 250 - 125.0f);
  // Set after the scaling, which would change the even place 18: the smallest subnormal, infinity,
  // and -0, whose root is -0 and no error.
  numbers[17] = 0x1p-149f;
  numbers[18] = kInfinity;
  numbers[1001] = -0.0f;
  AtEveryLevel([&](int level) {
    std::vector<float> roots = numbers;
    ASSERT_EQ(AT(sSqrt)(roots.data(), roots.data(), 1003), VecStatus::Ok);
    for (int i = 0; i < 1003; ++i) ASSERT_EQ(Pattern(roots[i]), Pattern(std::sqrt(numbers[i])));

    // Even the smallest negative number is an error, yet the values around it must still be
    // computed and the NaN only made quiet.
    for (float negative : {-1.0f, -0x1p-149f, -kInfinity}) {
      std::vector<float> some = {4, 4, 4, negative, 4, std::bit_cast<float>(0xFF812345)};
      EXPECT_EQ(AT(sSqrt)(some.data(), some.data(), 6), VecStatus::DomainError);
      EXPECT_EQ(Pattern(some[3]), kInvalid);
      EXPECT_EQ(some[4], 2);
      EXPECT_EQ(Pattern(some[5]), 0xFFC12345);
    }
  });
}

TEST(Functions, PowersOfManyNumbers) {
  constexpr int kCount = 5003;
  for (float exponent : {0.5f, -1.0f, 1.0f, 3.7f, -0.01f, 2.0f, 20.0f}) {
    auto numbers = RandomNumbers<float>(kCount, 0, 50);
    numbers[100] = 1e-40f;
    AtEveryLevel([&](int level) {
      auto powers = numbers;
      ASSERT_EQ(AT(sPowScalar)(powers.data(), exponent, powers.data(), kCount), VecStatus::Ok);
      for (int i = 0; i < kCount; ++i) {
        const double exact = std::pow(double{numbers[i]}, double{exponent});
        // Within the normal range of float one unit of error is allowed. Outside it the result
        // must match the rounded one: 1e-40 to the power of -1 is about 1e40 and becomes infinity,
        // and its square becomes 0.
        if (exact > 1e-37 && exact < 3e38) {
          ASSERT_LE(UnitsApart(powers[i], exact), 1)
              << numbers[i] << " to the power of " << exponent;
        } else {
          ASSERT_EQ(powers[i], static_cast<float>(exact));
        }
      }
    });
  }
}

TEST(Functions, PowersOfSpecialNumbers) {
  const float payload = std::bit_cast<float>(0xFFC12345);
  // A base of 1 or an exponent of 0 gives 1 even with a NaN. A negative base keeps its sign for
  // odd whole exponents only: -10 to the 51 overflows to -infinity, -2 to the 2^24 to +infinity.
  // For finite negative bases other than -0, a fractional exponent is an error.
  const struct {
    float x, exponent, power;
    VecStatus status = VecStatus::Ok;
  } cases[] = {
      {kNan, 0, 1},
      {0, -0.0f, 1},
      {1, kNan, 1},
      {1, kInfinity, 1},
      {-1, kInfinity, 1},
      {payload, 3, payload},
      {3, payload, payload},
      {0, -kInfinity, kInfinity, VecStatus::DomainError},
      {2, kInfinity, kInfinity},
      {-2, -kInfinity, 0},
      {0.5f, -kInfinity, kInfinity},
      {kInfinity, -1, 0},
      {-kInfinity, 3, -kInfinity},
      {-kInfinity, -3, -0.0f},
      {-kInfinity, 0.5f, kInfinity},
      {0, -1, kInfinity, VecStatus::DomainError},
      {-0.0f, -1, -kInfinity, VecStatus::DomainError},
      {-0.0f, -2, kInfinity, VecStatus::DomainError},
      {-0.0f, 3, -0.0f},
      {-0.0f, 0.5f, 0},
      {-8, 1 / 3.0f, std::bit_cast<float>(kInvalid), VecStatus::DomainError},
      {-2, 3, -8},
      {-2, 4, 16},
      {-2, 0x1p24f, kInfinity},
      {-10, 51, -kInfinity},
      {-10, -51, -0.0f},
      {10, 50, kInfinity},
      {2, -140, 0x1p-140f},
      {-3, 2, 9},
      {kNan, 2, kNan},
      {0, -2, kInfinity, VecStatus::DomainError},
  };
  AtEveryLevel([&](int level) {
    for (const auto& test : cases) {
      SCOPED_TRACE(testing::Message() << test.x << " to the power of " << test.exponent);
      // The ones in between stay 1 under any exponent and add no error, so the status comes from
      // the tested number alone.
      std::vector<float> numbers(9, 1);
      numbers[0] = numbers[8] = test.x;
      EXPECT_EQ(AT(sPowScalar)(numbers.data(), test.exponent, numbers.data(), 9), test.status);
      EXPECT_EQ(Pattern(numbers[0]), Pattern(test.power));
      EXPECT_EQ(Pattern(numbers[8]), Pattern(test.power));
      EXPECT_EQ(numbers[1], 1);
    }
  });
}

TEST(Functions, IgnoreAndKeepTheCallersSettings) {
  // Bits of the SSE control register. The subnormal 1e-40 in small would count as 0 under
  // kDenormalsAreZero, so its roots and powers would show if the caller's settings leaked in.
  constexpr unsigned kTowardsZero = 3 << 13, kFlushToZero = 1 << 15, kDenormalsAreZero = 1 << 6;
  const auto numbers = RandomNumbers<float>(1001, 0, 20000);
  std::vector<float> small(1001, 1e-40f);
  const auto compute = [&](int level) {
    std::vector<float> results(5 * 1001);
    float* to = results.data();
    AT(sSinCos_HA)(numbers.data(), to, to + 1001, 1001);
    AT(sSqrt)(small.data(), to + 2 * 1001, 1001);
    AT(sPowScalar)(numbers.data(), -0.7f, to + 3 * 1001, 1001);
    AT(sPowScalar)(small.data(), 1.01f, to + 4 * 1001, 1001);
    return results;
  };
  AtEveryLevel([&](int level) {
    const auto expected = compute(level);
    // Read after the first run, so exception flags raised by it are already included when the
    // register is compared below.
    const unsigned usual = _mm_getcsr();
    const unsigned changed = usual | kTowardsZero | kFlushToZero | kDenormalsAreZero;
    _mm_setcsr(changed);
    const auto results = compute(level);
    const unsigned afterwards = _mm_getcsr();
    // Restored before the expectations, so that the test framework doesn't run with the changed
    // settings.
    _mm_setcsr(usual);
    EXPECT_EQ(afterwards, changed);
    EXPECT_EQ(Bits(results), Bits(expected));
  });
}

TEST(Functions, CheckTheirArguments) {
  float x = 7, y = 7;
  AtEveryLevel([&](int level) {
    // Null pointers are reported before the length, which is bad here too. A length of 0 counts as
    // an error and not as nothing to do, and y must keep its 7 throughout.
    EXPECT_EQ(AT(sSinCos_HA)(&x, &y, nullptr, 0), VecStatus::NullPointer);
    EXPECT_EQ(AT(sSinCos_HA)(&x, &y, &y, 0), VecStatus::BadLength);
    EXPECT_EQ(AT(sSqrt)(nullptr, &y, 1), VecStatus::NullPointer);
    EXPECT_EQ(AT(sPowScalar)(&x, 2, &y, -1), VecStatus::BadLength);
    EXPECT_EQ(y, 7);
  });
}

}  // namespace
