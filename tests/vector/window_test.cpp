/*
 * Checks the window functions by applying them to ones, which leaves the bare weights to compare
 * with the textbook formulas. A second test looks at the ends, where a weight of zero meets
 * negative, infinite or NaN elements and the levels differ in detail.
 */
#include "vector/window.h"

#include <climits>
#include <cmath>
#include <limits>
#include <numbers>

#include "levels.h"

#define AT(name) name.levels[level]

namespace {

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
constexpr float kInfinity = std::numeric_limits<float>::infinity();

template <class T, class Window>
void CheckWindow(const Window& window, double (*weight)(double angle)) {
  for (int len : {4, 5, 6, 7, 8, 9, 10, 11, 16, 100, 1023, 4097}) {
    AtEveryLevel([&](int level) {
      std::vector<T> ones(len, 1);
      ASSERT_EQ(window.levels[level](ones.data(), len), VecStatus::Ok);
      for (int i = 0; i < len; ++i) {
        // The angle runs from 0 at the first element to a full turn at the last, so both ends
        // belong to the window.
        const double exact = weight(2 * std::numbers::pi * i / (len - 1));
        ASSERT_NEAR(ones[i], exact, sizeof(T) == 8 ? 1e-10 : 1e-5) << i << " of " << len;
        // The two halves must match exactly, not just within the tolerance.
        ASSERT_EQ(ones[i], ones[len - 1 - i]);
      }
    });
  }
}

TEST(Windows, FollowTheirFormulas) {
  const auto bartlett = [](double angle) { return 1 - std::abs(1 - angle / std::numbers::pi); };
  const auto blackman = [](double angle) {
    return 0.42 - 0.5 * std::cos(angle) + 0.08 * std::cos(2 * angle);
  };
  const auto hann = [](double angle) { return 0.5 - 0.5 * std::cos(angle); };
  CheckWindow<double>(dWindowBartlettInPlace, bartlett);
  CheckWindow<float>(sWindowBartlettInPlace, bartlett);
  CheckWindow<double>(dWindowBlackmanInPlace, blackman);
  CheckWindow<float>(sWindowBlackmanInPlace, blackman);
  CheckWindow<double>(dWindowHannInPlace, hann);
  CheckWindow<float>(sWindowHannInPlace, hann);
}

TEST(Windows, EndsAndMiddle) {
  const auto bits = [](auto... values) { return Bits(std::vector{values...}); };
  AtEveryLevel([&](int level) {
    // Three elements: all but the Hann window of doubles clear the ends, whatever they hold.
    for (const auto& window :
         {sWindowBartlettInPlace, sWindowBlackmanInPlace, sWindowHannInPlace}) {
      std::vector<float> three = {-5, kNan, kInfinity};
      window.levels[level](three.data(), 3);
      // Compared as bits, since the ends must be positive zeros and the NaN in the middle must
      // survive.
      EXPECT_EQ(Bits(three), bits(0.0f, kNan, 0.0f));
    }
    std::vector<double> three = {-5, 3, kInfinity};
    AT(dWindowHannInPlace)(three.data(), 3);
    // Here the ends are multiplied: -5 * 0 is -0.0, and infinity * 0 is NaN.
    EXPECT_EQ(bits(three[0], three[1]), bits(-0.0, 3.0));
    EXPECT_TRUE(std::isnan(three[2]));

    std::vector<double> five = {-3, 1, 1, 1, kInfinity};
    AT(dWindowBartlettInPlace)(five.data(), 5);
    // Level 0 clears the ends, while the others multiply them, which turns -3 into -0.0 and
    // infinity into NaN.
    EXPECT_EQ(bits(five[0], five[1], five[2]), bits(level == 0 ? 0.0 : -0.0, 0.5, 1.0));
    EXPECT_EQ(std::isnan(five[4]), level > 0);

    std::vector<double> ones(9, 1);
    AT(dWindowBlackmanInPlace)(ones.data(), 9);
    // 0.42 - 0.5 + 0.08 isn't quite zero in binary, and the remainder depends on the order of the
    // steps.
    EXPECT_EQ(ones[8], level == 0 ? -0x1p-56 : -0x1p-55);
    std::vector<float> floats(9, 1);
    AT(sWindowBlackmanInPlace)(floats.data(), 9);
    EXPECT_EQ(bits(floats[0]), bits(0.0f));

    // Three elements are the least a window takes.
    EXPECT_EQ(AT(dWindowHannInPlace)(ones.data(), 2), VecStatus::BadLength);
    EXPECT_EQ(AT(dWindowBartlettInPlace)(ones.data(), INT_MIN), VecStatus::BadLength);
    EXPECT_EQ(AT(sWindowBartlettInPlace)(nullptr, 0), VecStatus::NullPointer);
  });
}

}  // namespace
