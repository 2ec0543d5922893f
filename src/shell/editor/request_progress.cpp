/*
 * Ties a background request to a progress window: steps move it on, the answer closes it and goes
 * on to OnAnswer, and cancelling gives the request up.
 */
#include "shell/editor/request_progress.h"

YRequestProgress::YRequestProgress(YBackgroundRequest& request) : request_(request) {
  request.OnProgress.AddHandler<&YRequestProgress::TakeStep>(*this);
  request.OnAnswer.AddHandler<&YRequestProgress::TakeAnswer>(*this);
}

void YRequestProgress::Show(YControl& owner, const YString& text, int32_t steps,
                            const YString& whenConnected) {
  whenConnected_ = whenConnected;
  window_ =
      std::make_unique<YProgressWindow>(YContentDataRef::FromText(text), &owner, 0, steps, true);
  window_->OnCancelled.AddHandler<&YRequestProgress::GiveUp>(*this);
  window_->OnNotify2.AddHandler<&YRequestProgress::GiveUp>(*this);
  window_->ShowModeless();
}

void YRequestProgress::TakeStep(const YOnItemParams<int32_t>& step) {
  if (!window_ || window_->IsCancelled()) return;
  // Both come last: they deliver what waits, even the answer, which ends the window.
  if (step.item == 1 && !whenConnected_.IsEmpty()) {
    window_->SetInformation(YContentDataRef::FromText(whenConnected_));
  } else {
    window_->SetProgress(step.item);
  }
}

void YRequestProgress::TakeAnswer(const YOnAnswerParams& answer) {
  // Without a window the user isn't waiting, so the answer isn't passed on.
  if (!window_) return;
  // The window goes first, because a handler of OnAnswer may call Show() again, and a reset after
  // that would destroy the new window.
  window_.reset();
  OnAnswer.Raise(answer);
}

void YRequestProgress::GiveUp(const YOnNotifyParams&) {
  request_.GiveUp();
  window_.reset();
}
