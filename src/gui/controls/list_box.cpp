/*
 * Shows rows in one or more columns, scrolls them, and lets mouse and keys pick, check and reorder
 * them. Actualise brings indexes and columns into range, then UpdateRows clamps the first row,
 * stores the rectangles from PlaceRows in view_ and sets the scroll bar. Painting and hit tests
 * read view_, so it has to be renewed whenever rows, sizes or the first row change. HandleEvent
 * passes input to a handler for its kind, and picks by mouse and keys meet in ChooseItem. Methods
 * that lock call each other, so the lock must allow nesting.
 */
#include "gui/controls/list_box.h"

#include <algorithm>

#include "gui/controls/item_definition.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/wheel.h"
#include "gui/draw/attributes.h"
#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"
#include "text/translation.h"

YString YListBoxItem::GetText() const {
  return content ? content->GetText() : YString();
}

YCheckBoxState YListBoxItem::GetCheckState() const {
  return static_cast<YCheckBoxState>(flags & YItemCheckMask);
}

void YListBoxItem::SetCheckState(YCheckBoxState state) {
  // The new state is masked as well, so that it can't spill into the other flags.
  flags = static_cast<uint8_t>((flags & ~YItemCheckMask) |
                               (static_cast<int32_t>(state) & YItemCheckMask));
}

YListBox::YListBox(YControl* parentControl, const YString& name)
    : YControl(parentControl, name), scrollBar_(AddChild<YScrollBar>("VScrollBar", YVertical)) {
  itemHeight_ = GetStyle().GetStdSize(YStdSize::ListBoxItemHeight);
  controlType = YControlType::ListBox;
  showsPressedState = false;
  scrollBar_.OnNotify.AddHandler<&YListBox::OnScrollBarChange>(*this);
  scrollBar_.enableSaveState = false;  // follows the rows
  AddLayout<YLayoutRight>().AddControl(scrollBar_);
  ApplyStyleDefaultSize();
}

// ---- Rows

void YListBox::AddItem(std::unique_ptr<YListBoxItem> item) {
  const YControlLock lock(*this);
  items_->push_back(std::move(item));
  // Until the window is shown, placing the rows is left to ApplyLayout, so a list being filled
  // isn't worked out anew for each row.
  if (rootWindow->shown) Actualise();
}

/// The current row and the first one in view stay what they are, wherever they stand then.
void YListBox::RemoveItem(const YListBoxItem& item) {
  const YControlLock lock(*this);
  const auto removed = std::ranges::find(*items_, &item, &std::unique_ptr<YListBoxItem>::get);
  if (removed == items_->end()) return;
  OnRemoval();
  // A pending check notification holds a pointer to its item, which the erase below deletes. It
  // has to be cancelled first.
  OnItemCheck.CancelPending([&](const auto& check) { return check.item == &item; });
  const auto index = static_cast<int32_t>(removed - items_->begin());
  // The comparison counts as 0 or 1: with row 3 removed, a current row 5 becomes 4, and 2 stays 2.
  // If the current row itself goes, its index then means the row after it, and Actualise pulls it
  // back if there is none.
  for (int32_t* const place : {&current_, &anchor_, &first_}) *place -= index < *place;
  items_->erase(removed);
  Actualise();
}

void YListBox::Clear() {
  const YControlLock lock(*this);
  OnRemoval();
  OnItemCheck.CancelPending();
  items_->clear();
  Actualise();
}

void YListBox::ShareItems(const YListBox& other) {
  const YControlLock lock(*this);
  // Both lists now hold the same rows, not copies. Selection and check marks live in the items and
  // are common to both, while the current row and the scroll position stay separate.
  items_ = other.items_;
  Actualise();
}

int32_t YListBox::GetItemCount() const {
  const YSharedControlLock lock(*this);
  return static_cast<int32_t>(items_->size());
}

// The index isn't tested here, so callers must be sure of it. The reference stays good while the
// list grows, since the rows are held by pointer.
YListBoxItem& YListBox::GetItemAt(int32_t index) const {
  const YSharedControlLock lock(*this);
  return *(*items_)[index];
}

int32_t YListBox::FindItemByText(const YString& text) const {
  const YSharedControlLock lock(*this);
  if (text.IsEmpty()) return -1;
  const auto find = [&](auto matches) {
    const auto found =
        std::ranges::find_if(*items_, [&](const auto& item) { return matches(item->GetText()); });
    return found == items_->end() ? -1 : static_cast<int32_t>(found - items_->begin());
  };
  // An exact match anywhere goes before one that differs in case: with "abc" at 0 and "ABC" at 1,
  // a search for "ABC" gives 1. Among equal texts the first one wins.
  const int32_t exact = find([&](const YString& each) { return each == text; });
  return exact >= 0 ? exact : find([&](const YString& each) { return each.EqualsNoCase(text); });
}

