/*
 * Presents one plug-in to a VST 3 host as processor and edit controller in a single object.
 * `process` applies parameter changes first, then takes the transport, then merges notes and
 * controllers by time, and after that runs the audio and sends the plug-in's events. `told_` holds
 * values that the host has set on the controller side and that no block has brought yet; reading
 * and saving prefer them. The mark of the block thread decides whether a value leaves through the
 * block's output or through the host's component handler. A new latency waits in a flag until a
 * call can report it.
 */
#include "plugin/hosts/vst3_adapter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>

#include "core/thread.h"
#include "io/xml/xml_item.h"
#include "platform/vst/text.h"
#include "plugin/hosts/vst3_view.h"
#include "text/exception.h"

using namespace Vst3;

namespace {

// Reserved for controllers and outgoing events, so that a block with no more than these allocates
// nothing.
constexpr size_t kUsualEvents = 256;

/// Hosts deliver MIDI controllers as changes of parameters that stand for them.
bool IsController(ParamID id) {
  return id >= YAudioPluginVST3Adapter::kFirstController &&
         id < YAudioPluginVST3Adapter::kFirstController + YAudioPluginVST3Adapter::kControllers;
}

// An incomplete last group doesn't count: 7 names in groups of 2 give 3.
int32_t CountGroups(const std::vector<YString>& names, int32_t channelsPerGroup) {
  return static_cast<int32_t>(names.size()) / channelsPerGroup;
}

/// The most loudspeakers among the buses that a host proposes.
int32_t CountSpeakers(const SpeakerArrangement* buses, int32_t count) {
  int32_t most = 0;
  // An arrangement has one bit for each loudspeaker, so 0b11 counts as 2. Without a list the
  // result is 0.
  for (int32_t i = 0; buses && i < count; ++i) most = std::max(most, std::popcount(buses[i]));
  return most;
}

/// `width` pointers for each of the plug-in's groups; null where the host passes nothing.
void CollectChannels(const AudioBusBuffers* buses, int32_t count, int32_t groups, int32_t width,
                     float** channels) {
  // Everything starts as null, because the host may pass fewer buses or channels than the plug-in
  // has. With two groups of width 2 and a single mono bus, the result is its channel followed by
  // three nulls.
  std::fill_n(channels, width * groups, nullptr);
  for (int32_t group = 0; buses && group < std::min(count, groups); ++group) {
    const AudioBusBuffers& bus = buses[group];
    if (bus.channelBuffers32) {
      std::copy_n(bus.channelBuffers32, std::clamp(bus.numChannels, 0, width),
                  channels + width * group);
    }
  }
}

}  // namespace

// `told_` has one place more than there are parameters; the last one belongs to the bypass.
// `changes_` gets the same room, enough for one waiting change of each, and `TakeChanges` does not
// let it grow beyond that.
YAudioPluginVST3Adapter::YAudioPluginVST3Adapter(std::unique_ptr<YHostedPlugin> hosted)
    : hosted_(std::move(hosted)),
      plugin_(*hosted_->plugin),
      told_(static_cast<size_t>(plugin_.parameters.GetParameterCount()) + 1) {
  for (std::atomic<double>& value : told_) value = kNoValue;
  changes_.reserve(static_cast<size_t>(plugin_.parameters.GetParameterCount()) + 1);
  controllerEvents_.reserve(kUsualEvents);
  outputEvents_.reserve(kUsualEvents);
}

YAudioPluginVST3Adapter::~YAudioPluginVST3Adapter() {
  // The host may hold a view longer than this object, so the views are cut off from it first.
  for (const Ref<YEditor>& view : GetViews()) view->Disconnect();
}

tresult YAudioPluginVST3Adapter::queryInterface(const char* id, void** object) {
  if (!id || !object) return AudioEffect::queryInterface(id, object);
  // Each interface has its own address within the object, so the pointer must be cast to exactly
  // the one asked for before it is stored as `void*`.
  if (IEditController::iid == id) {
    *object = static_cast<IEditController*>(this);
  } else if (IMidiMapping::iid == id) {
    *object = static_cast<IMidiMapping*>(this);
  } else {
    return AudioEffect::queryInterface(id, object);
  }
  // The caller receives a reference of its own and has to release it. For the other interfaces the
  // base class sees to that.
  addRef();
  return kResultOk;
}

// ---- Start and end

