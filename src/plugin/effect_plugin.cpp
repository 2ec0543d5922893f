/*
 * Runs one effect as a plug-in and moves changes between host, audio thread and editor.
 * `Initialize` has to come first: it creates the effect and its parameters and loads the default
 * settings. On the audio side, `PrepareForProcessingOnce` deals with preset switches and `Process`
 * takes parameter changes before each block it hands to the effect. Work for the editor is left in
 * atomic flags, mailboxes and `pendingPresetStep_`, which `ProcessUpdate` empties while an editor
 * is open. The locks guard what can't be passed that way, such as the set-up of the processing and
 * the exchange of dynamic parameters.
 */
#include "plugin/effect_plugin.h"

#include <algorithm>
#include <cmath>

#include "plugin/plugin_configuration.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

YAudioEffectPluginToAudioPluginAdapter::YAudioEffectPluginToAudioPluginAdapter() {
  acceptsMIDI = true;
  sharedState_.editorMode = &editorMode;
  sharedState_.editorVisible = &IsEditorVisible();
}

// The editor goes first, then the adapters, and the effect last, when the member `effectHost_` is
// destroyed after this body.
YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter() {
  DestroyEditor();
  // The adapters work on the effect's own records.
  parameters.ClearAutomationAdapters();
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
  // The main input is one of the pairs. For 3 pairs the names end in 1 and 2, for 2 pairs the only
  // side chain has no number, and for 1 pair the loop doesn't run.
  const int32_t sidechains = effect_->info.inputPairs - 1;
  for (int32_t i = 1; i <= sidechains; ++i) {
    const YString number = sidechains > 1 ? " " + YString::FromInteger(i) : YString();
    inputNames.push_back("Sidechain L" + number);
    inputNames.push_back("Sidechain R" + number);
  }

  parameters.CreateParameters(*effect_);
  context_.wantsTime = wantsTime;
  effect_->info.sharedState = &sharedState_;
  if (effect_->info.midiProcessor) children.push_back(effect_->info.midiProcessor);
  midi.CreateParameters();
  // Follows the creation of the effect's parameters and of those for MIDI, so that both exist when
  // the table is built.
  parameters.BuildParameterTable();
  editorMode = YPluginConfiguration::GetEditorMode(editorMode);
  UpdateMaxBufferSize();
  guarded("YAudioEffectPluginToAudioPluginAdapter::Initialize", [&] { LoadDefaultSettings(); });
}

// The effect knows its host from `SetHost` on, which is before `Initialize` has assigned
// `effect_`. A request may therefore arrive while `effect_` is null, hence the tests for it.
void YAudioEffectPluginToAudioPluginAdapter::OnRequest(YPlugin::Request request, int32_t argument) {
  const auto connectEditors = [&] {
    for (AutomationAdapter* adapter : parameters.GetAutomationAdapters()) adapter->ConnectEditor();
  };
  const bool dynamic = effect_ && effect_->info.flags & kPluginDynamicParameters;
  switch (request) {
    case YPlugin::kAllParametersChanged:
      // Leaves only a mark. The next `ProcessUpdate` with an open editor does the refresh.
      editorOutdated_ = true;
      break;
    case YPlugin::kParameterChanged:
      // Where the index leads to an adapter, just that control needs an update. An index without
      // one, such as -1 for a value within a special object, has the whole editor refreshed.
      if (AutomationAdapter* const adapter = parameters.FindEffectParameter(argument)) {
        adapter->needsAutomation = true;
        parameters.NeedUpdateEditor(*adapter);
      } else {
        editorOutdated_ = true;
      }
      break;
    case YPlugin::kRemoveDynamicParameters:
      parameters.DestroyTemporaryAutomationAdapters();
      break;
    case YPlugin::kDynamicParametersChanged:
      if (!dynamic) break;
      {
        // Blocks must not meet a half-built table, so the old adapters go and the new ones come
        // under one hold of `processingLock`. MIDI looks up its parameters last, when the new
        // table is complete. The editors are connected after the lock is released.
        const YLocker locker(processingLock);
        parameters.DestroyTemporaryAutomationAdapters();
        parameters.CreateParameters(*effect_);
        parameters.BuildParameterTable();
        midi.FindParameters();
      }
      connectEditors();
      break;
    case YPlugin::kConnectEditors:
      if (dynamic) connectEditors();
      break;
    case YPlugin::kBlockSizeChanged:
      if (effect_) UpdateMaxBufferSize();
      break;
    default:
      break;
  }
}

