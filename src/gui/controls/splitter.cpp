/*
 * Divides the client area into columns and rows and lets the user drag the separators between
 * them. Each track keeps a size that serves as its share: ApplyLayout collects the minimums,
 * scales the sizes to the room and then places the controls cell by cell. A drag only shifts size
 * between two neighbouring tracks and asks for a Refresh. Placement, painting and hit testing all
 * take the separators from GetSeparatorStart, so they agree to the unit. State is saved as these
 * sizes, one attribute for each track.
 */
#include "gui/controls/splitter.h"

#include <algorithm>
#include <numeric>

#include "gui/controls/help_text.h"
#include "gui/draw/attributes.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "text/formatter.h"

namespace {
// The axes also serve as indices into tracks_, Separators and the like, all of which have two
// elements.
constexpr YAxis kAxes[] = {YHorizontal, YVertical};
}

YSplitter::YSplitter(YControl* parentControl, const YString& name, bool withBackground)
    : YPanel(parentControl, name, withBackground) {
  noPressRepaint = false;  // it has pointers of its own
  // Nothing is painted of empty ones.
  if (!withBackground) controlType = YControlType::NoBackground;
}

void YSplitter::SetGridSize(int32_t columns, int32_t rows) {
  const YControlLock lock(*this);
  columns = std::max(columns, 0);
  rows = std::max(rows, 0);
  std::vector<YControl*> cells(static_cast<size_t>(columns) * static_cast<size_t>(rows));
  // Cells are copied by column and row, because their index depends on the number of columns:
  // going from 2 to 3 columns moves the first cell of the second row from 2 to 3. Controls outside
  // the new grid lose their cell but remain children.
  for (int32_t row = 0; row < std::min(rows, GetCount(YVertical)); ++row) {
    for (int32_t column = 0; column < std::min(columns, GetCount(YHorizontal)); ++column)
      cells[static_cast<size_t>(row * columns + column)] = GetCell(column, row);
  }
  // Cells and tracks change only after the copy, as GetCell and GetCount above still need the old
  // grid.
  cells_ = std::move(cells);
  tracks_[YHorizontal].resize(static_cast<size_t>(columns));
  tracks_[YVertical].resize(static_cast<size_t>(rows));
  Refresh();
}

// The cell must lie inside the grid; nothing is checked here. The control set last in a column or
// row decides its share: ratios of 30 and 70 become 150 and 350 in a room of 500. A null control
// leaves the shares as they are.
void YSplitter::SetCellControl(int32_t column, int32_t row, YControl* control) {
  const YControlLock lock(*this);
  cells_[static_cast<size_t>(row * GetCount(YHorizontal) + column)] = control;
  if (!control) return;
  control->placedByLayout = true;
  tracks_[YHorizontal][static_cast<size_t>(column)].size = control->layoutRatioX;
  tracks_[YVertical][static_cast<size_t>(row)].size = control->layoutRatioY;
}

/// Null as well when the control has been destroyed.
YControl* YSplitter::GetCell(int32_t column, int32_t row) const {
  // The stored pointer may dangle, so it is only compared with the living children and not
  // followed until it has been found among them.
  YControl* const cell = cells_[static_cast<size_t>(row * GetCount(YHorizontal) + column)];
  const bool lives =
      std::ranges::any_of(children, [&](const auto& child) { return child.get() == cell; });
  return lives ? cell : nullptr;
}

// ---- Sizes

int32_t YSplitter::GetThickness(YAxis axis) const {
  // Columns follow each other horizontally, so the separators between them are vertical ones.
  return GetStyle().GetStdSize(axis == YHorizontal ? YStdSize::VSplitterSize
                                                   : YStdSize::HSplitterSize);
}