tresult YAudioPluginVST3Adapter::initialize(FUnknown* context) {
  // Hosts initialize the object twice, once as each of its halves.
  const tresult result = AudioEffect::initialize(context);
  // The base class answers `kResultFalse` when it is already initialized. For the second half that
  // is a success, and the set-up below must not run again.
  if (result != kResultOk) return result == kResultFalse ? kResultOk : result;
  const bool started = guarded("YAudioPluginVST3Adapter::initialize", false, [&] {
    plugin_.hostInterfaceName = "VST3";
    plugin_.host = this;
    inputArrangement_ = outputArrangement_ = Speakers::kStereo;
    // Needs the two arrangements from the line above, as the buses are built with them.
    SetupBusses();
    if (plugin_.acceptsMIDI) addEventInput(u"Midi In");
    if (plugin_.producesMIDI) addEventOutput(u"Midi Out");
    // The parameters may still be there from an earlier start, and must not be added twice.
    if (EditControllerEx1::getParameterCount() == 0) RegisterParameters();
    // A rate to begin with, until `setupProcessing` brings the host's own.
    plugin_.SetSampleRate(44100);
    plugin_.SetChannelCounts(-1, -1);  // all, until the host says otherwise
    plugin_.RestartProcessing();
    return true;
  });
  if (started) return kResultOk;
  // The second call must not pass for a success either.
  terminate();
  return kInternalError;
}

tresult YAudioPluginVST3Adapter::terminate() {
  // Its open windows end, and with them the calls that wait for their answers.
  for (const Ref<YEditor>& view : GetViews()) view->removed();
  // From here on the methods that report to the host find no handler and return without a call.
  setComponentHandler(nullptr);
  return AudioEffect::terminate();
}

// Builds one bus for each group of channels. It starts by removing what exists, since
// `setBusArrangements` calls it again for a new layout.
void YAudioPluginVST3Adapter::SetupBusses() {
  removeAudioBusses();
  const int32_t inputs = CountGroups(plugin_.inputNames, plugin_.channelsPerGroup);
  const int32_t outputs = CountGroups(plugin_.outputNames, plugin_.channelsPerGroup);
  if (inputs == 1 || inputs == 2) addAudioInput(u"Stereo In", inputArrangement_);
  // The 0 leaves out the flag for a bus that is active by default, so the host has to switch the
  // side chain on.
  if (inputs == 2) addAudioInput(u"Sidechain", inputArrangement_, kAux, 0);
  if (outputs == 1) addAudioOutput(u"Stereo Out", outputArrangement_);
  // The loop does nothing for a single group, which has its name without a number; three groups
  // give "Stereo Out 1" to "Stereo Out 3".
  for (int32_t k = 1; outputs > 1 && k <= outputs; ++k) {
    addAudioOutput(("Stereo Out " + YString::FromInteger(k)).ToStdWide(), outputArrangement_);
  }
}

// The ID of a plug-in parameter is its index, and the conversions between the two everywhere else
// depend on that. A switch gets a step count of 1, which means two states; 0 means a continuous
// value.
void YAudioPluginVST3Adapter::RegisterParameters() {
  for (int32_t i = 0; i < plugin_.parameters.GetParameterCount(); ++i) {
    const bool isSwitch = plugin_.parameters.GetParameterType(i) == YAutomationType::Switch;
    addParameter(plugin_.parameters.GetParameterID(i).ToStdWide(), isSwitch,
                 static_cast<float>(plugin_.parameters.GetParameterDefaultValue(i)), kCanAutomate,
                 static_cast<ParamID>(i));
  }
  addParameter(u"Bypass", 1, 0, kCanAutomate | kIsBypass, kBypass);
  // Names count from 1 but IDs from 0, so "Controller 1" has the ID `kFirstController`. Without
  // flags, hosts don't offer these for automation.
  for (int controller = 0; controller < kControllers; ++controller) {
    addParameter(("Controller " + YString::FromInteger(controller + 1)).ToStdWide(), 0, 0, 0,
                 kFirstController + static_cast<ParamID>(controller));
  }
}

// ---- State

tresult YAudioPluginVST3Adapter::getState(IBStream* stream) {
  if (!stream) return kInvalidArgument;
  return guarded("YAudioPluginVST3Adapter::getState", tresult{kInternalError}, [&]() -> tresult {
    // Values that the host has set but no block has brought are missing in the plug-in. They are
    // written over its own in the document, so that a save right after a change holds the change.
    const YDataBlock state = StoreHostState(plugin_, [&](YXMLItem& settings) {
      for (int32_t i = 0; i < plugin_.parameters.GetParameterCount(); ++i) {
        const double told = told_[static_cast<size_t>(i)];
        if (told != kNoValue) plugin_.parameters.StoreParameterAt(i, told, settings);
      }
      if (told_.back() != kNoValue) settings.SetAttributeInt("Bypass", told_.back() > 0.5);
    });
    for (size_t done = 0; done < state.Size();) {
      // Some hosts leave the count alone when they have taken everything.
      const auto wanted = static_cast<int32_t>(state.Size() - done);
      int32_t written = wanted;
      const tresult result =
          stream->write(const_cast<uint8_t*>(state.Data()) + done, wanted, &written);
      if (result != kResultOk) return result;
      // A stream that takes nothing without an error would keep the loop going forever. A partial
      // write is fine: with 600 of 1000 bytes taken, the next round offers 400.
      if (written <= 0) return kResultFalse;
      done += static_cast<size_t>(std::min(written, wanted));
    }
    return kResultOk;
  });
}

