/*
 * Shows a hierarchy of items as a scrolling list of rows, with expanders, check boxes and one
 * selected item. Items own their children and report changes through the root to the tree, which
 * then drops its flat list of shown rows and lets `GetRows` rebuild it on the next request. The
 * selection and the scroll position are item pointers rather than indices, so they outlast a
 * rebuild but must be moved off a subtree before it goes. Input is turned into an item first, then
 * into a change and a scroll, and listeners hear of it through posted events. Saved states find
 * their items again by the texts along the way from the root.
 */
#include "gui/controls/tree_control.h"

#include <algorithm>

#include "gui/controls/help_text.h"
#include "gui/controls/item_definition.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/wheel.h"
#include "gui/draw/attributes.h"
#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/window_state.h"

namespace {

// Where things stand in a row, before scaling. Each level of depth has a column of its own.
constexpr int32_t kMargin = 2;
// At scale 1, an item of depth 1 has its content at 2 + 14 = 16 from the left edge, its vertical
// line at 16 - 14 + 5 = 7, its horizontal line from 7 to 12 and its expander from 2 to 13.
constexpr int32_t kIndent = 14;
constexpr int32_t kLineOffset = 5;     // of the vertical line in its column
constexpr int32_t kLineGap = 4;        // between the horizontal line and the content
constexpr int32_t kExpanderSize = 11;  // with the room around its circle
constexpr int32_t kCheckGap = 4;

/// Fills an item and those below it from a definition. Answers the last one of them that is to be
/// selected, or null.
YTreeControlItem* LoadItem(YTreeControlItem& item, const YXMLItem& element) {
  // The item already hangs below its parent when it is filled. That causes no notifications,
  // because the root isn't attached to a tree until `LoadItems` has finished.
  YLoadItem(element, item.content, item.flags);
  YLoadMark(element, "open", item.flags, YItemExpanded);
  // A marked item below replaces this one, and a later one replaces an earlier one, so the last in
  // document order wins.
  YTreeControlItem* marked = GetNumberAttribute(element, "selected", 0) != 0 ? &item : nullptr;
  YXMLItemIterator elements(element, "item");
  while (const YXMLItem* const child = elements.Next()) {
    if (auto* const below = LoadItem(item.AddItem(std::make_unique<YTreeControlItem>()), *child))
      marked = below;
  }
  return marked;
}

/// An attribute of saved states. Older ones lack it: what they don't mention was closed.
constexpr char kTellsClosed[] = "tellsclosed";

}  // namespace

// ---- Items

YString YTreeControlItem::GetText() const {
  return content ? content->GetText() : YString();
}

// Walks up to the root, since no other item knows the tree. For items that aren't attached to a
// tree the answer is null, and their changes go unreported.
YTreeControl* YTreeControlItem::FindTree() const {
  const YTreeControlItem* root = this;
  while (root->parent_) root = root->parent_;
  return root->tree_;
}

void YTreeControlItem::Adopt(std::unique_ptr<YTreeControlItem> item) {
  item->parent_ = this;
  // The place is the size before the item is appended. `RemoveItem` and `GetNextSibling` use it as
  // an index, so it must match the position in the vector.
  item->place_ = children_.size();
  children_.push_back(std::move(item));
  if (YTreeControl* const tree = FindTree()) tree->OnItemsChanged(nullptr);
}

// `child` must be a direct child of this item, because its place is used as an index into these
// children.
std::unique_ptr<YTreeControlItem> YTreeControlItem::RemoveItem(YTreeControlItem& child) {
  // The tree is told before anything is unlinked: it needs the child's parent and next sibling to
  // find replacements for the selection and the top item.
  if (YTreeControl* const tree = FindTree()) tree->OnItemsChanged(&child);
  const size_t place = child.place_;
  std::unique_ptr<YTreeControlItem> removed = std::move(children_[place]);
  children_.erase(children_.begin() + static_cast<ptrdiff_t>(place));
  // Those behind the gap move up by one. If place 1 of four is taken out, the items at 2 and 3
  // become 1 and 2.
  for (size_t i = place; i < children_.size(); ++i) children_[i]->place_ = i;
  removed->parent_ = nullptr;
  return removed;
}

// Removes from the back, so that no remaining child has to be renumbered. The items handed back
// are destroyed at once.
void YTreeControlItem::ClearChildren() {
  while (!children_.empty()) RemoveItem(*children_.back());
}

YTreeControlItem* YTreeControlItem::GetNextSibling() const {
  if (!parent_ || place_ + 1 >= parent_->children_.size()) return nullptr;
  return parent_->children_[place_ + 1].get();
}

