// What a careful plug-in answers to VST 2.4 hosts that do what the interface allows.
#include "plugin/hosts/vst2_adapter.h"

#include <chrono>
#include <cmath>
#include <cstring>
#include <functional>
#include <thread>

#include "platform/host_loop.h"
#include "platform/library.h"
#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"
#include "support/reports.h"

namespace {

using namespace Vst2;
using testing::ElementsAre;

/// A preset of this plug-in changes the latency.
struct PresetPlugin : TestPlugin {
  PresetPlugin() : TestPlugin(YCallEffect<TimedEffect>) {}
  // The processing restarts before the parameters go out, so a host that reacts to the first of
  // them already meets the new latency.
  bool LoadPresetByOffset(int32_t) override {
    effect.latency = 100;
    InitProcessing();
    parameters.SendAllParametersToHost();
    return true;
  }
};

// Plays the host for a real adapter: tests call in through the function pointers of the AEffect,
// and the adapter calls out through Callback, which logs into the members here for the test to
// compare.
class Vst2Adapter : public PluginTest {
 protected:
  Vst2Adapter() {
    auto hosted = std::make_unique<YHostedPlugin>();
    hosted->plugin = std::make_unique<PresetPlugin>();
    // Kept as a plain pointer because the adapter takes over the ownership. This and current have
    // to be set before the adapter is made, since Callback reads both, whenever the first call
    // comes.
    plugin = static_cast<TestPlugin*>(hosted->plugin.get());
    current = this;
    effect = (new YAudioPluginVSTAdapter(Callback, std::move(hosted)))->getAeffect();
  }
  // There is no delete here: closing is what ends the adapter, as for a real host, and neither
  // effect nor plugin may be used after it.
  ~Vst2Adapter() override { Dispatch(Opcode::kClose); }

  // Mind the order: value and pointer come before index here, while the dispatcher itself takes
  // the index first.
  int64_t Dispatch(int32_t opcode, int64_t value = 0, void* pointer = nullptr, int32_t index = 0) {
    return effect->dispatcher(effect, opcode, index, value, pointer, 0);
  }
  // Plays one sample in place, with the same memory for both channels. That is enough for tests
  // that look at the state and not at the sound.
  void Play() {
    float sample = 0;
    float* channels[] = {&sample, &sample};
    effect->processReplacing(effect, channels, channels, 1);
  }

  TestPlugin* plugin;
  AEffect* effect;
  VstTimeInfo time{};
  int32_t version = 2400, processLevel = 0;
  std::vector<std::pair<int32_t, float>> automation;
  int displayUpdates = 0;
  std::function<void()> onAutomation, onIOChanged;
  std::vector<std::vector<int>> midiLists;  // the second byte of each message

