/*
 * Runs a gain measurement in steps on the editor's ticks, so that the interface can respond
 * between them. Start creates the measurement and its progress window, OnTick drives Step, and End
 * releases both and clears the wait cursor, whether the work finished, failed or was cancelled. A
 * run is active as long as measurement_ is set.
 */
#include "shell/editor/gain_measurement.h"

#include "gui/window/windows.h"
#include "text/exception.h"

namespace {
constexpr int32_t kTicksPerStep = 2;
}

YGainMeasurement::YGainMeasurement(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root)
    : plugin_(plugin), root_(root) {
  root.OnTick.AddHandler<&YGainMeasurement::OnTick>(*this);
}

void YGainMeasurement::Start() {
  constexpr uint8_t kForPresets = YModifierCtrl | YModifierShift | YModifierAlt;
  const uint8_t held = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  // All three keys must be down; Ctrl and Shift alone still start the ordinary measurement.
  const bool ofPresets = (held & kForPresets) == kForPresets;
  End();
  try {
    auto measurement =
        ofPresets ? plugin_.ComputeOutputGainOfAllPresets() : plugin_.ComputeOptimalOutputGain();
    if (!measurement) return;
    auto progress = std::make_unique<YProgressWindow>(
        YContentDataRef::FromText(ofPresets ? Translate("Processing presets")
                                            : Translate("Computing optimal output gain using AGC")),
        &root_, 0, measurement->GetStepCount(), true);
    progress->OnNotify2.AddHandler<&YGainMeasurement::OnProgressClosed>(*this);
    progress->ShowModeless();
    // Nothing stays behind when one of these can't be made.
    measurement_ = std::move(measurement);
    progress_ = std::move(progress);
  } catch (const YException& exception) {
    return ShowError(exception.message);
  }
  ticks_ = 0;
  YWindows::GetInstance()->SetCursorOverride(YStdCursor::Wait);
}

void YGainMeasurement::OnTick(const YOnNotifyParams&) {
  if (!measurement_ || isStepping_ || progress_->IsAsking()) return;
  // With two ticks to a step, ticks 1 to 6 run steps on 2, 4 and 6, and the last of these shows
  // progress 3.
  if (++ticks_ % kTicksPerStep != 0) return;
  isStepping_ = true;
  try {
    Step();
    isStepping_ = false;
  } catch (const YException& exception) {
    isStepping_ = false;
    End();
    ShowError(exception.message);
  } catch (...) {
    isStepping_ = false;
    End();
    throw;
  }
}

void YGainMeasurement::Step() {
  const bool isCancelled = progress_->IsCancelled();
  // A cancelled run goes on stepping until the measurement says that it may stop.
  if ((isCancelled && measurement_->MayStop()) || !measurement_->Step()) return End();
  if (!isCancelled) progress_->SetProgress(ticks_ / kTicksPerStep);
  // The host may have closed the editor while the window painted itself.
  if (!progress_->windowOpen) End();
}

void YGainMeasurement::OnProgressClosed(const YOnNotifyParams&) {
  // During a step the measurement is still in use, so Step itself looks at the window afterwards
  // and ends the run.
  if (!isStepping_) End();
}

void YGainMeasurement::End() {
  if (!measurement_) return;
  measurement_.reset();
  progress_.reset();
  YWindows::GetInstance()->ClearCursorOverride();
}

void YGainMeasurement::ShowError(const YString& text) {
  error_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(text), &root_);
  error_->ShowModeless();
}
