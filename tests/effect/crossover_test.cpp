/*
 * Compares two four-way crossovers with slow references worked out from single filters. Both write
 * eight lanes, the left and right of one band after the other from the lowest band up, and both
 * are fed in pieces of random length to show that state carries over between calls. The analog one
 * must equal chains of filters at each dispatch level and stay clear of denormal numbers. The
 * linear one must equal convolved taps, and its bands must add up to the delayed input.
 */
#include <gtest/gtest.h>

#include <cfenv>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "dsp/denormals.h"
#include "dsp/iir_filter.h"
#include "effect/analog_crossover.h"
#include "effect/linear_crossover.h"

namespace {

constexpr double kCrossovers[3] = {200, 2000, 10000};
using Signal = std::vector<double>;

// The pointers hold only as long as no band is resized or destroyed.
std::vector<double*> Lanes(std::vector<Signal>& bands) {
  std::vector<double*> lanes;
  for (Signal& band : bands) lanes.push_back(band.data());
  return lanes;
}

TEST(AnalogCrossover, EqualsTheFiltersRunOneAfterAnother) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> noise(-1, 1);
  Signal left(5000), right(5000);
  for (double& x : left) x = noise(random);
  for (double& x : right) x = noise(random);

  const YFilterType low = YFilterType::LowPass, high = YFilterType::HighPass,
                    all = YFilterType::AllPass;
  // Two equal low passes and two equal high passes at one crossover add up to an all pass. Bands 0
  // and 1 thus sum to all pass 0 followed by the low passes at 1 and 2. Band 2 needs all pass 0,
  // and band 3 needs all passes 0 and 1, to be in phase with the bands below.
  const std::vector<std::pair<YFilterType, int>> chains[4] = {
      {{low, 0}, {low, 0}, {low, 1}, {low, 1}, {low, 2}, {low, 2}},
      {{high, 0}, {high, 0}, {low, 1}, {low, 1}, {low, 2}, {low, 2}},
      {{all, 0}, {high, 1}, {high, 1}, {low, 2}, {low, 2}},
      {{all, 0}, {all, 1}, {high, 2}, {high, 2}}};
  std::vector<Signal> expected;
  for (const auto& chain : chains) {
    // The signals are copies, as the filters run in place. Left goes before right within a chain,
    // so expected[2 * band + side] matches the order of the lanes.
    for (Signal signal : {left, right}) {
      for (const auto& [type, crossover] : chain) {
        YIIRFilterDesign design;
        DesignFilter(design, type, 0, kCrossovers[crossover], 44100, kButterworthQ);
        YIIRFilter<double> filter;
        filter.Process(design, signal.data(), signal.data(), static_cast<int>(signal.size()));
      }
      expected.push_back(signal);
    }
  }

  const int32_t ownLevel = CpuDispatchLevel;
  // The loop counts in the global itself, which ends one above ownLevel and has to be put back for
  // the tests that follow.
  for (CpuDispatchLevel = 0; CpuDispatchLevel <= ownLevel; ++CpuDispatchLevel) {
    AnalogCrossover crossover;
    crossover.Design(kCrossovers, 44100);
    std::vector<Signal> bands(8, Signal(left.size()));
    std::vector<double*> lanes = Lanes(bands);
    for (size_t done = 0; done < left.size();) {
      // Pieces of 1 to 40 frames end at odd places, so leftovers of a vector loop are covered too.
      const int frames = std::min<int>(1 + random() % 40, static_cast<int>(left.size() - done));
      crossover.Split(&left[done], &right[done], lanes.data(), frames);
      for (double*& lane : lanes) lane += frames;
      done += frames;
    }
    for (size_t lane = 0; lane < 8; ++lane) {
      double worst = 0;
      for (size_t i = 0; i < left.size(); ++i) {
        worst = std::max(worst, std::abs(bands[lane][i] - expected[lane][i]));
      }
      EXPECT_LT(worst, 1e-11) << "lane " << lane << " at level " << CpuDispatchLevel;
    }
  }
  CpuDispatchLevel = ownLevel;
}

