#include "dsp/blast_guard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

/// Plays a tone in blocks of a length. `loudness` gives how loud the output is in each sample,
/// where the input has a peak of 0.1 in the first second and of 0.01 behind it.
template <class Loudness>
std::vector<float> Play(int block, Loudness&& loudness) {
  YBlastGuard guard;
  guard.Setup(44100, 0.4);
  guard.Forget();
  std::vector<float> heard, input(block), output(block);
  for (int start = 0; start < 2 * 44100; start += block) {
    for (int i = 0; i < block; ++i) {
      const double tone = std::sin(0.1 * (start + i));
      input[i] = static_cast<float>((start + i < 44100 ? 0.1 : 0.01) * tone);
      output[i] = static_cast<float>(loudness(start + i) * tone);
    }
    const float* const in[] = {input.data()};
    float* const out[] = {output.data()};
    guard.Hear(in, 1, block);
    guard.Process(out, 1, block);
    heard.insert(heard.end(), output.begin(), output.end());
  }
  return heard;
}

float FindPeak(const std::vector<float>& heard, double from, double to) {
  const auto [lowest, highest] = std::minmax_element(heard.begin() + static_cast<int>(from * 44100),
                                                     heard.begin() + static_cast<int>(to * 44100));
  return std::max(-*lowest, *highest);
}

}  // namespace

TEST(BlastGuard, TurnsDownWhatNobodyHasAnnounced) {
  for (const int block : {32, 8192}) {
    SCOPED_TRACE(block);
    const auto loudness = [](int i) {
      const double time = i / 44100.0;
      if (time > 0.5 && time < 0.6) return 2.0;
      return time < 1.2 ? 0.15 : 1.0;
    };
    const std::vector<float> heard = Play(block, loudness);
    EXPECT_NEAR(FindPeak(heard, 0.1, 0.5), 0.15f, 1e-3f) << "loud, but no blast";
    EXPECT_NEAR(FindPeak(heard, 0.5, 0.6), 0.2f, 1e-3f);
    EXPECT_NEAR(FindPeak(heard, 0.75, 1), 0.15f, 2e-3f) << "back again";
    EXPECT_NEAR(FindPeak(heard, 1.2, 1.35), 0.2f, 1e-3f) << "the input was as loud just now";
    EXPECT_NEAR(FindPeak(heard, 1.5, 1.9), 0.02f, 1e-3f);

    float highest = 0;
    for (size_t i = 1; i < heard.size(); ++i) {
      highest = std::max(highest, std::abs(heard[i] - heard[i - 1]));
    }
    EXPECT_LT(highest, 0.2f) << "a sample of the blast came through";
  }
}
