#include "gui/controls/file_list_box.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "gui/controls/folder_look.h"
#include "gui/window/window_state.h"
#include "io/files/path.h"

namespace {

struct FileRow final : YListBoxItem {
  FileRow(const YDirectoryEntry& entry, const YString& text)
      : YListBoxItem(YContentDataRef::FromText(text)), file(entry) {}
  /// Files are found by their names, whatever of them is shown.
  YString GetText() const override { return file.name; }

  const YDirectoryEntry file;
};

/// Those that differ only in case or accents have an order, too.
bool ComesBefore(const FileRow& left, const FileRow& right) {
  if (left.file.isDirectory != right.file.isDirectory) return right.file.isDirectory;
  const int32_t order =
      YString::CompareNoCaseNoAccents(left.content->GetText(), right.content->GetText());
  return order != 0 ? order < 0 : left.file.name.ToStdWide() < right.file.name.ToStdWide();
}

}  // namespace

YFileListBox::YFileListBox(YControl* parentControl, const YString& name, bool showFolders)
    : YListBox(parentControl, name), showFolders_(showFolders) {
  startsWithFirst = false;
}

void YFileListBox::SetDirectory(const YString& folder, const YFileTypeFilterList& filters) {
  const int32_t extensions = std::accumulate(
      filters.begin(), filters.end(), 0,
      [](int32_t count, const auto& filter) { return count + filter.extensions.Count(); });
  const bool hides = extensions == 1;
  std::vector<std::unique_ptr<FileRow>> rows;
  YDirectoryEnumerator entries(folder, showFolders_, true, filters.empty() ? nullptr : &filters);
  for (YDirectoryEntry entry; entries.Next(entry);) {
    const YString path = YPath::Combine(folder, entry.name);
    const bool isShort = hides && !entry.isDirectory;
    auto row = std::make_unique<FileRow>(
        entry, isShort ? YPath::GetFileNameWithoutExtension(path) : entry.name);
    if (entry.isDirectory) row->content = YMakeFolderContent(path, entry.name);
    rows.push_back(std::move(row));
  }
  std::ranges::sort(rows, ComesBefore, [](const auto& row) -> const FileRow& { return *row; });

  const YControlLock lock(*this);
  const bool isSame = folder == folder_;
  const int32_t first = isSame ? GetFirstVisibleItem() : 0;
  const YString selected = isSame ? GetSelectedFileName() : YString();
  Clear();
  folder_ = folder;
  hidesExtensions_ = hides;
  EnsureItemList()->assign(std::move_iterator(rows.begin()), std::move_iterator(rows.end()));
  Actualise();
  SetFirstVisibleItem(first);
  // A file with a similar name isn't the one that the user has picked.
  const int32_t index = FindItemByText(selected);
  if (IsValidItemIndex(index) && GetItemAt(index).GetText() == selected) SelectIndex(index);
}

YString YFileListBox::GetSelectedFileName() const {
  const YSharedControlLock lock(*this);
  if (!IsValidItemIndex(GetCurrentIndex())) return {};
  const auto& row = static_cast<const FileRow&>(GetItemAt(GetCurrentIndex()));
  return row.file.isDirectory ? YString() : row.file.name;
}

YString YFileListBox::GetSelectedPath() const {
  const YString name = GetSelectedFileName();
  return name.IsEmpty() ? name : YPath::Combine(folder_, name);
}
