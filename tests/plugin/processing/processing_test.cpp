/*
 * Plays noise, impulses and silence through a TestPlugin and compares what comes out with what the
 * settings should give. Tests usually set the fields of the plug-in and its effect, call
 * RestartProcessing and then play, either through Render, which cuts a recording into blocks, or
 * through ProcessBlock with pointers of their own. The effect's onBlock callback shows what
 * reaches the effect between the plug-in's input and output stages. Since the noise depends on
 * length and seed alone, an expected signal can be made again at any time.
 */
#include <gmock/gmock.h>

#include <random>
#include <thread>

#include "core/thread.h"
#include "plugin/plugin_fixture.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;
using testing::Pointwise;

using Processing = PluginTest;
using Samples = std::vector<float>;

// The same length and seed give the same samples, so a test can check that its input was left
// alone. Left and right get different seeds, which makes exchanged channels show.
Samples MakeNoise(int length, unsigned seed = 1) {
  std::mt19937 random(seed);
  std::uniform_real_distribution<float> value(-0.5f, 0.5f);
  Samples noise(length);
  for (float& sample : noise) sample = value(random);
  return noise;
}

// Both sides have to be equally long: Render takes the length from the left one and reads the
// right one just as far.
struct Stereo {
  Samples left, right;
};

/// Runs a whole recording through a plug-in, in blocks of the lengths that `next` gives.
template <class Next>
Stereo Render(YAudioPlugin& plugin, const Stereo& input, Next&& next, bool replacing = true) {
  Stereo output{Samples(input.left.size()), Samples(input.left.size())};
  const int length = static_cast<int>(input.left.size());
  for (int done = 0; done < length;) {
    // The last block is cut to what is left: 20000 samples in blocks of 256 end with one of 32.
    // The callback has to give at least 1, or the loop gets no further.
    const int frames = std::min<int>(next(), length - done);
    const float* in[] = {input.left.data() + done, input.right.data() + done};
    float* out[] = {output.left.data() + done, output.right.data() + done};
    EXPECT_TRUE(plugin.ProcessBlock(in, out, frames, replacing));
    done += frames;
  }
  return output;
}

Stereo Render(YAudioPlugin& plugin, const Stereo& input) {
  return Render(plugin, input, [] { return 512; });
}

// Compares magnitudes, so a peak below zero counts too. For an impulse at index 0 the result is
// the delay in samples.
int FindPeak(const Samples& samples) {
  const auto peak = std::max_element(samples.begin(), samples.end(),
                                     [](float a, float b) { return std::abs(a) < std::abs(b); });
  return static_cast<int>(peak - samples.begin());
}

Samples MakeImpulse(int length) {
  Samples impulse(length);
  impulse[0] = 1;
  return impulse;
}

TEST_F(Processing, ArrivesWhenTheReportedLatencySays) {
  struct Case {
    int factor;
    bool highQuality;
    double rate;
    int latency;
    int late;  // behind the reported latency
  };
  // The effect's 100 samples pass at the raised rate, so they count as 50 at factor 2 and 25 at
  // factor 4. In high quality the upsampling adds the rest: 818 - 50 = 768, 409 - 25 = 384 and, at
  // 96000, 1561 - 25 = 1536. Without it the report holds the effect's share alone, and the peak
  // comes 8 or 9 samples later.
  for (const Case& c : {Case{1, true, 44100, 100, 0}, Case{2, true, 44100, 818, 0},
                        Case{4, true, 44100, 409, 0}, Case{4, true, 96000, 1561, 0},
                        Case{2, false, 44100, 50, 8}, Case{4, false, 44100, 25, 9}}) {
    SCOPED_TRACE(testing::Message() << c.factor << " at " << c.rate << ", " << c.highQuality);
    TestPlugin plugin;
    plugin.effect.latency = 100;
    plugin.highQualityUpsampling = c.highQuality;
    plugin.SetUpsamplingFactor(c.factor);
    plugin.SetSampleRate(c.rate);
    plugin.RestartProcessing();
    EXPECT_EQ(plugin.ComputeLatency(), c.latency);
    const Samples impulse = MakeImpulse(4096);
    EXPECT_EQ(FindPeak(Render(plugin, {impulse, impulse}).left), c.latency + c.late);
  }
}

