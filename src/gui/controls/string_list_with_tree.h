#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "gui/window/panels.h"
#include "text/string_list.h"

class YListBox;
class YSplitter;
class YTreeControl;
class YTreeControlItem;

/// Picks one of many named values, which are sorted into groups: a tree shows the groups, and a
/// list what the selected one holds. Without groups there is the list alone.
class YStringListBoxWithTree : public YContainer {
 public:
  /// The title is that of the group which holds all others.
  YStringListBoxWithTree(YControl* parent, const YString& name, const YString& title);

  /// The last text names the value, those before it the groups on the way there.
  void AddItem(const YStringList& path, int64_t value);
  /// Shows the first item with this value. Throws when there is none.
  void SetSelectedItem(int64_t value);
  std::optional<int64_t> GetSelectedValue() const;

  void ApplyLayout() override;
  /// Lists what the selected group holds.
  void Actualise() override;

 protected:
  YListBox& GetVisibleList() const { return hasGroups_ ? list_ : singleList_; }

  YSplitter& splitter_;
  YTreeControl& tree_;
  YListBox& list_;
  /// Shows the same rows where there are no groups.
  YListBox& singleList_;

 private:
  struct Entry {
    const YTreeControlItem* group;
    YString name;
    int64_t value;
  };
  struct Row;

  std::vector<Entry> entries_;
  bool hasGroups_ = false;
  // What the rows were made of.
  const YTreeControlItem* shownGroup_ = nullptr;
  size_t shownEntries_ = 0;
};

/// The same as a dialog. `RunModal` returns `YModalValue::Ok` when something was picked.
class YStringListBoxWithTreeWindow : public YStringListBoxWithTree {
 public:
  YStringListBoxWithTreeWindow(const YString& name, const YString& windowTitle,
                               const YString& title);

 private:
  void OnDoubleClick(const YOnClickParams&);
};
