#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/lock.h"
#include "platform/vst/vst2.h"
#include "plugin/hosts/host_interface.h"
#include "plugin/hosts/hosted_plugin.h"
#include "text/data_block.h"

namespace Vst2 {

/// The plug-in as a VST 2.4 host sees it.
class YAudioPluginVSTAdapter final : public AudioEffectX, public YAudioPluginAdapter {
 public:
  YAudioPluginVSTAdapter(audioMasterCallback host, std::unique_ptr<YHostedPlugin> hosted);
  ~YAudioPluginVSTAdapter() override;
  using AudioEffect::setUniqueID;

  void suspend() override;
  void resume() override;
  void setSampleRate(float rate) override;
  void setBlockSize(int32_t frames) override;

  void processReplacing(float** inputs, float** outputs, int32_t frames) override;
  int32_t processEvents(VstEvents* events) override;

  void setParameter(int32_t index, float value) override;
  float getParameter(int32_t index) override;
  void getParameterLabel(int32_t index, char* text) override;
  void getParameterDisplay(int32_t index, char* text) override;
  void getParameterName(int32_t index, char* text) override;
  void setProgram(int32_t) override {}

  int32_t getChunk(void** data, bool isProgram) override;
  int32_t setChunk(void* data, int32_t size, bool isProgram) override;

  bool getEffectName(char* text) override;
  bool getVendorString(char* text) override;
  bool getProductString(char* text) override;
  int32_t getVendorVersion() override { return 1; }
  int32_t canDo(const char* text) override;
  bool getInputProperties(int32_t index, VstPinProperties* properties) override;
  bool getOutputProperties(int32_t index, VstPinProperties* properties) override;
  bool setSpeakerArrangement(VstSpeakerArrangement* input, VstSpeakerArrangement* output) override;

  // ---- From the plug-in to the host

  void SendAutomation(int32_t index, double value) override;
  void BeginEdit(int32_t index) override { beginEdit(index); }
  void EndEdit(int32_t index) override { endEdit(index); }
  /// The interface knows no bypass parameter.
  void SendBypassAutomation(bool) override { ReportChange(); }
  void ReportChange() override { updateDisplay(); }
  void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;
  void ReportLatency() override;
  bool ChangeEditorSize(const YEditorSize& size) override;

  class YEditor;

 private:
  void Connect();
  void TakeTransport();
  void ProcessAudio(float** inputs, float** outputs, int32_t frames);
  void TakeTime(const VstTimeInfo& time);
  void SendMIDI();
  void SendChangedParameters();

  std::unique_ptr<YHostedPlugin> hosted_;
  YAudioPlugin& plugin_;
  YDataBlock chunk_;  // the host reads the bytes of the last `getChunk`
  YPlayingState playingState_;
  YBlockThread blockThread_;
  // What changes inside a block. The host hears of it after the block: during one the plug-in holds
  // locks for which another thread of the host may wait, while the host waits for that thread.
  bool latencyChanged_ = false;
  bool parametersChanged_ = false;
  std::vector<uint8_t> changedParameters_;  // by index
  /// The parameter whose value is on its way to the host, which may hand it back; -1 for none.
  std::atomic<int32_t> sending_ = -1;

  YLock midiLock_;
  std::vector<VstMidiEvent> midiOutput_;
  // The audio thread's own; both keep their room from block to block.
  std::vector<VstMidiEvent> sentMIDI_;
  std::vector<char> sentList_;
};

}  // namespace Vst2
