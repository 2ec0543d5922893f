// The effect as hosts get it: inside its plug-in.
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <iterator>
#include <numbers>
#include <numeric>
#include <span>
#include <vector>

#include "effect/analyser.h"
#include "effect/corvane_effect.h"
#include "effect/effect_interface.h"
#include "io/xml/storable.h"
#include "plugin/effect_plugin.h"
#include "plugin/hosts/hosted_plugin.h"
#include "plugin/test_editor.h"
#include "plugin/test_host.h"
#include "support/empty_home.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

// Plays generated tones and songs through the effect inside its plug-in adapter, block by block,
// and judges the sound that comes out. A test builds a plug-in, sets parameters and set-up flags,
// usually restarts processing so that playing begins in that state, and then hands a callback to a
// player. The callback runs just before a block is processed, which is where switches, loads and
// automation happen. Helpers below reduce the output to one figure, such as a peak, a level, the
// height of a click or what lies beside a tone, and the tests compare it with the same plug-in at
// rest or with an undisturbed run.
class CorvanePlugin : public testing::Test {
 protected:
  // Ready to play once constructed. A test that changes the set-up afterwards calls
  // RestartProcessing or InitProcessing itself.
  struct Plugin : YAudioEffectPluginToAudioPluginAdapter {
    Plugin() {
      Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, {700, 0});
      // Several tests pass blocks of 4096 frames, eight times this maximum, so ProcessBlock has to
      // cope with longer blocks than were announced.
      SetMaximumBlockSize(kFrames);
      InitProcessing();
    }
  };

  static constexpr int kFrames = 512;

  /// How far apart left and right are after a few blocks of a wide tone.
  static double MeasureWidth(YAudioPlugin& plugin) {
    // These serve as input and output at once, so the tone is written anew before each block.
    float left[kFrames], right[kFrames];
    const float* in[] = {left, right};
    float* out[] = {left, right};
    double width = 0;
    for (int block = 0; block < 8; ++block) {
      for (int i = 0; i < kFrames; ++i) {
        // Counts frames across blocks, so the tone runs on without a jump: block 1 starts at 0.05
        // * 512 = 25.6.
        const double phase = 0.05 * (block * kFrames + i);
        left[i] = static_cast<float>(0.3 * std::sin(phase));
        right[i] = static_cast<float>(0.3 * std::cos(phase));
      }
      EXPECT_TRUE(plugin.ProcessBlock(in, out, kFrames, true));
      // Starting from zero in each block leaves the width of the last one, after seven blocks in
      // which glides and filters can settle.
      width = 0;
      // The mean distance. Untouched input gives 0.3 * sqrt(2) * 2 / pi, about 0.27.
      for (int i = 0; i < kFrames; ++i) width += std::abs(left[i] - right[i]) / kFrames;
    }
    return width;
  }

  // As a member of the fixture it exists before the body of a test builds a plug-in, and until
  // after that plug-in is gone.
  EmptyHome home_;
};

/// Projects automate parameters by their place, so each of these stays where it is. One that comes
/// later gets an `order` above `kFrameworkParameterOrder`, and stands behind them.
TEST_F(CorvanePlugin, ShowsItsParametersInTheirPlaces) {
  Plugin plugin;
  // The sum of the groups below: 21 places from 0 to 20, 160 from 21 to 180 (32 times 5), 96 from
  // 181 to 276 (32 times 3), and two triggers.
  EXPECT_EQ(plugin.parameters.GetParameterCount(), 279);
  // The first and last place of each group, so that a parameter put in or taken out anywhere
  // before them moves at least one.
  const struct {
    int32_t index;
    YString id;
  } places[] = {{0, "Globals - Gain"},
                {20, "High - Exciter"},
                {21, "MIDI controllers - Controller 1 Enabled"},
                {180, "MIDI controllers - Controller 32 Invert"},
                {181, "MIDI note controllers - Note controller 1 Enabled"},
                {276, "MIDI note controllers - Note controller 32 MaxValue"},
                {277, "Preset trigger - previous"},
                {278, "Preset trigger - next"}};
  for (const auto& [index, id] : places) EXPECT_EQ(plugin.parameters.GetParameterID(index), id);
}

TEST_F(CorvanePlugin, MeasuresOnlyForAnEditorThatIsSeen) {
  // Adds the frames of both kinds of measurement to one count, so a count of zero means that
  // neither has run.
  struct Analyser : YCorvaneAnalyser {
    void AddBandPeaks(int, double, double, int frames) override { measured += frames; }
    void AddOutput(const float*, const float*, int frames) override { measured += frames; }
    void Reset(double) override {}
    void BandStateChanged() override {}
    int measured = 0;
  } analyser;
  Plugin plugin;
  // A cast to a reference throws if the plug-in holds another effect, so the test fails here
  // rather than on a null pointer.
  auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
  effect.SetAnalyser(&analyser);
  TestEditor::Open(plugin);
  MeasureWidth(plugin);
  EXPECT_GT(analyser.measured, 0);
  plugin.HideEditor();
  // The count has to start anew, or frames measured while the editor was open would still be in
  // it.
  analyser.measured = 0;
  MeasureWidth(plugin);
  EXPECT_EQ(analyser.measured, 0);
  // The effect was given a pointer to a local object, so it is taken back before the test ends.
  effect.SetAnalyser(nullptr);
}

TEST_F(CorvanePlugin, SoundsAsItsStateSays) {
  // Outlives the first plug-in and is all that gets from it to the second.
  YXMLItem settings("settings");
  double wide = 0;
  {
    Plugin plugin;
    const double before = MeasureWidth(plugin);
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Widening"),
                                   1);
    wide = MeasureWidth(plugin);
    // A ratio, so the test depends on what full widening does to the default width and not on the
    // level of the tone.
    EXPECT_NEAR(wide / before, 3, 0.05);
    plugin.Store(Saving(settings));
  }
  Plugin plugin;
  plugin.Store(Loading(settings));
  // Far stricter than the check above, because the second plug-in has to repeat the first and not
  // merely come near a nominal value.
  EXPECT_NEAR(MeasureWidth(plugin), wide, 1e-6);
}

/// The mean of what comes out on both sides for a tone, with something done before each block.
template <class Turn>
std::vector<float> PlayTone(YAudioPlugin& plugin, double frequency, int blocks, int frames,
                            Turn&& turn) {
  // Ends up with blocks * frames samples, so block n starts at index n * frames. Tests rely on
  // this when they cut out a part.
  std::vector<float> heard;
  std::vector<float> left(frames), right(frames);
  // Input and output share their memory, as with hosts that process in place.
  const float* in[] = {left.data(), right.data()};
  float* out[] = {left.data(), right.data()};
  for (int block = 0; block < blocks; ++block) {
    for (int i = 0; i < frames; ++i) {
      // The index of the frame runs through all blocks, so a step in the result comes from the
      // plug-in and not from the tone.
      const double phase = 2 * std::numbers::pi * frequency / 44100 * (block * frames + i);
      // A cosine starts at its peak of 0.25, which is the reference for the limits on peaks and
      // clicks below.
      left[i] = right[i] = static_cast<float>(0.25 * std::cos(phase));
    }
    // After the input is written and before it is processed, so a change made here already applies
    // to this block.
    turn(block);
    EXPECT_TRUE(plugin.ProcessBlock(in, out, frames, true));
    std::ranges::transform(left, right, std::back_inserter(heard),
                           [](float a, float b) { return (a + b) / 2; });
  }
  return heard;
}