void YSplitter::UpdateMinimums() {
  for (Tracks& tracks : tracks_) {
    // Starts afresh each time, so that a track can shrink again when a demanding control has gone.
    // Minimum widths of 80 and 120 in one column make 121; a track without controls keeps 1.
    for (Track& track : tracks) track.minimum = 1;
  }
  for (int32_t row = 0; row < GetCount(YVertical); ++row) {
    for (int32_t column = 0; column < GetCount(YHorizontal); ++column) {
      const YControl* const control = GetCell(column, row);
      if (!control) continue;
      int32_t& width = tracks_[YHorizontal][static_cast<size_t>(column)].minimum;
      int32_t& height = tracks_[YVertical][static_cast<size_t>(row)].minimum;
      width = std::max(width, control->minWidth + 1);
      height = std::max(height, control->minHeight + 1);
    }
  }
}

/// Scales the tracks to the room there is. Those that became too small take what they miss from the
/// ones before and behind them, as long as these can give it.
void YSplitter::Distribute(YAxis axis) {
  Tracks& tracks = tracks_[axis];
  // What the separators leave over: 620 with three columns and a thickness of 10 gives 600. It is
  // 0 when they don't even fit.
  const double room =
      std::max(Length(axis, clientRect) - (GetCount(axis) - 1) * GetThickness(axis), 0);
  double total = 0;
  for (const Track& track : tracks) total += std::max(track.size, 1.0);
  // Sizes that fill the room exactly are left alone. Otherwise 100, 100 and 200 become 150, 150
  // and 300 in a room of 600.
  if (total != room) {
    for (Track& track : tracks)
      track.size = std::max(std::min(room * track.size / total, room), 1.0);
  }
  int32_t missing = 0;
  int32_t spare = 0;
  const auto getSpare = [](const Track& track) {
    // Negative for a track below its minimum. The cast drops fractions, so a lack of less than one
    // unit counts as none.
    return static_cast<int32_t>(track.size - track.minimum);
  };
  for (const Track& track : tracks) {
    missing += std::max(-getSpare(track), 0);
    spare += std::max(getSpare(track), 0);
  }
  // When the others can't cover the whole lack, the scaled sizes stay, even those below their
  // minimum.
  if (missing < 1 || spare < missing) return;
  // Gives from first to last until the lack is covered. Sizes 150, 150 and 300 with minimums 200,
  // 100 and 100 lack 50: the first rises to 200, the second falls to 100, the third keeps 300, and
  // the sum is still 600.
  for (Track& track : tracks) {
    if (getSpare(track) < 0) {
      track.size = track.minimum;
    } else {
      const int32_t given = std::min(getSpare(track), missing);
      track.size -= given;
      missing -= given;
    }
  }
}

YPoint YSplitter::GetContentSize() {
  // Not a shared lock, because UpdateMinimums writes to the tracks.
  const YControlLock lock(*this);
  UpdateMinimums();
  YPoint size;
  for (const YAxis axis : kAxes) {
    int32_t& length = Along(axis, size);
    length = std::max(GetCount(axis) - 1, 0) * GetThickness(axis);
    for (const Track& track : tracks_[axis]) length += track.minimum;
  }
  return size;
}

uint8_t YSplitter::GetStretchFlags() const {
  uint8_t flags = 0;
  for (const auto& child : children) {
    // Children outside the grid and hidden ones have no say. One visible control with a positive
    // ratio is enough to make the whole splitter stretch along that axis.
    if (!child->visible || std::ranges::find(cells_, child.get()) == cells_.end()) continue;
    if (child->layoutRatioX > 0) flags |= StretchX;
    if (child->layoutRatioY > 0) flags |= StretchY;
  }
  return flags;
}

void YSplitter::ApplyLayout() {
  YPanel::ApplyLayout();
  const YControlLock lock(*this);
  UpdateMinimums();
  // Both axes must be done before the first control is placed, since each cell takes its edges
  // from both.
  for (const YAxis axis : kAxes) Distribute(axis);
  YRect cell;
  for (int32_t row = 0; row < GetCount(YVertical); ++row) {
    for (int32_t column = 0; column < GetCount(YHorizontal); ++column) {
      YControl* const control = GetCell(column, row);
      if (!control) continue;
      for (const YAxis axis : kAxes) {
        const int32_t index = axis == YHorizontal ? column : row;
        // The outer edges come from clientRect, not from the sizes, so the last cell takes what
        // rounding lost. In a width of 108 from 0 on, with a thickness of 4, three equal columns
        // have a size of 33.3: the separators start at 33 and 70, and the last cell runs from 74
        // to 107, which is 34 wide.
        Start(axis, cell) = index == 0 ? Start(axis, clientRect)
                                       : GetSeparatorStart(axis, index - 1) + GetThickness(axis);
        End(axis, cell) = index == GetCount(axis) - 1 ? End(axis, clientRect)
                                                      : GetSeparatorStart(axis, index) - 1;
      }
      PlaceInCell(*control, cell);
    }
  }
}

