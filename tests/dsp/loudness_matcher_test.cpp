#include "dsp/loudness_matcher.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

/// A song of bass and air. Its parts are the whole, the bass alone and the air alone, and fade as
/// an effect fades them.
class Song {
 public:
  Song() {
    matcher_.Setup(44100, 1, 0, kBlock, 0.4);
    matcher_.Turn(true);
  }

  /// Hands out the highest sample that is heard.
  float Play(int part, double seconds, double bass, double air) {
    float peak = 0;
    for (const int end = now_ + static_cast<int>(seconds * 44100); now_ < end; now_ += kBlock) {
      float input[kBlock], output[kBlock];
      for (int i = 0; i < kBlock; ++i) {
        const double phase = 2 * std::numbers::pi * (now_ + i) / 44100;
        const double low = bass * std::sin(200 * phase), high = air * std::sin(3000 * phase);
        bassLevel_ += ((part != 2) - bassLevel_) * kFade;
        airLevel_ += ((part != 1) - airLevel_) * kFade;
        input[i] = static_cast<float>(low + high);
        output[i] = static_cast<float>(level * (bassLevel_ * low + airLevel_ * high));
      }
      const float* const inputs[] = {input};
      float* const outputs[] = {output};
      matcher_.MeasureInput(inputs, 1, kBlock);
      matcher_.MatchOutput(outputs, 1, kBlock, part);
      for (const float sample : output) {
        peak = std::max(peak, std::abs(sample));
        highestStep = std::max(highestStep, std::abs(sample - std::exchange(last_, sample)));
      }
    }
    return peak;
  }

  /// While nothing plays.
  void LoadLouderSettings() {
    level = 1;
    matcher_.Reset();
  }

  void ChangeWindow(double seconds) { matcher_.Setup(44100, 1, 0, kBlock, seconds); }

  double level = 1;       // that the settings give it
  float highestStep = 0;  // between two samples

 private:
  static constexpr int kBlock = 64;
  static constexpr double kFade = 0.00565;  // in a sample, so that it takes 4 milliseconds
  YLoudnessMatcher matcher_;
  int now_ = 0;
  float last_ = 0;
  double bassLevel_ = 1, airLevel_ = 1;
};

}  // namespace

TEST(LoudnessMatcher, KeepsAPartDownThatBeginsBetweenTwoBeats) {
  Song song;
  song.Play(0, 3, 0.5, 0.01);
  song.Play(2, 1, 0.5, 0.01);
  song.Play(1, 0.2, 0.001, 0.01);
  EXPECT_LT(song.Play(1, 0.1, 0.5, 0.01), 0.7);
}

TEST(LoudnessMatcher, KeepsAPartDownThatWasQuietBefore) {
  Song song;
  song.Play(0, 3, 0.02, 0.5);
  song.Play(1, 1, 0.02, 0.5);
  song.Play(2, 1, 0.5, 0.02);
  EXPECT_LT(song.Play(1, 0.5, 0.5, 0.02), 0.7);
}

TEST(LoudnessMatcher, ForgetsWhatOtherSettingsNeeded) {
  Song song;
  song.level = 0.1;
  song.Play(0, 3, 0.5, 0.01);
  song.Play(2, 1, 0.5, 0.01);
  song.LoadLouderSettings();
  song.Play(2, 3, 0.5, 0.01);
  EXPECT_LT(song.Play(0, 0.5, 0.5, 0.01), 0.7);
}

// The bass is at a crest when the song gets less gain than it had alone.
TEST(LoudnessMatcher, EndsAPartWithoutAStep) {
  Song song;
  song.Play(0, 3, 0.019, 0.3);
  EXPECT_NEAR(song.Play(1, 1.01, 0.019, 0.3), 0.3, 0.01);
  song.highestStep = 0;
  song.Play(0, 0.1, 0.019, 0.3);
  EXPECT_LT(song.highestStep, 0.14) << "the air itself has steps of 0.13";
}

TEST(LoudnessMatcher, HoldsABlastBehindAnotherWindow) {
  Song song;
  song.Play(0, 3, 0.05, 0.01);
  song.ChangeWindow(3);
  song.Play(0, 0.1, 0.05, 0.01);
  song.level = 20;
  EXPECT_LE(song.Play(0, 0.5, 0.05, 0.01), 0.121);
}