tresult YAudioPluginVST3Adapter::setState(IBStream* stream) {
  if (!stream) return kInvalidArgument;
  return guarded("YAudioPluginVST3Adapter::setState", tresult{kResultFalse}, [&]() -> tresult {
    std::vector<uint8_t> state;
    uint8_t piece[1024];
    for (;;) {
      // The count starts at 0, so a read that leaves it alone ends the loop.
      int32_t count = 0;
      stream->read(piece, sizeof piece, &count);
      if (count <= 0) break;
      state.insert(state.end(), piece, piece + std::min<int32_t>(count, sizeof piece));
    }
    if (state.empty()) return kResultOk;
    LoadHostState(plugin_, YDataBlock(std::move(state)));
    // Comes after the loading, which throws for bytes without settings and so keeps the told
    // values. Once new settings are in, the old values would hide them from `GetPresentValue`.
    ForgetTold();
    ReportPendingLatency();
    return kResultOk;
  });
}

// ---- Set-up

tresult YAudioPluginVST3Adapter::setActive(TBool state) {
  if (!state) {
    plugin_.EndProcessing();
    return kResultOk;
  }
  // The host asks for the latency by itself once the plug-in is active.
  isActivating_ = true;
  guarded("YAudioPluginVST3Adapter::setActive", [&] { plugin_.RestartProcessing(); });
  isActivating_ = false;
  latencyPending_ = false;
  return kResultOk;
}

tresult YAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup) {
  if (!setup) return kInvalidArgument;
  guarded("YAudioPluginVST3Adapter::setupProcessing", [&] {
    // NaN fails this test too. The plug-in keeps its whole set-up then, while the base class still
    // receives the new one.
    if (!(setup->sampleRate > 100)) return;
    // Rounds to whole numbers, so 44099.99 becomes 44100.
    plugin_.SetSampleRate(std::floor(setup->sampleRate + 0.5));
    plugin_.SetMaximumBlockSize(setup->maxSamplesPerBlock);
    plugin_.rendersOffline = setup->processMode == kOffline;
    plugin_.RestartProcessing();
  });
  return AudioEffect::setupProcessing(setup);
}

tresult YAudioPluginVST3Adapter::setBusArrangements(SpeakerArrangement* inputs, int32_t numInputs,
                                                    SpeakerArrangement* outputs,
                                                    int32_t numOutputs) {
  return guarded(
      "YAudioPluginVST3Adapter::setBusArrangements", tresult{kResultFalse}, [&]() -> tresult {
        // The first bus of a side stands for all of them, since `SetupBusses` gives each bus of a
        // side the same arrangement.
        SpeakerArrangement input = inputs && numInputs > 0 ? inputs[0] : inputArrangement_;
        SpeakerArrangement output = outputs && numOutputs > 0 ? outputs[0] : outputArrangement_;
        // An unchanged layout leaves the buses as they are.
        if (input == inputArrangement_ && output == outputArrangement_) return kResultOk;

        // What is too wide for the plug-in turns into its own proposal, which the host reads
        // afterwards. So do fewer outputs than inputs, which would drop a channel.
        const int32_t most = plugin_.channelsPerGroup;
        int32_t inputChannels = CountSpeakers(inputs, numInputs);
        int32_t outputChannels = CountSpeakers(outputs, numOutputs);
        const SpeakerArrangement proposal = most > 2 ? Speakers::k80Music : Speakers::kStereo;
        if (inputChannels > most) input = proposal;
        if (outputChannels > most) output = proposal;
        // For a stereo plug-in, six channels in and two out make the input stereo, and the answer
        // is false with 2 and 2. Stereo in and mono out turns the output into stereo, again with
        // false. Mono in and stereo out is taken as it is, with 1 and 2.
        const bool drops = std::popcount(input) > std::popcount(output);
        if (drops) output = input;
        const bool accepts = inputChannels <= most && outputChannels <= most && !drops;
        if (!accepts) {
          inputChannels = std::popcount(input);
          outputChannels = std::popcount(output);
        }
        inputArrangement_ = input;
        outputArrangement_ = output;
        SetupBusses();
        plugin_.SetChannelCounts(inputChannels, outputChannels);
        return accepts ? kResultOk : kResultFalse;
      });
}