// A height of 0 makes PlaceRows measure each row by its content. Once the height is changed here,
// AdoptStyleSizes no longer replaces it.
void YListBox::SetItemHeight(int32_t height) {
  const YControlLock lock(*this);
  if (height == itemHeight_) return;
  styleItemHeight_ = false;
  itemHeight_ = height;
  if (rootWindow->shown) Actualise();
}

// ---- Selection and check boxes

void YListBox::SelectIndex(int32_t index, bool notify) {
  const YControlLock lock(*this);
  // An invalid index is dropped, so -1 doesn't take the current row away.
  if (!IsValidItemIndex(index) || index == current_) return;
  InvalidateItem(current_);
  current_ = anchor_ = index;
  InvalidateItem(current_);
  EnsureVisible(current_);
  if (notify) OnSelectionChange.AddPending({this});
}

void YListBox::SelectItem(int32_t index, bool select, bool notify) {
  const YControlLock lock(*this);
  if (!multiSelect || !IsValidItemIndex(index)) return;
  YListBoxItem& item = GetItemAt(index);
  if (item.IsSelected() == select) return;
  // The states are known to differ here, so flipping the bit gives the one asked for.
  item.flags ^= YItemSelected;
  InvalidateItem(index);
  if (notify) OnSelectionChange.AddPending({this});
}

void YListBox::SelectAll(bool select, bool notify) {
  const YControlLock lock(*this);
  if (!multiSelect || items_->empty()) return;
  for (int32_t i = 0; i < GetItemCount(); ++i) SelectItem(i, select);
  if (notify) OnSelectionChange.AddPending({this});
}

int32_t YListBox::GetFirstSelectedIndex() const {
  const YSharedControlLock lock(*this);
  const auto found = std::ranges::find_if(*items_, [](const auto& i) { return i->IsSelected(); });
  return found == items_->end() ? -1 : static_cast<int32_t>(found - items_->begin());
}

void YListBox::SetItemCheck(int32_t index, YCheckBoxState state, bool notify) {
  const YControlLock lock(*this);
  if (!IsValidItemIndex(index)) return;
  YListBoxItem& item = GetItemAt(index);
  if (item.GetCheckState() == state) return;
  item.SetCheckState(state);
  InvalidateItem(index);
  if (notify) OnItemCheck.AddPending({{this}, &item});
}

void YListBox::SetSelectedItemsCheck(YCheckBoxState state, bool notify) {
  const YControlLock lock(*this);
  if (!multiSelect) return;
  for (int32_t i = 0; i < GetItemCount(); ++i) {
    const YListBoxItem& item = GetItemAt(i);
    if (item.IsSelected() && item.IsEnabled()) SetItemCheck(i, state, notify);
  }
}

void YListBox::ToggleItemCheck(int32_t index, bool notify) {
  const YControlLock lock(*this);
  if (!IsValidItemIndex(index)) return;
  const YListBoxItem& item = GetItemAt(index);
  // The clicked row decides for all: if it is off and another selected row is on, both end up on,
  // instead of each being flipped. Any state other than off turns to off. Disabled rows keep
  // theirs.
  const YCheckBoxState state =
      item.GetCheckState() == YCheckBoxState::Off ? YCheckBoxState::On : YCheckBoxState::Off;
  if (multiSelect && item.IsSelected()) {
    SetSelectedItemsCheck(state, notify);
  } else if (item.IsEnabled()) {
    SetItemCheck(index, state, notify);
  }
}

// ---- Where the rows stand. `PlaceRows` decides it; all else reads the answer in `view_`.

int32_t YListBox::GetEffectiveItemHeight() const {
  return pixelItemHeight_ ? itemHeight_ : GetStyle().ScaleY(itemHeight_);
}

int32_t YListBox::GetCheckColumnWidth() const {
  return GetStyle().GetStdSize(YStdSize::ListBoxItemCheckBoxSize) + 2 * checkMargin;
}

bool YListBox::ShowsCheckBox(int32_t index) const {
  return itemChecks && IsValidItemIndex(index) && GetItemAt(index).HasCheckBox();
}