  /// Whatever a host is told, it may wait for another thread of its own, and that one for the
  /// plug-in.
  void ExpectNoLocks() {
    // Tries the locks from another thread, because a lock that its holder may take twice would
    // look free on the calling one.
    std::thread([&] {
      for (YSynchronizer* lock :
           std::initializer_list<YSynchronizer*>{&plugin->settingsLock, &plugin->setupLock,
                                                 &plugin->editorLock, &plugin->processingLock}) {
        EXPECT_TRUE(YTryLocker(*lock));
      }
    }).join();
  }
  // A VST 2 callback brings no pointer to the host's own data, so it finds the fixture through
  // current. It checks the locks on each call, whatever the opcode, and answers 0 to what it
  // doesn't know.
  static int64_t Callback(AEffect*, int32_t opcode, int32_t index, int64_t, void* pointer,
                          float option) {
    current->ExpectNoLocks();
    switch (opcode) {
      case HostOpcode::kVersion:
        return current->version;
      case HostOpcode::kGetProcessLevel:
        return current->processLevel;
      case HostOpcode::kGetTime:
        // The adapter gets the address of the member, so a test changes time between two blocks
        // and the next block sees it.
        return reinterpret_cast<int64_t>(&current->time);
      case HostOpcode::kAutomate:
        current->automation.emplace_back(index, option);
        if (current->onAutomation) current->onAutomation();
        break;
      case HostOpcode::kIOChanged:
        if (current->onIOChanged) current->onIOChanged();
        break;
      case HostOpcode::kUpdateDisplay:
        ++current->displayUpdates;
        break;
      case HostOpcode::kProcessEvents: {
        const auto& list = *static_cast<VstEvents*>(pointer);
        // One list for each call, even for a call without events, so the number of lists tells how
        // often the adapter called.
        std::vector<int>& bytes = current->midiLists.emplace_back();
        for (int32_t i = 0; i < list.numEvents; ++i) {
          bytes.push_back(reinterpret_cast<VstMidiEvent*>(list.events[i])->midiData[1]);
        }
      }
    }
    return 0;
  }
  static inline Vst2Adapter* current;
};

TEST_F(Vst2Adapter, FollowsTheTransport) {
  const YTransport& transport = plugin->transport;
  // Some hosts are a little off the beat.
  for (const auto& [denominator, barStart, beat] :
       {std::tuple(8, 3.26, 3.5), std::tuple(4, 3.49, 3.0), std::tuple(2, 3.5, 4.0)}) {
    // The bar start moves to the nearest beat, counted in quarters. With eighths a beat is 0.5, so
    // 3.26 becomes 3.5; with quarters 3.49 becomes 3; with halves a beat is 2, so 3.5 becomes 4.
    time.timeSigDenominator = denominator;
    time.barStartPos = barStart;
    Play();
    EXPECT_EQ(transport.barStart, beat);
  }

  time.flags = TimeFlag::kPlaying;
  // This cycle has no length, and no flag announces one, so cycleEnd has to be -1 in the end.
  time.cycleStartPos = time.cycleEndPos = 4;
  std::vector<std::tuple<bool, bool, bool>> states;
  for (const double position : {0.0, 1.0, 5.0, 5.0}) {
    // The fourth block stops at the position of the third, to tell a stop from a jump.
    if (states.size() == 3) time.flags = 0;
    time.ppqPos = position;
    Play();
    states.emplace_back(transport.playing, transport.positionJumped, transport.playStateChanged);
  }
  // Starting is a change of state but no jump. The step from 0 to 1 is no jump either, though a
  // block has a single sample; the one from 1 to 5 is.
  EXPECT_THAT(states, ElementsAre(std::tuple(true, false, true), std::tuple(true, false, false),
                                  std::tuple(true, true, false), std::tuple(false, false, true)));
  EXPECT_EQ(transport.cycleEnd, -1);
}

TEST_F(Vst2Adapter, IgnoresOnlyTheEchoOfWhatItSends) {
  // The host answers from within the automation call, for the parameter that was sent and for its
  // neighbour. Only the first answer is an echo; the second has to get through.
  onAutomation = [&] {
    for (int32_t i = 0; i < 2; ++i) effect->setParameter(effect, i, 0.9f);
  };
  // This tells the host a value without setting it, so parameter 0 still has its 0.5 unless the
  // echo was taken for a change.
  plugin->parameters.SendAutomation(0, 0.25);
  // This index is one behind the last parameter, and nothing may reach the host for it.
  plugin->parameters.SendAutomation(plugin->parameters.GetParameterCount(), 0.25);
  EXPECT_THAT(automation, ElementsAre(std::pair(0, 0.25f)));
  EXPECT_FLOAT_EQ(effect->getParameter(effect, 0), 0.5f);
  EXPECT_FLOAT_EQ(effect->getParameter(effect, 1), 0.9f);
}

TEST_F(Vst2Adapter, TellsTheHostOfOtherChangesThanParameters) {
  TestEditor::Open(*plugin);
  plugin->ProcessUpdate();
  plugin->channelMode = YChannelMode::Mono;
  // Several ticks leave time for a delayed report and also show that one change is told once.
  for (int tick = 0; tick < 5; ++tick) plugin->ProcessUpdate();
  EXPECT_EQ(displayUpdates, 1);
  plugin->host->SendBypassAutomation(true);
  EXPECT_EQ(displayUpdates, 2) << "it knows of no such parameter";
}

TEST_F(Vst2Adapter, PassesMidiBothWays) {
  struct Listener : YMIDIProcessor {
    void ProcessNote(const YMIDINote& note) override { notes.push_back(note.note); }
    std::vector<int> notes;
  } listener;
  plugin->children.push_back(&listener);
  VstMidiEvent note{EventType::kMidi, 32, 0, 0, 0, 0, {0x90, 60, 100}, 0, 0, {}};
  // Has the bytes of a note but another type. The type decides, so 61 must not arrive.
  VstMidiEvent other{EventType::kSysEx, 32, 0, 0, 0, 0, {0x90, 61, 100}, 0, 0, {}};
  VstEvents events{2, 0, {reinterpret_cast<VstEvent*>(&other), reinterpret_cast<VstEvent*>(&note)}};
  EXPECT_EQ(Dispatch(Opcode::kProcessEvents, 0, &events), 1);
  EXPECT_THAT(listener.notes, ElementsAre(60));

  // These are made outside of a block and wait for the next one. The first block sends them
  // together in one list, the second has nothing left and makes no call.
  for (const uint8_t number : {1, 2, 3}) {
    const uint8_t message[4] = {0xB0, number, 0, 0};
    plugin->GenerateMIDIEvent(0, message);
  }
  for (int block = 0; block < 2; ++block) Play();
  EXPECT_THAT(midiLists, ElementsAre(ElementsAre(1, 2, 3)));
}

// A window that waits for an answer runs the host's loop, and the user may remove the plug-in
// there.
/// One whose editor is open.
struct Edited {
  Edited() {
    auto hosted = std::make_unique<YHostedPlugin>();
    hosted->plugin = std::make_unique<TestPlugin>(YCallEffect<TestEffect>);
    plugin = hosted->plugin.get();
    // The editor is made when the host opens it, so this has to be set before that call.
    plugin->makeEditor = [] { return std::make_unique<TestEditor>(); };
    // Without a callback, so the adapter also has to manage with a host that can't be asked
    // anything.
    effect = (new YAudioPluginVSTAdapter(nullptr, std::move(hosted)))->getAeffect();
    Dispatch(Opcode::kEditorOpen);
    editor = static_cast<TestEditor*>(plugin->editor.get());
  }
  // The pointer stands for the parent window when the editor opens; here any address that isn't
  // null does.
  void Dispatch(int32_t opcode) { effect->dispatcher(effect, opcode, 0, 0, this, 0); }
  /// Has the editor close the plug-in with its next messages.
  void CloseWithin(bool& lived) {
    // Reads plugin and editor after the close, which works only if the adapter puts off its own
    // end until the outer call returns. The window has to be gone by then, though. The variable
    // behind lived is written later, so it has to outlast that call.
    editor->onMessages = [&] {
      Dispatch(Opcode::kClose);
      lived = plugin->editor.get() == editor && editor->hostWindow == 0;
    };
  }