TEST_F(Processing, BypassIsTheInputLateByTheReportedLatency) {
  TestPlugin plugin;
  plugin.effect.latency = 300;
  plugin.SetUpsamplingFactor(2);
  plugin.RestartProcessing();
  const int latency = plugin.ComputeLatency();
  // 300 samples at the doubled rate are 150 at the host's, and the upsampling adds 768.
  ASSERT_EQ(latency, 918);
  const Stereo input{MakeNoise(8192, 1), MakeNoise(8192, 2)};
  int block = 0;
  // Render asks for the length right before each block, so this switches the bypass on from the
  // fifth block, at sample 2048.
  const Stereo output = Render(plugin, input, [&] {
    plugin.bypass = block++ >= 4;
    return 512;
  });
  // It fades in over the first two blocks.
  EXPECT_TRUE(std::equal(output.left.begin() + 6 * 512, output.left.end(),
                         input.left.begin() + 6 * 512 - latency));
  EXPECT_TRUE(std::equal(output.right.begin() + 6 * 512, output.right.end(),
                         input.right.begin() + 6 * 512 - latency));
}

TEST_F(Processing, TheLengthOfBlocksMakesNoDifference) {
  for (const int factor : {1, 2}) {
    for (const bool highQuality : {false, true}) {
      const Stereo input{MakeNoise(20000, 1), MakeNoise(20000, 2)};
      // Each call makes a plug-in of its own, so that no delay line or gain of one rendering
      // reaches the other.
      const auto render = [&](auto next) {
        TestPlugin plugin;
        plugin.highQualityUpsampling = highQuality;
        plugin.SetUpsamplingFactor(factor);
        // The gain is record 1 but parameter 0, since the heading before it is no parameter. 0.6
        // of the range from -24 to 24 is 4.8 dB.
        plugin.parameters.SetParameter(TestEffect::kGain - 1, 0.6);
        plugin.RestartProcessing();
        return Render(plugin, input, next);
      };
      std::mt19937 random(5);
      const Stereo fixed = render([] { return 256; });
      const Stereo varying = render([&] { return 1 + static_cast<int>(random() % 1500); });
      EXPECT_THAT(varying.left, Pointwise(FloatNear(1e-5f), fixed.left));
      EXPECT_THAT(varying.right, Pointwise(FloatNear(1e-5f), fixed.right));
    }
  }
}

