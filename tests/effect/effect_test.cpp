/*
 * Plays signals through the whole effect and compares the output with levels, factors and delays
 * worked out by hand. The fixture keeps one effect at a known rate. Tests change its state, let it
 * update and play short signals, often once with plain settings first, to have a reference that
 * went through the same filters. Restart clears the sound that an earlier play left behind but
 * keeps the settings. The other tests cover mute and solo, storing and loading, the texts of
 * parameters, the feed of an open editor, and edits and set-ups from other threads during
 * playback.
 */
#include "effect/corvane_effect.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <complex>
#include <limits>
#include <numbers>
#include <random>
#include <thread>
#include <vector>

#include "effect/analyser.h"
#include "io/xml/storable.h"
#include "io/xml/xml_item.h"
#include "support/allocations.h"
#include "support/empty_home.h"
#include "support/printers.h"

namespace {

using Effect = YCorvaneAudioEffectPlugin;
using Signal = std::vector<float>;

struct Stereo {
  Signal left;
  Signal right;
};

/// An effect that is ready to play, and the signals that go through it.
class EffectTest : public testing::Test {
 protected:
  EffectTest() { Restart(44100); }

  // ForgetSound comes last and empties what the effect still holds of earlier sound, so that two
  // plays with equal settings can be compared sample by sample.
  void Restart(double rate) {
    sampleRate = rate;
    effect.SetupProcessing(2, rate, 512);
    effect.UpdateProcessing();
    effect.ForgetSound();
  }
  void Set(int32_t parameter, double value) {
    effect.info.parameters[parameter].number.value = value;
    effect.UpdateProcessing();
  }
  void SetCrossover(int32_t type) {
    effect.info.parameters[Effect::kCrossover].list.index = type;
    effect.UpdateProcessing();
  }
  // Takes the bands that stay audible and mutes all others, so Hear({}) silences everything. The
  // effect is told once, after the whole set is written.
  void Hear(std::initializer_list<int> bands) {
    for (int band = 0; band < Effect::kBands; ++band) {
      effect.mute[band] = std::find(bands.begin(), bands.end(), band) == bands.end();
    }
    effect.OnMuteChanged();
  }
  // The last block takes what is left: 20000 frames in blocks of 37 end with one of 20. Nothing is
  // reset here, so a second call goes on from the state of the first.
  Stereo Play(const Signal& left, const Signal& right, int block = 512) {
    Stereo result{Signal(left.size()), Signal(right.size())};
    for (size_t done = 0; done < left.size(); done += block) {
      const float* inputs[] = {&left[done], &right[done]};
      float* outputs[] = {&result.left[done], &result.right[done]};
      effect.ProcessBlock({}, inputs, outputs, std::min<int>(block, left.size() - done));
    }
    return result;
  }
  // The default of 32768 frames gives the filters time to ring out, as a response cut short would
  // falsify DecibelsAt.
  Signal Impulse(int length = 1 << 15) const {
    Signal signal(length);
    signal[0] = 1;
    return signal;
  }
  Signal Sine(double frequency, int length, double level = 0.5) const {
    Signal signal(length);
    for (int i = 0; i < length; ++i) {
      signal[i] = level * std::sin(2 * std::numbers::pi * frequency * i / sampleRate);
    }
    return signal;
  }
  /// The level of a frequency in an impulse response.
  double DecibelsAt(const Signal& response, double frequency) const {
    // A Fourier sum at one frequency, which need not fit the length of the response. Each sample
    // turns phase on by the angle of one sample period. An impulse of 1 that comes through whole
    // gives 0 dB, one halved -6.02 dB, and silence minus infinity.
    const std::complex<double> turn =
        std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate);
    std::complex<double> sum = 0, phase = 1;
    for (const float sample : response) {
      sum += phase * double(sample);
      phase *= turn;
    }
    return 20 * std::log10(std::abs(sum));
  }

  Effect effect;
  double sampleRate = 0;
};

// A NaN is passed over, since std::max keeps its first argument when the comparison fails. A
// signal of nothing but NaN has the peak 0, which is why StaysFiniteAtEveryRateAndBlockLength asks
// for a least peak as well as a greatest.
double Peak(const Signal& signal) {
  float peak = 0;
  for (const float sample : signal) peak = std::max(peak, std::abs(sample));
  return peak;
}

