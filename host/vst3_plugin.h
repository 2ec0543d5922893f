// The host's side of VST 3, for plug-ins whose component and controller are one object.
#pragma once

#include <map>

#include "host/library.h"
#include "host/plugin.h"
#include "host/run_loop.h"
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
  void OpenEditor(EditorWindow& window) override;
  void ServeEditor(std::chrono::milliseconds longest) override;
  void ResizeEditor(Size size) override;
  void CloseEditor() override;
  std::vector<Edit> TakeEdits() override;
  std::vector<MidiMessage> TakeMidi() override;

  /// The plug-in itself, for calls that this class doesn't make.
  Vst3::IComponent* Component() { return component_.get(); }
  Vst3::IAudioProcessor* Processor() { return processor_.get(); }
  Vst3::IEditController* Controller() { return controller_.get(); }
  ComponentHandler& Handler() { return handler_; }
  EditorFrame& Frame() { return frame_; }
  Vst3::IPlugView* View() { return view_.get(); }

 private:
  /// Switches the module on and off, as a host does around everything else.
  struct Module {
    explicit Module(const std::filesystem::path& path);
    ~Module();
    Library library;
  };
  /// The buses of one direction, as process() takes them. The first two channels of the first bus
  /// carry each block's sound; all others, such as a side chain, share one buffer.
  class Buses {
   public:
    void Prepare(Vst3::IComponent& component, Vst3::BusDirection direction, int largestBlock);
    Vst3::AudioBusBuffers* Connect(const std::array<float*, 2>& sound);
    std::int32_t Count() const { return static_cast<std::int32_t>(buffers_.size()); }

   private:
    std::vector<float> rest_;
    std::vector<float*> channels_;
    std::vector<Vst3::AudioBusBuffers> buffers_;
  };

  /// Notes are events; controllers reach a plug-in as changes of the parameters that it names.
  void AddMidi(const MidiMessage& message, ParameterChanges& changes, EventList& events);
  void Collect(ParameterChanges& changes, const EventList& events);
  void Stop();

  Module module_;
  Application application_;
  ComponentHandler handler_;
  Vst3::PFactoryInfo factoryInfo_{};
  Vst3::PClassInfo2 classInfo_{};
  Vst3::Ref<Vst3::IComponent> component_;
  Vst3::Ref<Vst3::IAudioProcessor> processor_;
  Vst3::Ref<Vst3::IEditController> controller_;
  EditorFrame frame_;
  Vst3::Ref<Vst3::IPlugView> view_;  // of the open editor
  EditorWindow* window_ = nullptr;   // around it
  /// The parameter that stands for each controller, by channel and number.
  std::map<std::pair<std::int16_t, std::int16_t>, Vst3::ParamID> controllers_;
  double rate_ = 44100;
  bool running_ = false;
  Buses inputs_;
  Buses outputs_;

  std::mutex lock_;
  std::vector<Edit> pending_;      // changes for the next block
  std::vector<Edit> edits_;        // made by the plug-in in a block
  std::vector<Edit> editorEdits_;  // made in the open editor
  std::vector<MidiMessage> midi_;
};

}  // namespace host
