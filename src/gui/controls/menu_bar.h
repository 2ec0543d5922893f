#pragma once

#include <memory>
#include <vector>

#include "gui/controls/menu.h"

/// What was chosen: an item of the menu below an entry, or an entry without a menu.
struct YOnMenuParams : YOnNotifyParams {
  YMenu* menu = nullptr;
  YObject* item = nullptr;
};

/// A row of entries, most of them with a menu below. A click opens the first menu; from then on the
/// mouse and the keys lead from menu to menu, until one closes.
class YMenuBar : public YControl {
 public:
  explicit YMenuBar(YControl* parent, const YString& name = {});

  /// An entry. Its menu may be deleted before it.
  class Item : public YObject {
   public:
    explicit Item(YContentDataRef itemContent, YMenu* itemMenu = nullptr);
    Item(YContentDataRef itemContent, std::unique_ptr<YMenu> itemMenu);
    ~Item() override;
    Item(const Item&) = delete;
    Item& operator=(const Item&) = delete;
    YMenu* GetMenu() const { return menu_; }

    YContentDataRef content;
    bool enabled = true;
    /// Posted when an entry without a menu was clicked.
    YEvent<YOnNotifyParams> OnClick;

   private:
    friend class YMenuBar;
    /// Lies in the menu, and tells the entry of its end.
    struct Link;
    YMenu* menu_ = nullptr;
    std::unique_ptr<YMenu> ownedMenu_;
    YPoint size_;
  };

  Item& AddItem(std::unique_ptr<Item> item);
  /// The highlighted entry, or -1.
  int32_t GetCurrentItem() const { return current_; }
  void SetCurrentItem(int32_t index);
  /// Whether menus open as soon as the mouse reaches their entry.
  bool IsOpen() const { return open_; }
  /// Counts from the bar's top left corner.
  YRect GetItemRect(int32_t index) const;

  YEvent<YOnMenuParams> OnMenu;

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;

 private:
  Item* GetItem(int32_t index) const;
  /// The menu that an entry would open, or null.
  YMenu* GetMenuOf(int32_t index) const;
  int32_t GetItemAt(int32_t x) const;
  void MeasureItems(int32_t height);
  void DrawItem(YDrawer& drawer, int32_t index) const;
  void OpenMenu();
  bool HandlePointer(const YSystemEvent& event);
  bool HandleMenuResult(const YSystemEvent& event);

  std::vector<std::unique_ptr<Item>> items_;
  int32_t current_ = -1;
  bool open_ = false;
};