/// Every crossover, with and without up-sampling.
constexpr struct {
  // The value for "Globals - Crossover". With 0.5 the latency tests expect 1536 frames, with 0
  // none.
  double crossover;
  int32_t factor;
  bool highQuality;
} kRoads[] = {{0, 1, true}, {0.5, 1, true}, {1, 2, true}, {0, 2, false}};

TEST_F(CorvanePlugin, SoundsOnWhileSettingsAreLoaded) {
  for (const auto& [crossover, factor, highQuality] : kRoads) {
    // The init-captures make ordinary variables of the structured bindings, which not every
    // compiler lets a lambda capture directly. Each call builds its own plug-in, so both runs
    // start from the same state.
    const auto play = [&, crossover = crossover, factor = factor,
                       highQuality = highQuality](bool loads) {
      Plugin plugin;
      plugin.loudnessMatching = true;
      plugin.highQualityUpsampling = highQuality;
      plugin.parameters.SetParameter(
          plugin.parameters.FindParameterIndexByID("Globals - Crossover"), crossover);
      plugin.parameters.SetParameter(
          plugin.parameters.FindParameterIndexByID("High-mid - Delay width"), 0.5);
      plugin.SetUpsamplingFactor(factor);
      // After the whole set-up, so that the tone doesn't begin with the change to another
      // crossover or factor.
      plugin.RestartProcessing();
      YXMLItem settings("preset");
      // Saved from the plug-in in the very state it plays in, so loading this before each block
      // asks for no change at all.
      plugin.StoreSettings(Saving(settings));
      return PlayTone(plugin, 3000, 40, 480, [&](int) {
        if (loads) plugin.StoreSettings(Loading(settings));
      });
    };
    // Settings hold twelve digits.
    EXPECT_THAT(play(true), testing::Pointwise(testing::FloatNear(1e-5f), play(false)))
        << crossover << ' ' << factor;
  }
}

// Projects are saved and loaded as text, which rounds every number.
TEST_F(CorvanePlugin, LoadsWhatIsPlayingAsIfNothingHadHappenedWithAGC) {
  // 300 blocks of 480 frames are about 3.3 seconds, in which loudness matching can settle before
  // the single load. Another 50 blocks follow it.
  constexpr int kLoad = 300;
  for (const auto& [crossover, factor, highQuality] : kRoads) {
    const auto play = [&, crossover = crossover, factor = factor,
                       highQuality = highQuality](bool loads) {
      Plugin plugin;
      auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
      plugin.loudnessMatching = true;
      plugin.highQualityUpsampling = highQuality;
      // These are the 21 places before the MIDI controllers. Many values have no short decimal
      // form, such as 0.4 + 0.1 / 3 = 0.4333..., so a saved text has to round them.
      for (int i = 0; i < 21; ++i) plugin.parameters.SetParameter(i, 0.4 + 0.1 / (i + 3));
      // The loop has just set this one too, so the crossover of the road has to come after it.
      plugin.parameters.SetParameter(
          plugin.parameters.FindParameterIndexByID("Globals - Crossover"), crossover);
      for (YShared<double>& gain : effect.bandGains) gain = -10 / 3.0;
      // Limits are kept as logarithms to base ten. This one is about 3.0915, again a number that
      // text rounds.
      effect.limits[1] = std::log10(1234.5);
      effect.mute[3] = true;
      effect.OnMuteChanged();
      plugin.SetUpsamplingFactor(factor);
      plugin.RestartProcessing();
      return PlayTone(plugin, 3000, kLoad + 50, 480, [&](int block) {
        // Saves and loads between two blocks, so what is loaded differs from what is playing by no
        // more than the rounding.
        if (loads && block == kLoad) LoadHostState(plugin, StoreHostState(plugin, {}));
      });
    };
    // Pointwise compares lengths as well as samples. The limit is a tenth of that for settings
    // above.
    EXPECT_THAT(play(true), testing::Pointwise(testing::FloatNear(1e-6f), play(false)))
        << crossover << ' ' << factor;
  }
}

TEST_F(CorvanePlugin, OneSampleThatIsNoNumberSilencesNothing) {
  for (const auto& [crossover, factor, highQuality] : kRoads) {
    SCOPED_TRACE(testing::Message() << crossover << ' ' << factor);
    Plugin plugin;
    plugin.loudnessMatching = true;
    plugin.highQualityUpsampling = highQuality;
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Crossover"),
                                   crossover);
    plugin.SetUpsamplingFactor(factor);
    plugin.RestartProcessing();
    // The width before anything is broken, after eight blocks of the tone. Each broken value below
    // has to lead back to it.
    const double width = MeasureWidth(plugin);
    // Not a number, infinity, and a finite value close to the largest float (about 3.4e38), which
    // overflows as soon as it is doubled or squared as a float.
    for (const float broken : {std::nanf(""), HUGE_VALF, 3e38f}) {
      float left[] = {broken}, right[] = {0};
      const float* in[] = {left, right};
      float* out[] = {left, right};
      plugin.ProcessBlock(in, out, 1, true);
      // Only the last of eight blocks counts, so the effect has 3584 frames to recover. The
      // plug-in is kept for the next value, and a width that is not a number fails, since it
      // compares as near to nothing.
      EXPECT_NEAR(MeasureWidth(plugin), width, 0.1 * width);
    }
  }
}

// What a hand turns while the music plays. Each of these jumps would be as high as the tone itself.
TEST_F(CorvanePlugin, SwitchesWithoutAClick) {
  Plugin plugin;
  auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
  const std::vector<float> heard = PlayTone(plugin, 100, 80, 256, [&](int block) {
    if (block == 20) effect.mute[0] = true;
    if (block == 30) effect.mute[0] = false;
    if (block == 40) effect.bandGains[0] = -20;
    if (block == 50) plugin.bypass = true;
    if (block == 60) plugin.bypass = false;
  });
  float highest = 0;
  // Leaves out the first ten blocks, in which the sound starts. The first switch comes at block
  // 20.
  for (size_t i = 10 * 256; i < heard.size(); ++i) {
    highest = std::max(highest, std::abs(heard[i] - heard[i - 1]));
  }
  // The steepest step of the tone is 0.25 * 2 * pi * 100 / 44100, about 0.0036. The limit leaves
  // room for a fade, while cutting the tone off at its peak would step by 0.25.
  EXPECT_LT(highest, 0.01f) << "the tone itself has steps of 0.0036";
}

