/*
 * Creates an effect through its interface function, sends it numbered commands and passes its
 * requests on to the handler. The record `effect_` holds the function and, as its context, the
 * object, which is null until `CreatePlugin` has succeeded in making one. Releasing sets it back
 * to null, so that the destructor can call `ReleaseEffect` after an earlier release without
 * deleting twice.
 */
#include "plugin/effect_link.h"

#include <utility>

YAudioEffectPluginHost::Result YAudioEffectPluginHost::CreatePlugin(
    YCallbackRecord::Function effectInterface) {
  if (!effectInterface) return kNoInterface;
  effect_.function = effectInterface;
  // Without an object, the function creates one.
  YEventArguments host{{this, HandleRequest, 0, 0}};
  // The context is still null in this call, which makes the interface function create the effect
  // before it carries out `SetHost`. The answer is the object's address as a number and serves all
  // later calls.
  effect_.context = reinterpret_cast<void*>(Call(YEffectCommand::SetHost, host));
  if (!effect_.context) return kNotCreated;
  if (!Call(YEffectCommand::GetInformation)) {
    ReleaseEffect();
    return kNoInformation;
  }
  Call(YEffectCommand::Connected);
  return kCreated;
}

YAudioEffectPlugin* YAudioEffectPluginHost::GetEffect() {
  if (!effect_.context) return nullptr;
  // The number was made from a `YPlugin*`, so it has to become that type again before the step
  // down to the derived class.
  return static_cast<YAudioEffectPlugin*>(
      reinterpret_cast<YPlugin*>(Call(YEffectCommand::GetEffect)));
}

void YAudioEffectPluginHost::ReleaseEffect() {
  if (!effect_.context) return;
  Call(YEffectCommand::Release);
  effect_.context = nullptr;
}

int64_t YAudioEffectPluginHost::HandleRequest(void* host, int64_t request,
                                              YEventArguments* arguments) {
  // Numbers outside 1 to 7 are turned away before the cast to `Request` and before the arguments
  // are read.
  if (request < YPlugin::kProcessingChanged || request > YPlugin::kBlockSizeChanged) return -1;
  static_cast<YAudioEffectPluginHost*>(host)->handler_.OnRequest(
      static_cast<YPlugin::Request>(request), static_cast<int32_t>((*arguments)[0].value));
  return 0;
}
