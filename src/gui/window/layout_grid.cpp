/*
 * Lays out controls in a grid whose columns and rows can share free space by weight. A cursor
 * fills it: AddControl writes to the cursor's cell and moves on, and LoadControlProperties moves
 * further for a wide control. Arrange and ComputeExtents each build a Pass, which keeps the column
 * widths to itself but writes heights and weights into the grid's rows, so those last only until
 * the next pass. Its steps depend on each other: rows are measured first, columns use their
 * heights, and rows of plastic controls get their height once the widths are known.
 */
#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "gui/draw/attributes.h"
#include "gui/window/control.h"
#include "gui/window/layout_parts.h"

using namespace layouts;

namespace {

// A span of 5 in column 2 of 4 becomes 2, and a span of 0 becomes 1. The room has to be at least
// 1, since std::clamp is undefined when the lower bound exceeds the upper.
int32_t GetSpan(int32_t span, int32_t room) {
  return std::clamp(span, 1, room);
}

}  // namespace

YLayoutGrid::YLayoutGrid(int32_t columns, int32_t rows)
    : columns_(std::clamp(columns, 1, kMaxColumns)) {
  SetRowCount(rows);
}

// ---- Filling it

void YLayoutGrid::LoadProperties(const YXMLItem& element) {
  YLayout::LoadProperties(element);
  int32_t columns = columns_;
  auto rows = static_cast<int32_t>(rows_.size());
  ReadAttribute(element, "columns", columns);
  ReadAttribute(element, "rows", rows);
  SetColumnCount(columns);
  SetRowCount(std::min(rows, kMostGridLines));
  ReadAttribute(element, "verticalfill", verticalFill);
  ReadAttribute(element, "columnspancount", columnSpanCount);
}

void YLayoutGrid::LoadControlProperties(YControl& control, const YXMLItem& element) {
  const auto read = [&](const YString& key, int16_t& span) {
    span =
        static_cast<int16_t>(std::clamp(GetNumberAttribute(element, key, span), 0, kMostGridLines));
  };
  read("hspan", control.layoutSpanX);
  read("vspan", control.layoutSpanY);
  // AddControl has already moved past the first cell, so an hspan of 3 skips two more and a span
  // of 0 skips nothing. AddControl has to run before this, as it sets both spans back to 1.
  SkipCells(control.layoutSpanX - 1);
}

void YLayoutGrid::AddControl(YControl& control) {
  AttachControl(control);
  control.layoutSpanX = control.layoutSpanY = 1;
  if (cursorRow_ == std::ssize(rows_)) NewRow();
  YControl* const old = std::exchange(rows_[cursorRow_].cells[cursorColumn_], &control);
  // The cell already holds the new control, so the base version is enough; the row must not be
  // searched or erased here.
  if (old) YLayout::DetachControl(*old);
  SkipCells(1);
}

void YLayoutGrid::DetachControl(YControl& control) {
  YLayout::DetachControl(control);
  for (size_t i = 0; i < rows_.size(); ++i) {
    auto& cells = rows_[i].cells;
    const auto cell = std::find(cells.begin(), cells.end(), &control);
    if (cell == cells.end()) continue;
    *cell = nullptr;
    if (std::any_of(cells.begin(), cells.end(), std::identity())) return;
    rows_.erase(rows_.begin() + static_cast<ptrdiff_t>(i));
    // What comes next stands where it would have stood.
    const auto row = static_cast<int32_t>(i);
    // If the cursor's own row goes, the cursor starts the row that moved up, or stands at the end
    // of the grid. If it stood in row 3 and row 1 goes, it follows its row to index 2.
    if (row == cursorRow_) cursorColumn_ = 0;
    if (row < cursorRow_) --cursorRow_;
    return;
  }
}

void YLayoutGrid::NewRow() {
  cursorRow_ = static_cast<int32_t>(rows_.size());
  cursorColumn_ = 0;
  rows_.emplace_back();
}

// A row is added only when a step starts behind the last one, so a full grid leaves cursorRow_
// equal to the number of rows. With 3 columns, 4 steps from row 0, column 1 end in row 1, column
// 2.
void YLayoutGrid::SkipCells(int32_t count) {
  for (; count > 0; --count) {
    if (cursorRow_ == std::ssize(rows_)) NewRow();
    if (++cursorColumn_ < columns_) continue;
    ++cursorRow_;
    cursorColumn_ = 0;
  }
}

void YLayoutGrid::SetRowCount(int32_t count) {
  rows_.resize(static_cast<size_t>(std::max(count, 0)));
  if (cursorRow_ < std::ssize(rows_)) return;
  cursorRow_ = static_cast<int32_t>(rows_.size());
  cursorColumn_ = 0;
}

