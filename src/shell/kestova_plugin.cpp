/*
 * Manages eight slots of settings, of which one is playing. That one lives in the plug-in itself
 * and the others as XML in `slots_`; a switch stores the former and loads the chosen one.
 * `requestedSlot` is the wish that the editor or MIDI writes, while `currentSlot_` changes only
 * under the settings lock. A thread of its own steps through presets and leaves it to the next
 * audio block to tell the host. `Initialize` has to come first, since it fills the slots.
 */
#include "shell/kestova_plugin.h"

#include "io/xml/storable.h"
#include "text/exception.h"

YKestovaAudioEffectPlugin::YKestovaAudioEffectPlugin() {
  upsampling.format = "{0}x";
}

YKestovaAudioEffectPlugin::~YKestovaAudioEffectPlugin() {
  // It is ending, too; an editor that closes has more to tell.
  host = nullptr;
  // Done here, while the object is still whole, because the editor's parts hold references to it.
  DestroyEditor();
}

void YKestovaAudioEffectPlugin::Initialize(const YString& product, const YString& vendor,
                                           YCallbackRecord::Function effectInterface,
                                           const YEditorSize& minimumEditorSize) {
  presetManager.name = product;
  effectInterface_ = effectInterface;
  guarded("YKestovaAudioEffectPlugin::Initialize", [&] {
    YAudioEffectPluginToAudioPluginAdapter::Initialize(product, vendor, effectInterface,
                                                       minimumEditorSize);
    const YLocker locker(settingsLock);
    requestedSlot = currentSlot_ = 0;
    previousSlot_ = -1;
    // Taken before anything is loaded. `FindSpareSlot` later knows by it which slots were never
    // used.
    StoreSettings(Saving(firstSettings_));
    slots_.fill(firstSettings_);
    presetLoader_.Resume();
  });
  guarded("YKestovaAudioEffectPlugin::Initialize",
          [&] { LoadPresetCollection(presetManager.GetPresetsFilePath()); });
}

// Needs `Initialize` to have run here, which sets `effectInterface_`.
void YKestovaAudioEffectPlugin::InitializeTwin(YAudioEffectPluginToAudioPluginAdapter& twin) const {
  twin.Initialize(productName, vendorName, effectInterface_, {});
}

// ---- State

void YKestovaAudioEffectPlugin::Store(const YStoreContext& context) {
  // Nobody may switch slots between storing one of them and the settings that are playing.
  const SettingsLocks locks(*this, context);
  // Drops the steps not yet begun. One that is already under way ends in `ThrowIfOutdated`.
  if (!context.store) presetLoader_.Forget();
  int32_t factor = upsampling.Get();
  // Settings of older versions don't tell the quality.
  uint8_t highQuality = !context.store || highQualityUpsampling;
  uint8_t matching = loudnessMatching;
  YStorable::StoreAlways(context, "upsampling", factor, upsampling.minimum, upsampling.maximum);
  YStorable::StoreAlways(context, "hqupsampling", highQuality);
  YStorable::StoreAlways(context, "AGC", matching);
  if (!context.store) {
    upsampling.variable.Set(factor);
    highQualityUpsampling = highQuality != 0;
    loudnessMatching = matching != 0;
    UpdateUpsamplingFactor();
  }
  StoreSlots(context);
  YAudioEffectPluginToAudioPluginAdapter::Store(context);
}

// The index comes first because the loop leaves out the current slot: with 2, the elements are
// "Preset0", "Preset1" and "Preset3" to "Preset7". An element that is missing on loading leaves
// its slot as it was.
void YKestovaAudioEffectPlugin::StoreSlots(const YStoreContext& context) {
  YXMLItem& item = context.item;
  YStorable::StoreAlways(context, "PresetIndex", currentSlot_, 0, kSlots - 1);
  // Otherwise the next `OnChangePreset` would leave the slot just loaded.
  if (!context.store) requestedSlot = currentSlot_;
  for (int32_t i = 0; i < kSlots; ++i) {
    if (i == currentSlot_) continue;
    const YString name = "Preset" + YString::FromInteger(i);
    if (context.store) {
      YXMLItem& stored = item.GetOrAddSubItem(name);
      stored = slots_[i];
      // The assignment has overwritten the name along with the rest, so it is set again.
      stored.SetName(name);
    } else if (const YXMLItem* stored = item.FindSubItem(name)) {
      slots_[i] = *stored;
    }
  }
}

