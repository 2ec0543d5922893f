/*
 * Drives YBlastGuard with tones and constant levels and checks that the output is held at about
 * twice the recent peak of the input, passes unchanged below that, and is let go without a tick.
 * The guard hears the input of a block before it processes the output of that block in place;
 * LetGo takes the place of Hear in the test of the release. The second argument of Setup is how
 * many seconds a peak of the input counts.
 */
#include "dsp/blast_guard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace {

/// Plays a tone in blocks of a length. `loudness` gives how loud the output is in each sample,
/// where the input has a peak of 0.1 in the first second and of 0.01 behind it.
template <class Loudness>
std::vector<float> Play(int block, Loudness&& loudness, double pitch = 0.1) {
  YBlastGuard guard;
  guard.Setup(44100, 0.4);
  guard.Forget();
  std::vector<float> heard, input(block), output(block);
  // The last block may run past the two seconds: blocks of 8192 end at sample 90112 instead of
  // 88200.
  for (int start = 0; start < 2 * 44100; start += block) {
    for (int i = 0; i < block; ++i) {
      const double tone = std::sin(pitch * (start + i));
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

// `from` and `to` are in seconds and must enclose at least one sample, as both iterators are
// dereferenced.
float FindPeak(const std::vector<float>& heard, double from, double to) {
  const auto [lowest, highest] = std::minmax_element(heard.begin() + static_cast<int>(from * 44100),
                                                     heard.begin() + static_cast<int>(to * 44100));
  return std::max(-*lowest, *highest);
}

/// A tick is one.
float FindSharpestBend(std::span<const float> heard) {
  // The second difference is near A * w² for a tone of peak A and w radians per sample, but as
  // large as the jump itself where the signal jumps. So a small limit finds ticks that a look at
  // the peak would miss.
  float sharpest = 0;
  for (size_t i = 2; i < heard.size(); ++i) {
    sharpest = std::max(sharpest, std::abs(heard[i] - 2 * heard[i - 1] + heard[i - 2]));
  }
  return sharpest;
}

}  // namespace

TEST(BlastGuard, LeavesWhatHasNoInputAsItIs) {
  constexpr int kBlock = 1 << 16;  // longer than a peak counts
  YBlastGuard guard;
  guard.Setup(44100, 0.4);
  std::vector<float> output(kBlock, 0.5f);
  float* const out[] = {output.data()};
  guard.Hear(nullptr, 0, kBlock);
  guard.Process(out, 1, kBlock);
  EXPECT_EQ(output.back(), 0.5f);
}

TEST(BlastGuard, GoesOnHoldingWithAnotherMemory) {
  constexpr int kBlock = 4410;
  YBlastGuard guard;
  guard.Setup(44100, 3);
  const std::vector<float> input(kBlock, 0.1f);
  const float* const in[] = {input.data()};
  // Setup is called again without Forget. The limit of twice 0.1 has to hold from the first sample
  // of each block, so a change of the memory may neither lose the peak nor open the gain for a
  // moment.
  for (const double memory : {3.0, 0.4, 3.0}) {
    guard.Setup(44100, memory);
    std::vector<float> output(kBlock, 2.0f);
    float* const out[] = {output.data()};
    guard.Hear(in, 1, kBlock);
    guard.Process(out, 1, kBlock);
    EXPECT_LE(*std::ranges::max_element(output), 0.201f);
  }
}

// It has to at a crest that it still bends, as the gain hasn't fallen yet. Blocks as short as the
// ones behind it mustn't slow it down.
TEST(BlastGuard, LetsGoWithoutATick) {
  // sin(0.01 * 157) is almost 1, so the first block ends at a crest. The tone of 0.5 is held near
  // 0.2 there, and the release starts from that.
  constexpr int kCrest = 157;
  YBlastGuard guard;
  guard.Setup(44100, 0.4);
  const std::vector<float> input(kCrest, 0.1f);
  const float* const in[] = {input.data()};
  std::vector<float> heard(100 * kCrest);
  for (size_t i = 0; i < heard.size(); ++i) {
    heard[i] = 0.5f * static_cast<float>(std::sin(0.01 * static_cast<double>(i)));
  }
  float* out[] = {heard.data()};
  guard.Hear(in, 1, kCrest);
  guard.Process(out, 1, kCrest);
  constexpr int kBlock = 4;
  for (size_t start = kCrest; start + kBlock <= heard.size(); start += kBlock) {
    out[0] = heard.data() + start;
    guard.LetGo(kBlock);
    guard.Process(out, 1, kBlock);
  }
  EXPECT_FALSE(guard.IsHolding());
  EXPECT_NEAR(FindPeak(heard, 0.2, 0.3), 0.5f, 1e-3f);
  EXPECT_LT(FindSharpestBend(heard), 2e-3f);
}

TEST(BlastGuard, TurnsDownWhatNobodyHasAnnounced) {
  for (const int block : {32, 8192}) {
    SCOPED_TRACE(block);
    const auto loudness = [](int i) {
      const double time = i / 44100.0;
      // Twice the input is 0.2, so 0.15 passes and 2.0 is held. From 1.2 s on, the peak of 0.1
      // still counts until 1.4 s; then 0.01 decides and the limit falls to 0.02.
      if (time > 0.5 && time < 0.6) return 2.0;
      return time < 1.2 ? 0.15 : 1.0;
    };
    const std::vector<float> heard = Play(block, loudness);
    EXPECT_NEAR(FindPeak(heard, 0.1, 0.5), 0.15f, 1e-3f) << "loud, but no blast";
    EXPECT_NEAR(FindPeak(heard, 0.5, 0.6), 0.19f, 0.01f);
    EXPECT_NEAR(FindPeak(heard, 0.75, 1), 0.15f, 2e-3f) << "back again";
    EXPECT_NEAR(FindPeak(heard, 1.2, 1.35), 0.19f, 0.01f) << "the input was as loud just now";
    EXPECT_NEAR(FindPeak(heard, 1.55, 1.9), 0.019f, 0.002f);

    float highest = 0;
    for (size_t i = 1; i < heard.size(); ++i) {
      // The tone of 2.0 starts at sample 22051 with about -0.59, right after -0.06. Let through,
      // that step of 0.53 would exceed the limit, while a held tone moves by about 0.02 per
      // sample.
      highest = std::max(highest, std::abs(heard[i] - heard[i - 1]));
    }
    EXPECT_LT(highest, 0.2f) << "a sample of the blast came through";
  }
}

// Such as one that is heard alone: nothing covers a tick there.
TEST(BlastGuard, HoldsABassWithoutTicks) {
  const auto loudness = [](int i) { return i < 44100 ? 0.3 : 0.03; };
  const std::vector<float> heard = Play(512, loudness, 0.01);
  EXPECT_LT(FindSharpestBend(std::span(heard).subspan(4410, 39690)), 5e-4f);
}