/// The highest peak above 4 kHz.
double MeasureClick(std::span<const float> heard) {
  // An odd number of taps has a middle one, number 127, and the filter is symmetric about it. That
  // is why it can be applied below without being reversed.
  constexpr int kTaps = 255, kMiddle = kTaps / 2;
  constexpr double kCutoff = 2 * std::numbers::pi * 4000 / 44100;
  double filter[kTaps];
  for (int i = 0; i < kTaps; ++i) {
    // Dividing by kTaps + 1 makes the window exactly 1 at tap 127, as 128 / 256 is a half, and
    // keeps the outermost taps just above zero.
    const double window = std::pow(std::sin(std::numbers::pi * (i + 1) / (kTaps + 1)), 4);
    const int place = i - kMiddle;
    // At the middle this would be 0 / 0, so its limit, the cutoff itself, takes its place.
    const double low = place == 0 ? kCutoff : std::sin(kCutoff * place) / place;
    // A single one minus a low-pass leaves a high-pass. Before the window, the middle tap is 1 -
    // 8000 / 44100, about 0.82.
    filter[i] = window * ((place == 0) - low / std::numbers::pi);
  }
  double highest = 0;
  // With 255 samples or fewer nothing is measured and the result is 0, so callers pass thousands.
  for (size_t i = 0; i + kTaps < heard.size(); ++i) {
    highest =
        std::max(highest, std::abs(std::inner_product(filter, filter + kTaps, &heard[i], 0.0)));
  }
  return highest;
}

// The largest magnitude, whichever its sign, and 0 for an empty span.
float FindPeak(std::span<const float> heard) {
  float highest = 0;
  for (const float sample : heard) highest = std::max(highest, std::abs(sample));
  return highest;
}

/// Part of the sound then comes later than the rest.
void TurnOnDelays(YAudioPlugin& plugin) {
  // The width has the name of the delay with an ending, as in "Low-mid - Delay width". Both go to
  // the top of their range, in two of the four bands.
  for (const char* const name : {"Low-mid - Delay", "High-mid - Delay"}) {
    const YString delay = YString::FromLiteral(name);
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID(delay), 1);
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID(delay + " width"), 1);
  }
}

TEST_F(CorvanePlugin, TurnsEverySwitchWithoutAClick) {
  const struct {
    const char* name;
    // The value of parameter 0, which maps 0 to 1 onto -24 to 24 dB. 0.75 is 12 dB, which gives
    // loudness matching something to take back, and 0.5 is 0 dB.
    double gain;
    // Called with true after one period and with false after two. A plain function pointer will
    // do, since none of the lambdas captures anything.
    void (*turn)(Plugin& plugin, bool on);
  } switches[] = {
      {"AGC", 0.75,
       [](Plugin& plugin, bool on) {
         plugin.loudnessMatching = on;
         plugin.InitProcessing();
       }},
      {"Set", 0.75,
       [](Plugin& plugin, bool on) {
         // Matching stays on both times. The first turn starts it, and the second moves what it
         // has found into the output gain.
         plugin.loudnessMatching = true;
         plugin.InitProcessing();
         if (!on) plugin.ComputeOptimalOutputGain();
       }},
      {"output", 0.5,
       [](Plugin& plugin, bool on) {
         dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect()).outputMode =
             on ? YCorvaneAudioEffectPlugin::kOutputStereoElements
                : YCorvaneAudioEffectPlugin::kOutputStereo;
       }},
      {"cross-over", 0.5,
       [](Plugin& plugin, bool on) {
         plugin.parameters.SetParameter(
             plugin.parameters.FindParameterIndexByID("Globals - Crossover"), on ? 0.5 : 0);
       }},
      {"up-sampling", 0.5, [](Plugin& plugin, bool on) { plugin.SetUpsamplingFactor(on ? 2 : 1); }},
      {"quality", 0.5,
       [](Plugin& plugin, bool on) {
         plugin.highQualityUpsampling = !on;
         // Set on both turns, so the second one changes nothing but the quality.
         plugin.SetUpsamplingFactor(2);
         plugin.InitProcessing();
       }},
      {"channels", 0.5,
       [](Plugin& plugin, bool on) {
         plugin.SetChannelMode(on ? YChannelMode::MonoStereo : YChannelMode::LeftRight);
       }},
  };
  // A multiple of both block lengths, so switches fall on the start of a block: every 256 blocks
  // of 32 frames or every 16 blocks of 512.
  constexpr int kPeriod = 8192;  // between two switches
  for (const int frames : {32, 512}) {
    for (const bool isDelayed : {false, true}) {
      for (const auto& [name, gain, turn] : switches) {
        SCOPED_TRACE(testing::Message()
                     << name << " in blocks of " << frames << (isDelayed ? ", with delays" : ""));
        const auto play = [&, gain = gain, turn = turn](double frequency) {
          Plugin plugin;
          plugin.parameters.SetParameter(0, gain);
          if (isDelayed) TurnOnDelays(plugin);
          plugin.RestartProcessing();
          const int blocks = kPeriod / frames;
          return PlayTone(plugin, frequency, 3 * blocks, frames, [&](int block) {
            // Twice in a run, on at frame 8192 and off at 16384.
            if (block % blocks == 0 && block > 0) turn(plugin, block == blocks);
          });
        };
        std::vector<float> heard = play(220);
        // Starts at frame 4096, past the beginning of the sound but ahead of both switches. The
        // tone of 220 Hz is far below the filter's 4 kHz, so what is left comes from the
        // switching. 0.0025 is a hundredth of 0.25.
        EXPECT_LT(MeasureClick(std::span(heard).subspan(kPeriod / 2)), 0.0025)
            << "less than 40 dB below the tone";

        // The steps of a high tone are as large as the tone itself.
        heard = play(5000);
        float usual = 0;
        // Looks at the last 1024 frames before the first switch, before the second and before the
        // end, where each state has settled. The loudest of them is the measure.
        for (int end = kPeriod; end <= 3 * kPeriod; end += kPeriod) {
          usual = std::max(usual, FindPeak(std::span(heard).subspan(end - 1024, 1024)));
        }
        // 1.41 is about 3 dB, so a cross-fade may swell a little above the louder state but not
        // add up two full sounds.
        EXPECT_LT(FindPeak(heard), 1.41f * usual);
        // What was heard before dies away in a long silence.
        const auto classify = [](float sample) { return std::fpclassify(sample); };
        EXPECT_EQ(std::ranges::count(heard, FP_SUBNORMAL, classify), 0);
      }
    }
  }
}

/// Who listens to one band turns the gain up, and then loads a preset.
TEST_F(CorvanePlugin, LoadsTheWholeSoundBehindASoloNoLouderThanItIs) {
  // Divisible by each block length below, so the load comes exactly at this frame, in blocks of
  // 4096 before the third.
  constexpr int kLoad = 8192;
  for (const int frames : {32, 512, 4096}) {
    for (const auto& [crossover, factor, highQuality] : kRoads) {
      Plugin plugin;
      auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
      plugin.highQualityUpsampling = highQuality;
      plugin.parameters.SetParameter(
          plugin.parameters.FindParameterIndexByID("Globals - Crossover"), crossover);
      plugin.SetUpsamplingFactor(factor);
      YXMLItem whole("preset");
      // Saved before the solo and the gain are turned, so loading it brings back the whole sound
      // at its usual level.
      plugin.StoreSettings(Saving(whole));
      effect.solo[3] = true;
      // The flag is only written above. This call tells the effect which band has changed.
      effect.OnSoloChanged(3);
      plugin.parameters.SetParameter(0, 1);  // 24 dB
      plugin.RestartProcessing();
      const std::vector<float> heard =
          PlayTone(plugin, 1000, 2 * kLoad / frames, frames, [&](int block) {
            if (block == kLoad / frames) plugin.StoreSettings(Loading(whole));
          });
      // If the whole tone got the 24 dB meant for the band, even briefly, it would reach 0.25 *
      // 15.8, almost 4. The limit is 0.275.
      EXPECT_LT(FindPeak(std::span(heard).subspan(kLoad / 2)), 1.1f * 0.25f)
          << crossover << ' ' << factor << ' ' << frames;
    }
  }
}

