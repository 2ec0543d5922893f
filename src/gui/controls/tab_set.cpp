/*
 * Draws a row of tabs, finds the one under the mouse and keeps the page of the selected tab
 * visible while hiding the others. Clicks, arrow keys, the menu and restored state all go through
 * SetSelectedVariable, which limits the index and calls Actualise; that shows the page, scrolls to
 * the tab and updates the scroll buttons. GetTabRect is the single source of tab positions for
 * painting, hit tests and scrolling. It depends on the item sizes from Measure and on
 * scrollOffset_, so sizes must be current before anything scrolls.
 */
#include "gui/controls/tab_set.h"

#include <algorithm>

#include "gui/controls/help_text.h"
#include "gui/controls/menu.h"
#include "gui/controls/repeater_button.h"
#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

YTabSet::YTabSet(YControl* parentControl, const YString& name, Fit fit)
    : YControl(parentControl, name),
      fitAll_(fit == FitAll),
      downButton_(AddChild<YRepeaterButton>("Down", YContentDataRef::FromStdIcon(YStdIcon::Left))),
      upButton_(AddChild<YRepeaterButton>("Up", YContentDataRef::FromStdIcon(YStdIcon::Right))) {
  controlType = YControlType::TabSet;
  layoutRatioY = 0;
  showsInputState = true;
  for (YRepeaterButton* const button : {&downButton_, &upButton_}) {
    button->useParentHelp = true;
    button->tabStop = false;
    button->visible = !fitAll_;
  }
  downButton_.OnClick.AddHandler<&YTabSet::OnDownButton>(*this);
  upButton_.OnClick.AddHandler<&YTabSet::OnUpButton>(*this);
  AddLayout<YLayoutLeft>().AddControl(downButton_);
  AddLayout<YLayoutRight>().AddControl(upButton_);
  ApplyStyleDefaultSize();
}

// Defined here because the header only declares YMenu, and destroying the unique_ptr needs the
// complete type.
YTabSet::~YTabSet() = default;

void YTabSet::AddTab(const YContentDataRef& content, YControl* page, int32_t size) {
  YContentDataRef centred = content;
  // Changes a copy, so the caller's content keeps its own alignment.
  centred.MakeUnique().alignment = YAlignCenter;
  AddItem(centred, page, size);
}

void YTabSet::AddItem(const YContentDataRef& content, YControl* page, int32_t size) {
  const YControlLock lock(*this);
  Item item{content, content, page, size};
  YContentData& selected = item.selectedContent.MakeUnique();
  // Content that brings its own font keeps it when selected; only the standard control font turns
  // bold.
  if (selected.font == kControlFont) selected.font = YStdFont::Bold;
  Measure(item);
  items_.push_back(std::move(item));
  // The new tab counts as selected only if its index equals the limited selection. Other pages are
  // hidden at once, without waiting for Actualise.
  if (page && GetCount() - 1 != GetSelected()) page->visible = false;
  // The first tab becomes the selected one and needs its page shown. Later tabs added before the
  // window is shown wait for ApplyLayout, which measures and actualises them together.
  if (GetCount() == 1 || rootWindow->shown) Actualise();
}

void YTabSet::Measure(Item& item) {
  // An own size of 0 means the width of the content. The selected look is measured, so a tab does
  // not change its width when it turns bold. The gaps at the sides are not included.
  item.size = item.ownSize != 0
                  ? GetStyle().ScaleX(item.ownSize)
                  : item.selectedContent->Measure(*GetStyle().GetRenderer().CreateDrawer(*this)).x;
}

void YTabSet::SetFitAllButtons(bool on) {
  const YControlLock lock(*this);
  if (std::exchange(fitAll_, on) == on) return;
  Actualise();
  Invalidate();
}

void YTabSet::SetSelectedVariable(const YVariableRef<int32_t>& selected, bool notify) {
  const YControlLock lock(*this);
  if (!selected_.Follow(selected)) return;
  // Puts a number without a tab back into range: 7 becomes 2 when there are three tabs. Without
  // tabs it becomes 0, so a selection is best set after the tabs are added.
  selected_.Set(GetSelected());
  Actualise();
  // Done once, after the pages have been switched, since ShowPage leaves the layout to its
  // callers.
  rootWindow->Refresh();
  if (notify) PostNotify();
}

YControl* YTabSet::GetPage() const {
  // GetSelected gives 0 even without tabs, so the empty case must be caught before the item is
  // read.
  return items_.empty() ? nullptr : Get(GetSelected()).page;
}

/// Changing the pages lays out nothing; whoever has chosen another one does that once.
void YTabSet::ShowPage() {
  const YWindowUnshown unshown(*this);
  for (const Item& item : items_) {
    // Compares pages and not indices, so a page shared by several tabs stays visible when any of
    // them is selected.
    const bool wanted = item.page == GetPage();
    if (item.page && item.page->visible != wanted) item.page->SetVisible(wanted);
  }
}