/// Some hosts call it on the audio thread, and others each time the user plays. Only an end counts:
/// whoever just repeats that he is processing may be in the middle of a slow render.
tresult YAudioPluginVST3Adapter::setProcessing(TBool state) {
  if (!state) plugin_.NoteInterruption();
  return AudioEffect::setProcessing(state);
}

uint32_t YAudioPluginVST3Adapter::getLatencySamples() {
  return static_cast<uint32_t>(plugin_.ComputeLatency());
}

uint32_t YAudioPluginVST3Adapter::getTailSamples() {
  // The plug-in says with a negative tail that it doesn't end, and VST 3 has the largest number
  // for that.
  constexpr uint32_t kEndless = 0xFFFFFFFF;
  const int32_t tail = plugin_.GetTailSamples();
  return tail < 0 ? kEndless : static_cast<uint32_t>(tail);
}

// ---- Blocks

tresult YAudioPluginVST3Adapter::process(ProcessData* data) {
  if (!data) return kInvalidArgument;
  guarded("YAudioPluginVST3Adapter::process", [&] {
    // The mark covers the whole call, so a value that the plug-in sends while changes or events
    // are applied goes to `blockOutput_` as well.
    const YBlockThread::Scope inBlock(blockThread_);
    // It may be null, and it is good for this call alone; `SendValue` looks at it just on the
    // marked thread.
    blockOutput_ = data->outputParameterChanges;
    // This has to precede the new changes. A call without samples leaves the told values, except
    // those of parameters that it changes.
    if (data->numSamples > 0) ForgetTold();
    // A call without samples delivers changes while the host stands still.
    ApplyChanges(data->inputParameterChanges);
    const bool hasSamples = data->numSamples > 0;
    if (hasSamples && data->processContext) TakeTransport(*data->processContext);
    // Controllers are passed on even without samples, notes are not.
    TakeEvents(data->inputParameterChanges, hasSamples ? data->inputEvents : nullptr);
    if (!hasSamples) return;
    if (data->numInputs == 0 && data->numOutputs == 0) return;
    ProcessAudio(*data);
    if (data->outputEvents) SendEvents(*data->outputEvents);
  });
  return kResultOk;
}

void YAudioPluginVST3Adapter::ApplyChanges(IParameterChanges* changes) {
  // The audio thread must not wait for a set-up on another thread. When the lock is taken, the
  // changes gather in `changes_`, and a later call applies them.
  const YTryLocker setup(plugin_.setupLock);
  // What still waits is older than settings that were loaded meanwhile.
  const uint32_t loads = plugin_.settingsLoads;
  if (std::exchange(settingsLoads_, loads) != loads) changes_.clear();
  if (changes) TakeChanges(*changes);
  if (!setup || changes_.empty()) return;
  // Held across the whole list, so that no other holder of this lock sees half of the changes.
  const YLocker processing(plugin_.processingLock);
  for (const Change& change : changes_) {
    // Each change has its own guard: one that fails doesn't keep the others from being applied,
    // and the list is still cleared afterwards.
    guarded("YAudioPluginVST3Adapter::ApplyParameterChange",
            [&] { ApplyParameterChange(change.id, change.value); });
  }
  changes_.clear();
}

void YAudioPluginVST3Adapter::TakeChanges(IParameterChanges& changes) {
  for (int32_t i = 0; i < changes.getParameterCount(); ++i) {
    IParamValueQueue* queue = changes.getParameterData(i);
    // Controllers are left to `TakeControllers`, which needs all their points.
    if (!queue || IsController(queue->getParameterId())) continue;
    // A block has one value for each parameter: the last.
    int32_t offset = 0;
    double value = 0;
    if (queue->getPoint(queue->getPointCount() - 1, &offset, &value) != kResultOk) continue;
    const ParamID id = queue->getParameterId();
    // A change that still waits is overwritten in its place: if parameter 5 waits with 0.2 and now
    // gets 0.7, one entry with 0.7 remains. A new entry is added while there is reserved room, so
    // nothing is allocated here.
    const auto kept = std::find_if(changes_.begin(), changes_.end(),
                                   [&](const Change& change) { return change.id == id; });
    if (kept != changes_.end()) {
      kept->value = value;
    } else if (changes_.size() < changes_.capacity()) {
      changes_.push_back({id, value});
    }
  }
}

