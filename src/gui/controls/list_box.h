#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/style.h"

class YScrollBar;

/// One row of a list box or a menu: what it shows, and its state in bits of `YItemState`. Rows that
/// stand for something else, such as a setting, derive from it and look their state up there.
class YListBoxItem : public YObject {
 public:
  explicit YListBoxItem(YContentDataRef itemContent = {}) : content(std::move(itemContent)) {}
  YListBoxItem(const YListBoxItem&) = delete;
  YListBoxItem& operator=(const YListBoxItem&) = delete;

  virtual YContentDataRef GetContent() const { return content; }
  /// By which the saved state knows it. Those without a text keep no state.
  virtual YString GetText() const;
  virtual YCheckBoxState GetCheckState() const;
  virtual void SetCheckState(YCheckBoxState state);

  bool IsEnabled() const { return flags & YItemEnabled; }
  bool IsSelected() const { return flags & YItemSelected; }
  bool HasCheckBox() const { return flags & YItemHasCheckBox; }

  YContentDataRef content;
  uint8_t flags = YItemEnabled | YItemHasCheckBox;
  /// What the row stands for; dies with it.
  std::unique_ptr<YObject> attachedObject;

 private:
  friend class YListBox;
  /// The height that was measured last, and for what.
  struct Measured {
    YContentDataRef content;
    YStdFont font = kControlFont;
    int32_t width = -1;
    int32_t height = 0;
  } measured_;
};

/// A row with a line of text.
struct YStringListBoxItem : YListBoxItem {
  explicit YStringListBoxItem(YString text)
      : YListBoxItem(YContentDataRef::FromText(std::move(text))) {}
};

/// Rows in one or more columns, of which the user picks one or several. Rows may have check boxes,
/// and may be dragged to other places.
///
///   auto& presets = AddChild<YListBox>("presets");
///   presets.AddItem(std::make_unique<YStringListBoxItem>("Warm wide"));
///   presets.OnSelectionChange.AddHandler<&Window::OnPreset>(*this);
///
/// What changes rows from outside calls `Actualise` afterwards. An index without a row does
/// nothing.
class YListBox : public YControl {
 public:
  explicit YListBox(YControl* parent, const YString& name = {});

  // ---- Rows

  void AddItem(std::unique_ptr<YListBoxItem> item);
  void RemoveItem(const YListBoxItem& item);
  void Clear();
  int32_t GetItemCount() const;
  bool IsValidItemIndex(int32_t index) const { return index >= 0 && index < GetItemCount(); }
  /// The index must be valid.
  YListBoxItem& GetItemAt(int32_t index) const;
  /// The first with exactly this text; else the first that differs from it in case or accents only;
  /// else -1.
  int32_t FindItemByText(const YString& text) const;

  using Items = std::vector<std::unique_ptr<YListBoxItem>>;
  /// Several lists may show the same rows. The one through which they change updates itself; the
  /// others have to be told.
  const std::shared_ptr<Items>& EnsureItemList() const { return items_; }
  void ShareItems(const YListBox& other);

  // ---- Selection and check boxes. `notify` posts the event that belongs to a change.

  /// Of a list without multiple selection, this is the selected row; -1 when there is none yet.
  int32_t GetCurrentIndex() const { return current_; }
  void SelectIndex(int32_t index, bool notify = false);
  /// These three are for lists with multiple selection.
  void SelectItem(int32_t index, bool select, bool notify = false);
  void SelectAll(bool select, bool notify = false);
  void SetSelectedItemsCheck(YCheckBoxState state, bool notify = false);
  /// -1 when there is none.
  int32_t GetFirstSelectedIndex() const;
  void SetItemCheck(int32_t index, YCheckBoxState state, bool notify = false);
  /// What a click on the check box does: with a selected row, the other selected ones follow.
  void ToggleItemCheck(int32_t index, bool notify = false);

  /// All of them are posted.
  YEvent<YOnNotifyParams> OnSelectionChange;
  /// Dropped when its row is removed before it is delivered.
  YEvent<YOnItemParams<YListBoxItem*>> OnItemCheck;
  YEvent<YOnNotifyParams> OnFirstVisibleChange;
  YEvent<YOnNotifyParams> OnItemMove;     // at each step of a drag
  YEvent<YOnNotifyParams> OnItemMoveEnd;  // and when it is over
  YEvent<YOnNotifyParams> OnEnter;

