/*
 * Loads a VST 3 plug-in whose component also answers as its processor and controller, and drives
 * it. Values set by the host or turned in the editor wait in pending_ until Process hands them to
 * the processor, together with the block's MIDI. What a block puts out is gathered by Collect;
 * TakeEdits and TakeMidi fetch it later, and TakeEdits tells the controller as well. Start has to
 * come before Process, and lock_ guards the lists that processing shares with the other methods.
 */
#include "host/vst3_plugin.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace host {

using namespace Vst3;

namespace {

/// States pass in pieces of this many bytes, since some hosts' streams are no better.
constexpr std::int32_t kStreamPiece = 100;

std::filesystem::path LibraryIn(const std::filesystem::path& path) {
  if (!std::filesystem::is_directory(path)) return path;
  // A path that ends in a slash has an empty last part.
  const auto bundle = path.has_filename() ? path : path.parent_path();
  // The bundle /plugins/Gain.vst3 leads to /plugins/Gain.vst3/Contents/x86_64-linux/Gain.so.
  return bundle / "Contents" / "x86_64-linux" / (bundle.stem().string() + ".so");
}

std::string Utf8(const char16_t* text) {
  std::string result;
  for (; *text; ++text) {
    char32_t c = *text;
    // Two surrogates make one character: D83D DE00 becomes 1F600. Looking ahead to text[1] stays
    // inside the text, since at the last character it is the closing zero.
    if (c >= 0xD800 && c < 0xDC00 && text[1] >= 0xDC00 && text[1] < 0xE000) {
      c = 0x10000 + ((c - 0xD800) << 10) + (*++text - 0xDC00u);
    }
    if (c < 0x80) {
      result += static_cast<char>(c);
      continue;
    }
    // The lead byte marks the length, and each byte after it carries six bits: E9 becomes C3 A9,
    // and 1F600 becomes F0 9F 98 80.
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    constexpr unsigned char lead[] = {0, 0xC0, 0xE0, 0xF0};
    result += static_cast<char>(lead[more] | c >> 6 * more);
    for (int i = more - 1; i >= 0; --i) result += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
  }
  return result;
}

ProcessContext TransportAt(std::int64_t frame, double rate) {
  const double quarters = static_cast<double>(frame) / rate * kTempo / 60;
  ProcessContext context{};
  context.state = ProcessContext::kPlaying | ProcessContext::kProjectTimeMusicValid |
                  ProcessContext::kTempoValid | ProcessContext::kBarPositionValid |
                  ProcessContext::kTimeSigValid;
  context.sampleRate = rate;
  context.projectTimeSamples = frame;
  context.projectTimeMusic = quarters;
  context.barPositionMusic = std::floor(quarters / 4) * 4;
  context.tempo = kTempo;
  context.timeSigNumerator = 4;
  context.timeSigDenominator = 4;
  return context;
}

}  // namespace

Vst3Plugin::Module::Module(const std::filesystem::path& path) : library(LibraryIn(path)) {
  const auto entry = library.Find<bool(void*)>("ModuleEntry");
  // ModuleEntry may be missing. When it refuses, the throw keeps ~Module from running, so
  // ModuleExit isn't called after a failed start.
  if (entry && !entry(library.Handle())) throw Failure(path.string() + " refuses to start");
}

Vst3Plugin::Module::~Module() {
  if (const auto exit = library.Find<bool()>("ModuleExit")) exit();
}