int32_t YListBox::MeasureItem(int32_t index) const {
  YListBoxItem& item = GetItemAt(index);
  const YContentDataRef content = item.GetContent();
  // The 4 stands for the 2 that DrawItemContent takes off at each side, and the check column for
  // what DrawItem leaves before the content. These must agree, or text is measured for another
  // width than it is drawn in.
  int32_t free = columnWidth - 4;
  if (ShowsCheckBox(index)) free -= GetCheckColumnWidth();
  YListBoxItem::Measured& last = item.measured_;
  // PlaceRows asks for the same rows many times while ClampFirst and EnsureVisible try out first
  // rows, so the last answer is kept. The scale isn't part of the comparison, which is why
  // ApplyLayout empties this store.
  if (last.content == content && last.font == font && last.width == free) return last.height;

  int32_t height = 0;
  if (content) {
    const auto drawer = GetStyle().GetRenderer().CreateDrawer(const_cast<YListBox&>(*this));
    height = free > 0 ? content->GetHeightForWidth(*drawer, free) : content->Measure(*drawer).y;
  }
  last = {content, font, free, height};
  return last.height;
}

/// Rows of one height stand side by side, line below line. Rows of different heights fill one
/// column after the other, and only the last column cuts one off.
YListBox::View YListBox::PlaceRows(int32_t first) const {
  View view;
  const bool isEven = itemHeight_ != 0;
  const int32_t evenHeight = GetEffectiveItemHeight();
  const int32_t room = clientRect.Height();
  const int32_t count = GetItemCount();
  int32_t column = 0;
  int32_t top = 0;
  for (int32_t index = first; index < count; ++index) {
    // At least 1, so that rows without content still use up room and end the loop, and so that
    // GetItemIndexAtPoint can divide by the height.
    const int32_t height = std::max(1, isEven ? evenHeight : MeasureItem(index));
    // With room for 100, two columns and rows of 40, rows 0 and 1 fill the first column. Row 2
    // would end at 120 and opens the second, where row 4 begins at 80 and is cut off. That makes
    // five rectangles, four of them complete.
    if (!isEven && top > 0 && top + height > room && column < columnCount - 1) {
      ++column;
      top = 0;
    }
    if (top >= room) break;
    const YPoint place = clientRect.TopLeft() + YPoint{column * columnWidth, top};
    view.rects.push_back(YRect::At(place, {columnWidth, height}));
    // At the top, a row that is higher than the list is in view as far as it can be.
    view.complete += top == 0 || top + height <= room;
    // With three columns, rows 0 to 2 share a line, and the top moves on only when the column is
    // back at 0.
    if (isEven) column = (column + 1) % columnCount;
    if (!isEven || column == 0) top += height;
  }
  // Complete rows come before any that is cut off, so the first index plus their number is the
  // first row not fully in view. ClampFirst and EnsureVisible count on this.
  return view;
}

/// A line of rows begins at the first one. No room is left empty below the last row as long as
/// there are others above.
int32_t YListBox::ClampFirst(int32_t first) const {
  const int32_t step = GetStep();
  // Rounds down to the start of a line: with a step of 3, row 7 gives 6. An empty list gives 0.
  first = std::clamp(first, 0, std::max(0, GetItemCount() - 1)) / step * step;
  // With 10 rows in one column, of which four fit, a first row of 9 goes back to 6. From there row
  // 9 is still complete, while from 5 the view would end with row 8.
  while (first > 0 && first - step + PlaceRows(first - step).complete >= GetItemCount())
    first -= step;
  return first;
}

void YListBox::UpdateRows() {
  const YControlLock lock(*this);
  first_ = ClampFirst(first_);
  view_ = PlaceRows(first_);
  // The last line counts as full.
  const int32_t step = GetStep();
  // With 10 rows in lines of 3, the range is 0 to 11. If two lines fit and row 6 is first, the
  // four rows left count as a page of 6, so the page reaches the end of the range. An empty list
  // still counts as one line.
  const auto fill = [&](int32_t rows) { return std::max(1, (rows + step - 1) / step) * step; };
  scrollBar_.increase = step;
  scrollBar_.SetParameters(0, fill(GetItemCount()) - 1, first_, fill(view_.complete));
}

void YListBox::OnScrollBarChange(const YOnNotifyParams&) {
  const YControlLock lock(*this);
  SetFirstVisibleItem(scrollBar_.position);
  // The wheel has brought another row under the mouse.
  if (selectOnMove) HandleEvent({.kind = YSystemEvent::MouseMove, .position = GetCursorPosition()});
}

