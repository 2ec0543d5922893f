#pragma once

#include "gui/controls/value_control.h"

/// A dial, turned by drawing the mouse up and down.
class YRotator : public YControlValue {
 public:
  YRotator(YControl* parent, const YString& name, YEditedValue value = {});

  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  void GetHelpDescription(YXMLItem& item) const override;
  uint8_t GetStretchFlags() const override { return YControlContent::GetStretchFlags(); }

 protected:
  YRotator(YControl* parent, const YString& name, YEditedValue value, YControlType type);
  /// A click there lets the user type the value.
  virtual bool IsOnText(YPoint) const { return false; }
};

/// A dial with a caption and its value beside it.
class YKnob : public YRotator {
 public:
  YKnob(YControl* parent, const YString& name, YEditedValue value = {});

  void SetExtraContent(const YContentDataRef& caption);

  YPoint GetContentSize() override;
  void PaintContent(YDrawer& drawer) override;
  uint8_t GetStretchFlags() const override { return StretchX; }

 protected:
  bool IsOnText(YPoint point) const override;

 private:
  YContentDataRef caption_{YContentData()};
};
