#pragma once

#include <memory>
#include <vector>

#include "gui/window/content.h"
#include "gui/window/control.h"
#include "values/variable_ref.h"

class YMenu;
class YRepeaterButton;

/// A row of tabs, each with a page that is shown while the tab is chosen. The tabs share the width,
/// or keep their own and scroll.
///
///   auto& tabs = AddChild<YTabSet>("tabs", YTabSet::FitAll);
///   tabs.AddTab(YContentDataRef::FromText("Colours"), &AddChild<YPanel>("colours", true));
class YTabSet : public YControl {
 public:
  enum Fit : bool { Scroll = false, FitAll = true };
  explicit YTabSet(YControl* parent, const YString& name = {}, Fit fit = Scroll);
  ~YTabSet() override;

  /// The page belongs to its parent. A size is one before scaling by the style; 0 is that of the
  /// content.
  void AddTab(const YContentDataRef& content, YControl* page = nullptr, int32_t size = 0);
  void SetFitAllButtons(bool on);

  int32_t GetCount() const { return static_cast<int32_t>(items_.size()); }
  /// Also when a variable of the owner's holds another number.
  int32_t GetSelected() const { return Limit(selected_.Get()); }
  void SetSelectedVariable(const YVariableRef<int32_t>& selected, bool notify = false);

  YRect GetTabRect(int32_t index) const;
  /// -1 beside the tabs.
  int32_t GetTabAt(YPoint point) const;

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  void Actualise() override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool ProcessWindowSystemEvent(YControl* child, const YSystemEvent& event) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 protected:
  virtual void DrawTab(YDrawer& drawer, int32_t index, const YRect& contentRect, uint8_t state);
  virtual void ShowContextMenu();

 private:
  struct Item {
    YContentDataRef content;
    YContentDataRef selectedContent;  // in bold
    YControl* page;
    int32_t ownSize;
    int32_t size = 0;  // as the style wants it now
  };
  /// What the style leaves beside the content of a tab, and from one content to the next.
  struct Gaps {
    int32_t left;
    int32_t right;
    int32_t step;
  };

  const Item& Get(int32_t index) const { return items_[static_cast<size_t>(index)]; }
  int32_t Limit(int32_t index) const { return std::max(std::min(index, GetCount() - 1), 0); }
  /// Its content stands where it says, not always in the middle.
  void AddItem(const YContentDataRef& content, YControl* page, int32_t size);
  Gaps GetGaps() const;
  void Measure(Item& item);
  YControl* GetPage() const;
  void ShowPage();
  void ScrollToTab(int32_t index);
  void UpdateScrollButtons();
  void PaintTab(YDrawer& drawer, int32_t index);
  void SetHotTab(int32_t index);
  void OnDownButton(const YOnClickParams&);
  void OnUpButton(const YOnClickParams&);
  void OnMenuChoice(const YOnNotifyParams&);

  std::vector<Item> items_;
  YVariableRef<int32_t> selected_;
  int32_t hotTab_ = -1;  // under the mouse
  int32_t scrollOffset_ = 0;
  bool fitAll_;
  bool actualising_ = false;
  YRepeaterButton& downButton_;
  YRepeaterButton& upButton_;
  std::unique_ptr<YMenu> menu_;
};