// Climbs from this item towards the root until it meets `other`. An item counts as within itself,
// which lets the removal code treat a subtree and its top alike.
bool YTreeControlItem::IsWithin(const YTreeControlItem& other) const {
  const YTreeControlItem* item = this;
  while (item && item != &other) item = item->parent_;
  return item;
}

YTreeControlItem* YTreeControlItem::FindChild(const YString& text) const {
  // Without this, an empty text would match the first child that has no text, and such children
  // are left out of saved states.
  if (text.IsEmpty()) return nullptr;
  YTreeControlItem* similar = nullptr;
  for (const auto& child : children_) {
    const YString name = child->GetText();
    if (name == text) return child.get();
    if (!similar && name.EqualsNoCase(text)) similar = child.get();
  }
  return similar;
}

void YTreeControlItem::SetOpen(bool open) {
  // Leaving early keeps the list of rows valid. `Reveal` and the restoring of states call this for
  // many items that are already as wanted.
  if (open == IsOpen()) return;
  flags ^= YItemExpanded;
  if (YTreeControl* const tree = FindTree()) tree->OnItemsChanged(nullptr);
}

// ---- The tree

YTreeControl::YTreeControl(YControl* parentControl, const YString& name)
    : YControl(parentControl, name),
      scrollBar_(AddChild<YScrollBar>("VScrollBar", YVertical)),
      itemHeight_(GetStyle().GetStdSize(YStdSize::TreeItemHeight)) {
  controlType = YControlType::TreeControl;
  showsPressedState = false;
  scrollBar_.OnNotify.AddHandler<&YTreeControl::OnScrollBarChange>(*this);
  scrollBar_.enableSaveState = false;  // follows the items
  // `OnItemsChanged` posts this event, so the scroll bar catches up after a run of changes rather
  // than in the middle of it.
  onItemsChange_.AddHandler<&YControl::OnActualiseEvent>(static_cast<YControl&>(*this));
  AddLayout<YLayoutRight>().AddControl(scrollBar_);
  ApplyStyleDefaultSize();
}

void YTreeControl::SetRoot(std::unique_ptr<YTreeControlItem> root) {
  const YControlLock lock(*this);
  if (root_) {
    // The old root is treated like a removed item while its links are still whole, so that pending
    // events that name its items are cancelled before those items are destroyed.
    OnItemsChanged(root_.get());
    // From here on the old items no longer find the tree, so nothing they do while being destroyed
    // reaches it.
    root_->tree_ = nullptr;
  }
  root_ = std::move(root);
  if (root_) root_->tree_ = this;
  selected_ = topItem_ = nullptr;
  OnItemsChanged(nullptr);
  Actualise();
}

void YTreeControl::Clear() {
  SetRoot(std::make_unique<YTreeControlItem>(YContentDataRef::FromText({})));
}

void YTreeControl::SetShowRoot(bool show) {
  const YControlLock lock(*this);
  if (show == showRoot_) return;
  showRoot_ = show;
  // A hidden root has no row. With the selection empty, `UpdateScrolling` picks the first shown
  // item.
  if (!show && selected_ == root_.get()) selected_ = nullptr;
  OnItemsChanged(nullptr);
  Actualise();
}

void YTreeControl::SetItemHeight(int32_t height) {
  const YControlLock lock(*this);
  if (height == itemHeight_) return;
  itemHeight_ = height;
  // From now on `AdoptStyleSizes` leaves the height alone.
  styleItemHeight_ = false;
  Actualise();
}

/// What is about to be removed must not be found any more.
void YTreeControl::OnItemsChanged(const YTreeControlItem* removed) {
  const YControlLock lock(*this);
  // `rowsValid_` is true here only if the rows were built since the last change. Ten items added
  // in a row therefore post one event at most; the next is posted after `GetRows` has run again.
  rows_.clear();
  // Many changes in a row are followed once.
  if (std::exchange(rowsValid_, false)) onItemsChange_.AddPending({this});
  if (removed) {
    // These events hold bare item pointers. The test climbs parent links, so it has to run while
    // the subtree is still attached.
    const auto goes = [&](const auto& event) { return event.item->IsWithin(*removed); };
    OnItemCheck.CancelPending(goes);
    OnItemOpen.CancelPending(goes);
    // Null when the root itself goes, which leaves both the selection and the top item empty.
    YTreeControlItem* const above = removed->parent_;
    // The selection passes to the parent, or to nothing if that is the hidden root. No
    // `OnSelectionChange` is posted for this.
    if (selected_ && selected_->IsWithin(*removed))
      selected_ = above == root_.get() && !showRoot_ ? nullptr : above;
    if (topItem_ && topItem_->IsWithin(*removed)) {
      // The next sibling moves up into the freed row, so the view stays where it was. Only when
      // there is none does the parent take over.
      YTreeControlItem* const next = removed->GetNextSibling();
      topItem_ = next ? next : above;
    }
  }
  Invalidate();
}