/// What a host may pass besides two inputs and two other outputs.
TEST_F(Processing, TakesBlocksAsHostsPassThem) {
  constexpr int kFrames = 64;
  const Samples left = MakeNoise(kFrames, 1), right = MakeNoise(kFrames, 2);
  TestPlugin plugin;
  plugin.parameters.SetParameter(0, 1);  // +24 dB
  plugin.RestartProcessing();
  // Read after the restart, when the gain has reached the effect: 10^(24/20) is about 15.85.
  const auto factor = static_cast<float>(plugin.effect.factor);
  const auto gained = [&](const Samples& input, float before = 0) {
    Samples output = input;
    for (float& sample : output) sample = sample * factor + before;
    return Pointwise(FloatNear(1e-4f), output);
  };

  {
    SCOPED_TRACE("in place, in exchanged arrays");
    Samples a = left, b = right;
    // Each output is the other side's input, so a plug-in that wrote one side before it had read
    // both would lose a channel.
    const float* in[] = {a.data(), b.data()};
    float* out[] = {b.data(), a.data()};
    plugin.ProcessBlock(in, out, kFrames, true);
    EXPECT_THAT(b, gained(left));
    EXPECT_THAT(a, gained(right));
  }
  {
    SCOPED_TRACE("adding");
    Samples a(kFrames, 0.25f), b(kFrames, 0.5f);
    const float* in[] = {left.data(), right.data()};
    float* out[] = {a.data(), b.data()};
    plugin.ProcessBlock(in, out, kFrames, false);
    EXPECT_THAT(a, gained(left, 0.25f));
    EXPECT_THAT(b, gained(right, 0.5f));
    // The second call adds the plain input to what the first one left, hence right * factor + 0.5
    // + right. The restart lets the bypass take hold at once instead of fading in.
    plugin.bypass = true;
    plugin.RestartProcessing();
    plugin.ProcessBlock(in, out, kFrames, false);
    EXPECT_NEAR(b[7], right[7] * factor + 0.5f + right[7], 1e-4f);
    plugin.bypass = false;
    plugin.RestartProcessing();
  }
  {
    SCOPED_TRACE("a missing right channel");
    Samples a(kFrames);
    const float* in[] = {left.data(), nullptr};
    float* out[] = {a.data(), nullptr};
    Samples seenRight;
    // The effect has to get the left input in place of the missing right one, while the host's own
    // arrays keep their null pointers.
    plugin.effect.onBlock = [&](auto&, const float* const* inputs, int frames) {
      seenRight.assign(inputs[1], inputs[1] + frames);
    };
    plugin.ProcessBlock(in, out, kFrames, true);
    EXPECT_THAT(a, gained(left));
    EXPECT_THAT(seenRight, Pointwise(FloatNear(1e-6f), left));
    EXPECT_EQ(in[1], nullptr);
    EXPECT_EQ(out[1], nullptr);

    SCOPED_TRACE("no input at all");
    plugin.ProcessBlock(nullptr, out, kFrames, true);
    EXPECT_THAT(a, Each(FloatNear(0, 1e-12f)));
    plugin.effect.onBlock = nullptr;
  }
  {
    SCOPED_TRACE("a mono host, which passes one pointer for each side");
    plugin.SetChannelCounts(1, 1);
    Samples a(kFrames);
    // These arrays have a single entry, so reading a second pointer would go past their end.
    const float* in[] = {left.data()};
    float* out[] = {a.data()};
    plugin.ProcessBlock(in, out, kFrames, true);
    EXPECT_THAT(a, gained(left));
  }
  EXPECT_EQ(left, MakeNoise(kFrames, 1));
  EXPECT_EQ(right, MakeNoise(kFrames, 2));
}

