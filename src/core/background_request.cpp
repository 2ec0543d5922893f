/*
 * Runs work on a detached thread and brings its steps and answer back as pending events. Request
 * and thread hold the same Shared, so either may end first.
 */
#include "core/background_request.h"

#include <system_error>
#include <thread>

#include "text/exception.h"

struct YBackgroundRequest::Shared {
  std::stop_source stop;
  // Nobody hears them any more once the request is given up.
  YEvent<YOnItemParams<int32_t>> progress;
  YEvent<YOnAnswerParams> answer;
};

namespace {

YOnAnswerParams MakeError(const YString& text) {
  return {{}, text, true};
}

// Turns these exceptions into error answers, since one that left the thread's function would end
// the process.
YOnAnswerParams Answer(const YBackgroundRequest::Work& work, const YRequestRun& run) {
  try {
    return {{}, work(run)};
  } catch (const YException& exception) {
    return MakeError(exception.message);
  } catch (const std::exception& exception) {
    return MakeError(YString::FromCString(exception.what()));  // above all, too little memory
  }
}

}  // namespace

void YBackgroundRequest::Start(Work work) {
  GiveUp();
  shared_ = std::make_shared<Shared>();
  shared_->progress.AddHandler<&YBackgroundRequest::TakeStep>(*this);
  shared_->answer.AddHandler<&YBackgroundRequest::TakeAnswer>(*this);
  // Captures no `this`, because the request may be destroyed while the work runs.
  auto run = [shared = shared_, work = std::move(work)] {
    const auto report = [&](int32_t step) { shared->progress.AddPending({{}, step}); };
    shared->answer.AddPending(Answer(work, {shared->stop.get_token(), report}));
  };
  try {
    std::thread(std::move(run)).detach();
  } catch (const std::system_error&) {
    shared_->answer.AddPending(MakeError(Translate("Could not create system thread.")));
  }
}

void YBackgroundRequest::GiveUp() {
  if (!shared_) return;
  shared_->stop.request_stop();
  // Disconnects this object, so late steps and answers find no handler here.
  shared_->progress.RemoveTarget(*this);
  shared_->answer.RemoveTarget(*this);
  shared_.reset();
}

void YBackgroundRequest::TakeAnswer(const YOnAnswerParams& answer) {
  // Comes before the raise, so that a handler sees the request as finished and can start the next
  // one.
  shared_.reset();
  OnAnswer.Raise(answer);
}