Vst3Plugin::Vst3Plugin(const std::filesystem::path& path) : module_(path) {
  const auto getFactory = module_.library.Find<IPluginFactory*()>("GetPluginFactory");
  if (!getFactory) throw Failure(path.string() + " has no VST 3 entry");
  const auto factory = Ref<IPluginFactory>::adopt(getFactory());
  const auto factory2 = query<IPluginFactory2>(factory.get());
  if (!factory2) throw Failure(path.string() + " has no VST 3 factory");
  factory2->getFactoryInfo(&factoryInfo_);

  std::int32_t index = 0;
  while (factory2->getClassInfo2(index, &classInfo_) == kResultOk &&
         std::string_view(classInfo_.category) != "Audio Module Class") {
    ++index;
  }
  void* object = nullptr;
  if (factory2->createInstance(classInfo_.cid, IComponent::iid.bytes, &object) != kResultOk) {
    throw Failure(path.string() + " gave no VST 3 plug-in");
  }
  component_ = Ref<IComponent>::adopt(static_cast<IComponent*>(object));
  processor_ = query<IAudioProcessor>(component_.get());
  // Asked of the component itself: a plug-in that keeps its controller in a separate class gives
  // none here and is refused.
  controller_ = query<IEditController>(component_.get());
  if (!processor_ || !controller_) {
    throw Failure(path.string() + " is no effect with a controller of its own");
  }
  // Once for each half, although both are one object.
  if (component_->initialize(&application_) != kResultOk ||
      controller_->initialize(&application_) != kResultOk) {
    throw Failure(path.string() + " can't be initialized");
  }
  controller_->setComponentHandler(&handler_);

  const auto mapping = query<IMidiMapping>(component_.get());
  for (std::int16_t channel = 0; mapping && channel < 16; ++channel) {
    // The numbers run on past the 128 MIDI controllers to aftertouch and pitch bend. They are
    // asked for once, so AddMidi can look them up without calling the plug-in. Without a mapping
    // the map stays empty.
    for (std::int16_t number = 0; number <= kPitchBend; ++number) {
      ParamID id = 0;
      if (mapping->getMidiControllerAssignment(0, channel, number, &id) == kResultOk) {
        controllers_[{channel, number}] = id;
      }
    }
  }
}

// Editor and processing have to end before terminate. The handler is taken back first, so that the
// plug-in keeps no pointer to it, and the two halves are then ended in reverse order.
Vst3Plugin::~Vst3Plugin() {
  CloseEditor();
  Stop();
  controller_->setComponentHandler(nullptr);
  controller_->terminate();
  component_->terminate();
}

std::vector<std::pair<std::string, std::string>> Vst3Plugin::Identity() {
  const auto buses = [&](MediaType type) {
    std::string text;
    for (const BusDirection direction : {kInput, kOutput}) {
      for (std::int32_t i = 0; i < component_->getBusCount(type, direction); ++i) {
        BusInfo info{};
        component_->getBusInfo(type, direction, i, &info);
        if (!text.empty()) text += ", ";
        text += Utf8(info.name) + " (" + std::to_string(info.channelCount) + ")";
      }
    }
    return text;
  };
  std::string id;
  for (const char byte : classInfo_.cid) {
    constexpr const char* digits = "0123456789ABCDEF";
    // char may be signed, so the mask after the shift matters: the byte AB shifts to -6, and & 15
    // makes that 10, the digit A.
    id += {digits[byte >> 4 & 15], digits[byte & 15]};
  }
  return {
      {"Name", classInfo_.name},
      {"Vendor", classInfo_.vendor[0] ? classInfo_.vendor : factoryInfo_.vendor},
      {"Kind", classInfo_.subCategories},
      {"Version", classInfo_.version},
      {"ID", id},
      {"Interface", classInfo_.sdkVersion},
      {"Audio buses", buses(kAudio)},
      {"Event buses", buses(kEvent)},
      {"Latency", std::to_string(Latency())},
      {"Parameters", std::to_string(controller_->getParameterCount())},
  };
}

std::vector<Parameter> Vst3Plugin::Parameters() {
  std::vector<Parameter> list;
  for (std::int32_t i = 0; i < controller_->getParameterCount(); ++i) {
    ParameterInfo info{};
    controller_->getParameterInfo(i, &info);
    const double value = controller_->getParamNormalized(info.id);
    String128 text{};
    controller_->getParamStringByValue(info.id, value, text);
    list.push_back({info.id, Utf8(info.title), value, Utf8(text)});
  }
  return list;
}

