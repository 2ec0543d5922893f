/*
 * Lays the choices out as cells across the client area and keeps the index of the selected one.
 * Clicks, arrow keys and restored state all go through SetValueVariable, which limits the index,
 * hands it to the edited value and repaints. Actualise goes the other way and takes the index from
 * the value. Painting and hit testing both use GetItemRect, so what is drawn is what is hit.
 */
#include "gui/controls/selector.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"

YSelector::YSelector(YControl* parentControl, const YString& name, YEditedValue value)
    : YControl(parentControl, name) {
  controlType = YControlType::NoBackground;
  showsInputState = true;
  SetValue(std::move(value));
}

void YSelector::SetValue(YEditedValue value) {
  const YControlLock lock(*this);
  items_.clear();
  value_ = std::move(value);
  if (value_) {
    // A value with more than kMostChoices gets no cells at all, rather than the first few.
    const int32_t count = value_->GetCount() > YValue::kMostChoices ? 0 : value_->GetCount();
    for (int32_t i = 0; i < count; ++i)
      AddItem(YContentDataRef::FromText(value_->GetContentAtIndex(i)));
    // Only after the items are in place: Limit works with their number, and with none it would
    // turn any index into 0.
    selected_.Set(Limit(value_->GetIndex()));
  }
  Refresh();
}

void YSelector::AddItem(const YContentDataRef& content) {
  // SetValue calls this with its own lock held, so the lock has to allow nesting.
  const YControlLock lock(*this);
  items_.push_back(content);
  items_.back().MakeUnique().alignment = YAlignCenter;
}

void YSelector::SetValueVariable(const YVariableRef<int32_t>& selected, bool notify) {
  const YControlLock lock(*this);
  if (!selected_.Follow(selected)) return;
  // The limited index is written back: with three choices, 5 becomes 2. With no choices it becomes
  // 0, which then names no item.
  selected_.Set(Limit(selected_.Get()));
  if (value_) value_->SetIndex(selected_.Get());
  Invalidate();
  if (notify) PostNotify();
}

void YSelector::Actualise() {
  const YControlLock lock(*this);
  if (value_) selected_.Set(Limit(value_->GetIndex()));
  Invalidate();
}

void YSelector::ApplyLayout() {
  // Lets each layout pick up an index that was changed in the value itself.
  Actualise();
  YControl::ApplyLayout();
}

// ---- Cells

/// What can't be shared out evenly goes to the last cells.
YRect YSelector::GetItemRect(int32_t index) const {
  const YSharedControlLock lock(*this);
  // The loop below has no end of its own; this check makes sure that it reaches `index` and never
  // divides by zero.
  if (index < 0 || index >= GetCount()) return {};
  YRect rect = clientRect;
  for (int32_t i = 0;; ++i) {
    // Divides what is left by the cells still to come. 100 units for three cells give 33, then 67
    // / 2 = 33, then 34. Right edges are inclusive, hence the + 1 and - 1.
    const int32_t width = (clientRect.right - rect.left + 1) / (GetCount() - i);
    rect.right = rect.left + width - 1;
    if (i == index) return rect;
    rect.left += width;
  }
}

int32_t YSelector::GetItemAt(YPoint point) const {
  const YSharedControlLock lock(*this);
  for (int32_t i = 0; i < GetCount(); ++i) {
    if (GetItemRect(i).Contains(point)) return i;
  }
  return -1;
}

YPoint YSelector::GetContentSize() {
  const YSharedControlLock lock(*this);
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  YPoint largest;
  for (const YContentDataRef& item : items_) {
    const YPoint size = item->Measure(*drawer);
    largest = {std::max(largest.x, size.x), std::max(largest.y, size.y)};
  }
  // Every cell is as wide as the widest item plus 2: widths of 20, 35 and 28 ask for 37 * 3 = 111.
  return {(largest.x + 2) * GetCount(), largest.y + 2};
}

// ---- Look

void YSelector::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  const YColor shape = drawer.GetStdColor(YStdColor::Shape);
  const auto fill = [&](const YRect& rect, uint8_t strength) {
    drawer.FillRectangle(rect, shape.Weakened(strength), YColorOp::AlphaBlend);
  };
  if (Window().focusedControl == this) fill(clientRect, 15);
  for (int32_t i = 0; i < GetCount(); ++i) {
    const YRect rect = GetItemRect(i);
    const bool isSelected = i == selected_.Get();
    // With gradientLook only the selected cell is marked; the cell under the mouse is shaded in
    // the plain look alone.
    if (isSelected && gradientLook) {
      drawer.FillRounded(rect, shape, YColorOp::AlphaBlend, 40);
    } else if (isSelected || (i == hotItem_ && !gradientLook)) {
      fill(rect, isSelected ? 90 : 30);
    }
    const bool inverted = invertColors;
    // Flipped just for this item and put back after drawing, or the following cells would be
    // inverted too.
    if (isSelected && gradientLook) invertColors = !inverted;
    items_[static_cast<size_t>(i)]->DrawContent(drawer, rect);
    invertColors = inverted;
  }
}

// ---- Input

void YSelector::SetHotItem(int32_t index) {
  const YControlLock lock(*this);
  // Repaints only when the mouse has reached another cell, not on each move within one.
  if (std::exchange(hotItem_, index) != index) Invalidate();
}

bool YSelector::HandleEvent(const YSystemEvent& event) {
  const int32_t item = GetItemAt(ToLocal(event.position));
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      // A press beside the cells keeps the selection but still counts as handled.
      if (item >= 0) SetValueVariable(item, true);
      SetHotItem(item);
      return true;
    case YSystemEvent::MouseMove:
      SetHotItem(item);
      return true;
    case YSystemEvent::MouseLeave:
      SetHotItem(-1);
      return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
      if (event.keyCode != YKeyLeft && event.keyCode != YKeyRight) break;
      // Limit stops the selection at both ends instead of wrapping round. The release of an arrow
      // key is consumed without effect.
      if (event.kind == YSystemEvent::KeyDown)
        SetValueVariable(Limit(GetSelected() + (event.keyCode == YKeyLeft ? -1 : 1)), true);
      return true;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

// ---- State

bool YSelector::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  item.SetAttributeInt("selected", GetSelected());
  return true;
}

void YSelector::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  // The choices must be there already, since the stored index is limited to them. Restoring
  // doesn't notify.
  if (const YString* const text = item.FindAttribute("selected"))
    SetValueVariable(Limit(static_cast<int32_t>(text->ToInteger())));
}
