#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/style.h"

class YScrollBar;
class YTreeControl;

/// An item of a tree control, with those below it. Items that stand for something else, such as a
/// folder, derive from it. `flags` holds bits of `YItemState`.
///
/// A tree control follows what happens to its items by itself.
class YTreeControlItem : public YObject {
 public:
  explicit YTreeControlItem(YContentDataRef itemContent = {}) : content(std::move(itemContent)) {}
  YTreeControlItem(const YTreeControlItem&) = delete;
  YTreeControlItem& operator=(const YTreeControlItem&) = delete;

  virtual YContentDataRef GetContent() const { return content; }
  /// By which the saved state knows it among its neighbours. Those without a text keep no state,
  /// nor do those below them.
  virtual YString GetText() const;

  template <class Item>
  Item& AddItem(std::unique_ptr<Item> item) {
    Item& added = *item;
    Adopt(std::move(item));
    return added;
  }
  /// Takes out one of the items below this one and hands it over.
  std::unique_ptr<YTreeControlItem> RemoveItem(YTreeControlItem& child);
  void ClearChildren();
  const std::vector<std::unique_ptr<YTreeControlItem>>& GetChildren() const { return children_; }
  YTreeControlItem* GetParent() const { return parent_; }
  YTreeControlItem* GetNextSibling() const;
  /// Whether this is `other` or lies below it.
  bool IsWithin(const YTreeControlItem& other) const;
  /// The first with exactly this text; else the first that differs in case or accents only; else
  /// null.
  YTreeControlItem* FindChild(const YString& text) const;

  /// Whether there is something to open. Items that find out what they hold only when they are
  /// opened override both: they answer without having it, and fetch or drop it in `SetOpen`.
  virtual bool HasItems() const { return !children_.empty(); }
  virtual void SetOpen(bool open);
  bool IsOpen() const { return flags & YItemExpanded; }
  bool IsEnabled() const { return flags & YItemEnabled; }
  bool HasCheckBox() const { return flags & YItemHasCheckBox; }
  uint8_t GetCheckState() const { return flags & YItemCheckMask; }
  void SetCheckState(uint8_t state) {
    flags = static_cast<uint8_t>((flags & ~YItemCheckMask) | (state & YItemCheckMask));
  }

  YContentDataRef content;
  /// `SetOpen` changes the bit for open items.
  uint8_t flags = YItemEnabled | YItemExpanded | YItemHasCheckBox;
  /// What the item stands for; dies with it.
  std::unique_ptr<YObject> attachedObject;

 private:
  friend class YTreeControl;
  void Adopt(std::unique_ptr<YTreeControlItem> item);
  YTreeControl* FindTree() const;

  YTreeControlItem* parent_ = nullptr;
  size_t place_ = 0;  // among the parent's children
  std::vector<std::unique_ptr<YTreeControlItem>> children_;
  // Of the item in its control:
  YTreeControl* tree_ = nullptr;  // known to the root alone
  int32_t row_ = 0;               // trusted only where `rows_` agrees
  int32_t depth_ = 0;
};

/// Items that hold others, such as folders, one below the other. The user opens and closes them and
/// selects one.
///
///   auto root = std::make_unique<YTreeControlItem>(YContentDataRef::FromText("Presets"));
///   root->AddItem(std::make_unique<YTreeControlItem>(YContentDataRef::FromText("Bass")));
///   AddChild<YTreeControl>("folders").SetRoot(std::move(root));
class YTreeControl : public YControl {
 public:
  explicit YTreeControl(YControl* parent, const YString& name = {});

  void SetRoot(std::unique_ptr<YTreeControlItem> root);
  /// Leaves an empty root, which is open.
  void Clear();
  YTreeControlItem* GetRoot() const { return root_.get(); }

  // ---- The items that are shown: those within open ones, from top to bottom, each with its index

  YTreeControlItem* GetFirstItem() const { return GetItemAtIndex(0); }
  YTreeControlItem* GetLastItem() const;
  YTreeControlItem* GetItemAtIndex(int32_t index) const;
  /// -1 for an item that isn't shown.
  int32_t GetItemIndex(const YTreeControlItem* item) const;
  YTreeControlItem* GetNextVisibleItem(const YTreeControlItem& item) const;
  YTreeControlItem* GetPreviousVisibleItem(const YTreeControlItem& item) const;

