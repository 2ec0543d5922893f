#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "plugin/hosts/hosted_plugin.h"

/// What hosts know a plug-in by. Projects name it by its numbers, so they stay for ever.
struct YProductIdentity {
  std::string_view name;
  int32_t vst2;               // four characters
  std::string_view vst3;      // sixteen of them
  std::string_view category;  // where VST 3 hosts list it
  std::string_view webAddress = {};
  std::string_view mailAddress = {};
};
extern const YProductIdentity kProductIdentity;

/// Creates one instance of the product, for either host interface. Returns null when it has no
/// effect.
std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin();
