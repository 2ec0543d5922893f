#pragma once

#include "gui/controls/directory_tree.h"
#include "gui/controls/file_list_box.h"
#include "gui/window/panels.h"

class YFileButtons;

/// What a file selector shows, as bits of one word. 32 and 64 are for icons of files, which the
/// system doesn't give.
enum YFileSelectorOptions : uint16_t {
  YShowCaptions = 1,
  YShowFolderButtons = 2,
  YShowFileButtons = 4,
  YShowFolderIcons = 16,
  YShowFilesOnly = 128,  // of the folder that the owner opens
  YShowAsUsual = YShowFolderButtons | YShowFileButtons | YShowFolderIcons
};

/// The folders of the disk, and beside them the files of the selected one, with buttons for what
/// users do to both. File dialogs consist of it.
///
/// Paths count from the root path, but for that of the root itself. The file list is empty and
/// disabled while the selected folder can't be read.
class YFileSelector : public YPanel {
 public:
  /// Without a root path it shows the whole disk. One that doesn't exist is created.
  explicit YFileSelector(YControl* parent, const YString& name = {}, const YString& rootPath = {},
                         uint16_t options = YShowAsUsual);
  ~YFileSelector() override;

  /// Lists the files that one of the filters accepts, or every file where there is no filter. The
  /// selected file stays selected when it is among them.
  void SetFilters(YFileTypeFilterList filters);
  /// Opens the tree down to a folder, or to the nearest one around it that exists, and lists its
  /// files.
  void OpenFolder(const YString& path, const YString& fileName = {});
  /// Selects a file of the list. A name that isn't there changes nothing.
  void SelectFile(const YString& fileName) { files_.SelectFile(fileName); }
  /// Reads the selected folder again. Without a name, the selected file stays selected.
  void UpdateFileList(const YString& fileName = {});

  YString GetRootPath() const { return tree_.GetRootPath(); }
  YString GetCurrentPath() const { return tree_.GetCurrentPath(); }
  /// Empty until one is selected: a folder opens without any.
  YString GetSelectedFileName() const { return files_.GetSelectedFileName(); }

  YDirectoryTreeControl& GetDirectoryTree() const { return tree_; }
  YFileListBox& GetFileList() const { return files_; }
  YFileButtons& GetButtons() const { return *buttons_; }

  /// All are posted. The list shows the files of the new folder by then.
  YEvent<YOnNotifyParams> OnDirectoryChange;
  YEvent<YOnNotifyParams> OnFileClick;
  YEvent<YOnNotifyParams> OnFileActivate;  // by a double click

  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void RestoreState(const YXMLItem& item) override;

 private:
  YControl& AddSplitter();
  void OnTreeSelectionChange(const YOnNotifyParams&) { UpdateFileList(); }
  template <auto Event>
  void OnListClick(const YOnClickParams& click);

  YDirectoryTreeControl& tree_;
  YFileListBox& files_;
  YFileTypeFilterList filters_;
  std::unique_ptr<YFileButtons> buttons_;
};
