/*
 * Builds menu rows from markup, fits a popup to the screen, and runs it alone, from a menu bar or
 * as a chain of nested menus. Each way of showing a menu goes through `Prepare`, which measures,
 * places and resets it, so links to a parent or a bar are set only afterwards. Neighbours in a
 * chain point at each other through `openSubmenu_` and `parentMenu_`. A choice made anywhere in
 * the chain is stored in the root menu, which then ends them all.
 */
#include "gui/controls/menu.h"

#include <algorithm>

#include "gui/controls/scroll_bar.h"
#include "gui/controls/window_menu.h"
#include "gui/draw/drawer.h"
#include "gui/markup/stml.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"
#include "text/formatter.h"

namespace {

constexpr int32_t kOk = static_cast<int32_t>(YModalValue::Ok);
constexpr int32_t kCancel = static_cast<int32_t>(YModalValue::Cancel);
/// Between a row's content and the arrow of its submenu.
constexpr int32_t kArrowSpace = 12;

YWindowSystem& System() {
  return YWindows::GetInstance()->GetWindowSystem();
}

/// A row with a column for a picture, and a cell of its own for the rest.
YContentDataRef MakeRow(const YString& picture, const YString& cell,
                        const YBitmap* image = nullptr) {
  // `cell` has to bring its own `<td>`; only the picture's cell is written here. That cell stays
  // even when `picture` is empty, which keeps the texts in line.
  auto row = std::make_unique<YSTML>(
      YString("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX "
              "padding=4>") +
      picture + "</td>" + cell + "</tr>");
  // Index 0 is the one that `CreateWithImage` names in its `<img number=0>`, so the two must
  // agree.
  if (image) row->AddImage(0, image);
  YContentDataRef content = YContentDataRef::FromAttachedObject(std::move(row));
  content.MakeUnique().SetBorders({0, 0});
  return content;
}

YString MakePicture(std::optional<YStdIcon> icon) {
  if (!icon) return {};
  return YFormat("<img icon={0} align=center valign=center>", YGetIdentifier(*icon));
}

}  // namespace

std::unique_ptr<YMenuItem> YMenuItem::CreateWithIcon(const YString& text,
                                                     std::optional<YStdIcon> icon, int64_t value) {
  return std::make_unique<YMenuItem>(
      MakeRow(MakePicture(icon), YString("<td valign=center>") + text + "</td>"), value);
}

std::unique_ptr<YMenuItem> YMenuItem::CreateWithDescription(const YString& title,
                                                            const YString& description,
                                                            std::optional<YStdIcon> icon,
                                                            int64_t value) {
  const YString cell = YString("<td valign=center autosize=1><p><b>") + title + "</b><p><s>" +
                       description + "</s></td>";
  return std::make_unique<YMenuItem>(MakeRow(MakePicture(icon), cell), value);
}

std::unique_ptr<YMenuItem> YMenuItem::CreateWithImage(const YString& text, const YBitmap& image,
                                                      int64_t value) {
  return std::make_unique<YMenuItem>(
      MakeRow("<img number=0 align=center valign=center>",
              YString("<td valign=center>") + text + "</td>", &image),
      value);
}

std::unique_ptr<YMenuItem> YMenuItem::CreateSeparator() {
  auto item = std::make_unique<YMenuItem>(
      YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(YString("<hline>"))));
  item->content.MakeUnique().alignment = YAlignLeft;
  // With `enabledItemsOnly` set in the menu, a disabled row can't become the current one.
  item->flags &= static_cast<uint8_t>(~YItemEnabled);
  item->isSeparator = true;
  return item;
}

// Defined here because destroying `ownedSubmenu_` needs the complete type `YMenu`, which is only
// declared ahead of `YMenuItem`.
YMenuItem::~YMenuItem() = default;

