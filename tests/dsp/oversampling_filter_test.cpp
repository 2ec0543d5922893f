/*
 * Checks the FIR filters by their frequency response and by comparison with plain convolution. The
 * tests follow one order: Design sets the taps, Complement may change them, ComputeSpectrum
 * prepares the fast convolution, and Process, Up or Down run it. The state of a stream is in a
 * Queues object outside the filter, so one filter serves several streams, each with its own
 * queues. The output comes one block late, in addition to the delay of the taps themselves.
 */
#include "dsp/oversampling_filter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>
#include <vector>

namespace {

// Sums the taps, each turned by the phase that the frequency has there, which gives the response
// at this one frequency. The phase of the sum is dropped, so the filter's delay doesn't matter.
// Half the amplitude gives -6.02.
template <class Filter>
double Decibels(const Filter& filter, double frequency, double sampleRate) {
  std::complex<double> sum;
  for (int i = 0; i < filter.Length(); ++i) {
    sum += std::polar<double>(1, -2 * std::numbers::pi * frequency / sampleRate * i) *
           std::complex<double>(filter.Taps()[i]);
  }
  return 20 * std::log10(std::abs(sum));
}

TEST(OversamplingFilter, KeepsTheAudibleRangeAndNothingElse) {
  YShortOversamplingFilter filter;
  filter.Design(21609, 88200, 512);
  EXPECT_EQ(filter.Length(), 513);
  EXPECT_NEAR(Decibels(filter, 21609, 88200), -6.02, 0.01);
  for (double frequency = 0; frequency <= 21000; frequency += 500) {
    EXPECT_NEAR(Decibels(filter, frequency, 88200), 0, 0.03) << frequency;
  }
  // Between 21000 and 23000 lies the slope, of which just the middle is checked. 44100 is half the
  // sample rate, the highest frequency there is.
  for (double frequency = 23000; frequency <= 44100; frequency += 70) {
    EXPECT_LT(Decibels(filter, frequency, 88200), -120) << frequency;
  }
}

TEST(OversamplingFilter, TakesFewerTapsForAGentlerSlope) {
  YCrossoverFilter filter;
  // The taps needed go with the inverse of the slope's width: 277 * 2000 and 55 * 10000 are both
  // about 550000. At 200 Hz that would be some 2750, so the limit of 513 holds.
  for (const auto& [frequency, taps] : {std::pair(200, 513), {2000, 277}, {10000, 55}}) {
    filter.Design(frequency, 44100, 512, frequency);
    EXPECT_EQ(filter.EffectiveLength(), taps);
    EXPECT_EQ(filter.Length(), 513);
    const auto isUsed = [](double tap) { return tap != 0; };
    // Fewer are allowed, since a tap within the effective length can be zero itself.
    EXPECT_LE(std::count_if(filter.Taps(), filter.Taps() + 513, isUsed), taps);
    EXPECT_NEAR(Decibels(filter, frequency, 44100), -6.02, 0.1);
  }
}

template <class T>
class BlockConvolution : public testing::Test {};
using Filters = testing::Types<YShortOversamplingFilter, YLongOversamplingFilter, YCrossoverFilter>;
TYPED_TEST_SUITE(BlockConvolution, Filters);

TYPED_TEST(BlockConvolution, EqualsDirectConvolution) {
  using Sample = std::remove_cvref_t<decltype(*TypeParam().Taps())>;
  constexpr int kBlock = TypeParam::kBlock;
  TypeParam filter;
  filter.Design(5000, 44100, kBlock);
  filter.ComputeSpectrum();

  std::mt19937 random(7);
  std::uniform_real_distribution<Sample> noise(-1, 1);
  std::vector<Sample> input(20000);
  for (Sample& sample : input) sample = noise(random);
  typename TypeParam::Queues queues, others;
  std::vector<Sample> output(input.size()), inPlace = input;
  for (int at = 0, count; at < 20000; at += count) {
    // Lengths from 1 to 5000 let the calls end at arbitrary places within a block, so the queues
    // must carry the rest over.
    count = std::min<int>(1 + random() % 5000, 20000 - at);
    filter.Process(queues, &input[at], &output[at], count);
    filter.Process(others, &inPlace[at], &inPlace[at], count);
  }
  EXPECT_EQ(output, inPlace);
  EXPECT_EQ(std::count(output.begin(), output.begin() + kBlock, 0), kBlock);
  for (int i = kBlock; i < 20000; i += 7) {
    double expected = 0;
    // The limit keeps the index from going below zero: at i = kBlock just the first tap meets
    // input[0].
    for (int k = 0; k < std::min(filter.Length(), i - kBlock + 1); ++k) {
      expected += double(filter.Taps()[k]) * input[i - kBlock - k];
    }
    ASSERT_NEAR(output[i], expected, 1e-5) << i;
  }
}

// Changing the rate is filtering with zeros put in before, or samples left out after.
TEST(OversamplingFilter, ChangesTheRate) {
  std::mt19937 random(3);
  std::vector<float> input(12000);
  for (float& sample : input) sample = static_cast<float>(random()) / (1u << 31) - 1;
  for (const int factor : {1, 2, 3, 4, 16}) {
    SCOPED_TRACE(factor);
    YShortOversamplingFilter filter;
    // The frequency is in units of the lower rate, so 0.49 is just below half of that rate,
    // whatever the factor.
    filter.Design(0.49, factor, 513);
    filter.ComputeSpectrum(factor);
    const int frames = 12000 / factor;
    std::vector<float> raised(frames * factor), lowered(frames), stuffed(frames * factor);
    // Of the stuffed samples one in factor isn't zero, which would lower the level by that factor.
    // The gain makes up for it, as Up is expected to do.
    for (int i = 0; i < frames; ++i) stuffed[i * factor] = input[i] * factor;
    std::vector<float> filtered = input;
    YShortOversamplingFilter::Queues queues[4];
    // Counts are in frames of the lower rate: Up writes count * factor samples and Down reads as
    // many. All factors divide 12000, so no samples are left over.
    for (int at = 0, count; at < frames; at += count) {
      count = std::min<int>(1 + random() % 900, frames - at);
      filter.Up(queues[0], &input[at], &raised[at * factor], count);
      filter.Down(queues[1], &input[at * factor], &lowered[at], count);
    }
    filter.Process(queues[2], stuffed.data(), stuffed.data(), frames * factor);
    filter.Process(queues[3], filtered.data(), filtered.data(), frames * factor);
    for (int i = 0; i < frames * factor; ++i) ASSERT_NEAR(raised[i], stuffed[i], 2e-6) << i;
    for (int i = 0; i < frames; ++i) ASSERT_NEAR(lowered[i], filtered[i * factor], 2e-6) << i;
  }
}

// The bands of a cross-over: what one filter passes and the other holds back, and the rest.
TEST(OversamplingFilter, SplitsIntoBandsThatAddUp) {
  YCrossoverFilter low, high, both, impulse;
  low.Design(1000, 48000, 512);
  high = low;
  // Has to come before ComputeSpectrum, which works from the taps as they are then.
  high.Complement();
  low.ComputeSpectrum();
  high.ComputeSpectrum();
  both = low;
  // The copy already has its spectrum, and Process follows without another ComputeSpectrum.
  both.AppendFilter(high);
  double sum[4096] = {}, band[4096] = {}, twice[4096] = {};
  sum[0] = band[0] = twice[0] = 1;
  YCrossoverFilter::Queues queues[3];
  low.Process(queues[0], sum, sum, 4096);
  high.Process(queues[1], band, band, 4096);
  both.Process(queues[2], twice, twice, 4096);
  for (int i = 0; i < 4096; ++i) {
    // An impulse through both bands must come out whole: 1024 samples for the block and 256 to the
    // centre of 513 taps.
    EXPECT_NEAR(sum[i] + band[i], i == 1024 + 256 ? 1 : 0, 1e-12) << i;
  }
  double expected = 0;  // the two in series, at their common centre
  // Two filters in series have their centre at 2 * 256 = 512, while the block's delay of 1024
  // occurs once, as they run in one pass.
  for (int i = 0; i < 513; ++i) expected += low.Taps()[i] * high.Taps()[512 - i];
  EXPECT_NEAR(twice[1024 + 512], expected, 1e-12);
}

}  // namespace
