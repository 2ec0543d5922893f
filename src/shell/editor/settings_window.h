#pragma once

#include <vector>

#include "gui/controls/check_box.h"
#include "shell/kestova_plugin.h"

class YPanel;

/// The window "Settings": what is no parameter of the effect. It shows the settings as they were
/// when it was made, but for the tablet mode, and puts each change into effect at once.
class YKestovaAudioEffectPlugin::SettingsWindow final : public YControl {
 public:
  explicit SettingsWindow(YKestovaAudioEffectPlugin& plugin);

 private:
  /// Radio buttons that stand for numbers.
  struct Choices : YCheckBoxGroup {
    int32_t GetChosen() const;
    std::vector<std::pair<YCheckBox*, int32_t>> values;
  };

  YPanel& AddPanel(const YString& name, const YString& title);
  static YCheckBox& AddBox(YPanel& panel, const YString& name, const YString& title,
                           const YString& description, const YCheckBox::State& state);
  void AddGeneralSettings();
  void AddChannelModes();
  void AddAutomationProtection();

  void OnShowConfirmationsChange(const YOnNotifyParams&);
  void OnHQUpsamplingChange(const YOnNotifyParams&);
  void OnTabletModeChange(const YOnNotifyParams&);
  void OnChannelModeChange(const YOnNotifyParams&);
  void OnAutomationProtectionChange(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YCheckBox* showConfirmations_ = nullptr;
  YCheckBox* highQualityUpsampling_ = nullptr;
  YCheckBox* tabletMode_ = nullptr;
  Choices channelModes_;
  Choices protections_;
};