void YLayoutGrid::SetColumnCount(int32_t count) {
  columns_ = std::clamp(count, 1, kMaxColumns);
  // Collected first, because DetachControl can erase a row, which would invalidate a loop over
  // rows_.
  std::vector<YControl*> dropped;
  for (const Row& row : rows_) {
    std::copy_if(row.cells.begin() + columns_, row.cells.end(), std::back_inserter(dropped),
                 std::identity());
  }
  for (YControl* control : dropped) DetachControl(*control);
  if (cursorColumn_ >= columns_) {
    ++cursorRow_;
    cursorColumn_ = 0;
  }
}

// ---- Measuring

/// One pass over the grid: it arranges the controls, or finds what they need at least. Widths of
/// columns with weight are minima.
class YLayoutGrid::Pass {
 public:
  /// Without sizes it arranges.
  Pass(YLayoutGrid& grid, int32_t gap, std::optional<Sizes> sizes)
      : grid_(grid), count_(grid.columns_), gap_(gap), sizes_(sizes) {}

  void MeasureRows();
  /// Finds the widths of what keeps its size, and which columns share the rest. Returns whether
  /// there is anything in them.
  bool MeasureColumns();
  void AddMinimalWidths();
  void WidenForSpans();
  void UnifyPattern();
  void ShareWidth(int32_t width);
  void RaiseToWeights();
  void MeasurePlasticRows();
  void ShareHeight(int32_t height);

  int32_t GetWidth(int32_t first, int32_t count) const;
  int32_t GetHeight(size_t first, int32_t count) const;

 private:
  struct Column {
    int32_t width = 0;
    int32_t weight = 0;
  };

  int32_t SpanOf(const YControl& control, int32_t column) const {
    return GetSpan(control.layoutSpanX, count_ - column);
  }
  int32_t GetSize(const YControl& control, YAxis axis) const {
    return sizes_ ? GetCellSize(control, axis, *sizes_) : GetCellSize(control, axis);
  }
  /// Calls `visit(control, row)` for what stands in a column. Rows that adapt come later. When it
  /// arranges, what is hidden keeps its place.
  template <class Visit>
  void VisitColumn(int32_t column, Visit&& visit) const {
    for (const Row& row : grid_.rows_) {
      YControl* const control = row.cells[column];
      if (!control || row.plasticOnly || (sizes_ && !control->visible)) continue;
      visit(*control, row);
    }
  }

  YLayoutGrid& grid_;
  const int32_t count_;
  const int32_t gap_;
  const std::optional<Sizes> sizes_;
  std::array<Column, kMaxColumns> columns_{};
};

// A control that spans several rows adds nothing to the height of its first row. One visible
// control that isn't plastic is enough to clear plasticOnly; a row in which nothing counts keeps
// it, with height 0.
void YLayoutGrid::Pass::MeasureRows() {
  for (Row& row : grid_.rows_) {
    row.height = row.weight = 0;
    row.plasticOnly = true;
    for (const YControl* control : row.cells) {
      if (!control || !control->visible || control->layoutSpanY > 1) continue;
      row.plasticOnly = row.plasticOnly && control->plastic;
      row.height = std::max(row.height, GetSize(*control, YVertical));
      row.weight = std::max(row.weight, GetWeight(*control, YVertical));
    }
  }
}

// A control with weight raises only the column's weight here, not its width. AddMinimalWidths adds
// its size later, and only ComputeExtents calls that.
bool YLayoutGrid::Pass::MeasureColumns() {
  bool found = false;
  for (int32_t i = 0; i < count_; ++i) {
    Column& column = columns_[i];
    bool spanned = false;
    VisitColumn(i, [&](YControl& control, const Row& row) {
      found = true;
      if (SpanOf(control, i) > 1) {
        spanned = true;
      } else if (control.plastic) {
        column.width = std::max(column.width, GetPlasticCellSize(control, YHorizontal, row.height));
      } else {
        const int32_t weight = GetWeight(control, YHorizontal);
        column.weight = std::max(column.weight, weight);
        if (weight == 0) column.width = std::max(column.width, GetSize(control, YHorizontal));
      }
    });
    // An empty column behind one that isn't takes free space.
    if (column.width != 0 || column.weight != 0) continue;
    // Behind a column of width 80 an empty one gets weight 100. A second empty one after it gets
    // none, since the width before it is 0.
    if (spanned || (i > 0 && columns_[i - 1].width > 0)) column.weight = 100;
  }
  return found;
}

