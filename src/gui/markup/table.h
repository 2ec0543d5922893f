#pragma once

#include <algorithm>

#include "gui/markup/item.h"

/// A cell is as wide as its row makes it, and at least as high as its content.
class YSTMLTableCell : public YSTMLContainer {
 public:
  YSTMLTableCell() = default;

  std::unique_ptr<YSTMLItem> Clone() const override;
  void Layout(YSTMLContext& context, YPoint room) override;
  int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t GetMinWidth(YSTMLContext& context) override;
  int32_t GetMinHeight(YSTMLContext& context) override;
  void Draw(YSTMLContext& context, const YRect& rect, bool inverted) override;

  /// A cell of 0 percent gets its share of what the others leave.
  YSTMLSize width = {YSTMLSize::Percent, 0};
  /// As wide as the content needs.
  bool autoSize = false;
  int32_t padding = 2;
  YSTMLPlacement alignY = YSTMLPlacement::Begin;

 private:
  friend class YSTMLTableRow;
  YSTMLTableCell(const YSTMLTableCell&) = default;

  bool IsShare() const { return !autoSize && width.unit == YSTMLSize::Percent; }
  /// Padding and border of one side.
  int32_t GetEdge() const { return padding + background.border; }

  int32_t width_ = 0;  // as the row has found it last
  int32_t percent_ = 0;
};

/// Cells side by side. Rows need no table around them: each shares out its width by itself.
class YSTMLTableRow : public YSTMLItem {
 public:
  YSTMLTableRow() = default;

  std::unique_ptr<YSTMLItem> Clone() const override;
  void Layout(YSTMLContext& context, YPoint room) override;
  int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t GetMinWidth(YSTMLContext& context) override;
  int32_t GetMinHeight(YSTMLContext& context) override;
  bool IsWrapping() const override;
  void Draw(YSTMLContext& context, const YRect& rect, bool inverted) override;

  std::vector<std::unique_ptr<YSTMLTableCell>> cells;
  YSTMLSize height;
  int32_t padding = 0;
  int32_t cellSpace = 0;

 private:
  YSTMLTableRow(const YSTMLTableRow& other);

  int32_t GetEdge() const { return padding + background.border; }
  /// What neither cell gets.
  int32_t GetFrameWidth() const {
    return 2 * GetEdge() + cellSpace * std::max(static_cast<int32_t>(cells.size()) - 1, 0);
  }
  /// Whatever the content is.
  bool HasFixedHeight() const { return !height.IsNatural() && height.unit != YSTMLSize::Percent; }

  /// Both find the widths of cells; the first one returns the sum of those that take no share.
  int32_t FindFixedWidths(YSTMLContext& context);
  void FindWidths(YSTMLContext& context, int32_t available);
};
