// A small plug-in for the tests of the host program and of the interface classes: a gain that can
// invert, 32 frames late. MIDI controller 7 turns the gain, and notes come out again as they went
// in. It speaks both interfaces, as thinly as they allow.
#include <array>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <string>

#include "platform/vst/text.h"
#include "platform/vst/vst2.h"
#include "platform/vst/vst3.h"

namespace {

constexpr int kParameters = 2;
constexpr int kLatency = 32;

// The sound and state behind both plug-in classes below, which is why a state stored through one
// interface loads through the other. Values run from 0 to 1: a gain of 0.5 leaves the level as it
// is, and the second value inverts above 0.5.
struct Gain {
  std::array<double, kParameters> values{0.5, 0};
  // One queue per channel. After Reset each holds kLatency samples between calls.
  std::array<std::deque<float>, 2> delay;

  static std::u16string_view Name(std::size_t index) { return index == 0 ? u"Gain" : u"Invert"; }

  std::string ValueText(std::size_t index, double value) const {
    if (index == 1) return value > 0.5 ? "on" : "off";
    // In percent, with fractions cut off: 0.5 gives 100 and 0.125 gives 25.
    return std::to_string(static_cast<int>(value * 200));
  }

  void Reset() {
    // These zeros are the delay. Process takes out one sample for each it puts in, so the first
    // input appears 32 frames later. With empty queues it would come straight out.
    for (auto& channel : delay) channel.assign(kLatency, 0);
  }

  void Process(std::size_t channel, const float* input, float* output, int frames) {
    // For example, 0.25 with inversion on gives 0.25 * 2 * -1 = -0.5.
    const double factor = values[0] * 2 * (values[1] > 0.5 ? -1 : 1);
    for (int i = 0; i < frames; ++i) {
      // The input is read before the output is written, so both may be the same buffer. Pushing
      // first also means the queue is never empty when its front is taken.
      delay[channel].push_back(static_cast<float>(input[i] * factor));
      output[i] = delay[channel].front();
      delay[channel].pop_front();
    }
  }

  /// Longer than a stream's pieces, so that a half-read state can't pass for a whole one.
  std::string Store() const {
    // std::to_string writes six decimals, so 0.125 survives exactly while finer values are
    // rounded.
    return "gain " + std::to_string(values[0]) + " " + std::to_string(values[1]) +
           std::string(500, '.') + "end";
  }
  // Looks for the end mark first and reads into a copy, so a refused state leaves the current
  // values as they were.
  bool Load(const std::string& state) {
    std::array<double, kParameters> read{};
    if (!state.ends_with("end")) return false;
    if (std::sscanf(state.c_str(), "gain %lf %lf", &read[0], &read[1]) != 2) return false;
    values = read;
    return true;
  }
};

class Vst2Gain final : public Vst2::AudioEffectX {
 public:
  // These calls reach the host while the effect is still being built, before VSTPluginMain has
  // returned it. The host's callback has to cope with that.
  explicit Vst2Gain(Vst2::audioMasterCallback host) : AudioEffectX(host, 0, kParameters) {
    setUniqueID(Vst2::fourCharacters("Gain"));
    setNumInputs(2);
    setFlag(Vst2::EffectFlag::kProgramChunks, true);
    setInitialDelay(kLatency);
    wantEvents();
    ioChanged();
  }

  void resume() override { gain_.Reset(); }
  void processReplacing(float** inputs, float** outputs, std::int32_t frames) override {
    for (std::size_t c = 0; c < 2; ++c) gain_.Process(c, inputs[c], outputs[c], frames);
  }
  std::int32_t processEvents(Vst2::VstEvents* events) override {
    for (int i = 0; i < events->numEvents; ++i) {
      const auto event = reinterpret_cast<Vst2::VstMidiEvent*>(events->events[i]);
      // Status 0xB0 is a controller message on the first MIDI channel; other channels don't turn
      // the gain. The range 0 to 127 becomes 0 to 1.
      if (event->midiData[0] == 0xB0 && event->midiData[1] == 7) {
        // Goes through the automated call so that the host hears of the change as well.
        setParameterAutomated(0, static_cast<float>(event->midiData[2] / 127.0));
      }
    }
    // Sends on the whole list, controller messages included.
    sendVstEventsToHost(events);
    return 1;
  }

