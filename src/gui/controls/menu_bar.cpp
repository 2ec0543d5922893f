/*
 * Keeps a row of entries, paints them and turns mouse, key and focus events into one highlighted
 * index and one open menu. HandleEvent and its helpers first set `open_` where needed and then
 * call SetCurrentItem, which closes the menu of the entry that is left and opens that of the new
 * one. The end of a menu comes back as a MenuResult event. Painting, hit testing and menu
 * placement share GetItemRect, which adds up the sizes stored by MeasureItems, so measuring has to
 * come first.
 */
#include "gui/controls/menu_bar.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"

// Without this, an entry whose menu is deleted first would keep a dangling `menu_`, and ~Item
// would reach into it.
struct YMenuBar::Item::Link : YObject {
  static constexpr int32_t kKey = 'M' << 24 | 'b' << 16 | 'I' << 8 | 'C';
  explicit Link(Item& itemLinked) : item(itemLinked) {}
  ~Link() override { item.menu_ = nullptr; }
  Item& item;
};

YMenuBar::Item::Item(YContentDataRef itemContent, YMenu* itemMenu)
    : content(std::move(itemContent)), menu_(itemMenu) {
  // Content may be null; measuring and painting skip such an entry.
  if (content) content.MakeUnique().alignment = YAlignCenter;
  if (menu_) menu_->attachments.InsertSlot(Link::kKey, std::make_unique<Link>(*this));
}

// The delegated constructor runs first, so `itemMenu.get()` is read and the link is set before
// ownership moves.
YMenuBar::Item::Item(YContentDataRef itemContent, std::unique_ptr<YMenu> itemMenu)
    : Item(std::move(itemContent), itemMenu.get()) {
  ownedMenu_ = std::move(itemMenu);
}

// Runs before the members are destroyed, so an owned menu is still alive here. With a menu owned
// elsewhere, a link left behind would later write into a deleted entry.
YMenuBar::Item::~Item() {
  if (menu_) menu_->attachments.RemoveSlot(Link::kKey);
}

YMenuBar::YMenuBar(YControl* parentControl, const YString& name) : YControl(parentControl, name) {
  controlType = YControlType::MenuBar;
  layoutRatioY = 0;
  showsInputState = true;
  ApplyStyleDefaultSize();
}

// Takes ownership. The reference stays valid when further entries are added, because the vector
// moves only the pointers.
YMenuBar::Item& YMenuBar::AddItem(std::unique_ptr<Item> item) {
  const YControlLock lock(*this);
  items_.push_back(std::move(item));
  Refresh();
  return *items_.back();
}

void YMenuBar::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  YXMLItemIterator elements(element, "item");
  while (const YXMLItem* const item = elements.Next()) {
    YContentData content;
    content.textLayout = YTextCaption;
    content.Load(*item);
    AddItem(std::make_unique<Item>(YContentDataRef(std::move(content)), YMenu::LoadFrom(*item)));
  }
}

// Gives null for -1 and for an index past the end, so results of GetItemAt and `current_` can be
// passed unchecked.
YMenuBar::Item* YMenuBar::GetItem(int32_t index) const {
  return index >= 0 && index < static_cast<int32_t>(items_.size()) ? items_[index].get() : nullptr;
}

// A disabled entry counts as having no menu, so the keys can highlight it without opening
// anything.
YMenu* YMenuBar::GetMenuOf(int32_t index) const {
  const Item* const item = GetItem(index);
  return item && item->enabled ? item->menu_ : nullptr;
}

// ---- Where the entries stand

void YMenuBar::MeasureItems(int32_t height) {
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  for (const auto& item : items_) {
    if (!item->content) continue;
    item->size_ = item->content->Measure(*drawer);
    // Only content lower than the bar whose width depends on the height is measured again, and it
    // never gets narrower. With height 30, a natural size of 50 x 18 and a width of 70 for that
    // height, the result is 70 x 30; a width of 40 would give 50 x 30.
    if (item->size_.y >= height || !item->content->IsWidthDependent()) continue;
    item->size_ = {std::max(item->size_.x, item->content->MeasureWidthForHeight(*drawer, height)),
                   height};
  }
}

