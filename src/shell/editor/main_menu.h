#pragma once

#include <memory>

#include "gui/controls/menu.h"
#include "gui/controls/message_window.h"
#include "plugin/editor/editor_window.h"
#include "shell/kestova_plugin.h"

/// The menu behind the button "Settings": what concerns all instances of the plug-in.
class YMainMenu final : public YEventTarget {
 public:
  YMainMenu(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root)
      : plugin_(plugin), root_(root) {}

  /// Builds it for the present state and pops it up at the pointer.
  void Show();

 private:
  void OnClosed(const YOnNotifyParams&);
  void Run(int64_t command);
  void ResetSizeAndStyle();
  /// Doesn't wait for an answer, since the host's windows would stand still.
  void Tell(const YString& text, YStdBitmap picture = YStdBitmap::Notice);

  YKestovaAudioEffectPlugin& plugin_;
  YAudioPlugin::YEditor& root_;
  std::unique_ptr<YMenu> menu_;
  std::unique_ptr<YMessageDialogWindow> message_;
};
