#pragma once

#include <cstdint>
#include <vector>

#include "gui/draw/geometry.h"
#include "gui/window/axis.h"
#include "text/string.h"

class YDrawer;

/// The labels of an axis: texts at places from 0, its start, to 1, its end. It finds out which of
/// them have room, and where grid lines belong. Graph editors have one for each axis that isn't
/// straight, and a `YStaticAxis` shows one beside a meter.
class YAxisRenderer {
 public:
  struct Label {
    YString text;
    double value = 0;
    /// Places of finer grid lines behind this one.
    std::vector<double> minorValues;
  };

  struct PlacedLabel {
    const Label* label;
    int32_t pixel;
    YRect rect;
  };
  struct GridLine {
    int32_t pixel;
    double value;
  };
  /// Both in the order of the places.
  struct Layout {
    std::vector<PlacedLabel> labels;
    std::vector<GridLine> gridLines;
  };

  /// Places the labels along an area, of which `from` to `to` of the axis is visible. Upright ones
  /// grow upwards. The first and the last label stay within the axis and always have room; of the
  /// others, those without room become grid lines, in place of the finer ones.
  Layout Arrange(YDrawer& drawer, const YRect& area, YAxis axis, double from = 0,
                 double to = 1) const;

  std::vector<Label> labels;
  /// Whether the renderer knows its grid lines. Else whoever draws it divides the distances.
  bool hasGrid = false;

 protected:
  void AddNumbers(int32_t start, int32_t end, int32_t step, const YString& unit);
};

class YAxisRendererIntegers : public YAxisRenderer {
 public:
  void CreateLabels(int32_t start, int32_t end, int32_t step) { AddNumbers(start, end, step, {}); }
};

class YAxisRendererPercents : public YAxisRenderer {
 public:
  void CreateLabels(int32_t start, int32_t end, int32_t step) { AddNumbers(start, end, step, "%"); }
};

/// Levels from silence up to `maximum` dB, by the square root of their amplitude: so quiet ones
/// have some room, and loud ones more.
class YAxisRendererVolumedB : public YAxisRenderer {
 public:
  explicit YAxisRendererVolumedB(int32_t maximum);
};

/// Decibels on a straight scale.
class YAxisRendererVolumedBValues : public YAxisRenderer {
 public:
  void CreateLabels(double minimum, double maximum, int32_t step, bool withUnit);
};

/// Frequencies on a scale on which octaves are equally long. The ends are decimal logarithms of Hz.
class YAxisRendererFrequencyLog : public YAxisRenderer {
 public:
  YAxisRendererFrequencyLog(double logLowest, double logHighest);
};