YPoint YMenuBar::GetContentSize() {
  const YControlLock lock(*this);
  if (items_.empty()) return {};
  // Height 0 leaves the natural sizes in place. ApplyLayout measures again with the real height.
  MeasureItems(0);
  // Rectangles include their right edge, hence the + 1.
  YPoint size = {GetItemRect(static_cast<int32_t>(items_.size()) - 1).right + 1 - clientRect.left,
                 0};
  for (const auto& item : items_) size.y = std::max(size.y, item->size_.y);
  return size;
}

/// Neighbours overlap, so that slanted edges fit into each other.
YRect YMenuBar::GetItemRect(int32_t index) const {
  const YSharedControlLock lock(*this);
  YStyle& style = GetStyle();
  const int32_t borders =
      style.GetStdSize(YStdSize::MenuBarLeftSize) + style.GetStdSize(YStdSize::MenuBarRightSize);
  YRect rect = clientRect;
  // The entries before `index` must exist. With widths 50 and 40, borders of 12 together and an
  // overlap of 4, the second entry starts at 50 + 12 - 4 = 58 and ends at 109, while the first
  // ends at 61. For -1 the whole client rectangle is returned.
  for (int32_t i = 0; i < index; ++i)
    rect.left += items_[i]->size_.x + borders - style.GetStdSize(YStdSize::MenuBarOverlapSize);
  if (const Item* const item = GetItem(index)) rect.right = rect.left + item->size_.x + borders - 1;
  return rect;
}

// Where two entries overlap, the left one is found first and wins.
int32_t YMenuBar::GetItemAt(int32_t x) const {
  for (int32_t i = 0; i < static_cast<int32_t>(items_.size()); ++i) {
    const YRect rect = GetItemRect(i);
    if (x >= rect.left && x <= rect.right) return i;
  }
  return -1;
}

void YMenuBar::ApplyLayout() {
  const YControlLock lock(*this);
  YControl::ApplyLayout();
  MeasureItems(clientRect.Height());
}

// ---- Painting

void YMenuBar::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  for (int32_t i = 0; i < static_cast<int32_t>(items_.size()); ++i) {
    if (i != current_) DrawItem(drawer, i);
  }
  if (GetItem(current_)) DrawItem(drawer, current_);  // over its neighbours
}

void YMenuBar::DrawItem(YDrawer& drawer, int32_t index) const {
  const Item& item = *items_[index];
  YRect rect = GetItemRect(index);
  rect.top = 0;
  rect.bottom = GetEffectiveSize().y - 1;
  const YDrawerClipGuard clip(drawer, {std::max(rect.left, clientRect.left), rect.top,
                                       std::min(rect.right, clientRect.right), rect.bottom});
  YStyle& style = GetStyle();
  style.DrawMenuBarItem(*this, drawer, rect, index == current_, item.enabled);
  if (!item.content) return;
  rect.left += style.GetStdSize(YStdSize::MenuBarLeftSize);
  rect.right -= style.GetStdSize(YStdSize::MenuBarRightSize);
  // The drawer goes on to other entries, so the state is put back after the content of a disabled
  // one.
  const uint8_t state = drawer.GetState();
  if (!item.enabled) drawer.SetState(state & static_cast<uint8_t>(~YDrawEnabled));
  item.content->DrawContent(drawer, rect);
  drawer.SetState(state);
}

YStdCursor YMenuBar::GetPointerShape(YPoint point, YCursor*& cursor) const {
  const YSharedControlLock lock(*this);
  const Item* const item = GetItem(GetItemAt(point.x));
  return item && item->enabled ? YStdCursor::Link : YControl::GetPointerShape(point, cursor);
}

// ---- Menus

