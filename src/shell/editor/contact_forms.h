#pragma once

#include "gui/controls/message_window.h"
#include "gui/dialogs/note_windows.h"
#include "shell/editor/makers_request.h"
#include "shell/kestova_plugin.h"

/// What users can send to the makers: notes, and what is playing as a preset for everybody. A form
/// stays open, with all that was written, until the server has taken it.
class YContactForms final : public YEventTarget {
 public:
  YContactForms(YKestovaAudioEffectPlugin& plugin, YControl& root);

  void ShowContactForm();
  void ShowPresetForm();
  /// Opens the user's own mail program.
  void WriteMail();

 private:
  void Open(std::unique_ptr<YControl> form, const YString& confirmation);
  void SendNote(const YOnNotifyParams&);
  void SendPreset(const YOnNotifyParams&);
  YString GetURL() const { return plugin_.webAddress + "/submitnoteprog.php"; }
  YString GetSubject(const YString& kind) const;
  void TakeAnswer(const YOnAnswerParams& answer);
  void TakeMailAnswer(const YOnAnswerParams& answer);

  YKestovaAudioEffectPlugin& plugin_;
  YControl& root_;
  std::unique_ptr<YControl> form_;
  YString confirmation_;  // once it has arrived
  YMakersRequest request_;
  YBackgroundRequest mail_;  // the desktop may be slow, too
  std::unique_ptr<YMessageDialogWindow> message_;
};

/// By this number the server knows that a form comes from the plug-in: the year, multiplied in 32
/// bits.
YString YContactCheckNumber(int32_t multiplier);