void Vst3Plugin::SetParameter(std::uint32_t id, double value) {
  // The controller knows the value at once; the processor hears of it through pending_ with the
  // next block.
  controller_->setParamNormalized(id, value);
  const std::lock_guard guard(lock_);
  pending_.push_back({id, value});
}

void Vst3Plugin::Start(double rate, int largestBlock) {
  // The setup may change only while the plug-in is inactive.
  Stop();
  rate_ = rate;
  inputs_.Prepare(*component_.get(), kInput, largestBlock);
  outputs_.Prepare(*component_.get(), kOutput, largestBlock);
  ProcessSetup setup{offline ? kOffline : kRealtime, kSample32, largestBlock, rate};
  if (processor_->setupProcessing(&setup) != kResultOk) {
    throw Failure("the plug-in refuses to process at this rate");
  }
  // Only the first bus of each direction is switched on; further ones get buffers from Prepare but
  // are not activated. Buses come before the component, and processing starts last; Stop goes the
  // other way.
  component_->activateBus(kAudio, kInput, 0, true);
  component_->activateBus(kAudio, kOutput, 0, true);
  component_->setActive(true);
  processor_->setProcessing(true);
  running_ = true;
}

void Vst3Plugin::Stop() {
  if (!running_) return;
  processor_->setProcessing(false);
  component_->setActive(false);
  running_ = false;
}

// Points the channels of the buses to one shared buffer, rest_. Inputs and outputs have a Buses
// object each and so a rest_ each: what the plug-in writes to spare outputs doesn't turn up in its
// silent inputs.
void Vst3Plugin::Buses::Prepare(IComponent& component, BusDirection direction, int largestBlock) {
  rest_.assign(static_cast<std::size_t>(largestBlock), 0);
  channels_.clear();
  buffers_.clear();
  BusInfo info{};
  while (component.getBusInfo(kAudio, direction, Count(), &info) == kResultOk) {
    buffers_.push_back({info.channelCount, 0, nullptr});
    channels_.resize(channels_.size() + static_cast<std::size_t>(info.channelCount), rest_.data());
  }
  // Pointers into channels_ are set once it has stopped growing, since resize may move it. With
  // buses of 2 and 1 channels the second begins at channels_[2].
  float** next = channels_.data();
  for (AudioBusBuffers& bus : buffers_) {
    bus.channelBuffers32 = next;
    next += bus.numChannels;
  }
}

AudioBusBuffers* Vst3Plugin::Buses::Connect(const std::array<float*, 2>& sound) {
  if (buffers_.empty()) return nullptr;
  // Replaces pointers of the first bus alone; the others still lead to rest_. A bus with one
  // channel gets the first of the two.
  std::copy_n(sound.begin(), std::min(buffers_[0].numChannels, 2), channels_.begin());
  return buffers_.data();
}

void Vst3Plugin::AddMidi(const MidiMessage& message, ParameterChanges& changes, EventList& events) {
  const auto [status, first, second] = message.bytes;
  const auto offset = static_cast<std::int32_t>(message.frame);
  const std::int16_t channel = status & 15;
  // A controller that the plug-in has assigned to no parameter is dropped.
  const auto control = [&](std::int16_t number, double value) {
    const auto found = controllers_.find({channel, number});
    if (found != controllers_.end()) changes.Add(found->second, offset, value);
  };

  Event event{};
  event.sampleOffset = offset;
  // A note on with velocity 0 means a note off.
  switch ((status & 0xF0) == 0x90 && second == 0 ? 0x80 : status & 0xF0) {
    case 0x80:
      event.type = Event::kNoteOffEvent;
      event.noteOff = {channel, first, second / 127.0f, -1, 0};
      events.addEvent(&event);
      break;
    case 0x90:
      event.type = Event::kNoteOnEvent;
      // The tuning stands before the velocity here, unlike in a note off. The -1 means that the
      // note has no ID, so channel and pitch identify it.
      event.noteOn = {channel, first, 0, second / 127.0f, 0, -1};
      events.addEvent(&event);
      break;
    case 0xA0:
      event.type = Event::kPolyPressureEvent;
      event.polyPressure = {channel, first, second / 127.0f, -1};
      events.addEvent(&event);
      break;
    case 0xB0:
      control(first, second / 127.0);
      break;
    case 0xD0:
      control(kAfterTouch, first / 127.0);
      break;
    case 0xE0:
      // The first byte holds the low seven bits: 0 and 64 give 8192 of 16383, just above the
      // middle.
      control(kPitchBend, (first | second << 7) / 16383.0);
      break;
    default:
      break;  // program changes have no event, and only reach a parameter that is made for them
  }
}