  // ---- Settings; set them before the list is shown, or call `Actualise`

  bool multiSelect : 1 = false;
  bool selectOnMove : 1 = false;  // the row under the mouse is the current one, as in menus
  bool itemChecks : 1 = false;
  bool itemsMovable : 1 = false;
  bool computeColumnCount : 1 = false;  // from the column width, else the other way round
  bool enabledItemsOnly : 1 = false;    // disabled rows can't be picked
  bool savesItemState : 1 = true;
  bool startsWithFirst : 1 = true;  // else no row is the current one until one is picked
  int32_t checkMargin = 4;
  int32_t columnCount = 1;
  int32_t columnWidth = 10;
  int32_t minVisibleRows = 2;  // fewer where the screen is too low
  /// Before scaling by the style. With 0 each row is as high as its content.
  void SetItemHeight(int32_t height);

  // ---- What is in view

  int32_t GetFirstVisibleItem() const { return first_; }
  void SetFirstVisibleItem(int32_t index);
  void EnsureVisible(int32_t index);
  /// Points and rectangles count from the list's top left corner. A point beyond the rows stands
  /// for the nearest of them; -1 is the answer of an empty list.
  int32_t GetItemIndexAtPoint(YPoint point) const;
  /// Empty for a row out of view.
  YRect GetItemRect(int32_t index) const;
  YRect GetCheckBoxRect(int32_t index) const;
  void InvalidateItem(int32_t index);

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void AdoptStyleSizes() override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  void Actualise() override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 protected:
  virtual void DrawItem(YDrawer& drawer, const YRect& rect, int32_t index);
  virtual void DrawItemContent(YDrawer& drawer, const YContentData& content, YRect rect,
                               int32_t index);
  /// What an input means for the row at which it was aimed.
  virtual void ChooseItem(const YSystemEvent& event, int32_t index);
  /// Rows are about to be removed: whatever the user is doing with them ends.
  virtual void OnRemoval() { EndDrag(); }
  /// Makes the row that an element "item" describes; null in lists whose rows come from elsewhere.
  virtual std::unique_ptr<YListBoxItem> LoadItem(const YXMLItem& element) const;

  /// How high a row of a list without a fixed height is. Rows measure themselves once for each
  /// width and content.
  virtual int32_t MeasureItem(int32_t index) const;
  /// Whether the current row is marked.
  virtual bool ShowsCurrentItem() const { return true; }

  /// The height of rows that are all alike; 0 when they aren't.
  int32_t GetEffectiveItemHeight() const;
  int32_t GetCheckColumnWidth() const;

  YScrollBar& scrollBar_;
  int32_t itemHeight_ = 0;
  bool styleItemHeight_ = true;   // the style's own
  bool pixelItemHeight_ = false;  // not to be scaled

 private:
  /// The rows in view, from the first one on.
  struct View {
    std::vector<YRect> rects;
    int32_t complete = 0;  // how many of them are not cut off
  };
  View PlaceRows(int32_t first) const;
  void UpdateRows();
  void OnScrollBarChange(const YOnNotifyParams&);
  int32_t ClampFirst(int32_t first) const;
  int32_t GetColumnOf(const YRect& row) const;
  /// How far it is to the row below.
  int32_t GetStep() const { return itemHeight_ == 0 ? 1 : columnCount; }
  bool ShowsCheckBox(int32_t index) const;

  bool HandlePress(const YSystemEvent& event);
  bool HandleRelease(const YSystemEvent& event);
  void EndDrag();
  bool HandleDrag(const YSystemEvent& event);
  bool HandleWheel(const YSystemEvent& event);
  bool HandleKeyDown(const YSystemEvent& event);
  bool HandleEnter(const YSystemEvent& event);
  int32_t GetNext(int32_t step) const;
  int32_t GetNeighbour(int32_t direction) const;
  void MoveItems(int32_t distance);

  std::shared_ptr<Items> items_ = std::make_shared<Items>();
  View view_;
  int32_t current_ = 0;
  int32_t anchor_ = 0;  // where a selection with Shift begins
  int32_t first_ = 0;
  bool pressed_ = false;
  bool moved_ = false;
};