  void setParameter(std::int32_t index, float value) override { Value(index) = value; }
  float getParameter(std::int32_t index) override { return static_cast<float>(Value(index)); }
  void getParameterLabel(std::int32_t index, char* text) override {
    Copy(text, Vst2::TextSize::kParameterLabel, index == 0 ? "%" : "");
  }
  void getParameterDisplay(std::int32_t index, char* text) override {
    Copy(text, Vst2::TextSize::kParameterDisplay,
         gain_.ValueText(static_cast<std::size_t>(index), Value(index)));
  }
  void getParameterName(std::int32_t index, char* text) override {
    const auto name = Gain::Name(static_cast<std::size_t>(index));
    Copy(text, Vst2::TextSize::kParameterName, std::string(name.begin(), name.end()));
  }
  bool getEffectName(char* text) override {
    Copy(text, Vst2::TextSize::kEffectName, "Test gain");
    return true;
  }

  std::int32_t getChunk(void** data, bool) override {
    // Kept in a member because the host receives just a pointer. It holds until the next call or
    // until the effect is deleted.
    chunk_ = gain_.Store();
    *data = chunk_.data();
    return static_cast<std::int32_t>(chunk_.size());
  }
  std::int32_t setChunk(void* data, std::int32_t size, bool) override {
    return gain_.Load({static_cast<const char*>(data), static_cast<std::size_t>(size)});
  }

 private:
  static void Copy(char* text, std::size_t size, const std::string& from) {
    copyText(text, size, std::string_view(from));
  }
  // Expects 0 or 1; the index isn't checked here.
  double& Value(std::int32_t index) { return gain_.values[static_cast<std::size_t>(index)]; }

