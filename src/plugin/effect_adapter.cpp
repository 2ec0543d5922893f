/*
 * Joins a plug-in to one effect that is reached through its interface function. `Initialize`
 * creates the effect, takes channel names and parameters from its `info` and then loads the
 * default settings. `InitProcessing` prepares the effect for channels, rate and block size, after
 * which `Process` hands it the sound. Changed parameters travel by a flag in `info`, which
 * `Process` clears before it lets the effect derive its filters and gains anew. Questions of
 * latency, tail and input groups go to the effect, with a fallback while there is none.
 */
#include "plugin/effect_adapter.h"

#include <algorithm>

#include "core/exception.h"
#include "plugin/plugin_configuration.h"
#include "plugin/plugin_editor.h"

YAudioEffectPluginToAudioPluginAdapter::YAudioEffectPluginToAudioPluginAdapter() {
  acceptsMIDI = true;
  sharedState_.editorMode = &editorMode;
}

// The body runs before the members are destroyed, so the effect, which `effectHost_` releases in
// its own destructor, still exists while the editor and the adapters go.
YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter() {
  editor.reset();
  // The adapters work on the effect's own records.
  ClearAutomationAdapters();
}

void YAudioEffectPluginToAudioPluginAdapter::Initialize(const YString& product,
                                                        const YString& vendor,
                                                        YCallbackRecord::Function effectInterface,
                                                        const YEditorSize& minimumEditorSize) {
  productName = product;
  vendorName = vendor;
  editorMinimumSize = minimumEditorSize;
  if (effectHost_.CreatePlugin(effectInterface) != YAudioEffectPluginHost::kCreated) {
    throw YException("Error creating plugin.");
  }
  effect_ = effectHost_.GetEffect();

  inputNames = {"In L", "In R"};
  outputNames = {"Out L", "Out R"};
  // `inputPairs` counts the main input too. With 3 pairs the loop adds "Sidechain L 1" to
  // "Sidechain R 2", with 2 pairs a single side chain without a number, and with 1 pair nothing.
  const int32_t sidechains = effect_->info.inputPairs - 1;
  for (int32_t i = 1; i <= sidechains; ++i) {
    const YString number = sidechains > 1 ? " " + YString::FromInteger(i) : YString();
    inputNames.push_back("Sidechain L" + number);
    inputNames.push_back("Sidechain R" + number);
  }

  CreateParameters(*effect_);
  context_.wantsTime = wantsTime;
  // Until here the effect's pointer leads to the `ownState` within its `info`. From now on both
  // sides share one record, through which the effect also finds the `editorMode` that the
  // constructor linked.
  effect_->info.sharedState = &sharedState_;
  BuildParameterTable();
  editorMode = YPluginConfiguration::GetEditorMode(editorMode);
  UpdateMaxBufferSize();
  guarded("YAudioEffectPluginToAudioPluginAdapter::Initialize", [&] { LoadDefaultSettings(); });
}

// Acts on a changed block size alone and lets the other requests pass.
void YAudioEffectPluginToAudioPluginAdapter::OnRequest(YPlugin::Request request, int32_t) {
  if (request == YPlugin::kBlockSizeChanged) UpdateMaxBufferSize();
}

// ---- Processing

void YAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
  {
    // `StoreSettings` and the random settings call this while they hold `AllLocks` themselves, so
    // one thread must be able to take these locks twice. The inner hold ends before
    // `UpdateLatency`.
    const AllLocks locks(*this);
    YAudioPlugin::InitProcessing();
    sharedState_.monoStyle = GetInfo(channelMode).monoStyle;
    if (effect_) {
      // The order counts: the effect derives its filters and delays for the rate that
      // `SetupProcessing` has just announced, and `UpdateDelays` comes when the effect is through
      // with that.
      effect_->SetupProcessing(GetEffectInputCount(), GetInnerSampleRate(),
                               GetMaximumInnerBlockSize());
      effect_->UpdateProcessing();
      effect_->ApplyParameterValues();
    }
    UpdateDelays();
  }
  UpdateLatency();
}

void YAudioEffectPluginToAudioPluginAdapter::UpdateMaxBufferSize() {
  // A limit of 0 or less becomes 1, so `BeforeProcessing` can't pass on an empty block size.
  context_.maximumBlockSize = std::max(effect_->info.maximumBlockSize, 1);
}

void YAudioEffectPluginToAudioPluginAdapter::BeforeProcessing(const float* const*, float* const*,
                                                              int32_t, bool) {
  maximumSubBlock = context_.maximumBlockSize;
  interpolationSubBlock = context_.maximumLFOBlockSize;
}

void YAudioEffectPluginToAudioPluginAdapter::Process(const float* const* inputs,
                                                     float* const* outputs, int32_t frames) {
  guarded("YAudioEffectPluginToAudioPluginAdapter::Process", [&] {
    if (context_.wantsTime) GetTimeInfo(context_);
    // Reading and clearing are one atomic step, and it comes before the update. A parameter that
    // changes during `UpdateProcessing` sets the flag again and is picked up by the next call.
    // Clearing afterwards would lose it.
    if (effect_->info.updatePending.exchange(false)) effect_->UpdateProcessing();
    effect_->ProcessBlock(context_, inputs, outputs, frames);
  });
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessUpdate() {
  if (editor && effect_) effect_->ProcessUpdate();
}

// ---- What the host asks. The effect gets two channels at least, whatever the channel mode.

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectInputCount() const {
  // With one channel in the base class the effect still gets 2, while 6 stay 6.
  return std::max(YAudioPlugin::GetEffectInputCount(), 2);
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectOutputCount() const {
  return std::max(YAudioPlugin::GetEffectOutputCount(), 2);
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetInputChannelCount() const {
  return std::max(YAudioPlugin::GetInputChannelCount(), 2);
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetOutputChannelCount() const {
  return std::max(YAudioPlugin::GetOutputChannelCount(), 2);
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetInputGroupCount() const {
  const int32_t groups = YAudioPlugin::GetInputGroupCount();
  // The smaller number wins: 2 groups with a `maximumInputBuses` of 1 give 1.
  return effect_ ? std::min(groups, effect_->info.maximumInputBuses) : groups;
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectLatency() {
  return effect_ ? effect_->GetLatency() : 0;
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectTail() {
  return effect_ ? effect_->GetTailSize() : 0;
}