// ---- The items that are shown

const std::vector<YTreeControlItem*>& YTreeControl::GetRows() const {
  // The list is built on demand and kept until `OnItemsChanged` drops it. Without a root it stays
  // empty and isn't marked valid.
  if (!rowsValid_ && root_) {
    rows_.clear();
    // The first column shown has depth 1 in both cases: the root itself if it is shown, otherwise
    // its children, with the hidden root at 0.
    AddRows(*root_, showRoot_ ? 1 : 0);
    rowsValid_ = true;
  }
  return rows_;
}

// Goes depth first, a parent before its children, which gives the order from top to bottom. Items
// inside closed ones aren't visited and keep an old row and depth.
void YTreeControl::AddRows(YTreeControlItem& item, int32_t depth) const {
  item.depth_ = depth;
  const bool isHiddenRoot = &item == root_.get() && !showRoot_;
  if (!isHiddenRoot) {
    item.row_ = static_cast<int32_t>(rows_.size());
    rows_.push_back(&item);
  }
  // A hidden root lets its children through even when its own bit says closed, as there would be
  // no row to open it with.
  if (!item.IsOpen() && !isHiddenRoot) return;
  for (const auto& child : item.children_) AddRows(*child, depth + 1);
}

YTreeControlItem* YTreeControl::GetItemAtIndex(int32_t index) const {
  const YSharedControlLock lock(*this);
  const auto& rows = GetRows();
  return index >= 0 && index < static_cast<int32_t>(rows.size()) ? rows[index] : nullptr;
}

YTreeControlItem* YTreeControl::GetLastItem() const {
  const YSharedControlLock lock(*this);
  return GetRows().empty() ? nullptr : rows_.back();
}

int32_t YTreeControl::GetItemIndex(const YTreeControlItem* item) const {
  const YSharedControlLock lock(*this);
  GetRows();  // numbers the items
  // The stored row may date from an earlier list. If an item had row 4 before its parent was
  // closed, row 4 now holds another item or none, and the comparison gives -1.
  return item && GetItemAtIndex(item->row_) == item ? item->row_ : -1;
}

YTreeControlItem* YTreeControl::GetNextVisibleItem(const YTreeControlItem& item) const {
  const int32_t index = GetItemIndex(&item);
  // An item that isn't shown has the index -1, and adding 1 would wrongly lead to the first row.
  // Going backwards needs no such check, as -2 is out of range anyway.
  return index < 0 ? nullptr : GetItemAtIndex(index + 1);
}

YTreeControlItem* YTreeControl::GetPreviousVisibleItem(const YTreeControlItem& item) const {
  return GetItemAtIndex(GetItemIndex(&item) - 1);
}

// ---- Changes

void YTreeControl::SelectItem(YTreeControlItem* item, bool notify) {
  // The item must belong to this tree or be null. An empty selection lasts until `UpdateScrolling`
  // next runs on a tree with rows, which then selects the first.
  const YControlLock lock(*this);
  if (item == selected_) return;
  // Both the old and the new row are repainted, as `DrawItem` compares with `selected_`. Null or
  // an item out of view gives an empty rectangle and is skipped.
  InvalidateItem(selected_);
  selected_ = item;
  InvalidateItem(selected_);
  if (notify) OnSelectionChange.AddPending({this});
}

void YTreeControl::ToggleOpen(YTreeControlItem& item) {
  const YControlLock lock(*this);
  if (!item.HasItems()) return;
  if (item.IsOpen()) {
    // Done before closing, while the selected item still has its row to repaint, and before a
    // derived `SetOpen` may drop the children.
    if (selected_ && selected_->IsWithin(item)) SelectItem(&item, true);
    item.SetOpen(false);
  } else {
    item.SetOpen(true);
    // As many of its children as fit, but never without the item itself.
    if (!item.children_.empty()) EnsureVisible(*item.children_.back());
    // With five rows in view and the top at 0, opening the item in row 3 with ten children scrolls
    // to 9 for the last child, then back to 3. With two children the top goes to 1 and stays
    // there.
    EnsureVisible(item);
  }
  Actualise();
  OnItemOpen.AddPending({{this}, &item});
}