TEST_F(Processing, ChannelModesHandOverTheirShareAndPassTheRestOn) {
  constexpr int kFrames = 64, kLatency = 8;
  const Samples left = MakeNoise(kFrames, 1), right = MakeNoise(kFrames, 2);
  const auto mix = [&](float l, float r) {
    Samples mixed(kFrames);
    for (int i = 0; i < kFrames; ++i) mixed[i] = l * left[i] + r * right[i];
    return mixed;
  };
  // Delays by the latency and fills the start with silence. What passes the effect by has to wait
  // as long as what goes through it, so this applies to the whole mix.
  const auto late = [&](Samples samples) {
    std::rotate(samples.begin(), samples.end() - kLatency, samples.end());
    std::fill_n(samples.begin(), kLatency, 0.0f);
    return samples;
  };
  // The outputs are shares of left and right. In Mono the effect doubles (left + right) / 2; with
  // the untouched (left - right) / 2 the left side becomes 1.5 left + 0.5 right. Stereo doubles
  // the difference instead.
  struct Case {
    YChannelMode mode;
    Samples first;  // what the effect gets
    Samples outLeft, outRight;
  };
  // The effect doubles: whatever it processed stands out from what passed it by.
  const Case cases[] = {
      {YChannelMode::LeftRight, left, mix(2, 0), mix(0, 2)},
      {YChannelMode::Left, left, mix(2, 0), mix(0, 1)},
      {YChannelMode::Right, right, mix(1, 0), mix(0, 2)},
      {YChannelMode::Mono, mix(0.5, 0.5), mix(1.5, 0.5), mix(0.5, 1.5)},
      {YChannelMode::Stereo, mix(0.5, -0.5), mix(1.5, -0.5), mix(-0.5, 1.5)},
      {YChannelMode::MonoStereo, mix(0.5, 0.5), mix(2, 0), mix(0, 2)},
      {YChannelMode::LeftRightNegative, left, mix(2, 0), mix(0, -2)},
  };
  for (const bool delta : {false, true}) {
    for (const Case& c : cases) {
      SCOPED_TRACE(testing::Message() << GetInfo(c.mode).name << (delta ? ", delta" : ""));
      TestPlugin plugin;
      // The delta output takes the input off the result. Without latency the two can be compared
      // sample by sample.
      plugin.effect.latency = delta ? 0 : kLatency;
      plugin.channelMode = c.mode;
      plugin.deltaOutput = delta;
      plugin.parameters.SetParameter(0, plugin.parameters.ParseParameterValueName(0, "6.0206"));
      plugin.RestartProcessing();
      Samples first;
      plugin.effect.onBlock = [&](auto&, const float* const* inputs, int frames) {
        first.assign(inputs[0], inputs[0] + frames);
      };
      const Stereo output = Render(plugin, {left, right});
      EXPECT_THAT(first, Pointwise(FloatNear(1e-6f), c.first));
      if (delta) {
        // With LeftRightNegative the right input is taken off with its sign turned: -2 right minus
        // -right leaves -right.
        const float sign = c.mode == YChannelMode::LeftRightNegative ? -1 : 1;
        for (int i = 0; i < kFrames; ++i) {
          ASSERT_NEAR(output.left[i], c.outLeft[i] - left[i], 1e-5f);
          ASSERT_NEAR(output.right[i], c.outRight[i] - sign * right[i], 1e-5f);
        }
      } else {
        EXPECT_THAT(output.left, Pointwise(FloatNear(1e-5f), late(c.outLeft)));
        EXPECT_THAT(output.right, Pointwise(FloatNear(1e-5f), late(c.outRight)));
      }
    }
  }
}

TEST_F(Processing, SurroundLeadsDisabledChannelsPastTheEffect) {
  constexpr int kChannels = 6, kFrames = 32, kLatency = 4;
  TestPlugin plugin;
  plugin.channelsPerGroup = kChannels;
  plugin.inputNames.resize(kChannels);
  plugin.outputNames.resize(kChannels);
  plugin.channelMode = YChannelMode::Surround;
  // Of the six channels, 0, 2 and 5 are on. The last two entries lie beyond the channels in use,
  // so the effect gets three inputs and not five.
  plugin.surroundEnables = {1, 0, 1, 0, 0, 1, 1, 1};
  plugin.effect.latency = kLatency;
  plugin.SetChannelCounts(kChannels, kChannels);
  EXPECT_EQ(plugin.GetEffectInputCount(), 3);

  std::vector<Samples> input, output(kChannels, Samples(kFrames));
  const float* in[kChannels];
  float* out[kChannels];
  for (int i = 0; i < kChannels; ++i) {
    input.push_back(MakeNoise(kFrames, i));
    in[i] = input[i].data();
    out[i] = output[i].data();
  }
  std::vector<float> first;
  plugin.effect.onBlock = [&](auto&, const float* const* inputs, int) {
    for (int i = 0; i < 3; ++i) first.push_back(inputs[i][0]);
  };
  plugin.ProcessBlock(in, out, kFrames, true);
  EXPECT_THAT(first, ElementsAre(FloatEq(in[0][0]), FloatEq(in[2][0]), FloatEq(in[5][0])));
  // Enabled or not, every channel comes out four samples late and at its old level: sample 31 is
  // the input's sample 27.
  for (int i = 0; i < kChannels; ++i)
    EXPECT_FLOAT_EQ(out[i][kFrames - 1], in[i][kFrames - 1 - kLatency]);
}

