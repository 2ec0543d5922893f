#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/event.h"
#include "core/lock.h"
#include "gui/graphs/graph.h"

/// Numbers as bars side by side, which rise or fall from a base line. The left mouse button paints
/// them, the right one puts them back to the base.
class YBarGraph : public YGraph {
 public:
  /// The owner's numbers. It may show others, or more of them, whenever it likes.
  std::span<float> values;
  /// Guards them against other threads; null when there are none.
  YSynchronizer* lock = nullptr;
  double minimum = 0;
  double maximum = 1;
  double base = 0;

  /// Posted with the index of each number that was painted.
  YEvent<YOnItemParams<int32_t>> OnChange;

  void Draw(YGraphEditor& editor, YDrawer& drawer) override;
  bool HandleEvent(YGraphEditor& editor, const YSystemEvent& event) override;

 protected:
  virtual void SetValue(int32_t index, double value) { values[index] = static_cast<float>(value); }

 private:
  /// Bars that are thinner would be nothing but frame.
  static constexpr double kThinnestFrame = 2;
  /// Leads from indices to the left edges of their bars.
  YAxisMapping GetColumns(const YGraphEditor& editor) const;

  std::vector<float> GetCopy() const;
  void Paint(int32_t index, double value);

  int32_t lastIndex_ = -1;
  double lastValue_ = 0;
};

/// The steps of a sequence. Painting one also gives it the type that the user has chosen.
class YStepSequencerGraph : public YBarGraph {
 public:
  /// One for each value.
  std::span<int8_t> types;
  /// Posted with the index when a type was set; may be null.
  YEvent<YOnItemParams<int32_t>>* onTypeChange = nullptr;
  int32_t chosenType = -1;  // -1 leaves the types alone

 protected:
  void SetValue(int32_t index, double value) override;
};
