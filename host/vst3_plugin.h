// The host's side of VST 3, for plug-ins whose component and controller are one object.
#pragma once

#include "host/library.h"
#include "host/plugin.h"
#include "host/vst3_objects.h"

namespace host {

class Vst3Plugin : public Plugin {
 public:
  /// `path` is the bundle's folder or the library itself.
  explicit Vst3Plugin(const std::filesystem::path& path);
  ~Vst3Plugin() override;

  std::vector<std::pair<std::string, std::string>> Identity() override;
  std::vector<Parameter> Parameters() override;
  void SetParameter(std::uint32_t id, double value) override;
  void Start(double rate, int largestBlock) override;
  int Latency() override { return static_cast<int>(processor_->getLatencySamples()); }
  void Process(const Block& block) override;
  std::string GetState() override;
  void SetState(const std::string& state) override;
  std::vector<Edit> TakeEdits() override;
  std::vector<MidiMessage> TakeMidi() override;

  /// The plug-in itself, for calls that this class doesn't make.
  Vst3::IComponent* Component() { return component_.get(); }
  Vst3::IAudioProcessor* Processor() { return processor_.get(); }
  Vst3::IEditController* Controller() { return controller_.get(); }
  ComponentHandler& Handler() { return handler_; }
  /// States pass in pieces of at most this many bytes.
  void SetLargestPiece(std::int32_t size) { largestPiece_ = size; }

 private:
  /// Switches the module on and off, as a host does around everything else.
  struct Module {
    explicit Module(const std::filesystem::path& path);
    ~Module();
    Library library;
  };
  /// The buses of one direction, as process() takes them.
  struct Buses {
    std::vector<float*> channels;
    std::vector<Vst3::AudioBusBuffers> buffers;
  };

  Buses MakeBuses(Vst3::BusDirection direction, const std::array<float*, 2>& sound,
                  std::vector<float>& rest);
  void AddMidi(const MidiMessage& message, ParameterChanges& changes, EventList& events);
  void Stop();

  Module module_;
  Application application_;
  ComponentHandler handler_;
  Vst3::PFactoryInfo factoryInfo_{};
  Vst3::PClassInfo2 classInfo_{};
  Vst3::Ref<Vst3::IComponent> component_;
  Vst3::Ref<Vst3::IAudioProcessor> processor_;
  Vst3::Ref<Vst3::IEditController> controller_;
  Vst3::Ref<Vst3::IMidiMapping> midiMapping_;
  std::int32_t largestPiece_ = INT32_MAX;
  double rate_ = 44100;
  bool running_ = false;
  std::vector<float> silence_;
  std::vector<float> unheard_;

  std::mutex lock_;
  std::vector<Edit> pending_;  // changes for the next block
  std::vector<Edit> edits_;
  std::vector<MidiMessage> midi_;
};

}  // namespace host