// ---- Separators

int32_t YSplitter::GetSeparatorStart(YAxis axis, int32_t index) const {
  // Separator `index` lies behind the tracks 0 to `index` and as many separators as its number.
  // Each size is cut to whole units before it is added, so callers that need the same edge must
  // ask here and not add up sizes themselves.
  int32_t place = Start(axis, clientRect) + index * GetThickness(axis);
  for (int32_t i = 0; i <= index; ++i)
    place += static_cast<int32_t>(tracks_[axis][static_cast<size_t>(i)].size);
  return place;
}

YSplitter::Separators YSplitter::FindSeparators(YPoint point) const {
  Separators found = {kNone, kNone};
  if (!clientRect.Contains(point)) return found;
  for (const YAxis axis : kAxes) {
    for (int32_t i = 0; i < GetCount(axis) - 1; ++i) {
      const int32_t way = Along(axis, point) - GetSeparatorStart(axis, i);
      // The axes are searched independently, so a point on a crossing finds a separator on each
      // and both are dragged together.
      if (way >= 0 && way < GetThickness(axis)) found[axis] = i;
    }
  }
  return found;
}

/// Moves a separator to `place`, as far as both neighbours allow.
void YSplitter::Drag(YAxis axis, int32_t place) {
  // The caller has to make sure that a separator is held on this axis, as kNone would be no valid
  // index.
  const auto index = static_cast<size_t>(dragged_[axis]);
  Track& before = tracks_[axis][index];
  Track& behind = tracks_[axis][index + 1];
  const auto both = static_cast<int32_t>(before.size + behind.size);
  const int32_t wanted =
      static_cast<int32_t>(before.size) + place - GetSeparatorStart(axis, dragged_[axis]);
  // The sum of the pair is kept, so no other track moves. With sizes 200 and 100, minimums 50 and
  // 40 and a separator at 200, a drag to 290 wants 290 but gets 300 - 40 = 260, and the one behind
  // gets 40. If both minimums don't fit, the one before wins.
  const int32_t size = std::max(std::min(wanted, both - behind.minimum), before.minimum);
  before.size = size;
  behind.size = both - size;
}

bool YSplitter::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  const YPoint point = ToLocal(event.position);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      dragged_ = FindSeparators(point);
      // Remembers where within the separator the pointer took hold, so that it doesn't jump to the
      // pointer on the first move.
      for (const YAxis axis : kAxes) {
        if (dragged_[axis] != kNone)
          Along(axis, grab_) = Along(axis, point) - GetSeparatorStart(axis, dragged_[axis]);
      }
      Invalidate();
      return true;
    case YSystemEvent::LeftButtonUp:
      dragged_ = {kNone, kNone};
      Invalidate();
      return true;
    case YSystemEvent::MouseLeave:
      // Leaving ends the drag. The repaint removes the mark of the held separator and is needed
      // only if there was one.
      if (dragged_ != Separators{kNone, kNone}) Invalidate();
      dragged_ = {kNone, kNone};
      break;
    case YSystemEvent::MouseMove: {
      if (!leftPressed) break;
      bool moved = false;
      for (const YAxis axis : kAxes) {
        // On this axis grab_ may be left over from an earlier drag, so it must not be used.
        if (dragged_[axis] == kNone) continue;
        Drag(axis, Along(axis, point - grab_));
        moved = true;
      }
      // One layout after both axes have moved, as with a crossing.
      if (moved) Refresh();
      return true;
    }
    default:
      break;
  }
  return YPanel::HandleEvent(event);
}

