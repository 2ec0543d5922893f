/*
 * Measures the loudness of library presets one after another and stores the output gain found for
 * each. The caller repeats Step: in every run of 51 steps the first loads a preset, the last
 * writes its gain to the library, and all check that nothing else was loaded meanwhile. Destroying
 * the measurement brings back what played before, unless other settings have replaced it.
 */
#include "presets/preset_library.h"
#include "shell/kestova_plugin.h"
#include "text/exception.h"

class YKestovaAudioEffectPlugin::PresetGainMeasurement final : public YMeasurement {
 public:
  explicit PresetGainMeasurement(YKestovaAudioEffectPlugin& plugin)
      : plugin_(plugin),
        library_(plugin.presetManager),
        interlude_(plugin),
        loudness_(plugin, kWindow) {
    library_.Read();
    count_ = static_cast<int32_t>(GetPresets().size());
  }
  ~PresetGainMeasurement() override {
    // Without a loaded preset there is nothing to undo, and settings that others loaded meanwhile
    // must stay.
    if (!preset_ || interlude_.IsOutdated()) return;
    guarded("YKestovaAudioEffectPlugin::OnSetButton", [&] {
      interlude_.BringBack();
      plugin_.parameters.SendAllParametersToHost();
    });
  }

  bool Step() override {
    loudness_.ThrowIfOutdated(interlude_);
    // With two presets there are 102 steps: 0 loads the first and 50 stores its gain, 51 loads the
    // second and 101 stores that one's.
    const int32_t place = step_ % kStepsEach;
    // Others may have deleted some meanwhile.
    if (place == 0 && !Begin(static_cast<size_t>(step_ / kStepsEach))) return false;
    if (place == kStepsEach - 1) Finish();
    return ++step_ < GetStepCount();
  }
  int32_t GetStepCount() const override { return count_ * kStepsEach; }
  bool MayStop() const override { return !isWithinPreset_; }

 private:
  // Longer than usual, since a preset is measured only once.
  static constexpr double kWindow = 3;
  static constexpr int32_t kStepsEach = 51;  // five seconds from the first to the last

  std::vector<YXMLItem*> GetPresets() const {
    return YPresetManagerBase::CollectPresets(library_.GetDocument());
  }

  bool Begin(size_t index) {
    const std::vector<YXMLItem*> presets = GetPresets();
    // The count dates from the constructor, so a library that has shrunk ends the measurement
    // here, before anything is loaded.
    if (index >= presets.size()) return false;
    isWithinPreset_ = true;
    preset_ = presets[index];
    interlude_.ExpectLoad();
    library_.LoadPreset(*preset_);
    plugin_.RestartProcessing();  // nothing of the last one may count
    return true;
  }

  void Finish() {
    plugin_.ApplyMeasuredGain();
    // The song goes on meanwhile, and what it automates doesn't belong to the preset.
    YXMLItem state;
    YPresetManagerBase::ReadCompressedElement(*preset_, state);
    plugin_.StoreOutputGain(state);
    library_.ReplacePreset(*preset_, std::move(state));
    // From here to the next Begin stopping is allowed, since no preset is left half measured.
    isWithinPreset_ = false;
  }

  YKestovaAudioEffectPlugin& plugin_;
  YPresetLibrary library_;
  Interlude interlude_;
  const LoudnessMeasurement loudness_;
  int32_t count_ = 0;
  int32_t step_ = 0;
  YXMLItem* preset_ = nullptr;
  bool isWithinPreset_ = false;
};

std::unique_ptr<YMeasurement> YKestovaAudioEffectPlugin::ComputeOutputGainOfAllPresets() {
  ThrowIfBypassed();
  auto measurement = std::make_unique<PresetGainMeasurement>(*this);
  if (measurement->GetStepCount() == 0) return nullptr;
  return measurement;
}
