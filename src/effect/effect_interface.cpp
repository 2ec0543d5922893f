/*
 * Binds the generic effect call to this effect's class and hands its result back unchanged.
 */
#include "effect/effect_interface.h"

#include "effect/corvane_effect.h"
#include "plugin/effect_link.h"

int64_t YCorvaneAudioEffectPluginInterface(void* effect, int64_t command,
                                           YEventArguments* arguments) {
  return YCallEffect<YCorvaneAudioEffectPlugin>(effect, command, arguments);
}
