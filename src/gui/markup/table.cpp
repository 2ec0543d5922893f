/*
 * Measures, lays out and draws table rows and their cells. A row first finds the widths of cells
 * with a size of their own, then divides what is left by percent among the others. It leaves the
 * results in width_ and percent_ of each cell, where its other methods pick them up. Measuring
 * changes these fields too, so Layout has to run for the final size before Draw.
 */
#include "gui/markup/table.h"

#include <algorithm>
#include <limits>

#include "gui/draw/drawer.h"

namespace {

/// The width of which `percent` percent are `part`. Rows in cells of rows multiply it, so it ends
/// where many of them still add up.
int32_t GetWhole(int32_t part, int32_t percent) {
  // Rounds up, so that the share is not too small afterwards: 50 at 30 percent gives 167, of which
  // 30 percent are 50 again, while 166 would give 49. The percentage must be above 0, which
  // callers check.
  constexpr int64_t kWidest = 1 << 20;
  return static_cast<int32_t>(std::min((int64_t{part} * 100 + percent - 1) / percent, kWidest));
}

}  // namespace

// ---- Cells

std::unique_ptr<YSTMLItem> YSTMLTableCell::Clone() const {
  return std::unique_ptr<YSTMLItem>(new YSTMLTableCell(*this));
}

void YSTMLTableCell::Layout(YSTMLContext& context, YPoint room) {
  const int32_t edges = 2 * GetEdge();
  YSTMLContainer::Layout(context, room - YPoint{edges, edges});
  // From here on the height includes the edges. The row compares cells by it, and Draw takes the
  // edges off again.
  height_ += edges;
}

int32_t YSTMLTableCell::GetHeightForWidth(YSTMLContext& context, int32_t available,
                                          int32_t& usedWidth) {
  const int32_t edges = 2 * GetEdge();
  int32_t used = 0;
  const int32_t total = YSTMLContainer::GetHeightForWidth(context, available - edges, used);
  usedWidth = std::max(usedWidth, used + edges);
  return total + edges;
}

int32_t YSTMLTableCell::GetMinWidth(YSTMLContext& context) {
  int32_t widest = YSTMLContainer::GetMinWidth(context);
  // A width in percent says nothing until the row is known, so only other units can raise the
  // minimum. With 80 pixels, content of 50 and a padding of 2 without border, the result is 84.
  if (width.unit != YSTMLSize::Percent) {
    widest = std::max(widest, width.GetPixels(context, YHorizontal));
  }
  return widest + 2 * GetEdge();
}

int32_t YSTMLTableCell::GetMinHeight(YSTMLContext& context) {
  return YSTMLContainer::GetMinHeight(context) + 2 * GetEdge();
}

void YSTMLTableCell::Draw(YSTMLContext& context, const YRect& rect, bool inverted) {
  inverted = DrawBackground(context, rect, inverted);
  YRect inside = rect.Shrunk(GetEdge());
  // The row may be higher than this cell. With a rectangle of 40, edges of 2 and a height_ of 24,
  // the inside is 36, the content 20, and 16 are free: centered content moves down by 8. Content
  // that is too high starts at the top.
  const int32_t free = std::max(inside.Height() - (height_ - 2 * GetEdge()), 0);
  if (alignY == YSTMLPlacement::Center) inside.top += free / 2;
  if (alignY == YSTMLPlacement::End) inside.top += free;
  DrawItems(context, inside, inverted);
}

// ---- Rows

YSTMLTableRow::YSTMLTableRow(const YSTMLTableRow& other)
    : YSTMLItem(other), height(other.height), padding(other.padding), cellSpace(other.cellSpace) {
  // Calls the private copy constructor, open to the row as a friend, because Clone returns only a
  // pointer to the base type.
  for (const auto& cell : other.cells) {
    cells.push_back(std::unique_ptr<YSTMLTableCell>(new YSTMLTableCell(*cell)));
  }
}

std::unique_ptr<YSTMLItem> YSTMLTableRow::Clone() const {
  return std::unique_ptr<YSTMLItem>(new YSTMLTableRow(*this));
}