TEST_F(EffectTest, LeavesEveryLevelAloneByDefault) {
  // The bands together may turn the phase, so the impulse can change its shape. Only the level at
  // each frequency has to stay.
  const Stereo heard = Play(Impulse(), Impulse());
  for (double frequency = 20; frequency <= 20000; frequency *= 1.1) {
    EXPECT_NEAR(DecibelsAt(heard.left, frequency), 0, 0.001) << frequency;
  }
  EXPECT_EQ(effect.GetLatency(), 0);
}

TEST_F(EffectTest, BandsAreSixDecibelsDownAtTheirCrossovers) {
  const double crossovers[] = {200, 2000, 10000};
  for (int band = 0; band < Effect::kBands; ++band) {
    Restart(44100);
    Hear({band});
    const Stereo heard = Play(Impulse(), Impulse());
    // A band ends at crossover band - 1 below and crossover band above, as far as these exist:
    // band 0 is checked at 200 Hz only, band 1 at 200 and 2000 Hz, band 3 at 10000 Hz only.
    for (int end = std::max(band - 1, 0); end <= std::min(band, 2); ++end) {
      // -6.02 dB is one half, so two neighbours in phase add up to 1 at their crossover.
      EXPECT_NEAR(DecibelsAt(heard.left, crossovers[end]), -6.02, 0.1) << band;
    }
  }
}

TEST_F(EffectTest, MovesAndWidensTheSound) {
  const Signal left = Sine(1000, 8192), silence(8192);
  const Stereo plain = Play(left, silence);

  // Only the left input carries sound, so the two factors are the shares of it that reach each
  // side.
  const auto expectFactors = [&](double toLeft, double toRight) {
    Restart(44100);
    const Stereo heard = Play(left, silence);
    for (size_t i = 0; i < left.size(); ++i) {
      ASSERT_NEAR(heard.left[i], toLeft * plain.left[i], 1e-6) << i;
      ASSERT_NEAR(heard.right[i], toRight * plain.left[i], 1e-6) << i;
    }
  };
  Set(Effect::kPanorama, 1);
  expectFactors(0, 1);
  Set(Effect::kPanorama, 0);
  Set(Effect::kWidening, -1);
  expectFactors(0.5, 0.5);
  Set(Effect::kWidening, 0);
  effect.outputMode = Effect::kOutputMono;
  expectFactors(0.5, 0.5);
  effect.outputMode = Effect::kOutputStereoElements;
  // Mono halves the sound, while this mode sends it out whole and with opposite signs, so the two
  // sides cancel when added.
  expectFactors(1, -1);
  effect.outputMode = Effect::kOutputStereo;
  // 20 * log10(2) decibels, a factor of 2.
  Set(Effect::kGain, 6.020599913279624);
  expectFactors(2, 0);
  Hear({});
  expectFactors(0, 0);
}

TEST_F(EffectTest, KeepsTheMonoSumWhenItWidens) {
  Signal left = Sine(300, 16384), right = Sine(5000, 16384);
  Stereo plain = Play(left, right);
  Restart(44100);
  for (int band = 0; band < Effect::kBands; ++band) {
    Set(Effect::IndexOf(band, Effect::kBandWidening), 1.5);
  }
  const Stereo wide = Play(left, right);
  // A widening w gives each side 1 + w / 2 of itself and -w / 2 of the other. At 1.5 these are
  // 1.75 and -0.75, which add up to 1, so the sum stays. The left peak rises from 0.5 towards
  // 1.25, as the two tones differ in frequency and their peaks meet.
  for (size_t i = 0; i < left.size(); ++i) {
    ASSERT_NEAR(wide.left[i] + wide.right[i], plain.left[i] + plain.right[i], 1e-6) << i;
  }
  EXPECT_GT(Peak(wide.left), 1.3 * Peak(plain.left));
}

