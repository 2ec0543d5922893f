/*
 * Runs the array operations at each level that AtEveryLevel hands out and compares the results
 * with plain scalar arithmetic, bit for bit. Two tables pair an operation with its meaning for one
 * element, and CheckAll sends them through CheckCase for a choice of lengths and offsets. The
 * remaining tests cover what the tables cannot express: special constants, overlapping arrays, the
 * order of additions and integer conversion.
 */
#include "vector/array.h"

#include <cmath>
#include <functional>
#include <limits>
#include <utility>

#include "levels.h"
#include "vector/processor.h"

namespace {

/// An operation beside its meaning for one element. `run` finds `a` in `srcDst` too, and writes
/// there.
template <class T>
struct Case {
  const char* name;
  // One signature fits operations of different shapes; a case ignores what it does not need.
  // In-place operations find their first operand in srcDst.
  std::function<VecStatus(int level, const T* a, const T* b, T* srcDst, int len)> run;
  std::function<T(T a, T b)> expected;
};

// Works out the expected array once, then runs the operation at each level twice: into a separate
// destination, and with the first source as destination. The numbers are random, so the expected
// values must come from the same a and b that are passed on.
template <class T>
void CheckCase(const Case<T>& test, int len, int offset) {
  SCOPED_TRACE(test.name + (" of " + std::to_string(len)) + " at " + std::to_string(offset));
  const auto a = RandomNumbers<T>(len), b = RandomNumbers<T>(len);
  std::vector<T> expected(len);
  for (int i = 0; i < len; ++i) expected[i] = test.expected(a[i], b[i]);
  AtEveryLevel([&](int level) {
    // The three arrays get different offsets where possible: for offset 4 they are 0, 8 and 4. The
    // result starts as a copy of a because in-place operations read it.
    PlacedArray<T> first(a, 0), second(b, (offset + 4) % 16), result(a, offset);
    ASSERT_EQ(test.run(level, first.data(), second.data(), result.data(), len), VecStatus::Ok);
    // Comparing bits tells -0.0 from 0.0, which == does not, and lets equal NaNs match.
    ASSERT_EQ(Bits(result.values()), Bits(expected));
    PlacedArray<T> both(a, offset);
    ASSERT_EQ(test.run(level, both.data(), second.data(), both.data(), len), VecStatus::Ok);
    ASSERT_EQ(Bits(both.values()), Bits(expected)) << "when the destination is the first source";
    // A length of zero is an error and not an empty success. With a null pointer as well, the
    // pointer is reported first, so the order of the two checks matters.
    EXPECT_EQ(test.run(level, first.data(), second.data(), first.data(), 0), VecStatus::BadLength);
    EXPECT_EQ(test.run(level, first.data(), second.data(), nullptr, 0), VecStatus::NullPointer);
  });
}

// Needs a variable called level in scope, which each lambda below takes as a parameter.
#define AT(name) name.levels[level]

// The order of operands differs between cases. sSub takes its first source away from the second,
// so a = 1 and b = 3 give 2, while sSubInPlace takes b away from the destination. sAddProduct adds
// a * b to a destination that starts as a, hence a + a * b. Filling with -0.0f shows whether the
// sign bit survives.
const std::vector<Case<float>> kFloatCases = {
    {"sCopy", [](int level, auto a, auto, auto c, int len) { return AT(sCopy)(a, c, len); },
     [](float a, float) { return a; }},
    {"sMove", [](int level, auto a, auto, auto c, int len) { return AT(sMove)(a, c, len); },
     [](float a, float) { return a; }},
    {"sSet", [](int level, auto, auto, auto c, int len) { return AT(sSet)(-0.0f, c, len); },
     [](float, float) { return -0.0f; }},
    {"sZero", [](int level, auto, auto, auto c, int len) { return AT(sZero)(c, len); },
     [](float, float) { return 0.0f; }},
    {"sAddScalarInPlace",
     [](int level, auto, auto, auto c, int len) { return AT(sAddScalarInPlace)(0.1f, c, len); },
     [](float a, float) { return a + 0.1f; }},
    {"sMulScalarInPlace",
     [](int level, auto, auto, auto c, int len) { return AT(sMulScalarInPlace)(0.1f, c, len); },
     [](float a, float) { return a * 0.1f; }},
    {"sAddInPlace",
     [](int level, auto, auto b, auto c, int len) { return AT(sAddInPlace)(b, c, len); },
     [](float a, float b) { return a + b; }},
    {"sAddScalar",
     [](int level, auto a, auto, auto c, int len) { return AT(sAddScalar)(a, 0.1f, c, len); },
     [](float a, float) { return a + 0.1f; }},
    {"sAdd", [](int level, auto a, auto b, auto c, int len) { return AT(sAdd)(a, b, c, len); },
     [](float a, float b) { return a + b; }},
    {"sSub", [](int level, auto a, auto b, auto c, int len) { return AT(sSub)(a, b, c, len); },
     [](float a, float b) { return b - a; }},
    {"sSubInPlace",
     [](int level, auto, auto b, auto c, int len) { return AT(sSubInPlace)(b, c, len); },
     [](float a, float b) { return a - b; }},
    {"sSquare", [](int level, auto a, auto, auto c, int len) { return AT(sSquare)(a, c, len); },
     [](float a, float) { return a * a; }},
    {"sSquareInPlace",
     [](int level, auto, auto, auto c, int len) { return AT(sSquareInPlace)(c, len); },
     [](float a, float) { return a * a; }},
    {"sMul", [](int level, auto a, auto b, auto c, int len) { return AT(sMul)(a, b, c, len); },
     [](float a, float b) { return a * b; }},
    {"sAddProduct",
     [](int level, auto a, auto b, auto c, int len) { return AT(sAddProduct)(a, b, c, len); },
     [](float a, float b) { return a + a * b; }},
};

// 0.1 has no exact binary form, so a scalar that was narrowed to float on its way would change the
// bits of the result.
const std::vector<Case<double>> kDoubleCases = {
    {"dCopy", [](int level, auto a, auto, auto c, int len) { return AT(dCopy)(a, c, len); },
     [](double a, double) { return a; }},
    {"dSet", [](int level, auto, auto, auto c, int len) { return AT(dSet)(-0.0, c, len); },
     [](double, double) { return -0.0; }},
    {"dZero", [](int level, auto, auto, auto c, int len) { return AT(dZero)(c, len); },
     [](double, double) { return 0.0; }},
    {"dAddScalarInPlace",
     [](int level, auto, auto, auto c, int len) { return AT(dAddScalarInPlace)(0.1, c, len); },
     [](double a, double) { return a + 0.1; }},
    {"dMulScalarInPlace",
     [](int level, auto, auto, auto c, int len) { return AT(dMulScalarInPlace)(0.1, c, len); },
     [](double a, double) { return a * 0.1; }},
    {"dAddInPlace",
     [](int level, auto, auto b, auto c, int len) { return AT(dAddInPlace)(b, c, len); },
     [](double a, double b) { return a + b; }},
    {"dMulScalar",
     [](int level, auto a, auto, auto c, int len) { return AT(dMulScalar)(a, 0.1, c, len); },
     [](double a, double) { return a * 0.1; }},
    {"dAddScaledInPlace",
     [](int level, auto, auto b, auto c, int len) { return AT(dAddScaledInPlace)(b, 0.1, c, len); },
     [](double a, double b) { return a + b * 0.1; }},
    {"dMul", [](int level, auto a, auto b, auto c, int len) { return AT(dMul)(a, b, c, len); },
     [](double a, double b) { return a * b; }},
};

// Runs each case with each pairing of length and offset.
template <class T>
void CheckAll(const std::vector<Case<T>>& cases, const std::vector<int>& lengths,
              const std::vector<int>& offsets) {
  for (const auto& test : cases) {
    for (int len : lengths) {
      for (int offset : offsets) CheckCase(test, len, offset);
    }
  }
}

TEST(Arrays, GiveTheSameBitsAtEveryLevelLengthAndAddress) {
  // Lengths below, at and above powers of two leave different remainders after whole blocks: 11 is
  // 8 + 3, 19 is 16 + 3 and 75 is 64 + 11.
  const std::vector<int> lengths = {1, 2, 3, 7, 8, 11, 19, 64, 75};
  CheckAll(kFloatCases, lengths, {0, 1, 4, 8, 12, 20});
  CheckAll(kDoubleCases, lengths, {0, 4, 8, 24});
}

TEST(Arrays, GiveTheSameBitsWhenTheyBypassTheCaches) {
  // Lowers the global threshold so that short arrays reach it: 16 floats and 8 doubles, the
  // shortest lengths here, both take 64 bytes.
  const int64_t usual = std::exchange(StreamingThreshold, 64);
  CheckAll(kFloatCases, {16, 19, 75}, {0, 1, 4, 12, 20});
  CheckAll(kDoubleCases, {8, 11, 75}, {0, 4, 8, 24});
  // The threshold is shared, so later tests depend on this line. A failed ASSERT in CheckCase only
  // leaves the lambda it stands in, so the line is still reached.
  StreamingThreshold = usual;
}

TEST(Arrays, ConstantsZeroAndOneAreNoArithmetic) {
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  // Each of these would give away real arithmetic: -0.0 + 0.0 is 0.0, NaN and infinity times 0 are
  // NaN, -5 times 0 is -0.0, and the tiny last number is lost where subnormals are flushed to
  // zero.
  const std::vector<float> odd = {-0.0f, kNan, -kInfinity, -5, 1e-45f};
  const std::vector<double> odder(odd.begin(), odd.end());
  // The expected zeros are positive, even when the factor is -0.0.
  const auto zeros = testing::Each(0u);
  AtEveryLevel([&](int level) {
    for (float zero : {0.0f, -0.0f}) {
      auto x = odd;
      EXPECT_EQ(AT(sAddScalarInPlace)(zero, x.data(), 5), VecStatus::Ok);
      EXPECT_EQ(Bits(x), Bits(odd));
      EXPECT_EQ(AT(sAddScalar)(odd.data(), zero, x.data(), 5), VecStatus::Ok);
      EXPECT_EQ(Bits(x), Bits(odd));
      EXPECT_EQ(AT(sMulScalarInPlace)(1, x.data(), 5), VecStatus::Ok);
      EXPECT_EQ(Bits(x), Bits(odd));
      // Multiplying by zero has to fill with zeros instead of multiplying, or NaN and infinity
      // would leave NaN behind.
      EXPECT_EQ(AT(sMulScalarInPlace)(zero, x.data(), 5), VecStatus::Ok);
      EXPECT_THAT(Bits(x), zeros);

      auto y = odder;
      EXPECT_EQ(AT(dAddScalarInPlace)(zero, y.data(), 5), VecStatus::Ok);
      EXPECT_EQ(Bits(y), Bits(odder));
      EXPECT_EQ(AT(dMulScalar)(odder.data(), 1, y.data(), 5), VecStatus::Ok);
      EXPECT_EQ(Bits(y), Bits(odder));
      EXPECT_EQ(AT(dMulScalar)(odder.data(), zero, y.data(), 5), VecStatus::Ok);
      EXPECT_THAT(Bits(y), zeros);
    }
    auto x = odd;
    // NaN equals neither 0 nor 1, so no shortcut may catch it and each element must turn into NaN.
    EXPECT_EQ(AT(sMulScalarInPlace)(kNan, x.data(), 5), VecStatus::Ok);
    for (float value : x) EXPECT_TRUE(std::isnan(value));
  });
}

TEST(Arrays, FillWithTheExactBits) {
  // The exponent bits are set and the top bit of the fraction is clear, which marks a signalling
  // NaN. Arithmetic on it would set that bit and give 0xFFE12345.
  const uint32_t signalling = 0xFFA12345;
  float value;
  // Copies the bytes, since a conversion from the integer would yield an ordinary number.
  std::memcpy(&value, &signalling, sizeof value);
  AtEveryLevel([&](int level) {
    std::vector<float> filled(21);
    AT(sSet)(value, filled.data(), 21);
    EXPECT_THAT(Bits(filled), testing::Each(signalling));
  });
}

TEST(Arrays, MoveWithinAnArray) {
  const auto numbers = RandomNumbers<double>(100);
  AtEveryLevel([&](int level) {
    auto up = numbers, down = numbers;
    // The destination is one element ahead, so a plain forward copy would spread the first number
    // over the array. The next line needs the opposite direction.
    AT(dMove)(up.data(), up.data() + 1, 99);
    AT(dMove)(down.data() + 1, down.data(), 99);
    for (int i = 0; i < 99; ++i) {
      ASSERT_EQ(up[i + 1], numbers[i]);
      ASSERT_EQ(down[i], numbers[i + 1]);
    }
  });
}

TEST(Arrays, AddProductRoundsTwiceAndRunsInOrder) {
  AtEveryLevel([&](int level) {
    // The exact square is 1 + 2^-11 + 2^-24. Rounded to a float it loses the last term, and the
    // sum is 0; a fused multiply-add would leave 2^-24.
    const float factor = 1 + 0x1p-12f;
    float sum = -(1 + 0x1p-11f);
    AT(sAddProduct)(&factor, &factor, &sum, 1);
    EXPECT_EQ(sum, 0);

    // Each sum is a factor of the next one.
    std::vector<float> chain(50, 1), ones(50, 1);
    // Starting from ones, chain[1] becomes 1 + 1 * 1 = 2, chain[2] becomes 1 + 2 * 1 = 3, and so
    // on. Loading several old factors at once would give 2 instead.
    AT(sAddProduct)(chain.data(), ones.data(), chain.data() + 1, 49);
    for (int i = 0; i < 50; ++i) ASSERT_EQ(chain[i], i + 1);
  });
}

TEST(Arrays, ConvertIntegersWithoutScaling) {
  std::vector<int16_t> shorts = {32767, -32768, 0, -1};
  // 16777217 is 2^24 + 1, halfway between two floats, and goes to the even one, 16777216.
  // 2147483647 rounds up to 2^31.
  std::vector<int32_t> ints = {16777217, 2147483647, -3};
  for (int i = 0; i < 30; ++i) {
    shorts.push_back(i * 1001 - 15000);
    ints.push_back(i * 10000019);
  }
  AtEveryLevel([&](int level) {
    // Has room for 34 numbers, which also suffices for the 33 integers converted next.
    std::vector<float> floats(shorts.size());
    ASSERT_EQ(AT(sConvertFromInt16)(shorts.data(), floats.data(), shorts.size()), VecStatus::Ok);
    for (size_t i = 0; i < shorts.size(); ++i) ASSERT_EQ(floats[i], shorts[i]);
    ASSERT_EQ(AT(sConvertFromInt32)(ints.data(), floats.data(), ints.size()), VecStatus::Ok);
    EXPECT_EQ(floats[0], 16777216.0f);
    EXPECT_EQ(floats[1], 2147483648.0f);
    for (size_t i = 0; i < ints.size(); ++i) ASSERT_EQ(floats[i], static_cast<float>(ints[i]));
    EXPECT_EQ(AT(sConvertFromInt16)(nullptr, floats.data(), 0), VecStatus::NullPointer);
  });
}

}  // namespace
