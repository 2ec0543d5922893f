#pragma once

#include <memory>

#include "core/background_request.h"
#include "gui/dialogs/progress_window.h"

/// Stands before a window while the user waits for a server. The host goes on meanwhile, and
/// "Cancel" gives the request up.
class YRequestProgress final : public YEventTarget {
 public:
  explicit YRequestProgress(YBackgroundRequest& request);

  /// Once there is a connection, `whenConnected` says what happens, if it isn't empty.
  void Show(YControl& owner, const YString& text, int32_t steps = 1,
            const YString& whenConnected = {});

  /// Raised behind the window, for an answer that the user has waited for.
  YEvent<YOnAnswerParams> OnAnswer;

 private:
  void TakeStep(const YOnItemParams<int32_t>& step);
  void TakeAnswer(const YOnAnswerParams& answer);
  void GiveUp(const YOnNotifyParams&);

  YBackgroundRequest& request_;
  YString whenConnected_;
  std::unique_ptr<YProgressWindow> window_;
};