/// What is delayed is the band as it was before its own widening.
TEST_F(EffectTest, DelaysOneSideOfABandIntoTheOther) {
  // 5 ms at 44100 Hz are 220.5 samples, of which the effect uses the whole 220.
  constexpr int kLength = 4096, kDelay = 220;
  const Signal impulse = Impulse(kLength), silence(kLength);
  const Signal plain = Play(impulse, silence).left;
  struct Case {
    double widening, delayWidth;
    double left, right;  // what each side gets of the plain sound
    double delayedLeft, delayedRight;
  };
  // The direct part follows the widening: 0.8 gives 1 + 0.4 and -0.4. The delayed left goes to the
  // right with the delay width d and is widened by d too, which gives -d * d / 2 on the left and d
  // + d * d / 2 on the right: 0.5 gives -0.125 and 0.625. Neither depends on the band's widening.
  for (const Case& c : {Case{0, 1, 1, 0, -0.5, 1.5}, Case{0.8, 0.5, 1.4, -0.4, -0.125, 0.625}}) {
    for (int band = 0; band < Effect::kBands; ++band) {
      Set(Effect::IndexOf(band, Effect::kBandWidening), c.widening);
      Set(Effect::IndexOf(band, Effect::kBandDelay), 0.005);
      Set(Effect::IndexOf(band, Effect::kBandDelayWidth), c.delayWidth);
    }
    // Comes after the settings, to clear the sound of the case before.
    Restart(44100);
    const Stereo heard = Play(impulse, silence);
    for (int i = 0; i < kLength; ++i) {
      const double delayed = i < kDelay ? 0 : plain[i - kDelay];
      ASSERT_NEAR(heard.left[i], c.left * plain[i] + c.delayedLeft * delayed, 1e-6) << i;
      ASSERT_NEAR(heard.right[i], c.right * plain[i] + c.delayedRight * delayed, 1e-6) << i;
    }
  }
}

TEST_F(EffectTest, ReportsTheLatencyOfTheCrossoverInUse) {
  for (const int32_t type : {1, 2}) {
    // Going back to type 0 first brings the latency to 0, so that the second round can also see it
    // change.
    SetCrossover(0);
    effect.info.parameters[Effect::kCrossover].list.index = type;
    EXPECT_EQ(effect.GetLatency(), 0);  // not before the update
    effect.UpdateProcessing();
    ASSERT_EQ(effect.GetLatency(), 1536);
    const Signal impulse = Impulse(8192);
    const Signal heard = Play(impulse, impulse).left;
    // The peak of the response shows that the sound is really as late as the effect reports.
    EXPECT_EQ(std::max_element(heard.begin(), heard.end()) - heard.begin(), 1536);
  }
}

/// Sets of the state that moves while a tone plays, and how loud anything else may get. Turning
/// adds side bands near the tone, a click energy everywhere.
TEST_F(EffectTest, TurnsWithoutClicks) {
  constexpr int kBlock = 64, kBlocks = 700;
  const double frequency = 1000;
  const Signal tone = Sine(frequency, kBlock * kBlocks);
  // Before each block, turn gets the part of the run that has passed, from 0 to just below 1. The
  // result is the largest trace of anything but the tone.
  const auto clicks = [&](auto turn) {
    Restart(44100);
    double worst = 0;
    Signal heard;
    for (int block = 0; block < kBlocks; ++block) {
      turn(double(block) / kBlocks);
      const float* inputs[] = {&tone[block * kBlock], &tone[block * kBlock]};
      Signal left(kBlock), right(kBlock);
      float* outputs[] = {left.data(), right.data()};
      effect.ProcessBlock({}, inputs, outputs, kBlock);
      heard.insert(heard.end(), left.begin(), left.end());
    }
    // Four differences in a row weaken the tone by 74 dB and leave clicks as they are.
    for (size_t i = 8000; i + 4 < heard.size(); ++i) {
      // The weights are those of the four differences, so a single sample that is off by h shows
      // up as 6 * h. The first 8000 samples are left out, as the tone sets in there.
      const double rest =
          heard[i] - 4.0 * heard[i + 1] + 6.0 * heard[i + 2] - 4.0 * heard[i + 3] + heard[i + 4];
      worst = std::max(worst, std::abs(rest));
    }
    return worst;
  };
  // What the tone leaves behind with nothing moving. The limits below are margins above it.
  const double steady = clicks([](double) {});
  // Limits are decimal logarithms of hertz. This one moves the second crossover from 316 Hz to
  // nearly 3162 Hz, right across the tone at 1000 Hz.
  EXPECT_LT(clicks([&](double x) {
              effect.limits[1] = 2.5 + x;
              effect.UpdateProcessing();
            }),
            steady + 0.002);
  // Each of the 50 steps lasts 14 blocks and raises the crossover by a factor of 10^0.02, nearly 5
  // percent.
  EXPECT_LT(clicks([&](double x) {
              effect.limits[1] = 2.5 + std::floor(x * 50) / 50;  // a pointer moves in steps
              effect.UpdateProcessing();
            }),
            steady + 0.01);
  EXPECT_LT(clicks([&](double x) { Set(Effect::kExciter, x); }), steady + 0.02);
  // Settings last from one run to the next, so the exciter is turned off before the delays are
  // tried.
  Set(Effect::kExciter, 0);
  Set(Effect::IndexOf(1, Effect::kBandDelayWidth), 0.5);
  Set(Effect::IndexOf(2, Effect::kBandDelayWidth), 0.5);
  EXPECT_LT(clicks([&](double x) {
              Set(Effect::IndexOf(1, Effect::kBandDelay), 0.002 + 0.004 * x);
              Set(Effect::IndexOf(2, Effect::kBandDelay), 0.002 + 0.004 * x);
            }),
            steady + 0.002);
}

