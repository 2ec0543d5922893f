#pragma once

#include "gui/controls/tree_control.h"

/// The folders of the disk, from a root path down or, without one, from "/". Each is read when the
/// user first gets to it, and forgotten when it is closed, so that opening it shows it as it is
/// then.
class YDirectoryTreeControl : public YTreeControl {
 public:
  enum Options : uint8_t { ShowFiles = 1, ShowIcons = 2 };
  YDirectoryTreeControl(YControl* parent, const YString& name, const YString& rootPath = {},
                        uint8_t options = ShowIcons);

  void SetRootPath(const YString& path, bool notify = false);
  YString GetRootPath() const;

  /// Opens the tree down to a folder, counted from the root path, and selects it. What doesn't
  /// exist leads to the nearest folder around it.
  void OpenPath(const YString& path, bool notify = false);
  /// Of the selected folder; that of the root when there is none.
  YString GetCurrentItemPath() const;
  /// The same, counted from the root path.
  YString GetCurrentPath() const;
};
