/*
 * Runs the preset exchange as a background request, started by a caller or by the opening of the
 * preset window, and refreshes what that window shows when the answer has a text.
 */
#include "shell/editor/online_exchange.h"

#include "plugin/plugin_configuration.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

// No count and a count of 0 differ: the first gives an empty text, the second tells the user that
// nothing is new.
YString Describe(const std::optional<int32_t>& count) {
  if (!count) return {};
  if (*count > 0) return YFormat(Translate("{0} presets have been added."), *count);
  return Translate(
      "There are no new presets available. Note that presets are managed by our administrators and "
      "this is done usually once a week.");
}

}  // namespace

YOnlineExchange::YOnlineExchange(YKestovaAudioEffectPlugin& plugin, YPresetButtons& presets)
    : plugin_(plugin), presets_(presets) {
  presets.OnWindowOpened.AddHandler<&YOnlineExchange::OnPresetWindowOpened>(*this);
  request.OnAnswer.AddHandler<&YOnlineExchange::TakeAnswer>(*this);
}

void YOnlineExchange::Start(YPresetExchange::Occasion occasion) {
  if (request.IsRunning()) return;
  const YPresetExchange exchange(plugin_.presetManager,
                                 plugin_.webAddress + "/yonlinepresetexchange.php");
  // The work holds its own copy of the exchange, since it can still run when Start() has returned
  // and the local is gone.
  request.Start([exchange, occasion](const YRequestRun& run) {
    return Describe(exchange.Run(occasion, run));
  });
}

void YOnlineExchange::OnPresetWindowOpened(const YOnNotifyParams&) {
  if (plugin_.webAddress.IsEmpty() || !YPluginConfiguration::GetOnlinePresetExchange()) return;
  Start(YPresetExchange::Occasion::Weekly);
}

/// Also after an error: it may have come behind the new presets.
void YOnlineExchange::TakeAnswer(const YOnAnswerParams& answer) {
  if (!answer.text.IsEmpty()) presets_.ActualiseWindow();
}