  YAudioPlugin* plugin;
  AEffect* effect;
  TestEditor* editor;
};

TEST_F(Vst2Adapter, LivesUntilTheCallThatClosedItEnds) {
  Edited other;
  bool lived = false;
  other.CloseWithin(lived);
  // The editor closes the plug-in within this call. Afterwards nothing in other may be touched.
  other.Dispatch(Opcode::kEditorIdle);
  EXPECT_TRUE(lived);
}

TEST_F(Vst2Adapter, ServesTheEditorWhereTheHostNeverDoes) {
  const LoadedLibrary glib("libglib-2.0.so.0");
  if (!glib) GTEST_SKIP() << "GLib is missing";
  Edited served, forgotten;
  // A single idle call marks this host as one that serves its editor, so the loop below must leave
  // that editor alone and its runs stay at 1.
  served.Dispatch(Opcode::kEditorIdle);
  bool lived = false;
  forgotten.CloseWithin(lived);
  // Ends a failing test; a passing one leaves the loop as soon as the editor has run.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!lived && std::chrono::steady_clock::now() < end) RunHostLoop();
  EXPECT_TRUE(lived);
  EXPECT_EQ(served.editor->runs, 1);
  // Only this one is left to close, as the other closed itself in the loop.
  served.Dispatch(Opcode::kClose);
}

TEST_F(Vst2Adapter, TellsItsLatencyBeforeTheHostLooks) {
  std::vector<int32_t> delays;
  // Reads the delay inside the callback, so a value that is written after the call would show up
  // here as the old one.
  onIOChanged = [&] { delays.push_back(effect->initialDelay); };
  // The preset loads in the next block and not in this call; it then sends each parameter once.
  effect->setParameter(effect, effect->numParams - 1, 1);  // next preset
  Play();
  EXPECT_EQ(automation.size(), effect->numParams);
  plugin->effect.latency = 50;
  // Switching on sets the processing up again and finds 50. The 75 after it is found in a running
  // block, because the effect says that an update is pending.
  Dispatch(Opcode::kMainsChanged, 1);
  plugin->effect.latency = 75;
  plugin->effect.info.updatePending = true;
  Play();
  EXPECT_THAT(delays, ElementsAre(100, 50, 75));
}

TEST_F(Vst2Adapter, AsksInEachBlockWhetherItIsForAFile) {
  Dispatch(Opcode::kMainsChanged, 1);
  processLevel = ProcessLevel::kOffline;
  Play();
  EXPECT_TRUE(plugin->rendersOffline);
  // Switched back without a restart between the blocks, so an answer that is asked for once at the
  // start would fail here.
  processLevel = 0;
  Play();
  EXPECT_FALSE(plugin->rendersOffline);
}

TEST_F(Vst2Adapter, LeavesSettingsAloneWhenItCannotReadTheNewOnes) {
  plugin->parameters.SetParameter(0, 0.25);
  const ExpectedReport report("YAudioPluginVSTAdapter::setChunk");
  // Copied, as the dispatcher wants a pointer to memory that may be changed.
  for (std::string state : {"", "no state", " ", "\x78\xDA"}) {
    EXPECT_EQ(Dispatch(Opcode::kSetChunk, static_cast<int64_t>(state.size()), state.data()), 1);
    EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(0), 0.25) << state;
  }
}