/// While automation cuts a block into parts, another thread can come in between.
TEST_F(CorvanePlugin, SwitchesWithinABlockWithoutAClick) {
  struct InterruptedPlugin : Plugin {
    // Called once for each part of a block, so it can change a parameter in the middle of a block
    // as another thread would.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override {
      // The count starts at 0 and goes on below it, so nothing happens until a test sets it. Set
      // to 8, it reaches zero just ahead of the eighth part.
      if (--partsUntilSwitch == 0) parameters.SetParameter(crossover, type);
      Plugin::Process(inputs, outputs, frames);
    }
    // The base is constructed before this member, so the parameters can already be searched.
    const int32_t crossover = parameters.FindParameterIndexByID("Globals - Crossover");
    int partsUntilSwitch = 0;
    double type = 0;
  } plugin;
  const std::vector<float> heard = PlayTone(plugin, 220, 12, 4096, [&](int block) {
    // Alternates between two values 0.05 dB apart. That is too little to hear, yet it keeps the
    // gain moving in each block, so blocks are cut into parts.
    plugin.parameters.SetParameter(0, 0.5 + 0.001 * (block % 2));  // the gain
    if (block % 4 != 0 || block == 0) return;
    plugin.partsUntilSwitch = 8;
    // Of the twelve blocks, number 4 turns the crossover to 0.5 and number 8 turns it back.
    plugin.type = block == 4 ? 0.5 : 0;
  });
  // Leaves out the first block, where the sound starts.
  EXPECT_LT(MeasureClick(std::span(heard).subspan(4096)), 0.0025);
}

TEST_F(CorvanePlugin, SwitchesNoLouderThanWhatWasJustHeard) {
  constexpr int kBlock = 4096;
  Plugin plugin;
  float highest = 0;
  for (int block = 0; block < 3; ++block) {
    if (block == 2) plugin.SetUpsamplingFactor(2);
    std::vector<float> sound(kBlock);
    for (int i = 0; i < kBlock; ++i) {
      // The beat is twenty times as loud as the rest and ends 3840 frames before the switch. A
      // fade that took its level from the whole last block would come out too loud.
      const bool isBeat = block == 1 && i < 256;
      sound[i] = (isBeat ? 1.0f : 0.05f) * static_cast<float>(std::sin(0.7 * i));
    }
    const float* in[] = {sound.data(), sound.data()};
    float* out[] = {sound.data(), sound.data()};
    plugin.ProcessBlock(in, out, kBlock, true);
    // Overwritten each time, so what remains is the peak of the block with the switch.
    highest = FindPeak(sound);
  }
  EXPECT_LT(highest, 1.41f * 0.05f);
}

TEST_F(CorvanePlugin, ChangesItsCrossoverBehindTheBypassWithoutAClick) {
  for (const bool isDelayed : {false, true}) {
    Plugin plugin;
    if (isDelayed) TurnOnDelays(plugin);
    plugin.RestartProcessing();
    const int crossover = plugin.parameters.FindParameterIndexByID("Globals - Crossover");
    int latency = 0;
    const std::vector<float> heard = PlayTone(plugin, 220, 128, 512, [&](int block) {
      // One block after the first change, so block 32 has been processed with the new crossover by
      // then.
      if (block == 33) latency = plugin.ComputeLatency();
      if (block % 16 != 0) return;
      // Bypassed in blocks 16 to 47 and 80 to 111. The crossover changes in the middle of each
      // stretch, at 32 and 96, and the sound returns 16 blocks later, at 48 and 112.
      plugin.bypass = block % 64 == 16 || block % 64 == 32;
      if (block % 64 == 32) plugin.parameters.SetParameter(crossover, block == 32 ? 0.5 : 0);
    });
    // The clicks to be found are those on the way into and out of the bypass, around a change of
    // latency.
    EXPECT_LT(MeasureClick(std::span(heard).subspan(4096)), 0.0025);
    EXPECT_EQ(latency, 1536) << "from the next block on";
  }
}

// What "Set" moves into the gain, loudness matching gives back at the same time.
TEST_F(CorvanePlugin, SetsTheGainWithoutADipOrSwell) {
  // A period of 50 frames is 882 Hz, a whole number of samples, so each period has the same energy
  // wherever it starts.
  constexpr int kBlock = 1024, kSet = 40, kPeriod = 50;
  for (const int protection : {256, 2048}) {
    for (const auto& [crossover, factor, highQuality] : kRoads) {
      Plugin plugin;
      plugin.loudnessMatching = true;
      plugin.highQualityUpsampling = highQuality;
      plugin.SetMaximumLFOBlockSize(protection);
      plugin.parameters.SetParameter(0, 0.75);  // 12 dB too loud
      plugin.parameters.SetParameter(
          plugin.parameters.FindParameterIndexByID("Globals - Crossover"), crossover);
      plugin.SetUpsamplingFactor(factor);
      plugin.RestartProcessing();
      const std::vector<float> heard =
          PlayTone(plugin, 44100.0 / kPeriod, kSet + 8, kBlock, [&](int block) {
            if (block == kSet) plugin.ComputeOptimalOutputGain();
          });
      // Matching had taken back 12 dB, so the gain should fall from 12 dB to 0 dB, which is 0.5.
      // The tolerance is about half a decibel.
      EXPECT_NEAR(plugin.parameters.GetParameter(0), 0.5, 0.01);
      // The energy of one period, in decibels. Its offset is the same for each call, so only
      // differences between levels mean anything.
      const auto level = [&](size_t start) {
        const float* const period = &heard[start];
        return 10 * std::log10(std::inner_product(period, period + kPeriod, period, 0.0));
      };
      const double before = level((kSet - 1) * kBlock);
      // Goes through the sound period by period from the very block in which the gain is set, so a
      // dip or swell of a single period is found.
      for (size_t i = kSet * kBlock; i + kPeriod < heard.size(); i += kPeriod) {
        ASSERT_NEAR(level(i), before, 1) << crossover << ' ' << factor << ' ' << protection;
      }
    }
  }
}

