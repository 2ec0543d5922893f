#pragma once

#include "gui/controls/list_box.h"
#include "io/files/file.h"

/// The files of one folder, for those who let the user pick one:
///
///   auto& files = AddChild<YFileListBox>("FileList");
///   files.SetDirectory(folder, filters);
///
/// It shows the folder as it was when it was read; `SetDirectory` reads it again. No file is the
/// current one before the user picks it, so that nothing happens to one that nobody pointed at.
class YFileListBox : public YListBox {
 public:
  /// The folders follow the files.
  explicit YFileListBox(YControl* parent, const YString& name = {}, bool showFolders = false);

  /// Lists the files that one of the filters accepts, or every file where there is no filter. A
  /// folder that can't be read throws, and the list stays as it was.
  void SetDirectory(const YString& folder, const YFileTypeFilterList& filters = {});
  const YString& GetDirectory() const { return folder_; }
  /// Picks the file with exactly this name; else the first one that differs from it in case or
  /// accents only.
  void SelectFile(const YString& fileName) { SelectIndex(FindItemByText(fileName)); }

  /// Both are empty when the current row is none, or a folder.
  YString GetSelectedFileName() const;
  YString GetSelectedPath() const;
  /// When the filters know a single extension, the rows don't repeat it.
  bool HidesExtensions() const { return hidesExtensions_; }

 protected:
  /// The rows are files.
  std::unique_ptr<YListBoxItem> LoadItem(const YXMLItem&) const override { return nullptr; }

 private:
  const bool showFolders_;
  bool hidesExtensions_ = false;
  YString folder_;
};
