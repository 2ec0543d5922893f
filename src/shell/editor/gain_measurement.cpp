#include "shell/editor/gain_measurement.h"

#include <optional>

#include "gui/dialogs/progress_window.h"
#include "gui/window/windows.h"
#include "text/exception.h"

/// Shows how far the measurement is, and lets the user cancel it.
class YGainMeasurement::Progress final : public YMeasurementProgress {
 public:
  /// `ofPresets` stops only when the preset at hand is done.
  Progress(YControl& owner, const YString& text, bool ofPresets)
      : owner_(owner), text_(text), ofPresets_(ofPresets) {
    YWindows::GetInstance()->SetCursorOverride(YStdCursor::Wait);
  }
  ~Progress() { YWindows::GetInstance()->ClearCursorOverride(); }
  Progress(const Progress&) = delete;
  Progress& operator=(const Progress&) = delete;

  void Wait(int32_t step, int32_t steps) override {
    if (!window_) {
      window_.emplace(YContentDataRef::FromText(text_), &owner_, 0, steps, true);
      window_->ShowModeless();
    }
    if (!ofPresets_ || !IsCancelled()) window_->SetProgress(step);
    YMeasurementProgress::Wait(step, steps);
  }
  bool IsCancelled() const override { return window_ && window_->IsCancelled(); }

 private:
  YControl& owner_;
  const YString text_;
  const bool ofPresets_;
  std::optional<YProgressWindow> window_;
};

void YGainMeasurement::Run() {
  constexpr uint8_t kForPresets = YModifierCtrl | YModifierShift | YModifierAlt;
  const uint8_t held = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  const bool ofPresets = (held & kForPresets) == kForPresets;
  std::optional<YString> error;
  {
    Progress progress(owner_,
                      ofPresets ? Translate("Processing presets")
                                : Translate("Computing optimal output gain using AGC"),
                      ofPresets);
    try {
      if (ofPresets) {
        plugin_.ComputeOutputGainOfAllPresets(progress);
      } else {
        plugin_.ComputeOptimalOutputGain(progress);
      }
    } catch (const YException& exception) {
      if (ofPresets || !progress.IsCancelled()) error = exception.message;
    }
  }
  if (!error) return;
  error_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(*error), &owner_);
  error_->ShowModeless();
}
