/*
 * Runs effects inside the adapter that presents them to a host, and checks what passes between
 * effect, host and editor: blocks, time, parameters, preset steps, loudness and changes worth
 * saving. Play stands for the audio side and ProcessUpdate for the editor's regular tick, so the
 * order of these calls decides when a step, a refresh or a report takes place. TestPlugin,
 * TestHost and TestEditor record what reaches them, and the tests compare these records.
 */
#include <thread>

#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using EffectAdapter = PluginTest;

TEST_F(EffectAdapter, ReportsAnEffectThatCannotBeCreated) {
  const auto noEffect = [](void*, int64_t, YEventArguments*) -> int64_t { return 0; };
  for (const YCallbackRecord::Function function :
       {YCallbackRecord::Function(), YCallbackRecord::Function(noEffect)}) {
    YAudioEffectPluginToAudioPluginAdapter plugin;
    EXPECT_EQ(MessageOf([&] { plugin.Initialize("Test", "Kestova", function, {}); }),
              "Error creating plugin.");
    EXPECT_EQ(plugin.GetEffect(), nullptr);
  }
}

TEST_F(EffectAdapter, NamesTheChannelsOfEverySidechain) {
  using Names = std::vector<YString>;
  EXPECT_EQ(TestPlugin().inputNames, Names({"In L", "In R"}));
  // The number counts the main input, too: 2 gives one sidechain, which needs no number, and 3
  // gives two, which are numbered from 1.
  EXPECT_EQ(TestPlugin(YCallEffect<SidechainEffect<2>>).inputNames,
            Names({"In L", "In R", "Sidechain L", "Sidechain R"}));
  EXPECT_EQ(
      TestPlugin(YCallEffect<SidechainEffect<3>>).inputNames,
      Names({"In L", "In R", "Sidechain L 1", "Sidechain R 1", "Sidechain L 2", "Sidechain R 2"}));
}

TEST_F(EffectAdapter, TellsTheTimeToEffectsThatWantIt) {
  // Plays one block and returns the time that the effect was told. A -1 stands for what it was not
  // told: position and meter while the host stands still, and everything if the effect never asked
  // for the time.
  const auto ask = [](TestPlugin& plugin, bool playing) {
    YTimeInfo time;
    plugin.effect.onBlock = [&](const YTimeInfo& context, auto, auto) { time = context; };
    plugin.transport.tempo = 90;
    plugin.transport.position = 8;
    plugin.transport.playing = playing;
    plugin.Play();
    return std::tuple(time.tempo, time.position, time.numerator);
  };
  TestPlugin timed(YCallEffect<TimedEffect>), other;
  EXPECT_EQ(ask(timed, true), std::tuple(90, 8, 4));
  EXPECT_EQ(ask(timed, false), std::tuple(90, -1, -1));
  EXPECT_EQ(ask(other, true), std::tuple(-1, -1, -1));
}

TEST_F(EffectAdapter, CutsBlocksToWhatTheEffectTakes) {
  TestPlugin plugin;
  std::vector<int32_t> parts;
  plugin.effect.onBlock = [&](auto, auto, int32_t frames) { parts.push_back(frames); };
  plugin.effect.info.maximumBlockSize = 60;
  // The adapter learns of the new limit through this request. From then on a block of 100 arrives
  // as 60 and 40.
  plugin.effect.SendRequest(YPlugin::kBlockSizeChanged);
  plugin.Play(0, 100);
  EXPECT_THAT(parts, ElementsAre(60, 40));
  parts.clear();
  // Gain glides.
  plugin.parameters.SetParameter(0, 1);
  plugin.Play(0, 100);
  // While a parameter glides, the pieces are at most 32 frames long, even though the effect would
  // take 60: three times 32 and the remaining 4.
  EXPECT_THAT(parts, ElementsAre(32, 32, 32, 4));
}

// ---- Preset triggers

