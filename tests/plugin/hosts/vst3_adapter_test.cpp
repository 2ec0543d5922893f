// What a careful plug-in answers to VST 3 hosts that do what the interface allows.
#include "plugin/hosts/vst3_adapter.h"

#include <bit>
#include <functional>
#include <optional>
#include <stdexcept>
#include <thread>

#include "core/thread.h"
#include "host/run_loop.h"
#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"
#include "support/reports.h"

namespace {

using namespace Vst3;
using host::Edit;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;

// These serve both as IDs for the host's side and as indices into the plug-in's parameters, so the
// two have to stay equal.
constexpr ParamID kGain = 0, kSteps = 1;

/// A host whose handler can answer back.
struct Handler : host::Lent<IComponentHandler> {
  tresult beginEdit(ParamID) override { return kResultOk; }
  tresult performEdit(ParamID id, ParamValue value) override {
    // Logged before the hook runs, so that a hook can look up the value that it answers to.
    edits.emplace_back(id, value);
    if (onEdit) onEdit();
    return kResultOk;
  }
  tresult endEdit(ParamID) override {
    if (onEnd) onEnd();
    return kResultOk;
  }
  tresult restartComponent(int32_t flags) override {
    restarts.push_back(flags);
    return kResultOk;
  }
  std::vector<std::pair<ParamID, double>> edits;
  std::vector<int32_t> restarts;
  std::function<void()> onEdit, onEnd;
};

struct MoodyEffect : SidechainEffect<2> {
  int32_t SetupProcessing(int32_t channels, double rate, int32_t largestBlock) override {
    // Lets a test have the set-up fail in the middle of initialize.
    if (refuses) throw std::runtime_error("no");
    return TestEffect::SetupProcessing(channels, rate, largestBlock);
  }
  bool refuses = false;
};

class Vst3Adapter : public PluginTest {
 protected:
  Vst3Adapter() {
    auto hosted = std::make_unique<YHostedPlugin>();
    hosted->plugin = std::make_unique<TestPlugin>(YCallEffect<MoodyEffect>);
    plugin = static_cast<TestPlugin*>(hosted->plugin.get());
    // Has to be set before initialize, which creates the event output that a later test counts.
    plugin->producesMIDI = true;
    // Takes over the reference that the new object starts with. The processor and the controller
    // below are further interfaces of the same object, so it lives until all three are released.
    component = Ref<IComponent>::adopt(new YAudioPluginVST3Adapter(std::move(hosted)));
    processor = query<IAudioProcessor>(component.get());
    controller = query<IEditController>(component.get());
    component->initialize(nullptr);
    controller->setComponentHandler(&handler);
  }
  ~Vst3Adapter() override {
    // Some tests release the component themselves to watch the adapter end, and then there is
    // nothing left to terminate.
    if (component.get()) component->terminate();
  }

  /// A block without sound.
  void Process(std::initializer_list<Edit> edits, int32_t frames = 0) {
    host::ParameterChanges changes;
    // Each edit becomes a point at offset 0. The same ID may come twice, and then the order of the
    // list is the order of the points.
    for (const Edit& edit : edits) changes.Add(edit.id, 0, edit.value);
    // No buses at all, and by default no frames either: this is how VST 3 hosts hand over
    // parameters while nothing plays.
    ProcessData data{};
    data.numSamples = frames;
    data.inputParameterChanges = &changes;
    processor->process(&data);
  }

  Ref<IPlugView> OpenEditor(IPlugFrame* frame, uintptr_t window = 7) {
    plugin->makeEditor = [] { return std::make_unique<TestEditor>(); };
    auto view = Ref<IPlugView>::adopt(controller->createView("editor"));
    // The frame comes before the window, because the adapter may look for the host's run loop as
    // soon as it is attached.
    view->setFrame(frame);
    EXPECT_EQ(view->attached(reinterpret_cast<void*>(window), kPlatformTypeX11), kResultOk);
    return view;
  }
  // Valid only while an editor exists. Ask again after another one was opened.
  TestEditor& Editor() { return static_cast<TestEditor&>(*plugin->editor); }