void YAudioPluginVST3Adapter::ApplyParameterChange(ParamID id, double value) {
  if (id == sending_) return;  // the host hands back what the plug-in itself has just sent
  // The plug-in is about to have the value itself, and an older told one would hide it.
  if (std::atomic<double>* told = FindTold(id)) *told = kNoValue;
  if (id == kBypass) {
    plugin_.bypass = value > 0.5;
  } else if (id < kFirstController) {
    plugin_.parameters.SetParameterFromHost(static_cast<int32_t>(id), value);
  }
}

void YAudioPluginVST3Adapter::TakeTransport(const ProcessContext& context) {
  if (!plugin_.wantsTime) return;
  const auto has = [&](uint32_t bit) { return (context.state & bit) != 0; };
  YTransport& transport = plugin_.transport;
  // What the host doesn't mark as valid keeps its value from an earlier block, here and below.
  if (has(ProcessContext::kProjectTimeMusicValid)) transport.position = context.projectTimeMusic;
  if (has(ProcessContext::kTempoValid)) transport.tempo = context.tempo;
  if (has(ProcessContext::kTimeSigValid)) {
    transport.numerator = context.timeSigNumerator;
    transport.denominator = context.timeSigDenominator;
  }
  if (has(ProcessContext::kBarPositionValid)) {
    transport.barStart = SnapBarStart(context.barPositionMusic, context.timeSigDenominator);
  }
  const bool hasCycle =
      has(ProcessContext::kCycleActive) && context.cycleEndMusic - 1e-20 > context.cycleStartMusic;
  transport.cycleStart = hasCycle ? context.cycleStartMusic : -1;
  transport.cycleEnd = hasCycle ? context.cycleEndMusic : -1;
  playingState_.Update(transport, has(ProcessContext::kPlaying));
}

void YAudioPluginVST3Adapter::TakeEvents(IParameterChanges* changes, IEventList* events) {
  controllerEvents_.clear();
  if (changes) TakeControllers(*changes);
  // Taken after `TakeControllers`, whose insertions would make an earlier iterator invalid.
  auto next = controllerEvents_.begin();
  const auto sendControllers = [&](int32_t lastOffset) {
    for (; next != controllerEvents_.end() && next->offset <= lastOffset; ++next)
      SendController(*next);
  };
  const int32_t count = events ? events->getEventCount() : 0;
  for (int32_t i = 0; i < count; ++i) {
    Event event{};
    if (events->getEvent(i, &event) != kResultOk) continue;
    // At equal offsets controllers go before the note, so a pedal that goes down together with it
    // already counts. With controllers at 0, 64 and 100 and a note at 64, the first two precede it
    // and the last follows.
    sendControllers(event.sampleOffset);
    TakeEvent(event);
  }
  // Sends what lies behind the last event, or everything when there are no events.
  sendControllers(std::numeric_limits<int32_t>::max());
}

/// A foot switch may go down and up within one block, so each point counts.
void YAudioPluginVST3Adapter::TakeControllers(IParameterChanges& changes) {
  for (int32_t i = 0; i < changes.getParameterCount(); ++i) {
    IParamValueQueue* queue = changes.getParameterData(i);
    if (!queue || !IsController(queue->getParameterId())) continue;
    const auto controller = static_cast<int32_t>(queue->getParameterId() - kFirstController);
    for (int32_t k = 0; k < queue->getPointCount(); ++k) {
      ControllerEvent event{0, controller, 0};
      if (queue->getPoint(k, &event.offset, &event.value) != kResultOk) continue;
      // Each controller has its own queue, so the points don't arrive in order of time across
      // queues. `upper_bound` puts a point behind those with the same offset, which keeps their
      // order of arrival.
      const auto place =
          std::ranges::upper_bound(controllerEvents_, event.offset, {}, &ControllerEvent::offset);
      controllerEvents_.insert(place, event);
    }
  }
}

void YAudioPluginVST3Adapter::SendController(const ControllerEvent& event) {
  const double time = GetEventTime(event.offset);
  if (event.controller == kPitchBend) {
    // The host's range from 0 to 1 becomes -1 to 1, with 0.5 as the resting position.
    plugin_.ProcessPitchBend(event.offset, time, 0, 2 * event.value - 1);
  } else {
    plugin_.ProcessMIDIController(event.offset, time, 0, static_cast<uint8_t>(event.controller),
                                  event.value);
  }
}

