#pragma once

#include "gui/controls/list_box.h"
#include "io/files/file.h"

/// The files of one folder, for those who let the user pick one:
///
///   auto& files = AddChild<YFileListBox>("FileList");
///   files.SetDirectory(folder, &filters);
///
/// It shows the folder as it was when it was read; `SetDirectory` reads it again.
class YFileListBox : public YListBox {
 public:
  enum Options : uint8_t { ShowFolders = 1, ShowIcons = 2 };
  explicit YFileListBox(YControl* parent, const YString& name = {}, uint8_t options = ShowIcons);

  /// Lists what the filters accept; null accepts every file. They live as long as the list. A
  /// folder that can't be read throws, and the list stays as it was.
  void SetDirectory(const YString& folder, const YFileTypeFilterList* filters);

  /// The one with exactly this name; else the first that differs from it in case or accents only;
  /// else -1.
  int32_t IndexOfName(const YString& fileName) const;
  /// Both are empty when the current row is none, or a folder.
  YString GetSelectedFileName() const;
  YString GetSelectedPath() const;
};
