#pragma once

#include "gui/controls/message_window.h"
#include "shell/editor/makers_request.h"
#include "shell/kestova_plugin.h"

/// Asks the makers' server whether there is another version, and leads to it.
class YUpdateCheck final : public YEventTarget {
 public:
  YUpdateCheck(const YKestovaAudioEffectPlugin& plugin, YControl& root);

  void Start();

 private:
  void TakeAnswer(const YOnAnswerParams& answer);
  void OpenDownloadPage(const YOnNotifyParams&);

  YString GetURL() const { return plugin_.webAddress + "/updatecheck.php"; }

  const YKestovaAudioEffectPlugin& plugin_;
  YControl& root_;
  YMakersRequest request_;
  std::unique_ptr<YMessageDialogWindow> message_;
};
