/*
 * Holds what the adapters share: drawing random values and passing their own values on to the
 * host. An adapter counts its parameters from 0 and adds firstIndex to address the host, so
 * sending makes sense only once the parameter table has set that index.
 */
#include "plugin/parameters/automation.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "plugin/audio_plugin.h"
#include "text/exception.h"

YString JoinParameterNames(const YString& first, const YString& second) {
  if (first.IsEmpty()) return second;
  if (second.IsEmpty()) return first;
  return first + " - " + second;
}

void YAutomationAdapter::SetValueIfChanged(int32_t sub, double value, bool quiet) {
  // NaN fails the comparison and is dropped.
  if (std::abs(value - GetValue(sub)) >= 1e-50) SetValue(sub, value, quiet);
}

double YAutomationAdapter::ParseValueName(int32_t /*sub*/, const YString& text) {
  return text.ToDouble();
}

void YAutomationAdapter::Randomize(double amount) {
  guarded("YAudioPlugin::AutomationAdapter::Randomize", [&] {
    if (!IsRandomizable()) return;
    for (int32_t sub = 0; sub < parameterCount; ++sub) {
      double value = YSharedRandomState::Draw15() / 32767.0;
      if (amount < 1) {
        // With an amount of 0.5, a value of 0.9 and a draw of 1 give 1.4, cut to 1. From an amount
        // of 1 on, the draw replaces the value.
        value = std::clamp(GetValue(sub) + (value - 0.5) * 2 * amount, 0.0, 1.0);
      }
      SetValue(sub, value, true);
    }
  });
}

void YAutomationAdapter::SendAutomation(int32_t sub) {
  guarded("YAudioPlugin::AutomationAdapter::SendAutomation", [&] {
    if (plugin)
      plugin->parameters.SendAutomation(firstIndex + sub,
                                        plugin->parameters.GetParameter(firstIndex + sub));
  });
}

void YAutomationAdapter::SendAutomationValue(int32_t sub, double value) {
  guarded("YAudioPlugin::AutomationAdapter::SendAutomationValue", [&] {
    if (plugin) plugin->parameters.SendAutomation(firstIndex + sub, value);
  });
}

void YAutomationAdapter::SendAutomationValueWithChange(int32_t sub, double value) {
  // Goes up instead of down at 0, to stay within 0 to 1.
  SendAutomationValue(sub, value > 1e-10 ? value - 1e-10 : value + 1e-10);
  SendAutomationValue(sub, value);
}

void YAutomationAdapter::SendAllAutomation() {
  for (int32_t sub = 0; sub < parameterCount; ++sub) SendAutomation(sub);
}

void YAutomationAdapter::SendEdit() {
  // The edits have to be open before the first value goes out.
  for (int32_t sub = 0; sub < parameterCount; ++sub)
    plugin->parameters.HoldParameter(firstIndex + sub);
  SendAllAutomation();
}