void YAudioPluginVST3Adapter::TakeEvent(const Event& event) {
  if (event.type == Event::kDataEvent) {
    // The MIDI processor reads a whole message, whatever the event holds.
    uint8_t message[4] = {};
    if (event.data.size == 0 || !event.data.bytes) return;
    // A message of two bytes is followed by two zeros; a longer one is cut after four bytes.
    std::memcpy(message, event.data.bytes, std::min<size_t>(event.data.size, sizeof message));
    plugin_.ProcessMIDIEvent(event.sampleOffset, message);
    return;
  }
  const bool on = event.type == Event::kNoteOnEvent;
  if (!on && event.type != Event::kNoteOffEvent) return;
  const int16_t channel = on ? event.noteOn.channel : event.noteOff.channel;
  const int16_t pitch = on ? event.noteOn.pitch : event.noteOff.pitch;
  // The ranges are checked before the numbers shrink to 8 bits, where a pitch of 300 would turn
  // into 44.
  if (channel < 0 || channel >= YMIDIProcessor::kChannels) return;
  if (pitch < 0 || pitch >= YMIDIProcessor::kNotes) return;
  YMIDINote note;
  note.offset = event.sampleOffset;
  note.time = GetEventTime(event.sampleOffset);
  note.channel = static_cast<int8_t>(channel);
  note.note = static_cast<int8_t>(pitch);
  note.velocity = on ? event.noteOn.velocity : event.noteOff.velocity;
  note.on = on;
  plugin_.ProcessNotePerform(note);
}

double YAudioPluginVST3Adapter::GetEventTime(int32_t offset) const {
  if (!plugin_.wantsTime) return 0;
  const YTransport& transport = plugin_.transport;
  // Gives the position in beats. At 48000 Hz and a tempo of 120, an offset of 24000 samples adds
  // 24000 * 120 / (48000 * 60) = 1 beat.
  return transport.position + offset * transport.tempo / (plugin_.GetSampleRate() * 60);
}

void YAudioPluginVST3Adapter::ProcessAudio(const ProcessData& data) {
  float* inputs[kMostChannels];
  float* outputs[kMostChannels];
  const int32_t width = std::max(plugin_.channelsPerGroup, 2);
  const auto groups = [&](const std::vector<YString>& names) {
    // Limits whole groups so that the arrays above suffice: a width of 6 allows 128 / 6 = 21
    // groups, which take 126 pointers.
    return std::min(CountGroups(names, plugin_.channelsPerGroup), kMostChannels / width);
  };
  CollectChannels(data.inputs, data.numInputs, groups(plugin_.inputNames), width, inputs);
  CollectChannels(data.outputs, data.numOutputs, groups(plugin_.outputNames), width, outputs);
  // A set bit tells the host that a channel is silent, and it might then skip what the plug-in
  // writes.
  for (int32_t i = 0; data.outputs && i < data.numOutputs; ++i) data.outputs[i].silenceFlags = 0;
  plugin_.ProcessBlock(inputs, outputs, data.numSamples, true);
}

void YAudioPluginVST3Adapter::SendEvents(IEventList& events) {
  // `GenerateMIDIEvent` may add to the list from another thread.
  const YLocker locker(eventLock_);
  for (Event& event : outputEvents_) events.addEvent(&event);
  outputEvents_.clear();
}

// ---- Parameters

bool YAudioPluginVST3Adapter::IsOwnParameter(ParamID id) const {
  return id < static_cast<ParamID>(plugin_.parameters.GetParameterCount());
}

/// Null for the MIDI controllers.
std::atomic<double>* YAudioPluginVST3Adapter::FindTold(ParamID id) {
  if (id == kBypass) return &told_.back();
  return IsOwnParameter(id) ? &told_[id] : nullptr;
}

void YAudioPluginVST3Adapter::ForgetTold() {
  // The flag spares a block the walk through all values when the host has set none.
  if (!wasTold_.exchange(false)) return;
  for (std::atomic<double>& value : told_) value = kNoValue;
}

ParamValue YAudioPluginVST3Adapter::getParamNormalized(ParamID id) {
  // The call doubles as an occasion to report a latency that was left over from a block, and to
  // keep an open editor alive.
  ReportPendingLatency();
  ServeEditor();
  return GetPresentValue(id);
}

ParamValue YAudioPluginVST3Adapter::GetPresentValue(ParamID id) {
  // Lets the host read back what it has just set, even though the plug-in gets the value with a
  // later block.
  if (const std::atomic<double>* told = FindTold(id); told && *told != kNoValue) return *told;
  if (id == kBypass) return plugin_.bypass ? 1 : 0;
  return IsOwnParameter(id) ? plugin_.parameters.GetParameter(static_cast<int32_t>(id)) : 0;
}