TEST_F(Processing, ParametersGlideThroughACutBlock) {
  const Stereo silence{Samples(1024), Samples(1024)};
  TestPlugin plugin(YCallEffect<TimedEffect>);
  YXMLItem older("settings");  // cut blocks into longer parts
  plugin.Store(Loading(older));
  plugin.transport.playing = true;
  // Nobody moves the transport between blocks here, so each block starts at 4 and the plug-in adds
  // the offset of a part within it.
  plugin.transport.position = 4;
  plugin.RestartProcessing();
  Render(plugin, silence);
  std::vector<double> gains, positions;
  plugin.effect.onBlock = [&](const YTimeInfo& time, const float* const*, int frames) {
    EXPECT_EQ(frames, 256);
    gains.push_back(plugin.effect.records[TestEffect::kGain].CurrentNumber());
    positions.push_back(time.position);
    // The host may turn the parameter at any moment.
    if (gains.size() == 2) plugin.parameters.SetParameter(0, 1);
  };
  const auto render = [&] {
    gains.clear();
    Render(plugin, silence, [] { return 1024; });
  };
  // 0.75 is 12 dB. The block of 1024 is cut into four parts of 256, and each takes the value at
  // its start, in steps of 12 / 4 = 3 dB. The 24 dB that the callback sets during the second part
  // leave this ramp alone and become the goal of the next block.
  plugin.parameters.SetParameter(0, 0.75);
  render();
  EXPECT_THAT(gains, ElementsAre(0, 3, 6, 9));
  const double quarter = 256 * 120 / (44100.0 * 60);
  EXPECT_THAT(positions, ElementsAre(4, 4 + quarter, 4 + 2 * quarter, 4 + 3 * quarter));

  // It was turned on during the block, and the next one goes there.
  EXPECT_EQ(plugin.parameters.GetParameter(0), 1);
  render();
  EXPECT_THAT(gains, ElementsAre(12, 15, 18, 21));

  plugin.parameters.SetParameter(0, 0.5);
  // Skips the ramp from 24 to 0 dB. With nothing gliding, the block isn't cut.
  plugin.RestartParameterSmoothing();
  plugin.effect.onBlock = [&](auto&, const float* const*, int frames) { EXPECT_EQ(frames, 1024); };
  render();
  EXPECT_NEAR(plugin.effect.factor, 1, 1e-12);
}

TEST_F(Processing, AutomationIsFollowedWithinTheBlock) {
  TestPlugin plugin;
  double gain = 0;
  plugin.effect.onBlock = [&](auto&, const float* const*, int) {
    gain = plugin.effect.records[TestEffect::kGain].CurrentNumber();
  };
  for (int i = 1; i <= 100; ++i) {
    // Each step raises the gain by 48 * 0.002 = 0.096 dB. The last block glides from step 99 to
    // step 100, so its second half starts at 99.5 steps, or 9.552 dB, and that call is the last to
    // write the variable.
    plugin.parameters.SetParameter(0, 0.5 + 0.002 * i);
    plugin.Play(0.1f, 64);
  }
  EXPECT_NEAR(gain, 48 * 0.002 * 99.5, 1e-6) << "the second half of the last block";
}

TEST_F(Processing, ABlockDuringASetUpChangeIsPassedOn) {
  TestPlugin plugin;
  plugin.parameters.SetParameter(0, 1);
  plugin.RestartProcessing();
  Samples left = MakeNoise(64), right(64, 1);
  const float* in[] = {left.data(), nullptr};
  Samples a(64, 9), b(64, 9);
  float* out[] = {a.data(), b.data()};
  bool processed = true;
  {
    const YLocker busy(plugin.setupLock);
    // Joined while the lock is held: ProcessBlock has to give up and pass the input on, as waiting
    // for the lock would hang the test.
    std::thread([&] { processed = plugin.ProcessBlock(in, out, 64, true); }).join();
  }
  EXPECT_FALSE(processed);
  EXPECT_EQ(a, left);
  EXPECT_EQ(b, left);

  // What is being written into a file has to be processed, however long that takes.
  plugin.rendersOffline = true;
  // Has to be joined outside the scope that holds the lock, because an offline block waits until
  // the lock is free.
  std::thread render;
  {
    const YLocker busy(plugin.setupLock);
    render = std::thread([&] { processed = plugin.ProcessBlock(in, out, 64, true); });
    YThread::Sleep(20);
  }
  render.join();
  EXPECT_TRUE(processed);
  EXPECT_FLOAT_EQ(a[3], left[3] * static_cast<float>(plugin.effect.factor));
}

