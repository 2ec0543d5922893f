#include "presets/preset_library.h"
#include "shell/kestova_plugin.h"
#include "text/exception.h"

void YKestovaAudioEffectPlugin::ComputeOutputGainOfAllPresets(YMeasurementProgress& progress) {
  // Longer than usual, since a preset is measured only once.
  constexpr double kWindow = 3;
  constexpr int32_t kStepsEach = 50;

  YPresetLibrary library(presetManager);
  library.Read();
  const auto getPresets = [&] { return YPresetManagerBase::CollectPresets(library.GetDocument()); };
  const auto count = static_cast<int32_t>(getPresets().size());
  YXMLItem playing;
  StorePreset(playing);
  const LoudnessMeasurement measurement(*this, kWindow);
  try {
    for (int32_t i = 0; i < count && !progress.IsCancelled(); ++i) {
      // Others may have deleted some meanwhile.
      const std::vector<YXMLItem*> presets = getPresets();
      if (i >= std::ssize(presets)) return;
      library.LoadPreset(*presets[i]);
      RestartProcessing();  // nothing of the last one may count
      for (int32_t step = 0; step < kStepsEach; ++step) {
        progress.Wait(i * kStepsEach + step, count * kStepsEach);
      }
      ApplyMeasuredGain();
      library.ReplacePreset(*presets[i]);
    }
  } catch (...) {
    LoadPreset(playing);
    throw;
  }
}