void Vst3Plugin::Process(const Block& block) {
  ParameterChanges inputChanges, outputChanges;
  EventList inputEvents, outputEvents;
  {
    const std::lock_guard guard(lock_);
    // Pending values go in first, at frame 0, so that points from MIDI for the same parameter come
    // after them. The lock is released before the plug-in runs, and Collect takes it again
    // afterwards.
    for (const Edit& edit : std::exchange(pending_, {})) inputChanges.Add(edit.id, 0, edit.value);
  }
  for (const MidiMessage& message : block.midi) AddMidi(message, inputChanges, inputEvents);

  ProcessContext context = TransportAt(block.position, rate_);
  ProcessData data{};
  data.numSamples = block.frames;
  data.inputParameterChanges = &inputChanges;
  data.outputParameterChanges = &outputChanges;
  data.inputEvents = &inputEvents;
  data.outputEvents = &outputEvents;
  data.processContext = &context;

  // A call without frames brings no buses either.
  if (block.frames > 0) {
    data.numInputs = inputs_.Count();
    data.numOutputs = outputs_.Count();
    data.inputs = inputs_.Connect(block.inputs);
    data.outputs = outputs_.Connect(block.outputs);
  }
  processor_->process(&data);
  Collect(outputChanges, outputEvents);
}

void Vst3Plugin::Collect(ParameterChanges& changes, const EventList& events) {
  const std::lock_guard guard(lock_);
  for (std::int32_t i = 0; i < changes.getParameterCount(); ++i) {
    IParamValueQueue* const queue = changes.getParameterData(i);
    std::int32_t offset = 0;
    double value = 0;
    // Each point becomes an edit of its own, in order, but without its frame.
    for (std::int32_t point = 0; queue->getPoint(point, &offset, &value) == kResultOk; ++point) {
      edits_.push_back({queue->getParameterId(), value});
    }
  }
  for (const Event& event : events.Events()) {
    const auto add = [&](int status, int channel, int pitch, float strength) {
      midi_.push_back(
          {event.sampleOffset,
           {static_cast<std::uint8_t>(status | channel), static_cast<std::uint8_t>(pitch),
            static_cast<std::uint8_t>(std::lround(strength * 127))}});
    };
    if (event.type == Event::kNoteOnEvent) {
      add(0x90, event.noteOn.channel, event.noteOn.pitch, event.noteOn.velocity);
    } else if (event.type == Event::kNoteOffEvent) {
      add(0x80, event.noteOff.channel, event.noteOff.pitch, event.noteOff.velocity);
    } else if (event.type == Event::kPolyPressureEvent) {
      const PolyPressureEvent& touch = event.polyPressure;
      add(0xA0, touch.channel, touch.pitch, touch.pressure);
    }
  }
}

std::string Vst3Plugin::GetState() {
  // The stream takes at most kStreamPiece bytes per call, so the plug-in has to go on writing
  // until its whole state is through.
  Stream stream({}, kStreamPiece);
  if (component_->getState(&stream) != kResultOk) throw Failure("the plug-in gave no state");
  return stream.Content();
}