TEST_F(EffectTest, StaysFiniteAtEveryRateAndBlockLength) {
  std::mt19937 random(1);
  std::uniform_real_distribution<float> noise(-1, 1);
  Signal left(20000), right(20000);
  for (float& x : left) x = noise(random);
  for (float& x : right) x = noise(random);
  // At 8000 and 16000 Hz the crossover at 10000 Hz lies above half the rate, where a filter design
  // can easily fail.
  for (const double rate : {8000.0, 16000.0, 44100.0, 96000.0, 384000.0}) {
    for (const int32_t type : {0, 1, 2}) {
      SetCrossover(type);
      Restart(rate);
      // The effect was set up for blocks of 512, so 8192 also tries a block longer than announced.
      for (const int block : {1, 37, 8192}) {
        const Stereo heard = Play(left, right, block);
        const double peak = std::max(Peak(heard.left), Peak(heard.right));
        EXPECT_GT(peak, 0.5) << rate << " Hz, type " << type;
        EXPECT_LT(peak, 10) << rate << " Hz, type " << type;
      }
      Signal broken = left;
      // A NaN that got into the state of a recursive filter would stay there for good. The next
      // play has no Restart before it and must still be at a normal level.
      broken[5000] = std::numeric_limits<float>::quiet_NaN();
      Play(broken, right);
      const double peak = Peak(Play(left, right).left);
      EXPECT_GT(peak, 0.5) << rate << " Hz, type " << type;
      EXPECT_LT(peak, 10) << rate << " Hz, type " << type;
    }
  }
}

TEST_F(EffectTest, AllocatesNothingWhilePlaying) {
  const Signal tone = Sine(1000, 512);
  Signal left(512), right(512);
  const float* inputs[] = {tone.data(), tone.data()};
  float* outputs[] = {left.data(), right.data()};
  // The signals are made before the count is taken, so that only allocations during the loop show.
  const int before = g_allocations;
  for (int i = 0; i < 60; ++i) {
    effect.limits[1] = 2.5 + i / 60.0;
    effect.info.parameters[Effect::kExciter].number.value = 0.5;
    for (int band = 0; band < Effect::kBands; ++band) {
      effect.info.parameters[Effect::IndexOf(band, Effect::kBandDelay)].number.value = i * 1.6e-4;
      effect.info.parameters[Effect::IndexOf(band, Effect::kBandDelayWidth)].number.value = 1;
    }
    // The type changes with each block, so switching crossovers must not allocate either, nor may
    // delays that grow up to 59 * 1.6e-4 s, about 9.4 ms.
    SetCrossover(i % 3);
    effect.ProcessBlock({}, inputs, outputs, 512);
  }
  EXPECT_EQ(g_allocations, before);
}