  // Declared before the interfaces, so it is destroyed after them and an adapter that ends with
  // the fixture can still release it.
  Handler handler;
  TestPlugin* plugin;
  Ref<IComponent> component;
  Ref<IAudioProcessor> processor;
  Ref<IEditController> controller;
};

// ---- Start and end

TEST_F(Vst3Adapter, StartsAnewAfterItsEnd) {
  const int32_t parameters = controller->getParameterCount();
  EXPECT_EQ(handler.References(), 1u);
  component->terminate();
  // Terminating has to give the handler back, or the host could not end it.
  EXPECT_EQ(handler.References(), 0u);
  EXPECT_EQ(component->getBusCount(kAudio, kInput), 0);
  // A host may initialize the component and the controller one after the other without knowing
  // that they are one object, so the second call has to succeed as well.
  for (int half = 0; half < 2; ++half) EXPECT_EQ(component->initialize(nullptr), kResultOk);
  EXPECT_EQ(controller->getParameterCount(), parameters);
  EXPECT_EQ(component->getBusCount(kAudio, kInput), 2) << "with the side chain";
  EXPECT_EQ(component->getBusCount(kEvent, kOutput), 1);
}

TEST_F(Vst3Adapter, DoesNotPassForStartedAfterAFailure) {
  component->terminate();
  // The plug-in and its effect outlive terminate, so this reference stays good through all the
  // attempts below.
  bool& refuses = static_cast<MoodyEffect&>(plugin->effect).refuses;
  refuses = true;
  const ExpectedReport report("YAudioPluginVST3Adapter::initialize: no");
  EXPECT_NE(component->initialize(nullptr), kResultOk);
  // The second half must not answer that everything has been started when the first has just
  // failed.
  EXPECT_NE(controller->initialize(nullptr), kResultOk);
  refuses = false;
  EXPECT_EQ(component->initialize(nullptr), kResultOk);
}

TEST_F(Vst3Adapter, NegotiatesItsBuses) {
  constexpr SpeakerArrangement kMono = Speakers::kMono, kStereo = Speakers::kStereo;
  // One bit for each speaker: 0x3F has six channels and 0x3FF has ten, more than the eight that
  // the largest group here holds.
  constexpr SpeakerArrangement kWide = 0x3F, kWidest = 0x3FF;
  struct Case {
    size_t channelsPerGroup;
    SpeakerArrangement input, output;
    tresult answer;
    SpeakerArrangement newInput, newOutput;
  };
  // The rows run one after the other on the same plug-in, so each starts from what the last one
  // left. After mono, a refused arrangement gives stereo: a refusal goes back to the adapter's own
  // choice and doesn't keep the old one.
  for (const auto& [channelsPerGroup, input, output, answer, newInput, newOutput] : {
           Case{2, kStereo, kStereo, kResultOk, kStereo, kStereo},
           Case{2, kMono, kStereo, kResultOk, kMono, kStereo},
           Case{2, kMono, kMono, kResultOk, kMono, kMono},
           Case{2, kWide, kWide, kResultFalse, kStereo, kStereo},
           Case{2, kMono, kMono, kResultOk, kMono, kMono},
           Case{2, kStereo, kMono, kResultFalse, kStereo, kStereo},  // drops the right channel
           Case{8, kWide, kWide, kResultOk, kWide, kWide},
           Case{8, kWidest, kWidest, kResultFalse, Speakers::k80Music, Speakers::k80Music},
       }) {
    plugin->channelsPerGroup = static_cast<int32_t>(channelsPerGroup);
    plugin->inputNames.resize(2 * channelsPerGroup);
    plugin->outputNames.resize(channelsPerGroup);
    if (channelsPerGroup > 2) plugin->channelMode = YChannelMode::Surround;
    // Puts the new number of channels into force before the host asks for an arrangement.
    plugin->RestartProcessing();
    SpeakerArrangement in = input, out = output;
    // Names the main buses alone; the side chain isn't mentioned and must not make the call fail.
    EXPECT_EQ(processor->setBusArrangements(&in, 1, &out, 1), answer);
    // From here on, in and out hold what the adapter settled on, and the block below is built from
    // that and not from what was asked.
    processor->getBusArrangement(kInput, 0, &in);
    processor->getBusArrangement(kOutput, 0, &out);
    EXPECT_EQ(in, newInput);
    EXPECT_EQ(out, newOutput);

    // That is in force, up to the last channel.
    float sent[] = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f}, heard[8] = {};
    float *inputs[8], *outputs[8];
    for (int i = 0; i < 8; ++i) {
      inputs[i] = &sent[i];
      outputs[i] = &heard[i];
    }
    // The number of bits is the number of channels, so 0x3F makes a bus of 6.
    AudioBusBuffers inputBus{std::popcount(in), 0, inputs},
        outputBus{std::popcount(out), 0, outputs};
    ProcessData data{};
    data.numSamples = data.numInputs = data.numOutputs = 1;
    data.inputs = &inputBus;
    data.outputs = &outputBus;
    processor->process(&data);
    // From mono to stereo, the right output has to bring the only input, 0.1. With six channels,
    // the sixth has to bring 0.6.
    EXPECT_FLOAT_EQ(heard[outputBus.numChannels - 1], sent[inputBus.numChannels - 1]);
  }
  EXPECT_EQ(component->getBusCount(kEvent, kInput), 1);
}