YStdCursor YSplitter::GetPointerShape(YPoint point, YCursor*& cursor) const {
  const YSharedControlLock lock(*this);
  // While dragging, the held separators decide, because the pointer can run ahead of one that has
  // stopped at a minimum.
  const bool dragging = dragged_ != Separators{kNone, kNone};
  const Separators found = dragging ? dragged_ : FindSeparators(point);
  const bool column = found[YHorizontal] != kNone;
  const bool row = found[YVertical] != kNone;
  if (column && row) return YStdCursor::Size;
  if (column) return YStdCursor::ArrowLeftRight;
  if (row) return YStdCursor::ArrowUpDown;
  return YPanel::GetPointerShape(point, cursor);
}

void YSplitter::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  for (const YAxis axis : kAxes) {
    for (int32_t i = 0; i < GetCount(axis) - 1; ++i) {
      YRect rect = clientRect;
      // Across the axis the rectangle keeps the full client area. Ends are inclusive: a separator
      // at 33 with a thickness of 4 covers 33 to 36.
      Start(axis, rect) = GetSeparatorStart(axis, i);
      End(axis, rect) = Start(axis, rect) + GetThickness(axis) - 1;
      GetStyle().DrawSplitter(*this, drawer, rect, axis == YHorizontal, dragged_[axis] == i);
    }
  }
}

// ---- Properties, help and state

void YSplitter::LoadProperties(const YXMLItem& element) {
  YPanel::LoadProperties(element);
  const auto read = [&](const YString& key, int32_t present) {
    return GetNumberAttribute(element, key, present);
  };
  // -1 stands for a missing attribute, which leaves the control type as it is.
  if (const int32_t background = read("background", -1); background >= 0)
    controlType = background != 0 ? YControlType::Control : YControlType::NoBackground;
  const int32_t columns = std::clamp(read("columns", 1), 0, kMostGridLines);
  SetGridSize(columns, std::clamp(read("rows", 1), 0, kMostGridLines));
  // Children fill the grid row by row: with two columns, the child with index 3 goes to column 1,
  // row 1. With 0 columns there are no cells, so the loop doesn't run and nothing is divided by
  // zero.
  for (size_t i = 0; i < std::min(children.size(), cells_.size()); ++i) {
    const auto index = static_cast<int32_t>(i);
    SetCellControl(index % columns, index / columns, children[i].get());
  }
}

void YSplitter::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Drag a separator</control> to resize a row or column.",
      "<control>Drag a crossing of two separators</control> to resize all affected rows and "
      "columns."};
  YPanel::GetHelpDescription(item);
  YWriteHelp({"Splitter",
              "Splitter is typically used to subdivide an area between multiple editors. ", kLines},
             item);
}

// Saving and restoring share this walk, so their keys can't drift apart. `use` gets the size
// itself and may write to it. Stored states depend on the exact spelling of the keys, "row0" and
// "columns0".
template <class Use>
void YSplitter::ForEachStoredSize(Use use) {
  const auto useAll = [&](const YString& format, Tracks& tracks) {
    for (size_t i = 0; i < tracks.size(); ++i)
      use((YStringFormatter(format) << static_cast<int32_t>(i)).GetResult(), tracks[i].size);
  };
  useAll("row{0}", tracks_[YVertical]);
  useAll("columns{0}", tracks_[YHorizontal]);
}

bool YSplitter::SaveState(YXMLItem& item) {
  YPanel::SaveState(item);
  const YSharedControlLock lock(*this);
  ForEachStoredSize([&](const YString& key, double size) { item.SetAttributeDouble(key, size); });
  return true;
}

void YSplitter::RestoreState(const YXMLItem& item) {
  YPanel::RestoreState(item);
  const YControlLock lock(*this);
  ForEachStoredSize([&](const YString& key, double& size) {
    const YString* const text = item.FindAttribute(key);
    // A missing, zero, negative or huge number keeps the present size. Only tracks that exist are
    // asked for, so the grid must be set up first. The sizes needn't fit the window, since the
    // next layout scales them.
    if (const double stored = text ? text->ToDouble() : 0; stored > 0 && stored < 1e6)
      size = stored;
  });
}