/// Of the controls that share the free space.
void YLayoutGrid::Pass::AddMinimalWidths() {
  for (int32_t i = 0; i < count_; ++i) {
    VisitColumn(i, [&](const YControl& control, const Row&) {
      if (SpanOf(control, i) > 1 || control.plastic) return;
      columns_[i].width = std::max(columns_[i].width, GetSize(control, YHorizontal));
    });
  }
}

void YLayoutGrid::Pass::WidenForSpans() {
  for (int32_t i = 0; i < count_; ++i) {
    VisitColumn(i, [&](YControl& control, const Row& row) {
      const int32_t span = SpanOf(control, i);
      if (span < 2 || (!sizes_ && GetWeight(control, YHorizontal) != 0)) return;
      const int32_t needed = !sizes_ && control.plastic
                                 ? GetPlasticCellSize(control, YHorizontal, row.height)
                                 : GetSize(control, YHorizontal);
      int32_t width = 0;
      int32_t fixed = 0;
      int64_t weights = 0;
      for (int32_t k = i; k < i + span; ++k) {
        width += columns_[k].width;
        if (columns_[k].weight == 0) fixed += columns_[k].width;
        weights += columns_[k].weight;
      }
      if (width >= needed) return;
      // Without weights, fixed is the whole width and this is the shortfall. Otherwise it is what
      // the columns with weight have to reach together, including the width they already have.
      const int32_t missing = needed - fixed;
      for (int32_t k = i; k < i + span; ++k) {
        Column& column = columns_[k];
        if (weights == 0) {
          // A shortfall of 10 over 3 columns adds 4, 3 and 3: the first takes the remainder.
          column.width += k == i ? missing - (span - 1) * (missing / span) : missing / span;
        } else if (column.weight > 0) {
          // With 80 to reach, weights 1 and 3 ask for 20 and 60, and a column that is already
          // wider stays so. The product is computed in 64 bits, as it may not fit in 32.
          column.width = std::max(column.width,
                                  static_cast<int32_t>(int64_t{column.weight} * missing / weights));
        }
      }
    });
  }
}

// Compares columns that stand a period apart. Where some have weight and others don't, those with
// weight become fixed at the largest width in the series. With a period of 2, a fixed column 0 of
// width 50 and a column 2 with weight and no width, column 2 becomes 50 wide. A series that agrees
// is left alone.
void YLayoutGrid::Pass::UnifyPattern() {
  const int32_t period = grid_.columnSpanCount;
  if (period <= 0 || period >= count_) return;
  for (int32_t first = 0; first < period; ++first) {
    bool hasWeight = false;
    bool lacksWeight = false;
    int32_t width = 0;
    for (int32_t i = first; i < count_; i += period) {
      (columns_[i].weight > 0 ? hasWeight : lacksWeight) = true;
      width = std::max(width, columns_[i].width);
    }
    if (!hasWeight || !lacksWeight) continue;
    for (int32_t i = first; i < count_; i += period) {
      if (columns_[i].weight > 0) columns_[i] = {width, 0};
    }
  }
}

void YLayoutGrid::Pass::ShareWidth(int32_t width) {
  int32_t free = width - (count_ - 1) * gap_;
  int64_t weights = 0;
  for (int32_t i = 0; i < count_; ++i) {
    if (columns_[i].weight == 0) free -= columns_[i].width;
    weights += columns_[i].weight;
  }
  for (int32_t i = 0; i < count_; ++i) {
    Column& column = columns_[i];
    if (column.weight == 0) continue;
    // TakeShare can change the free space it is given, so it gets a copy, and the width really
    // used is subtracted below. With 150 free and two weights of 1, a minimum of 100 in the first
    // column leaves 50 for the second.
    int32_t rest = free;
    column.width = std::max(TakeShare(column.weight, rest, weights), column.width);
    free -= column.width;
  }
}

void YLayoutGrid::Pass::RaiseToWeights() {
  // The free width at which each column with weight gets what it needs.
  int64_t weights = 0;
  int64_t shared = 0;
  for (const Column& column : columns_) weights += column.weight;
  for (const Column& column : columns_) {
    // Weights 1 and 3 with widths 50 and 60 need 50 * 4 / 1 = 200 and 60 * 4 / 3 = 80. The larger
    // one counts, and the columns become 50 and 150.
    if (column.weight > 0) shared = std::max(shared, column.width * weights / column.weight);
  }
  shared = std::min<int64_t>(shared, kLongestSide);  // small weights beside huge ones
  for (Column& column : columns_) {
    if (column.weight > 0) column.width = static_cast<int32_t>(column.weight * shared / weights);
  }
}