void YMenuItem::SetOwnedSubmenu(std::unique_ptr<YMenu> menu) {
  // The plain pointer is taken before the move empties `menu`. Code that runs menus reads
  // `submenu` alone, so it may also be set to a menu that the item doesn't own.
  submenu = menu.get();
  ownedSubmenu_ = std::move(menu);
}

YMenu::YMenu(YControl* owner, const YString& name) : YListBox(nullptr, name) {
  InitializeWindow(owner, {}, {1, 1});
  YMakePopup(*this);
  autoDetectMinimalSize = false;
  fitToMinimum = true;
  enabledItemsOnly = selectOnMove = true;
  savesItemState = false;
  // With `selectOnMove`, pointing at a row is enough to open its submenu, or to close the one of
  // the row left behind.
  OnSelectionChange.AddHandler<&YMenu::OnCurrentItemChange>(*this);
}

std::unique_ptr<YMenu> YMenu::LoadFrom(const YXMLItem& element) {
  // This also ends the recursion with `LoadItem`: an element without "item" elements in it becomes
  // a plain row.
  if (!element.FindSubItem("item")) return nullptr;
  auto menu = std::make_unique<YMenu>(nullptr);
  menu->LoadProperties(element);
  return menu;
}

std::unique_ptr<YListBoxItem> YMenu::LoadItem(const YXMLItem& element) const {
  std::optional<YStdIcon> icon;
  if (const YString* const name = element.FindAttribute("icon"))
    icon = YParseIdentifier<YStdIcon>(*name);
  auto item = YMenuItem::CreateWithIcon(element.GetAttributeOrDefault("text", {}), icon,
                                        element.GetAttributeOrDefault("id", {}).ToInteger());
  if (auto menu = LoadFrom(element)) item->SetOwnedSubmenu(std::move(menu));
  return item;
}

// ---- Size and place

/// The rows share the height of the highest one. They take as many columns as the screen asks for,
/// and those that it still can't hold are cut off.
YPoint YMenu::GetContentSize() {
  const YControlLock lock(*this);
  const YPoint least = YListBox::GetContentSize();
  YLayoutExtents extents;
  for (const auto& each : layouts) each->ComputeExtents(*this, extents, YLayout::Minimal);
  const YPoint frame = GetStyle().ClientToControlSize(*this, extents.used);
  // The room left for rows on the screen that holds `place_`, which must therefore be set before
  // measuring.
  const YPoint screen = System().GetWorkArea(&place_).Size() - frame;
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  const int32_t count = GetItemCount();

  hasSubmenus_ = false;
  for (int32_t i = 0; i < count; ++i) hasSubmenus_ |= GetMenuItem(i).submenu != nullptr;
  // What each row needs beside its content. A single submenu makes all rows reserve the arrow's
  // column, as `DrawItemContent` does.
  int32_t extra = itemChecks ? GetCheckColumnWidth() : 0;
  if (hasSubmenus_) extra += drawer->GetStdIcon(YStdIcon::Right).Width() + kArrowSpace;
  YPoint row = {extra + 1, 1};
  int32_t separators = 0;
  for (int32_t i = 0; i < count; ++i) {
    const YContentDataRef content = GetItemAt(i).GetContent();
    if (!content) continue;
    int32_t used = 0;
    const int32_t height = content->GetHeightForWidth(*drawer, screen.x - extra, &used);
    if (GetMenuItem(i).isSeparator) {
      separatorHeight_ = height;
      ++separators;
    } else {
      row = {std::max(row.x, used + extra), std::max(row.y, height)};
    }
  }
  row.x += 4;
  // Starting from the earlier height keeps it from shrinking when the menu is measured again.
  rowHeight_ =
      std::max({rowHeight_, GetStyle().ScaleY(GetStyle().GetStdSize(YStdSize::ListBoxItemHeight)),
                row.y + 2});

  const int32_t rowsOnScreen = std::max(1, screen.y / rowHeight_);
  // Rounded up: 50 rows with 45 to a screen give (50 + 44) / 45 = 2 columns, and then (50 + 1) / 2
  // = 25 rows in each. The present `columnCount` is the lower limit, so only a lack of width
  // reduces it.
  const int32_t wanted = std::max(columnCount, (count + rowsOnScreen - 1) / rowsOnScreen);
  columnCount = std::max(1, std::min(wanted, screen.x / row.x));
  const int32_t rows = (count + columnCount - 1) / columnCount;
  // In a single column, separators take no more room than they need.
  const int32_t saved = columnCount > 1 ? 0 : separators * (rowHeight_ - separatorHeight_);
  // Ten rows of 20 pixels, two of them separators of 6, come to 200 - 2 * 14 = 172.
  const int32_t height = rows * rowHeight_ - saved;
  isCut_ = height > screen.y;
  if (count == 0) return least;
  // Zero makes the list ask `MeasureItem` for each row, which is needed only when separators are
  // lower than the rest. A menu that is cut off keeps equal rows, so that whole ones fill the
  // screen.
  itemHeight_ = saved == 0 || isCut_ ? rowHeight_ : 0;
  pixelItemHeight_ = true;
  return {std::max(least.x, columnCount * row.x), isCut_ ? rowsOnScreen * rowHeight_ : height};
}

