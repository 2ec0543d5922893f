#pragma once

#include "gui/window/control.h"
#include "gui/window/control_faces.h"

/// How far something is that takes time, as a bar and in percent.
class YProgressBar : public YControl, public YValueFace {
 public:
  YProgressBar(YControl* parent, const YString& name, double from = 0, double to = 100);

  double GetPosition() const { return position_; }
  void SetPosition(double position);
  /// Of the present position, 1 being the end.
  double GetFraction() const;

  double minimum;
  double maximum;

  Span GetShownSpan() const override { return {0, GetFraction()}; }
  void LoadProperties(const YXMLItem& element) override;
  uint8_t GetStretchFlags() const override { return StretchX; }
  void PaintContent(YDrawer& drawer) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }

 private:
  int32_t GetPercent() const;

  double position_;
};
