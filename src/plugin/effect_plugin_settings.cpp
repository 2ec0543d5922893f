// The state of the plug-in, and what changes all of it at once.
#include <algorithm>
#include <cmath>

#include "io/xml/storable.h"
#include "plugin/effect_plugin.h"
#include "text/exception.h"

namespace {

/// Of settings that don't tell theirs.
constexpr int32_t kOldestVersion = 0x050300;

/// What wasn't heard before may be louder than anything that was.
double FindMostIncrease(const std::vector<double>& before, const std::vector<double>& now) {
  double most = 1;
  for (size_t i = 0; i < now.size(); ++i) {
    // The list from before must be at least as long as the one from now. Going from 0.5 to 1
    // counts as 2, while going from 0 to 0.2 divides to infinity, which outdoes every finite
    // increase. Levels that are 0 now are skipped, so 0 / 0 can't arise, and when nothing grew the
    // answer is 1.
    if (now[i] > 0) most = std::max(most, now[i] / before[i]);
  }
  return most;
}

/// Settings hold rounded numbers, so what was stored and loaded again differs by next to nothing.
bool SoundsAlike(const std::vector<double>& before, const std::vector<double>& now) {
  // Lists of different lengths count as different.
  return std::ranges::equal(before, now, [](double a, double b) { return std::abs(a - b) < 1e-6; });
}

}  // namespace

YAudioEffectPluginToAudioPluginAdapter::SettingsLocks::SettingsLocks(YAudioPlugin& plugin,
                                                                     const YStoreContext& context) {
  if (context.store) {
    storing_.emplace(plugin.settingsLock);
  } else {
    loading_.emplace(plugin);
  }
}

void YAudioEffectPluginToAudioPluginAdapter::Store(const YStoreContext& context) {
  // Storing and restoring the settings further down takes the same locks again, so they must let
  // in the thread that already holds them.
  const SettingsLocks locks(*this, context);
  // A document without a version must not inherit the one that was loaded before it.
  if (!context.store) sharedState_.version = kOldestVersion;
  YStorable::StoreAlways(context, "Version", sharedState_.version);
  StoreChannelMode(context);
  midi.StoreSwitches(context);
  YStorable::StoreInteger(context, "Bypass", bypass);
  YStorable::StoreInteger(context, "MaxLFOBlockSize", context_.maximumLFOBlockSize, 256);
  if (context.store) {
    StoreChosenSettings(context.item);
  } else {
    // Restoring ends by setting processing up, so it comes after the channel mode and the block
    // size have been read.
    RestoreSettings(context.item);
    // The project holds what a step led to, and no step that was asked for before may change that.
    // Some hosts hand back every parameter now, which is no step either.
    pendingPresetStep_ = 0;
    for (YPresetTrigger& trigger : midi.presetTriggers) trigger.last = 1;
    // This counts loads of the whole state, while `settingsLoads` also rises when settings are
    // loaded alone.
    ++stateLoads;
  }
}

void YAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const YStoreContext& context) {
  YStorable::StoreAlways(context, "ChannelMode", channelMode);
  // When loading, this already tests the mode that was just read.
  if (channelMode == YChannelMode::Surround) {
    YString enables;
    for (const uint8_t enabled : surroundEnables) enables += enabled ? u'1' : u'0';
    YStorable::StoreAlways(context, "SurroundChannelsEnable", enables);
    // Text of another length is accepted: "101" sets the first three flags to on, off and on and
    // leaves the rest, and surplus characters are ignored. When storing, the loop only writes back
    // what it has just read.
    const int32_t count = std::min<int32_t>(enables.Length(), surroundEnables.size());
    for (int32_t i = 0; i < count; ++i) surroundEnables[i] = enables[i] != u'0';
  }
  if (context.store) return;

  // Older versions had this switch in place of the mode.
  if (const YString* surround = context.item.FindAttribute("EnableSurroundProcessing")) {
    channelMode = surround->ToInteger() ? YChannelMode::Surround : YChannelMode::LeftRight;
  }
  // This check comes last so that it covers the mode from either attribute. A project saved in
  // surround and opened with two channels per group falls back to left and right.
  if (channelMode == YChannelMode::Surround && channelsPerGroup <= 2) {
    channelMode = YChannelMode::LeftRight;
  }
}

void YAudioEffectPluginToAudioPluginAdapter::RestoreSettings(YXMLItem& settings) {
  StoreSettings(Loading(settings), false);
}