/// Plays a song with little above 10 kHz, where left and right differ. Hands out how loud each
/// hundredth of a second is, in decibels. Every other block is short, as in hosts that cut blocks.
template <class Turn>
std::vector<double> PlaySong(YAudioPlugin& plugin, double seconds, int longest, Turn&& turn) {
  // One hundredth of a second at 44100 Hz. The song repeats after as many frames, so steady
  // playing gives the same level each time.
  constexpr int kHundredth = 441;
  std::vector<double> levels;
  std::vector<float> left(longest), right(longest);
  float* const channels[] = {left.data(), right.data()};
  double power = 0;
  int frames = 0;
  for (int start = 0; start < seconds * 44100; start += frames) {
    // Begins with a long block, then alternates with blocks of 8 frames. The loop adds this same
    // number afterwards, so no frame is left out.
    frames = frames == longest ? 8 : longest;
    for (int i = 0; i < frames; ++i) {
      // The partials are at 100 Hz, 1 kHz and 13 kHz. The last has opposite signs left and right,
      // so it is the only difference between the sides.
      const double phase = 2 * std::numbers::pi * (start + i) / kHundredth;
      const double both = 0.1 * std::sin(phase) + 0.1 * std::sin(10 * phase);
      const double air = 0.004 * std::sin(130 * phase);
      left[i] = static_cast<float>(both + air);
      right[i] = static_cast<float>(both - air);
    }
    // Gets the time at which the block starts, in seconds. An event can thus come up to one block
    // later than its nominal time.
    turn(start / 44100.0);
    EXPECT_TRUE(plugin.ProcessBlock(channels, channels, frames, true));
    for (int i = 0; i < frames; ++i) {
      power += left[i] * left[i] + right[i] * right[i];
      // A hundredth can span several blocks, so the power is carried over and closed with its
      // 441st frame. levels[250] is the sound from 2.50 to 2.51 seconds.
      if ((start + i + 1) % kHundredth > 0) continue;
      // Adds up both sides. The song itself has a power of about 0.01 on each, which makes about
      // -17 dB.
      levels.push_back(10 * std::log10(std::exchange(power, 0) / kHundredth));
    }
  }
  return levels;
}

// Loudness matching raises what is heard alone, and the whole song mustn't get that gain.
TEST_F(CorvanePlugin, EndsASoloWithoutABlastOrHole) {
  using Effect = YCorvaneAudioEffectPlugin;
  const auto solo = [](Effect& effect, bool on) {
    effect.solo[3] = on;
    effect.OnSoloChanged(3);
  };
  const auto elements = [](Effect& effect, bool on) {
    effect.outputMode = on ? Effect::kOutputStereoElements : Effect::kOutputStereo;
  };
  const struct {
    const char* name;
    void (*turn)(Effect& effect, bool on);
    // Whether "Set" is pressed while the solo lasts, so that the gain found for one band is
    // already in the output gain when the song returns.
    bool sets;  // the output gain meanwhile
  } switches[] = {{"solo", solo, false}, {"output", elements, false}, {"Set", solo, true}};
  // Seconds. The solo lasts a second, long enough for matching to raise the band, and its end is
  // what the test is about.
  constexpr double kOn = 2.6, kSet = 3.3, kOff = 3.6;
  constexpr std::pair<int, int> kRates[] = {{32, 1}, {512, 2}, {4096, 1}};
  for (const auto& [name, turn, sets] : switches) {
    for (const auto& [frames, factor] : kRates) {
      for (const double gain : {-8, 12}) {
        Plugin plugin;
        auto& effect = dynamic_cast<Effect&>(*plugin.GetEffect());
        plugin.loudnessMatching = true;
        // Turns decibels into the place of the parameter: -8 dB is 1/3 and 12 dB is 0.75.
        plugin.parameters.SetParameter(0, (gain + 24) / 48);
        plugin.SetUpsamplingFactor(factor);
        plugin.RestartProcessing();
        double last = 0, off = 0;
        // True for just one block, the first that starts at or after the event. It needs the start
        // of the block before, so `last` may only move on after all events are checked.
        const auto isDue = [&](double event, double now) { return last < event && now >= event; };
        const std::vector<double> levels = PlaySong(plugin, 4.2, frames, [&](double now) {
          if (isDue(kOn, now)) turn(effect, true);
          if (sets && isDue(kSet, now)) plugin.ComputeOptimalOutputGain();
          if (isDue(kOff, now)) turn(effect, false);
          // In blocks of 4096 frames this can be some hundredths after 3.6, and the levels have to
          // be judged from the real switch on.
          if (isDue(kOff, now)) off = now;
          last = now;
        });
        // From 2.5 seconds, just before the solo, when the whole song was playing at its matched
        // level.
        const double before = levels[250];
        const auto end = static_cast<size_t>(off * 100);
        for (size_t i = end; i < levels.size(); ++i) {
          SCOPED_TRACE(testing::Message()
                       << name << ' ' << frames << ' ' << gain << ' ' << i - end);
          // Holds from the first hundredth on, as a blast has no excuse, while a hole is forgiven
          // for three.
          ASSERT_LT(levels[i], before + 3);
          // By then the new sound has come through.
          if (i > end + 2) {
            ASSERT_GT(levels[i], before - 3);
          }
        }
      }
    }
  }
}

// What loudness matching has measured says nothing about other settings.
TEST_F(CorvanePlugin, LoadsLouderAndQuieterSettingsAsLoudWithAGC) {
  const auto check = [](int frames, const YString& crossover, const std::vector<YString>& gains,
                        int32_t loud, int32_t quiet) {
    Plugin plugin;
    plugin.loudnessMatching = true;
    plugin.RestartProcessing();
    double last = 0;
    const std::vector<double> levels = PlaySong(plugin, 5, frames, [&](double now) {
      // Lets one block through in each new second. Loads come at 1, 2, 3 and 4 seconds, the quiet
      // settings at odd ones and the loud at even ones.
      if (std::floor(now) == std::floor(last)) return;
      last = now;
      const bool isLoud = static_cast<int>(now) % 2 == 0;
      YXMLItem settings("preset");
      for (const YString& gain : gains) {
        settings.SetAttribute(gain, YString::FromInteger(isLoud ? loud : quiet));
      }
      settings.SetAttribute("parameterCrossoverEnum", crossover);
      plugin.StoreSettings(Loading(settings));
    });
    // levels[290] is late in the loud second, when matching has settled. What follows covers one
    // change to quiet settings and one back to loud.
    for (size_t i = 290; i < levels.size(); ++i) {
      SCOPED_TRACE(testing::Message() << gains[0] << ' ' << crossover << ' ' << frames << ' ' << i);
      ASSERT_LT(levels[i], levels[290] + 3);
      // What is much quieter takes a moment.
      if (i % 100 > 30 || loud - quiet < 3) {
        ASSERT_GT(levels[i], levels[290] - 3);
      }
    }
  };
  const std::vector<YString> bands{"Gain0", "Gain1", "Gain2", "Gain3"};
  for (const int frames : {32, 512, 4096}) {
    for (const char* const crossover : {"Analog", "Linear-phase"}) {
      const YString name = YString::FromLiteral(crossover);
      check(frames, name, {"parametergain"}, 12, -8);
      check(frames, name, bands, 0, -12);
      check(frames, name, bands, -11, -12);
    }
  }
}