void YTreeControl::ToggleCheck(YTreeControlItem& item) {
  const YControlLock lock(*this);
  if (!item.IsEnabled()) return;
  // A check state other than 0 becomes 0, and 0 becomes 1. `SetCheckState` doesn't tell the tree,
  // so the repaint is asked for here.
  item.SetCheckState(item.GetCheckState() == 0);
  InvalidateItem(&item);
  OnItemCheck.AddPending({{this}, &item});
}

// ---- Scrolling

int32_t YTreeControl::GetRowHeight() const {
  // At least 1, because the height is used as a divisor for visible rows, hit tests and painting.
  return std::max(1, GetStyle().ScaleY(itemHeight_));
}

int32_t YTreeControl::GetVisibleRows() const {
  // Rounds down: a height of 105 with rows of 20 counts as 5, and the strip of 5 below is a row
  // that is cut off.
  return clientRect.Height() / GetRowHeight();
}

/// No row is left empty as long as there are items above.
int32_t YTreeControl::ClampTop(int32_t index) const {
  const auto count = static_cast<int32_t>(GetRows().size());
  // With 10 items and 4 visible rows the top is at most 6. With 3 items the inner maximum keeps
  // the upper bound at 0, which also keeps the range valid for `clamp`.
  return std::clamp(index, 0, std::max(0, count - GetVisibleRows()));
}

int32_t YTreeControl::GetTop() const {
  const YTreeControlItem* item = topItem_;
  // An item that was closed stands for those in it.
  while (item && GetItemIndex(item) < 0) item = item->parent_;
  // If nothing on the way up has a row, the index is -1 and is clamped to 0.
  return ClampTop(GetItemIndex(item));
}

void YTreeControl::UpdateScrolling() {
  const YControlLock lock(*this);
  // Without a height no row fits, so the selection and the top item are left for a later layout.
  if (clientRect.Height() < 1) return;
  const bool selectsFirst = !selected_;
  if (selectsFirst) selected_ = GetFirstItem();
  // Replaces a top item that is hidden or clamped away by the one that really stands in the
  // uppermost row.
  topItem_ = GetTopItem();
  // The selected item is brought into view if it was just chosen here or the control isn't laid
  // out yet. Otherwise the user's scroll position is respected.
  if (selected_ && (selectsFirst || !laidOut)) EnsureVisible(*selected_);
  UpdateScrollBar();
}

void YTreeControl::UpdateScrollBar() {
  scrollBar_.SetParameters(0, static_cast<int32_t>(GetRows().size()) - 1, GetTop(),
                           GetVisibleRows());
}

void YTreeControl::OnScrollBarChange(const YOnNotifyParams&) {
  const YControlLock lock(*this);
  ScrollTo(scrollBar_.position);
}

void YTreeControl::ScrollTo(int32_t index) {
  const int32_t before = GetTop();
  topItem_ = GetItemAtIndex(ClampTop(index));
  // Ends the round trip with the scroll bar: should `UpdateScrollBar` make it report a change, the
  // top is already where it asks for.
  if (GetTop() == before) return;
  UpdateScrollBar();
  Invalidate();
  OnTopItemChange.AddPending({this});
}

void YTreeControl::Reveal(YTreeControlItem& item) {
  for (YTreeControlItem* above = item.parent_; above; above = above->parent_) above->SetOpen(true);
}

void YTreeControl::SetTopItem(YTreeControlItem& item) {
  const YControlLock lock(*this);
  // Opening the parents changes the rows, so the index is read afterwards.
  Reveal(item);
  if (const int32_t index = GetItemIndex(&item); index >= 0) ScrollTo(index);
}

void YTreeControl::EnsureVisible(YTreeControlItem& item) {
  const YControlLock lock(*this);
  Reveal(item);
  // Read after `Reveal`, which may have given the item a row or moved it.
  const int32_t index = GetItemIndex(&item);
  const int32_t rows = GetVisibleRows();
  // The first layout shows the selected item.
  if (!rootWindow->shown || index < 0 || rows < 1) return;
  // Moves the top as little as possible. With 5 rows and index 12, a top of 3 becomes 8, a top of
  // 20 becomes 12, and a top of 10 stays. The range is valid because there is at least one row.
  ScrollTo(std::clamp(GetTop(), index - rows + 1, index));
}

// ---- Where things stand

YRect YTreeControl::GetItemRect(const YTreeControlItem* item) const {
  const YSharedControlLock lock(*this);
  const int32_t row = GetItemIndex(item) - GetTop();
  // The row equal to the number of visible rows is let through, since it may be partly in view at
  // the bottom.
  if (row < 0 || row > GetVisibleRows() || GetItemIndex(item) < 0) return {};
  const int32_t height = GetRowHeight();
  return YRect::At(clientRect.TopLeft() + YPoint{0, row * height}, {clientRect.Width(), height});
}

