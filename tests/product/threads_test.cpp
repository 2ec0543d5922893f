// A host's threads, all the way through the two interfaces.
#include <gtest/gtest.h>

#include <string_view>
#include <thread>

#include "host/vst3_objects.h"
#include "module/product.h"
#include "plugin/hosts/vst2_adapter.h"
#include "plugin/hosts/vst3_adapter.h"
#include "support/allocations.h"
#include "support/empty_home.h"

namespace {

// Both hosts announce this as the maximum block size and every buffer below is exactly this long,
// so a block passed to Play may have 1 to 512 frames.
constexpr int kLargestBlock = 512;

// Lets the same test drive the plug-in through either interface. A derived constructor has to set
// plugin before it calls AssignController, and SetUp has to run before the first Play.
class Host {
 public:
  virtual ~Host() = default;
  virtual void SetUp(double rate) = 0;
  virtual void Save() = 0;
  /// Turns a parameter by automation and another one by MIDI, and plays.
  virtual void Play(int frames, int parameter, double value) = 0;

  // Borrowed: the derived constructors read it before they move the owning object into the
  // adapter, so it is valid only as long as that adapter.
  YAudioPlugin* plugin = nullptr;
  std::vector<float> left = std::vector<float>(kLargestBlock);
  std::vector<float> right = std::vector<float>(kLargestBlock);
  /// What the plug-in allocated while it was called from the audio thread.
  int allocations = 0;

 protected:
  // Ties MIDI controller 7 to the panorama. Without this state the controller that Play sends
  // would have no parameter to turn.
  void AssignController() {
    constexpr std::string_view kState = R"(<settings ControllersEnabled="1"><Controllers>
      <Controller0 Enabled="1" Controller="7" ParameterName="Globals - Panorama"/>
    </Controllers></settings>)";
    LoadHostState(*plugin, YDataBlock::Borrow(kState.data(), kState.size()));
  }
  template <class Call>
  void Count(Call&& call) {
    // Takes the difference of a global counter, so whatever Play builds before it calls Count,
    // such as the lists of events, isn't charged to the plug-in.
    const int before = g_allocations;
    call();
    allocations += g_allocations - before;
  }

  std::vector<float> sound_ = std::vector<float>(kLargestBlock, 0.25f);
  float* inputs_[2] = {sound_.data(), sound_.data()};
  // Takes the addresses of left and right, which therefore have to be declared earlier and must
  // never be resized.
  float* outputs_[2] = {left.data(), right.data()};
};

class Vst2Host final : public Host {
 public:
  Vst2Host() {
    auto hosted = CreateKestovaAudioEffectPlugin();
    plugin = hosted->plugin.get();
    // Captures nothing, so it converts to the plain function pointer that the interface wants.
    // Only the question for the version gets a real answer, 2400 for VST 2.4.
    const auto answer = [](Vst2::AEffect*, int32_t opcode, int32_t, int64_t, void*,
                           float) -> int64_t {
      return opcode == Vst2::HostOpcode::kVersion ? 2400 : 0;
    };
    effect_ = (new Vst2::YAudioPluginVSTAdapter(answer, std::move(hosted)))->getAeffect();
    AssignController();
  }
  ~Vst2Host() override { Dispatch(Vst2::Opcode::kClose); }

  // Rate and block size go first, because switching on is the moment when a plug-in may prepare
  // for them. PlayThroughSavesAndSetUps calls this again while blocks are being played.
  void SetUp(double rate) override {
    Dispatch(Vst2::Opcode::kSetSampleRate, 0, nullptr, static_cast<float>(rate));
    Dispatch(Vst2::Opcode::kSetBlockSize, kLargestBlock);
    Dispatch(Vst2::Opcode::kMainsChanged, 1);
  }
  void Save() override {
    void* state = nullptr;
    EXPECT_GT(Dispatch(Vst2::Opcode::kGetChunk, 0, &state), 0);
  }
  void Play(int frames, int parameter, double value) override {
    Vst2::VstMidiEvent midi{};
    midi.type = Vst2::EventType::kMidi;
    midi.midiData[0] = 0xB0;
    midi.midiData[1] = 7;
    // Scales 0 to 1 to the seven bits of a MIDI value and cuts off the fraction: 0.5 gives 63, and
    // 1 gives 127.
    midi.midiData[2] = static_cast<uint8_t>(value * 127);
    Vst2::VstEvents events{1, 0, {reinterpret_cast<Vst2::VstEvent*>(&midi)}};
    Count([&] {
      effect_->setParameter(effect_, parameter, static_cast<float>(value));
      // Events belong to the block that follows them, so they are sent before processReplacing.
      // They live on the stack of Play and outlast both calls.
      Dispatch(Vst2::Opcode::kProcessEvents, 0, &events);
      effect_->processReplacing(effect_, inputs_, outputs_, frames);
    });
  }

 private:
  int64_t Dispatch(int32_t opcode, int64_t value = 0, void* pointer = nullptr, float option = 0) {
    return effect_->dispatcher(effect_, opcode, 0, value, pointer, option);
  }