TEST_F(Vst3Adapter, StartsFromSilenceAfterAPause) {
  // A block of silence after a loud one then still brings some of the loud sound, and that tells
  // whether the adapter has cleared it.
  plugin->SetUpsamplingFactor(2);  // holds sound back
  const auto goOn = [&] {
    plugin->Play(0.5f, 2048);
    processor->setProcessing(false);
    processor->setProcessing(true);
  };
  goOn();
  // Without a pause, nothing happens; on a busy machine there may have been one.
  const bool hadPause = !plugin->IsPlaying();
  // Close to the 0.5 played before means that stopping and starting at once kept the sound.
  const float heard = plugin->Play(0, 64);
  EXPECT_TRUE(heard > 0.4f || hadPause) << heard;
  plugin->Play(0.5f, 2048);
  // A start without a stop before it is no restart. The sound that is held back has to survive
  // this call and the end of processing below.
  processor->setProcessing(true);
  plugin->EndProcessing();  // as if time had passed
  EXPECT_GT(plugin->Play(0, 64), 0.4f) << "a slow render goes on";
  goOn();
  // Switching off doesn't wait for a pause: playing ends at once, and the next block starts from
  // silence.
  component->setActive(false);
  EXPECT_FALSE(plugin->IsPlaying()) << "nobody shall wait for another block";
  EXPECT_NEAR(plugin->Play(0, 64), 0, 1e-6);
}

// ---- Changes

TEST_F(Vst3Adapter, KeepsWhatTheHostSetsWhileNothingPlays) {
  constexpr ParamID kBypass = YAudioPluginVST3Adapter::kBypass;
  controller->setParamNormalized(kGain, 0.75);
  controller->setParamNormalized(kBypass, 1);
  // The fields of a row are parameters too; the index of each field serves as its ID for the host.
  const YMIDIAssignment& row = plugin->midi.controllers[2];
  const auto set = [&](const YParameterDescription& field, double value) {
    controller->setParamNormalized(static_cast<ParamID>(field.adapter->firstIndex), value);
  };
  set(row.enabled, 1);
  set(row.value, 0.25);
  // The controller gives back what the host has set, but the plug-in itself still has its old 0.5
  // until a state or a block brings a new value.
  EXPECT_EQ(controller->getParamNormalized(kGain), 0.75);
  EXPECT_EQ(plugin->parameters.GetParameter(kGain), 0.5)
      << "hosts echo here what has long changed again";
  host::Stream state;
  // The saved state has to contain the values that are still waiting, which the plug-in doesn't
  // know yet.
  component->getState(&state);
  // A block with samples is newer than what was waiting. Gain becomes 0.25 on both sides, and the
  // bypass that was never played falls back to 0.
  Process({{kGain, 0.25}}, 1);
  EXPECT_EQ(controller->getParamNormalized(kGain), 0.25);
  EXPECT_EQ(controller->getParamNormalized(kBypass), 0);
  // The same stream was just written, so reading has to begin at its start again.
  state.seek(0, 0, nullptr);
  component->setState(&state);
  EXPECT_EQ(plugin->parameters.GetParameter(kGain), 0.75);
  EXPECT_TRUE(plugin->bypass);
  EXPECT_TRUE(row.enabled.IsOn());
  EXPECT_EQ(row.value.number.value, 0.25);
  // Was not set by the host, so loading must leave it at its default.
  EXPECT_EQ(row.maxValue.number.value, 1);
}

TEST_F(Vst3Adapter, TakesTheLastValueOfEachParameterWithoutSamples) {
  // Gain comes twice with another parameter in between, so comparing neighbours alone wouldn't
  // find the last value.
  Process({{kGain, 0.25}, {YAudioPluginVST3Adapter::kBypass, 1}, {kGain, 0.75}});
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kGain), 0.75);
  EXPECT_EQ(controller->getParamNormalized(YAudioPluginVST3Adapter::kBypass), 1);
  // Exactly one half still counts as off.
  Process({{YAudioPluginVST3Adapter::kBypass, 0.5}});
  EXPECT_EQ(controller->getParamNormalized(YAudioPluginVST3Adapter::kBypass), 0);
}