void YTreeControl::InvalidateItem(const YTreeControlItem* item) {
  const YRect rect = GetItemRect(item) & clientRect;
  if (!rect.IsEmpty()) InvalidateRect(rect);
}

// Uses the depth that `AddRows` stored, so the rows must have been built and the item be shown.
int32_t YTreeControl::GetContentLeft(const YTreeControlItem& item) const {
  YStyle& style = GetStyle();
  return clientRect.left + style.ScaleX(kMargin) + item.depth_ * style.ScaleX(kIndent);
}

YRect YTreeControl::GetCheckBoxRect(const YTreeControlItem& item) const {
  const YRect row = GetItemRect(&item);
  if (row.IsEmpty()) return row;
  const int32_t size = GetStyle().GetStdSize(YStdSize::TreeItemCheckBoxSize);
  // Centred in the row: with a top of 40, a height of 20 and a box of 13, it begins at 40 + 10 - 6
  // = 44. `DrawItem` works out the same place.
  return YRect::At({GetContentLeft(item), row.top + row.Height() / 2 - size / 2}, {size, size});
}

YTreeControl::Hit YTreeControl::HitTest(YPoint point) const {
  const YSharedControlLock lock(*this);
  if (!clientRect.Contains(point)) return {};
  YTreeControlItem* const item =
      GetItemAtIndex(GetTop() + (point.y - clientRect.top) / GetRowHeight());
  if (!item) return {};
  const int32_t left = GetContentLeft(*item);
  const int32_t checkBox = GetStyle().GetStdSize(YStdSize::TreeItemCheckBoxSize);
  // The box counts over the full height of the row. It is tested before the expander because the
  // two zones share the point at `left`.
  if (itemChecks && item->HasCheckBox() && point.x >= left && point.x <= left + checkBox)
    return {item, Part::CheckBox};
  // The whole column to the left of the content opens and closes the item, not just the drawn
  // expander.
  if (item->HasItems() && point.x >= left - GetStyle().ScaleX(kIndent) && point.x <= left)
    return {item, Part::Expander};
  return {item, Part::Row};
}

// ---- Layout and painting

YPoint YTreeControl::GetContentSize() {
  return {0, GetListHeight(minVisibleRows, GetRowHeight())};
}

void YTreeControl::AdoptStyleSizes() {
  YControl::AdoptStyleSizes();
  if (styleItemHeight_) itemHeight_ = GetStyle().GetStdSize(YStdSize::TreeItemHeight);
}

void YTreeControl::ApplyLayout() {
  const YControlLock lock(*this);
  // The scrolling is worked out from `clientRect`, so it follows the layout of the base class.
  YControl::ApplyLayout();
  UpdateScrolling();
}

void YTreeControl::Actualise() {
  const YControlLock lock(*this);
  // Until the window is shown, `ApplyLayout` is what brings the scrolling up to date.
  if (!rootWindow->shown) return;
  UpdateScrolling();
  Invalidate();
}

void YTreeControl::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  const YDrawerClipGuard guard(drawer, clientRect);
  const YRect clip = drawer.GetClipRect();
  if (clip.IsEmpty()) return;
  const int32_t height = GetRowHeight();
  const int32_t top = GetTop();
  // Only rows that touch the clip are drawn. With rows of 20, a clip from 30 to 70 below the top
  // edge covers rows 1 to 3.
  const int32_t last = (clip.bottom - clientRect.top) / height;
  for (int32_t row = (clip.top - clientRect.top) / height; row <= last; ++row) {
    const YTreeControlItem* const item = GetItemAtIndex(top + row);
    if (!item) return;
    const YPoint place = clientRect.TopLeft() + YPoint{0, row * height};
    const YRect rect = YRect::At(place, {clientRect.Width(), height});
    // Keeps content that is higher than its row from running into the neighbours.
    const YDrawerClipGuard rowClip(drawer, rect);
    DrawItem(drawer, {rect.left + 2, rect.top, rect.right - 2, rect.bottom}, *item);
  }
}