  Vst2::AEffect* effect_;
};

class Vst3Host final : public Host {
 public:
  Vst3Host() {
    auto hosted = CreateKestovaAudioEffectPlugin();
    plugin = hosted->plugin.get();
    // adopt takes over the reference that the new object starts with; counting another one would
    // keep the adapter alive forever.
    component_ = Vst3::Ref<Vst3::IComponent>::adopt(new YAudioPluginVST3Adapter(std::move(hosted)));
    processor_ = Vst3::query<Vst3::IAudioProcessor>(component_.get());
    component_->initialize(nullptr);
    AssignController();
  }

  void SetUp(double rate) override {
    Vst3::ProcessSetup setup{Vst3::kRealtime, Vst3::kSample32, kLargestBlock, rate};
    processor_->setupProcessing(&setup);
    component_->setActive(true);
  }
  void Save() override {
    host::Stream state;
    EXPECT_EQ(component_->getState(&state), Vst3::kResultOk);
  }
  void Play(int frames, int parameter, double value) override {
    host::ParameterChanges changes;
    changes.Add(static_cast<Vst3::ParamID>(parameter), 0, value);
    // VST 3 delivers controllers as parameter changes, so controller 7 is a parameter ID here, and
    // its value stays between 0 and 1 instead of 0 and 127.
    changes.Add(YAudioPluginVST3Adapter::kFirstController + 7, 0, value);
    Vst3::AudioBusBuffers input{2, 0, inputs_}, output{2, 0, outputs_};
    Vst3::ProcessData data{};
    data.numSamples = frames;
    data.numInputs = data.numOutputs = 1;
    data.inputs = &input;
    data.outputs = &output;
    data.inputParameterChanges = &changes;
    Count([&] { processor_->process(&data); });
  }

 private:
  Vst3::Ref<Vst3::IComponent> component_;
  Vst3::Ref<Vst3::IAudioProcessor> processor_;
};

class HostThreads : public testing::TestWithParam<bool> {
 protected:
  HostThreads() {
    if (GetParam()) {
      host = std::make_unique<Vst3Host>();
    } else {
      host = std::make_unique<Vst2Host>();
    }
  }

  // Declared before host, so it exists before the plug-in is created and goes only after the
  // plug-in has gone.
  EmptyHome home;
  std::unique_ptr<Host> host;
};
INSTANTIATE_TEST_SUITE_P(Through, HostThreads, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

/// The parameters of the effect, which come first.
constexpr int kEffectParameters = 21;

TEST_P(HostThreads, AllocateNothingFromTheFirstBlockOn) {
  host->SetUp(48000);
  for (int i = 0; i < 500; ++i) {
    // The first block is the largest; the others vary between 1 and 512. Block 1 has 38 frames,
    // and block 14 has 1 + 518 % 512 = 7.
    const int frames = i ? 1 + i * 37 % kLargestBlock : kLargestBlock;
    host->Play(frames, i % kEffectParameters, i % 7 / 6.0);
    ASSERT_EQ(host->allocations, 0) << "block " << i;
  }
  EXPECT_GT(host->plugin->parameters.GetParameter(1), 0) << "no MIDI arrived";
}

TEST_P(HostThreads, PlayThroughSavesAndSetUps) {
  host->SetUp(44100);
  // Goes into the last frame of both channels before each block. If it is still there afterwards,
  // the plug-in didn't fill the block to its end; no sound comes near this value.
  constexpr float kMarker = 1e30f;
  std::atomic<bool> playing = true;
  // Needs no atomic: only the audio thread writes it, and it is read after join. The same goes for
  // host->allocations.
  int untouched = 0;
  std::thread audio([&] {
    int frames = 0;
    // Plays 2,646,000 frames, a minute at 44.1 kHz, as fast as the machine can. The sizes start
    // with 18 and 28 and stay between 1 and 512.
    for (int done = 0, i = 0; done < 60 * 44100; done += frames, ++i) {
      frames = 1 + (frames * 29 + 17) % kLargestBlock;
      host->left[frames - 1] = host->right[frames - 1] = kMarker;
      host->Play(frames, i % kEffectParameters, i % 11 / 10.0);
      untouched += host->left[frames - 1] == kMarker || host->right[frames - 1] == kMarker;
    }
    playing = false;
  });
  constexpr double kRates[] = {44100, 48000, 96000};
  for (int i = 0; playing; ++i) {
    host->Save();
    // Every fourth round changes the rate: round 0 sets 44100, round 4 sets 48000, round 8 sets
    // 96000, and round 12 starts over.
    if (i % 4 == 0) host->SetUp(kRates[i / 4 % 3]);
    for (int index = 0; index < kEffectParameters; ++index) {
      host->plugin->parameters.SetParameter(index, i % 5 / 4.0);
      host->plugin->parameters.GetParameterValueName(index);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  audio.join();
  EXPECT_EQ(untouched, 0);
  EXPECT_EQ(host->allocations, 0);
}

}  // namespace
