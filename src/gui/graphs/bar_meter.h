#pragma once

#include <memory>
#include <vector>

#include "gui/window/control.h"
#include "values/variable_ref.h"

class YButton;

/// A level meter made of small bars, some of which are lit. It lies or stands as its size is, and
/// grows to the right or upwards.
///
/// What is lit lies in variables of the owner's, which any thread may change. The owner has the
/// meter painted when they do.
class YBarMeter : public YControl {
 public:
  YBarMeter(YControl* parent, const YString& name);

  /// A part of the meter that is lit.
  class Range {
   public:
    virtual ~Range() = default;
    virtual void Draw(const YBarMeter& meter, YDrawer& drawer) = 0;
    bool active = true;
  };

  /// Changes its colour at a mark.
  class Range2Colors : public Range {
   public:
    void Draw(const YBarMeter& meter, YDrawer& drawer) override;

    YVariableRef<double> start = 0;
    YVariableRef<double> end = 0;
    double split = 0.5;
    YStdColor styleColor = YStdColor::Shape;
    YStdColor styleColorAbove = YStdColor::Red;
    YColor color = {0, 0, 0, 0};  // in place of those of the style, unless transparent
    YColor colorAbove = {0, 0, 0, 0};
  };

  template <class RangeType>
  RangeType& AddRange() {
    auto range = std::make_unique<RangeType>();
    RangeType& added = *range;
    ranges_.push_back(std::move(range));
    return added;
  }

  /// Shows a text below the meter or right of it. It can be clicked.
  YButton& AddText(bool below, YStdFont textFont, int32_t textSize);

  /// Lights what lies between two values.
  void DrawRange(YDrawer& drawer, double from, double to, YColor color) const;

  YPoint GetContentSize() override { return {10, 10}; }
  void PaintContent(YDrawer& drawer) override;

  double minimum = 0;
  double maximum = 1;
  /// From one small bar to the next, in pixels. Those of 2 are plain lines; others have a shade.
  int32_t pitch = 2;

 private:
  std::vector<std::unique_ptr<Range>> ranges_;
};