TEST_F(EffectAdapter, StepsOnceWhenATriggerRises) {
  TestPlugin plugin;
  const int32_t previous = plugin.parameters.FindParameterIndexByID("Preset trigger - previous");
  const int32_t next = plugin.parameters.FindParameterIndexByID("Preset trigger - next");
  ASSERT_EQ(next, plugin.parameters.GetParameterCount() - 1);
  // A step comes at each of the two 0.7s. 0.5 and 0.6 count as low and make the trigger ready
  // again, while staying at 0.9 or falling to 0 does nothing.
  for (const double value : {0.5, 0.7, 0.9, 0.9, 0.6, 0.7, 0.0}) {
    plugin.parameters.SetParameter(next, value);
    plugin.Play();
  }
  EXPECT_THAT(plugin.steps, ElementsAre(1, 1));
  plugin.bypass = true;
  for (int i = 0; i < 2; ++i) plugin.Play(0, 2048);
  plugin.parameters.SetParameter(previous, 1);
  plugin.Play();
  EXPECT_THAT(plugin.steps, ElementsAre(1, 1, -1)) << "the song steps on while it is bypassed";
}

/// Hosts hand back all parameters of a project that they have opened.
TEST_F(EffectAdapter, OpensAProjectWithoutAStep) {
  TestPlugin plugin, fresh;
  const int32_t next = plugin.parameters.GetParameterCount() - 1;
  YXMLItem project("settings");
  plugin.Store(Saving(project));
  TestEditor::Open(plugin);
  // With the editor open, this step waits for the next update. The project is loaded in between,
  // which has to drop it.
  plugin.parameters.SetParameter(next, 1);
  plugin.Play();
  plugin.Store(Loading(project));
  plugin.ProcessUpdate();
  EXPECT_THAT(plugin.steps, IsEmpty()) << "asked for before";

  fresh.Store(Loading(project));
  // The first 1 comes right after loading and is taken as part of the project. Only the rise after
  // the 0 is a step, so the result is one and not two.
  for (const double value : {1, 0, 1}) {
    fresh.parameters.SetParameter(next, value);
    fresh.Play();
  }
  EXPECT_THAT(fresh.steps, ElementsAre(1));
}

// ---- An open editor

TEST_F(EffectAdapter, LeavesAPresetStepToItsEditorWhileTheHostPlays) {
  TestPlugin plugin;
  // Goes low before it goes high, with a block for each value, so every call makes one rise
  // whatever came before.
  const auto trigger = [&] {
    for (const double value : {0, 1}) {
      plugin.parameters.SetParameter(plugin.parameters.GetParameterCount() - 1, value);
      plugin.Play();
    }
  };
  TestEditor::Open(plugin);
  trigger();
  EXPECT_THAT(plugin.steps, IsEmpty());
  plugin.ProcessUpdate();
  EXPECT_THAT(plugin.steps, ElementsAre(1));

  // In a file, the preset has its place.
  plugin.rendersOffline = true;
  trigger();
  EXPECT_THAT(plugin.steps, ElementsAre(1, 1));
  {
    const YLocker opening(plugin.editorLock);
    // Another thread plays while this one holds the editor's lock, so the step can't be made. It
    // must neither block nor get lost: the first block after the lock is released makes up for it.
    std::thread(trigger).join();
    plugin.ProcessUpdate();
    EXPECT_THAT(plugin.steps, ElementsAre(1, 1));
  }
  plugin.Play();
  EXPECT_THAT(plugin.steps, ElementsAre(1, 1, 1));

  // The editor lives on when the host closes its window, but nobody runs it.
  plugin.rendersOffline = false;
  plugin.HideEditor();
  trigger();
  EXPECT_THAT(plugin.steps, ElementsAre(1, 1, 1, 1));
}

