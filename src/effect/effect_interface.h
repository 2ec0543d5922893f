#pragma once

#include <cstdint>

struct YEventArguments;

/// The effect as plug-ins reach it, also from other modules: creates a `YCorvaneAudioEffectPlugin`
/// when there is no object yet, and hands it the command.
extern "C" [[gnu::visibility("default")]] int64_t YCorvaneAudioEffectPluginInterface(
    void* effect, int64_t command, YEventArguments* arguments);