void YTreeControl::DrawItem(YDrawer& drawer, const YRect& row, const YTreeControlItem& item) const {
  const uint8_t treeState = drawer.GetState();
  const bool isSelected = &item == selected_;
  uint8_t state = item.flags;
  // A disabled item doesn't get the selected state, but the style still learns through
  // `isSelected` that it is the selected one.
  if (isSelected && item.IsEnabled()) state |= YItemSelected;
  YStyle& style = GetStyle();
  style.DrawItemBackground(*this, drawer, row, state, isSelected);
  DrawLines(drawer, row, item);
  // Comes after the background and the lines, so it affects just the check box and the content.
  // The drawer is shared with the rows that follow, hence the restored state at the end.
  if (!item.IsEnabled()) drawer.SetState(treeState & static_cast<uint8_t>(~YDrawEnabled));
  YRect contentRect = row;
  contentRect.left = GetContentLeft(item);
  if (itemChecks && item.HasCheckBox()) {
    const int32_t size = style.GetStdSize(YStdSize::TreeItemCheckBoxSize);
    const YRect box =
        YRect::At({contentRect.left, row.top + row.Height() / 2 - size / 2}, {size, size});
    style.DrawCheckBoxIcon(*this, drawer, box, state);
    contentRect.left = box.right + style.ScaleX(kCheckGap);
  }
  if (const YContentDataRef shown = item.GetContent()) shown->DrawContent(drawer, contentRect);
  drawer.SetState(treeState);
}

/// Each item has a line down to its next sibling, in the column of its parent, and one to its own
/// content.
void YTreeControl::DrawLines(YDrawer& drawer, const YRect& row,
                             const YTreeControlItem& item) const {
  YStyle& style = GetStyle();
  const int32_t middle = (row.top + row.bottom) / 2;
  const int32_t contentLeft = GetContentLeft(item);
  const int32_t indent = style.ScaleX(kIndent);
  int32_t x = contentLeft - indent + style.ScaleX(kLineOffset);
  const bool isFirst = GetItemIndex(&item) == 0;
  const bool isLast = !item.GetNextSibling();
  // The line starts in the middle of the first row and ends in the middle for a last sibling. A
  // shown root is both, so it has no vertical line.
  if (!isFirst || !isLast) {
    style.DrawTreeLine(*this, drawer, {x, isFirst ? middle : row.top},
                       {x, isLast ? middle : row.bottom});
  }
  style.DrawTreeLine(*this, drawer, {x, middle}, {contentLeft - style.ScaleX(kLineGap), middle});
  if (item.HasItems()) {
    const int32_t size = style.ScaleX(kExpanderSize);
    const YPoint corner = {x - size / 2, middle - size / 2};
    style.DrawTreeExpander(*this, drawer, {corner.x, corner.y, corner.x + size, corner.y + size},
                           item.IsOpen());
  }
  // Steps one column to the left per ancestor. A line passes through where that ancestor has a
  // sibling further down, joining the two across the rows between them.
  for (const YTreeControlItem* above = item.parent_; above; above = above->parent_) {
    x -= indent;
    if (above->GetNextSibling()) style.DrawTreeLine(*this, drawer, {x, row.top}, {x, row.bottom});
  }
}

YStdCursor YTreeControl::GetPointerShape(YPoint point, YCursor*& cursor) const {
  const Part part = HitTest(point).part;
  if (part == Part::CheckBox || part == Part::Expander) return YStdCursor::Link;
  return YControl::GetPointerShape(point, cursor);
}

// ---- Input

bool YTreeControl::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  if (!root_) return YControl::HandleEvent(event);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    case YSystemEvent::LeftDoubleClick:
      return HandlePress(event);
    case YSystemEvent::MouseWheel:
      return HandleWheel(event);
    case YSystemEvent::KeyDown:
      return HandleKeyDown(event);
    case YSystemEvent::KeyUp:
      // Takes the release of the navigation keys that `HandleKeyDown` handles. Left and right are
      // left out because their presses go to the base class, too. This relies on the codes from
      // space to down lying next to each other.
      if (event.keyCode != YKeyLeft && event.keyCode != YKeyRight && event.keyCode >= YKeySpace &&
          event.keyCode <= YKeyDown)
        return true;
      break;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

bool YTreeControl::HandlePress(const YSystemEvent& event) {
  const YPoint point = ToLocal(event.position);
  if (!clientRect.Contains(point)) return YControl::HandleEvent(event);
  const Hit hit = HitTest(point);
  if (hit.part == Part::CheckBox) {
    ToggleCheck(*hit.item);
  } else if (hit.part == Part::Expander) {
    ToggleOpen(*hit.item);
  } else if (hit.item) {
    SelectItem(hit.item, true);
    // Check boxes and expanders take a double click as one more press, so quick clicks there
    // toggle again.
    if (event.kind == YSystemEvent::LeftDoubleClick) ToggleOpen(*hit.item);
  }
  return true;
}