TEST_F(Vst2Adapter, AnswersWhatItCanDo) {
  // In VST 2, 1 means yes, -1 no and 0 unknown. Upper and lower case matter, as the fourth row
  // shows.
  for (const auto& [ability, answer] : {std::pair{"receiveVstMidiEvent", 1},
                                        {"sendVstEvents", -1},
                                        {"receiveVstTimeInfo", 1},
                                        {"ReceiveVstTimeInfo", 0},
                                        {"bypass", -1},
                                        {"somethingElse", 0}}) {
    EXPECT_EQ(Dispatch(Opcode::kCanDo, 0, const_cast<char*>(ability)), answer) << ability;
  }
}

TEST_F(Vst2Adapter, WritesNothingBehindItsTexts) {
  for (const int32_t opcode :
       {Opcode::kGetParameterLabel, Opcode::kGetParameterDisplay, Opcode::kGetParameterName,
        Opcode::kGetEffectName, Opcode::kGetVendorString}) {
    std::string text(100, '#');
    Dispatch(opcode, 0, text.data(), effect->numParams - 3);
    // The marks show each byte that was touched. A text of 4 characters ends at 4 and must leave
    // the 95 marks behind its zero as they were.
    const size_t end = text.find('\0');
    EXPECT_LE(end, 24u);
    EXPECT_EQ(text.substr(end + 1), std::string(99 - end, '#')) << text;
  }
}

