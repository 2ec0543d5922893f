#pragma once

#include <functional>
#include <memory>
#include <stop_token>

#include "core/event.h"
#include "text/string.h"

struct YOnAnswerParams : YOnNotifyParams {
  /// What went wrong, for an error.
  YString text;
  bool isError = false;
};

/// What the work of a request is given.
struct YRequestRun {
  std::stop_token stop;
  std::function<void(int32_t step)> report;
};

/// Asks a server something, on a thread of its own: servers may be slow or away, and neither a host
/// nor its windows wait for them. The answer comes as an event on the thread of the user interface:
///
///   request_.OnAnswer.AddHandler<&Window::OnVersion>(*this);
///   request_.Start([url](const YRequestRun& run) {
///     return AskVersion(url, run.stop);
///   });
///
/// Whoever gives a request up, or ends with it, is free at once. The work follows as soon as it
/// can: nothing interrupts the look-up of a name, and the plug-in may be gone by then. So it works
/// with copies, and with nothing of the plug-in but its code, which stays in the process.
class YBackgroundRequest final : public YEventTarget {
 public:
  YBackgroundRequest() = default;
  ~YBackgroundRequest() override { GiveUp(); }

  /// Returns the answer, or throws.
  using Work = std::function<YString(const YRequestRun& run)>;
  /// Begins, in place of what still runs.
  void Start(Work work);
  void GiveUp();
  bool IsRunning() const { return shared_ != nullptr; }

  /// How far the work is, in its own steps.
  YEvent<YOnItemParams<int32_t>> OnProgress;
  YEvent<YOnAnswerParams> OnAnswer;

 private:
  struct Shared;
  void TakeStep(const YOnItemParams<int32_t>& step) { OnProgress.Raise(step); }
  void TakeAnswer(const YOnAnswerParams& answer);

  /// All that the work and we have in common. The last one deletes it.
  std::shared_ptr<Shared> shared_;
};
