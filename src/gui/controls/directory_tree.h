#pragma once

#include "gui/controls/tree_control.h"

/// The folders of the disk, from a root path down or, without one, from "/". Each is read when it
/// is opened, and forgotten when it is closed, so that opening it shows it as it is then. Folders
/// that are closed are never listed: that could wait for a network drive.
class YDirectoryTreeControl : public YTreeControl {
 public:
  enum Options : uint8_t { ShowFiles = 1, ShowIcons = 2 };
  explicit YDirectoryTreeControl(YControl* parent, const YString& name = {},
                                 const YString& rootPath = {}, uint8_t options = ShowIcons);

  YString GetRootPath() const;
  /// Of the selected folder; that of the root when there is none.
  YString GetCurrentItemPath() const;
  /// The same, counted from the root path.
  YString GetCurrentPath() const;

  /// Opens the tree down to a folder, counted from the root path, and selects it. What doesn't
  /// exist leads to the nearest folder around it.
  void OpenPath(const YString& path, bool notify = false);
  /// Shows the folders as they are now; those that were open stay so.
  void ReadAgain();

 protected:
  /// The items are folders.
  void LoadItems(const YXMLItem&) override {}

 private:
  class Item;

  void ShowRoot(YString path);
  /// The folder with this path, or the nearest one around it; those on the way are open then.
  YTreeControlItem& OpenNearest(const YString& path) const;

  const uint8_t options_;
};
