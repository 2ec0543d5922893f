#pragma once

#include <vector>

#include "gui/controls/check_box.h"
#include "gui/controls/message_window.h"
#include "shell/editor/online_exchange.h"
#include "shell/editor/request_progress.h"
#include "shell/kestova_plugin.h"

class YPanel;

/// The window "Settings": what is no parameter of the effect. It shows the settings as they were
/// when it was made, but for the tablet mode, and puts each change into effect at once.
class YKestovaAudioEffectPlugin::SettingsWindow final : public YControl {
 public:
  SettingsWindow(YKestovaAudioEffectPlugin& plugin, YOnlineExchange& exchange);

 private:
  /// Radio buttons that stand for numbers.
  struct Choices : YCheckBoxGroup {
    int32_t GetChosen() const;
    std::vector<std::pair<YCheckBox*, int32_t>> values;
  };

  YPanel& AddPanel(const YString& name, const YString& title);
  static YCheckBox& AddBox(YPanel& panel, const YString& name, const YString& title,
                           const YString& description, const YCheckBox::State& state);
  /// Keeps what a box says for all instances. When that fails, the user is told, and it goes back.
  void Keep(YCheckBox& box, void (*set)(bool on));
  void Tell(std::unique_ptr<YMessageDialogWindow> message);
  void AddGeneralSettings();
  void AddOnlineExchange(YPanel& panel);
  void AddChannelModes();
  void AddAutomationProtection();

  void OnEnableOnlinePresetExchange(const YOnNotifyParams&);
  void OnExchangeNow(const YOnClickParams&);
  void OnExchanged(const YOnAnswerParams& answer);
  void OnShowConfirmationsChange(const YOnNotifyParams&);
  void OnHQUpsamplingChange(const YOnNotifyParams&);
  void OnTabletModeChange(const YOnNotifyParams&);
  void OnChannelModeChange(const YOnNotifyParams&);
  void OnAutomationProtectionChange(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YOnlineExchange& exchange_;
  YRequestProgress exchangeProgress_;
  std::unique_ptr<YMessageDialogWindow> message_;
  YCheckBox* exchangesPresets_ = nullptr;
  YCheckBox* showConfirmations_ = nullptr;
  YCheckBox* highQualityUpsampling_ = nullptr;
  YCheckBox* tabletMode_ = nullptr;
  Choices channelModes_;
  Choices protections_;
};