TEST_F(Vst2Adapter, PlaysOnTheChannelsThatTheHostArranges) {
  VstSpeakerArrangement mono{}, stereo{}, wide{};
  mono.numChannels = 1;
  stereo.numChannels = 2;
  wide.numChannels = 6;
  const auto arrange = [&](VstSpeakerArrangement* input, VstSpeakerArrangement* output) {
    // VST 2 passes the input arrangement as the value and the output arrangement as the pointer.
    return Dispatch(Opcode::kSetSpeakerArrangement, reinterpret_cast<int64_t>(input), output) != 0;
  };
  EXPECT_FALSE(arrange(&wide, &stereo));
  EXPECT_FALSE(arrange(&stereo, &wide));

  float input = 0.5f, left = 0, right = 0;
  std::vector<float*> in{&input}, out{&left};  // no second one to reach for
  EXPECT_TRUE(arrange(&mono, &mono));
  effect->processReplacing(effect, in.data(), out.data(), 1);
  EXPECT_NEAR(left, 0.5, 1e-6);
  // A side that isn't given keeps all its channels.
  EXPECT_TRUE(arrange(&mono, nullptr));
  // The output was mono before, so a second channel that sounds shows that the missing side went
  // back to all its channels. The input stays mono and feeds both.
  out.push_back(&right);
  effect->processReplacing(effect, in.data(), out.data(), 1);
  EXPECT_NEAR(right, 0.5, 1e-6);
}

TEST_F(Vst2Adapter, HandsOverEachGroup) {
  struct Case {
    int32_t hostVersion, channelsPerGroup, inputs;
    std::vector<float> heard;
  };
  // The effect gets four channels in each case, a main pair and a side chain pair. With one
  // channel per group the host brings two inputs, and each is heard twice: 1, 1, 2, 2.
  for (const auto& [hostVersion, channelsPerGroup, inputs, expected] : {
           Case{2400, 2, 4, {1, 2, 3, 4}}, Case{2400, 1, 2, {1, 1, 2, 2}},
           Case{2200, 8, 4, {1, 2, 3, 4}},  // older hosts know stereo alone
       }) {
    auto hosted = std::make_unique<YHostedPlugin>();
    auto owned = std::make_unique<TestPlugin>(YCallEffect<SidechainEffect<2>>);
    owned->channelsPerGroup = channelsPerGroup;
    owned->inputNames.resize(2 * channelsPerGroup);
    owned->outputNames.resize(channelsPerGroup);
    std::vector<float> heard;
    owned->effect.onBlock = [&](const auto&, const float* const* channels, int32_t) {
      // Keeps the last block alone, so that the second one below isn't compared with both.
      heard.clear();
      for (int i = 0; i < 4; ++i) heard.push_back(std::round(*channels[i]));
    };
    hosted->plugin = std::move(owned);
    // Has to come before the adapter is made, as its number of inputs is checked right after that.
    version = hostVersion;
    AEffect& other = *(new YAudioPluginVSTAdapter(Callback, std::move(hosted)))->getAeffect();
    EXPECT_EQ(other.numInputs, inputs);

    float samples[] = {1, 2, 3, 4}, outputs[2];
    float* in[] = {&samples[0], &samples[1], &samples[2], &samples[3]};
    float* out[] = {&outputs[0], &outputs[1]};
    other.processReplacing(&other, in, out, 1);
    EXPECT_EQ(heard, expected);
    // One missing channel silences its whole group: with stereo groups, input 2 is still there but
    // is heard as 0 too. The side chain goes on as before.
    in[0] = nullptr;
    other.processReplacing(&other, in, out, 1);
    EXPECT_THAT(heard, ElementsAre(0, 0, expected[2], expected[3]));
    other.dispatcher(&other, Opcode::kClose, 0, 0, nullptr, 0);
  }
}

}  // namespace
