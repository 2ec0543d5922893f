#pragma once

#include "gui/controls/button.h"

/// A button that clicks when it is pressed, and then again and again, faster and faster, until it
/// is let go.
class YRepeaterButton : public YButton {
 public:
  using YButton::YButton;

  void OnTimer() override;
  void OnMousePress(YPoint point) override { Start(point); }
  void OnMouseRelease(YPoint) override { SetTimer(0); }
  void OnKeyPress(YPoint point) override { Start(point); }
  void OnKeyRelease(YPoint) override { SetTimer(0); }

 private:
  void Start(YPoint point);

  int32_t interval_ = 0;
};
