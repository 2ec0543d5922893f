/*
 * Fits an ellipse to one block of a sine with separate gains for left and right and checks that it
 * points to where the sound is.
 */
#include "gui/meters/phase_cloud.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

TEST(PhaseCloud, PointsToWhereTheSoundIs) {
  const auto fit = [](float toLeft, float toRight, float broken = 0) {
    std::vector<float> left(YPhaseCloud::kBlock), right(YPhaseCloud::kBlock);
    for (int i = 0; i < YPhaseCloud::kBlock; ++i) {
      const auto wave = static_cast<float>(std::sin(i * 0.1));
      left[i] = toLeft * wave;
      right[i] = toRight * wave;
    }
    // A single sample that is NaN or infinite must not spoil the fit of the others.
    left[7] += broken;
    YPhaseCloud cloud;
    cloud.Add(left.data(), right.data());
    return cloud.FitEllipse();
  };
  const auto expectAxis = [](const std::optional<YPhaseCloud::Ellipse>& ellipse, double x,
                             double y) {
    ASSERT_TRUE(ellipse);
    const double length = std::hypot(ellipse->axis.x, ellipse->axis.y);
    // This holds for a gain of 0.001 too, so a quiet sound does not give a small ellipse.
    EXPECT_GT(length, 100);
    // The axis may point either way, so signs are left out.
    EXPECT_NEAR(std::abs(ellipse->axis.x) / length, x, 0.02);
    EXPECT_NEAR(std::abs(ellipse->axis.y) / length, y, 0.02);
    EXPECT_LT(std::hypot(ellipse->side.x, ellipse->side.y), 5);
  };
  expectAxis(fit(0.5f, 0.5f), 0, 1);
  expectAxis(fit(0.001f, 0.001f), 0, 1);
  expectAxis(fit(0, 0.5f), std::sqrt(0.5), std::sqrt(0.5));
  expectAxis(fit(0.5f, 0.5f, std::numeric_limits<float>::quiet_NaN()), 0, 1);
  expectAxis(fit(0.5f, 0.5f, std::numeric_limits<float>::infinity()), 0, 1);
  EXPECT_FALSE(YPhaseCloud().FitEllipse());
}

}  // namespace
