#pragma once

#include <vector>

#include "gui/controls/tree_control.h"

/// Knows whether the user himself has gone to the folder that a tree shows as selected. A window
/// may have opened with it, or it is left after another was deleted: nothing may delete it then
/// before he has clicked on it, or come back to it.
class YPickedFolder final : public YEventTarget {
 public:
  explicit YPickedFolder(YTreeControl& tree);

  bool IsPicked() const { return unpicked_.empty() || GetNames() != unpicked_; }
  /// About the folder that is selected now.
  void SetPicked(bool picked);

  /// The answer is another one, or may be, though the selection is the same.
  YCallback<YOnNotifyParams> OnChange;

 private:
  /// Of the selected folder and those around it. Trees are often made anew.
  std::vector<YString> GetNames() const;
  void OnSelectionChange(const YOnNotifyParams&);
  void OnClick(const YOnClickParams& click);

  YTreeControl& tree_;
  std::vector<YString> unpicked_;  // to which the window went by itself; empty for none
};