// ---- Processing

void YAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
  const AllLocks locks(*this);
  InitProcessing_LockedPart();
}

// The caller must hold the locks of `AllLocks`, as `InitProcessing` does. The effect is set up for
// channels and rate before it derives anything from its parameters, and `UpdateDelays` follows
// when its delays are settled.
void YAudioEffectPluginToAudioPluginAdapter::InitProcessing_LockedPart() {
  YAudioPlugin::InitProcessing();
  sharedState_.monoStyle = GetInfo(channelMode).monoStyle;
  midi.ForgetHeldNotes();
  if (effect_) {
    effect_->SetupProcessing(GetEffectInputCount(), GetInnerSampleRate(),
                             GetMaximumInnerBlockSize());
    effect_->UpdateProcessing();
    effect_->ApplyParameterValues();
  }
  UpdateDelays();
  // Tells `ProcessUpdate` to call the effect's `InitProcessingGUI`. The mark stays until an editor
  // is open, and several set-ups in between lead to one call.
  processingInitialized_ = true;
}

void YAudioEffectPluginToAudioPluginAdapter::ForgetSound() {
  YAudioPlugin::ForgetSound();
  if (effect_) effect_->ForgetSound();
}

void YAudioEffectPluginToAudioPluginAdapter::UpdateMaxBufferSize() {
  // `BeforeProcessing` copies this limit for the blocks, so it changes under the lock of the
  // processing. At least 1 frame remains, whatever the effect says.
  const YLocker locker(processingLock);
  context_.maximumBlockSize = std::max(effect_->info.maximumBlockSize, 1);
}

void YAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce() {
  guarded("YAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce", [&] {
    for (YPresetTrigger& trigger : midi.presetTriggers) RequestPresetSwitch(trigger.OnBlock());
    // A pending step has three ways to go. In real time without a visible editor it is loaded
    // elsewhere, with a visible one it waits for `ProcessUpdate`, and offline it is loaded right
    // here before the sound goes on.
    if (pendingPresetStep_ == 0) return;
    if (!rendersOffline) {
      if (!IsEditorVisible()) LoadPresetElsewhere(pendingPresetStep_.exchange(0));
      return;
    }
    // In a file, a preset begins where the project wants it. Storing settings takes a moment only.
    // But who changes the set-up, or opens an editor, may be waiting for this very block.
    constexpr uint32_t kPatience = 50;
    const YTryLocker settings(settingsLock, kPatience);
    const YTryLocker locker(editorLock);
    // The step is taken out only once both locks are held. If one of them can't be had, the step
    // stays pending and the next call tries again, instead of the preset being lost.
    if (settings && locker) LoadPresetByOffset(pendingPresetStep_.exchange(0));
  });
}

void YAudioEffectPluginToAudioPluginAdapter::TakeChanges() {
  // Clears the flag before the update, so a change that comes in meanwhile sets it again and isn't
  // lost. Without a change, this costs one atomic exchange per call.
  if (!effect_ || !effect_->info.updatePending.exchange(false)) return;
  guarded("YAudioEffectPluginToAudioPluginAdapter::TakeChanges", [&] {
    effect_->UpdateProcessing();
    UpdateDelays();
    // An editor tells the host on its own thread.
    if (!IsEditorVisible()) UpdateLatency();
  });
}

void YAudioEffectPluginToAudioPluginAdapter::BeforeProcessing(const float* const*, float* const*,
                                                              int32_t, bool) {
  maximumSubBlock = context_.maximumBlockSize;
  interpolationSubBlock = context_.maximumLFOBlockSize;
  outputGain = GetOutputGain();
}