bool YTreeControl::HandleWheel(const YSystemEvent& event) {
  // If there is nothing to scroll with, the wheel moves the selection by one item, however many
  // notches were counted.
  if (scrollBar_.IsVisibleOnScreen()) return scrollBar_.HandleEvent(event);
  const int32_t notches = YCountNotches(event);
  if (selected_ && notches != 0)
    Step(notches > 0 ? GetPreviousVisibleItem(*selected_) : GetNextVisibleItem(*selected_));
  return true;
}

void YTreeControl::Step(YTreeControlItem* target) {
  if (!target) return;
  SelectItem(target, true);
  EnsureVisible(*target);
}

void YTreeControl::StepPage(int32_t direction) {
  const int32_t index = GetItemIndex(selected_) + direction * GetVisibleRows();
  const int32_t last = static_cast<int32_t>(GetRows().size()) - 1;
  // With 8 items, 5 visible rows and the selection at 6, a page down aims at 11 and is clamped to
  // 7. The inner maximum keeps the range valid for an empty list.
  SelectItem(GetItemAtIndex(std::clamp(index, 0, std::max(0, last))));
  if (selected_) EnsureVisible(*selected_);
  // Posted here rather than by `SelectItem`, so it also comes when the selection was already at
  // the end.
  OnSelectionChange.AddPending({this});
}

bool YTreeControl::HandleKeyDown(const YSystemEvent& event) {
  switch (event.keyCode) {
    case YKeySpace:
      if (selected_ && itemChecks && selected_->HasCheckBox()) {
        ToggleCheck(*selected_);
        return true;
      }
      // Without a check box to toggle, space opens and closes like enter.
      [[fallthrough]];
    case YKeyEnter:
      if (selected_) ToggleOpen(*selected_);
      return true;
    case YKeyPageUp:
    case YKeyPageDown:
      if (selected_) StepPage(event.keyCode == YKeyPageUp ? -1 : 1);
      return true;
    case YKeyHome:
      Step(GetFirstItem());
      return true;
    case YKeyEnd:
      Step(GetLastItem());
      return true;
    case YKeyUp:
      if (selected_) Step(GetPreviousVisibleItem(*selected_));
      return true;
    case YKeyDown:
      if (selected_) Step(GetNextVisibleItem(*selected_));
      return true;
    default:
      return YControl::HandleEvent(event);
  }
}

// ---- Properties and help

void YTreeControl::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const auto read = [&](const YString& key, int32_t present) {
    return GetNumberAttribute(element, key, present);
  };
  SetShowRoot(read("showroot", showRoot_) != 0);
  itemChecks = read("itemchecks", itemChecks) != 0;
  // If the attribute is missing, the present height comes back and `SetItemHeight` leaves early,
  // so the height goes on following the style.
  SetItemHeight(GetSizeAttribute(element, "itemheight", itemHeight_));
  minVisibleRows = GetSizeAttribute(element, "minvisiblerows", minVisibleRows);
  LoadItems(element);
}

void YTreeControl::LoadItems(const YXMLItem& element) {
  auto root = std::make_unique<YTreeControlItem>(YContentDataRef::FromText({}));
  const YXMLItem* const item = element.FindSubItem("item");
  YTreeControlItem* const marked = item ? LoadItem(*root, *item) : nullptr;
  // The selection comes after this, because `SetRoot` clears it.
  SetRoot(std::move(root));
  if (marked) SelectItem(marked);
}

void YTreeControl::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
      "will be checked/unchecked.",
      "<control>Mouse-wheel</control> scrolls the view.",
      "<control>Up</control> and <control>down</control> arrow "
      "keys, <control>page-up</control> and <control>page-down</control> move the selection.",
      "<control>Enter</control> opens/closes selected item.",
      "<control>Space</control> checks or unchecks selected item.",
      "<control>Home</control> key selects the topmost item, <control>End</control> selects the "
      "last one."};
  YControl::GetHelpDescription(item);
  YWriteHelp({"Tree-control", nullptr, kLines}, item);
}

// ---- Saved state: items are known by the texts on the way to them

bool YTreeControl::SaveState(YXMLItem& item) {
  const YSharedControlLock lock(*this);
  item.ClearAttributes();
  item.SetText({});
  item.ClearSubItems();
  bool saved = YControl::SaveState(item);
  if (!root_) return saved;
  saved |= StoreItemPath(selected_, item, "selected");
  saved |= StoreItemPath(GetTopItem(), item, "firstvisible");
  // The children of a hidden root are shown whatever its bit says, so it is saved as open.
  if (!showRoot_) root_->SetOpen(true);
  item.SetAttributeInt(kTellsClosed, 1);
  // The call stands before `saved`; the other way round, `||` would skip storing the items once
  // something had been saved.
  return StoreItemState(*root_, item) || saved;
}

