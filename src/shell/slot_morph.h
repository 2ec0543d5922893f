#pragma once

#include <array>
#include <vector>

#include "shell/kestova_plugin.h"

/// Mixes the settings of the slots "A" to "D" while the music plays. The slots themselves stay as
/// they are, and so does the project, as long as this object lives: what plays at its end is
/// accepted. Belongs to the user-interface thread.
class YSlotMorph {
 public:
  static constexpr int32_t kCorners = 4;

  /// Reads what the slots hold; nothing changes yet.
  explicit YSlotMorph(YKestovaAudioEffectPlugin& plugin);

  /// Gives each parameter the mix for a place between A at (0, 0), B at (1, 0), C at (0, 1) and D
  /// at (1, 1).
  void Apply(double x, double y);
  bool HasChanged() const { return values_ != playing_; }
  /// Brings back exactly what was playing before.
  void Cancel();
  /// From now on projects hold the mix, in the current slot.
  void Accept() { interlude_.End(); }
  /// The mix becomes the settings of another slot, and the current one keeps what it had before.
  void MoveToSlot(int32_t slot) {
    plugin_.ContinueInSlot(slot, interlude_.GetSettings());
    Accept();
  }
  /// Other settings were loaded meanwhile, which neither the mix nor the old ones may replace.
  bool IsOutdated() const { return interlude_.IsOutdated(); }

 private:
  YKestovaAudioEffectPlugin& plugin_;
  YKestovaAudioEffectPlugin::Interlude interlude_;
  std::vector<std::array<double, kCorners>> corners_;  // by the host's index of the parameter
  std::vector<double> playing_;                        // before the first step
  std::vector<double> values_;                         // that the host knows
};
