#pragma once

#include "gui/controls/value_control.h"

/// Shows a value that has few choices, with two buttons that step through them and a menu of all.
class YSwitcher : public YControlValue {
 public:
  YSwitcher(YControl* parent, const YString& name, YEditedValue value = {});

  void OnUpButton(const YOnClickParams&) { StepWithinRange(1); }
  void OnDownButton(const YOnClickParams&) { StepWithinRange(-1); }

  void AdoptStyleSizes() override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  void GetHelpDescription(YXMLItem& item) const override;

 private:
  void StepWithinRange(int32_t count);
};

/// Shows a value in the room of an edit field. It is dragged like a dial, or opens a menu when
/// there are few choices.
class YValueButton : public YControlValue {
 public:
  YValueButton(YControl* parent, const YString& name, YEditedValue value = {});

  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  void GetHelpDescription(YXMLItem& item) const override;

 private:
  bool menuOnClick_;
};
