/*
 * Turns the progress calls of a running operation into bars and times. SetProgress stores a row's
 * value and starts the rows below it anew; UpdateBars then carries the fractions upwards,
 * refreshes the times and now and then lets pending messages through. A click on Cancel arrives
 * with such messages, OnCancel asks the user, and OnAnswer sets isCancelled_. The operation learns
 * of it in its next call, where CheckCancel throws.
 */
#include "gui/dialogs/progress_window.h"

#include <algorithm>

#include "core/date_time.h"
#include "gui/controls/fitted_text.h"
#include "gui/controls/standard_buttons.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

int64_t GetTime() {
  return YWindows::GetInstance()->GetWindowSystem().GetDesktop().GetTime();
}

}  // namespace

YProgressWindow::YProgressWindow(const YContentDataRef& information, YControl* owner,
                                 double minimum, double maximum, bool canCancel, int32_t rowCount,
                                 const YString& title)
    : YControl(nullptr), start_(GetTime()), lastUpdate_(start_) {
  const YString shownTitle = title.IsEmpty() ? Translate("Wait please...") : title;
  InitializeWindow(owner, shownTitle, {1, 1}, {}, true);
  captionType = YCaptionType::None;
  captionButtons = ButtonMinimize;
  resizableX = resizableY = movable = false;
  autoSaveState = closeOnEscape = adapted = false;
  windowFrameMetrics = true;

  AddTitle(shownTitle);
  AddLayout<YLayoutOccupyBorder>(8, 8, 8, 8);
  auto& cancel = AddChild<YStandardButton>("cancel", YStdButton::Cancel);
  // The click must not end the window, for the operation still uses it. It only leads to the
  // question.
  cancel.modalValue = YModalValue::None;
  cancel.OnClick.AddHandler<&YProgressWindow::OnCancel>(*this);
  cancel.visible = canCancel;
  AddLayout<YLayoutBottom>().AddControl(cancel);
  AddStatistics();
  AddLayout<YLayoutVertical>();
  // All rows are built here, whatever rowCount says, so that SetRowCount has only to show or hide
  // them.
  for (Row& row : rows_) {
    const bool isFirst = &row == rows_.data();
    AddRow(row, isFirst ? information : YContentDataRef::FromText({}), minimum, maximum);
  }
  SetRowCount(rowCount);
  UpdateStatistics();
}

void YProgressWindow::AddTitle(const YString& title) {
  auto& panel = AddChild<YPanelGradientBlack>("gradient", YContentDataRef::FromText(title));
  panel.font = YStdFont::Large3;
  AddLayout<YLayoutTop>().AddControl(panel);
}

void YProgressWindow::AddStatistics() {
  auto& group = AddChild<YContainer>("StatisticsContainer");
  AddLayout<YLayoutBottom>().AddControl(group);
  group.AddLayout<YLayoutLeft>().AddControl(
      group.AddChild<YStatic>("image", YContentDataRef::FromStdBitmap(YStdBitmap::Notice)));
  times_ = &group.AddChild<YStatic>("Statistics", YContentDataRef::FromText({}), true);
  times_->minClientWidth = 250;
  statistics_ = &group.AddChild<YStatic>("CustomStatistics", YContentDataRef::FromText({}), true);
  statistics_->visible = false;
  auto& columns = group.AddLayout<YLayoutHorizontal>();
  columns.AddControl(*times_);
  columns.AddControl(*statistics_);
}

void YProgressWindow::AddRow(Row& row, const YContentDataRef& information, double minimum,
                             double maximum) {
  row.information = &AddChild<YFittedText>("info", information, false);
  row.information->layoutBorderY = 10;
  row.information->minClientHeight = 40;
  row.bar = &AddChild<YProgressBar>("progress", minimum, maximum);
  row.bar->layoutBorderY = 3;
  // The value is kept apart from the bar's position, which also contains the share of the rows
  // below.
  row.value = minimum;
  // Relies on the vertical layout being the last one added. A layout added between it and the rows
  // would receive them instead.
  layouts.back()->AddControl(*row.information);
  layouts.back()->AddControl(*row.bar);
}

void YProgressWindow::SetRowCount(int32_t count) {
  // At least the top row stays, as the statistics read its bar: 0 gives 1 row, 9 gives 4.
  rowCount_ = std::clamp(count, 1, kMaxRows);
  for (int32_t i = 0; i < kMaxRows; ++i) {
    rows_[i].information->SetVisible(i < rowCount_);
    rows_[i].bar->SetVisible(i < rowCount_);
  }
  minimumSizesComputed = false;
  Refresh();
}