int32_t YMenu::MeasureItem(int32_t index) const {
  // Both heights come from `GetContentSize`, which has to run first.
  return GetMenuItem(index).isSeparator ? separatorHeight_ : rowHeight_;
}

void YMenu::PlaceAt(YPoint point) {
  place_ = point;
  scrollBar_.visible = false;
  // `isCut_` is read right after this, so the measuring must have reached `GetContentSize` by
  // then.
  ComputeMinimumSize();
  if (isCut_) {
    scrollBar_.visible = true;  // which leaves less room for the columns
    ComputeMinimumSize();
  }
  EnsureVisible(GetCurrentIndex());
  YPopupAt(*this, point);
}

// ---- Running

void YMenu::Prepare(const Owner& owner, YPoint point) {
  if (owner && *owner) InheritStyle(**owner);
  CloseSubmenu();
  PlaceAt(point);
  result_ = kNothingChosen;
  chosenItem_ = nullptr;
  parentMenu_ = nullptr;
  keyOwner_ = nullptr;
  // Set last: until then `OpenItemSubmenu` and `OnDeactivate` do nothing.
  open_ = true;
}

int32_t YMenu::RunModal(Owner owner) {
  Prepare(owner, System().GetScreenCursorPosition());
  YControl::RunModal(owner);
  open_ = false;
  // The result alone tells whether something was chosen, so no item should have the value
  // `kNothingChosen`.
  return result_ == kNothingChosen ? kCancel : kOk;
}

void YMenu::ShowModeless(Owner owner) {
  Prepare(owner, System().GetScreenCursorPosition());
  YControl::ShowModeless(owner);
}

void YMenu::ShowBelow(YControl& control) {
  const YPoint place = System().GetRectangle(*control.rootWindow).TopLeft() +
                       control.GetAbsolutePosition() + YPoint{0, control.GetEffectiveSize().y};
  Prepare(&control, place);
  // The base class is called directly, since this class's own `ShowModeless` would place the menu
  // at the pointer again.
  YControl::ShowModeless(&control);
}

void YMenu::ShowForMenuBar(YPoint point, YControl& bar) {
  SetOwner(&bar);
  Prepare(&bar, point);
  // Must follow `Prepare`, which clears it.
  keyOwner_ = &bar;
  System().SetPopup(*this, true);
  // Not as a dialog: the bar has to go on hearing the mouse.
  Show();
  ActivateWindow();
}

void YMenu::Dismiss() {
  CloseSubmenu();
  // Cleared before the window closes, so that the loss of focus this brings isn't taken for the
  // user going elsewhere.
  open_ = false;
  CloseWindow();
}

YMenu& YMenu::GetRootMenu() {
  YMenu* menu = this;
  while (menu->parentMenu_) menu = menu->parentMenu_;
  return *menu;
}

