#pragma once

#include <cstdint>
#include <utility>

#include "plugin/effect.h"
#include "presets/preset_manager.h"

/// One group of an effect's parameters, with presets of its own. The effect keeps it and names
/// `presets` in the description of the group, whose caption then has the buttons.
class YPresetManagerPluginGroupBase final : public YObject, public YPresetBase {
 public:
  /// `group` is the place of its description.
  YPresetManagerPluginGroupBase(YPlugin& effect, int32_t group, YString presetsName)
      : presets(*this, std::move(presetsName)), effect_(effect), group_(group) {}

  void StorePreset(YXMLItem& preset) override { effect_.StoreGroup(group_, preset); }
  bool LoadPreset(YXMLItem& preset) override {
    effect_.LoadGroup(group_, preset);
    return true;
  }

  YPresetManagerT<YPresetManagerPluginGroupBase> presets;

 private:
  YPlugin& effect_;
  const int32_t group_;
};
