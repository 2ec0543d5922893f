// The state of the plug-in, and what changes all of it at once.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

#include "core/exception.h"
#include "io/storable.h"
#include "plugin/effect_adapter.h"
#include "plugin/plugin_editor.h"

void YAudioEffectPluginToAudioPluginAdapter::Store(const YStoreContext& context) {
  StoreSettings(context);
}

// Works in both directions, as `context.store` says. Storing holds `setupLock` alone, while
// loading takes all locks, since it replaces values that the processing uses.
void YAudioEffectPluginToAudioPluginAdapter::StoreSettings(const YStoreContext& context) {
  if (!effect_) return;
  if (context.store) {
    const YLocker locker(setupLock);
    effect_->Store(context.item);
    StoreCurrentPresetIndex(context);
    return;
  }
  {
    const AllLocks locks(*this);
    effect_->Load(context.item);
    StoreCurrentPresetIndex(context);
    // Both steps must follow `Load`, as they start from the parameter values: done earlier, they
    // would leave the processing set up for the old ones.
    RestartParameterSmoothing();
    InitProcessing();
  }
  YAudioPlugin::Store(context);
}

// ---- Random settings

void YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount) {
  guarded("YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings", [&] {
    // The locks stay until `InitProcessing` is through, so that new values and the filters derived
    // from them change together.
    const AllLocks locks(*this);
    for (AutomationAdapter* adapter : GetAutomationAdapters()) adapter->Randomize(amount);
    InitProcessing();
  });
}

int32_t YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart() {
  return guarded("YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart", 0, [&] {
    const AllLocks locks(*this);
    const int32_t presets = RandomizeFromPresets();
    // Without presets to draw from, the special and attached objects keep their state as well, and
    // the answer is 0. An exception gives 0, too.
    if (presets > 0) {
      effect_->RandomizeSpecialObjects();
      effect_->RandomizeAttachedObjects();
      InitProcessing();
    }
    return presets;
  });
}

// ---- Output gain

void YMeasurementProgress::Wait(int32_t, int32_t) {
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
}

void YAudioEffectPluginToAudioPluginAdapter::ComputeOptimalOutputGain(
    YMeasurementProgress& progress) {
  // While a matching is already under way, this takes what has been measured so far and leaves the
  // mode switched on for whoever started it.
  if (loudnessMatching) {
    SetOutputGain(GetMeasuredGain());
    return;
  }
  // Keeps the matching mode on for the rest of the method. The destructor ends it even if `Wait`
  // throws, and guards its own `InitProcessing`, because an exception that leaves a destructor
  // ends the program.
  struct Matching {
    explicit Matching(YAudioPlugin& matched) : plugin(matched) {
      plugin.loudnessMatching = true;
      plugin.InitProcessing();
    }
    ~Matching() {
      plugin.loudnessMatching = false;
      guarded("YAudioEffectPluginToAudioPluginAdapter::ComputeOptimalOutputGain",
              [&] { plugin.InitProcessing(); });
    }
    YAudioPlugin& plugin;
  } matching(*this);

  // With the `Wait` above, 40 steps of 100 milliseconds give the measurement about 4 seconds.
  constexpr int32_t kSteps = 40;
  for (int32_t i = 0; i < kSteps; ++i) progress.Wait(i, kSteps);
  // Reads the measured gain before `matching` is destroyed, so the mode is still on at this point.
  SetOutputGain(GetMeasuredGain());
}

bool YAudioEffectPluginToAudioPluginAdapter::SetOutputGain(double factor) {
  // A host that has played nothing leaves a factor of 0.
  if (!effect_ || !std::isfinite(factor) || factor <= 0) return false;
  for (YParameterDescription& parameter : effect_->info.parameters) {
    if (!parameter.Has(kParameterOutputGain)) continue;
    auto& gain = parameter.number;
    // The factor is relative to the present gain, which is in decibels: a factor of 2 adds about
    // 6.02, so -3 becomes 3.02 if the range allows it. The new value reaches the sound by way of
    // `updatePending`.
    gain.value = std::clamp(gain.value + 20 * std::log10(factor), gain.minimum, gain.maximum);
    effect_->info.updatePending = true;
    if (editor) editor->Refresh();
    return true;
  }
  return false;
}