void YTabSet::Actualise() {
  const YControlLock lock(*this);
  // Showing pages and buttons may lead back here; the flag makes such a nested call return at
  // once. The guard clears it however the function is left.
  if (actualising_) return;
  struct Busy {
    explicit Busy(bool& busy) : flag(busy) { flag = true; }
    ~Busy() { flag = false; }
    bool& flag;
  } const guard(actualising_);
  ShowPage();
  // The buttons depend on the scroll position, so they come last. They are updated even if the
  // position stays, because the number or the size of the tabs may have changed.
  ScrollToTab(GetSelected());
  UpdateScrollButtons();
}

void YTabSet::ApplyLayout() {
  YControl::ApplyLayout();
  // Scale and fonts may differ since the last layout, and the scrolling in Actualise relies on
  // fresh sizes.
  for (Item& item : items_) Measure(item);
  Actualise();
}

// ---- Where the tabs are

YTabSet::Gaps YTabSet::GetGaps() const {
  YStyle& style = GetStyle();
  const int32_t left = style.GetStdSize(YStdSize::TabSetLeftSize);
  const int32_t right = style.GetStdSize(YStdSize::TabSetRightSize);
  // Neighbouring tabs overlap. With gaps of 6 and 6 and an overlap of 4 the step is 8: the next
  // content starts 8 behind the end of this one, and the two tabs share 4.
  return {left, right, left + right - style.GetStdSize(YStdSize::TabSetOverlapSize)};
}

YRect YTabSet::GetTabRect(int32_t index) const {
  const YSharedControlLock lock(*this);
  YRect rect = clientRect;
  // Beyond this point the index must belong to an existing tab, as Get does not check it.
  if (items_.empty()) return rect;
  const Gaps gaps = GetGaps();
  const int32_t frame = gaps.left + gaps.right;
  if (fitAll_) {
    const int32_t count = GetCount();
    // The width left for all contents together. For a client area from 0 to 300, three tabs, a
    // frame of 12 and a step of 8 it is 300 - 16 - 12 = 272.
    const int32_t width = clientRect.right - clientRect.left - (count - 1) * gaps.step - frame;
    // Multiplying before dividing spreads the remainder, so the last tab ends exactly at the right
    // edge. With the 272 from above the tabs reach from 0 to 102, 98 to 201 and 197 to 300.
    rect.left += gaps.step * index + width * index / count;
    rect.right = clientRect.left + gaps.step * index + frame + width * (index + 1) / count;
  } else {
    // Adds up the tabs before this one, each with its own size, and then moves the result by the
    // scroll position.
    for (int32_t i = 0; i < index; ++i) rect.left += Get(i).size + gaps.step;
    rect.left -= scrollOffset_;
    rect.right = rect.left + frame + Get(index).size - 1;
  }
  return rect;
}

int32_t YTabSet::GetTabAt(YPoint point) const {
  const YSharedControlLock lock(*this);
  // Where two tabs overlap the left one wins, even if the right one is selected. Tabs scrolled out
  // of the client area are found as well, so callers that mind must test that area themselves.
  for (int32_t i = 0; i < GetCount(); ++i) {
    if (GetTabRect(i).Contains(point)) return i;
  }
  return -1;
}

void YTabSet::ScrollToTab(int32_t index) {
  const int32_t before = scrollOffset_;
  if (GetCount() < 2) {
    scrollOffset_ = 0;
  } else if (!fitAll_) {
    const YRect& area = clientRect;
    // No room stays free behind the last tab.
    const int32_t end = GetTabRect(GetCount() - 1).right;
    // If the last tab ends at 180 in an area that ends at 200, an offset of 50 becomes 30. Tab
    // positions include the offset, so the wanted tab is read only after this.
    if (end < area.right) scrollOffset_ += end - area.right;
    const YRect tab = GetTabRect(index);
    if (tab.left < area.left || tab.right > area.right) {
      // A tab cut off at the right is moved just far enough to show its end. One that is cut off
      // at the left, or is not narrower than the area, is aligned by its start.
      const bool atRight = area.Width() > tab.Width() && tab.left >= area.left;
      scrollOffset_ += atRight ? tab.right - area.right : tab.left - area.left;
    }
    // When all tabs fit, the correction for free room gives a negative offset; they then start at
    // the left edge.
    scrollOffset_ = std::max(scrollOffset_, 0);
  }
  if (scrollOffset_ == before) return;
  Invalidate();
  // The scroll buttons call this method without Actualise, so their state must be renewed here
  // too.
  UpdateScrollButtons();
}

