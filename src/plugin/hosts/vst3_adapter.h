#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/lock.h"
#include "platform/vst/vst3.h"
#include "plugin/hosts/host_interface.h"
#include "plugin/hosts/hosted_plugin.h"

/// The plug-in as a VST 3 host sees it: processor and edit controller in one object.
class YAudioPluginVST3Adapter final : public Vst3::AudioEffect,
                                      public Vst3::EditControllerEx1,
                                      public Vst3::IMidiMapping,
                                      public YAudioPluginAdapter {
 public:
  /// Parameters below this number are the plug-in's own, by their index.
  static constexpr Vst3::ParamID kFirstController = 10000;
  static constexpr int kControllers = 130;  // those of MIDI, aftertouch and pitch bend
  static constexpr Vst3::ParamID kBypass = 32767;

  explicit YAudioPluginVST3Adapter(std::unique_ptr<YHostedPlugin> hosted);

  Vst3::tresult queryInterface(const char* id, void** object) override;
  uint32_t addRef() override { return AudioEffect::addRef(); }
  uint32_t release() override { return AudioEffect::release(); }

  Vst3::tresult initialize(Vst3::FUnknown* context) override;
  Vst3::tresult terminate() override;
  Vst3::tresult setState(Vst3::IBStream* stream) override;
  Vst3::tresult getState(Vst3::IBStream* stream) override;

  Vst3::tresult setActive(Vst3::TBool state) override;
  Vst3::tresult setBusArrangements(Vst3::SpeakerArrangement* inputs, int32_t numInputs,
                                   Vst3::SpeakerArrangement* outputs, int32_t numOutputs) override;
  Vst3::tresult setupProcessing(Vst3::ProcessSetup* setup) override;
  Vst3::tresult setProcessing(Vst3::TBool state) override;
  Vst3::tresult process(Vst3::ProcessData* data) override;
  uint32_t getLatencySamples() override;
  uint32_t getTailSamples() override;

  Vst3::ParamValue getParamNormalized(Vst3::ParamID id) override;
  Vst3::tresult setParamNormalized(Vst3::ParamID id, Vst3::ParamValue value) override;
  Vst3::tresult getParamStringByValue(Vst3::ParamID id, Vst3::ParamValue value,
                                      char16_t* text) override;
  Vst3::tresult getParamValueByString(Vst3::ParamID id, char16_t* text,
                                      Vst3::ParamValue* value) override;
  Vst3::IPlugView* createView(const char* name) override;
  Vst3::tresult getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller,
                                            Vst3::ParamID* id) override;

  // ---- From the plug-in to the host

  void SendAutomation(int32_t index, double value) override;
  void BeginEdit(int32_t index) override;
  void EndEdit(int32_t index) override;
  void SendBypassAutomation(bool on) override;
  void ReportChange() override;
  void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
  void ReportLatency() override;
  bool ChangeEditorSize(const YEditorSize& size) override;

 private:
  struct Change {
    Vst3::ParamID id;
    double value;
  };
  struct ControllerEvent {
    int32_t offset;
    int32_t controller;
    double value;
  };
  class YEditor;
  ~YAudioPluginVST3Adapter() override;
  void SetupBusses();
  void RegisterParameters();
  bool IsOwnParameter(Vst3::ParamID id) const;
  std::atomic<double>* FindTold(Vst3::ParamID id);
  void ForgetTold();
  Vst3::ParamValue GetPresentValue(Vst3::ParamID id);
  void SendValue(Vst3::ParamID id, double value);
  void ReportPendingLatency();

  void ApplyChanges(Vst3::IParameterChanges* changes);
  void TakeChanges(Vst3::IParameterChanges& changes);
  void ApplyParameterChange(Vst3::ParamID id, double value);
  void TakeTransport(const Vst3::ProcessContext& context);
  void TakeEvents(Vst3::IParameterChanges* changes, Vst3::IEventList* events);
  void TakeControllers(Vst3::IParameterChanges& changes);
  void SendController(const ControllerEvent& event);
  void TakeEvent(const Vst3::Event& event);
  double GetEventTime(int32_t offset) const;
  void ProcessAudio(const Vst3::ProcessData& data);
  void SendEvents(Vst3::IEventList& events);

  /// Keeps them while they are called, since the host may let go of any of them meanwhile.
  std::vector<Vst3::Ref<YEditor>> GetViews() const;
  /// For hosts that have no run loop: their other calls on its thread keep the editor alive.
  void ServeEditor();

  std::vector<YEditor*> views_;  // those that the host still has
  bool servesEditor_ = false;
  std::unique_ptr<YHostedPlugin> hosted_;
  YAudioPlugin& plugin_;
  Vst3::SpeakerArrangement inputArrangement_ = Vst3::Speakers::kStereo;
  Vst3::SpeakerArrangement outputArrangement_ = Vst3::Speakers::kStereo;
  YPlayingState playingState_;

  /// Changes that wait for a set-up to end, one for each parameter. Both belong to the audio
  /// thread.
  std::vector<Change> changes_;
  uint32_t settingsLoads_ = 0;  // of the plug-in, when they came
  /// Of the present block, in their order.
  std::vector<ControllerEvent> controllerEvents_;

  /// The parameter whose value is on its way to the host, which may hand it back; none otherwise.
  static constexpr Vst3::ParamID kNone = ~Vst3::ParamID{0};
  std::atomic<Vst3::ParamID> sending_ = kNone;
  YBlockThread blockThread_;

  /// What the host has told the controller, by the plug-in's index, with the bypass behind; none
  /// where the sound has the value. While no block runs, nothing else tells the plug-in. The sound
  /// waits for the block, since hosts echo automation here, late.
  static constexpr double kNoValue = -1;
  std::vector<std::atomic<double>> told_;
  std::atomic<bool> wasTold_ = false;
  Vst3::IParameterChanges* blockOutput_ = nullptr;  // of the present block
  /// Hosts hear of a new latency on their own thread alone.
  std::atomic<bool> latencyPending_ = false;
  std::atomic<bool> isActivating_ = false;

  YLock eventLock_;
  std::vector<Vst3::Event> outputEvents_;
};
