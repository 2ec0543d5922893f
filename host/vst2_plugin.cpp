/*
 * Loads a VST 2.4 plug-in and drives it through the dispatcher and the function pointers of its
 * effect record. Requests of the plug-in come back through Callback, which finds the instance and
 * passes them to Answer. Start has to come before Process, since it sets up the channel pointers.
 * Edits and MIDI from the plug-in gather under lock_ until TakeEdits and TakeMidi fetch them. The
 * lock must not be held while the plug-in runs, because its callbacks take the same lock.
 */
#include "host/vst2_plugin.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <thread>

#include "platform/vst/text.h"

namespace host {

using namespace Vst2;

namespace {

/// The instance under construction: the plug-in calls the host before its effect record, through
/// which later calls find their instance, has reached us.
thread_local Vst2Plugin* opening = nullptr;

VstMidiEvent MidiEvent(const MidiMessage& message) {
  VstMidiEvent event{};
  event.type = EventType::kMidi;
  event.byteSize = sizeof event;
  event.deltaFrames = static_cast<std::int32_t>(message.frame);
  std::copy(message.bytes.begin(), message.bytes.end(), event.midiData);
  return event;
}

}  // namespace

Vst2Plugin::Vst2Plugin(const std::filesystem::path& path) : library_(path) {
  auto entry = library_.Find<AEffect*(audioMasterCallback)>("VSTPluginMain");
  if (!entry) entry = library_.Find<AEffect*(audioMasterCallback)>("main");
  if (!entry) throw Failure(path.string() + " has no VST 2.4 entry");
  // The entry may already call back, with no record or with one whose reservedForHost is still
  // empty; Callback then falls back on this pointer. Being per thread, it lets two threads load
  // plug-ins at once.
  opening = this;
  effect_ = entry(&Callback);
  opening = nullptr;
  if (!effect_ || effect_->magic != kEffectMagic) {
    throw Failure(path.string() + " gave no VST 2.4 plug-in");
  }
  // Has to be set before kOpen: opening is null again, so from here on Callback finds the instance
  // through the record alone.
  effect_->reservedForHost[0] = reinterpret_cast<std::int64_t>(this);
  Dispatch(Opcode::kOpen);
}

// The body runs before library_ is destroyed, so the plug-in's code is still there for these
// calls. Processing is switched off before kClose, after which the effect record must not be
// touched.
Vst2Plugin::~Vst2Plugin() {
  CloseEditor();
  if (running_) Dispatch(Opcode::kMainsChanged, 0, 0);
  Dispatch(Opcode::kClose);
}

std::int64_t Vst2Plugin::Dispatch(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                  void* pointer, float option) {
  return effect_->dispatcher(effect_, opcode, index, value, pointer, option);
}

std::int64_t Vst2Plugin::Callback(AEffect* effect, std::int32_t opcode, std::int32_t index,
                                  std::int64_t value, void* pointer, float option) {
  const auto known = effect ? reinterpret_cast<Vst2Plugin*>(effect->reservedForHost[0]) : nullptr;
  Vst2Plugin* const self = known ? known : opening;
  if (self) return self->Answer(opcode, index, value, pointer, option);
  return opcode == HostOpcode::kVersion ? 2400 : 0;
}

std::int64_t Vst2Plugin::Answer(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                void* pointer, float option) {
  const std::lock_guard guard(lock_);
  ++requests_[opcode];
  switch (opcode) {
    case HostOpcode::kAutomate:
      edits_.push_back({static_cast<std::uint32_t>(index), option});
      return 0;
    case HostOpcode::kVersion:
      return 2400;
    case HostOpcode::kWantMidi:
    case HostOpcode::kIOChanged:
      return 1;
    case HostOpcode::kGetTime:
      // The pointer stays valid as long as this object lives. Process refills the record before
      // each block.
      return reinterpret_cast<std::int64_t>(&time_);
    case HostOpcode::kProcessEvents: {
      const auto events = static_cast<VstEvents*>(pointer);
      for (VstEvent* const event : std::span(events->events, std::size_t(events->numEvents))) {
        if (event->type != EventType::kMidi) continue;
        const auto& data = reinterpret_cast<VstMidiEvent*>(event)->midiData;
        // The bytes are copied, since the events belong to the plug-in.
        midi_.push_back({event->deltaFrames, {data[0], data[1], data[2]}});
      }
      return 1;
    }
    case HostOpcode::kSizeWindow:
      // OpenEditor sets window_ before kEditorOpen, so a request made while the editor opens is
      // served too. The width comes in index, the height in value.
      if (!window_) return 0;
      window_->Resize({index, static_cast<int>(value)});
      return 1;
    case HostOpcode::kGetSampleRate:
      return std::lround(rate_);
    case HostOpcode::kGetBlockSize:
      return largestBlock_;
    case HostOpcode::kGetProcessLevel:
      return offline ? ProcessLevel::kOffline : 0;
    case HostOpcode::kGetVendorString:
      copyText(static_cast<char*>(pointer), TextSize::kVendorString, std::string_view("Kestova"));
      return 1;
    case HostOpcode::kGetProductString:
      copyText(static_cast<char*>(pointer), TextSize::kProductString, std::string_view("host"));
      return 1;
    default:
      return 0;
  }
}

int Vst2Plugin::Requests(std::int32_t opcode) const {
  const std::lock_guard guard(lock_);
  const auto found = requests_.find(opcode);
  return found == requests_.end() ? 0 : found->second;
}

std::string Vst2Plugin::Text(std::int32_t opcode, std::int32_t index) {
  char text[256] = {};
  Dispatch(opcode, index, 0, text);
  return text;
}

std::vector<std::pair<std::string, std::string>> Vst2Plugin::Identity() {
  std::string id;
  // The ID packs four characters, the first in the highest byte: 0x41424344 becomes ABCD.
  for (int shift = 24; shift >= 0; shift -= 8) id += static_cast<char>(effect_->uniqueID >> shift);
  return {
      {"Name", Text(Opcode::kGetEffectName)},
      {"Vendor", Text(Opcode::kGetVendorString)},
      {"Product", Text(Opcode::kGetProductString)},
      {"Version", std::to_string(Dispatch(Opcode::kGetVendorVersion))},
      {"ID", id},
      {"Interface", "VST " + std::to_string(Dispatch(Opcode::kGetVstVersion))},
      {"Channels",
       std::to_string(effect_->numInputs) + " in, " + std::to_string(effect_->numOutputs) + " out"},
      {"Latency", std::to_string(Latency())},
      {"Parameters", std::to_string(effect_->numParams)},
  };
}

std::vector<Parameter> Vst2Plugin::Parameters() {
  std::vector<Parameter> list;
  for (std::int32_t i = 0; i < effect_->numParams; ++i) {
    std::string text = Text(Opcode::kGetParameterDisplay, i);
    const std::string label = Text(Opcode::kGetParameterLabel, i);
    if (!label.empty()) text += " " + label;
    list.push_back({static_cast<std::uint32_t>(i), Text(Opcode::kGetParameterName, i),
                    effect_->getParameter(effect_, i), text});
  }
  return list;
}

void Vst2Plugin::SetParameter(std::uint32_t id, double value) {
  effect_->setParameter(effect_, static_cast<std::int32_t>(id), static_cast<float>(value));
}

void Vst2Plugin::Start(double rate, int largestBlock) {
  // Rate and block size may change only while the plug-in is switched off, so a running one is
  // stopped first and switched on again at the end.
  if (running_) Dispatch(Opcode::kMainsChanged, 0, 0);
  rate_ = static_cast<float>(rate);
  largestBlock_ = largestBlock;
  silence_.assign(static_cast<std::size_t>(largestBlock), 0);
  unheard_.assign(static_cast<std::size_t>(largestBlock), 0);
  // assign may have moved the two buffers, so the pointers are set anew. Process replaces the
  // first two; the others keep these, so no block may be longer than largestBlock, or the spare
  // channels would run past their end.
  inputs_.assign(static_cast<std::size_t>(effect_->numInputs), silence_.data());
  outputs_.assign(static_cast<std::size_t>(effect_->numOutputs), unheard_.data());
  Dispatch(Opcode::kSetSampleRate, 0, 0, nullptr, rate_);
  Dispatch(Opcode::kSetBlockSize, 0, largestBlock);
  Dispatch(Opcode::kMainsChanged, 0, 1);
  running_ = true;
}

void Vst2Plugin::Process(const Block& block) {
  {
    // Released again before the plug-in is called, which may ask for the time from within
    // processReplacing: Answer takes the same lock, and it isn't recursive.
    const std::lock_guard guard(lock_);
    const double quarters = static_cast<double>(block.position) / rate_ * kTempo / 60;
    time_.samplePos = static_cast<double>(block.position);
    time_.sampleRate = rate_;
    time_.ppqPos = quarters;
    time_.tempo = kTempo;
    // In 4/4 a bar is four quarters: at 9.5 quarters the current bar began at 8.
    time_.barStartPos = std::floor(quarters / 4) * 4;
    time_.timeSigNumerator = 4;
    time_.timeSigDenominator = 4;
    time_.flags = TimeFlag::kPlaying | TimeFlag::kPpqPosValid | TimeFlag::kTempoValid |
                  TimeFlag::kBarsValid | TimeFlag::kTimeSigValid;
  }
  // MIDI goes ahead of the audio, since its frames count within the block that is processed next.
  if (!block.midi.empty()) SendMidi(block.midi);

  std::copy_n(block.inputs.begin(), std::min<std::size_t>(inputs_.size(), 2), inputs_.begin());
  std::copy_n(block.outputs.begin(), std::min<std::size_t>(outputs_.size(), 2), outputs_.begin());
  effect_->processReplacing(effect_, inputs_.data(), outputs_.data(), block.frames);
}

void Vst2Plugin::SendMidi(std::span<const MidiMessage> messages) {
  std::vector<VstMidiEvent> events;
  // Filled completely before any address is taken below, since a growing vector moves its
  // elements.
  for (const MidiMessage& message : messages) events.push_back(MidiEvent(message));

  // The record's pointers go on past its declared end.
  std::vector<std::int64_t> list(sizeof(VstEvents) / sizeof(std::int64_t) + events.size());
  // Built from 64-bit integers, so the record is aligned and has room for one more pointer per
  // event.
  const auto record = reinterpret_cast<VstEvents*>(list.data());
  record->numEvents = static_cast<std::int32_t>(events.size());
  for (std::size_t i = 0; i < events.size(); ++i) {
    record->events[i] = reinterpret_cast<VstEvent*>(&events[i]);
  }
  // The events and the list end with this method, so the plug-in has to copy what it wants to
  // keep.
  Dispatch(Opcode::kProcessEvents, 0, 0, record);
}

std::string Vst2Plugin::GetState() {
  void* data = nullptr;
  // Index 0 asks for the whole bank rather than the current program. The memory stays the
  // plug-in's, so the result below is a copy.
  const std::int64_t size = Dispatch(Opcode::kGetChunk, 0, 0, &data);
  if (size <= 0 || !data) throw Failure("the plug-in gave no state");
  return {static_cast<const char*>(data), static_cast<std::size_t>(size)};
}

void Vst2Plugin::SetState(const std::string& state) {
  // The dispatcher takes a pointer that isn't const; a copy keeps the caller's state from being
  // changed.
  std::string copy = state;
  Dispatch(Opcode::kSetChunk, 0, static_cast<std::int64_t>(copy.size()), copy.data());
}

void Vst2Plugin::OpenEditor(EditorWindow& window) {
  CloseEditor();
  const auto fit = [&] {
    ERect* rect = nullptr;
    if (!Dispatch(Opcode::kEditorGetRect, 0, 0, &rect) || !rect) return false;
    window.Resize({rect->right - rect->left, rect->bottom - rect->top});
    return true;
  };
  if (!(effect_->flags & EffectFlag::kHasEditor)) throw Failure("the plug-in has no editor");
  // Some plug-ins know their size only once they are open.
  fit();
  window.Show();
  window_ = &window;
  // Here the size counts: the first fit may fail, but once the editor is open its size must be
  // known.
  if (!Dispatch(Opcode::kEditorOpen, 0, 0, window.Handle()) || !fit()) {
    window_ = nullptr;
    throw Failure("the plug-in doesn't open its editor");
  }
}

void Vst2Plugin::ServeEditor(std::chrono::milliseconds longest) {
  // The interface has no way to tell when there is something to do.
  constexpr std::chrono::milliseconds kIdle{20};
  // The size that the user gave the window is taken and dropped, as there is no way to pass it on.
  if (window_) window_->TakeResize();
  Dispatch(Opcode::kEditorIdle);
  // With a longest of 100 ms this sleeps for 20, with 5 ms for 5, so a caller that wants to wait
  // longer has to call again.
  std::this_thread::sleep_for(std::min(longest, kIdle));
}

void Vst2Plugin::ResizeEditor(Size) {
  throw Failure("VST 2.4 has no way to resize an editor");
}

void Vst2Plugin::CloseEditor() {
  // Cleared before the call, so a second call does nothing and a late request for a new size is
  // refused.
  if (std::exchange(window_, nullptr)) Dispatch(Opcode::kEditorClose);
}

std::vector<Edit> Vst2Plugin::TakeEdits() {
  const std::lock_guard guard(lock_);
  return std::exchange(edits_, {});
}

std::vector<MidiMessage> Vst2Plugin::TakeMidi() {
  const std::lock_guard guard(lock_);
  return std::exchange(midi_, {});
}

}  // namespace host
