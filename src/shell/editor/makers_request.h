#pragma once

#include "shell/editor/request_progress.h"

/// A request to the makers' server for which the user waits. Whatever keeps the server from
/// answering becomes one error, which says what the user can do; its own words come as they are.
class YMakersRequest {
 public:
  void Start(YControl& owner, const YString& text, YBackgroundRequest::Work work);
  YEvent<YOnAnswerParams>& OnAnswer() { return progress_.OnAnswer; }

 private:
  YBackgroundRequest request_;
  YRequestProgress progress_{request_};
};
