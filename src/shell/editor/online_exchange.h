#pragma once

#include "presets/exchange/preset_exchange.h"
#include "presets/window/preset_buttons.h"
#include "shell/kestova_plugin.h"

/// The exchange of presets with other users, as long as there is an editor. It runs by itself when
/// the user has allowed it and opens the presets, and whenever the user asks for it.
class YOnlineExchange final : public YEventTarget {
 public:
  YOnlineExchange(YKestovaAudioEffectPlugin& plugin, YPresetButtons& presets);

  /// One that runs already goes on. The answer is for the user, and empty when it wasn't due.
  void Start(YPresetExchange::Occasion occasion);
  YBackgroundRequest request;

 private:
  void OnPresetWindowOpened(const YOnNotifyParams&);
  void TakeAnswer(const YOnAnswerParams& answer);

  YKestovaAudioEffectPlugin& plugin_;
  YPresetButtons& presets_;
};
