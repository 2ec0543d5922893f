#pragma once

#include "gui/window/caption_button.h"
#include "presets/window/preset_buttons.h"
#include "shell/editor/main_menu.h"
#include "shell/editor/online_exchange.h"

/// The editor's title: the name of the product, and buttons for the plug-in as a whole.
class YTitleBar final : public YEventTarget {
 public:
  YTitleBar(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root);

  /// Brings up to date what the windows show that it has opened.
  void ActualiseWindows() { menu_.ActualiseWindows(); }

 private:
  using Click = YOnItemParams<YCaptionButton*>;

  YCaptionButton& AddButton(const YString& name, const YString& text, const YString& help);
  void OnBypassButton(const Click& click);
  void OnPanicButton(const Click&);
  void OnChannelModeButton(const Click&);
  void OnChannelModeChosen(const YOnNotifyParams&);
  void ShowChannelMode(YChannelMode mode);
  void OnSettingsButton(const Click&) { menu_.Show(); }
  /// Hosts switch the bypass, too, and load other settings.
  void OnTick(const YOnNotifyParams&);

  YKestovaAudioEffectPlugin& plugin_;
  YAudioPlugin::YEditor& root_;
  YPresetButtons presets_;
  YOnlineExchange exchange_;
  YCaptionButton& bypass_;
  bool shownBypass_;  // the button itself changes before its click arrives
  YCaptionButton* channelMode_;
  YChannelMode shownMode_ = YChannelMode::LeftRight;
  std::unique_ptr<YMenu> channelModes_;
  YMainMenu menu_;
};
