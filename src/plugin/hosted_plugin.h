#pragma once

#include <memory>

#include "core/data_block.h"
#include "core/module.h"
#include "plugin/audio_plugin.h"

/// What an object of either host interface owns: the plug-in, and the library for as long as the
/// plug-in lives.
struct YHostedPlugin {
  YModuleReference library;
  std::unique_ptr<YAudioPlugin> plugin;
};

/// The whole state as hosts keep it, the same through both interfaces: a deflated "settings"
/// document.
YDataBlock StoreHostState(YAudioPlugin& plugin);
/// Takes such a document, deflated or as plain text. Throws, and leaves the plug-in as it is, when
/// the bytes hold none.
void LoadHostState(YAudioPlugin& plugin, const YDataBlock& state);
