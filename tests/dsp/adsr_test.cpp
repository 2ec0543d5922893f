/*
 * Sets the times and levels of an envelope, calls Update and checks the points and values that
 * come out of it.
 */
#include "dsp/envelope/adsr.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <utility>
#include <vector>

namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pair;

std::vector<std::pair<double, double>> Points(const YADSR& adsr) {
  std::vector<std::pair<double, double>> points;
  for (const YEnvelopePoint& point : adsr.GetEnvelope().points) {
    points.emplace_back(point.x, point.y);
  }
  return points;
}

auto At(double x, double y) {
  return Pair(DoubleNear(x, 1e-9), DoubleNear(y, 1e-9));
}

TEST(ADSR, LeavesOutWhatTakesNoTime) {
  YADSR adsr;
  adsr.attack = 0.1;
  adsr.decay = 0.2;
  adsr.release = 0.4;
  adsr.Update();
  // Attack ends at 0.1 and decay at 0.3, on a default sustain level of 0.5; a stretch of 0.05
  // holds it, and the release of 0.4 ends at 0.75.
  EXPECT_THAT(Points(adsr),
              ElementsAre(At(0, 0), At(0.1, 1), At(0.3, 0.5), At(0.35, 0.5), At(0.75, 0)));
  adsr.delay = 0.1;
  adsr.hold = 0.05;
  adsr.sustain = 1;
  adsr.timeScale = 2;
  adsr.Update();
  // All times double. With sustain at 1 the decay is flat and its end at 0.9 gets no point of its
  // own, so one line runs from 0.5 to 1.
  EXPECT_THAT(Points(adsr),
              ElementsAre(At(0, 0), At(0.2, 0), At(0.4, 1), At(0.5, 1), At(1, 1), At(1.8, 0)));
  EXPECT_NEAR(adsr.GetComputer().GetValue(0.3), 0.5, 1e-9);
  EXPECT_NEAR(adsr.GetComputer().GetSilenceStart(), 1.8, 1e-9);
}

TEST(ADSR, StretchesDrawnCurves) {
  YADSR adsr;
  adsr.customShape = true;
  adsr.attack = 2;
  adsr.release = 0.5;
  adsr.attackEnvelope.points = {{0, 0}, {0.5, 1}, {1, 0.5}};
  adsr.releaseEnvelope.points = {{0, 1}, {0.5, 0.25}, {1, 0}};
  adsr.Update();
  // The release starts after the held 0.05 and is scaled by the level held, 0.5: its middle point
  // lands at 2.05 + 0.25 = 2.3 with 0.25 * 0.5 = 0.125.
  EXPECT_THAT(Points(adsr), ElementsAre(At(0, 0), At(1, 1), At(2, 0.5), At(2.05, 0.5),
                                        At(2.3, 0.125), At(2.55, 0)));
  EXPECT_NEAR(adsr.GetEnds().release, 2.55, 1e-9);
}

}  // namespace
