#pragma once

#include <memory>

#include "gui/controls/menu.h"
#include "gui/controls/message_window.h"
#include "plugin/editor/editor_window.h"
#include "plugin/editor/midi/controller_editor.h"
#include "shell/editor/contact_forms.h"
#include "shell/editor/settings_window.h"
#include "shell/editor/update_check.h"

/// The menu behind the button "Settings": what concerns all instances of the plug-in.
class YMainMenu final : public YEventTarget {
 public:
  YMainMenu(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root,
            YOnlineExchange& exchange)
      : plugin_(plugin),
        root_(root),
        exchange_(exchange),
        updateCheck_(plugin, root),
        contactForms_(plugin, root) {}

  /// Builds it for the present state and pops it up at the pointer.
  void Show();
  /// Brings up to date what the windows show that it has opened.
  void ActualiseWindows();

 private:
  void OnClosed(const YOnNotifyParams&);
  void Run(int64_t command);
  /// Tells the user when the action fails.
  template <class Action>
  void Try(Action action);
  void OpenSettings();
  void OpenMIDISettings();
  void OpenStyleWindow();
  void OnMIDISettingsNotify(const YOnNotifyParams&) { midiSettings_.reset(); }
  /// The answer is "Yes" where the user wants no questions.
  template <auto Answer>
  void Ask(const YString& question);
  void ResetSizeAndStyle(const YOnNotifyParams&);
  void ReplaceDefaultSettings(const YOnNotifyParams&);
  void Tell(const YString& text);
  /// None of these waits for an answer, since the host's windows would stand still.
  void Open(std::unique_ptr<YMessageDialogWindow> message);

  YKestovaAudioEffectPlugin& plugin_;
  YAudioPlugin::YEditor& root_;
  YOnlineExchange& exchange_;
  YUpdateCheck updateCheck_;
  YContactForms contactForms_;
  std::unique_ptr<YMenu> menu_;
  std::unique_ptr<YKestovaAudioEffectPlugin::SettingsWindow> settings_;
  std::unique_ptr<YKestovaAudioEffectPlugin::ControllerEditor> midiSettings_;
  std::shared_ptr<YControl> style_;  // with the menus of other editors that have asked for it
  std::unique_ptr<YMessageDialogWindow> message_;
};