TEST_F(Vst3Adapter, KeepsChangesUntilASetupEnds) {
  const auto meetSetup = [&](double gain) {
    // This thread holds the lock while the block runs on another. If the block waited for it, join
    // would not return; it has to keep the change and go on.
    const YLocker settingUp(plugin->setupLock);
    std::thread([&] { Process({{kGain, gain}}); }).join();
    // Shows that the value is still waiting, which needs a gain that differs from the present one.
    EXPECT_NE(plugin->parameters.GetParameter(kGain), gain);
  };
  meetSetup(0.25);
  // The first block after the set-up brings both, the gain that waited and its own change.
  Process({{kSteps, 0.5}});
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kGain), 0.25);
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kSteps), 0.5);

  // What was loaded since then is newer, be it a state or a preset.
  YXMLItem preset;
  plugin->StoreSettings(Saving(preset));
  // Saved with a gain of 0.25, then 0.75 is left waiting. Loading has to drop it, or the empty
  // block below would bring it back over the loaded value.
  meetSetup(0.75);
  plugin->StoreSettings(Loading(preset));
  Process({});
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kGain), 0.25);
}

TEST_F(Vst3Adapter, IgnoresOnlyTheEchoOfWhatItSends) {
  // Answers with a whole block from within the edit. The gain in it is an echo, the steps are a
  // real change.
  handler.onEdit = [&] { Process({{kGain, 0.9}, {kSteps, 0.9}}); };
  plugin->parameters.SendAutomation(kGain, 0.25);
  plugin->parameters.SendAutomation(plugin->parameters.GetParameterCount(), 0.25);
  EXPECT_THAT(handler.edits, ElementsAre(std::pair(kGain, 0.25)));
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kGain), 0.5);
  EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kSteps), 0.9);
}

TEST_F(Vst3Adapter, TellsHostsOfOtherChangesThanParameters) {
  // Those that hear of parameters alone hand back what they are told.
  const auto quiet = static_cast<ParamID>(plugin->GetQuietParameter());
  // Such a host sets what it hears, so the report has to carry the present value, 0.25, or it
  // would move the parameter.
  handler.onEdit = [&] { controller->setParamNormalized(quiet, handler.edits.back().second); };
  controller->setParamNormalized(quiet, 0.25);
  plugin->host->ReportChange();
  EXPECT_THAT(handler.edits, ElementsAre(std::pair(quiet, 0.25)));
  EXPECT_EQ(controller->getParamNormalized(quiet), 0.25);

  struct : Handler {
    struct : host::Lent<IComponentHandler2> {
      tresult setDirty(TBool state) override {
        isDirty = state;
        return kResultOk;
      }
      tresult requestOpenEditor(const char*) override { return kResultFalse; }
      tresult startGroupEdit() override { return kResultFalse; }
      tresult finishGroupEdit() override { return kResultFalse; }
      bool isDirty = false;
    } second;
    // Offers the second interface first and falls back to the plain handler, so the adapter finds
    // both through one object.
    tresult queryInterface(const char* id, void** object) override {
      return second.queryInterface(id, object) == kResultOk ? kResultOk
                                                            : Handler::queryInterface(id, object);
    }
  } modern;
  controller->setComponentHandler(&modern);
  plugin->host->ReportChange();
  EXPECT_TRUE(modern.second.isDirty);
  // With the better interface there, the detour through the quiet parameter must not be taken as
  // well.
  EXPECT_THAT(modern.edits, IsEmpty());
  // The second interface has its own count, and the adapter must not keep a reference to it after
  // the report.
  EXPECT_EQ(modern.second.References(), 0u);
  // The handler is a local variable, so the adapter has to let go of it before the test ends.
  controller->setComponentHandler(nullptr);
}

// ---- Blocks

TEST_F(Vst3Adapter, ReadsNoMoreThanABlockBrings) {
  // One channel, so that whoever reads a second one meets the sanitizer.
  std::vector<float> input(64, 0.5f), output(64);
  std::vector<float*> in{input.data()}, out{output.data()};
  // The second bus claims two channels but has no memory for them.
  AudioBusBuffers mono{1, 0, in.data()}, empty{2, 0, nullptr}, result{1, 0, out.data()};
  ProcessData data{};
  data.numSamples = 64;
  data.numOutputs = 1;
  data.outputs = &result;
  const auto play = [&](int32_t buses, AudioBusBuffers* bus) {
    data.numInputs = buses;
    data.inputs = bus;
    // Filled with a value that no case expects, so that an output that isn't written can't pass
    // for silence.
    std::fill(output.begin(), output.end(), 9.0f);
    EXPECT_EQ(processor->process(&data), kResultOk);
    return output.back();
  };
  EXPECT_NEAR(play(1, &mono), 0.5, 1e-6);
  EXPECT_NEAR(play(1, &empty), 0, 1e-6);
  EXPECT_NEAR(play(0, nullptr), 0, 1e-6);
  data.numOutputs = 0;
  data.outputs = nullptr;
  // Without an output nothing is written, so only the answer inside play counts here.
  play(1, &mono);
  EXPECT_EQ(processor->process(nullptr), kInvalidArgument);
}