void YMenu::ActivateCurrentItem() {
  const int32_t current = GetCurrentIndex();
  if (!IsValidItemIndex(current)) return;
  YMenuItem& item = GetMenuItem(current);
  // Comes before the test for enabled rows; `OpenItemSubmenu` makes that test itself and opens
  // nothing for a disabled one.
  if (item.submenu) return OpenItemSubmenu(current);
  if (!item.IsEnabled()) return;
  YMenu& root = GetRootMenu();
  // Stored before `EndMenu`, because whoever hears of the end may ask the root for the result at
  // once.
  root.chosenItem_ = &item;
  root.result_ = item.value;
  item.OnChoose.AddPending({&item});
  root.EndMenu(kOk);
}

void YMenu::EndMenu(int32_t result) {
  // Who hears of the end may delete the menu, and a submenu may still be at work: that waits.
  const YWindowAtWork guard(*this);
  CloseSubmenu();
  // Under a menu bar the menu only reports its result and stays open; closing it is left to the
  // bar, through `Dismiss`.
  if (keyOwner_) {
    keyOwner_->DispatchEvent({.kind = YSystemEvent::MenuResult, .other = this, .result = result});
  } else {
    open_ = false;
    EndWindow(result);
  }
}

// ---- Submenus

void YMenu::OpenItemSubmenu(int32_t index) {
  // Selection changes are posted, so one may arrive after the menu has closed or lost its rows.
  if (!open_ || !IsValidItemIndex(index)) return;
  const YMenuItem& item = GetMenuItem(index);
  // A null submenu still matters: it closes the one that another row had opened.
  ShowSubmenu(item.IsEnabled() ? item.submenu : nullptr, index);
}

void YMenu::ShowSubmenu(YMenu* submenu, int32_t index) {
  // Coming back to the same row leaves its submenu as it is.
  if (submenu == openSubmenu_) return;
  CloseSubmenu();
  if (!submenu) return;

  submenu->SetOwner(this);
  submenu->SelectIndex(0);
  // Gives the submenu its size, needed below for choosing a side. The position is provisional.
  submenu->Prepare(this, {x, y});
  // A row out of view has an empty rectangle, which would put the submenu in the wrong place.
  EnsureVisible(index);
  const YRect window = System().GetRectangle(*this);
  // With the parent at 200 to 349, a submenu 150 wide and a screen ending at 399, the right side
  // would reach 350 + 149 = 499. The left side starts at 200 - 150 = 50, which fits, so it is
  // taken.
  YPoint place = {window.right + 1, window.top + GetItemRect(index).top - clientRect.top};
  const int32_t left = window.left - submenu->width;
  // Without room on the right it opens on the left, and covers its parent only when it must.
  const YRect screen = System().GetWorkArea(&place_);
  if (place.x + submenu->width - 1 > screen.right && left >= screen.left) place.x = left;
  YPopupAt(*submenu, place);

  // The links are made before the focus can move, so that `OnDeactivate` finds both menus in the
  // chain.
  openSubmenu_ = submenu;
  submenu->parentMenu_ = this;
  System().SetPopup(*submenu, true);
  submenu->Show();
  // The keys stay here until the user goes there.
  ActivateWindow();
}

void YMenu::OnRemoval() {
  CloseSubmenu();  // which may belong to a row that goes
  YListBox::OnRemoval();
}

void YMenu::CloseSubmenu() {
  if (!openSubmenu_) return;
  YMenu& submenu = *openSubmenu_;
  // `Dismiss` closes the submenu's own submenu first, so a chain closes from its far end.
  submenu.Dismiss();
  submenu.parentMenu_ = nullptr;
  openSubmenu_ = nullptr;
}