  Gain gain_;
  std::string chunk_;
};

// One object is processor, controller and MIDI mapping at once, so all of them work on the same
// gain_ and no messages between halves are needed.
class Vst3Gain final : public Vst3::AudioEffect,
                       public Vst3::EditControllerEx1,
                       public Vst3::IMidiMapping {
 public:
  // Answers for the two interfaces added here and leaves the rest to AudioEffect. The casts
  // matter, as each base lies at its own address within the object. The caller gets a reference of
  // its own, hence addRef.
  Vst3::tresult queryInterface(const char* id, void** object) override {
    if (id && object && Vst3::IEditController::iid == id) {
      *object = static_cast<Vst3::IEditController*>(this);
    } else if (id && object && Vst3::IMidiMapping::iid == id) {
      *object = static_cast<Vst3::IMidiMapping*>(this);
    } else {
      return AudioEffect::queryInterface(id, object);
    }
    addRef();
    return Vst3::kResultOk;
  }
  // The other bases declare these too. Sending all of them to AudioEffect keeps a single count for
  // the object.
  std::uint32_t addRef() override { return AudioEffect::addRef(); }
  std::uint32_t release() override { return AudioEffect::release(); }

  Vst3::tresult initialize(Vst3::FUnknown* context) override {
    // The base reports kResultFalse when it is already initialized. Leaving here keeps buses and
    // parameters from being added a second time.
    if (AudioEffect::initialize(context) == Vst3::kResultFalse) return Vst3::kResultOk;
    addAudioInput(u"In", Vst3::Speakers::kStereo);
    addAudioOutput(u"Out", Vst3::Speakers::kStereo);
    addEventInput(u"Midi in");
    addEventOutput(u"Midi out");
    for (std::size_t i = 0; i < kParameters; ++i) {
      // The id equals the index into values, which process and getParamNormalized rely on. The
      // second argument is the number of steps: 0 for the smooth gain, 1 for the switch.
      addParameter(Gain::Name(i), i == 1, gain_.values[i], Vst3::kCanAutomate,
                   static_cast<Vst3::ParamID>(i));
    }
    return Vst3::kResultOk;
  }
  Vst3::tresult terminate() override { return AudioEffect::terminate(); }

  Vst3::tresult setActive(Vst3::TBool state) override {
    if (state) gain_.Reset();
    return Vst3::kResultOk;
  }
  Vst3::tresult setBusArrangements(Vst3::SpeakerArrangement*, std::int32_t,
                                   Vst3::SpeakerArrangement*, std::int32_t) override {
    // Refuses any other arrangement, so the stereo buses added in initialize stay and process can
    // count on two channels.
    return Vst3::kResultFalse;
  }
  std::uint32_t getLatencySamples() override { return kLatency; }
  std::uint32_t getTailSamples() override { return 0; }

  Vst3::tresult process(Vst3::ProcessData* data) override {
    Vst3::IParameterChanges& changes = *data->inputParameterChanges;
    for (std::int32_t i = 0; i < changes.getParameterCount(); ++i) {
      Vst3::IParamValueQueue& queue = *changes.getParameterData(i);
      std::int32_t offset = 0;
      double value = 0;
      // Takes the last point of the queue and applies it to the whole block.
      queue.getPoint(queue.getPointCount() - 1, &offset, &value);
      Vst3::ParamID id = queue.getParameterId();
      // The MIDI controller arrives as a parameter id of its own. It is turned into the gain and
      // also written to the output changes, so that the host learns the new value.
      if (id == kController7) {
        id = 0;
        data->outputParameterChanges->addParameterData(&id, nullptr)->addPoint(0, value, nullptr);
      }
      gain_.values[id] = value;
    }
    Vst3::Event event{};
    // Asking past the last event gives another result than kResultOk, which ends the loop.
    for (std::int32_t i = 0; data->inputEvents->getEvent(i, &event) == Vst3::kResultOk; ++i) {
      data->outputEvents->addEvent(&event);
    }
    // Stands after changes and events, so a block without audio still delivers them.
    if (data->numOutputs == 0) return Vst3::kResultOk;
    for (std::size_t c = 0; c < 2; ++c) {
      gain_.Process(c, data->inputs->channelBuffers32[c], data->outputs->channelBuffers32[c],
                    data->numSamples);
    }
    return Vst3::kResultOk;
  }

  Vst3::tresult getState(Vst3::IBStream* stream) override {
    std::string state = gain_.Store();
    // A stream may take less than it is offered, so writing goes on from where it stopped. A count
    // of 0 or less gives up, as the loop would otherwise never end.
    for (std::size_t done = 0; done < state.size();) {
      std::int32_t count = 0;
      stream->write(&state[done], static_cast<std::int32_t>(state.size() - done), &count);
      if (count <= 0) return Vst3::kResultFalse;
      done += static_cast<std::size_t>(count);
    }
    return Vst3::kResultOk;
  }
  Vst3::tresult setState(Vst3::IBStream* stream) override {
    std::string state;
    char piece[256];
    // Reads until the stream has no more. With both values between 0 and 1 the state has 22 + 500
    // + 3 = 525 characters, which takes at least three pieces of 256.
    for (std::int32_t count = 0;
         stream->read(piece, sizeof piece, &count) == Vst3::kResultOk && count > 0;) {
      state.append(piece, static_cast<std::size_t>(count));
    }
    return gain_.Load(state) ? Vst3::kResultOk : Vst3::kResultFalse;
  }

  Vst3::ParamValue getParamNormalized(Vst3::ParamID id) override { return gain_.values[id]; }
  Vst3::tresult getParamStringByValue(Vst3::ParamID id, Vst3::ParamValue value,
                                      char16_t* text) override {
    const std::string plain = gain_.ValueText(id, value);
    // The text is plain ASCII, so widening each character gives valid UTF-16.
    copyText(text, 128, std::u16string_view(std::u16string(plain.begin(), plain.end())));
    return Vst3::kResultOk;
  }
  Vst3::tresult getParamValueByString(Vst3::ParamID, char16_t*, Vst3::ParamValue*) override {
    return Vst3::kNotImplemented;
  }
  Vst3::tresult getMidiControllerAssignment(std::int32_t, std::int16_t, std::int16_t controller,
                                            Vst3::ParamID* id) override {
    // Bus and channel don't matter: controller 7 leads to the same parameter on all of them.
    if (controller != 7) return Vst3::kResultFalse;
    *id = kController7;
    return Vst3::kResultOk;
  }

 private:
  // Differs from the real ids 0 and 1, so process can tell the controller from a change of the
  // gain itself. It is not added as a parameter.
  static constexpr Vst3::ParamID kController7 = 1007;

  Gain gain_;
};

Vst3::PFactoryInfo FactoryInfo() {
  Vst3::PFactoryInfo info{};
  copyText(info.vendor, std::string_view("Kestova"));
  return info;
}

Vst3::PClassInfo2 ClassInfo() {
  Vst3::PClassInfo2 info{};
  // Fifteen characters, which with a closing zero fill the 16 bytes of a class id.
  copyText(info.cid, std::string_view("Kestova test 01"));
  copyText(info.category, std::string_view("Audio Module Class"));
  copyText(info.name, std::string_view("Test gain"));
  return info;
}

}  // namespace

// C linkage and default visibility keep the plain function name in the library, by which a host
// looks it up.
#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT Vst2::AEffect* VSTPluginMain(Vst2::audioMasterCallback host) {
  return (new Vst2Gain(host))->getAeffect();
}

EXPORT Vst3::IPluginFactory* GetPluginFactory() {
  // Made at the first call and shared by later ones. Being static, it doesn't depend on its count
  // to stay alive.
  static Vst3::CPluginFactory factory(
      FactoryInfo(),
      {{ClassInfo(), [] {
          // FUnknown is a base along several paths, so the cast has to go through one of them.
          // IComponent is the one chosen.
          return static_cast<Vst3::FUnknown*>(static_cast<Vst3::IComponent*>(new Vst3Gain));
        }}});
  factory.addRef();
  return &factory;
}
