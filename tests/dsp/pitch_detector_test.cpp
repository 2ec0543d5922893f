/*
 * Feeds synthetic tones to the pitch detector in blocks and reads the pitch afterwards, where 0
 * means that there is none. The tones vary in frequency, partials and level. The last test changes
 * the timing settings and calls Setup after that, before it feeds more.
 */
#include "dsp/pitch_detector.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr double kRate = 44100;

/// A tone with partials of these levels.
std::vector<float> Tone(double frequency, double seconds, std::vector<double> levels = {0.5}) {
  // Partial 0 is the fundamental. Each call starts at phase zero, so tones fed one after the other
  // don't join smoothly.
  std::vector<float> samples(static_cast<size_t>(seconds * kRate));
  for (size_t i = 0; i < samples.size(); ++i) {
    double sum = 0;
    for (size_t partial = 0; partial < levels.size(); ++partial) {
      sum += levels[partial] * std::sin(2 * std::numbers::pi * frequency *
                                        static_cast<double>((partial + 1) * i) / kRate);
    }
    samples[i] = static_cast<float>(sum);
  }
  return samples;
}

void Feed(YPitchDetectorFFT& detector, const std::vector<float>& samples, int block = 1000) {
  const int count = static_cast<int>(samples.size());
  // The last block may be shorter: half a second is 22050 samples, 22 blocks of 1000 and one of
  // 50.
  for (int i = 0; i < count; i += block) {
    detector.Process(&samples[i], std::min(block, count - i));
  }
}

TEST(PitchDetector, FindsTheFundamental) {
  for (const double frequency : {82.41, 110.0, 440.0, 1046.5}) {
    // In the last set the second partial is the strongest, so taking the highest peak would give
    // twice the frequency.
    for (const auto& levels : std::initializer_list<std::vector<double>>{
             {0.5}, {0.3, 0.2, 0.1, 0.05}, {0.1, 0.4, 0.2, 0.2}}) {
      YPitchDetectorFFT detector;
      Feed(detector, Tone(frequency, 0.5, levels));
      EXPECT_NEAR(detector.GetPitch(), frequency, 0.002 * frequency) << levels.size();
    }
  }
}

TEST(PitchDetector, IgnoresWhatIsNoPitch) {
  // Silence, tones too low or too high, and one of 440 Hz that is too quiet.
  for (const auto& samples : {std::vector<float>(20000), Tone(30, 0.5), Tone(3000, 0.5),
                              Tone(8000, 0.5), Tone(440, 0.5, {1e-4})}) {
    YPitchDetectorFFT detector;
    Feed(detector, samples);
    EXPECT_EQ(detector.GetPitch(), 0);
  }
  YPitchDetectorFFT detector;
  detector.minimumLevel = 0.5;
  Feed(detector, Tone(440, 0.5, {0.25}));
  EXPECT_EQ(detector.GetPitch(), 0);
  // The new minimum takes effect on the running detector, without Setup.
  detector.minimumLevel = 0.05;
  Feed(detector, Tone(440, 0.5, {0.25}));
  EXPECT_NEAR(detector.GetPitch(), 440, 1);
}

TEST(PitchDetector, FollowsAsSlowlyAsWanted) {
  YPitchDetectorFFT detector;
  detector.confirmationTime = 0.3;
  detector.Setup(kRate);
  Feed(detector, Tone(440, 0.2));
  // 0.2 seconds are less than the confirmation time of 0.3, so the pitch isn't reported yet.
  EXPECT_EQ(detector.GetPitch(), 0);
  Feed(detector, Tone(440, 0.4));
  EXPECT_NEAR(detector.GetPitch(), 440, 1);

  detector.confirmationTime = 0;
  detector.smoothing = 0;
  detector.Setup(kRate);
  Feed(detector, Tone(220, 0.5));
  // The glide is measured from the pitch reached here. In 4 seconds it rises by a factor of
  // 10^0.04 = 1.096, far from the 4 between the two tones.
  const double before = detector.GetPitch();
  Feed(detector, Tone(880, 4));
  // A hundredth of a decade in a second.
  EXPECT_NEAR(std::log10(detector.GetPitch() / before), 0.04, 0.002);
}

}  // namespace