void YAudioEffectPluginToAudioPluginAdapter::StoreSettings(const YStoreContext& context,
                                                           bool keepsOtherAssignments) {
  // Without an effect nothing is stored or loaded, and `settingsLoads` doesn't rise either.
  if (!effect_) return;
  const auto storeStandardSettings = [&] {
    midi.StoreControllers(context, keepsOtherAssignments);
    guarded("YAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings",
            [&] { StoreCurrentPresetIndex(context); });
  };
  const SettingsLocks locks(*this, context);
  if (context.store) {
    effect_->Store(context.item);
    storeStandardSettings();
    return;
  }
  // Both copies must be taken before `Load` overwrites the effect: the values tell whether
  // anything changed at all, the levels how much louder it may have become.
  const std::vector<double> values = effect_->GetValues();
  const std::vector<double> levels = effect_->GetLevels();
  effect_->Load(context.item);
  storeStandardSettings();
  // This call and `MeasureSettingsAnew` rely on the `AllLocks` that `SettingsLocks` holds while
  // loading.
  InitProcessing_LockedPart();
  // Hosts also load what is playing already, and nobody shall hear that.
  if (!SoundsAlike(values, effect_->GetValues())) {
    MeasureSettingsAnew(levels);
  }
  // It rises even when the settings sound the same, so loading them once more also outdates a
  // running measurement or interlude.
  ++settingsLoads;
  editorOutdated_ = true;
}

void YAudioEffectPluginToAudioPluginAdapter::MeasureSettingsAnew(
    const std::vector<double>& levelsBefore) {
  // Only the first of several unheard changes sets this. If level 1 was heard, then 4 and then 2
  // were loaded without a block in between, the increase over the last settings is 1, since 2 / 4
  // is below that floor, but over what was heard it is 2.
  if (heardLevels_.empty()) heardLevels_ = levelsBefore;
  const std::vector<double> levels = effect_->GetLevels();
  MeasureOutputAnew(GetOutputGain(), FindMostIncrease(levelsBefore, levels),
                    FindMostIncrease(heardLevels_, levels));
}

// ---- What plays for a while

YAudioEffectPluginToAudioPluginAdapter::Interlude::Interlude(
    YAudioEffectPluginToAudioPluginAdapter& plugin)
    : SettingsWatch(plugin), plugin_(plugin) {
  // The lock spans both steps, so whoever stores the state under it finds the interlude either
  // absent or complete with its settings.
  const YLocker locker(plugin.settingsLock);
  plugin.StoreSettings(Saving(settings_));
  plugin.interludes_.push_back(this);
}

void YAudioEffectPluginToAudioPluginAdapter::Interlude::BringBack() {
  // The load below raises `settingsLoads` by one. Counting it beforehand keeps this interlude
  // valid throughout, so a state stored meanwhile still gets the old settings. Nothing here asks
  // `IsOutdated`; a caller who must not overwrite newer settings has to do so first.
  ExpectLoad();
  plugin_.RestoreSettings(settings_);
  End();
}

void YAudioEffectPluginToAudioPluginAdapter::Interlude::End() {
  const YLocker locker(plugin_.settingsLock);
  // Erasing an entry that is already gone does nothing, so the destructor may call this again
  // after `BringBack`. The entry must go before the object does, because the list holds plain
  // pointers.
  std::erase(plugin_.interludes_, this);
}

void YAudioEffectPluginToAudioPluginAdapter::StoreChosenSettings(YXMLItem& settings) {
  // One may begin within another; what the user had stands in the first.
  const auto interlude =
      std::ranges::find_if(interludes_, [](const Interlude* each) { return !each->IsOutdated(); });
  if (interlude == interludes_.end()) return StoreSettings(Saving(settings));
  const YXMLItem& before = (*interlude)->GetSettings();
  // The parts are merged in one by one because `Store` has already written the version, channel
  // mode and other attributes into the same item.
  for (const YAttribute& attribute : before.GetAttributes()) {
    settings.SetAttribute(attribute.name, attribute.value);
  }
  for (const YXMLItem& child : before.SubItems()) {
    settings.GetOrAddSubItem(child.GetName()) = child;
  }
}

// ---- Random settings

void YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount) {
  guarded("YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings", [&] {
    {
      // The inner block releases the locks before the parameters are sent, so none of them is held
      // while the host is called.
      const AllLocks locks(*this);
      const std::vector<double> levels = effect_->GetLevels();
      for (AutomationAdapter* adapter : parameters.GetAutomationAdapters())
        adapter->Randomize(amount);
      InitProcessing_LockedPart();
      MeasureSettingsAnew(levels);
    }
    editorOutdated_ = true;
    parameters.SendAllParametersToHost();
  });
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart() {
  return guarded("YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart", 0, [&] {
    // The music goes on while the presets are read.
    const int32_t presets = RandomizeFromPresets();
    if (presets < 1) return 0;
    // The locks are taken only now, and keep audio out until the objects have changed and
    // processing is set up for them.
    const AllLocks locks(*this);
    effect_->RandomizeSpecialObjects();
    effect_->RandomizeAttachedObjects();
    InitProcessing_LockedPart();
    return presets;
  });
}

// ---- Output gain

YAudioEffectPluginToAudioPluginAdapter::LoudnessMeasurement::LoudnessMeasurement(
    YAudioPlugin& plugin, double windowSeconds)
    : plugin_(plugin), usualWindow_(plugin.loudnessWindow) {
  plugin.measuresLoudness = true;
  plugin.loudnessWindow = windowSeconds;
}

YAudioEffectPluginToAudioPluginAdapter::LoudnessMeasurement::~LoudnessMeasurement() {
  // The switch goes to false, not to what it was before, so two such scopes must not overlap.
  // Processing is set up after both members are restored, because that is when they take effect.
  // This also runs when a measurement is cancelled or throws.
  plugin_.measuresLoudness = false;
  plugin_.loudnessWindow = usualWindow_;
  guarded("YAudioEffectPluginToAudioPluginAdapter::ComputeOptimalOutputGain",
          [&] { plugin_.InitProcessing(); });
}

void YAudioEffectPluginToAudioPluginAdapter::LoudnessMeasurement::ThrowIfOutdated(
    const SettingsWatch& settings) {
  if (!settings.IsOutdated()) return;
  throw YException(Translate("Other settings were loaded, so the measurement has ended."));
}

void YAudioEffectPluginToAudioPluginAdapter::ThrowIfBypassed() const {
  if (!bypass) return;
  throw YException(
      Translate("The plugin is bypassed, so there is nothing to measure. Turn the bypass off, and "
                "try again."));
}

void YAudioEffectPluginToAudioPluginAdapter::ApplyMeasuredGain() {
  // What was measured before the host stopped says nothing about what was turned since.
  const double gain = IsPlaying() ? GetMeasuredGain() : 0;
  // Zero stands both for a stopped host and for a measurement without a result.
  if (gain == 0) {
    throw YException(
        Translate("There was no sound to measure yet. Play some music or noise through the plugin, "
                  "and try again."));
  }
  SetOutputGain(gain);
}

class YAudioEffectPluginToAudioPluginAdapter::OutputGainMeasurement final : public YMeasurement {
 public:
  explicit OutputGainMeasurement(YAudioEffectPluginToAudioPluginAdapter& plugin)
      : plugin_(plugin), settings_(plugin), loudness_(plugin, plugin.loudnessWindow) {
    // The body runs after `loudness_` has switched measuring on, so this call is the one that
    // starts it.
    plugin.InitProcessing();
  }

  bool Step() override {
    loudness_.ThrowIfOutdated(settings_);
    // Calls 1 to 39 return true. The 40th, after four seconds, applies the gain while `loudness_`
    // still keeps measuring on.
    if (++step_ < GetStepCount()) return true;
    plugin_.ApplyMeasuredGain();
    return false;
  }
  int32_t GetStepCount() const override { return 40; }

 private:
  YAudioEffectPluginToAudioPluginAdapter& plugin_;
  const SettingsWatch settings_;
  const LoudnessMeasurement loudness_;
  int32_t step_ = 0;
};

std::unique_ptr<YMeasurement> YAudioEffectPluginToAudioPluginAdapter::ComputeOptimalOutputGain() {
  ThrowIfBypassed();
  if (!loudnessMatching) return std::make_unique<OutputGainMeasurement>(*this);
  ApplyMeasuredGain();
  return nullptr;
}

YParameterDescription* YAudioEffectPluginToAudioPluginAdapter::FindOutputGain() const {
  if (!effect_) return nullptr;
  const auto records = effect_->info.parameters;
  const auto found = std::ranges::find_if(records, [](const YParameterDescription& parameter) {
    return parameter.Has(kParameterOutputGain);
  });
  // The records are a view, so this points into the effect's own description. `SetOutputGain`
  // writes through it and derives the index from it.
  return found == records.end() ? nullptr : &*found;
}

double YAudioEffectPluginToAudioPluginAdapter::GetOutputGain() const {
  const YParameterDescription* const gain = FindOutputGain();
  // The value is in decibels: 20 gives a factor of 10, -20 gives 0.1, and an effect without a gain
  // counts as 1.
  return gain ? std::pow(10, gain->number.value / 20) : 1;
}

void YAudioEffectPluginToAudioPluginAdapter::StoreOutputGain(YXMLItem& settings) const {
  const YParameterDescription* const gain = FindOutputGain();
  if (gain) YPlugin::StoreParameterAt(gain->GetNormalized(), *gain, settings);
}

bool YAudioEffectPluginToAudioPluginAdapter::SetOutputGain(double factor) {
  YParameterDescription* const found = FindOutputGain();
  // The logarithm below needs a finite factor above 0.
  if (!found || !std::isfinite(factor) || factor <= 0) return false;
  {
    const YLocker sameBlockTakesAll(processingLock);
    auto& gain = found->number;
    // A factor of 2 becomes about 6.02 dB, or 3 dB if that is the maximum; the result is still
    // true then.
    gain.value = std::clamp(20 * std::log10(factor), gain.minimum, gain.maximum);
    // Setting the flag under the same lock lets a block see the new value and the request to
    // update together.
    effect_->info.updatePending = true;
  }
  editorOutdated_ = true;
  const auto index = static_cast<int32_t>(found - effect_->info.parameters.data());
  // The host is told after the processing lock has been released.
  if (AutomationAdapter* adapter = parameters.FindEffectParameter(index))
    adapter->SendAllAutomation();
  return true;
}