void YLayoutGrid::Pass::MeasurePlasticRows() {
  for (Row& row : grid_.rows_) {
    if (!row.plasticOnly) continue;
    row.height = 0;
    for (int32_t i = 0; i < count_; ++i) {
      YControl* const control = row.cells[i];
      if (!control || !control->visible || control->layoutSpanY > 1) continue;
      row.height = std::max(
          row.height, GetPlasticCellSize(*control, YVertical, GetWidth(i, SpanOf(*control, i))));
    }
  }
}

void YLayoutGrid::Pass::ShareHeight(int32_t height) {
  // The extra gap makes up for the last row, as each row with room subtracts one. Height 100, gap
  // 4, a fixed row of 20 and two rows of weight 1 give 104 - 24 - 4 - 4 = 72, so 36 each.
  int32_t free = height + gap_;
  int64_t weights = 0;
  const auto shares = [](const Row& row) { return row.weight > 0 && !row.plasticOnly; };
  for (const Row& row : grid_.rows_) {
    if (shares(row)) {
      weights += row.weight;
      free -= gap_;
    } else if (row.height > 0) {
      free -= row.height + gap_;
    }
  }
  free = std::max(free, 0);
  for (Row& row : grid_.rows_) {
    if (shares(row)) row.height = TakeShare(row.weight, free, weights);
  }
}

int32_t YLayoutGrid::Pass::GetWidth(int32_t first, int32_t count) const {
  int32_t width = (count - 1) * gap_;
  for (int32_t i = first; i < first + count; ++i) width += columns_[i].width;
  return width;
}

// Rows of 20, 0 and 30 with a gap of 4 give -4 + 24 + 34 = 54. If no row has height, the result is
// 0 and not the negative gap.
int32_t YLayoutGrid::Pass::GetHeight(size_t first, int32_t count) const {
  int32_t height = -gap_;
  for (size_t i = first; i < first + static_cast<size_t>(count); ++i) {
    // What isn't there has no gap either.
    if (grid_.rows_[i].height > 0) height += grid_.rows_[i].height + gap_;
  }
  return std::max(height, 0);
}

// ---- The passes

YRect YLayoutGrid::Arrange(const YControl& owner, YRect area) {
  const int32_t gap = GetGap(owner);
  Pass pass(*this, gap, {});
  pass.MeasureRows();
  // MeasureColumns derives the width of plastic controls from the row height, so heights have to
  // be shared before it. The second call can start afresh, because a row that shares is never
  // subtracted by its height.
  if (verticalFill) pass.ShareHeight(area.Height());
  pass.MeasureColumns();
  pass.WidenForSpans();
  pass.UnifyPattern();
  pass.ShareWidth(area.Width());
  pass.MeasurePlasticRows();
  // Only now is it known what the rows that adapt leave to the others.
  if (verticalFill) pass.ShareHeight(area.Height());
  const auto rows = static_cast<int32_t>(rows_.size());
  for (int32_t row = 0; row < rows; ++row) {
    if (rows_[row].height <= 0) continue;
    int32_t left = area.left;
    for (int32_t column = 0; column < columns_; ++column) {
      if (YControl* const control = rows_[row].cells[column]) {
        const YPoint size = {
            pass.GetWidth(column, GetSpan(control->layoutSpanX, columns_ - column)),
            pass.GetHeight(row, GetSpan(control->layoutSpanY, rows - row))};
        PlaceInCell(*control, YRect::At({left, area.top}, size));
      }
      left += pass.GetWidth(column, 1) + gap;
    }
    area.top += rows_[row].height + gap;
  }
  return area;
}

void YLayoutGrid::ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) {
  const int32_t gap = GetGap(owner);
  Pass pass(*this, gap, sizes);
  pass.MeasureRows();
  // With nothing to measure no strip is added, so the extents stay as they came.
  if (!pass.MeasureColumns()) return;
  pass.AddMinimalWidths();
  pass.WidenForSpans();
  pass.RaiseToWeights();
  pass.MeasurePlasticRows();
  pass.UnifyPattern();
  AddStrip(extents, YVertical, &extents.spareBefore, gap,
           {pass.GetWidth(0, columns_), pass.GetHeight(0, static_cast<int32_t>(rows_.size()))});
}

uint8_t YLayoutGrid::GetStretchFlags() const {
  uint8_t flags = 0;
  for (const YControl* control : controls_) flags |= layouts::GetStretchFlags(*control);
  // Rows grow only with verticalFill, so without it a control's wish for more height isn't passed
  // on.
  return verticalFill ? flags : flags & YControl::StretchX;
}
