/*
 * Drives an effect through its command function alone: creates it, checks that it gives
 * information, connects it, and passes its requests on to `handler_`.
 */
#include "plugin/plugin_host.h"

#include <utility>

namespace {

enum Command : int64_t { kRelease = 1, kGetInformation = 2, kConnected = 3 };

}  // namespace

YAudioEffectPluginHost::Result YAudioEffectPluginHost::CreatePlugin(
    YCallbackRecord::Function effectInterface) {
  if (!effectInterface) return kNoInterface;
  effect_.function = effectInterface;
  if (effect_.Create(this, HandleRequest)) return kNotCreated;
  YEventArguments arguments;
  if (!effect_.Invoke(kGetInformation, arguments)) {
    // The effect exists by now, so a failure from here on has to release it.
    ReleaseEffect();
    return kNoInformation;
  }
  effect_.Invoke(kConnected, arguments);
  return kCreated;
}

// The number is read as a YPlugin pointer before the downcast, which doesn't check the type.
YAudioEffectPlugin* YAudioEffectPluginHost::GetEffect() {
  if (!effect_.context) return nullptr;
  YEventArguments arguments;
  return static_cast<YAudioEffectPlugin*>(
      reinterpret_cast<YPlugin*>(effect_.Invoke(kGetEffectCommand, arguments)));
}

void YAudioEffectPluginHost::ReleaseEffect() {
  if (!effect_.context) return;
  YEventArguments arguments;
  effect_.Invoke(kRelease, arguments);
  // Makes a second release do nothing and GetEffect answer null.
  effect_.context = nullptr;
}

int64_t YAudioEffectPluginHost::HandleRequest(void* host, int64_t request,
                                              YEventArguments* arguments) {
  // Checked before the cast, so the handler sees only requests within the enumeration's range.
  if (request < YPlugin::kProcessingChanged || request > YPlugin::kBlockSizeChanged) return -1;
  static_cast<YAudioEffectPluginHost*>(host)->handler_.OnRequest(
      static_cast<YPlugin::Request>(request), static_cast<int32_t>((*arguments)[0].value));
  return 0;
}
