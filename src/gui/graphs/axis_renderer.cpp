/*
 * Turns labels at places from 0 to 1 into pixel rectangles and grid lines. The derived classes
 * only fill `labels`, each by its own scale, and `Arrange` then decides for a given area which of
 * them fit. It treats a first label at exactly 0 and a label at exactly 1 as the ends, so code
 * that fills the list has to hit these values without rounding errors. A layout points into
 * `labels` and is valid only until that list changes.
 */
#include "gui/graphs/axis_renderer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "gui/draw/drawer.h"
#include "gui/draw/text_layout.h"
#include "gui/graphs/graph.h"

namespace {

/// The least gap between two labels, for the factor 1.
constexpr int32_t kLabelGap = 10;

struct Frequency {
  const char* text;
  double hertz;
  int32_t steps;  // on the way to the next one
};
constexpr Frequency kFrequencies[] = {
    {"20", 20, 3},   {"50", 50, 5},   {"100", 100, 1}, {"200", 200, 3},   {"500", 500, 5},
    {"1k", 1000, 1}, {"2k", 2000, 3}, {"5k", 5000, 5}, {"10k", 10000, 1}, {"20k", 20000, 1}};

}  // namespace

YAxisRenderer::Layout YAxisRenderer::Arrange(YDrawer& drawer, const YRect& area, YAxis axis,
                                             double from, double to) const {
  Layout layout;
  if (labels.empty() || area.IsEmpty()) return layout;
  YFont& font = drawer.GetStdFont(YStdFont::Small);
  const bool upright = axis == YVertical;
  const auto mapping = upright ? YAxisMapping::Between(from, to, area.bottom, area.top)
                               : YAxisMapping::Between(from, to, area.left, area.right);
  const auto pixelOf = [&](double value) { return static_cast<int32_t>(mapping.ToPixel(value)); };

  // Where a label starts and ends counts from the start of the axis, to the right or upwards.
  const auto placeOf = [&](const Label& label) {
    return upright ? area.bottom - pixelOf(label.value) : pixelOf(label.value) - area.left;
  };
  const auto sizeOf = [&](const Label& label) {
    return Along(axis, YMeasureText(font, label.text));
  };
  const int32_t gap = upright ? drawer.ScaleY(kLabelGap) : drawer.ScaleX(kLabelGap);
  const Label& first = labels.front();
  const bool hasStart = first.value == 0;
  // Room for the start label is reserved beforehand, since the loop reaches it last. With a size
  // of 20 and a gap of 10 at place 0, others may begin at 30.
  const int32_t lowest =
      hasStart ? placeOf(first) + sizeOf(first) + gap : std::numeric_limits<int32_t>::min();
  int32_t highest = std::numeric_limits<int32_t>::max();

  std::vector<GridLine> dropped;
  // Going from the end backwards, a label that was placed limits those before it, so where space
  // is short the higher one wins.
  for (const Label& label : std::views::reverse(labels)) {
    if (label.value < from || label.value > to) continue;
    const int32_t size = sizeOf(label);
    const bool isStart = hasStart && &label == &first;
    const bool isEnd = label.value == 1;
    // The start label begins at its place, the end label finishes there, and others are centred.
    // At place 100 with a size of 20, an end label covers 81 to 100 and a centred one 90 to 109.
    const int32_t start = placeOf(label) - (isStart ? 0 : isEnd ? size - 1 : size / 2);
    const int32_t end = start + size - 1;
    if (!isStart && !isEnd && (start < lowest || end > highest)) {
      dropped.push_back({pixelOf(label.value), label.value});
      continue;
    }
    // Upright places count upwards while rows count downwards, so the end of the label becomes the
    // top of its rectangle.
    const YRect rect = upright
                           ? YRect{area.left, area.bottom - end, area.right, area.bottom - start}
                           : YRect{area.left + start, area.top, area.left + end, area.bottom};
    layout.labels.push_back({&label, pixelOf(label.value), rect});
    highest = start - gap - 1;
  }
  std::ranges::reverse(layout.labels);

  if (!hasGrid) return layout;
  if (!dropped.empty()) {
    // They were collected from the end backwards, and the layout promises ascending order.
    layout.gridLines.assign(dropped.rbegin(), dropped.rend());
    return layout;
  }
  for (const Label& label : labels) {
    for (const double value : label.minorValues) {
      if (value > from && value < to) layout.gridLines.push_back({pixelOf(value), value});
    }
  }
  return layout;
}

// `step` must be positive, or the loop wouldn't end. The wide counter can pass `end` even near the
// limit of 32 bits. From 0 to 10 by 4, the labels stand at 0, 0.4 and 0.8, so none of them counts
// as the end label.
void YAxisRenderer::AddNumbers(int32_t start, int32_t end, int32_t step, const YString& unit) {
  labels.clear();
  for (int64_t number = start; number <= end; number += step) {
    const double place = start == end ? 0 : static_cast<double>(number - start) / (end - start);
    labels.push_back({YString::FromInteger(number) + unit, place, {}});
  }
}

YAxisRendererVolumedB::YAxisRendererVolumedB(int32_t maximum) {
  hasGrid = true;
  labels.push_back({"silence", 0, {}});
  for (int32_t level = -120; level <= maximum; level += 6) {
    // Dividing decibels by 40 gives the square root of the amplitude: 40 dB below the maximum
    // stands at 0.1. The last label reaches 1 only if the maximum is a multiple of 6.
    const double place = std::pow(10, (level - maximum) * 0.025);
    labels.push_back({YString::FromInteger(level) + " dB", place, {}});
  }
}

void YAxisRendererVolumedBValues::CreateLabels(double minimum, double maximum, int32_t step,
                                               bool withUnit) {
  labels.clear();
  int32_t lowest = static_cast<int32_t>(std::floor(minimum + 0.5));
  const int32_t highest = static_cast<int32_t>(std::floor(maximum + 0.5));
  // One of them stands at 0 dB.
  if (lowest < 0 && highest >= 0) lowest = lowest / step * step;
  const YString unit = withUnit ? YString(" dB") : YString();
  for (int32_t level = lowest; level <= highest; level += step) {
    // The highest level was rounded, so it is set to 1 outright to be recognised as the end.
    const double place = level == highest ? 1 : (level - minimum) / (maximum - minimum);
    labels.push_back({YString::FromInteger(level) + unit, place, {}});
  }
}

YAxisRendererFrequencyLog::YAxisRendererFrequencyLog(double logLowest, double logHighest) {
  hasGrid = true;
  const auto placeOf = [&](double frequency) {
    return (std::log10(frequency) - logLowest) / (logHighest - logLowest);
  };
  for (const Frequency& entry : kFrequencies) {
    const double place = placeOf(entry.hertz);
    // The ends were given as logarithms, so they may be off by a rounding.
    constexpr double kRounding = 1e-12;
    if (place < -kRounding || place > 1 + kRounding) continue;
    Label& label = labels.emplace_back();
    label.text = YString::FromCString(entry.text);
    // `Arrange` compares with 0 and 1 exactly, so rounding around 0 and above 1 is removed here.
    label.value = std::abs(place) < kRounding ? 0 : std::min(place, 1.0);
    for (int32_t i = 1; i < entry.steps; ++i) {
      // The last entry of the table must keep a step count of 1, because this reads the entry
      // after it. From 20 to 50 Hz, three steps give finer lines at 30 and 40.
      const double next = (&entry + 1)->hertz;
      label.minorValues.push_back(placeOf(entry.hertz + (next - entry.hertz) * i / entry.steps));
    }
  }
}
