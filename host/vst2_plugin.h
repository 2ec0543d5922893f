// The host's side of VST 2.4.
#pragma once

#include <map>
#include <mutex>

#include "host/library.h"
#include "host/plugin.h"
#include "platform/vst/vst2_records.h"

namespace host {

class Vst2Plugin : public Plugin {
 public:
  explicit Vst2Plugin(const std::filesystem::path& path);
  ~Vst2Plugin() override;

  std::vector<std::pair<std::string, std::string>> Identity() override;
  std::vector<Parameter> Parameters() override;
  void SetParameter(std::uint32_t id, double value) override;
  void Start(double rate, int largestBlock) override;
  int Latency() override { return effect_->initialDelay; }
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
  Vst2::AEffect* Effect() { return effect_; }
  std::int64_t Dispatch(std::int32_t opcode, std::int32_t index = 0, std::int64_t value = 0,
                        void* pointer = nullptr, float option = 0);
  /// How often the plug-in sent each request, by opcode.
  int Requests(std::int32_t opcode) const;

 private:
  static std::int64_t Callback(Vst2::AEffect* effect, std::int32_t opcode, std::int32_t index,
                               std::int64_t value, void* pointer, float option);
  std::int64_t Answer(std::int32_t opcode, std::int32_t index, std::int64_t value, void* pointer,
                      float option);
  void SendMidi(std::span<const MidiMessage> messages);
  std::string Text(std::int32_t opcode, std::int32_t index = 0);

  Library library_;
  Vst2::AEffect* effect_ = nullptr;
  bool running_ = false;
  float rate_ = 44100;
  int largestBlock_ = 1024;
  Vst2::VstTimeInfo time_{};
  // Channels past the first two, such as a side chain, hear silence and go nowhere.
  std::vector<float> silence_;
  std::vector<float> unheard_;
  std::vector<float*> inputs_;
  std::vector<float*> outputs_;
  EditorWindow* window_ = nullptr;  // around the open editor

  // The plug-in calls back from any thread.
  mutable std::mutex lock_;
  std::map<std::int32_t, int> requests_;
  std::vector<Edit> edits_;
  std::vector<MidiMessage> midi_;
};

}  // namespace host