// As in steps through the presets, or where another set-up follows at once.
TEST_F(CorvanePlugin, LoadsLouderSettingsThatOthersFollowBeforeTheNextBlockWithAGC) {
  for (const int frames : {64, 4096}) {
    for (const bool changesSetUp : {false, true}) {
      Plugin plugin;
      plugin.loudnessMatching = true;
      const auto load = [&](int gain, const YString& delay) {
        YXMLItem settings("preset");
        for (int i = 0; i < 4; ++i) {
          settings.SetAttribute("Gain" + YString::FromInteger(i), YString::FromInteger(gain));
        }
        settings.SetAttribute("parameterdelay1", delay);
        plugin.StoreSettings(Loading(settings));
      };
      load(-12, "0.004");
      plugin.RestartProcessing();
      bool isLoaded = false;
      const std::vector<double> levels = PlaySong(plugin, 4.5, frames, [&](double now) {
        // The order matters: before 4 seconds the flag isn't touched, and the first block after
        // that sets it and goes on, once.
        if (now < 4 || std::exchange(isLoaded, true)) return;
        load(0, "0.004");
        // Either way the louder settings are never heard on their own, as the second change
        // arrives before any block is processed.
        if (changesSetUp) {
          plugin.loudnessWindow = 3;
          plugin.InitProcessing();
        } else {
          load(0, "0.005");
        }
      });
      for (size_t i = 400; i < levels.size(); ++i) {
        // Compares with 3.9 seconds, when the quiet settings had been matched. The bands have
        // since become 12 dB louder.
        ASSERT_LT(levels[i], levels[390] + 3) << frames << ' ' << changesSetUp << ' ' << i;
      }
    }
  }
}

TEST_F(CorvanePlugin, StepsToLouderSettingsAndBackBeforeTheNextBlockWithoutAHoleWithAGC) {
  Plugin plugin;
  plugin.loudnessMatching = true;
  const auto load = [&](int gain) {
    YXMLItem settings("preset");
    for (int i = 0; i < 4; ++i) {
      settings.SetAttribute("Gain" + YString::FromInteger(i), YString::FromInteger(gain));
    }
    plugin.StoreSettings(Loading(settings));
  };
  load(-12);
  plugin.RestartProcessing();
  bool isLoaded = false;
  const std::vector<double> levels = PlaySong(plugin, 4.5, 512, [&](double now) {
    if (now < 4 || std::exchange(isLoaded, true)) return;
    load(0);
    // Leaves the settings as they were before the first load, so matching has to end up where it
    // had been.
    load(-12);
  });
  // The sound fades in anew at first.
  for (size_t i = 405; i < levels.size(); ++i) ASSERT_NEAR(levels[i], levels[390], 2) << i;
}

// While it rests, nobody measures what it is turned to.
TEST_F(CorvanePlugin, EndsASoloBehindABypassWithoutABlastWithAGC) {
  constexpr std::pair<int, bool> kWays[] = {{64, false}, {4096, false}, {64, true}, {4096, true}};
  for (const auto& [frames, turnsOff] : kWays) {
    SCOPED_TRACE(testing::Message() << frames << ' ' << turnsOff);
    Plugin plugin;
    auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
    plugin.loudnessMatching = true;
    plugin.RestartProcessing();
    YXMLItem settings("preset");
    settings.SetAttribute("parameterwidening", "0.2");
    int step = 0;
    const std::vector<double> levels = PlaySong(plugin, 7, frames, [&](double now) {
      // Step n comes at 2 + n / 2 seconds: the solo at 2.5, the bypass at 4.5, the end of the solo
      // at 5, a load or the end of matching at 5.5, and the way back at 6.
      if (now < 2.5 + 0.5 * step) return;
      ++step;
      if (step == 1) effect.solo[3] = true;
      if (step == 6) effect.solo[3] = false;
      if (step == 1 || step == 6) effect.OnSoloChanged(3);
      if (step == 5) plugin.bypass = true;
      if (step == 7 && !turnsOff) plugin.StoreSettings(Loading(settings));
      if (step == 7 && turnsOff) {
        plugin.loudnessMatching = false;
        plugin.InitProcessing();
      }
      if (step == 8) plugin.bypass = false;
    });
    // From the start of the bypass to the end, compared with 2.4 seconds, before the solo.
    for (size_t i = 450; i < levels.size(); ++i) ASSERT_LT(levels[i], levels[240] + 3) << i;
  }
}

// What the band needed alone would make the song a blast once AGC is off.
TEST_F(CorvanePlugin, SetsNoGainForASoloThatHasJustEnded) {
  Plugin plugin;
  auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
  const auto solo = [&](bool on) {
    effect.solo[3] = on;
    effect.OnSoloChanged(3);
  };
  plugin.loudnessMatching = true;
  plugin.RestartProcessing();
  PlaySong(plugin, 2.5, 512, [](double) {});
  solo(true);
  PlaySong(plugin, 1, 512, [](double) {});
  solo(false);
  // A single block, since 512 frames are already more than a hundredth of a second. What has been
  // measured is still the band alone.
  PlaySong(plugin, 0.01, 512, [](double) {});
  // The refusal is expected to be an exception and to leave the gain alone, as the last check
  // finds it near 0.5.
  EXPECT_THROW(plugin.ComputeOptimalOutputGain(), YException);
  PlaySong(plugin, 0.2, 512, [](double) {});
  plugin.ComputeOptimalOutputGain();
  // 0.5 is 0 dB, what the whole song needs. The tolerance is about one decibel.
  EXPECT_NEAR(plugin.parameters.GetParameter(0), 0.5, 0.02);
}

// What loudness matching does against a gain that is still gliding ends with it.
TEST_F(CorvanePlugin, TurnsAGCOffWhileTheGainGlidesWithoutABlast) {
  for (const int frames : {64, 4096}) {
    Plugin plugin;
    plugin.loudnessMatching = true;
    plugin.parameters.SetParameter(0, 0.75);
    plugin.RestartProcessing();
    int step = 0;
    const std::vector<double> levels = PlaySong(plugin, 3.5, frames, [&](double now) {
      if (now < 3) return;
      // Counts the blocks from 3 seconds on. The gain drops from 12 to -12 dB in the first, and
      // matching ends in the third, while the gain may still be on its way.
      ++step;
      if (step == 1) plugin.parameters.SetParameter(0, 0.25);
      if (step != 3) return;
      plugin.loudnessMatching = false;
      plugin.InitProcessing();
    });
    for (size_t i = 300; i < levels.size(); ++i) ASSERT_LT(levels[i], levels[290] + 3) << i;
  }
}

// The right one doesn't get the gain, so nothing has to be taken back there.
TEST_F(CorvanePlugin, TurnsTheGainOfOneChannelWithoutRaisingTheOtherWithAGC) {
  Plugin plugin;
  plugin.loudnessMatching = true;
  plugin.SetChannelMode(YChannelMode::Left);
  plugin.RestartProcessing();
  const std::vector<double> levels = PlaySong(plugin, 4, 512, [&](double now) {
    // -12 dB from the start of the fourth second on. Levels add up both sides, so raising the
    // right one to make up for the left would show.
    if (now > 3) plugin.parameters.SetParameter(0, 0.25);
  });
  for (size_t i = 300; i < levels.size(); ++i) ASSERT_LT(levels[i], levels[290] + 1) << i;
}

// As when a step through the presets is automated.
TEST_F(CorvanePlugin, StaysAsLoudWhileEachBlockHasOtherSettingsWithAGC) {
  for (const int frames : {32, 512}) {
    Plugin plugin;
    plugin.loudnessMatching = true;
    plugin.RestartProcessing();
    bool isLoud = false;
    const std::vector<double> levels = PlaySong(plugin, 8, frames, [&](double now) {
      if (now < 2.5) return;
      // Flips in each block after 2.5 seconds, so the gain jumps between 6 and 0 dB and is never
      // left alone for longer than one block.
      isLoud = !isLoud;
      YXMLItem settings("preset");
      settings.SetAttribute("parametergain", YString::FromInteger(isLoud ? 6 : 0));
      plugin.StoreSettings(Loading(settings));
    });
    for (size_t i = 250; i < levels.size(); ++i) ASSERT_NEAR(levels[i], levels[240], 3) << i;
  }
}

