/*
 * Runs work through a YBackgroundRequest and checks what a listener hears of it. The listener
 * joins progress steps and answers into one string, so a single comparison covers content and
 * order. There is no message loop here, so the tests pump YEventProcessor themselves.
 */
#include "core/background_request.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "support/printers.h"
#include "text/exception.h"

namespace {
struct Listener : YEventTarget {
  explicit Listener(YBackgroundRequest& request) {
    request.OnProgress.AddHandler<&Listener::TakeStep>(*this);
    request.OnAnswer.AddHandler<&Listener::TakeAnswer>(*this);
  }
  void TakeStep(const YOnItemParams<int32_t>& step) { heard += YString::FromInteger(step.item); }
  void TakeAnswer(const YOnAnswerParams& answer) {
    heard += (answer.isError ? YString("!") : YString("=")) + answer.text;
  }
  YString heard;
};

// Nothing is pumped after the loop, so callers rely on IsRunning staying true until the answer has
// been delivered.
void WaitForAnswer(const YBackgroundRequest& request) {
  while (request.IsRunning()) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    YEventProcessor::ProcessEvents();
  }
}

TEST(BackgroundRequestThreads, AnswersOnTheThreadOfTheUser) {
  YBackgroundRequest request;
  Listener listener(request);
  request.Start([](const YRequestRun& run) {
    run.report(1);
    run.report(2);
    return YString("done");
  });
  WaitForAnswer(request);
  // The same request serves again; the exception's text comes as an answer with isError set, hence
  // "!no".
  request.Start([](const YRequestRun&) -> YString { throw YException("no"); });
  WaitForAnswer(request);
  EXPECT_EQ(listener.heard, "12=done!no");
}

/// As when the look-up of a name hangs while the host unloads the plug-in.
TEST(BackgroundRequestThreads, LeaveTheirOwnersFree) {
  std::promise<void> begun, ended;
  std::promise<void> hanging;
  auto request = std::make_unique<YBackgroundRequest>();
  Listener listener(*request);
  request->Start([&, wait = hanging.get_future().share()](const YRequestRun& run) {
    begun.set_value();
    wait.wait();
    EXPECT_TRUE(run.stop.stop_requested());
    run.report(1);
    ended.set_value();
    return YString("late");
  });
  begun.get_future().wait();
  // The work still waits at this point. A destructor that joined the thread would hang here, since
  // the promise is kept one line later.
  request.reset();
  hanging.set_value();
  ended.get_future().wait();
  // Leaves time for a late answer to be posted, so that a wrong delivery would show up in heard.
  std::this_thread::sleep_for(std::chrono::milliseconds(10));
  YEventProcessor::ProcessEvents();
  EXPECT_EQ(listener.heard, "");
}

}  // namespace