/// The menus of a chain may pass the focus around among themselves.
void YMenu::OnDeactivate(const YControl* activated) {
  YMenu& root = GetRootMenu();
  // The setting of this menu or of the root is enough to keep the whole chain open.
  if (!open_ || !closeOnDeactivation || !root.closeOnDeactivation) return;
  for (const YMenu* menu = &root; menu; menu = menu->openSubmenu_) {
    if (menu == activated) return;
  }
  // What a click on the bar does is the bar's business.
  const YControl* const bar = root.keyOwner_;
  if (bar && activated == bar->rootWindow && bar->ContainsPoint(bar->GetCursorPosition())) return;
  root.EndMenu(kCancel);
}

// ---- Input

YStdCursor YMenu::GetPointerShape(YPoint, YCursor*&) const {
  return GetItemCount() == 0 ? YStdCursor::No : YStdCursor::Link;
}

void YMenu::ChooseItem(const YSystemEvent& event, int32_t index) {
  YListBox::ChooseItem(event, index);
  if (event.kind == YSystemEvent::LeftButtonUp) ActivateCurrentItem();
}

bool YMenu::HandleEvent(const YSystemEvent& event) {
  if (event.kind == YSystemEvent::WindowFocus) {
    // Whether the current row is marked depends on the focus, through `ShowsCurrentItem`.
    Invalidate();
    if (!event.gained) OnDeactivate(event.other);
    return true;
  }
  if (event.kind == YSystemEvent::KeyDown && HandleMenuKey(event)) return true;
  if (event.kind == YSystemEvent::KeyUp) return true;
  return YListBox::HandleEvent(event);
}

bool YMenu::HandleMenuKey(const YSystemEvent& event) {
  switch (event.keyCode) {
    case YKeyEnter:
    case YKeySpace:
      ActivateCurrentItem();
      return true;
    case YKeyEscape:
      GetRootMenu().EndMenu(kCancel);
      return true;
    case YKeyLeft:
      return GoLeft(event);
    case YKeyRight:
      return GoRight(event);
    default:
      return false;
  }
}

/// Both lead through the columns first, then out of the menu.
bool YMenu::GoLeft(const YSystemEvent& event) {
  // In three columns, row 4 is in column 4 % 3 = 1, so the list moves left itself; row 3 is in
  // column 0 and leads out. An index of -1 leads out too, as its remainder is never positive.
  if (GetCurrentIndex() % columnCount > 0) return false;
  if (parentMenu_) {
    YMenu& above = *parentMenu_;
    // The parent gets the focus while the submenu is still open, so it passes within the chain.
    above.ActivateWindow();
    above.CloseSubmenu();
  } else if (keyOwner_) {
    keyOwner_->DispatchEvent(event);
  }
  return true;
}

bool YMenu::GoRight(const YSystemEvent& event) {
  const int32_t current = GetCurrentIndex();
  if (IsValidItemIndex(current) && GetMenuItem(current).submenu) {
    OpenItemSubmenu(current);
    if (openSubmenu_) openSubmenu_->ActivateWindow();
    return true;
  }
  if (current % columnCount < columnCount - 1) return false;
  // Only a menu opened by a bar has a `keyOwner_`; elsewhere the key is swallowed.
  if (keyOwner_) keyOwner_->DispatchEvent(event);
  return true;
}

// ---- Look

void YMenu::DrawItemContent(YDrawer& drawer, const YContentData& content, YRect rect,
                            int32_t index) {
  if (hasSubmenus_ && !GetMenuItem(index).isSeparator) {
    const YBitmap& arrow = drawer.GetStdIcon(YStdIcon::Right);
    const int32_t column = kArrowSpace + arrow.Width();
    if (GetMenuItem(index).submenu) {
      // `rect.right` is inclusive: with 199 and an arrow 16 wide, the column takes 28 pixels, from
      // 172 to 199, and the content ends at 171.
      drawer.DrawBitmapLayout({rect.right + 1 - column, rect.top, rect.right, rect.bottom}, arrow,
                              arrow.Bounds(), 0, 255, YColorOp::AlphaBlend);
    }
    rect.right -= column;
  }
  YListBox::DrawItemContent(drawer, content, rect, index);
}