// Nothing was heard just before, so nothing has to glide or to fade out.
TEST_F(CorvanePlugin, StartsAsLoudAsItGoesOnWithAGC) {
  YXMLItem louder("preset");
  louder.SetAttribute("parametergain", "12");
  for (const bool hasPlayed : {false, true}) {
    for (const bool loads : {false, true}) {
      SCOPED_TRACE(testing::Message() << hasPlayed << ' ' << loads);
      Plugin plugin;
      auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
      plugin.loudnessMatching = true;
      plugin.RestartProcessing();
      // The rounds without a load end a solo instead. Either way something changes between the
      // pause and the next sound.
      effect.solo[3] = !loads;
      effect.OnSoloChanged(3);
      if (hasPlayed) {
        PlaySong(plugin, 3, 512, [](double) {});
        // Comes before processing ends, so the next sound counts as a new start and not as the
        // continuation of this one.
        plugin.NoteInterruption();
        plugin.EndProcessing();  // as if time had passed
      }
      effect.solo[3] = false;
      effect.OnSoloChanged(3);
      if (loads) plugin.StoreSettings(Loading(louder));
      const std::vector<double> levels = PlaySong(plugin, 1, 512, [](double) {});
      for (size_t i = 0; i < levels.size(); ++i) {
        // Judged by the level it settles to. It may not be too loud even in the first hundredth,
        // and may be too quiet in the first two only.
        ASSERT_LT(levels[i], levels.back() + 2) << i;
        if (i > 1) {
          ASSERT_GT(levels[i], levels.back() - 2) << i;
        }
      }
    }
  }
}

TEST_F(CorvanePlugin, LoadsWiderSettingsWithoutABlastWhereStereoElementsAreHeardWithAGC) {
  constexpr int kBlock = 441, kLoad = 300;
  Plugin plugin;
  plugin.loudnessMatching = true;
  dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect()).outputMode =
      YCorvaneAudioEffectPlugin::kOutputStereoElements;
  YXMLItem wide("preset");
  // Saved before the widening is turned down, so it still holds the wider default.
  plugin.StoreSettings(Saving(wide));
  plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Widening"),
                                 0.05);
  plugin.RestartProcessing();
  float left[kBlock], right[kBlock];
  float* const channels[] = {left, right};
  float highest = 0;
  for (int block = 0; block < kLoad + 100; ++block) {
    for (int i = 0; i < kBlock; ++i) {
      // Ten whole turns per block, so each block is the same and no frame counter is needed.
      const double phase = 2 * std::numbers::pi * 10 * i / kBlock;
      left[i] = static_cast<float>(0.1 * std::sin(phase));
      right[i] = static_cast<float>(0.1 * std::cos(phase));
    }
    if (block == kLoad) plugin.StoreSettings(Loading(wide));
    plugin.ProcessBlock(channels, channels, kBlock, true);
    if (block >= kLoad) highest = std::max(highest, FindPeak(left));
  }
  // After the loop `left` still holds the last output, a second after the load. That settled peak
  // is the measure for all that came since.
  EXPECT_LT(highest, 1.41f * FindPeak(left));
}

// The last loud moment still waits to be measured when the sound starts anew.
TEST_F(CorvanePlugin, RaisesNoQuietSongForALoudOneBeforeAPauseWithAGC) {
  constexpr int kBlock = 512;
  for (const bool isBypassed : {false, true}) {
    Plugin plugin;
    plugin.loudnessMatching = true;
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Crossover"),
                                   0.5);
    plugin.RestartProcessing();
    const auto play = [&](double seconds, double level) {
      float peak = 0;
      std::vector<float> sound(kBlock);
      float* const channels[] = {sound.data(), sound.data()};
      for (int start = 0; start < seconds * 44100; start += kBlock) {
        for (int i = 0; i < kBlock; ++i) {
          sound[i] = static_cast<float>(level * std::sin(0.07 * (start + i)));
        }
        // Both sides point to the same buffer, so input and output are one mono signal.
        plugin.ProcessBlock(channels, channels, kBlock, true);
        peak = std::max(peak, FindPeak(sound));
      }
      return peak;
    };
    play(3, 0.5);
    if (isBypassed) {
      plugin.bypass = true;
      play(1, 0.01);
      plugin.bypass = false;
    } else {
      plugin.NoteInterruption();
      plugin.EndProcessing();  // as if time had passed
    }
    // At most a fifth above its own 0.01, from the first block on. A gain still meant for the song
    // at 0.5 would show at once.
    EXPECT_LT(play(1, 0.01), 0.012f) << (isBypassed ? "behind a bypass" : "behind a pause");
  }
}

TEST_F(CorvanePlugin, RaisesAQuietBandAsFarAsUsersCould) {
  const auto play = [](bool matches, double gain) {
    Plugin plugin;
    auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
    // Leaves band 3 alone, of which the song has little, so matching would like to raise it
    // further than it may.
    for (const int band : {0, 1, 2}) effect.mute[band] = true;
    plugin.loudnessMatching = matches;
    plugin.parameters.SetParameter(0, (gain + 24) / 48);
    plugin.RestartProcessing();
    return PlaySong(plugin, 3, 512, [](double) {}).back();
  };
  const double level = play(false, 0);
  // "Set" may have turned the gain up for the same band.
  for (const double gain : {0, 20}) EXPECT_NEAR(play(true, gain) - level, 24, 0.1);
}

TEST_F(CorvanePlugin, LeavesNothingOldBehindAnInterruption) {
  for (const auto& [crossover, factor, highQuality] : kRoads) {
    SCOPED_TRACE(testing::Message() << crossover << ' ' << factor);
    Plugin plugin;
    plugin.highQualityUpsampling = highQuality;
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Crossover"),
                                   crossover);
    plugin.SetUpsamplingFactor(factor);
    plugin.RestartProcessing();
    const auto peak = [&](double frequency, bool silent) {
      double highest = 0;
      for (int block = 0; block < 8; ++block) {
        std::vector<float> left(512), right(512);
        // When silent, the buffers keep the zeros they were made with.
        for (int i = 0; i < 512 && !silent; ++i) {
          left[i] = right[i] = static_cast<float>(std::sin(frequency * i));
        }
        const float* in[] = {left.data(), right.data()};
        float* out[] = {left.data(), right.data()};
        plugin.ProcessBlock(in, out, 512, true);
        for (const float sample : left) highest = std::max<double>(highest, std::abs(sample));
      }
      return highest;
    };
    // Makes sure that sound gets through at all, or the checks for silence would prove nothing.
    EXPECT_GT(peak(0.1, false), 0.5);
    plugin.RestartProcessing();
    EXPECT_LT(peak(0, true), 1e-6);
    // Fills delays and filters again, so there is something old that the bypass could keep and
    // give back later.
    peak(0.1, false);
    plugin.bypass = true;
    peak(0, true);
    plugin.bypass = false;
    EXPECT_LT(peak(0, true), 1e-6);

    // In the middle of a sound, the way back from bypass has no step.
    const std::vector<float> heard =
        PlayTone(plugin, 100, 60, 512, [&](int block) { plugin.bypass = block < 30; });
    // Block 30, the first without bypass, starts at frame 15360. The tone moves by up to 0.0143 of
    // its height per frame, and a fifth more is allowed.
    for (size_t i = 15361; i < heard.size(); ++i) {
      ASSERT_LT(std::abs(heard[i] - heard[i - 1]), 0.25 * 0.0143 * 1.2) << i;
    }
  }
}