/// Otherwise the host lets the user quit without saving them.
TEST_F(EffectAdapter, TellsTheHostOfChangesThatItCannotSee) {
  TestPlugin plugin;
  TestHost host(plugin);
  YXMLItem project("settings");
  plugin.Store(Saving(project));
  TestEditor& editor = TestEditor::Open(plugin);
  YController& row = plugin.midi.controllers[0];
  row.parameterName = "Band 1 - Width";
  // Thirty ticks give the plug-in time to report a change. The counter is taken and set back to 0,
  // so each call tells what is new since the last.
  const auto count = [&] {
    for (int tick = 0; tick < 30; ++tick) plugin.ProcessUpdate();
    return std::exchange(host.changes, 0);
  };
  EXPECT_EQ(count(), 0) << "the editor has only been opened";

  const struct {
    const char* what;
    std::function<void()> change;
    int reports;
  } cases[] = {
      {"the channel mode", [&] { plugin.channelMode = YChannelMode::Mono; }, 1},
      {"a MIDI assignment", [&] { row.channel = 3; }, 1},
      {"automation",
       [&] {
         // Leaves out the last two parameters, as the very last one triggers a preset step. The
         // host made these changes itself and needs no report.
         for (int32_t i = 0; i < plugin.parameters.GetParameterCount() - 2; ++i)
           plugin.parameters.SetParameter(i, 1 - plugin.parameters.GetParameter(i));
         plugin.bypass = true;
       },
       0},
      {"a state that the host loads", [&] { plugin.Store(Loading(project)); }, 0},
  };
  // The cases run on the same plug-in, one after the other, so each starts from the state that the
  // one before has left.
  for (const auto& [what, change, reports] : cases) {
    change();
    EXPECT_EQ(count(), reports) << what;
  }

  editor.mouse = true;
  for (const int32_t size : {64, 128}) {
    plugin.SetMaximumLFOBlockSize(size);
    EXPECT_EQ(count(), 0) << "the user is still dragging";
  }
  editor.mouse = false;
  // Both changes made during the drag come as a single report once the mouse is released.
  EXPECT_EQ(count(), 1);

  plugin.SetMaximumLFOBlockSize(64);
  plugin.HideEditor();
  // Read without any further tick: hiding the editor must itself report the change that was still
  // waiting.
  EXPECT_EQ(std::exchange(host.changes, 0), 1) << "the last chance";
  plugin.SetMaximumLFOBlockSize(128);
  plugin.ShowEditor(7);
  // What changed while the editor was closed counts as its starting point when it opens, not as a
  // change.
  EXPECT_EQ(count(), 0);
}

struct Learner : YEventTarget {
  void OnReceived(const YOnItemParams<TestPlugin::Received>& event) {
    learned.emplace_back(event.item.channel, event.item.number);
  }
  std::vector<std::pair<int32_t, int32_t>> learned;
};

TEST_F(EffectAdapter, TellsAnEditorOnItsOwnThread) {
  TestPlugin plugin;
  Learner controllers, notes;
  plugin.OnControllerReceived.AddHandler<&Learner::OnReceived>(controllers);
  plugin.OnNoteReceived.AddHandler<&Learner::OnReceived>(notes);
  const TestEditor& editor = TestEditor::Open(plugin);
  plugin.ProcessUpdate();

  YXMLItem settings("settings");
  plugin.Store(Saving(settings));
  plugin.Store(Loading(settings));
  // The low half of the first byte is the channel, counted from 0: 0x92 is a note on channel 3,
  // and 0xB4 a controller on channel 5.
  plugin.Send(0x92, 60, 100);
  plugin.Send(0xB4, 20, 100);
  EXPECT_EQ(editor.refreshes, 0);
  // The second tick shows that the refresh is not repeated. Before the first, nothing may reach
  // the editor, as sending and loading don't happen on its thread in a real host.
  for (int i = 0; i < 2; ++i) plugin.ProcessUpdate();
  EXPECT_EQ(editor.refreshes, 1);
  EXPECT_THAT(controllers.learned, ElementsAre(std::pair(5, 20)));
  EXPECT_THAT(notes.learned, ElementsAre(std::pair(3, 60)));
}

// ---- Random settings and output gain

