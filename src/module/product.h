#pragma once

#include <memory>

#include "plugin/hosts/hosted_plugin.h"

/// Creates one instance of the product, for either host interface. Returns null when it has no
/// effect.
std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin();
