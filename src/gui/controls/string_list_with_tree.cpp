/*
 * Sorts named values into a tree of groups and lists the rows of one group at a time, as a control
 * and as a dialog. AddItem only records entries and grows the tree; the rows are made in
 * Actualise, which ApplyLayout and SetSelectedItem call. A row carries the position of its entry
 * in entries_, which leads from a selected row back to its value. One list stands beside the tree
 * and one alone, and hasGroups_ decides which of them is read.
 */
#include "gui/controls/string_list_with_tree.h"

#include <algorithm>

#include "gui/controls/list_box.h"
#include "gui/controls/splitter.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/tree_control.h"
#include "gui/window/window_state.h"
#include "text/exception.h"

// The list holds only part of the entries, so row and entry numbers differ: if a group owns
// entries 1 and 3, its second row has index 3.
struct YStringListBoxWithTree::Row : YStringListBoxItem {
  Row(const Entry& entry, size_t entryIndex) : YStringListBoxItem(entry.name), index(entryIndex) {}
  size_t index;
};

YStringListBoxWithTree::YStringListBoxWithTree(YControl* parentControl, const YString& name,
                                               const YString& title)
    : YContainer(parentControl, name),
      splitter_(AddChild<YSplitter>("splitter")),
      tree_(splitter_.AddChild<YTreeControl>("tree")),
      list_(splitter_.AddChild<YListBox>("list")),
      singleList_(AddChild<YListBox>("listsingle")) {
  tree_.SetRoot(std::make_unique<YTreeControlItem>(YContentDataRef::FromText(title)));
  tree_.OnSelectionChange.AddHandler<&YControl::OnActualiseEvent>(static_cast<YControl&>(*this));
  singleList_.ShareItems(list_);
  tree_.minClientWidth = list_.minClientWidth = 200;
  singleList_.minClientWidth = 300;
  tree_.minClientHeight = list_.minClientHeight = singleList_.minClientHeight = 200;
  splitter_.SetGridSize(2, 1);
  splitter_.SetCellControl(0, 0, &tree_);
  splitter_.SetCellControl(1, 0, &list_);
  splitter_.visible = false;
  SetClientControl(&singleList_);
}

void YStringListBoxWithTree::AddItem(const YStringList& path, int64_t value) {
  if (path.Count() == 0) return;
  const YControlLock lock(*this);
  YTreeControlItem* group = tree_.GetRoot();
  // The last text is left out because it names the value. With "Keys", "", "Piano" the group Keys
  // is found or made, the empty text is skipped, and Piano becomes an entry of Keys.
  for (int32_t i = 0; i + 1 < path.Count(); ++i) {
    if (path[i].IsEmpty()) continue;
    YTreeControlItem* const known = group->FindChild(path[i]);
    group = known ? known
                  : &group->AddItem(
                        std::make_unique<YTreeControlItem>(YContentDataRef::FromText(path[i])));
  }
  entries_.push_back({group, path[path.Count() - 1], value});
  // The tree appears once, with the first entry below the root, and stays from then on.
  if (hasGroups_ || group == tree_.GetRoot()) return;
  hasGroups_ = true;
  singleList_.visible = false;
  splitter_.visible = true;
  SetClientControl(&splitter_);
}

void YStringListBoxWithTree::ApplyLayout() {
  Actualise();
  YContainer::ApplyLayout();
}

void YStringListBoxWithTree::Actualise() {
  const YControlLock lock(*this);
  const YTreeControlItem* const selected = tree_.GetSelectedItem();
  const YTreeControlItem* const group = selected ? selected : tree_.GetRoot();
  // Entries are only appended, so an equal count means equal entries. Returning here keeps the
  // present rows instead of clearing and rebuilding them.
  if (group == shownGroup_ && entries_.size() == shownEntries_) return;
  shownGroup_ = group;
  shownEntries_ = entries_.size();
  list_.Clear();
  for (size_t i = 0; i < entries_.size(); ++i) {
    if (entries_[i].group == group) list_.AddItem(std::make_unique<Row>(entries_[i], i));
  }
  singleList_.Actualise();
}

void YStringListBoxWithTree::SetSelectedItem(int64_t value) {
  const YControlLock lock(*this);
  const auto entry = std::ranges::find(entries_, value, &Entry::value);
  if (entry == entries_.end()) throw YException("Unknown item to set.");
  tree_.SelectItem(const_cast<YTreeControlItem*>(entry->group));
  // The rows must be those of the group just selected before they are searched.
  Actualise();
  for (int32_t i = 0; i < list_.GetItemCount(); ++i) {
    // Compared by position, since several entries may share a value or a name.
    if (static_cast<Row&>(list_.GetItemAt(i)).index !=
        static_cast<size_t>(entry - entries_.begin()))
      continue;
    list_.SelectIndex(i);
    singleList_.SelectIndex(i);
  }
}

std::optional<int64_t> YStringListBoxWithTree::GetSelectedValue() const {
  const YSharedControlLock lock(*this);
  const YListBox& list = GetVisibleList();
  const int32_t index = list.GetCurrentIndex();
  if (!list.IsValidItemIndex(index)) return std::nullopt;
  return entries_[static_cast<Row&>(list.GetItemAt(index)).index].value;
}

YStringListBoxWithTreeWindow::YStringListBoxWithTreeWindow(const YString& name,
                                                           const YString& windowTitle,
                                                           const YString& title)
    : YStringListBoxWithTree(nullptr, name, title) {
  InitializeWindow(nullptr, windowTitle, {1, 1});
  saveSubControlState = false;
  captionButtons &= static_cast<uint8_t>(~ButtonHelp);
  for (YListBox* const list : {&list_, &singleList_}) {
    list->OnLeftDoubleClick.AddHandler<&YStringListBoxWithTreeWindow::OnDoubleClick>(*this);
  }
  YOkCancelButtons(*this, true);
}

void YStringListBoxWithTreeWindow::OnDoubleClick(const YOnClickParams&) {
  // A double click that leaves no row selected must not end the dialog with Ok.
  if (GetSelectedValue()) EndWindow(YModalValue::Ok);
}