// The first pass measures cells of fixed width and adds up the percentages given. The second
// divides the remaining percent among the cells of 0 percent. Every method that reads percent_
// must have called this before.
int32_t YSTMLTableRow::FindFixedWidths(YSTMLContext& context) {
  int32_t fixed = 0;
  int32_t rest = 100;
  int32_t sharing = 0;
  for (const auto& cell : cells) {
    if (cell->IsShare()) {
      cell->percent_ = cell->width.value;
      rest -= cell->percent_;
      sharing += cell->percent_ == 0;
      continue;
    }
    const int32_t edges = 2 * cell->GetEdge();
    cell->width_ = 0;
    if (cell->autoSize) {
      // The edges are in this width already; cells of their own size keep twice the room.
      cell->GetHeightForWidth(context, std::numeric_limits<int32_t>::max(), cell->width_);
    } else {
      cell->width_ = cell->width.GetPixels(context, YHorizontal);
    }
    cell->width_ += edges;
    fixed += cell->width_;
  }
  rest = std::max(rest, 0);
  for (const auto& cell : cells) {
    if (!cell->IsShare() || cell->width.value != 0) continue;
    // Dividing by the number of cells still to come hands out the remainder too: 100 percent for
    // three cells become 33, 33 and 34. The count cannot be 0 here, since the first pass counted
    // these same cells.
    cell->percent_ = rest / sharing--;
    rest -= cell->percent_;
  }
  return fixed;
}

// Percentages refer to what the frame and the fixed cells leave, not to the whole row. Of 300
// pixels with 60 fixed, a cell of 25 percent gets 60. The product is computed in 64 bits.
void YSTMLTableRow::FindWidths(YSTMLContext& context, int32_t available) {
  const int64_t free = std::max(available - FindFixedWidths(context), 0);
  for (const auto& cell : cells) {
    if (cell->IsShare()) cell->width_ = static_cast<int32_t>(cell->percent_ * free / 100);
  }
}

void YSTMLTableRow::Layout(YSTMLContext& context, YPoint room) {
  FindWidths(context, room.x - GetFrameWidth());
  const int32_t edges = 2 * GetEdge();
  height_ = 0;
  for (const auto& cell : cells) {
    cell->Layout(context, {cell->width_, room.y - edges});
    height_ = std::max(height_, cell->GetHeight());
  }
  // A height in percent does not count as fixed when measuring, but takes effect here, where the
  // room is known.
  height_ = height.Raise(context, YVertical, height_ + edges, room.y);
}

int32_t YSTMLTableRow::GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) {
  // The content cannot change a fixed height, so only the width is still to be found.
  if (HasFixedHeight()) {
    usedWidth = std::max(usedWidth, GetMinWidth(context));
    return height.GetPixels(context, YVertical);
  }
  const int32_t frame = GetFrameWidth();
  FindWidths(context, width - frame);
  int32_t tallest = 0;
  int32_t fixed = 0;
  int32_t shared = 0;
  for (const auto& cell : cells) {
    int32_t used = 0;
    tallest = std::max(tallest, cell->GetHeightForWidth(context, cell->width_, used));
    if (!cell->IsShare()) {
      fixed += cell->width_;
    } else if (cell->percent_ > 0) {
      // Finds how much free width the row needs for this share to hold its content. All shares are
      // parts of the same free width, so the largest demand decides: 50 pixels at 25 percent need
      // 200, 80 at 50 percent need 160, and 200 covers both.
      shared = std::max(shared, GetWhole(used, cell->percent_));
    }
  }
  usedWidth = std::max(usedWidth, frame + fixed + shared);
  return tallest + 2 * GetEdge();
}

int32_t YSTMLTableRow::GetMinWidth(YSTMLContext& context) {
  const int32_t fixed = FindFixedWidths(context);
  int32_t shared = 0;
  for (const auto& cell : cells) {
    // A cell without any percent left is skipped, as GetWhole would divide by 0.
    if (!cell->IsShare() || cell->percent_ <= 0) continue;
    shared = std::max(shared, GetWhole(cell->GetMinWidth(context), cell->percent_));
  }
  return fixed + GetFrameWidth() + shared;
}

int32_t YSTMLTableRow::GetMinHeight(YSTMLContext& context) {
  if (HasFixedHeight()) return height.GetPixels(context, YVertical);
  int32_t tallest = 0;
  for (const auto& cell : cells) tallest = std::max(tallest, cell->GetMinHeight(context));
  return tallest + 2 * GetEdge();
}

bool YSTMLTableRow::IsWrapping() const {
  return std::ranges::any_of(cells, [](const auto& cell) { return cell->IsWrapping(); });
}

void YSTMLTableRow::Draw(YSTMLContext& context, const YRect& rect, bool inverted) {
  inverted = DrawBackground(context, rect, inverted);
  YRect place = rect.Shrunk(GetEdge());
  for (const auto& cell : cells) {
    // The right edge belongs to the rectangle: a cell of 50 pixels at 10 ends at 59, and the next
    // one starts at 60 plus the space between cells. Each cell gets the full inner height of the
    // row, within which it aligns its content.
    place.right = place.left + cell->width_ - 1;
    cell->Draw(context, place, inverted);
    place.left = place.right + 1 + cellSpace;
  }
}