TEST_F(Vst3Adapter, TakesNotesAndShortMessages) {
  struct Listener : YMIDIProcessor {
    void ProcessNote(const YMIDINote& note) override {
      notes.emplace_back(note.channel, note.note, note.on);
      time = note.time;
    }
    void ProcessProgramChange(int32_t, double, uint8_t, uint8_t program) override {
      programs.push_back(program);
    }
    std::vector<std::tuple<int, int, bool>> notes;
    std::vector<int> programs;
    double time = 0;
  } listener;
  plugin->children.push_back(&listener);

  host::EventList events;
  Event event{};
  event.sampleOffset = 22050;
  event.noteOn = {2, 60, 0, 0.5f, 0, -1};
  events.addEvent(&event);
  // One above the highest MIDI note, so it has to be dropped and the listener hears 60 alone.
  event.noteOn.pitch = 128;
  events.addEvent(&event);
  // Messages end where their memory does.
  const std::vector<uint8_t> program{0xC0, 5}, status{0xC0};
  // The three messages have 2, 1 and 0 bytes. The first gives program 5, the second lacks its data
  // byte and gives 0, and the empty one gives nothing.
  event.type = Event::kDataEvent;
  for (const DataEvent& message : {DataEvent{2, 0, program.data()}, DataEvent{1, 0, status.data()},
                                   DataEvent{0, 0, nullptr}}) {
    event.data = message;
    events.addEvent(&event);
  }
  ProcessData data{};
  data.numSamples = 1;
  data.inputEvents = &events;
  ProcessContext context{};
  context.state = ProcessContext::kProjectTimeMusicValid | ProcessContext::kTempoValid;
  // At 120 beats a minute and 44100 Hz, offset 22050 is half a second or one beat, so the note is
  // due at 8 + 1 = 9.
  context.projectTimeMusic = 8;
  context.tempo = 120;
  data.processContext = &context;
  plugin->wantsTime = true;
  processor->process(&data);
  EXPECT_EQ(listener.time, 9);
  EXPECT_THAT(listener.notes, ElementsAre(FieldsAre(2, 60, true)));
  EXPECT_THAT(listener.programs, ElementsAre(5, 0));
}

TEST_F(Vst3Adapter, TakesEachMoveOfAControllerAmongTheNotes) {
  struct Listener : YMIDIProcessor {
    void ProcessNote(const YMIDINote& note) override { Add(note.offset, note.on ? "on" : "off"); }
    bool ProcessMIDIController(int32_t offset, double, uint8_t, uint8_t number,
                               double value) override {
      Add(offset, std::to_string(number) + (value > 0.5 ? " down" : " up"));
      return true;
    }
    void ProcessPitchBend(int32_t offset, double, uint8_t, double) override { Add(offset, "bend"); }
    void Add(int32_t offset, const std::string& what) {
      events += std::to_string(offset) + " " + what + ", ";
    }
    std::string events;
  } listener;
  plugin->children.push_back(&listener);
  // VST 3 has no controller events for the input; hosts send them as changes of parameters, here
  // with one ID for each controller number.
  constexpr ParamID kSwitch = YAudioPluginVST3Adapter::kFirstController + 65;
  constexpr ParamID kBend = YAudioPluginVST3Adapter::kFirstController + kPitchBend;
  host::ParameterChanges changes;
  // Points of one parameter come in order, but the bend at 20 sits in a queue of its own, so the
  // adapter has to merge by offset. The two points at 30 both count, and at 10 the switch comes
  // before the note.
  changes.Add(kSwitch, 10, 1);
  changes.Add(kSwitch, 30, 0);
  changes.Add(kSwitch, 30, 1);
  changes.Add(kSwitch, 90, 0);
  changes.Add(kBend, 20, 1);
  host::EventList events;
  Event event{};
  event.noteOn = {0, 60, 0, 0.5f, 0, -1};
  for (const int32_t offset : {10, 40}) {
    event.sampleOffset = offset;
    events.addEvent(&event);
  }
  ProcessData data{};
  data.numSamples = 100;
  data.inputParameterChanges = &changes;
  data.inputEvents = &events;
  processor->process(&data);
  EXPECT_EQ(listener.events, "10 65 down, 10 on, 20 bend, 30 65 up, 30 65 down, 40 on, 90 65 up, ");

  // Also while another thread changes the set-up, or the host stands still.
  listener.events.clear();
  const YLocker settingUp(plugin->setupLock);
  // Ordinary parameters wait for the set-up to end; controllers must not, or a pedal that goes
  // down and up at once would be lost.
  std::thread([&] { Process({{kSwitch, 1}, {kSwitch, 0}}); }).join();
  EXPECT_EQ(listener.events, "0 65 down, 0 65 up, ");
}