// ---- Presets

void YKestovaAudioEffectPlugin::StorePreset(YXMLItem& preset) {
  StoreSettings(Saving(preset));
}

bool YKestovaAudioEffectPlugin::LoadPreset(YXMLItem& preset) {
  {
    const AllLocks locks(*this);
    // Tested with the locks held, so that no state can be loaded between the test and the next
    // line.
    presetLoader_.ThrowIfOutdated();
    StoreSettings(Loading(preset));
  }
  // The preset thread leaves this to `PrepareForProcessingOnce`.
  if (!presetLoader_.IsCurrentThread()) parameters.SendAllParametersToHost();
  return true;
}

bool YKestovaAudioEffectPlugin::LoadPresetByOffset(int32_t offset) {
  return presetManager.LoadPresetByOffset(offset);
}

int32_t YKestovaAudioEffectPlugin::RandomizeFromPresets() {
  return presetManager.Randomize();
}

void YKestovaAudioEffectPlugin::StoreCurrentPresetIndex(const YStoreContext& context) {
  presetManager.StoreCurrentPresetIndex(context);
}

// Requests add up until the thread takes them: three of +1 become one step of 3, and +1 with -1
// cancel out.
void YKestovaAudioEffectPlugin::PresetLoader::Request(int32_t offset) {
  offset_ += offset;
  signal.Unlock();
}

uint32_t YKestovaAudioEffectPlugin::PresetLoader::Thread() {
  id_ = std::this_thread::get_id();
  for (;;) {
    signal.Wait(kForever);
    if (IsTerminationRequested()) return 0;
    // Read before the offset is taken. The other way round, a state loaded in between would go
    // unnoticed, and an old step would replace it.
    stateLoads_ = plugin_.stateLoads;
    const int32_t offset = offset_.exchange(0);
    if (offset == 0) continue;
    guarded("YKestovaAudioEffectPlugin::LoadPresetByOffset", [&] {
      try {
        plugin_.LoadPresetByOffset(offset);
        plugin_.hostOutdated_ = true;
      } catch (const Outdated&) {
        // The project that was opened meanwhile stays as it is.
      }
    });
  }
}

// `stateLoads_` belongs to the preset thread; calls from other threads pass without reading it.
void YKestovaAudioEffectPlugin::PresetLoader::ThrowIfOutdated() const {
  if (IsCurrentThread() && stateLoads_ != plugin_.stateLoads) throw Outdated();
}

void YKestovaAudioEffectPlugin::UpdateLatency() {
  if (!presetLoader_.IsCurrentThread()) YAudioPlugin::UpdateLatency();
}

void YKestovaAudioEffectPlugin::PrepareForProcessingOnce() {
  // Reads and clears in one step, so a preset that is loaded during the lines below sets it again
  // for the next block.
  if (hostOutdated_.exchange(false)) {
    parameters.SendAllParametersToHost();
    UpdateLatency();
  }
  YAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce();
}

// ---- Settings slots

void YKestovaAudioEffectPlugin::OnChangePreset() {
  guarded("OnChangePreset", [&] {
    // The sound shall not stand still for nothing.
    if (requestedSlot == GetCurrentSlot()) return;
    {
      const AllLocks locks(*this);
      const int32_t requested = requestedSlot;
      // Asked again under the locks, since another thread may have switched while this one waited
      // for them.
      if (requested == currentSlot_) return;
      YXMLItem chosen;
      StoreChosenSettings(chosen);
      // From A to C, slot 0 receives what was playing, `previousSlot_` becomes 0 and
      // `currentSlot_` 2; only then does the next line load slot 2.
      LeaveSlot(requested, chosen);
      StoreSettings(Loading(slots_[currentSlot_]));
    }
    parameters.SendAllParametersToHost();
  });
}