TEST_F(EffectTest, SoloFollowsMute) {
  Hear({2});
  // A band that is the only one left audible counts as soloed.
  EXPECT_EQ(effect.solo[2], 1);
  effect.solo[2] = 0;
  // Taking back the only solo unmutes all bands, rather than leaving the mutes it stood for.
  effect.OnSoloChanged(2);
  for (int band = 0; band < Effect::kBands; ++band) EXPECT_EQ(effect.mute[band], 0);
  effect.solo[1] = 1;
  effect.OnSoloChanged(1);
  for (int band = 0; band < Effect::kBands; ++band) {
    EXPECT_EQ(effect.mute[band], band != 1);
    EXPECT_EQ(effect.solo[band], band == 1);
  }
}

TEST_F(EffectTest, StoresItsBands) {
  effect.limits[1] = 3.5;
  effect.bandGains[3] = -4.25;
  Hear({0, 1});
  YXMLItem stored("settings");
  effect.Store(stored);
  // The decimal logarithm of 200 Hz, with twelve digits. Limits are numbered from 0, but the ids
  // of band parameters from 1: delay1 belongs to band 0.
  EXPECT_EQ(stored.GetAttributeOrDefault("Limit0", ""), "2.30102999566");
  EXPECT_EQ(stored.GetAttributeOrDefault("parameterdelay1", ""), "0.004");

  Effect loaded;
  loaded.Load(stored);
  EXPECT_EQ(loaded.limits[1], 3.5);
  EXPECT_EQ(loaded.bandGains[3], -4.25);
  EXPECT_EQ(loaded.mute[2], 1);

  // What an older version or a careless hand left behind.
  stored.SetAttribute("parametercutoff2", "3");
  // A gain that is too high is cut to 12, and one too large for a double ends as 0.
  stored.SetAttribute("Gain3", "99");
  stored.SetAttribute("Gain2", "1e999");
  stored.RemoveAttribute("Limit2");
  loaded.Load(stored);
  // Cutoffs count from 1, so parametercutoff2 sets limits[1], and it wins over the stored Limit1
  // of 3.5.
  EXPECT_EQ(loaded.limits[1], 3);
  EXPECT_EQ(loaded.limits[2], 4);
  EXPECT_EQ(loaded.bandGains[3], 12);
  EXPECT_EQ(loaded.bandGains[2], 0);

  // As a quick drag once left them.
  stored.SetAttribute("Limit0", "4.301");
  loaded.Load(stored);
  // Stored as 4.301, 3 and 4, the limits are put in rising order, as each band lies between two
  // neighbours.
  EXPECT_THAT(loaded.limits, testing::ElementsAre(3, 4, 4.301));
}

TEST_F(EffectTest, FeedsAnOpenEditor) {
  struct Analyser : YCorvaneAnalyser {
    void AddBandPeaks(int band, double left, double, int) override {
      peaks[band] = std::max(peaks[band], left);
    }
    void AddOutput(const float*, const float*, int count) override { frames += count; }
    void Reset(double rate) override { sampleRate = rate; }
    void BandStateChanged() override {}
    double peaks[Effect::kBands] = {};
    int frames = 0;
    double sampleRate = 0;
  } analyser;
  effect.SetAnalyser(&analyser);
  effect.mute[3] = 1;
  const Signal tone = Sine(1000, 4096);
  Play(tone, tone);
  EXPECT_EQ(analyser.frames, 4096);
  EXPECT_EQ(analyser.sampleRate, 44100);
  // The tone at 1000 Hz lies in band 1, between 200 and 2000 Hz, so that band comes near the full
  // 0.5 and its neighbour gets little.
  EXPECT_GT(analyser.peaks[1], 0.4);
  EXPECT_LT(analyser.peaks[0], 0.1);
  EXPECT_EQ(analyser.peaks[3], 0);

  // One update soon after a block adds nothing. Only when several pass without a block does the
  // effect feed the analyser itself, so that its levels can fall.
  effect.ProcessUpdate();
  EXPECT_EQ(analyser.frames, 4096);
  for (int i = 0; i < 10; ++i) effect.ProcessUpdate();
  EXPECT_GT(analyser.frames, 4096) << "the host has stopped, and the levels fall";
  analyser.frames = 0;
  // The effect outlives this local analyser, so it must let go of it before the test ends.
  effect.SetAnalyser(nullptr);
  Play(tone, tone);
  EXPECT_EQ(analyser.frames, 0);
}