TEST_F(CorvanePlugin, AutomationMakesNoZipperNoise) {
  for (const int frames : {32, 64, 512, 2048}) {
    Plugin plugin;
    // About a second in each case, with 1378 blocks of 32 frames or 21 of 2048. The longer the
    // block, the larger the step of the gain.
    const int blocks = 44100 / frames;
    const std::vector<float> heard = PlayTone(plugin, 100, blocks, frames, [&](int block) {
      plugin.parameters.SetParameter(0, 0.5 + 0.25 * block / blocks);  // gain
    });
    // Four differences in a row leave next to nothing of the tone, and weigh steps threefold.
    double noise = 0;
    // The tone shrinks by its angle per frame to the fourth power, about 4e-8. A step of height 1
    // gives 1, -3, 3, -1, so the limit of 0.004 stands for a step of about 0.0013.
    for (size_t i = 4096; i + 4 < heard.size(); ++i) {
      noise = std::max(noise, std::abs(heard[i] - 4.0 * heard[i + 1] + 6.0 * heard[i + 2] -
                                       4.0 * heard[i + 3] + heard[i + 4]));
    }
    EXPECT_LT(noise, 0.004) << frames;
  }
}

/// How loud everything but a tone is, beside the tone, in decibels.
double MeasureBeside(std::span<const float> heard, double frequency) {
  const int length = static_cast<int>(heard.size());
  std::vector<double> windowed(length);
  double all = 0;
  for (int i = 0; i < length; ++i) {
    // The window falls to zero at both ends, so a tone that doesn't fit the length a whole number
    // of times stays within a few bins.
    windowed[i] = heard[i] * std::pow(std::sin(std::numbers::pi * i / length), 4);
    // Parseval's sum for positive frequencies, half the length times the energy. The bins below
    // are positive ones too, so the two can be subtracted.
    all += windowed[i] * windowed[i] * length / 2;
  }
  double tone = 0;
  // For 1000 Hz and 8192 samples this is bin 185 with 37 on either side, or about 200 Hz. Whatever
  // a jump spreads further than that counts as noise.
  const int middle = static_cast<int>(frequency * length / 44100), reach = 200 * length / 44100;
  for (int bin = middle - reach; bin <= middle + reach; ++bin) {
    std::complex<double> sum = 0;
    for (int i = 0; i < length; ++i) {
      sum += std::polar(windowed[i], -2 * std::numbers::pi * bin * i / length);
    }
    tone += std::norm(sum);
  }
  return 10 * std::log10((all - tone) / tone);
}

// A preset, a slot or a click on a slider.
TEST_F(CorvanePlugin, JumpsWithoutAClickInBlocksOfAnyLength) {
  const std::pair<const char*, void (*)(Plugin&)> jumps[] = {
      {"gain", [](Plugin& plugin) { plugin.parameters.SetParameter(0, 0); }},
      {"panorama", [](Plugin& plugin) { plugin.parameters.SetParameter(1, 1); }},
      {"cross-over", [](Plugin& plugin) {
         auto& effect = dynamic_cast<YCorvaneAudioEffectPlugin&>(*plugin.GetEffect());
         // Written straight into the effect, so OnLimitsChanged has to follow.
         effect.limits[1] = std::log10(400);
         effect.OnLimitsChanged();
       }}};
  for (int frames = 16; frames <= 1024; frames *= 2) {
    for (const auto& [name, jump] : jumps) {
      Plugin plugin;
      const int before = 8192 / frames;
      const std::vector<float> heard = PlayTone(plugin, 1000, 2 * before, frames, [&](int block) {
        if (block == before) jump(plugin);
      });
      // The jump at frame 8192 lies 3584 frames into this part, near its middle. There the window
      // is at about 0.93, so a click is hardly weakened.
      EXPECT_LT(MeasureBeside(std::span(heard).subspan(4096 + 512, 8192), 1000), -39)
          << name << " in blocks of " << frames;
    }
  }
}

TEST_F(CorvanePlugin, ReportsTheLatencyOfItsCrossover) {
  Plugin plugin;
  TestEditor::Open(plugin);
  const TestHost host(plugin);
  plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Crossover"),
                                 0.5);
  // Playing lets the new crossover take effect on the processing side, while the host has to hear
  // of it later.
  MeasureWidth(plugin);
  EXPECT_EQ(host.reports, 0) << "it is told on the editor's thread";
  // Passes on the change that was noted during playing, and does so once.
  plugin.ProcessUpdate();
  EXPECT_EQ(host.reports, 1);
  EXPECT_EQ(plugin.ComputeLatency(), 1536);
  plugin.SetUpsamplingFactor(2);
  // Factor 2 leaves the sum at 1536, although it is made up differently.
  EXPECT_EQ(plugin.ComputeLatency(), 768 + 768);
  EXPECT_EQ(plugin.GetTailSamples(), 8192 / 2 + 16384);
}

/// It changes by automation, too, with a closed editor.
TEST_F(CorvanePlugin, BypassFollowsTheLatencyOfTheCrossover) {
  Plugin plugin;
  // The height of a sample tells when it went in.
  int played = 0;
  const auto play = [&](int blocks) {
    std::vector<float> sound(kFrames);
    const float* in[] = {sound.data(), sound.data()};
    std::vector<float> left(kFrames), right(kFrames);
    float* out[] = {left.data(), right.data()};
    while (blocks-- > 0) {
      // Each sample is its own number. These stay far below 2^24, up to which a float holds
      // integers exactly, so the checks can ask for equality.
      for (float& sample : sound) sample = static_cast<float>(played++);
      EXPECT_TRUE(plugin.ProcessBlock(in, out, kFrames, true));
    }
    return left.back();
  };
  for (const auto& [crossover, latency] : {std::pair(0.5, 1536), {0.0, 0}}) {
    plugin.parameters.SetParameter(plugin.parameters.FindParameterIndexByID("Globals - Crossover"),
                                   crossover);
    // One block is enough for the new crossover to count, and the latency is read only after it.
    play(1);
    EXPECT_EQ(plugin.ComputeLatency(), latency);
    plugin.bypass = true;
    const float heard = play(8);
    // The last sample that went in was played - 1. In the first round this is 4607, and with a
    // latency of 1536 the output must be 3071. Eight blocks are 4096 frames, more than the delay
    // needs to fill.
    EXPECT_EQ(heard, played - 1 - latency);
    // What starts anew in the resting effect doesn't interrupt it.
    plugin.SetChannelMode(latency > 0 ? YChannelMode::Mono : YChannelMode::LeftRight);
    const float heardAfterwards = play(1);
    EXPECT_EQ(heardAfterwards, played - 1 - latency);
    plugin.bypass = false;
    // Lets the effect sound again for a while, so the next crossover is turned during normal
    // playing.
    play(8);
  }
}

}  // namespace