void Vst3Plugin::SetState(const std::string& state) {
  Stream stream(state, kStreamPiece);
  if (component_->setState(&stream) != kResultOk) throw Failure("the plug-in refuses the state");
  // Hosts hand the component's state to the controller as well, also when both are one object.
  Stream again(state, kStreamPiece);
  // Reads from a stream of its own, since reading has moved the first one's position on.
  controller_->setComponentState(&again);
}

void Vst3Plugin::OpenEditor(EditorWindow& window) {
  CloseEditor();
  // Held locally until the editor is attached, so after a throw view_ and window_ stay empty.
  auto view = Ref<IPlugView>::adopt(controller_->createView("editor"));
  if (!view) throw Failure("the plug-in has no editor");
  ViewRect rect{};
  if (view->isPlatformTypeSupported(kPlatformTypeX11) != kResultOk ||
      view->getSize(&rect) != kResultOk) {
    throw Failure("the plug-in has no editor for this desktop");
  }
  window.Resize({rect.right - rect.left, rect.bottom - rect.top});
  window.Show();
  // Set before attached, during which the plug-in may already ask for another size. The lambda
  // keeps a reference to window, which must outlive the editor.
  frame_.onResize = [&window](const ViewRect& wanted) {
    window.Resize({wanted.right - wanted.left, wanted.bottom - wanted.top});
    return true;
  };
  view->setFrame(&frame_);
  if (view->attached(window.Handle(), kPlatformTypeX11) != kResultOk) {
    view->setFrame(nullptr);
    throw Failure("the plug-in doesn't open its editor");
  }
  view_ = std::move(view);
  window_ = &window;
}

void Vst3Plugin::ServeEditor(std::chrono::milliseconds longest) {
  frame_.loop.Run(longest);
  if (!window_) return;
  if (const std::optional<Size> size = window_->TakeResize()) ResizeEditor(*size);
  // What the user turns in the editor comes back to the sound with the next block.
  const std::vector<Edit> edits = handler_.TakeEdits();
  const std::lock_guard guard(lock_);
  // One copy goes to the processor, the other waits for TakeEdits.
  pending_.insert(pending_.end(), edits.begin(), edits.end());
  editorEdits_.insert(editorEdits_.end(), edits.begin(), edits.end());
}

void Vst3Plugin::ResizeEditor(Size size) {
  if (!view_ || view_->canResize() != kResultOk) throw Failure("the editor has a fixed size");
  ViewRect rect{0, 0, size.width, size.height};
  // The plug-in may change rect to a size that it can take, and the window follows that rather
  // than the request.
  view_->checkSizeConstraint(&rect);
  window_->Resize({rect.right, rect.bottom});
  view_->onSize(&rect);
}

void Vst3Plugin::CloseEditor() {
  if (!view_) return;
  // Has to come while the window still exists, since the view is attached to it.
  view_->removed();
  view_->setFrame(nullptr);
  view_ = {};
  window_ = nullptr;
}

std::vector<Edit> Vst3Plugin::TakeEdits() {
  std::vector<Edit> fromBlocks;
  {
    const std::lock_guard guard(lock_);
    // Taken under the lock, which is released before the controller is called, so that processing
    // doesn't wait for the controller.
    fromBlocks.swap(edits_);
  }
  // The controller hears from the host, on its own thread, what came out of a block.
  for (const Edit& edit : fromBlocks) controller_->setParamNormalized(edit.id, edit.value);
  // Changes from the editor come first in the list, those from the blocks last.
  std::vector<Edit> edits = std::exchange(editorEdits_, {});
  const std::vector<Edit> last = handler_.TakeEdits();
  edits.insert(edits.end(), last.begin(), last.end());
  edits.insert(edits.end(), fromBlocks.begin(), fromBlocks.end());
  return edits;
}

std::vector<MidiMessage> Vst3Plugin::TakeMidi() {
  const std::lock_guard guard(lock_);
  return std::exchange(midi_, {});
}

}  // namespace host
