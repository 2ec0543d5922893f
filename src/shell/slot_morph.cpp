#include "shell/slot_morph.h"

#include <cmath>

#include "io/xml/storable.h"

YSlotMorph::YSlotMorph(YKestovaAudioEffectPlugin& plugin)
    : plugin_(plugin), interlude_(plugin), corners_(plugin.parameters.GetParameterCount()) {
  // Another effect reads the slots, since this one would play them.
  YAudioEffectPluginToAudioPluginAdapter reader;
  plugin.InitializeTwin(reader);
  for (int32_t i = 0; i < plugin.parameters.GetParameterCount(); ++i) {
    playing_.push_back(plugin.parameters.GetParameter(i));
  }
  values_ = playing_;
  for (int32_t slot = 0; slot < kCorners; ++slot) {
    // What the slot has nothing to say about goes on as it is playing.
    for (int32_t i = 0; i < plugin.parameters.GetParameterCount(); ++i) {
      reader.parameters.SetParameter(i, playing_[i], true);
    }
    // Nobody steps through presets with the reader: the pedals of one slot keep no row in the next.
    for (YController& row : reader.midi.controllers) row.parameter = 0;
    for (YNoteController& row : reader.midi.noteControllers) row.parameter = 0;
    YXMLItem settings = plugin.GetSlot(slot);
    reader.StoreSettings(Loading(settings));
    for (size_t i = 0; i < corners_.size(); ++i) {
      corners_[i][slot] = reader.parameters.GetParameter(static_cast<int32_t>(i));
    }
  }
  // Pedals are the player's own, whatever the slots drive by the same rows. And a free row would
  // take hold of the first parameter once it is on.
  const YLocker names(plugin.settingsLock);
  const auto keepRow = [&](const YMIDIAssignment& row, const auto&... fields) {
    const bool isFree = !row.enabled.IsOn() && row.parameterName.IsEmpty();
    if (!isFree && !plugin.midi.IsPedal(row)) return;
    for (const int32_t i : {fields.adapter->firstIndex...}) corners_[i].fill(playing_[i]);
  };
  for (const YController& row : plugin.midi.controllers)
    keepRow(row, row.enabled, row.value, row.maxValue, row.range, row.invert);
  for (const YNoteController& row : plugin.midi.noteControllers)
    keepRow(row, row.enabled, row.value, row.maxValue);
}

void YSlotMorph::Apply(double x, double y) {
  std::vector<int32_t> changed;
  {
    // No block shall play half of a step.
    const YLocker locker(plugin_.processingLock);
    if (IsOutdated()) return;
    for (int32_t i = 0; i < static_cast<int32_t>(corners_.size()); ++i) {
      const auto& [a, b, c, d] = corners_[i];
      const double value = std::lerp(std::lerp(a, b, x), std::lerp(c, d, x), y);
      // Compared with what was sent last: hosts hand that back late, and older values before it.
      if (std::abs(value - values_[i]) <= 1e-5) continue;
      const double before = plugin_.parameters.GetParameter(i);
      plugin_.parameters.SetParameter(i, value);
      const double taken = plugin_.parameters.GetParameter(i);  // a switch has only two places
      if (taken == values_[i] && taken == before) continue;
      values_[i] = taken;
      changed.push_back(i);
    }
  }
  for (const int32_t i : changed) plugin_.parameters.HoldParameter(i);
  for (const int32_t i : changed) {
    // The host may have set an older value a moment ago.
    plugin_.parameters.SetParameterIfChanged(i, values_[i]);
    plugin_.parameters.SendAutomation(i, values_[i]);
  }
}

void YSlotMorph::Cancel() {
  interlude_.BringBack();
  // The settings leave out MIDI assignments that were never made.
  for (int32_t i = 0; i < static_cast<int32_t>(playing_.size()); ++i) {
    if (values_[i] != playing_[i]) plugin_.parameters.SetParameterIfChanged(i, playing_[i]);
  }
  plugin_.parameters.SendAllParametersToHost();
}