TEST_F(EffectTest, ShowsItsValues) {
  struct Case {
    int32_t parameter;
    double value;
    YString text;
  };
  const Case cases[] = {
      {Effect::kGain, 3, "+3.00 dB"},    {Effect::kPanorama, -0.3, "30% left"},
      {Effect::kPanorama, 0, "center"},  {Effect::kWidening, -1, "Mono"},
      {Effect::kWidening, 0.5, "50.0%"}, {Effect::IndexOf(2, Effect::kBandDelay), 0.004, "4.0 ms"}};
  for (const Case& c : cases) {
    YParameterDescription& record = effect.info.parameters[c.parameter];
    record.number.value = c.value;
    EXPECT_EQ(record.GetText(), c.text);
    // Another value in between makes sure that SetText really reads the text and does not just
    // leave the number as it was.
    record.number.value = 0.25;
    record.SetText(c.text);
    EXPECT_NEAR(record.number.value, c.value, 1e-12) << c.text;
  }
  effect.outputModeValue.SetFromUserText("stereo elements");
  EXPECT_EQ(effect.outputMode, Effect::kOutputStereoElements);
  YParameterDescription& panorama = effect.info.parameters[Effect::kPanorama];
  // A bare number is read in the unit that is shown, here percent, and a positive one means right.
  panorama.SetText("50");
  EXPECT_EQ(panorama.number.value, 0.5);
  EXPECT_EQ(effect.info.parameters[Effect::IndexOf(3, Effect::kBandExciter)].id, "exciter4");
}

TEST(EffectThreads, EditsStoresAndSetsUpWhilePlaying) {
  Effect effect;
  const auto setUp = [&](double rate) {
    // Set-up and update run under the effect's lock, as the audio thread may be in the middle of
    // ProcessBlock.
    const YLocker locker(*effect.lock);
    effect.SetupProcessing(2, rate, 512);
    effect.UpdateProcessing();
  };
  setUp(44100);
  std::atomic<bool> done = false;
  std::thread audio([&] {
    const Signal input(300, 0.5f);
    Signal left(300), right(300);
    const float* inputs[] = {input.data(), input.data()};
    float* outputs[] = {left.data(), right.data()};
    while (!done) {
      effect.ProcessBlock({}, inputs, outputs, 300);
      ASSERT_LT(Peak(left), 100);
    }
  });
  std::thread host([&] {
    for (int i = 0; i < 24; ++i) {
      setUp(i % 2 ? 48000 : 96000);
      effect.GetLatency();
    }
  });
  // This thread acts as the editor: it edits, stores and loads without taking the lock itself,
  // while one thread plays and another changes the rate.
  for (int i = 0; i < 24; ++i) {
    effect.limits[i % 3] = 1.5 + 0.08 * i;
    effect.bandGains[i % 4] = 0.1 * i;
    effect.solo[i % 4] = i % 3 == 0;
    effect.OnSoloChanged(i % 4);
    effect.outputMode = i % 3;
    // Each crossover type stays for eight rounds: 0 to 7, 8 to 15 and 16 to 23.
    effect.info.parameters[Effect::kCrossover].list.index = i / 8 % 3;
    effect.OnLimitsChanged();
    YXMLItem stored("settings");
    effect.Store(stored);
    effect.Load(stored);
  }
  // The host ends first, so that sound plays through all of its set-ups. Then done lets the audio
  // thread leave its loop.
  host.join();
  done = true;
  audio.join();
}

TEST(EffectTexts, ShipWithTheProduct) {
  const EmptyHome home;
  std::filesystem::create_directories(home.Path() / "Kestova/Data/DocEffects");
  home.Write("Kestova/Data/DocEffects/PWidening.txt", "<b>Wide</b>");
  // The text has to be in place before the effect is made, as a new effect already carries its
  // help.
  EXPECT_EQ(Effect().info.parameters[Effect::kWidening].help, "<b>Wide</b>");
}

}  // namespace