void YListBox::SetFirstVisibleItem(int32_t index) {
  const YControlLock lock(*this);
  index = ClampFirst(index);
  // This also ends the round trip with the scroll bar: UpdateRows sets the bar's position, and a
  // notification of that same position has nothing left to do.
  if (index == first_) return;
  first_ = index;
  UpdateRows();
  Invalidate();
  OnFirstVisibleChange.AddPending({this});
}

void YListBox::EnsureVisible(int32_t index) {
  const YControlLock lock(*this);
  // The first layout shows the current row.
  if (!rootWindow->shown || !IsValidItemIndex(index)) return;
  if (index >= first_ && index < first_ + view_.complete) return;
  const int32_t step = GetStep();
  // A row above the view comes to the top with its line. For one below, the loop goes back as long
  // as the row stays complete, so it ends up at the bottom: with four rows fitting in one column,
  // row 9 makes 6 the first.
  int32_t first = index / step * step;
  if (index > first_) {
    while (first > 0 && index < first - step + PlaceRows(first - step).complete) first -= step;
  }
  SetFirstVisibleItem(first);
}

YRect YListBox::GetItemRect(int32_t index) const {
  const YSharedControlLock lock(*this);
  const int32_t row = index - first_;
  // Rows out of view have an empty rectangle, which callers take as the sign that there is nothing
  // to draw or hit.
  if (row < 0 || row >= static_cast<int32_t>(view_.rects.size())) return {};
  return view_.rects[row];
}

YRect YListBox::GetCheckBoxRect(int32_t index) const {
  const YRect row = GetItemRect(index);
  if (row.IsEmpty()) return row;
  const int32_t size = GetStyle().GetStdSize(YStdSize::ListBoxItemCheckBoxSize);
  // Centred in the row: a box of 13 in a row of 20 begins 10 - 6 = 4 below its top.
  return YRect::At({row.left + checkMargin, row.top + row.Height() / 2 - size / 2}, {size, size});
}

int32_t YListBox::GetColumnOf(const YRect& row) const {
  return (row.left - clientRect.left) / columnWidth;
}

int32_t YListBox::GetItemIndexAtPoint(YPoint point) const {
  const YSharedControlLock lock(*this);
  const int32_t last = GetItemCount() - 1;
  const int32_t column = std::clamp((point.x - clientRect.left) / columnWidth, 0, columnCount - 1);
  int32_t nearest = -1;  // the row at the point, or else above it
  for (int32_t i = 0; i < static_cast<int32_t>(view_.rects.size()); ++i) {
    const YRect& row = view_.rects[i];
    // The first row of the column is taken even if the point lies above it, then each later one
    // that begins at or above the point. The last such row remains.
    if (GetColumnOf(row) == column && (nearest < 0 || row.top <= point.y)) nearest = i;
  }
  if (nearest < 0) return last;
  // Beyond the rows, each further height of one counts as one more.
  const YRect& row = view_.rects[nearest];
  // If the last row in view begins at 80 and is 20 high, a point at 130 gives 50 / 20 = 2 lines
  // further down. Above the list the quotient is negative and leads upwards, so a drag can go past
  // either edge. The clamp stops it at the ends of the list.
  const int32_t lines = (point.y - row.top) / row.Height();
  return std::clamp(first_ + nearest + lines * GetStep(), 0, last);
}

void YListBox::InvalidateItem(int32_t index) {
  const YRect rect = GetItemRect(index);
  if (!rect.IsEmpty()) InvalidateRect(rect & clientRect);
}

// ---- Layout and painting

YPoint YListBox::GetContentSize() {
  return {std::min(GetCheckColumnWidth() * columnCount, kLongestSide),
          GetListHeight(minVisibleRows, GetEffectiveItemHeight())};
}

void YListBox::AdoptStyleSizes() {
  YControl::AdoptStyleSizes();
  if (!styleItemHeight_ || pixelItemHeight_) return;
  itemHeight_ = GetStyle().GetStdSize(YStdSize::ListBoxItemHeight);
}

void YListBox::ApplyLayout() {
  const YControlLock lock(*this);
  YControl::ApplyLayout();
  // Fonts and scale may be others now.
  for (const auto& item : *items_) item->measured_ = {};
  Actualise();
  // This comes after Actualise, because EnsureVisible compares with the rows in view_.
  if (!laidOut) EnsureVisible(current_);
}

