#pragma once

#include "gui/window/control.h"
#include "gui/window/control_faces.h"

/// Chooses which part of something long is shown: `pageSize` units from `position` on, of those
/// from `minimum` to `maximum`. The user's moves are told by `OnNotify`.
class YScrollBar : public YControl, public YScrollBarFace {
 public:
  YScrollBar(YControl* parent, const YString& name, YAxis axis, int32_t minimum = 0,
             int32_t maximum = 100, int32_t position = 0, int32_t pageSize = 10,
             int32_t increase = 1);

  void SetOrientation(YAxis axis);

  enum Notify : bool { Silent = false, Notifying = true };
  void SetPosition(int64_t position, Notify notify = Silent);
  /// A bar that would show everything is disabled.
  void SetParameters(int32_t minimum, int32_t maximum, int32_t position, int32_t pageSize,
                     Notify notify = Silent);
  void ResetAndDisable(Notify notify = Silent);

  void StepBackward(Notify notify) { SetPosition(int64_t{position} - increase, notify); }
  void StepForward(Notify notify) { SetPosition(int64_t{position} + increase, notify); }
  void PageBackward(Notify notify) { SetPosition(int64_t{position} - pageSize, notify); }
  void PageForward(Notify notify) { SetPosition(int64_t{position} + pageSize, notify); }
  void MoveToMinimum(Notify notify) { SetPosition(minimum, notify); }
  void MoveToMaximum(Notify notify) { SetPosition(maximum, notify); }

  /// What an arrow and a notch of the wheel are worth.
  int32_t increase;

  void ProcessMouseEvent(int32_t arrowSize, const YSystemEvent& event) override;
  void LoadProperties(const YXMLItem& element) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  YAxis GetAxis() const {
    return controlType == YControlType::HScrollBar ? YHorizontal : YVertical;
  }

  int32_t grabOffset_ = -1;  // from the start of the thumb to where it was taken
};