void YAudioEffectPluginToAudioPluginAdapter::Process(const float* const* inputs,
                                                     float* const* outputs, int32_t frames) {
  guarded("YAudioEffectPluginToAudioPluginAdapter::Process", [&] {
    if (context_.wantsTime) GetTimeInfo(context_);
    TakeChanges();  // of parameters that glide
    heardLevels_.clear();
    effect_->ProcessBlock(context_, inputs, outputs, frames);
    // Has to be read after `ProcessBlock`, in which the effect notes the part that it has just put
    // out.
    heardPart = effect_->info.heardPart;
    if (const YParameterDescription* const gain = FindOutputGain()) {
      // Turns decibels into a factor: 0 gives 1, 20 gives 10 and -6 about 0.5. An effect without
      // an output gain leaves `playedGain` as it was.
      playedGain = std::pow(10, gain->CurrentNumber() / 20);
    }
  });
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessUpdate() {
  guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessUpdate", [&] {
    // Without an editor nothing is taken out, so marks and received messages wait until one opens.
    if (!editor || !effect_) return;
    parameters.UpdateEdits(*editor);
    UpdateLatency();
    if (!rendersOffline) {
      // Offline, `PrepareForProcessingOnce` loads the preset itself, and taking the step here
      // would move the change away from its place in the file. The step is cleared before loading,
      // so that one requested meanwhile is kept for the next round.
      if (const int32_t step = pendingPresetStep_.exchange(0)) LoadPresetByOffset(step);
    }
    receivedController_.Deliver(OnControllerReceived);
    receivedNote_.Deliver(OnNoteReceived);
    // Comes before the refresh and the effect's own `ProcessUpdate`, which then find the effect's
    // display side prepared for the new set-up.
    if (processingInitialized_.exchange(false)) effect_->InitProcessingGUI();
    if (editorOutdated_.exchange(false)) editor->Refresh();
    effect_->ProcessUpdate();
    YAudioPlugin::ProcessUpdate();
  });
}

// ---- MIDI

void YAudioEffectPluginToAudioPluginAdapter::Mailbox::Deliver(
    YEvent<YOnItemParams<Received>>& event) {
  // One number carries both parts: 519 is 2 * 256 + 7 and arrives as channel 2 and number 7. 0
  // stands for an empty box, which works because the senders count channels from 1. Taking it out
  // empties the box in the same step, so a message is raised once.
  const int32_t received = content.exchange(0);
  if (received) event.Raise({{}, {received >> 8, received & 0xFF}});
}

// A note counts twice for the editor, as a controller by its velocity and as a note by its number.
// Nothing is raised here: the events follow from `ProcessUpdate`.
void YAudioEffectPluginToAudioPluginAdapter::ProcessNote(const YMIDINote& note) {
  YAudioPlugin::ProcessNote(note);
  RequestPresetSwitch(midi.OnNote(note));
  receivedController_.Put(note.channel + 1, kNoteOnVelocityController);
  receivedNote_.Put(note.channel + 1, note.note);
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(int32_t offset, double time,
                                                               uint8_t channel, uint8_t note,
                                                               double value) {
  YAudioPlugin::ProcessAftertouch(offset, time, channel, note, value);
  // Channels arrive counted from 0, while `midi` and the mailboxes count from 1. The number of the
  // note isn't passed on to `midi`, so a preset switch depends on channel and value alone.
  RequestPresetSwitch(midi.OnController(channel + 1, kAftertouchController, value));
  receivedController_.Put(channel + 1, kAftertouchController);
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(int32_t offset, double time,
                                                              uint8_t channel, double value) {
  YAudioPlugin::ProcessPitchBend(offset, time, channel, value);
  // Pitch bend has no controller number of its own, so the mailbox gets `kPitchBendController` in
  // its place.
  RequestPresetSwitch(midi.OnPitchBend(channel + 1, value));
  receivedController_.Put(channel + 1, kPitchBendController);
}

bool YAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(int32_t offset, double time,
                                                                   uint8_t channel,
                                                                   uint8_t controller,
                                                                   double value) {
  YAudioPlugin::ProcessMIDIController(offset, time, channel, controller, value);
  RequestPresetSwitch(midi.OnController(channel + 1, controller, value));
  receivedController_.Put(channel + 1, controller);
  // The answer is the same whether or not the controller is assigned to something.
  return true;
}

// ---- What the host asks. The effect gets two channels at least, whatever the channel mode.

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectInputCount() const {
  // A mono channel mode still gives the effect 2 channels. Larger numbers pass unchanged.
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
  // The effect can only lower the number of groups: 3 groups and a `maximumInputBuses` of 2 give
  // 2, while 1 group stays 1.
  return effect_ ? std::min(groups, effect_->info.maximumInputBuses) : groups;
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectLatency() {
  return effect_ ? effect_->GetLatency() : 0;
}

double YAudioEffectPluginToAudioPluginAdapter::GetLongestDelay() {
  return effect_ ? effect_->GetLongestDelay() : 0;
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetEffectTail() {
  return effect_ ? effect_->GetTailSize() : 0;
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GetQuietParameter() const {
  // The last row for notes is rarely in use, and its end never moves by itself.
  return midi.noteControllers.back().maxValue.adapter->firstIndex;
}