bool YTreeControl::StoreItemPath(const YTreeControlItem* item, YXMLItem& element,
                                 const YString& key) const {
  if (!item) return false;
  std::vector<YString> texts;
  // Stops below the root, which isn't part of the path. If the root itself is selected, the path
  // is empty, and `LoadItemPath` reads that as the root.
  for (; item->parent_; item = item->parent_) {
    if (const YString text = item->GetText(); !text.IsEmpty()) texts.push_back(text);
  }
  YXMLItem& path = element.AddSubItem(key);
  // The texts were gathered from the item upwards and are written in reverse, so that a reader can
  // go down from the root.
  for (auto text = texts.rbegin(); text != texts.rend(); ++text)
    path.AddSubItem("item").SetAttribute("id", *text);
  return !texts.empty();
}

/// Closed items are told, too, so that those that come later are known as new.
bool YTreeControl::StoreItemState(const YTreeControlItem& item, YXMLItem& element) const {
  // An item that is closed, has no children and isn't checked leaves nothing behind, unless a
  // derived class stores more.
  bool stored = item.IsOpen() || !item.children_.empty();
  if (stored) element.SetAttributeInt("open", item.IsOpen());
  if (itemChecks && item.GetCheckState() != 0) {
    element.SetAttributeInt("check", 1);
    stored = true;
  }
  for (const auto& child : item.children_) {
    const YString text = child->GetText();
    if (text.IsEmpty()) continue;
    YXMLItem& childElement = element.AddSubItem("item");
    // The element has to exist before the child can write into it, so it is added first and
    // removed again if nothing came of it.
    if (StoreItemState(*child, childElement)) {
      childElement.SetAttribute("id", text);
      stored = true;
    } else {
      childElement.Remove();
    }
  }
  return stored;
}

void YTreeControl::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  const YControlLock lock(*this);
  if (!root_) return;
  selected_ = topItem_ = nullptr;
  // A state that tells of closed items leaves unmentioned ones as they are, so new items keep
  // their own setting. Without the mark, everything is closed first.
  ClearItemStates(*root_, !item.FindAttribute(kTellsClosed));
  LoadItemState(*root_, item);
  // A root that isn't shown can't be selected: the first item will be.
  const auto find = [&](const YString& key) {
    YTreeControlItem* const found = LoadItemPath(item, key);
    return found == root_.get() && !showRoot_ ? nullptr : found;
  };
  // Follows `LoadItemState`, since opening an item may be what fetches the children on the path.
  // The selection was emptied above, so finding an item posts the event even if it is the same as
  // before.
  SelectItem(find("selected"), true);
  // Set without scrolling, as the height may not be known yet; `GetTop` clamps it when it is used.
  topItem_ = find("firstvisible");
}

void YTreeControl::ClearItemStates(YTreeControlItem& item, bool closes) {
  // Cleared in both cases, because saved states mention checked items only.
  item.SetCheckState(0);
  // A derived `SetOpen` may drop the children, so it runs before the loop over them.
  if (closes) item.SetOpen(false);
  for (const auto& child : item.children_) ClearItemStates(*child, closes);
}

void YTreeControl::LoadItemState(YTreeControlItem& item, const YXMLItem& element) {
  const auto read = [&](const YString& key) {
    return element.GetAttributeOrDefault(key, "0").ToInteger();
  };
  if (itemChecks) item.SetCheckState(static_cast<uint8_t>(read("check") & YItemCheckMask));
  // Comes before the search for children, because items that fetch theirs on opening don't have
  // them until then.
  item.SetOpen(read("open") != 0);
  YXMLItemIterator elements(element, "item");
  while (const YXMLItem* const childElement = elements.Next()) {
    // Items that no longer exist are skipped together with what was saved below them. Of
    // neighbours with the same text, the first is found.
    if (YTreeControlItem* const child =
            item.FindChild(childElement->GetAttributeOrDefault("id", {})))
      LoadItemState(*child, *childElement);
  }
}

/// The deepest item that is still there.
YTreeControlItem* YTreeControl::LoadItemPath(const YXMLItem& element, const YString& key) const {
  YTreeControlItem* found = root_.get();
  const YXMLItem* const path = element.FindSubItem(key);
  if (!path) return found;
  YXMLItemIterator steps(*path, "item");
  while (const YXMLItem* const step = steps.Next()) {
    YTreeControlItem* const child = found->FindChild(step->GetAttributeOrDefault("id", {}));
    // For a path of Presets, Bass and Sub in a tree where Bass is gone, the answer is Presets.
    if (!child) break;
    found = child;
  }
  return found;
}