void YListBox::Actualise() {
  const YControlLock lock(*this);
  const int32_t count = GetItemCount();
  const int32_t start = startsWithFirst ? 0 : -1;
  // -1 means that there is no current row, and is allowed only if the list needn't start with the
  // first one.
  current_ = std::max(start, current_);
  // A disabled row gives way to the next enabled one below. If none follows, the index runs past
  // the end and the clamp sets it on the last row.
  while (enabledItemsOnly && IsValidItemIndex(current_) && !GetItemAt(current_).IsEnabled())
    ++current_;
  // The upper bound is kept from falling below the lower one, as std::clamp requires, even when
  // the list is empty.
  current_ = std::clamp(current_, start, std::max(start, count - 1));
  anchor_ = std::clamp(anchor_, 0, std::max(0, count - 1));

  columnCount = std::max(1, columnCount);
  columnWidth = std::max(1, columnWidth);
  // One of the two follows from the other: a width of 310 holds three columns of 100, or is shared
  // among three columns as 103 each. Neither may become 0, since both serve as divisors.
  if (computeColumnCount) {
    columnCount = std::max(1, clientRect.Width() / columnWidth);
  } else {
    columnWidth = std::max(1, clientRect.Width() / columnCount);
  }
  UpdateRows();
  // A list for several rows keeps at least the current one selected, if there is one. It comes
  // after UpdateRows, as SelectItem invalidates the row by its new rectangle.
  if (multiSelect && GetFirstSelectedIndex() < 0) SelectItem(current_, true);
  Invalidate();
}

void YListBox::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  for (size_t i = 0; i < view_.rects.size(); ++i) {
    const YRect& row = view_.rects[i];
    const YRect shown = row & clientRect;
    if ((drawer.GetClipRect() & shown).IsEmpty()) continue;
    const YDrawerClipGuard clip(drawer, shown);
    // The whole row is passed on, not the part in view, so that a row cut off at the edge keeps
    // its layout and is merely clipped.
    DrawItem(drawer, row, first_ + static_cast<int32_t>(i));
  }
}

void YListBox::DrawItem(YDrawer& drawer, const YRect& rect, int32_t index) {
  const YListBoxItem& item = GetItemAt(index);
  const bool isCurrent = index == current_ && ShowsCurrentItem();
  auto state = static_cast<uint8_t>((item.flags & ~YItemCheckMask) |
                                    static_cast<int32_t>(item.GetCheckState()));
  // With single selection the flag in the item isn't set by SelectIndex, so the current row is
  // marked as selected only for drawing.
  if (isCurrent && !multiSelect) state |= YItemSelected;

  // Kept to be put back at the end, or a disabled row would pass its look on to whatever is drawn
  // next.
  const uint8_t listState = drawer.GetState();
  uint8_t itemDrawState = GetDrawState();
  if (!item.IsEnabled()) itemDrawState &= static_cast<uint8_t>(~YDrawEnabled);
  drawer.SetState(itemDrawState);
  GetStyle().DrawItemBackground(*this, drawer, rect, state, isCurrent);
  YRect contentRect = rect;
  if (ShowsCheckBox(index)) {
    const YRect box = GetCheckBoxRect(index);
    GetStyle().DrawCheckBoxIcon(*this, drawer, box, state);
    contentRect.left = box.right + checkMargin;
  }
  if (const YContentDataRef content = item.GetContent())
    DrawItemContent(drawer, *content, contentRect, index);
  drawer.SetState(listState);
}

void YListBox::DrawItemContent(YDrawer& drawer, const YContentData& content, YRect rect, int32_t) {
  rect.left += 2;
  rect.right -= 2;
  content.DrawContent(drawer, rect);
}

YStdCursor YListBox::GetPointerShape(YPoint point, YCursor*& cursor) const {
  const YSharedControlLock lock(*this);
  const int32_t index = GetItemIndexAtPoint(point);
  // A point below the rows can give an index out of view or, in an empty list, -1. The validity
  // test in ShowsCheckBox and the rectangle sort these out.
  if (ShowsCheckBox(index) && GetCheckBoxRect(index).Contains(point))
    return GetItemAt(index).IsEnabled() ? YStdCursor::Link : YStdCursor::No;
  return YControl::GetPointerShape(point, cursor);
}

// ---- Mouse

