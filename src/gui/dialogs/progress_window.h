#pragma once

#include <array>
#include <memory>
#include <optional>

#include "gui/controls/message_window.h"
#include "gui/controls/progress_bar.h"
#include "gui/window/content_controls.h"

class YFittedText;

/// Shows how far a long operation is, and lets the user cancel it. The operation runs on the thread
/// of the user interface, and its calls keep the window alive:
///
///   YProgressWindow progress(content, owner, 0, count, true);
///   progress.ShowModeless();
///   for (…) progress.SetProgress(i);
///
/// Once the user has cancelled, each of these calls throws, so that the operation unwinds. One that
/// has to end in order asks `IsCancelled` first.
///
/// Up to four rows show steps within steps: each adds its part of a step to the row above.
class YProgressWindow : public YControl {
 public:
  static constexpr int32_t kMaxRows = 4;

  /// Without a title it says "Wait please...".
  YProgressWindow(const YContentDataRef& information, YControl* owner, double minimum,
                  double maximum, bool canCancel, int32_t rowCount = 1, const YString& title = {});

  void SetProgress(double value, int32_t row = 0);
  void Advance(double step, int32_t row = 0);
  void SetInformation(const YContentDataRef& content, int32_t row = 0);
  void SetRowCount(int32_t count);
  /// Whatever the operation has to tell beside the times.
  void SetStatistics(const YString& text);
  /// How much of a step each row takes over from the row below it.
  std::array<double, kMaxRows> weights{1, 1, 1, 1};
  /// The part of the whole, up to 1, that was done before the time counts.
  double doneBefore = 0;
  void CheckCancel() const;
  bool IsCancelled() const { return isCancelled_; }
  /// Posted, for who waits for something else than calls of its own.
  YEvent<YOnNotifyParams> OnCancelled;
  /// The user is being asked whether to cancel it. An operation that can wait does so meanwhile.
  bool IsAsking() const { return question_ && question_->dialogOpen; }

  void ApplyLayout() override;
  void OnTimer() override { UpdateStatistics(); }

 private:
  struct Row {
    YFittedText* information = nullptr;
    YProgressBar* bar = nullptr;
    double value = 0;
  };

  void AddTitle(const YString& title);
  void AddStatistics();
  void AddRow(Row& row, const YContentDataRef& information, double minimum, double maximum);
  void OnCancel(const YOnClickParams&);
  void OnAnswer(const YOnNotifyParams&);
  void UpdateBars();
  void UpdateStatistics();

  std::array<Row, kMaxRows> rows_;
  int32_t rowCount_ = 1;
  YStatic* times_ = nullptr;
  YStatic* statistics_ = nullptr;
  int64_t start_;  // in milliseconds, as the next one
  int64_t lastUpdate_;
  bool isCancelled_ = false;
  std::optional<YCursorOverridePause> usualPointer_;  // for the question
  std::unique_ptr<YMessageDialogWindow> question_;
};
