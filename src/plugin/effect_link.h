#pragma once

#include <cstdint>

#include "plugin/effect.h"
#include "text/exception.h"

/// Takes what an effect asks of the plug-in around it.
class YPluginRequestHandler {
 public:
  virtual void OnRequest(YPlugin::Request request, int32_t argument) = 0;

 protected:
  ~YPluginRequestHandler() = default;
};

/// The plug-in's hold on its effect, which lives as long as this object. Effect and plug-in may
/// come from separately built modules: the module of the effect exports a single function, the
/// effect's interface, which creates it and takes numbered commands. Requests come back the same
/// way.
class YAudioEffectPluginHost {
 public:
  enum Result : int32_t { kCreated = 0, kNoInterface = 4, kNotCreated = 5, kNoInformation = 6 };

  explicit YAudioEffectPluginHost(YPluginRequestHandler& handler) : handler_(handler) {}
  ~YAudioEffectPluginHost() { ReleaseEffect(); }
  YAudioEffectPluginHost(const YAudioEffectPluginHost&) = delete;
  YAudioEffectPluginHost& operator=(const YAudioEffectPluginHost&) = delete;

  Result CreatePlugin(YCallbackRecord::Function effectInterface);
  /// Null before that.
  YAudioEffectPlugin* GetEffect();
  void ReleaseEffect();

 private:
  int64_t Call(YEffectCommand command, YEventArguments& arguments) {
    return effect_.Invoke(static_cast<int64_t>(command), arguments);
  }
  int64_t Call(YEffectCommand command) {
    YEventArguments none;
    return Call(command, none);
  }
  static int64_t HandleRequest(void* host, int64_t request, YEventArguments* arguments);

  YPluginRequestHandler& handler_;
  YCallbackRecord effect_;
};

/// The interface of an effect class, ready to be exported. Without an object it creates one first,
/// and answers null when that fails.
template <class Effect>
int64_t YCallEffect(void* object, int64_t command, YEventArguments* arguments) {
  YPlugin* effect = static_cast<YPlugin*>(object);
  if (!effect) {
    effect = guarded("YCallEffect", static_cast<YPlugin*>(nullptr), [] { return new Effect; });
    if (!effect) return 0;
  }
  const auto operation = static_cast<YEffectCommand>(command);
  if (operation == YEffectCommand::GetEffect) return reinterpret_cast<int64_t>(effect);
  return effect->Command(operation, *arguments);
}