  // ---- Changes. All events are posted; those that tell an item are dropped when it is removed
  // before they are delivered.

  YTreeControlItem* GetSelectedItem() const { return selected_; }
  /// Null for none. It doesn't scroll.
  void SelectItem(YTreeControlItem* item, bool notify = false);
  /// When the selected item disappears, the closed one is selected.
  void ToggleOpen(YTreeControlItem& item);
  void ToggleCheck(YTreeControlItem& item);

  /// The item in the uppermost row.
  YTreeControlItem* GetTopItem() const { return GetItemAtIndex(GetTop()); }
  /// Both open the items that hold this one. The second one scrolls no further than it must.
  void SetTopItem(YTreeControlItem& item);
  void EnsureVisible(YTreeControlItem& item);
  void InvalidateItem(const YTreeControlItem* item);
  /// Both count from the control's top left corner. The first one is empty for an item out of view.
  YRect GetItemRect(const YTreeControlItem* item) const;
  YRect GetCheckBoxRect(const YTreeControlItem& item) const;

  YEvent<YOnNotifyParams> OnSelectionChange;
  YEvent<YOnItemParams<YTreeControlItem*>> OnItemCheck;
  YEvent<YOnItemParams<YTreeControlItem*>> OnItemOpen;
  YEvent<YOnNotifyParams> OnTopItemChange;

  // ---- Settings; set them before the tree is shown, or use the functions

  bool itemChecks = false;
  int32_t minVisibleRows = 2;  // fewer where the screen is too low
  void SetShowRoot(bool show);
  /// Before scaling by the style.
  void SetItemHeight(int32_t height);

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
  /// What the saved state keeps of an item and those below it. Returns whether that was anything.
  virtual bool StoreItemState(const YTreeControlItem& item, YXMLItem& element) const;
  virtual void LoadItemState(YTreeControlItem& item, const YXMLItem& element);
  /// Takes the items that a definition describes. Trees whose items come from elsewhere don't.
  virtual void LoadItems(const YXMLItem& element);

 private:
  friend class YTreeControlItem;

  enum class Part { None, Row, Expander, CheckBox };
  struct Hit {
    YTreeControlItem* item = nullptr;
    Part part = Part::None;
  };
  Hit HitTest(YPoint point) const;

  /// An item that comes, goes, opens or closes calls this.
  void OnItemsChanged(const YTreeControlItem* removed);
  const std::vector<YTreeControlItem*>& GetRows() const;
  void AddRows(YTreeControlItem& item, int32_t depth) const;
  int32_t GetVisibleRows() const;  // those that aren't cut off
  int32_t ClampTop(int32_t index) const;
  int32_t GetTop() const;  // the index in the uppermost row
  void UpdateScrolling();
  void UpdateScrollBar();
  void OnScrollBarChange(const YOnNotifyParams&);
  void ScrollTo(int32_t index);
  void Reveal(YTreeControlItem& item);
  int32_t GetRowHeight() const;
  /// Where the content of an item at this depth begins.
  int32_t GetContentLeft(const YTreeControlItem& item) const;

  void DrawItem(YDrawer& drawer, const YRect& row, const YTreeControlItem& item) const;
  void DrawLines(YDrawer& drawer, const YRect& row, const YTreeControlItem& item) const;

  bool HandlePress(const YSystemEvent& event);
  bool HandleWheel(const YSystemEvent& event);
  bool HandleKeyDown(const YSystemEvent& event);
  void Step(YTreeControlItem* target);
  void StepPage(int32_t direction);

  bool StoreItemPath(const YTreeControlItem* item, YXMLItem& element, const YString& key) const;
  static void ClearItemStates(YTreeControlItem& item, bool closes);
  YTreeControlItem* LoadItemPath(const YXMLItem& element, const YString& key) const;

  YScrollBar& scrollBar_;
  std::unique_ptr<YTreeControlItem> root_;
  YTreeControlItem* selected_ = nullptr;
  bool showRoot_ = true;
  int32_t itemHeight_;
  bool styleItemHeight_ = true;  // the style's own

  mutable std::vector<YTreeControlItem*> rows_;  // the items that are shown
  mutable bool rowsValid_ = false;
  /// Keeps its place when items above it come and go.
  YTreeControlItem* topItem_ = nullptr;
  /// Posted when the items are no longer those that the scroll bar speaks of.
  YEvent<YOnNotifyParams> onItemsChange_;
};