TEST_F(EffectAdapter, DrawsTheEffectsParametersAlone) {
  TestPlugin plugin;
  std::vector<double> before;
  for (int32_t i = 0; i < plugin.parameters.GetParameterCount(); ++i)
    before.push_back(plugin.parameters.GetParameter(i));
  plugin.GenerateRandomSettings(1);
  EXPECT_NE(plugin.parameters.GetParameter(0), before[0]);
  const int32_t first =
      plugin.parameters.FindParameterIndexByID("MIDI controllers - Controller 1 Enabled");
  ASSERT_GT(first, 0);
  // From the first MIDI parameter to the end, triggers included, everything has to keep its value.
  for (int32_t i = first; i < plugin.parameters.GetParameterCount(); ++i) {
    EXPECT_EQ(plugin.parameters.GetParameter(i), before[i]) << plugin.parameters.GetParameterID(i);
  }
}

/// Halves the level behind its output gain.
struct QuietEffect : TestEffect {
  // The flag marks the gain as the parameter that loudness matching may set. Half the level is
  // 6.02 dB less, so that is the gain which the measurement has to find.
  QuietEffect() { records[kGain].flags |= kParameterOutputGain; }
  void UpdateProcessing() override {
    TestEffect::UpdateProcessing();
    factor /= 2;
  }
};

struct PlayingHost {
  /// Plays a tenth of a second.
  void Play() {
    float noise[4410], output[4410];
    for (int i = 0; i < 4410; ++i) noise[i] = i % 9 < 4 ? 0.1f : -0.1f;
    const float* in[] = {noise, noise};
    float* out[] = {output, output};
    plugin.ProcessBlock(in, out, 4410, true);
  }
  // Owns the measurement and steps it until it says that it is done. With a cancelledStep it
  // returns early and so destroys the measurement halfway; -1 never equals a step and means no
  // cancelling.
  void Run(std::unique_ptr<YMeasurement> measurement, int cancelledStep = -1) {
    for (int step = 0; step != cancelledStep; ++step) {
      EXPECT_FALSE(plugin.loudnessMatching) << "a project saved now would keep it";
      if (plays) Play();
      if (!measurement->Step()) return;
    }
  }
  TestPlugin& plugin;
  bool plays = true;
};

TEST_F(EffectAdapter, MakesTheOutputAsLoudAsTheInput) {
  TestPlugin plugin(YCallEffect<QuietEffect>);
  const auto gain = [&] { return double(plugin.effect.records[TestEffect::kGain].number.value); };
  PlayingHost host{plugin};
  const TestHost recorder(plugin);
  host.Run(plugin.ComputeOptimalOutputGain());
  EXPECT_NEAR(gain(), 6.02, 0.05);
  // The host hears of the result once, and not of values tried on the way.
  EXPECT_THAT(recorder.sent, ElementsAre(testing::Pair(0, plugin.parameters.GetParameter(0))));
  EXPECT_FALSE(plugin.loudnessMatching);

  // Nothing to go by, and a user who has changed their mind.
  const double before = gain();
  host.plays = false;
  // Without any block played there is no sound to compare, so the measurement ends in an exception
  // and the gain stays.
  EXPECT_THROW(host.Run(plugin.ComputeOptimalOutputGain()), YException);
  EXPECT_EQ(gain(), before);
  host.plays = true;
  host.Run(plugin.ComputeOptimalOutputGain(), 20);
  EXPECT_EQ(gain(), before);
  EXPECT_FALSE(plugin.measuresLoudness);

  // A second click doesn't correct what the first one has.
  plugin.SetOutputGain(1);
  plugin.loudnessMatching = true;
  plugin.InitProcessing();
  // Three seconds of sound with matching switched on. The result is then there at once, without
  // stepping a measurement, and the second click must allow for the gain that the first has just
  // set.
  for (int i = 0; i < 30; ++i) host.Play();
  for (int click = 0; click < 2; ++click) plugin.ComputeOptimalOutputGain();
  EXPECT_NEAR(gain(), before, 0.05);

  // Nor does it use what was measured before the sound ended.
  plugin.bypass = true;
  EXPECT_THROW(plugin.ComputeOptimalOutputGain(), YException);
  plugin.bypass = false;
  // After more than a quarter of a second without a block, the earlier measurement no longer
  // counts.
  std::this_thread::sleep_for(std::chrono::milliseconds(260));
  EXPECT_THROW(plugin.ComputeOptimalOutputGain(), YException);

  EXPECT_TRUE(plugin.SetOutputGain(1000));
  // Values beyond the parameter's range are cut to its upper end.
  EXPECT_EQ(gain(), 24);
  EXPECT_FALSE(TestPlugin().SetOutputGain(2)) << "no such parameter";
}