void YListBox::ChooseItem(const YSystemEvent& event, int32_t index) {
  // Rows are picked at the press, so the release changes nothing here. Targets beyond the list,
  // such as the one above row 0, are dropped too, which lets the key and wheel handlers pass them
  // unchecked.
  if (event.kind == YSystemEvent::LeftButtonUp || !IsValidItemIndex(index)) return;
  if (!multiSelect) return SelectIndex(index, true);

  const bool adds = event.modifiers & YModifierCtrl;
  // The current row keeps the others selected, so that they can be dragged together.
  const bool isOther = index != current_ || !GetItemAt(index).IsSelected();
  if (isOther && !adds) SelectAll(false);
  if (event.modifiers & YModifierShift) {
    // The anchor stays where it is, so a further Shift click starts from the same row: with the
    // anchor at 3, a click on 6 selects 3 to 6, and one on 1 then selects 1 to 3. Ctrl keeps the
    // earlier rows as well.
    for (int32_t i = std::min(anchor_, index); i <= std::max(anchor_, index); ++i)
      SelectItem(i, true);
    InvalidateItem(current_);
    current_ = index;
    InvalidateItem(current_);
    if (event.IsKey()) EnsureVisible(index);
  } else {
    // Without Ctrl the row gets selected; with it, its state is flipped. SelectIndex then moves
    // the current row and the anchor.
    if (adds || isOther) SelectItem(index, !adds || !GetItemAt(index).IsSelected());
    SelectIndex(index);
  }
  OnSelectionChange.AddPending({this});
}

bool YListBox::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  // From here on the handlers can count on at least one row.
  if (items_->empty()) return YControl::HandleEvent(event);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      return HandlePress(event);
    case YSystemEvent::LeftButtonUp:
      return HandleRelease(event);
    case YSystemEvent::MouseMove:
      return selectOnMove ? HandlePress(event) : HandleDrag(event);
    case YSystemEvent::MouseWheel:
      return HandleWheel(event);
    case YSystemEvent::MouseLeave:
      EndDrag();
      break;
    case YSystemEvent::KeyDown:
      return HandleKeyDown(event);
    case YSystemEvent::KeyUp:
      // The key-down of these is handled by the list, so their key-up doesn't go on to the base
      // class.
      if (event.keyCode >= YKeyPageUp && event.keyCode <= YKeyDown) return true;
      if (event.keyCode == YKeySpace && ShowsCheckBox(current_)) return true;
      break;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

bool YListBox::HandlePress(const YSystemEvent& event) {
  moved_ = false;
  const YPoint point = ToLocal(event.position);
  // Tested first, because GetItemIndexAtPoint finds a row for points outside the list too.
  if (!clientRect.Contains(point)) return true;
  // With selectOnMove, mouse moves come through here as well. They only pick rows, and neither
  // switch a check box nor prepare a drag.
  pressed_ = event.kind == YSystemEvent::LeftButtonDown;
  const int32_t index = GetItemIndexAtPoint(point);
  if (pressed_ && ShowsCheckBox(index) && GetCheckBoxRect(index).Contains(point)) {
    // A press on a check box mustn't turn into a drag of the row.
    pressed_ = false;
    ToggleItemCheck(index, true);
  } else if (!enabledItemsOnly || GetItemAt(index).IsEnabled()) {
    ChooseItem(event, index);
  }
  return true;
}

void YListBox::EndDrag() {
  pressed_ = false;
  // Told once for a whole drag, and only if rows have really moved. Both the release and the mouse
  // leaving the list come here.
  if (std::exchange(moved_, false)) OnItemMoveEnd.AddPending({this});
}

bool YListBox::HandleRelease(const YSystemEvent& event) {
  EndDrag();
  const YPoint point = ToLocal(event.position);
  if (!clientRect.Contains(point)) return YControl::HandleEvent(event);
  const int32_t index = GetItemIndexAtPoint(point);
  if (index == current_) ChooseItem(event, index);
  return true;
}

bool YListBox::HandleDrag(const YSystemEvent& event) {
  if (!pressed_ || !itemsMovable) return true;
  const int32_t index = GetItemIndexAtPoint(ToLocal(event.position));
  if (index == current_) return true;
  MoveItems(index - current_);
  current_ = anchor_ = index;
  // Rows of different heights stand elsewhere in their new order, and EnsureVisible needs the
  // renewed view_ to judge by.
  UpdateRows();
  EnsureVisible(index);
  Invalidate();
  OnItemMove.AddPending({this});
  moved_ = true;
  return true;
}

