#include "gui/controls/directory_tree.h"

#include <algorithm>
#include <optional>

#include "gui/controls/folder_look.h"
#include "gui/window/window_state.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

/// A folder, or a file in a tree that shows them.
class YDirectoryTreeControl::Item final : public YTreeControlItem {
 public:
  Item(YString itemPath, bool isFolder, uint8_t options)
      : path(std::move(itemPath)), isFolder_(isFolder), options_(options) {
    flags &= static_cast<uint8_t>(~YItemExpanded);
  }

  const YString path;

  YString GetText() const override {
    const YString name = YPath::GetFileName(path);
    return name.IsEmpty() ? path : name;
  }

  /// Asks the disk only once the item is drawn, since few of many are.
  YContentDataRef GetContent() const override {
    if (!drawn_) {
      drawn_ = isFolder_ && options_ & ShowIcons ? YMakeFolderContent(path, GetText())
                                                 : YContentDataRef::FromText(GetText());
    }
    return drawn_;
  }

  bool HasItems() const override {
    if (IsOpen() || !isFolder_) return IsOpen();
    if (!mayHoldItems_) mayHoldItems_ = options_ & ShowFiles || YFile::MayHoldDirectories(path);
    return *mayHoldItems_;
  }

  /// A folder that turns out to have nothing to show doesn't stay open.
  void SetOpen(bool open) override {
    if (open == IsOpen()) return;
    if (open) {
      Read();
      mayHoldItems_ = !GetChildren().empty();
    } else {
      ClearChildren();
      mayHoldItems_.reset();
    }
    YTreeControlItem::SetOpen(open && *mayHoldItems_);
  }

 private:
  void Read() {
    std::vector<YDirectoryEntry> found;
    try {
      YDirectoryEnumerator entries(path, true, options_ & ShowFiles);
      for (YDirectoryEntry entry; entries.Next(entry);) found.push_back(entry);
    } catch (const YException&) {
      return;  // What can't be read looks empty.
    }
    std::ranges::sort(found, [](const YDirectoryEntry& left, const YDirectoryEntry& right) {
      if (left.isDirectory != right.isDirectory) return left.isDirectory;
      return YString::CompareNoCaseNoAccents(left.name, right.name) < 0;
    });
    for (const YDirectoryEntry& entry : found)
      AddItem(
          std::make_unique<Item>(YPath::Combine(path, entry.name), entry.isDirectory, options_));
  }

  const bool isFolder_;
  const uint8_t options_;
  mutable YContentDataRef drawn_;
  mutable std::optional<bool> mayHoldItems_;  // while it is closed
};

YDirectoryTreeControl::YDirectoryTreeControl(YControl* parentControl, const YString& name,
                                             const YString& rootPath, uint8_t options)
    : YTreeControl(parentControl, name), options_(options) {
  ShowRoot(rootPath.IsEmpty() ? YString("/") : rootPath);
}

void YDirectoryTreeControl::ShowRoot(YString path) {
  SetRoot(std::make_unique<Item>(std::move(path), true, options_));
  GetRoot()->SetOpen(true);
}

YString YDirectoryTreeControl::GetRootPath() const {
  const YSharedControlLock lock(*this);
  return static_cast<const Item*>(GetRoot())->path;
}

YString YDirectoryTreeControl::GetCurrentItemPath() const {
  const YSharedControlLock lock(*this);
  const auto* const selected = static_cast<const Item*>(GetSelectedItem());
  return selected ? selected->path : GetRootPath();
}

YString YDirectoryTreeControl::GetCurrentPath() const {
  return YPath::MakeRelative(GetCurrentItemPath(), GetRootPath());
}

YTreeControlItem& YDirectoryTreeControl::OpenNearest(const YString& path) const {
  YStringList names;
  path.Split(u'/', names);
  YTreeControlItem* item = GetRoot();
  for (const YString& name : names) {
    item->SetOpen(true);
    YTreeControlItem* const child = item->FindChild(name);
    if (!child) break;
    item = child;
  }
  return *item;
}

void YDirectoryTreeControl::OpenPath(const YString& path, bool notify) {
  const YControlLock lock(*this);
  YTreeControlItem* item = &OpenNearest(path);
  if (static_cast<const Item*>(item)->path != YPath::Combine(GetRootPath(), path)) {
    // The folder may be newer than what the tree shows.
    ReadAgain();
    item = &OpenNearest(path);
  }
  EnsureVisible(*item);
  SelectItem(item, notify);
}

void YDirectoryTreeControl::ReadAgain() {
  const YControlLock lock(*this);
  YXMLItem state;
  SaveState(state);
  ShowRoot(GetRootPath());
  RestoreState(state);
}