void YTabSet::UpdateScrollButtons() {
  const bool scrolls = !fitAll_ && !items_.empty();
  for (YRepeaterButton* const button : {&downButton_, &upButton_}) {
    if (button->visible != scrolls) button->SetVisible(scrolls);
  }
  if (!scrolls) return;
  downButton_.SetEnabled(scrollOffset_ > 0);
  upButton_.SetEnabled(GetTabRect(GetCount() - 1).right > clientRect.right);
}

void YTabSet::OnDownButton(const YOnClickParams&) {
  const YControlLock lock(*this);
  // Goes to the tab before the one at the left edge. The maximum covers both the first tab and the
  // -1 for no tab.
  if (scrollOffset_ > 0) ScrollToTab(std::max(GetTabAt(clientRect.TopLeft()) - 1, 0));
}

void YTabSet::OnUpButton(const YOnClickParams&) {
  const YControlLock lock(*this);
  const int32_t last = GetTabAt({clientRect.right, clientRect.bottom});
  // With no tab at the right edge there is nothing further to reach. Otherwise the next tab is
  // brought into view, or the last one again.
  if (last >= 0) ScrollToTab(Limit(last + 1));
}

// ---- Look

YPoint YTabSet::GetContentSize() {
  const YSharedControlLock lock(*this);
  if (items_.empty()) return {};
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  YPoint largest;
  for (const Item& item : items_) {
    const YPoint size = item.selectedContent->Measure(*drawer);
    largest = {std::max(largest.x, size.x), std::max(largest.y, size.y)};
  }
  const Gaps gaps = GetGaps();
  const int32_t width = gaps.left + largest.x + gaps.right;
  // A scrolling row only asks for room for its widest tab. A fitted one asks for that width for
  // each: three tabs with a widest content of 50, a frame of 12 and a step of 8 need 62 + 2 * 58 =
  // 178.
  if (!fitAll_) return {width, largest.y};
  return {width + (GetCount() - 1) * (largest.x + gaps.step), largest.y};
}

uint8_t YTabSet::GetStretchFlags() const {
  return fitAll_ ? 0 : StretchX | StretchY;
}

void YTabSet::DrawTab(YDrawer& drawer, int32_t index, const YRect& contentRect, uint8_t state) {
  const uint8_t saved = drawer.GetState();
  drawer.SetState(state);
  const Item& item = Get(index);
  // Control types other than TabSet mark the selection by inverted colours in PaintTab and keep
  // the normal font.
  const bool isBold = index == GetSelected() && controlType == YControlType::TabSet;
  (isBold ? item.selectedContent : item.content)->DrawContent(drawer, contentRect);
  drawer.SetState(saved);
}

void YTabSet::PaintTab(YDrawer& drawer, int32_t index) {
  const YRect tab = GetTabRect(index);
  const YRect whole = {tab.left, 0, tab.right, GetEffectiveSize().y - 1};
  // The tab is painted over the full height but cut at the sides of the client area, so one that
  // is scrolled halfway out does not reach beyond it.
  const YDrawerClipGuard clip(drawer,
                              whole & YRect{clientRect.left, 0, clientRect.right, whole.bottom});
  if (drawer.GetClipRect().IsEmpty()) return;
  const bool isSelected = index == GetSelected();
  const bool hasTabLook = controlType == YControlType::TabSet;
  const bool inverted = invertColors;
  if (hasTabLook) {
    GetStyle().DrawTabItem(*this, drawer, whole, isSelected);
  } else if (isSelected) {
    drawer.FillRectangle(whole, drawer.GetStdColor(YStdColor::Shape), YColorOp::AlphaBlend);
    invertColors = !inverted;
  }
  // The highlight of the control as a whole is removed and given to the tab under the mouse alone.
  uint8_t state = GetDrawState() & static_cast<uint8_t>(~YDrawHighlighted);
  if (index == hotTab_) state |= YDrawHighlighted;
  const Gaps gaps = GetGaps();
  DrawTab(drawer, index, {tab.left + gaps.left, tab.top, tab.right - gaps.right, tab.bottom},
          state);
  // The colours were inverted only for this tab; the next one must start from the control's own
  // setting.
  invertColors = inverted;
}

void YTabSet::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  if (items_.empty()) return;
  if (controlType != YControlType::TabSet) {
    drawer.FillRectangle(YRect::OfSize(GetEffectiveSize()),
                         drawer.GetStdColor(YStdColor::Shape).Weakened(30), YColorOp::AlphaBlend);
  }
  for (int32_t i = 0; i < GetCount(); ++i) {
    if (i != GetSelected()) PaintTab(drawer, i);
  }
  // It covers what its neighbours share with it.
  PaintTab(drawer, GetSelected());
}

// ---- Input

void YTabSet::SetHotTab(int32_t index) {
  const YControlLock lock(*this);
  // Called for each mouse move, so it repaints only when another tab is reached.
  if (std::exchange(hotTab_, index) != index) Invalidate();
}