void YMenuBar::SetCurrentItem(int32_t index) {
  const YControlLock lock(*this);
  const bool changes = index != current_;
  // Must be read before `current_` changes, or the old menu would stay open. A call with the
  // unchanged index is useful too: it opens or dismisses the menu to match `open_`, without a
  // notification.
  YMenu* const shown = GetMenuOf(current_);
  if (shown && shown->IsOpen() && (changes || !open_)) shown->Dismiss();
  if (changes) {
    current_ = index;
    Invalidate();
    PostNotify();
  }
  if (open_) OpenMenu();
  // The bar hears the mouse although the menu has the focus.
  clicksWhileInactive = open_;
}

/// Right below the entry.
void YMenuBar::OpenMenu() {
  YMenu* const menu = GetMenuOf(current_);
  // Each mouse move over an entry whose menu is open ends here.
  if (!menu || menu->IsOpen()) return;
  const YRect window = YWindows::GetInstance()->GetWindowSystem().GetRectangle(*rootWindow);
  menu->ShowForMenuBar(window.TopLeft() + GetAbsolutePosition() +
                           YPoint{GetItemRect(current_).left, GetEffectiveSize().y},
                       *this);
}

// ---- Input

bool YMenuBar::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  const int32_t last = static_cast<int32_t>(items_.size()) - 1;
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    case YSystemEvent::MouseMove:
      return HandlePointer(event);
    case YSystemEvent::MouseLeave:
      // The highlight stays while menus are open or the bar has the focus, since the keys start
      // from it.
      if (!open_ && Window().focusedControl != this) SetCurrentItem(-1);
      break;
    case YSystemEvent::KeyDown:
      if (event.keyCode == YKeyEnter) {
        open_ = true;
        SetCurrentItem(current_);
        return true;
      }
      if (event.keyCode == YKeyLeft || event.keyCode == YKeyRight) {
        const int32_t step = event.keyCode == YKeyLeft ? -1 : 1;
        // Stops at both ends instead of wrapping; from -1 either key leads to 0. Without entries
        // `last` is -1, and std::clamp needs an upper bound not below the lower one.
        SetCurrentItem(std::clamp(current_ + step, 0, std::max(0, last)));
        return true;
      }
      break;
    case YSystemEvent::KeyUp:
      if (event.keyCode == YKeyEnter || event.keyCode == YKeyLeft || event.keyCode == YKeyRight)
        return true;
      break;
    case YSystemEvent::FocusGot:
      if (current_ < 0 && last >= 0) SetCurrentItem(0);
      break;
    case YSystemEvent::FocusLost:
      open_ = false;
      SetCurrentItem(-1);
      break;
    case YSystemEvent::MenuResult:
      return HandleMenuResult(event);
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

bool YMenuBar::HandlePointer(const YSystemEvent& event) {
  const int32_t index = GetItemAt(ToLocal(event.position).x);
  if (event.kind == YSystemEvent::LeftButtonDown) {
    Item* const item = GetItem(index);
    // An entry without a menu is itself the choice: the bar closes and both events are posted,
    // OnMenu with a null menu. A disabled one takes the press and posts nothing.
    if (item && !item->menu_) {
      open_ = false;
      SetCurrentItem(-1);
      if (!item->enabled) return true;
      item->OnClick.AddPending({item});
      OnMenu.AddPending({{this}, nullptr, item});
      return true;
    }
    open_ = !open_;
  }
  SetCurrentItem(index);
  return true;
}

bool YMenuBar::HandleMenuResult(const YSystemEvent& event) {
  open_ = false;
  const bool chosen = event.result != static_cast<int32_t>(YModalValue::Cancel);
  auto& menu = static_cast<YMenu&>(*event.other);
  if (chosen) OnMenu.AddPending({{this}, &menu, menu.GetChosenItem()});
  // After a cancel the entry stays highlighted with its menu closed; after a choice nothing is
  // highlighted.
  SetCurrentItem(chosen ? -1 : current_);
  rootWindow->ActivateWindow();
  return true;
}