// ---- Dynamic parameters

struct DynamicEffect : TestEffect {
  DynamicEffect() {
    info.flags |= kPluginDynamicParameters;
    Offer("Depth");
  }
  // The one record is used again for each offer, so the plug-in has to be told with
  // kDynamicParametersChanged afterwards.
  void Offer(const YString& name) {
    extra = YParameterDescription::MakeFloat(name, "extra", 0, 1, 0);
    extra.order = -1;  // in front of all others
    info.dynamicParameters = {&extra};
  }
  YParameterDescription extra;
};

TEST_F(EffectAdapter, FollowsAnEffectThatChangesItsParameters) {
  TestPlugin plugin(YCallEffect<DynamicEffect>);
  auto& effect = static_cast<DynamicEffect&>(plugin.effect);
  YController& row = plugin.midi.controllers[0];
  row.parameterName = "Globals - Gain";
  row.parameter = plugin.parameters.FindParameterByName(row.parameterName);
  // The dynamic parameter takes index 0 and pushes Gain to 1.
  EXPECT_EQ(row.parameter, 1);

  effect.SendRequest(YPlugin::kRemoveDynamicParameters);
  EXPECT_EQ(plugin.parameters.GetParameterName(0), "Gain");
  effect.Offer("Rate");
  effect.SendRequest(YPlugin::kDynamicParametersChanged);
  EXPECT_EQ(plugin.parameters.GetParameterName(0), "Rate");
  // Gain went to 0 when the dynamic parameter was removed and is back at 1 now. The assignment has
  // to end up at Gain again, and not at whatever holds its old index.
  EXPECT_EQ(row.parameter, 1);
}

/// The effect may announce them while it makes sound.
TEST_F(EffectAdapter, ShowsAndRecordsWhatTheEffectChangesItself) {
  TestPlugin plugin;
  TestHost host(plugin);
  TestEditor& editor = TestEditor::Open(plugin);
  plugin.effect.onBlock = [&](auto, auto, auto) {
    plugin.effect.records[TestEffect::kSteps].integer.value = 10;
    plugin.effect.SendRequest(YPlugin::kParameterChanged, TestEffect::kSteps);
  };
  plugin.Play();
  // The report arrives through events some time after the block, so this waits up to 1000 times 5
  // ms and stops as soon as the host has heard of it.
  for (int i = 0; i < 1000 && host.sent.empty(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    YEventProcessor::ProcessEvents();
  }
  EXPECT_THAT(editor.updated, ElementsAre(TestEffect::kSteps));
  // The host gets the value scaled to its range: 10 is the upper end of the steps and arrives as
  // 1.
  EXPECT_THAT(host.sent, ElementsAre(std::pair(1, 1.0)));

  plugin.effect.SendRequest(YPlugin::kAllParametersChanged);
  plugin.ProcessUpdate();
  EXPECT_EQ(editor.refreshes, 1);
}

TEST_F(EffectAdapter, AnswersRequestsByNumber) {
  TestPlugin plugin;
  EXPECT_EQ(plugin.effect.SendRequest(YPlugin::kAllParametersChanged), 0);
  // A number that stands for no request is answered with -1, so an effect can tell it from a
  // request that was carried out.
  EXPECT_EQ(plugin.effect.SendRequest(YPlugin::Request(9)), -1);
}

}  // namespace