/// Selected rows keep their order, and gather at the end of the list towards which they are pushed.
void YListBox::MoveItems(int32_t distance) {
  Items& items = *items_;
  const auto move = [&](int32_t from, int32_t to) {
    const auto begin = items.begin();
    // The rows between close the gap: moving 0 to 2 in A B C D gives B C A D.
    if (from < to) std::rotate(begin + from, begin + from + 1, begin + to + 1);
    if (to < from) std::rotate(begin + to, begin + from, begin + from + 1);
  };
  if (!multiSelect) return move(current_, current_ + distance);
  const int32_t count = GetItemCount();
  if (distance < 0) {
    // Going upwards, the topmost row moves first, so those still to come keep their indexes. With
    // rows 1 and 2 selected and a distance of -2, row 1 stops at 0, and row 2 at 1 instead of
    // taking the same place. The other branch mirrors this from the end.
    for (int32_t i = 0, lowest = 0; i < count; ++i) {
      if (!items[i]->IsSelected()) continue;
      const int32_t target = std::max(i + distance, lowest);
      move(i, target);
      lowest = target + 1;
    }
  } else {
    for (int32_t i = count - 1, highest = count - 1; i >= 0; --i) {
      if (!items[i]->IsSelected()) continue;
      const int32_t target = std::min(i + distance, highest);
      move(i, target);
      highest = target - 1;
    }
  }
}

bool YListBox::HandleWheel(const YSystemEvent& event) {
  if (scrollBar_.IsVisibleOnScreen()) return scrollBar_.HandleEvent(event);
  // Without a visible scroll bar the wheel moves the current row by lines, unless the row under
  // the mouse decides already.
  if (!selectOnMove) ChooseItem(event, current_ - YCountNotches(event) * GetStep());
  return true;
}

// ---- Keyboard

/// Where nobody listens, the window's default button gets it.
bool YListBox::HandleEnter(const YSystemEvent& event) {
  if (!multiSelect) return OnEnter.AddPending({this}) || YControl::HandleEvent(event);
  if (IsValidItemIndex(current_)) SelectItem(current_, !GetItemAt(current_).IsSelected(), true);
  return true;
}

/// The next row that can be picked.
int32_t YListBox::GetNext(int32_t step) const {
  int32_t index = current_ + step;
  // Going on by the same step keeps to the column while disabled rows are skipped. The result may
  // lie outside the list.
  while (enabledItemsOnly && IsValidItemIndex(index) && !GetItemAt(index).IsEnabled())
    index += step;
  return index;
}

/// The row beside the current one.
int32_t YListBox::GetNeighbour(int32_t direction) const {
  if (columnCount < 2) return -1;
  // Where lines run across, the neighbour is simply the next index. Otherwise the columns are
  // filled downwards, and the row is looked up at the same height in the column beside.
  if (GetStep() > 1) return current_ + direction;
  const YRect row = GetItemRect(current_);
  const int32_t column = GetColumnOf(row) + direction;
  const auto shown = static_cast<int32_t>(view_.rects.size());
  // If the current row is out of view, or there is no column further left, the first row in view
  // is taken. Beyond the last column it is the last one in view, even if cut off.
  if (row.IsEmpty() || column < 0) return first_;
  if (column >= columnCount) return first_ + shown - 1;
  return GetItemIndexAtPoint({clientRect.left + column * columnWidth, row.top});
}

bool YListBox::HandleKeyDown(const YSystemEvent& event) {
  const auto shown = static_cast<int32_t>(view_.rects.size());
  int32_t target = -1;
  switch (event.keyCode) {
    case YKeyEnter:
      return HandleEnter(event);
    case YKeySpace:
      if (!ShowsCheckBox(current_)) return YControl::HandleEvent(event);
      ToggleItemCheck(current_, true);
      return true;
    case YKeyPageUp:
      target = current_ - shown;
      break;
    case YKeyPageDown:
      target = current_ + shown;
      break;
    case YKeyEnd:
      target = GetItemCount() - 1;
      break;
    case YKeyHome:
      target = 0;
      break;
    case YKeyUp:
      target = GetNext(-GetStep());
      break;
    case YKeyDown:
      target = GetNext(GetStep());
      break;
    case YKeyLeft:
      target = GetNeighbour(-1);
      break;
    case YKeyRight:
      target = GetNeighbour(1);
      break;
    case 'A':
      if (!multiSelect || !(event.modifiers & YModifierCtrl)) return YControl::HandleEvent(event);
      SelectAll(true, true);
      return true;
    default:
      return YControl::HandleEvent(event);
  }
  ChooseItem(event, target);
  return true;
}

// ---- Properties, help and state