// Lets a test act in the middle of saving: the callback runs when context.store is set, and not on
// loading.
struct StoredEffect : TestEffect {
  void OnStoreLoad(const YStoreContext& context) override {
    if (context.store && onStore) onStore();
  }
  std::function<void()> onStore;
};

TEST_F(Processing, SavingHoldsUpPresetsButNoBlock) {
  TestPlugin plugin(YCallEffect<StoredEffect>);
  plugin.parameters.SetParameter(0, 1);
  plugin.RestartProcessing();
  // An offline block waits for the set-up lock. If saving held it, the thread that is joined
  // within the callback would hang.
  plugin.rendersOffline = true;
  // Asks for the next preset. The step has to wait until saving is over, although a block runs
  // meanwhile; the first block afterwards carries it out.
  plugin.parameters.SetParameter(plugin.parameters.FindParameterByName("Preset trigger - next"), 1);
  float heard = 0;
  static_cast<StoredEffect&>(plugin.effect).onStore = [&] {
    std::thread([&] { heard = plugin.Play(); }).join();
  };
  YXMLItem settings("settings");
  plugin.Store(Saving(settings));
  EXPECT_FLOAT_EQ(heard, 0.1f * static_cast<float>(plugin.effect.factor));
  EXPECT_THAT(plugin.steps, testing::IsEmpty());
  plugin.Play();
  EXPECT_THAT(plugin.steps, ElementsAre(1));
}

TEST_F(Processing, LoudnessFollowsTheInput) {
  TestPlugin plugin;
  plugin.loudnessMatching = true;
  plugin.parameters.SetParameter(0, plugin.parameters.ParseParameterValueName(0, "6.0206"));
  plugin.RestartProcessing();
  const auto render = [&](double seconds, float level) {
    const int length = static_cast<int>(seconds * 44100);
    Stereo input{MakeNoise(length, 1), MakeNoise(length, 2)};
    for (float& sample : input.left) sample *= level;
    for (float& sample : input.right) sample *= level;
    Render(plugin, input);
    return plugin.GetMeasuredGain();
  };
  // The measured gain undoes the effect's: 0.5 for a factor of 2, and 2 for a factor of 0.5. A
  // result of 0 means that there was nothing to measure.
  EXPECT_NEAR(render(1, 1), 0.5, 1e-3);
  // Silence tells nothing, and leaves nothing behind that could turn the gain into nonsense.
  EXPECT_EQ(render(1, 0), 0);
  plugin.parameters.SetParameter(0, plugin.parameters.ParseParameterValueName(0, "-6.0206"));
  EXPECT_NEAR(render(1, 1), 2, 1e-2);
  // During the first two seconds it is only told.
  plugin.RestartProcessing();
  EXPECT_NEAR(render(1, 1), 2, 1e-2);
  // One second after the restart the gain of 2 isn't applied yet, so 0.1 comes out halved. After
  // 1.5 seconds more it is, and 0.1 * 0.5 * 2 gives 0.1 again.
  EXPECT_NEAR(plugin.Play(), 0.05, 1e-3);
  render(1.5, 1);
  EXPECT_NEAR(plugin.Play(), 0.1, 1e-3);
}

TEST_F(Processing, TheTailCountsAtTheHostsRate) {
  TestPlugin plugin;
  plugin.SetUpsamplingFactor(4);
  plugin.effect.tail = 8192;
  // The effect counts at four times the host's rate, so its 8192 samples become 2048, and 16384
  // come on top. A tail of -1 is handed on as it is, neither divided nor added to.
  EXPECT_EQ(plugin.GetTailSamples(), 2048 + 16384);
  plugin.effect.tail = -1;
  EXPECT_EQ(plugin.GetTailSamples(), -1);
}

}  // namespace
