#pragma once

#include "gui/controls/value_control.h"

/// A slider with its value written on it. With a maximum it shows a range: the left button moves
/// the lower end, the right one the upper end.
class YTracker : public YControlValue {
 public:
  YTracker(YControl* parent, const YString& name, YEditedValue value = {},
           YEditedValue maximum = {});

  bool showsValueButton = true;

  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasValueButton() const override { return showsValueButton; }

 private:
  bool IsOnValueButton(YPoint point) const;
  bool HandlePress(const YSystemEvent& event, bool right);
  bool HandleRelease(const YSystemEvent& event, bool right);
  bool HandleMove(const YSystemEvent& event, bool upper);
  void MoveTo(const YSystemEvent& event, bool upper);

  bool absoluteDrag_ = false;
};