// Processors compute many times slower with them, and the filters of a silent plug-in would run on
// nothing else.
TEST(AnalogCrossover, KeepsSilenceAwayFromDenormalNumbers) {
  AnalogCrossover crossover;
  crossover.Design(kCrossovers, 44100);
  Signal sound(100, 0.5), silence(100000);
  std::vector<Signal> bands(8, silence);
  const std::vector<double*> lanes = Lanes(bands);
  crossover.Split(sound.data(), sound.data(), lanes.data(), 100);
  // Clearing the flags here leaves out the loud frames: only the 100000 silent ones, in which the
  // filters die away, are judged. Underflow tells of results that got too small, __FE_DENORM of
  // denormal operands.
  std::feclearexcept(FE_ALL_EXCEPT | __FE_DENORM);
  crossover.Split(silence.data(), silence.data(), lanes.data(), 100000);
  EXPECT_FALSE(std::fetestexcept(FE_UNDERFLOW | __FE_DENORM));
}

TEST(LinearCrossover, RespondsWithTheTapsOfItsFilters) {
  for (const bool hybrid : {false, true}) {
    const auto taps = [&](int crossover, bool above) {
      YCrossoverFilter filter;
      const double frequency = kCrossovers[crossover];
      filter.Design(frequency, 44100, 512, hybrid ? frequency : -1);
      if (above) filter.Complement();
      // The taps are copied out, since the filter is gone once the lambda returns.
      return Signal(filter.Taps(), filter.Taps() + filter.Length());
    };
    Signal pass(513);
    // Bands 0 and 3 need one filter only. A lone 1 in the middle of 513 taps changes nothing but
    // the delay, by 256 samples, which keeps these bands in step with the others.
    pass[256] = 1;
    const std::pair<Signal, Signal> filters[4] = {{taps(0, false), pass},
                                                  {taps(1, false), taps(0, true)},
                                                  {taps(2, false), taps(1, true)},
                                                  {taps(2, true), pass}};

    LinearCrossover crossover;
    crossover.Design(kCrossovers, 44100, hybrid);
    constexpr int kImpulse = 700, kLength = 4000;  // the response reaches over two blocks
    Signal left(kLength), right(kLength);
    left[kImpulse] = 1;
    // A right channel that differs in level and sign shows up any mix-up of the lanes.
    right[kImpulse] = -0.5;
    std::vector<Signal> bands(8, Signal(kLength));
    crossover.Split(left.data(), right.data(), Lanes(bands).data(), kLength);
    for (int band = 0; band < 4; ++band) {
      const auto& [first, second] = filters[band];
      Signal expected(kLength);
      for (int i = 0; i < 513; ++i) {
        // Convolves the two filters of the band, 1024 samples later than the taps alone would
        // answer. The impulse at 700 is answered from 1724 to 2748, with the middle at 2236.
        for (int k = 0; k < 513; ++k) expected[kImpulse + 1024 + i + k] += first[i] * second[k];
      }
      for (int i = 0; i < kLength; ++i) {
        ASSERT_NEAR(bands[2 * band][i], expected[i], 1e-12) << "band " << band << " at " << i;
        ASSERT_NEAR(bands[2 * band + 1][i], -0.5 * expected[i], 1e-12) << "band " << band;
      }
    }
  }
}

TEST(LinearCrossover, BandsAddUpToTheDelayedInput) {
  struct Case {
    double sampleRate;
    bool hybrid;
    double tolerance;
  };
  for (const Case& c : {Case{44100, false, 1e-4}, Case{48000, false, 1e-4}, Case{44100, true, 5e-3},
                        Case{48000, true, 5e-3}}) {
    LinearCrossover crossover;
    crossover.Design(kCrossovers, c.sampleRate, c.hybrid);
    constexpr int kLength = 8000;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> noise(-1, 1);
    Signal left(kLength), right(kLength);
    for (double& x : left) x = noise(random);
    for (double& x : right) x = noise(random);
    std::vector<Signal> bands(8, Signal(kLength));
    std::vector<double*> lanes = Lanes(bands);
    for (int done = 0; done < kLength;) {
      // Up to 1500 frames at a time makes calls both shorter and longer than the 1024 samples of
      // extra delay.
      const int frames = std::min<int>(1 + random() % 1500, kLength - done);
      crossover.Split(&left[done], &right[done], lanes.data(), frames);
      for (double*& lane : lanes) lane += frames;
      done += frames;
    }
    for (int i = 0; i < kLength; ++i) {
      const int before = i - LinearCrossover::kLatency;
      // The even lanes are the left channel. Until the latency has passed, their sum has to be
      // silent.
      const double sum = bands[0][i] + bands[2][i] + bands[4][i] + bands[6][i];
      ASSERT_NEAR(sum, before < 0 ? 0 : left[before], c.tolerance) << i << " at " << c.sampleRate;
    }
  }
}

}  // namespace