bool YTabSet::HandleEvent(const YSystemEvent& event) {
  const YPoint point = ToLocal(event.position);
  // GetTabAt also finds tabs that are scrolled out of sight, so the client area is tested first.
  const int32_t tab = clientRect.Contains(point) ? GetTabAt(point) : -1;
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      if (tab >= 0) SetSelectedVariable(tab, true);
      SetHotTab(tab);
      return true;
    case YSystemEvent::RightButtonDown:
      return true;
    case YSystemEvent::RightButtonUp:
      // Fitted tabs are all in view and need no menu to reach them.
      if (!fitAll_) ShowContextMenu();
      return true;
    case YSystemEvent::MouseMove:
      SetHotTab(tab);
      return true;
    case YSystemEvent::MouseLeave:
      SetHotTab(-1);
      break;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
      if (event.keyCode != YKeyLeft && event.keyCode != YKeyRight) break;
      // Limit stops the selection at both ends, so it does not wrap around.
      if (event.kind == YSystemEvent::KeyDown)
        SetSelectedVariable(Limit(GetSelected() + (event.keyCode == YKeyLeft ? -1 : 1)), true);
      return true;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

/// The shortcuts of the page that is shown work while the tabs have the keyboard, too.
bool YTabSet::ProcessWindowSystemEvent(YControl*, const YSystemEvent& event) {
  YControl* const page = GetPage();
  if (!page) return false;
  if (event.kind == YSystemEvent::KeyDown)
    return page->OnKeyboardShortcut.Post(*this, event, false);
  // A release triggers nothing; it is only reported as taken if the page has a shortcut for that
  // key.
  return event.kind == YSystemEvent::KeyUp &&
         page->OnKeyboardShortcut.HasShortcut(event.keyCode, event.modifiers);
}

YStdCursor YTabSet::GetPointerShape(YPoint point, YCursor*& cursor) const {
  return GetTabAt(point) >= 0 ? YStdCursor::Link : YControl::GetPointerShape(point, cursor);
}

void YTabSet::ShowContextMenu() {
  // The member keeps the menu alive after this method returns, until the next one replaces it. The
  // row ids are tab indices, which OnMenuChoice reads back as the result.
  menu_ = std::make_unique<YMenu>(nullptr, YString("YTabSetContextMenu"));
  for (int32_t i = 0; i < GetCount(); ++i) {
    YContentDataRef row = Get(i).content;
    row.MakeUnique().alignment = YAlignLeft;
    menu_->AddItem(std::make_unique<YMenuItem>(std::move(row), i));
  }
  menu_->SelectIndex(GetSelected());
  menu_->OnNotify2.AddHandler<&YTabSet::OnMenuChoice>(*this);
  menu_->ShowModeless(this);
}

void YTabSet::OnMenuChoice(const YOnNotifyParams&) {
  // A negative result means that no row was chosen.
  if (menu_->GetResult() < 0) return;
  SetSelectedVariable(static_cast<int32_t>(menu_->GetResult()));
  // Sent separately, so the owner hears of the choice even where SetSelectedVariable returns
  // early.
  PostNotify();
}

// ---- Properties, help and state

void YTabSet::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  if (const YString* const text = element.FindAttribute("fitallbuttons"))
    SetFitAllButtons(text->ToInteger() != 0);
  const YXMLItem* const items = element.FindSubItem("items");
  if (!items) return;
  YXMLItemIterator elements(*items, "item");
  while (const YXMLItem* const item = elements.Next()) {
    YContentData content;
    // Set before loading, so that it is only a default. AddItem is used instead of AddTab, which
    // would centre the content again.
    content.alignment = YAlignCenter;
    content.Load(*item);
    AddItem(YContentDataRef(std::move(content)), nullptr,
            static_cast<int32_t>(item->GetAttributeOrDefault("size", "48").ToInteger()));
  }
}

void YTabSet::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Left mouse button</control> selects a tab.",
      "<control>Right mouse button</control> shows a menu containing all of the tabs. This can be "
      "useful when there are too many of them and cannot fit in the control.",
      "<control>Left and right arrows</control> select neighboring tab.",
      "Click on one of the buttons on the border to scroll in the control and show currently "
      "invisible tabs."};
  YControl::GetHelpDescription(item);
  YWriteHelp({"Tab-set",
              "Tab-set is typically used wherever there is too much to edit, but not enough space "
              "to fit. It can be also used to switch between possible alternatives.",
              kLines},
             item);
}

bool YTabSet::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  item.SetAttributeInt("selected", GetSelected());
  return true;
}

void YTabSet::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  if (const YString* const text = item.FindAttribute("selected"))
    SetSelectedVariable(Limit(static_cast<int32_t>(text->ToInteger())));
}