tresult YAudioPluginVST3Adapter::setParamNormalized(ParamID id, ParamValue value) {
  ReportPendingLatency();
  ServeEditor();
  std::atomic<double>* const told = FindTold(id);
  // An echo of the plug-in's own value needs no note, as the plug-in has it already. NaN would
  // pass through `std::clamp` unchanged.
  if (told && id != sending_ && !std::isnan(value)) {
    *told = std::clamp(value, 0.0, 1.0);
    wasTold_ = true;
  }
  return EditControllerEx1::setParamNormalized(id, value);
}

tresult YAudioPluginVST3Adapter::getParamStringByValue(ParamID id, ParamValue value,
                                                       char16_t* text) {
  if (!text) return kInvalidArgument;
  ReportPendingLatency();
  YString shown;
  if (IsOwnParameter(id)) {
    shown = plugin_.parameters.GetParameterValueNameFrom01(static_cast<int32_t>(id), value);
  } else if (id == kBypass) {
    shown = value > 0.5 ? YString("On") : YString("Off");
  } else {
    shown = YString::FromDouble(value, 4);
  }
  // VST 3 gives these texts a field of 128 characters.
  copyText(text, 128, std::u16string_view(shown.ToStdWide()));
  return kResultOk;
}

tresult YAudioPluginVST3Adapter::getParamValueByString(ParamID id, char16_t* text,
                                                       ParamValue* value) {
  if (!text || !value) return kInvalidArgument;
  const YString typed = YString::FromWideString(text);
  // Plug-in parameters are read by the plug-in's own rules. For the bypass, "ON" and "1" give 1,
  // while "0.5" gives 0. A controller takes a number, held between 0 and 1.
  if (IsOwnParameter(id)) {
    *value = plugin_.parameters.ParseParameterValueName(static_cast<int32_t>(id), typed);
  } else if (id == kBypass) {
    *value = typed.EqualsNoCase("On") || typed.ToDouble() > 0.5 ? 1 : 0;
  } else {
    *value = std::clamp(typed.ToDouble(), 0.0, 1.0);
  }
  return kResultOk;
}

tresult YAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller,
                                                             ParamID* id) {
  // Bus and channel play no part: controller 64 has the ID `kFirstController` + 64 on each
  // channel.
  if (!id || controller < 0 || controller >= kControllers) return kResultFalse;
  *id = kFirstController + static_cast<ParamID>(controller);
  return kResultOk;
}

// ---- The editor

IPlugView* YAudioPluginVST3Adapter::createView(const char* name) {
  if (!name || std::string_view(name) != "editor" || !plugin_.makeEditor) return nullptr;
  return guarded("YAudioPluginVST3Adapter::createView", static_cast<IPlugView*>(nullptr), [&] {
    // The list holds plain pointers, so it doesn't keep a view alive.
    views_.push_back(new YEditor(*this));
    return static_cast<IPlugView*>(views_.back());
  });
}

bool YAudioPluginVST3Adapter::ChangeEditorSize(const YEditorSize& size) {
  return guarded("YAudioPluginVST3Adapter::ChangeEditorSize", false, [&] {
    // Stops at the first view that takes the size.
    return std::ranges::any_of(GetViews(),
                               [&](const Ref<YEditor>& view) { return view->Resize(size); });
  });
}

// Returns a copy with references of its own, so a loop can call out to views and the host while
// `views_` changes, and no view ends in the middle of its turn.
std::vector<Ref<YAudioPluginVST3Adapter::YEditor>> YAudioPluginVST3Adapter::GetViews() const {
  std::vector<Ref<YEditor>> views;
  for (YEditor* const view : views_) views.emplace_back(view);
  return views;
}

void YAudioPluginVST3Adapter::ServeEditor() {
  // Hosts may ask for values on other threads, where the editor must not be touched.
  if (!YIsUserInterfaceThread()) return;
  // What the editor does meanwhile may make the host call again.
  if (std::exchange(servesEditor_, true)) return;
  for (const Ref<YEditor>& view : GetViews()) {
    if (view->LacksRunLoop()) view->ProcessMessages();
  }
  servesEditor_ = false;
}

// ---- From the plug-in to the host

