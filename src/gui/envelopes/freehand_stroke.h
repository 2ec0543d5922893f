#pragma once

#include <cstdint>
#include <vector>

#include "gui/draw/geometry.h"

/// What the mouse draws in one go: a row for each column that it has passed. Where it passes again,
/// the last time counts.
class YFreehandStroke {
 public:
  explicit YFreehandStroke(YPoint start) : rows(1, start.y), origin_(start.x), end_(start) {}

  /// Draws a line from where the mouse was.
  void MoveTo(YPoint place);

  int32_t GetFirst() const { return first_; }
  int32_t GetLast() const { return first_ + static_cast<int32_t>(rows.size()) - 1; }
  /// In columns beyond the ends, those hold.
  double GetRow(int32_t column) const;
  /// The fewest columns, from left to right, whose connecting lines pass all other places within a
  /// pixel. What lies further from the start than a place doesn't change whether it is one of them.
  std::vector<int32_t> FindCorners() const;

  /// By columns, from the first.
  std::vector<double> rows;

 private:
  void AddCorners(std::vector<int32_t>& corners, int32_t end) const;

  int32_t origin_;
  YPoint end_;
  int32_t first_ = origin_;
};
