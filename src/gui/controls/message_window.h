#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "gui/window/content.h"
#include "gui/window/control.h"

class YButton;
class YStatic;

/// Tells the user something, or asks, and waits for the answer. A plain text wraps; text with
/// markup is made by `YContentData::SetSTML`. Without a caption the window says what it is.
class YMessageDialogWindow : public YControl {
 public:
  static void ShowInformation(const YContentDataRef& information, YControl* owner,
                              const YString& caption = {});
  static void ShowError(const YContentDataRef& information, YControl* owner,
                        const YString& caption = {});
  /// Enter gives the answer that `defaultYes` names. Escape means "no", like closing the window: a
  /// question that stayed would take the next Enter, which is meant for something else.
  static bool AskQuestion(const YContentDataRef& question, YControl* owner, bool defaultYes = false,
                          const YString& caption = {});

  /// The same for what stands in the window of a host and mustn't wait. The caller keeps the window
  /// and calls `ShowModeless`; `OnYes` is raised when the question closes with that answer.
  static std::unique_ptr<YMessageDialogWindow> MakeInformation(const YContentDataRef& information,
                                                               YControl* owner,
                                                               const YString& caption = {});
  static std::unique_ptr<YMessageDialogWindow> MakeError(const YContentDataRef& information,
                                                         YControl* owner,
                                                         const YString& caption = {});
  static std::unique_ptr<YMessageDialogWindow> MakeQuestion(const YContentDataRef& question,
                                                            YControl* owner,
                                                            bool defaultYes = false,
                                                            const YString& caption = {});
  YEvent<YOnNotifyParams> OnYes;

  struct Answer {
    YContentDataRef content;
    YModalValue value = YModalValue::Ok;
  };
  /// For other answers than those. The Enter key gives the default one.
  YMessageDialogWindow(YControl* owner, const YString& caption, const YContentDataRef& information,
                       YStdBitmap picture, const std::vector<Answer>& answers,
                       size_t defaultAnswer = 0);
  /// Runs the window with the usual mouse pointer, also while the user has to wait.
  YModalValue Ask();

  bool ProcessWindowSystemEvent(YControl* child, const YSystemEvent& event) override;

 private:
  void OnClosed(const YOnNotifyParams&);

  const int64_t made_;  // in milliseconds
};

/// The usual width of a window that tells or asks something, before scaling by the style.
int32_t YGetDialogWidth(const YControl* owner);

/// Gives the mouse its usual pointer for a scope, in the middle of something that takes long.
class YCursorOverridePause {
 public:
  YCursorOverridePause();
  ~YCursorOverridePause();
  YCursorOverridePause(const YCursorOverridePause&) = delete;
  YCursorOverridePause& operator=(const YCursorOverridePause&) = delete;

 private:
  const std::optional<YStdCursor> saved_;
};

/// Shows a text without any window of ours: for what goes wrong before there can be one.
void YShowSystemMessage(const YString& text);
