/*
 * Remembers the path of a folder that got selected without the user, and compares it with the
 * present selection to tell whether he picked it.
 */
#include "gui/controls/picked_folder.h"

YPickedFolder::YPickedFolder(YTreeControl& tree) : tree_(tree) {
  tree.OnSelectionChange.AddHandler<&YPickedFolder::OnSelectionChange>(*this);
  tree.OnLeftClick.AddHandler<&YPickedFolder::OnClick>(*this);
}

std::vector<YString> YPickedFolder::GetNames() const {
  std::vector<YString> names;
  // Goes from the selected item up to its root: B inside A gives {B, A}. Without a selection the
  // list is empty.
  for (const YTreeControlItem* item = tree_.GetSelectedItem(); item; item = item->GetParent())
    names.push_back(item->GetText());
  return names;
}

void YPickedFolder::SetPicked(bool picked) {
  unpicked_ = picked ? std::vector<YString>() : GetNames();
  OnChange.Raise({this});
}

/// Trees also post it when they restore their selection.
void YPickedFolder::OnSelectionChange(const YOnNotifyParams&) {
  if (GetNames() != unpicked_) unpicked_.clear();
}

/// Also on the row that is selected already.
void YPickedFolder::OnClick(const YOnClickParams& click) {
  const YRect row = tree_.GetItemRect(tree_.GetSelectedItem());
  if (row.Contains(tree_.ToLocal(click.position))) SetPicked(true);
}