void YProgressWindow::SetStatistics(const YString& text) {
  statistics_->SetVisible(!text.IsEmpty());
  statistics_->SetContent(YContentDataRef::FromText(text, YTextVerticalCenter));
  minimumSizesComputed = false;
  Refresh();
}

// ---- What the operation calls

void YProgressWindow::CheckCancel() const {
  if (isCancelled_) throw YException(Translate("Processing has been cancelled."));
}

// The row must lie between 0 and kMaxRows - 1, as it is not checked. A value outside the bar's
// range is moved to the nearer end.
void YProgressWindow::SetProgress(double value, int32_t row) {
  CheckCancel();
  Row& changed = rows_[row];
  value = std::max(changed.bar->minimum, std::min(value, changed.bar->maximum));
  // The rows below start anew in each step, but the whole does not.
  if (row == 0 && value == changed.bar->minimum) start_ = GetTime();
  // An unchanged value ends here: the rows below keep theirs, and no messages are processed.
  if (value == changed.value) return;
  changed.value = value;
  for (int32_t i = row + 1; i < rowCount_; ++i) rows_[i].value = rows_[i].bar->minimum;
  UpdateBars();
}

void YProgressWindow::Advance(double step, int32_t row) {
  // Adds to the stored value rather than to the bar's position, or the share of the rows below
  // would count twice.
  SetProgress(rows_[row].value + step, row);
}

void YProgressWindow::SetInformation(const YContentDataRef& content, int32_t row) {
  CheckCancel();
  rows_[row].information->SetContent(content);
  // Shown at once, without the time limit of UpdateBars. If the user cancels during these
  // messages, the next call throws, not this one.
  UpdateWindowNow();
  YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
}

void YProgressWindow::OnCancel(const YOnClickParams&) {
  question_ = YMessageDialogWindow::MakeQuestion(
      YContentDataRef::FromText(Translate("Are you sure you want to cancel the operation?")), this);
  question_->OnNotify2.AddHandler<&YProgressWindow::OnAnswer>(*this);
  usualPointer_.emplace();
  // Returns at once, so the operation goes on behind the question unless it checks IsAsking.
  question_->ShowModeless();
}

void YProgressWindow::OnAnswer(const YOnNotifyParams&) {
  // A yes is final: a later no can't take it back. The question stays in question_, since this
  // runs within its own notification; the next OnCancel replaces it.
  isCancelled_ |= question_->HasEndedWith(YModalValue::Yes);
  usualPointer_.reset();
  if (isCancelled_) OnCancelled.AddPending({this});
}

// ---- What the user sees

void YProgressWindow::ApplyLayout() {
  // Its texts could use more room, but that would be of no use to anybody.
  resizableX = resizableY = false;
  YControl::ApplyLayout();
  // Keeps the times moving through OnTimer while no row changes.
  SetTimer(1000);
}

void YProgressWindow::UpdateBars() {
  double fraction = 0;
  // Goes from the lowest row up, since each bar needs the fraction of the one below. If row 1 is
  // half full and row 0 has the value 3 and the weight 1, the bar of row 0 stands at 3.5.
  for (int32_t i = rowCount_ - 1; i >= 0; --i) {
    rows_[i].bar->SetPosition(rows_[i].value + weights[i] * fraction);
    fraction = rows_[i].bar->GetFraction();
  }
  UpdateStatistics();

  const int64_t now = GetTime();
  // Painting and messages cost time, so a fast loop gets them at most every 100 milliseconds.
  if (now - lastUpdate_ < 100) return;
  lastUpdate_ = now;
  UpdateWindowNow();
  YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
}

void YProgressWindow::UpdateStatistics() {
  // Counts only what was done since the clock started. With doneBefore at 0.5 and the bar at 0.75,
  // half of the rest is done; after 30 seconds that makes 60 in total and 30 remaining.
  const double part = (rows_[0].bar->GetFraction() - doneBefore) / (1 - doneBefore);
  const double done = std::clamp(part, 0.0, 1.0);
  const int64_t elapsed = (GetTime() - start_) / 1000;
  YString estimated;
  YString remaining;
  // With next to nothing done, the division would give absurd totals, so both texts stay empty.
  if (done > 1e-8) {
    const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / done);
    estimated = YFormatTimeSpan(total);
    remaining = YFormatTimeSpan(total - elapsed);
  }
  const YString text = YFormat(Translate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
                               YFormatTimeSpan(elapsed), estimated, remaining);
  // UpdateBars comes here with each change, but the text changes only by the second.
  if (times_->GetContent()->GetText() == text) return;
  times_->SetContent(YContentDataRef::FromText(text, YTextVerticalCenter));
}
