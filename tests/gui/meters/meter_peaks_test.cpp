/*
 * Feeds peaks in blocks of ten frames and checks how the shown level falls, how long a held peak
 * stays and how the maximum reads as text.
 */
#include "gui/meters/meter_peaks.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "gui/meters/peak_meters.h"

namespace {

TEST(PeakLevels, FallAndHold) {
  YPeakLevels levels;
  levels.SetSampleRate(1000);
  const auto play = [&](double peak, int frames) {
    for (int i = 0; i < frames; i += 10) levels.AddPeaks({peak, 0}, 10);
  };
  play(1, 10);
  EXPECT_DOUBLE_EQ(levels.shownHold[0], 1);
  EXPECT_EQ(levels.shownHold[1], 0);
  play(0.01, 300);
  // The shown value is the square root of the peak, so a power of 1/e means a peak of e^-0.5 and a
  // shown e^-0.25.
  EXPECT_NEAR(levels.shownLevel[0], std::exp(-0.25), 0.001) << "the power falls to 1/e in 0.3 s";
  play(0.01, 1680);
  EXPECT_DOUBLE_EQ(levels.shownHold[0], 1);
  // The peak still holds after 1980 frames and is gone after 2000.
  play(0.01, 20);
  EXPECT_DOUBLE_EQ(levels.shownHold[0], 0.1);
  EXPECT_EQ(YPeakMeter::FormatLevel(levels.GetMaximum()).ToStdString(), "0.00");

  // Values that are not finite must not reach the maximum.
  play(std::numeric_limits<double>::infinity(), 10);
  play(std::numeric_limits<double>::quiet_NaN(), 10);
  EXPECT_EQ(levels.GetMaximum(), 1);
  levels.ResetMaximum();
  play(0.001, 10);
  EXPECT_EQ(YPeakMeter::FormatLevel(levels.GetMaximum()).ToStdString(), "-60.0");
  for (const double peak : {1.0, 0.7, 0.5, 0.3}) {
    play(peak, 10);
    play(0, 12000);
    EXPECT_EQ(levels.shownLevel[0], 0) << peak;
  }
  levels.Reset();
  EXPECT_EQ(YPeakMeter::FormatLevel(levels.GetMaximum()).ToStdString(), "silence");
}

}  // namespace
