/*
 * Compares the saturation with its formula: what goes beyond -1 to 1 is cut off before the curve
 * and added back unchanged afterwards.
 */
#include "vector/saturate.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "levels.h"

namespace {

TEST(Saturation, FollowsItsFormula) {
  std::vector<double> input = RandomNumbers<double>(1000, -20, 20);
  // 10 / 13 is where the sine peaks, as 0.65 * 10 / 13 = 0.5. The tolerance grows with the input
  // because of large ones like 12345.678.
  input.insert(input.end(), {0, 1, -1, 1e-300, 10 / 13.0, 0.5, 12345.678});
  AtEveryLevel([&](int level) {
    for (const double amount : {1.0, 0.3}) {
      std::vector<double> output = input;
      ASSERT_EQ(dSaturateInPlace.levels[level](amount, output.data(), output.size()),
                VecStatus::Ok);
      for (size_t i = 0; i < input.size(); ++i) {
        const double x = std::clamp(input[i], -1.0, 1.0),
                     s = std::sin(0.65 * std::numbers::pi * x) / 1.3;
        const double expected = amount * (s + (x - s) * (x - s)) + (1 - amount) * x + input[i] - x;
        ASSERT_NEAR(output[i], expected, 1e-14 * (1 + std::abs(input[i]))) << x;
      }
    }
  });
}

}  // namespace