void YKestovaAudioEffectPlugin::OnABButton() {
  {
    const YLocker locker(settingsLock);
    // A loaded state may have made the slot used before the current one.
    const bool hasPrevious = previousSlot_ >= 0 && previousSlot_ != currentSlot_;
    // Without a usable previous slot, B goes to A and any other slot goes to B.
    const int32_t other = currentSlot_ == 1 ? 0 : 1;
    requestedSlot = hasPrevious ? previousSlot_ : other;
  }
  OnChangePreset();
}

// The caller holds the settings lock. Going from 2 to 4 with 0 as the previous slot leaves 4 as
// current, 2 as previous and 0 in `slotBefore_`, which allows one step back.
void YKestovaAudioEffectPlugin::LeaveSlot(int32_t next, const YXMLItem& settings) {
  slots_[currentSlot_] = settings;
  slotBefore_ = std::exchange(previousSlot_, currentSlot_);
  currentSlot_ = next;
}

void YKestovaAudioEffectPlugin::ProcessProgramChange(int32_t offset, double time, uint8_t channel,
                                                     uint8_t program) {
  YAudioPlugin::ProcessProgramChange(offset, time, channel, program);
  // Kept for later, it would change the sound of an editor that is only opened.
  if (IsEditorVisible()) requestedSlot = program % kSlots;
}

int32_t YKestovaAudioEffectPlugin::GetCurrentSlot() {
  const YLocker locker(settingsLock);
  return currentSlot_;
}

YXMLItem YKestovaAudioEffectPlugin::GetSlot(int32_t slot) {
  const YLocker locker(settingsLock);
  if (slot != currentSlot_) return slots_[slot];
  YXMLItem playing;
  StoreSettings(Saving(playing));
  return playing;
}

// Of two slots with equal settings, both count as spare, since either can go without loss. The
// current slot is neither returned nor compared with, because its element is out of date.
int32_t YKestovaAudioEffectPlugin::FindSpareSlot(int32_t first) {
  const YLocker locker(settingsLock);
  const auto isSpare = [&](int32_t slot) {
    const auto holdsTheSame = [&](YXMLItem settings) {
      settings.SetName(slots_[slot].GetName());  // projects call it after the slot
      return settings == slots_[slot];
    };
    if (holdsTheSame(firstSettings_)) return true;
    for (int32_t other = 0; other < kSlots; ++other) {
      if (other != slot && other != currentSlot_ && holdsTheSame(slots_[other])) return true;
    }
    return false;
  };
  while (first < kSlots && (first == currentSlot_ || !isSpare(first))) ++first;
  return first;
}

// Unlike `OnChangePreset`, it loads nothing, so the sound stays. `requestedSlot` moves along, or
// the next tick would switch back.
void YKestovaAudioEffectPlugin::ContinueInSlot(int32_t slot, const YXMLItem& left) {
  const YLocker locker(settingsLock);
  if (slot == currentSlot_) return;
  LeaveSlot(slot, left);
  requestedSlot = slot;
}

// Takes back one `LeaveSlot`, not several. `requestedSlot` stays as it is, so the caller has to
// bring it into line, as `OnQuestionClosed` does.
void YKestovaAudioEffectPlugin::ContinueInPreviousSlot() {
  const YLocker locker(settingsLock);
  // The element of the slot that is left has stayed as it was.
  currentSlot_ = std::exchange(previousSlot_, slotBefore_);
}

// ---- Processing

void YKestovaAudioEffectPlugin::UpdateUpsamplingFactor() {
  guarded("UpdateUpsamplingFactor", [&] { SetUpsamplingFactor(upsampling.Get()); });
}

// `loudnessMatching` must have its new value before this is called, as nothing is passed.
void YKestovaAudioEffectPlugin::OnAGCChange() {
  guarded("YSpecialEventTarget::OnAGCChange", [&] { InitProcessing(); });
}