TEST_F(Vst3Adapter, SendsNotesWithTheNextBlock) {
  constexpr uint8_t kController[4] = {0xB0, 64, 127, 0};
  plugin->GenerateNote(12, 3, 64, 1, true);
  // Sits between the notes but doesn't come out: two events are expected and not three.
  plugin->GenerateMIDIEvent(12, kController);
  plugin->GenerateNote(12, 3, 64, 1, false);
  float sample = 0;
  float* channels[] = {&sample, &sample};
  AudioBusBuffers bus{2, 0, channels};
  host::EventList events;
  ProcessData data{};
  data.numSamples = data.numOutputs = 1;
  data.outputs = &bus;
  data.outputEvents = &events;
  // The second block has nothing more to send; an event that is repeated would raise the count
  // above 2.
  for (int block = 0; block < 2; ++block) processor->process(&data);
  // Stops the test here if events are missing, as the next lines read both.
  ASSERT_EQ(events.Events().size(), 2u);
  const Event &on = events.Events()[0], &off = events.Events()[1];
  EXPECT_EQ(on.sampleOffset, 12);
  EXPECT_EQ(on.type, Event::kNoteOnEvent);
  EXPECT_EQ(off.type, Event::kNoteOffEvent);
  EXPECT_EQ(std::tuple(on.noteOn.channel, on.noteOn.pitch, on.noteOn.velocity, on.noteOn.noteId),
            std::tuple(3, 64, 1, -1));
}

TEST_F(Vst3Adapter, ReportsLatencyWhereHostsTakeIt) {
  plugin->effect.latency = 100;
  component->setActive(true);
  EXPECT_THAT(handler.restarts, IsEmpty()) << "the host asks by itself after that";
  EXPECT_EQ(processor->getLatencySamples(), 100u);
  plugin->effect.latency = 50;
  // Outside of a block, the report goes out within the call itself.
  plugin->InitProcessing();
  EXPECT_THAT(handler.restarts, ElementsAre(kLatencyChanged));

  // A preset inside a block: hosts ask for value texts on the thread that may hear of it.
  plugin->effect.latency = 75;
  // Changes the latency on the audio side. The host must not hear of it from inside process, so
  // the report has to wait for a call or a timer on the right thread.
  plugin->effect.onBlock = [&](auto&, const float* const*, int) { plugin->InitProcessing(); };
  float samples[2] = {};
  float* channels[] = {&samples[0], &samples[1]};
  AudioBusBuffers bus{};
  bus.numChannels = 2;
  bus.channelBuffers32 = channels;
  ProcessData data{};
  data.numSamples = data.numInputs = data.numOutputs = 1;
  data.inputs = data.outputs = &bus;
  processor->process(&data);
  EXPECT_EQ(handler.restarts.size(), 1u);
  char16_t text[128];
  // The text itself doesn't matter; the call gives the adapter its chance to report.
  controller->getParamStringByValue(kGain, 0, text);
  EXPECT_EQ(handler.restarts.size(), 2u);

  // The open editor is there, too.
  host::EditorFrame frame;
  const Ref<IPlugView> view = OpenEditor(&frame);
  plugin->effect.latency = 25;
  // The hook is still in place, so this block finds the latency of 25. This time the editor's run
  // loop has to deliver the news, without another call from the host.
  processor->process(&data);
  EXPECT_EQ(handler.restarts.size(), 2u);
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (handler.restarts.size() < 3 && std::chrono::steady_clock::now() < end) {
    frame.loop.Run(std::chrono::milliseconds(100));
  }
  EXPECT_EQ(handler.restarts.size(), 3u);
  view->removed();
}

