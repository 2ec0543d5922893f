/*
 * Checks the signal generator, which computes one period of a wave into a table. ComputeShape
 * mixes a basic shape with a drawn envelope, steps and a custom sample, applies the operations and
 * scales the result to its peak; in the other mode the table comes from harmonics, which are drawn
 * at random or taken from a recording. Most tests change public settings, call ComputeShape and
 * compare the table with a formula over the period from 0 to 1. The rest covers the tools around
 * it: smoothing, random settings, and storing to and loading from XML, where Load brings the table
 * up to date itself.
 */
#include "dsp/signalgenerator/signal_generator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <vector>

#include "core/random.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "support/printers.h"

namespace {

using testing::ElementsAre;
using testing::FloatNear;

constexpr int kLength = YSignalGenerator::kTableLength;

double Sine(double turns) {
  return std::sin(2 * std::numbers::pi * turns);
}

/// Compares the table with a function of the place in the period, which may jump at some places.
void ExpectTable(const YSignalGenerator& generator, const std::function<double(double)>& expected,
                 double tolerance = 1e-5) {
  int different = 0;
  for (int n = 0; n < kLength; ++n) {
    // Written as a negation so that NaN, for which every comparison is false, counts as different.
    if (!(std::abs(generator.GetTable()[n] - expected(n / double{kLength})) <= tolerance)) {
      // Reports the first difference alone, as a wrong formula could otherwise give thousands of
      // messages.
      if (++different == 1) {
        ADD_FAILURE() << n << ": " << generator.GetTable()[n] << " is not "
                      << expected(n / double{kLength});
      }
    }
  }
  EXPECT_EQ(different, 0);
  // The table has one more entry that repeats the first, so reading a sample and its successor
  // needs no wrapping.
  EXPECT_EQ(generator.GetTable()[kLength], generator.GetTable()[0]);
}

TEST(SignalShapes, HoldTheirForms) {
  EXPECT_THAT(std::vector(YGetSignalShape(14).begin(), YGetSignalShape(14).begin() + 3),
              ElementsAre(FloatNear(-0.9976806f, 1e-7f), FloatNear(-0.5288553f, 1e-7f),
                          FloatNear(0.2963042f, 1e-7f)));
  // These shapes share their zeros and crests with the sine: the quarters of 8192 are 2048, 4096
  // and 6144.
  for (const int index : {0, 1, 2, 3, 4, 5, 9, 10}) {
    const YSignalPeriod& shape = YGetSignalShape(index);
    EXPECT_EQ(shape[0], 0) << index;
    EXPECT_EQ(shape[2048], 1) << index;
    EXPECT_EQ(shape[4096], 0) << index;
    EXPECT_EQ(shape[6144], -1) << index;
  }
  const YSignalPeriod& rectangle = YGetSignalShape(11);
  // The edges are zero, so the rectangle doesn't jump directly from one level to the other; by
  // index 15 it has reached its full height.
  for (const int edge : {0, 4095, 4096, 8191}) EXPECT_EQ(rectangle[edge], 0);
  EXPECT_EQ(rectangle[15], 1);
  EXPECT_EQ(YGetStepShape(13), YGetStepShape(14));
  EXPECT_EQ(YGetStepShape(16)[511], 1);
  EXPECT_EQ(YGetStepShapeName(36), "Wobble 4 mirror");
  EXPECT_EQ(YGetStepShapeName(37), "");
}

TEST(SignalGenerator, StartsWithASine) {
  YSignalGenerator first, second;
  ExpectTable(first, Sine);
  // Each new generator gets a seed of its own, so two of them draw different harmonics.
  EXPECT_NE(first.harmonics.seed, second.harmonics.seed);

  // Defaults leave what the user has drawn.
  first.stepCount = 3;
  first.envelope.points.clear();
  first.operations.transform.points.clear();
  first.operations.skew = first.stepDepth = 0.5;
  first.harmonics.magnitudes[7] = 1;
  first.harmonics.sampleFilePath = "tone.wav";
  // Resets depths, operations and magnitudes, but neither the curves, the step count nor the
  // sample's path.
  first.SetDefaults();
  EXPECT_EQ(first.stepCount, 3);
  EXPECT_TRUE(first.envelope.points.empty());
  EXPECT_TRUE(first.operations.transform.points.empty());
  EXPECT_EQ(first.harmonics.sampleFilePath, "tone.wav");
  EXPECT_EQ(first.operations.skew, 0);
  EXPECT_EQ(first.harmonics.magnitudes[7], 0);
  ExpectTable(first, Sine);
}

TEST(SignalGenerator, MixesItsSources) {
  YSignalGenerator generator;
  generator.shape = 20;
  generator.ComputeShape();
  // The limit is written back to the setting and doesn't just apply to the table.
  EXPECT_EQ(generator.shape, 15);
  // Halfway between shapes 12 and 13: the mean of 1 - t and 1 - 2t is 1 - 1.5t.
  generator.shape = 12.5;  // two saws
  generator.ComputeShape();
  ExpectTable(generator, [](double t) { return 1 - 1.5 * t; });

  // The envelope, steps and shape in use: a triangle, eight steps that alternate between 1 and -1,
  // and a falling saw.
  const auto curve = [](double t) { return t < 0.25 ? 4 * t : t < 0.75 ? 2 - 4 * t : 4 * t - 4; };
  const auto steps = [](double t) { return int(8 * t) % 2 ? -1 : 1; };
  const auto saw = [](double t) { return 1 - t; };
  generator.shape = 12;
  generator.sampleTable.fill(0.5f);
  struct Case {
    double envelope, steps, sample;
    std::function<double(double)> expected;
  };
  // The custom sample comes last and covers the rest by its depth: at 1 nothing else is left. The
  // steps don't have one fixed weight at depth 0.5: beside the saw alone they count half as much
  // as it does, beside the envelope alone just as much.
  for (const auto& [envelopeDepth, stepDepth, sampleDepth, expected] : std::initializer_list<Case>{
           {1, 0, 0, curve},
           {0.5, 0, 0, [&](double t) { return (saw(t) + curve(t)) / 2; }},
           {0, 1, 0, steps},
           {0, 0.5, 0, [&](double t) { return (saw(t) + steps(t) / 2.0) / 2; }},
           {1, 0.5, 0, [&](double t) { return (curve(t) + steps(t)) / 2; }},
           {0.5, 0.5, 0, [&](double t) { return saw(t) / 4 + curve(t) / 4 + steps(t) / 4.0; }},
           {0.5, 0.5, 1, [](double) { return 0.5; }},
           {0, 0, 0.5, [&](double t) { return saw(t) / 2 + 0.25; }},
       }) {
    SCOPED_TRACE(testing::Message() << envelopeDepth << ' ' << stepDepth << ' ' << sampleDepth);
    generator.envelopeDepth = envelopeDepth;
    generator.stepDepth = stepDepth;
    generator.customSample = sampleDepth > 0;
    generator.sampleDepth = sampleDepth;
    generator.ComputeShape();
    double peak = 0;
    for (int n = 0; n < kLength; ++n) {
      // The generator scales its table to a peak of 1, so the formulas need the same. For saw(t) /
      // 2 + 0.25 the peak is 0.75 at t = 0, and the table falls from 1 to about 1/3.
      peak = std::max(peak, std::abs(expected(n / double{kLength})));
    }
    ExpectTable(generator, [&](double t) { return expected(t) / peak; });
  }
  generator.customSample = false;
  generator.ComputeShape();
  // Without a custom sample its depth of 0.5 from the last case is set back to 0.
  EXPECT_EQ(generator.sampleDepth, 0);
}

TEST(SignalGenerator, ShapesSteps) {
  YSignalGenerator generator;
  generator.stepDepth = 1;
  // Three steps of 8192 / 3 = 2730.67 samples: the second begins at 2731 and the third at 5462.
  generator.stepCount = 3;
  generator.stepValues = {0.5, 1, 1};
  generator.stepTypes = {1, 37, 15};  // up; one that hosts can set, though it doesn't exist
  // Rises through 1024 levels in the first third. At 0.1666 it is 511 / 1023, about 0.5.
  const auto up = [](double t) { return std::floor(3072 * t) / 1023; };
  generator.ComputeShape();
  // With the lowest base a step rises from -1 to its value, here by 0.5 + 1 = 1.5. Halfway that
  // gives about -0.25.
  EXPECT_NEAR(generator.GetTable()[1365], 1.5 * up(0.1666) - 1, 2e-3);
  EXPECT_EQ(generator.GetTable()[5462], -1);
  EXPECT_EQ(generator.GetTable()[8191], 1);
  // Now the steps start from 0, so halfway to 0.5 the table holds about 0.25, and the third step
  // begins at 0 instead of -1.
  generator.stepBaseLowest = false;
  generator.ComputeShape();
  EXPECT_NEAR(generator.GetTable()[1365], 0.5 * up(0.1666), 1e-3);
  EXPECT_EQ(generator.GetTable()[5462], 0);
}

TEST(SignalGenerator, AppliesItsOperations) {
  const auto saw = [](double t) { return 1 - t; };
  struct Case {
    const char* name;
    std::function<void(YSignalGenerator::Operations&)> set;
    std::function<double(double)> expected;
  };
  const auto wrap = [](double t) { return t - std::floor(t); };
  // A positive phase moves the wave to the right: at t = 0.25 stands what was at 0. The full skew
  // is the logarithm of an exponent, so log10(2) gives t * t, and its negative the same curve
  // turned around. Halve moves the middle of the period from 4096 by 2048 to 6144, which is 0.75.
  for (const auto& [name, set, expected] : std::initializer_list<Case>{
           {"phase", [](auto& o) { o.phase = 0.25; },
            [&](double t) { return saw(wrap(t + 0.75)); }},
           {"phase back", [](auto& o) { o.phase = -0.25; },
            [&](double t) { return saw(wrap(t + 0.25)); }},
           {"whole turn", [](auto& o) { o.phase = 1; }, saw},
           {"skew", [](auto& o) { o.skew = 1; },
            [&](double t) { return saw(4 * t * t * t - 6 * t * t + 3 * t); }},
           {"full skew", [](auto& o) { o.fullSkew = std::log10(2); },
            [&](double t) { return saw(t * t); }},
           {"full skew back", [](auto& o) { o.fullSkew = -std::log10(2); },
            [&](double t) { return saw(1 - (1 - t) * (1 - t)); }},
           {"halve", [](auto& o) { o.halve = 2048 / 4094.0; },
            [&](double t) { return saw(t < 0.75 ? t / 1.5 : 0.5 + 2 * (t - 0.75)); }},
           {"repeats",
            [](auto& o) {
              // Level 0 belongs to the wave at twice the frequency and level 2 to that at four
              // times. The sum peaks at t = 0 with 1 + 0.5 * 0.75 - 0.25 = 1.125, by which the
              // formula divides.
              o.harmonicLevels[0] = 0.5;
              o.harmonicPhases[0] = 0.25;
              o.harmonicLevels[2] = -0.25;
            },
            [&](double t) {
              return (saw(t) + 0.5 * saw(wrap(2 * t + 0.25)) - 0.25 * saw(wrap(4 * t))) / 1.125;
            }},
           {"transform",
            [](auto& o) {
              o.transformEnable = true;
              // Runs through the period backwards. At t = 0 the curve gives place 1, which wraps
              // to 0, where the saw is 1 and not 0.
              o.transform.points = {{0, 1}, {1, 0}};
            },
            [&](double t) { return t == 0 ? 1 : saw(1 - t); }},
           {"amplitude",
            [](auto& o) {
              o.amplitudeTransformEnable = true;
              // Maps amplitudes from -1 to 1 instead of places. The saw falls from 1 over 0.5 to
              // 0, so the result rises from 0 to 1 and then falls to -0.5.
              o.amplitudeTransform.points = {{-1, 0}, {0, -0.5}, {0.5, 1}, {1, 0}};
            },
            [&](double t) { return t < 0.5 ? 2 * t : 1 - 3 * (t - 0.5); }},
       }) {
    SCOPED_TRACE(name);
    // A new generator for each case, so that no operation carries over to the next.
    YSignalGenerator generator;
    generator.shape = 12;
    set(generator.operations);
    generator.ComputeShape();
    ExpectTable(generator, expected, 2e-3);
  }
}

TEST(SignalGenerator, SurvivesCurvesThatLeaveThePeriod) {
  YSignalGenerator generator;
  generator.operations.transformEnable = true;
  // Places outside the period, however far, and NaN must still lead to a valid index of the table.
  for (const double y : {-1e300, -7.3, 9.1, 1e300, double(NAN)}) {
    generator.operations.transform.points = {{0, y}, {1, 0.5}};
    generator.ComputeShape();
    // Sample 100 is close to the first point, so the wild value governs its place. A NaN in the
    // table would fail here too.
    EXPECT_LE(std::abs(generator.GetTable()[100]), 1);
  }
}

TEST(SignalGenerator, SmoothsPeriods) {
  YGaussianSmoother smoother;
  std::vector<float> direct(1024), transformed(1024), step(1024);
  // The zeros on both sides are wide compared with the width of 40, so the edges don't reach each
  // other around the period's end, whether it is 1024 or 1500 long.
  std::fill(step.begin() + 300, step.begin() + 900, 1.0f);
  smoother.SetWidth(40);
  smoother.Apply(transformed.data(), step.data(), 1024);
  // A length that no transform has, with the same signal twice in a row but for the end.
  std::vector<float> longer(1500), smoothed(1500);
  std::copy(step.begin(), step.end(), longer.begin());
  smoother.Apply(smoothed.data(), longer.data(), 1500);
  // The two lengths are smoothed in different ways, which have to agree.
  for (int i = 0; i < 1024; ++i) ASSERT_NEAR(transformed[i], smoothed[i], 1e-6) << i;
  EXPECT_NEAR(transformed[300], 0.5, 0.02);

  smoother.SetWidth(0.6);  // reaches as far as the next one, with another form
  // The weights must be computed anew even though their number stays the same.
  smoother.SetWidth(1);
  smoother.Apply(step.data(), step.data(), 1024);
  // A neighbour weighs exp(-4) = 0.0183 against 1 in the middle, and the sum 1.0366 scales that.
  // So the sample before the edge gets 0.0177 and the first one behind it 0.9823.
  const double side = std::exp(-4), sum = 1 + 2 * side;
  EXPECT_NEAR(step[299], side / sum, 1e-6);
  EXPECT_NEAR(step[300], (1 + side) / sum, 1e-6);
}

// ---- Harmonics

TEST(SignalGenerator, GoesToHarmonicsAndBack) {
  YSignalGenerator generator;
  generator.shape = 6;  // with harmonics 1, 2 and 4
  generator.ComputeShape();
  // A copy, because AnalyseShape replaces the table with what its harmonics give.
  const auto before = generator.GetTable();
  generator.AnalyseShape(before.data());
  EXPECT_EQ(generator.mode, YSignalGeneratorKind::Harmonics);
  EXPECT_EQ(generator.harmonics.magnitudes[0], 1);
  // A magnitude is the square root of the amplitude relative to the largest, so 0.7746 stands for
  // a second harmonic with 0.6 of the fundamental.
  EXPECT_NEAR(generator.harmonics.magnitudes[1], std::sqrt(0.6), 1e-3);
  EXPECT_NEAR(generator.harmonics.magnitudes[2], 0, 1e-3);
  EXPECT_EQ(generator.harmonics.phases[0], 0);
  for (int n = 0; n < kLength; ++n) ASSERT_NEAR(generator.GetTable()[n], before[n], 1e-3) << n;
}

TEST(SignalGenerator, DrawsTheSameHarmonicsForASeed) {
  YSignalGenerator generator;
  YSignalGenerator::Harmonics& harmonics = generator.harmonics;
  harmonics.seed = 0;
  // With these settings nothing but the raw draws and the noise shapes the magnitudes.
  harmonics.fullness = 1;
  harmonics.slope = harmonics.harmonicity = harmonics.fundamentalMinimum = 0;
  harmonics.noise = 0.5;
  generator.GenerateHarmonics();
  EXPECT_EQ(harmonics.analysisMessage, "Sample not loaded or too short.");

  uint64_t state = 0;
  // The generator's own random sequence, rebuilt from the seed; the full 64 bits are scaled to the
  // range from 0 to 1.
  const auto draw = [&] { return (state = state * 214013 + 2531011) * 0x1p-64; };
  // The order of the draws is part of what a seed means: the fundamental's magnitude first, then
  // for each further harmonic its phase and its magnitude. Any other order would give a stored
  // seed other harmonics.
  std::vector<double> magnitudes{draw()}, phases{0};
  for (int k = 1; k < 256; ++k) {
    phases.push_back(draw());
    magnitudes.push_back(draw());
  }
  const double largest = *std::ranges::max_element(magnitudes);
  for (int k = 0; k < 256; ++k) {
    // The noise is drawn after all magnitudes, and the fundamental takes neither noise nor a draw.
    const double noise = k > 0 ? draw() * 2 - 1 : 0;
    const double expected = std::clamp(magnitudes[k] / largest + noise * 0.5, 0.0, 1.0);
    ASSERT_NEAR(harmonics.magnitudes[k], expected, 1e-5) << k;
    ASSERT_NEAR(harmonics.phases[k], phases[k], 1e-6) << k;
  }

  // Octaves fit best when the fundamental decides, and worst when it mustn't.
  harmonics.noise = 0;
  for (const double harmonicity : {1.0, -1.0}) {
    harmonics.harmonicity = harmonicity;
    generator.GenerateHarmonics();
    // Index 3 is the fourth harmonic, two octaves up, and index 14 the fifteenth. The sign of the
    // harmonicity decides which of them is larger.
    EXPECT_EQ(harmonics.magnitudes[3] > harmonics.magnitudes[14], harmonicity > 0);
  }
}

TEST(SignalGenerator, TakesHarmonicsFromARecording) {
  YSignalGenerator generator;
  YAudioSampleBuffer& sample = generator.harmonics.analysisSample;
  // One length is a power of two and the other isn't.
  for (const int length : {8192, 44100}) {
    sample.Allocate(1, length);
    for (int n = 0; n < length; ++n) {
      sample.Channel(0)[n] =
          static_cast<float>(0.5 * Sine(n * 441 / 44100.0) + 0.125 * Sine(n * 3 * 441 / 44100.0));
    }
    generator.GenerateHarmonics();
    EXPECT_EQ(generator.harmonics.magnitudes[0], 1) << length;
    // The third harmonic has 0.125 / 0.5 = 0.25 of the fundamental's amplitude, and the root of
    // that is 0.5.
    EXPECT_NEAR(generator.harmonics.magnitudes[2], 0.5, 0.02) << length;
    EXPECT_EQ(generator.harmonics.analysisPeriod.Length(), kLength);
    EXPECT_GE(generator.harmonics.analysisMessage.Find("length of a period 101 samples"), 0)
        << generator.harmonics.analysisMessage;
  }
  // The recording is still there, but with such rates no pitch can be found, which must end in a
  // message rather than an exception.
  for (const double rate : {0.0, -44100.0, 1.0, 1e9}) {
    sample.sampleRate = rate;
    generator.GenerateHarmonics();
    EXPECT_EQ(generator.harmonics.analysisMessage, "Unable to detect sample pitch.") << rate;
  }
}

TEST(SignalGenerator, StretchesACustomSample) {
  YSignalGenerator generator;
  YAudioSampleBuffer sample;
  EXPECT_EQ(MessageOf([&] { generator.PrepareCustomSample(sample); }), "Specified sample is empty");
  sample.Allocate(2, 3);
  std::ranges::copy(std::vector{0.1f, -0.5f, 0.25f}, sample.Channel(0));
  // Scales the sample to its peak of 0.5, so that 0.1, -0.5 and 0.25 become 0.2, -1 and 0.5. Three
  // samples share 8192 entries, 2730.67 each, without interpolation: entry 2730 still holds the
  // first and 2731 the second.
  generator.PrepareCustomSample(sample);
  EXPECT_TRUE(generator.customSample);
  EXPECT_FLOAT_EQ(generator.sampleTable[2730], 0.2f);
  EXPECT_EQ(generator.sampleTable[2731], -1);
  EXPECT_EQ(generator.sampleTable[5462], 0.5f);
}

TEST(SignalGenerator, DrawsHarmonicsSettingsInOrder) {
  // Looks ahead at the shared random sequence and then sets it back, so that the next call on the
  // generator draws the same values.
  const auto draws = [](int count) {
    YSharedRandomState::Set(7);
    std::vector<double> values;
    for (int i = 0; i < count; ++i) values.push_back(YSharedRandomState::Draw15());
    YSharedRandomState::Set(7);
    return values;
  };
  // Constructed before the sequence is set, so that nothing drawn for it shifts the indices below.
  YSignalGenerator generator;
  const YSignalGenerator::Harmonics& set = generator.harmonics;
  // Copied, since set refers to the live settings.
  const int64_t seed = set.seed;
  const std::vector<double> steps = draws(10);
  generator.RandomizeHarmonicsSettings(0.1);
  // An amount below 1 moves a setting from its present value, here -0.5. A draw between 0 and
  // 32767 becomes at most about 0.1 up or down, as 163840 is 10 * 16384.
  EXPECT_NEAR(set.slope, -0.5 + (steps[1] - 16383) / 163840, 1e-12);
  // Starts at its lower limit of 0, so a step down leaves it there; the sample ratio starts at its
  // upper limit of 1.
  EXPECT_NEAR(set.harmonize, std::max((steps[8] - 16383) / 163840, 0.0), 1e-12);
  EXPECT_NEAR(set.sampleRatio, std::min(1 + (steps[9] - 16383) / 163840, 1.0), 1e-12);
  EXPECT_EQ(set.seed, seed);

  const std::vector<double> fresh = draws(16);
  // The full amount forgets the present values and draws new ones, with a new seed. For the
  // harmonicity a quarter of the range gives 2 * 0.5 - 1 = 0.
  generator.RandomizeHarmonicsSettings(1);
  EXPECT_NEAR(set.harmonicity, 2 * std::sqrt(fresh[0] / 32767) - 1, 1e-12);
  EXPECT_NEAR(set.fundamentalMinimum, std::sqrt(fresh[3] / 32767), 1e-12);
  // One draw decides whether to sharpen at all, and the next one how much.
  EXPECT_NEAR(set.sharpen, fresh[4] / 32767 > 0.5 ? -1 : 2 * fresh[5] / 32767 - 1, 1e-12);
  EXPECT_NE(set.seed, seed);
}

// ---- Settings

TEST(SignalGenerator, StoresItsDefaults) {
  YSignalGenerator generator;
  YXMLItem normal;
  generator.Store(normal);
  EXPECT_EQ(normal.GetRequiredAttribute("Mode"), "Normal");
  EXPECT_EQ(normal.GetRequiredAttribute("value"), "5");
  // Operations at their defaults leave no attributes behind.
  EXPECT_EQ(normal.GetRequiredSubItem("Operations").GetAttributes().Count(), 0);
  const YXMLItem& step = normal.GetRequiredSubItem("Step");
  EXPECT_EQ(step.GetAttributes().Count(), 2 + 8);
  EXPECT_EQ(step.GetRequiredAttribute("Item7"), "-1.000000");
  EXPECT_EQ(normal.FindSubItem("CustomSample"), nullptr);

  generator.mode = YSignalGeneratorKind::Harmonics;
  generator.harmonics.seed = -5;
  YXMLItem harmonics;
  generator.Store(harmonics);
  const YXMLItem& item = harmonics.GetRequiredSubItem("Harmonics");
  EXPECT_EQ(item.GetAttributes().Count(), 9);
  EXPECT_EQ(item.GetRequiredAttribute("Seed"), "-5");
  std::vector<float> magnitudes(32), expected(32);
  expected[0] = 1;
  // 32 magnitudes of four bytes each make 128 bytes, and by default just the fundamental sounds.
  YHexaStream::DecodeValue(item.GetRequiredSubItem("Magnitudes"), magnitudes.data(), 128, true);
  EXPECT_EQ(magnitudes, expected);
}

TEST(SignalGenerator, KeepsItsSettings) {
  YSignalGenerator generator;
  generator.smoothness = 0.125;
  generator.envelopeDepth = 0.5;
  generator.stepDepth = 0.25;
  generator.stepCount = 5;
  generator.stepTypes[3] = 36;
  generator.stepBaseLowest = false;
  generator.customSample = true;
  generator.sampleDepth = 0.5;
  generator.sampleTable[5] = 0.75f;
  generator.operations.halve = -0.5;
  generator.operations.harmonicLevels[6] = 0.5;
  generator.operations.transformEnable = true;
  generator.operations.transform.points[0].curvature = 0.5;
  generator.ComputeShape();
  YXMLItem item;
  generator.Store(item);
  // Storing again must replace the sub-items; doubled points, for example, would show in the count
  // below.
  generator.Store(item);  // over the old settings
  YSignalGenerator loaded;
  loaded.Load(item);
  // Equal to the last bit, so the settings must survive the text form without a loss that reaches
  // the table.
  EXPECT_EQ(loaded.GetTable(), generator.GetTable());
  EXPECT_EQ(loaded.operations.transform.points.size(), 2);

  // What is gone doesn't come back.
  generator.customSample = false;
  // Goes into the same item, so Store has to remove the custom sample written before, and Load has
  // to turn it off in a generator that has one.
  generator.Store(item);
  loaded.Load(item);
  EXPECT_FALSE(loaded.customSample);

  generator.mode = YSignalGeneratorKind::Harmonics;
  generator.harmonics.phases[2] = generator.harmonics.magnitudes[2] = 0.25;
  generator.ComputeShape();
  generator.Store(item);
  loaded.Load(item);
  EXPECT_EQ(loaded.GetTable(), generator.GetTable());
  EXPECT_EQ(loaded.stepCount, 5);

  YSignalGenerator copy;
  // The table follows without a call to ComputeShape.
  copy.CopySettings(generator);
  EXPECT_EQ(copy.GetTable(), generator.GetTable());
}

// Settings outside their range are moved to the nearest limit instead of being refused. A broken
// compressed value, in contrast, makes Load throw.
TEST(SignalGenerator, LoadsWhatFits) {
  YXMLItem item;
  item.SetAttribute("value", "20");
  item.SetAttribute("Smoothness", "-2");
  YXMLItem& step = item.AddSubItem("Step");
  step.SetAttribute("StepItemCount", "2000000000");
  step.SetAttribute("StepDepth", "1");
  step.SetAttribute("Types0", "99");
  // Too large for a double, so the step gets 0 rather than infinity.
  step.SetAttribute("Item1", "1e999");
  step.AddSubItem("Item2").SetAttribute("value", "0.5");  // as older versions wrote it
  YXMLItem& operations = item.AddSubItem("Operations");
  operations.SetAttribute("Halve", "1e9");
  operations.SetAttribute("Skew", "-1e9");
  // The names count the repeats by their frequency, from 2 on, so this one is at index 0.
  operations.SetAttribute("HarmonicPhase2", "-3");
  YSignalGenerator generator;
  generator.Load(item);
  EXPECT_EQ(generator.shape, 15);
  EXPECT_EQ(generator.smoothness, 0);
  EXPECT_EQ(generator.stepCount, 32);
  EXPECT_EQ(generator.stepTypes[0], 36);
  EXPECT_EQ(generator.stepValues[1], 0);
  EXPECT_EQ(generator.stepValues[2], 0.5f);
  EXPECT_EQ(generator.operations.halve, 1);
  EXPECT_EQ(generator.operations.skew, -1);
  EXPECT_EQ(generator.operations.harmonicPhases[0], 0);

  YXMLItem older;
  older.SetAttribute("Mode", "harmonics");
  YXMLItem& harmonics = older.AddSubItem("Harmonics");
  harmonics.SetAttribute("Count", "300");
  // The old form has one attribute per harmonic, counted from 0. X0 is absent, and its magnitude
  // becomes 0 instead of the default 1.
  harmonics.SetAttribute("X1", "0.5");
  generator.Load(older);
  EXPECT_EQ(generator.harmonics.count, 256);
  EXPECT_EQ(generator.harmonics.magnitudes[0], 0);
  EXPECT_EQ(generator.harmonics.magnitudes[1], 0.5f);

  harmonics.SetAttribute("Count", "400");
  // A compressed stream that ends right after its two header bytes.
  harmonics.AddSubItem("Magnitudes").SetText("789C");
  EXPECT_EQ(MessageOf([&] { generator.Load(older); }),
            "Source compressed stream has invalid content.");
  EXPECT_EQ(generator.harmonics.count, 256);
}

}  // namespace
