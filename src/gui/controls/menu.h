#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "gui/controls/list_box.h"

class YMenu;

/// A row of a menu. It hands back its value when it is chosen, or opens a menu of its own.
///
/// The texts of the first three are markup: those from outside, such as the names of presets and
/// files, go through `YXMLEscaper::Escape`. All rows begin with a column for pictures, so that
/// their texts stand in line.
class YMenuItem : public YListBoxItem {
 public:
  static std::unique_ptr<YMenuItem> CreateWithIcon(const YString& text,
                                                   std::optional<YStdIcon> icon, int64_t value);
  static std::unique_ptr<YMenuItem> CreateWithDescription(const YString& title,
                                                          const YString& description,
                                                          std::optional<YStdIcon> icon,
                                                          int64_t value);
  /// The picture stays the caller's.
  static std::unique_ptr<YMenuItem> CreateWithImage(const YString& text, const YBitmap& image,
                                                    int64_t value);
  /// A line, which can't be chosen.
  static std::unique_ptr<YMenuItem> CreateSeparator();

  explicit YMenuItem(YContentDataRef itemContent, int64_t itemValue = 0)
      : YListBoxItem(std::move(itemContent)), value(itemValue) {}
  ~YMenuItem() override;

  /// The item deletes this one.
  void SetOwnedSubmenu(std::unique_ptr<YMenu> menu);

  int64_t value;
  bool isSeparator = false;
  YMenu* submenu = nullptr;
  /// Posted when the user has chosen the item.
  YEvent<YOnNotifyParams> OnChoose;

 private:
  std::unique_ptr<YMenu> ownedSubmenu_;
};

/// A popup menu:
///
///   YMenu& menu = …;  // lives at least until it has closed
///   menu.AddItem(std::make_unique<YMenuItem>(YContentDataRef::FromText("Copy"), kCopy));
///   menu.OnNotify2.AddHandler<&Editor::OnMenuClosed>(*this);
///   menu.ShowModeless(this);
///
/// It opens at the pointer, takes as many columns as the screen asks for, scrolls when that isn't
/// enough, and closes with a choice, with Escape, or when the user goes elsewhere. `GetResult`
/// tells the choice then.
class YMenu : public YListBox {
 public:
  explicit YMenu(YControl* owner, const YString& name = {});

  /// The menu that the elements "item" within an element describe; null when there are none.
  static std::unique_ptr<YMenu> LoadFrom(const YXMLItem& element);

  YMenuItem& GetMenuItem(int32_t index) const { return static_cast<YMenuItem&>(GetItemAt(index)); }

  /// Returns `YModalValue::Ok` when something was chosen, else `Cancel`.
  int32_t RunModal(Owner owner = {}) override;
  void ShowModeless(Owner owner = {}) override;
  /// The same, not at the pointer but right below a control.
  void ShowBelow(YControl& control);
  /// Opens it below an entry of a menu bar. `bar` gets the keys that lead out of the menu, and a
  /// `MenuResult` in place of its end.
  void ShowForMenuBar(YPoint point, YControl& bar);
  /// Closes it and all that it has opened.
  void Dismiss();
  bool IsOpen() const { return open_; }

  static constexpr int64_t kNothingChosen = -1;
  /// The value of what was chosen, also in a menu that this one has opened.
  int64_t GetResult() const { return result_; }
  YMenuItem* GetChosenItem() const { return chosenItem_; }

  YMenu* GetOpenSubmenu() const { return openSubmenu_; }
  void OpenItemSubmenu(int32_t index);

  YPoint GetContentSize() override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;

 protected:
  void DrawItemContent(YDrawer& drawer, const YContentData& content, YRect rect,
                       int32_t index) override;
  void ChooseItem(const YSystemEvent& event, int32_t index) override;
  int32_t MeasureItem(int32_t index) const override;
  void OnRemoval() override;
  /// An element with others in it opens a menu of those.
  std::unique_ptr<YListBoxItem> LoadItem(const YXMLItem& element) const override;
  /// One that opened beside its parent shows no current row until the user goes there.
  bool ShowsCurrentItem() const override { return active || openSubmenu_; }

 private:
  /// Finds the size for the screen at that point, and moves there.
  void PlaceAt(YPoint point);
  void Prepare(const Owner& owner, YPoint point);
  YMenu& GetRootMenu();
  void ActivateCurrentItem();
  void EndMenu(int32_t result);
  void ShowSubmenu(YMenu* submenu, int32_t index);
  void CloseSubmenu();
  void OnCurrentItemChange(const YOnNotifyParams&) { OpenItemSubmenu(GetCurrentIndex()); }
  void OnDeactivate(const YControl* activated);
  bool HandleMenuKey(const YSystemEvent& event);
  bool GoLeft(const YSystemEvent& event);
  bool GoRight(const YSystemEvent& event);

  YPoint place_;
  YMenuItem* chosenItem_ = nullptr;
  int64_t result_ = kNothingChosen;
  bool hasSubmenus_ = false;
  int32_t rowHeight_ = 0;  // never shrinks
  int32_t separatorHeight_ = 0;
  bool isCut_ = false;  // higher than the screen
  bool open_ = false;   // from the moment it is shown until it begins to close
  YMenu* openSubmenu_ = nullptr;
  YMenu* parentMenu_ = nullptr;
  YControl* keyOwner_ = nullptr;
};