/// Takes a state as some hosts' streams do.
struct OddStream : host::Lent<IBStream> {
  enum Kind { kWhole, kPieces, kLeavesCountAlone, kFull, kBroken };
  explicit OddStream(Kind how) : kind(how) {}

  tresult read(void*, int32_t, int32_t*) override { return kResultFalse; }
  tresult write(void* buffer, int32_t size, int32_t* written) override {
    if (kind == kBroken) return kInternalError;
    // Takes at most 100 bytes and says so; the writer has to go on with the rest.
    if (kind == kPieces) size = std::min(size, 100);
    // Takes nothing but reports success. A writer that repeats until all is written must notice
    // that there is no progress.
    if (kind == kFull) size = 0;
    content.append(static_cast<char*>(buffer), static_cast<size_t>(size));
    // One kind takes everything without saying how much, so the writer can't rely on the count
    // being set.
    if (kind != kLeavesCountAlone) *written = size;
    return kResultOk;
  }
  tresult seek(int64_t, int32_t, int64_t*) override { return kNotImplemented; }
  tresult tell(int64_t*) override { return kNotImplemented; }

  Kind kind;
  std::string content;
};

// A window that waits for an answer runs the host's loop, and the user may remove the plug-in
// there.
TEST_F(Vst3Adapter, LivesUntilTheCallThatClosedItEnds) {
  host::EditorFrame frame;
  Ref<IPlugView> view = OpenEditor(&frame);
  TestEditor& editor = Editor();
  // Empty until the messages have run, which is how the loop below tells "not yet" from "no longer
  // alive".
  std::optional<bool> lived;
  // Releases the last references while the adapter is still further up the call stack. The check
  // after that needs the editor to exist and its window to be gone.
  editor.onMessages = [&] {
    component->terminate();
    view = {};
    controller = {};
    processor = {};
    component = {};
    lived = plugin->editor.get() == &editor && editor.hostWindow == 0;
  };
  while (!lived) frame.loop.Run(std::chrono::milliseconds(100));
  EXPECT_TRUE(*lived);
  // Nothing of the editor may stay registered, or the host's loop would later call an object that
  // is gone.
  EXPECT_EQ(frame.loop.Registered(), 0u);
}

// Hosts count references wherever they meet an object, also while it is ending.
TEST_F(Vst3Adapter, EndsOnceThoughTheHostHoldsItForAMoment) {
  struct Loop : host::Lent<IRunLoop> {
    tresult registerEventHandler(IEventHandler*, int) override { return kResultOk; }
    tresult unregisterEventHandler(IEventHandler* gone) override {
      // Takes a reference and drops it while the handler is ending. The count falls to zero a
      // second time, and that must not end the object again.
      const Ref<IEventHandler> held(gone);
      ++ends;
      return kResultOk;
    }
    tresult registerTimer(ITimerHandler*, uint64_t) override { return kResultOk; }
    tresult unregisterTimer(ITimerHandler*) override { return kResultOk; }
    int ends = 0;
  } loop;
  struct Frame : host::Lent<IPlugFrame> {
    explicit Frame(Loop& lent) : loop(lent) {}
    tresult queryInterface(const char* id, void** object) override {
      // The run loop is found by asking the frame for it, as VST 3 does on Linux.
      return loop.queryInterface(id, object);
    }
    tresult resizeView(IPlugView*, ViewRect*) override { return kResultFalse; }
    Loop& loop;
  } frame(loop);
  // The returned view is dropped at once and without removed, so its end has to unregister by
  // itself, and once.
  OpenEditor(&frame);
  EXPECT_EQ(loop.ends, 1);

  int ends = 0;
  // Keeps a plain pointer, since a reference held here would prevent the very end that the test
  // waits for.
  handler.onEnd = [&, ending = component.get()] {
    const Ref<IComponent> held(ending);
    ++ends;
  };
  const Ref<IPlugView> forgotten = OpenEditor(&frame);
  // Leaves an edit open, so the adapter has to tell the handler of its end on the way out, and the
  // hook above runs in the middle of that.
  plugin->parameters.HoldParameter(kGain);
  controller = {};
  processor = {};
  component = {};
  EXPECT_EQ(ends, 1);
}

// ---- The editor

TEST_F(Vst3Adapter, MovesItsEditorToTheWindowThatTheHostOpensLast) {
  const Ref<IPlugView> before = OpenEditor(nullptr, 1), after = OpenEditor(nullptr, 2);
  // This comes late, when the editor has already moved to the second window. Only the view that
  // has the editor may close it.
  before->removed();
  EXPECT_EQ(Editor().hostWindow, 2u);
  after->removed();
  EXPECT_EQ(Editor().hostWindow, 0u);
}

