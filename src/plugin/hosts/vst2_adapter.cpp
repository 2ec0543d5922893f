/*
 * Stands between a VST 2 host and one plug-in and passes calls both ways. A block takes the
 * process level and the transport first, then processes the audio while its thread is marked, and
 * then sends out MIDI, changed parameters and a new latency, in this order. Parameter and latency
 * reports from the marked thread leave flags behind, which the end of the block picks up; from
 * other threads they go to the host at once. Outgoing MIDI gathers under a lock whatever its
 * thread. Work that may fail runs inside `guarded`, which yields its fallback value then.
 */
#include "plugin/hosts/vst2_adapter.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <string_view>

#include "platform/vst/text.h"
#include "plugin/hosts/vst2_editor.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

namespace Vst2 {

namespace {

/// Room for the events of a busy block, so that sending them allocates nothing.
constexpr size_t kUsualEvents = 256;

/// Fills a text that the host asked for; it is empty when that fails. Nothing is written behind the
/// terminator, since many hosts have less room than `size`.
template <class Text>
bool Give(const char* place, char* field, size_t size, Text&& text) {
  *field = 0;
  // The field is already an empty text here, so a `text` that throws leaves the host with that and
  // the answer false.
  return guarded(place, false, [&] {
    const YDataBlock bytes = text().ToBytes();
    // One byte is kept for the terminator: with a `size` of 8, a text of 20 bytes gives 7 bytes
    // and the zero behind them.
    const size_t length = std::min(bytes.Size(), size - 1);
    *std::copy_n(bytes.Data(), length, field) = 0;
    return true;
  });
}

// Describes one channel by the width of its group, so all pins of a side get the same answer:
// width 1 gives flags 1 and mono, width 2 gives flags 3 and the stereo pair, width 6 gives flags 5
// and arrangement 25. An index outside of the names is refused and leaves the record untouched.
bool GetPin(const char* place, const std::vector<YString>& names, int32_t channelsPerGroup,
            int32_t index, VstPinProperties* properties) {
  enum Flag : int32_t { kActive = 1, kStereo = 2, kUseSpeaker = 4 };
  enum Arrangement : int32_t { kMono = 0, kStereoPair = 1, kMany = 25 };
  if (index < 0 || index >= static_cast<int32_t>(names.size())) return false;
  return guarded(place, false, [&] {
    const YDataBlock name = names[static_cast<size_t>(index)].ToBytes();
    copyText(properties->label,
             std::string_view(reinterpret_cast<const char*>(name.Data()), name.Size()));
    properties->flags = kActive;
    properties->arrangementType = kMono;
    if (channelsPerGroup == 2) {
      properties->flags |= kStereo;
      properties->arrangementType = kStereoPair;
    } else if (channelsPerGroup > 2) {
      properties->flags |= kUseSpeaker;
      properties->arrangementType = kMany;
    }
    return true;
  });
}

int32_t Count(const std::vector<YString>& names) {
  return static_cast<int32_t>(names.size());
}

/// The plug-in wants two pointers of each group at least, so a single channel comes twice. A group
/// whose first channel the host leaves out has none.
float** CollectChannels(float* const* host, int32_t count, int32_t channelsPerGroup,
                        float** channels) {
  // Mono groups get a width of 2, so host channels a and b become a, a, b, b. Groups of 6 keep
  // their width and pass through one to one.
  const int32_t width = std::max(channelsPerGroup, 2);
  // The division comes first and drops an incomplete last group: 13 channels in groups of 6 give
  // 12 pointers. The cap keeps the loop within the caller's array.
  const int32_t end = std::min(count / channelsPerGroup * width, kMostChannels);
  for (int32_t i = 0; i < end; ++i) {
    float* const* const group = host + i / width * channelsPerGroup;
    // The first pointer decides for the whole group: when it is null, the others become null even
    // where the host supplies them.
    channels[i] = group[0] ? group[std::min(i % width, channelsPerGroup - 1)] : nullptr;
  }
  return channels;
}

}  // namespace

// The base class is initialized before the members, so it can still read the parameter count
// through `hosted` before the pointer moves into `hosted_`. `plugin_` is bound after that, from
// the member, and relies on `hosted_` being declared first.
YAudioPluginVSTAdapter::YAudioPluginVSTAdapter(audioMasterCallback host,
                                               std::unique_ptr<YHostedPlugin> hosted)
    : AudioEffectX(host, 0, hosted->plugin->parameters.GetParameterCount()),
      hosted_(std::move(hosted)),
      plugin_(*hosted_->plugin) {
  guarded("YAudioPluginVSTAdapter::YAudioPluginVSTAdapter", [&] {
    midiOutput_.reserve(kUsualEvents);
    sentMIDI_.reserve(kUsualEvents);
    changedParameters_.resize(static_cast<size_t>(plugin_.parameters.GetParameterCount()));
    sentList_.reserve(sizeof(VstEvents) + kUsualEvents * sizeof(VstEvent*));
    plugin_.hostInterfaceName = "VST";
    plugin_.host = this;
    if (plugin_.makeEditor) setEditor(std::make_unique<YEditor>(plugin_));
    if (hasHost()) Connect();
  });
  // Without a host `Connect` is left out, and with it the `resume` at its end, so processing
  // starts here.
  if (!hasHost()) resume();
}

// Fixes the channel lists before it announces their counts, since pins, speaker arrangements and
// blocks all go by the same lists later. `resume` comes last, when the layout stands.
void YAudioPluginVSTAdapter::Connect() {
  const int32_t version = getMasterVersion();
  int32_t inputs = Count(plugin_.inputNames);
  int32_t outputs = Count(plugin_.outputNames);
  // Version 2200 with 12 inputs and 12 outputs in groups of 6 gets min(12, 12 / 6 * 2) = 4 inputs
  // and 2 outputs. For mono groups the formula would double the inputs, so the minimum holds them
  // at what exists. A plug-in without inputs keeps all its outputs.
  if (version < 2300 && inputs > 0) {
    // Hosts before 2.3 know stereo alone: one pair of each input group, one pair out.
    inputs = std::min(inputs, inputs / plugin_.channelsPerGroup * 2);
    outputs = std::min(outputs, 2);
    plugin_.inputNames.resize(static_cast<size_t>(inputs));
    plugin_.outputNames.resize(static_cast<size_t>(outputs));
    plugin_.channelsPerGroup = 2;
  }
  // For a version below 100 just the announced number rises to 2; the list of names stays as short
  // as it is.
  setNumInputs(version < 100 ? std::max(inputs, 2) : inputs);
  setNumOutputs(outputs);
  setFlag(EffectFlag::kProgramChunks, true);
  setFlag(EffectFlag::kIsSynth, plugin_.acceptsMIDI && inputs == 0);
  ReportLatency();
  resume();
}

// Ends the plug-in while the other members still live. Left to the members' own destruction,
// `hosted_` would go last, and a report from the dying plug-in would find the MIDI lock and the
// lists gone. `plugin_` must not be used after this.
YAudioPluginVSTAdapter::~YAudioPluginVSTAdapter() {
  guarded("YAudioPluginVSTAdapter::~YAudioPluginVSTAdapter", [&] { hosted_.reset(); });
}

// ---- Set-up

void YAudioPluginVSTAdapter::suspend() {
  plugin_.EndProcessing();
}

void YAudioPluginVSTAdapter::resume() {
  guarded("YAudioPluginVSTAdapter::resume", [&] {
    if (plugin_.acceptsMIDI) wantEvents();
    plugin_.RestartProcessing();
  });
}

void YAudioPluginVSTAdapter::setSampleRate(float rate) {
  AudioEffectX::setSampleRate(rate);
  // The negated comparison also turns away NaN. The base class has taken the rate by then, but the
  // plug-in keeps its former one.
  if (!(rate > 100)) return;
  guarded("YAudioPluginVSTAdapter::setSampleRate", [&] {
    plugin_.SetSampleRate(rate);
    plugin_.RestartProcessing();
  });
}

void YAudioPluginVSTAdapter::setBlockSize(int32_t frames) {
  AudioEffectX::setBlockSize(frames);
  // Buffers take this size when the host starts processing.
  guarded("YAudioPluginVSTAdapter::setBlockSize", [&] { plugin_.SetMaximumBlockSize(frames); });
}

bool YAudioPluginVSTAdapter::setSpeakerArrangement(VstSpeakerArrangement* input,
                                                   VstSpeakerArrangement* output) {
  return guarded("YAudioPluginVSTAdapter::setSpeakerArrangement", false, [&] {
    // Both sides are checked before anything changes. The limit is all channels of a side, while
    // `count` below goes by one group: with 12 inputs in groups of 6, a proposal of 13 is refused,
    // one of 8 becomes 6, and one of 0 becomes 1.
    if (input && input->numChannels > Count(plugin_.inputNames)) return false;
    if (output && output->numChannels > Count(plugin_.outputNames)) return false;
    // A side that the host leaves out stays fully connected.
    const auto count = [&](const VstSpeakerArrangement* side) {
      return side ? std::clamp(side->numChannels, 1, plugin_.channelsPerGroup) : -1;
    };
    plugin_.SetChannelCounts(count(input), count(output));
    return true;
  });
}

// ---- Blocks

void YAudioPluginVSTAdapter::processReplacing(float** inputs, float** outputs, int32_t frames) {
  // Changes and MIDI that wait for the host stay where they are until a block with frames and
  // outputs comes.
  if (frames <= 0 || !outputs) return;
  // This part has a guard of its own, so when the host's time can't be taken the audio is still
  // processed, with the transport as it stands.
  guarded("YAudioPluginVSTAdapter::PrepareProcessing", [&] {
    // Hosts may answer for the thread that asks, so only here they tell what the block is for.
    plugin_.rendersOffline = getCurrentProcessLevel() == ProcessLevel::kOffline;
    TakeTransport();
  });
  guarded("YAudioPluginVSTAdapter::PerformProcessing", [&] {
    {
      // The mark has to be gone before the sending starts: `SendAutomation` on a marked thread
      // would just note the parameter again, and the host would not hear of it.
      const YBlockThread::Scope inBlock(blockThread_);
      ProcessAudio(inputs, outputs, frames);
    }
    SendMIDI();
    SendChangedParameters();
    if (std::exchange(latencyChanged_, false)) ioChanged();
  });
}

void YAudioPluginVSTAdapter::ProcessAudio(float** inputs, float** outputs, int32_t frames) {
  float* in[kMostChannels];
  float* out[kMostChannels];
  // Stereo groups use the host's arrays directly. Other widths are gathered in the two arrays on
  // the stack, whose pointers are good for this one call of `ProcessBlock`. Missing inputs stay
  // null as a whole.
  if (const int32_t width = plugin_.channelsPerGroup; width != 2) {
    if (inputs) inputs = CollectChannels(inputs, Count(plugin_.inputNames), width, in);
    outputs = CollectChannels(outputs, Count(plugin_.outputNames), width, out);
  }
  plugin_.ProcessBlock(inputs, outputs, frames, true);
}

void YAudioPluginVSTAdapter::TakeTime(const VstTimeInfo& time) {
  YTransport& transport = plugin_.transport;
  transport.position = time.ppqPos;
  transport.tempo = time.tempo;
  transport.numerator = time.timeSigNumerator;
  transport.denominator = time.timeSigDenominator;
  transport.barStart = SnapBarStart(time.barStartPos, time.timeSigDenominator);
}

void YAudioPluginVSTAdapter::TakeTransport() {
  if (!plugin_.wantsTime) return;
  constexpr int32_t kWanted = TimeFlag::kTransportChanged | TimeFlag::kPlaying |
                              TimeFlag::kCycleActive | TimeFlag::kAutomationWriting |
                              TimeFlag::kAutomationReading | TimeFlag::kPpqPosValid |
                              TimeFlag::kTempoValid | TimeFlag::kBarsValid |
                              TimeFlag::kCyclePosValid | TimeFlag::kTimeSigValid;
  const VstTimeInfo* time = getTimeInfo(kWanted);
  if (!time) return;
  TakeTime(*time);
  YTransport& transport = plugin_.transport;
  // A cycle counts when its end lies behind its start. With both at 8 the test fails, and -1 at
  // either end stands for no cycle.
  const bool hasCycle = time->cycleEndPos - 1e-20 > time->cycleStartPos;
  transport.cycleStart = hasCycle ? time->cycleStartPos : -1;
  transport.cycleEnd = hasCycle ? time->cycleEndPos : -1;
  // The time is already in `transport` here, as `Update` requires.
  playingState_.Update(transport, time->flags & TimeFlag::kPlaying);
}

int32_t YAudioPluginVSTAdapter::processEvents(VstEvents* events) {
  guarded("YAudioPluginVSTAdapter::processEvents", [&] {
    if (events->numEvents <= 0) return;
    constexpr int32_t kWanted = TimeFlag::kPpqPosValid | TimeFlag::kTempoValid |
                                TimeFlag::kBarsValid | TimeFlag::kTimeSigValid;
    // The events arrive ahead of their block, so the plug-in needs the time now. The cycle and the
    // playing state are left to `TakeTransport`, so that the playing state follows blocks and not
    // calls.
    if (const VstTimeInfo* time = getTimeInfo(kWanted)) TakeTime(*time);
    for (int32_t i = 0; i < events->numEvents; ++i) {
      const VstEvent* event = events->events[i];
      // The type has to be checked before the cast below, since `VstEvent` is just the head that
      // all kinds of events share.
      if (!event || event->type != EventType::kMidi) continue;
      plugin_.ProcessMIDIEvent(event->deltaFrames,
                               reinterpret_cast<const VstMidiEvent*>(event)->midiData);
    }
  });
  return 1;
}

// Holds the lock for the swap alone, so that the host is called without it and `GenerateMIDIEvent`
// can go on meanwhile. The list is cleared first, which hands an empty one with its room back to
// the plug-in.
void YAudioPluginVSTAdapter::SendMIDI() {
  sentMIDI_.clear();
  {
    const YLocker locker(midiLock_);
    sentMIDI_.swap(midiOutput_);
  }
  if (sentMIDI_.empty()) return;
  // The list has a variable length: three events with pointers of 8 bytes take 24 bytes behind the
  // header.
  sentList_.resize(offsetof(VstEvents, events) + sentMIDI_.size() * sizeof(VstEvent*));
  auto* list = reinterpret_cast<VstEvents*>(sentList_.data());
  list->numEvents = static_cast<int32_t>(sentMIDI_.size());
  list->reserved = 0;
  for (size_t i = 0; i < sentMIDI_.size(); ++i) {
    // The host gets pointers into `sentMIDI_`, which therefore must not change until the call
    // below has returned.
    list->events[i] = reinterpret_cast<VstEvent*>(&sentMIDI_[i]);
  }
  sendVstEventsToHost(list);
}

// ---- Parameters

void YAudioPluginVSTAdapter::setParameter(int32_t index, float value) {
  if (sending_ == index) return;  // the host hands back what the plug-in itself has just sent
  guarded("YAudioPluginVSTAdapter::setParameter",
          [&] { plugin_.parameters.SetParameterFromHost(index, value); });
}

float YAudioPluginVSTAdapter::getParameter(int32_t index) {
  return guarded("YAudioPluginVSTAdapter::getParameter", 0.0f,
                 [&] { return static_cast<float>(plugin_.parameters.GetParameter(index)); });
}

void YAudioPluginVSTAdapter::getParameterLabel(int32_t index, char* text) {
  Give("YAudioPluginVSTAdapter::getParameterLabel", text, TextSize::kParameterLabel,
       [&] { return plugin_.parameters.GetParameterUnitsName(index); });
}

void YAudioPluginVSTAdapter::getParameterDisplay(int32_t index, char* text) {
  Give("YAudioPluginVSTAdapter::getParameterDisplay", text, TextSize::kParameterDisplay,
       [&] { return plugin_.parameters.GetParameterValueName(index); });
}

void YAudioPluginVSTAdapter::getParameterName(int32_t index, char* text) {
  Give("YAudioPluginVSTAdapter::getParameterName", text, TextSize::kParameterName,
       [&] { return plugin_.parameters.GetParameterID(index); });
}

// ---- State

int32_t YAudioPluginVSTAdapter::getChunk(void** data, bool) {
  // Banks and programs aren't told apart; either request gets the whole state. The assignment ends
  // the bytes of the call before. When storing fails, the answer is 0 bytes and `data` stays as it
  // was.
  return guarded("YAudioPluginVSTAdapter::getChunk", 0, [&] {
    chunk_ = StoreHostState(plugin_);
    *data = const_cast<uint8_t*>(chunk_.Data());
    return static_cast<int32_t>(chunk_.Size());
  });
}

int32_t YAudioPluginVSTAdapter::setChunk(void* data, int32_t size, bool) {
  guarded("YAudioPluginVSTAdapter::setChunk", [&] {
    // An empty chunk loads nothing. The host gets 1 in any case, even when the bytes hold no
    // settings and the plug-in keeps its own.
    if (size > 0) LoadHostState(plugin_, YDataBlock::Borrow(data, static_cast<size_t>(size)));
  });
  return 1;
}

// ---- Identity and abilities

bool YAudioPluginVSTAdapter::getEffectName(char* text) {
  return Give("YAudioPluginVSTAdapter::getEffectName", text, TextSize::kEffectName,
              [&] { return plugin_.productName; });
}

bool YAudioPluginVSTAdapter::getProductString(char* text) {
  return Give("YAudioPluginVSTAdapter::getProductString", text, TextSize::kProductString,
              [&] { return plugin_.productName; });
}

bool YAudioPluginVSTAdapter::getVendorString(char* text) {
  return Give("YAudioPluginVSTAdapter::getVendorString", text, TextSize::kVendorString,
              [&] { return plugin_.vendorName; });
}

int32_t YAudioPluginVSTAdapter::canDo(const char* text) {
  const std::string_view ability = text;
  // Splits the question into verb and event: "receiveVstMidiEvent" ends with "VstMidiEvent", which
  // leaves "receive". With another verb in front, the question goes on to the list below.
  for (const std::string_view event : {"VstEvents", "VstEvent", "VstMidiEvents", "VstMidiEvent"}) {
    if (!ability.ends_with(event)) continue;
    const std::string_view verb = ability.substr(0, ability.size() - event.size());
    if (verb == "receive") return plugin_.acceptsMIDI ? 1 : -1;
    if (verb == "send") return plugin_.producesMIDI ? 1 : -1;
  }
  for (const char* able : {"plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo"}) {
    if (ability == able) return 1;
  }
  // In VST 2, -1 is a plain no, while 0 says that the plug-in doesn't know the question.
  return ability == "bypass" ? -1 : 0;
}

bool YAudioPluginVSTAdapter::getInputProperties(int32_t index, VstPinProperties* properties) {
  return GetPin("YAudioPluginVSTAdapter::getInputProperties", plugin_.inputNames,
                plugin_.channelsPerGroup, index, properties);
}

bool YAudioPluginVSTAdapter::getOutputProperties(int32_t index, VstPinProperties* properties) {
  return GetPin("YAudioPluginVSTAdapter::getOutputProperties", plugin_.outputNames,
                plugin_.channelsPerGroup, index, properties);
}

// ---- From the plug-in to the host

void YAudioPluginVSTAdapter::SendChangedParameters() {
  // The common flag spares a quiet block the walk through all parameters.
  if (!std::exchange(parametersChanged_, false)) return;
  for (size_t i = 0; i < changedParameters_.size(); ++i) {
    if (!std::exchange(changedParameters_[i], 0)) continue;
    const auto index = static_cast<int32_t>(i);
    // The value is read now and not when it was noted, so several changes within a block reach the
    // host as one, with the last value.
    SendAutomation(index, plugin_.parameters.GetParameter(index));
  }
}

void YAudioPluginVSTAdapter::SendAutomation(int32_t index, double value) {
  if (index < 0 || index >= plugin_.parameters.GetParameterCount()) return;
  // `value` is dropped here, since `SendChangedParameters` asks the plug-in again after the block.
  if (blockThread_.IsCurrent()) {
    changedParameters_[static_cast<size_t>(index)] = parametersChanged_ = true;
    return;
  }
  // While the mark stands, `setParameter` ignores this index; otherwise the echo would set the
  // parameter again, rounded to a float. The destructor takes the mark back even when the call
  // throws.
  struct Mark {
    Mark(std::atomic<int32_t>& mark, int32_t number) : sending(mark) { sending = number; }
    ~Mark() { sending = -1; }
    std::atomic<int32_t>& sending;
  } const mark(sending_, index);
  setParameterAutomated(index, static_cast<float>(value));
}

void YAudioPluginVSTAdapter::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  VstMidiEvent event{};
  event.type = EventType::kMidi;
  event.byteSize = sizeof event;
  event.deltaFrames = offset;
  // All four bytes are copied, so `message` must have that many even when the MIDI message itself
  // is shorter.
  std::memcpy(event.midiData, message, sizeof event.midiData);
  const YLocker locker(midiLock_);
  midiOutput_.push_back(event);
}

void YAudioPluginVSTAdapter::ReportLatency() {
  guarded("YAudioPluginVSTAdapter::ReportLatency", [&] {
    const int32_t latency = plugin_.ComputeLatency();
    // The host reads the record while it is being told.
    setInitialDelay(latency);
    if (blockThread_.IsCurrent()) {
      latencyChanged_ = true;
    } else {
      ioChanged();
    }
  });
}

bool YAudioPluginVSTAdapter::ChangeEditorSize(const YEditorSize& size) {
  // Without a visible editor there is no window to fit, and the plug-in learns that the size was
  // not taken.
  if (!plugin_.IsEditorVisible()) return false;
  // Many hosts don't know the request, and still leave it to plug-ins to resize their windows.
  if (!sizeWindow(size.width, size.height)) plugin_.editor->ResizeHostWindows(size);
  // The editor follows once the windows around it have been asked for their new size.
  plugin_.editor->SetSize(size);
  return true;
}

}  // namespace Vst2