void YListBox::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const auto read = [&](const YString& key, int32_t present) {
    return GetNumberAttribute(element, key, present);
  };
  multiSelect = read("multiselect", multiSelect) != 0;
  selectOnMove = read("selectonmove", selectOnMove) != 0;
  itemChecks = read("itemchecks", itemChecks) != 0;
  itemsMovable = read("itemmovable", itemsMovable) != 0;
  SetItemHeight(GetSizeAttribute(element, "itemheight", itemHeight_));
  columnCount = std::max(1, GetSizeAttribute(element, "columncount", columnCount));
  columnWidth = std::max(1, GetSizeAttribute(element, "columnwidth", columnWidth));
  computeColumnCount = read("computecolumncount", computeColumnCount) != 0;
  minVisibleRows = GetSizeAttribute(element, "minvisiblerows", minVisibleRows);
  YXMLItemIterator elements(element, "item");
  while (const YXMLItem* const item = elements.Next()) {
    if (auto row = LoadItem(*item)) AddItem(std::move(row));
  }
  // Comes last, since the index means nothing before the rows are loaded. Without the attribute it
  // is the current row, which SelectIndex leaves alone.
  SelectIndex(read("selected", current_));
}

std::unique_ptr<YListBoxItem> YListBox::LoadItem(const YXMLItem& element) const {
  auto row = std::make_unique<YListBoxItem>();
  YLoadItem(element, row->content, row->flags);
  // On a row this marks the selection flag; on the list itself the attribute of the same name is
  // an index.
  YLoadMark(element, "selected", row->flags, YItemSelected);
  return row;
}

void YListBox::GetHelpDescription(YXMLItem& item) const {
  const YSharedControlLock lock(*this);
  YControl::GetHelpDescription(item);
  item.SetAttribute("controlname",
                    multiSelect ? Translate("Multi-selection listbox") : Translate("Listbox"));
  const auto add = [&](const YString& line) {
    item.AddSubItem("controlitem").SetText(Translate(line));
  };
  add("<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
      "will be checked/unchecked.");
  if (itemsMovable) {
    add("<control>Left mouse button drag</control> changes the order of items by moving selected "
        "item(s).");
  }
  add("<control>Mouse-wheel</control> scrolls the view.");
  add("<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> "
      "move the selection.");
  add("<control>Space</control> checks or unchecks selected item(s).");
  add("<control>Home</control> key selects the first item, <control>End</control> selects the last "
      "one.");
  if (multiSelect) {
    add("<control>Click with Ctrl</control> switches items selection state.");
    add("<control>Click with Shift</control> selects all items from the clicked one to the "
        "selected one.");
  }
}

bool YListBox::SaveState(YXMLItem& item) {
  bool saved = YControl::SaveState(item);
  const YSharedControlLock lock(*this);
  if (!savesItemState || items_->empty()) return saved;
  // Here the row is named by its text, so that it is found again when the order has changed. Rows
  // without text can't be named and are left out.
  const YString current = IsValidItemIndex(current_) ? GetItemAt(current_).GetText() : YString();
  if (!current.IsEmpty()) {
    item.SetAttribute("selected", current);
    saved = true;
  }
  for (const auto& each : *items_) {
    const int32_t check = itemChecks ? static_cast<int32_t>(each->GetCheckState()) : 0;
    const bool selected = multiSelect && each->IsSelected();
    const YString text = each->GetText();
    // Rows that are neither checked nor selected aren't written, so RestoreState has to reset the
    // rows before it reads.
    if (text.IsEmpty() || (check == 0 && !selected)) continue;
    YXMLItem& element = item.AddSubItem("item");
    element.SetAttribute("id", text);
    if (check != 0) element.SetAttributeInt("check", check);
    if (selected) element.SetAttributeInt("selected", 1);
    saved = true;
  }
  return saved;
}

void YListBox::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  const YControlLock lock(*this);
  for (const auto& each : *items_) {
    each->flags &= static_cast<uint8_t>(~YItemSelected);
    if (savesItemState) each->SetCheckState(YCheckBoxState::Off);
  }
  if (!savesItemState) return;
  if (const YString* const text = item.FindAttribute("selected"))
    SelectIndex(FindItemByText(*text), true);
  if (!itemChecks && !multiSelect) return;
  YXMLItemIterator elements(item, "item");
  while (const YXMLItem* const element = elements.Next()) {
    // A row that no longer exists gives -1, which ShowsCheckBox and SelectItem both turn down.
    const int32_t index = FindItemByText(element->GetAttributeOrDefault("id", {}));
    const auto read = [&](const YString& key) {
      return element->GetAttributeOrDefault(key, "0").ToInteger();
    };
    if (ShowsCheckBox(index))
      SetItemCheck(index, static_cast<YCheckBoxState>(read("check") & YItemCheckMask), true);
    SelectItem(index, read("selected") != 0, true);
  }
}