void YAudioPluginVST3Adapter::SendValue(ParamID id, double value) {
  // The plug-in's own value is the newer one from here on.
  if (std::atomic<double>* told = FindTold(id)) *told = kNoValue;
  if (blockThread_.IsCurrent()) {
    // Hosts take edits on their own thread alone; this is the way out of a block.
    if (!blockOutput_) return;
    int32_t index = 0;
    if (IParamValueQueue* queue = blockOutput_->addParameterData(&id, &index)) {
      // The value counts from the start of the block. `index` is used again just as a place for
      // the answer, which nobody reads.
      queue->addPoint(0, value, &index);
    }
    return;
  }
  // A reference of our own, since the host may take its handler back meanwhile.
  const Ref<IComponentHandler> handler(componentHandler());
  if (!handler.get()) return;
  // While the mark stands, `ApplyParameterChange` and `setParamNormalized` take this ID for an
  // echo. The destructor lifts it even if the host's call throws; if it stayed, later changes from
  // the host would be ignored.
  struct Mark {
    Mark(std::atomic<ParamID>& mark, ParamID number) : sending(mark) { sending = number; }
    ~Mark() { sending = kNone; }
    std::atomic<ParamID>& sending;
  } const mark(sending_, id);
  // Hosts heed no value outside of an edit.
  const bool alone = !IsOwnParameter(id) || !plugin_.parameters.IsHeld(static_cast<int32_t>(id));
  // While the user holds the parameter, its edit is already open. A second pair of calls would end
  // it before he lets go.
  if (alone) handler->beginEdit(id);
  handler->performEdit(id, value);
  if (alone) handler->endEdit(id);
}

void YAudioPluginVST3Adapter::BeginEdit(int32_t index) {
  guarded("YAudioPluginVST3Adapter::BeginEdit", [&] {
    const Ref<IComponentHandler> handler(componentHandler());
    if (handler.get()) handler->beginEdit(static_cast<ParamID>(index));
  });
}

void YAudioPluginVST3Adapter::EndEdit(int32_t index) {
  guarded("YAudioPluginVST3Adapter::EndEdit", [&] {
    const Ref<IComponentHandler> handler(componentHandler());
    if (handler.get()) handler->endEdit(static_cast<ParamID>(index));
  });
}

void YAudioPluginVST3Adapter::SendAutomation(int32_t index, double value) {
  guarded("YAudioPluginVST3Adapter::SendAutomation", [&] {
    if (index >= 0 && IsOwnParameter(static_cast<ParamID>(index))) {
      SendValue(static_cast<ParamID>(index), value);
    }
  });
}

void YAudioPluginVST3Adapter::SendBypassAutomation(bool on) {
  guarded("YAudioPluginVST3Adapter::SendBypassAutomation", [&] { SendValue(kBypass, on); });
}

void YAudioPluginVST3Adapter::ReportChange() {
  guarded("YAudioPluginVST3Adapter::ReportChange", [&] {
    const Ref<IComponentHandler> handler(componentHandler());
    if (!handler.get()) return;
    if (const auto second = query<IComponentHandler2>(handler.get())) {
      second->setDirty(true);
      return;
    }
    // Other hosts offer to save after edits alone, so they get one that changes nothing. An
    // automation lane may record it, and even lose its curve from there on.
    const auto id = static_cast<ParamID>(plugin_.GetQuietParameter());
    handler->beginEdit(id);
    handler->performEdit(id, GetPresentValue(id));
    handler->endEdit(id);
  });
}

void YAudioPluginVST3Adapter::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  // The upper half of the first byte is the kind and the lower half the channel: 0x93, 60, 127 is
  // a note-on for pitch 60 on channel 3 with velocity 1. Messages other than notes are dropped.
  const int kind = message[0] & 0xF0;
  if (kind != 0x80 && kind != 0x90) return;
  Event event{};
  event.sampleOffset = offset;
  const auto channel = static_cast<int16_t>(message[0] & 0x0F);
  const float velocity = static_cast<float>(message[2]) / 127;
  if (kind == 0x90) {
    event.type = Event::kNoteOnEvent;
    // The note ID of -1 says that the note has none.
    event.noteOn = {channel, message[1], 0, velocity, 0, -1};
  } else {
    event.type = Event::kNoteOffEvent;
    event.noteOff = {channel, message[1], velocity, -1, 0};
  }
  guarded("YAudioPluginVST3Adapter::GenerateMIDIEvent", [&] {
    const YLocker locker(eventLock_);
    outputEvents_.push_back(event);
  });
}

void YAudioPluginVST3Adapter::ReportLatency() {
  if (isActivating_) return;
  // Set in either case, so a report from within a block, or without a handler, is kept for the
  // next call of `ReportPendingLatency`.
  latencyPending_ = true;
  if (!blockThread_.IsCurrent()) ReportPendingLatency();
}

void YAudioPluginVST3Adapter::ReportPendingLatency() {
  const Ref<IComponentHandler> handler(componentHandler());
  // The handler is tested first; otherwise the flag would be cleared without anyone being told.
  // The exchange lets just one of several threads make the report.
  if (handler.get() && latencyPending_.exchange(false)) handler->restartComponent(kLatencyChanged);
}