TEST_F(Vst3Adapter, TakesTheSizeThatTheHostHasRoomFor) {
  // The order matters: the first two are the hosts that call onSize, and resizeView tells them
  // apart from the others with a comparison.
  enum Host { kHasLessRoom, kTellsOldSize, kTellsNothing, kRefuses };
  struct Frame : host::Lent<IPlugFrame> {
    explicit Frame(Host which) : kind(which) {}
    tresult resizeView(IPlugView* view, ViewRect* wanted) override {
      // Grants the width that is asked for but only 700 in height.
      ViewRect given{0, 0, wanted->right, 700};
      if (kind == kTellsOldSize) view->getSize(&given);
      if (kind <= kTellsOldSize) view->onSize(&given);
      return kind == kRefuses ? kResultFalse : kResultOk;
    }
    Host kind;
  };
  for (const Host host : {kHasLessRoom, kTellsOldSize, kTellsNothing, kRefuses}) {
    Frame frame(host);
    const Ref<IPlugView> view = OpenEditor(&frame);
    Editor().size = {800, 600};
    // A host that tells the old size, or none, has still agreed, so the editor gets the size it
    // asked for. With less room, 1000 by 900 becomes 1000 by 700, and the second request changes
    // nothing but still succeeds.
    for (const int32_t height : {900, 950}) {  // the second time, it has all the room that there is
      EXPECT_EQ(plugin->ResizeEditor({1000, height}), host != kRefuses);
      EXPECT_EQ(Editor().size, host == kHasLessRoom ? (YEditorSize{1000, 700})
                               : host == kRefuses   ? (YEditorSize{800, 600})
                                                    : (YEditorSize{1000, height}))
          << host;
    }
    view->removed();
    // The frame ends with this pass, so the view has to forget it before.
    view->setFrame(nullptr);
  }
}

TEST_F(Vst3Adapter, ServesAnEditorWithoutARunLoopOnItsThreadAlone) {
  const Ref<IPlugView> view = OpenEditor(nullptr);
  EXPECT_EQ(Editor().runs, 1) << "it can be seen at once";
  // From now on the adapter can tell the editor's thread from others: the same call leaves the
  // editor alone on another thread and runs it on this one.
  YSetUserInterfaceThread(std::this_thread::get_id());
  std::thread([&] { controller->getParamNormalized(kGain); }).join();
  EXPECT_EQ(Editor().runs, 1);
  controller->getParamNormalized(kGain);
  EXPECT_EQ(Editor().runs, 2);
  // The setting belongs to no object, so it would otherwise stay in force for the tests that
  // follow.
  YSetUserInterfaceThread({});
}

// ---- State

TEST_F(Vst3Adapter, SavesAWholeStateOrSaysThatItFailed) {
  OddStream whole(OddStream::kWhole);
  ASSERT_EQ(component->getState(&whole), kResultOk);
  for (const auto kind : {OddStream::kPieces, OddStream::kLeavesCountAlone}) {
    OddStream stream(kind);
    EXPECT_EQ(component->getState(&stream), kResultOk);
    // Compares the content and not just the answer, since a state in pieces could be cut short or
    // written twice.
    EXPECT_EQ(stream.content, whole.content);
  }
  for (const auto kind : {OddStream::kFull, OddStream::kBroken}) {
    OddStream stream(kind);
    EXPECT_NE(component->getState(&stream), kResultOk);
  }
  EXPECT_EQ(component->getState(nullptr), kInvalidArgument);
}

TEST_F(Vst3Adapter, LeavesSettingsAloneWhenItCannotReadTheNewOnes) {
  host::Stream whole;
  component->getState(&whole);
  // Set after the state was saved, so even a half of that state, if it were applied, would show as
  // a changed gain.
  plugin->parameters.SetParameter(kGain, 0.25);
  const ExpectedReport report("YAudioPluginVST3Adapter::setState");
  for (const auto& [state, answer] :
       {std::pair{std::string(), kResultOk},
        {"no state", kResultFalse},
        {" ", kResultFalse},
        {"<settings parametergain=\"3\"", kResultFalse},
        {whole.Content().substr(0, whole.Content().size() / 2), kResultFalse}}) {
    host::Stream stream(state);
    EXPECT_EQ(component->setState(&stream), answer) << state;
    EXPECT_DOUBLE_EQ(plugin->parameters.GetParameter(kGain), 0.25) << state;
  }
}

}  // namespace
