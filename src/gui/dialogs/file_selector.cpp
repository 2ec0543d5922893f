/*
 * Joins a directory tree and a file list, side by side in a splitter or with the tree hidden, and
 * keeps the list in step with the selected folder. Another folder, another filter and a restored
 * state all lead to UpdateFileList, which reads the folder, selects a file and has the buttons
 * adapt. Owners hear of a change after that, and clicks on files reach them as posted events.
 */
#include "gui/dialogs/file_selector.h"

#include "gui/controls/help_text.h"
#include "gui/controls/splitter.h"
#include "gui/dialogs/file_buttons.h"
#include "gui/window/window_state.h"
#include "text/exception.h"

namespace {

/// The tree begins at the nearest folder when this one can't be created.
const YString& CreateRoot(const YString& path) {
  try {
    YFile::CreatePath(path);
  } catch (const YException&) {
  }
  // Returned in either case, so that the call fits into the initializer list, ahead of the tree.
  return path;
}

}  // namespace

// The list joins whatever parent the tree was given, so tree_ has to be initialized before files_.
YFileSelector::YFileSelector(YControl* parentControl, const YString& name, const YString& rootPath,
                             uint16_t options)
    : YPanel(parentControl, name, false),
      tree_((options & YShowFilesOnly ? *this : AddSplitter())
                .AddChild<YDirectoryTreeControl>(
                    "DirectoryTree", CreateRoot(rootPath),
                    uint8_t(options & YShowFolderIcons ? YDirectoryTreeControl::ShowIcons : 0))),
      files_(tree_.parent->AddChild<YFileListBox>("FileList")) {
  tree_.minVisibleRows = files_.minVisibleRows = 4;
  tree_.useParentHelp = files_.useParentHelp = true;
  if (options & YShowCaptions) {
    tree_.SetCaption(Translate("Directory tree"), YCaptionType::Normal);
    files_.SetCaption(Translate("Available files"), YCaptionType::Normal);
  }
  // The buttons have to exist before UpdateFileList first runs, as it ends by updating them.
  buttons_ = std::make_unique<YFileButtons>(*this);
  if (options & YShowFolderButtons) buttons_->AddFolderPanel();
  if (options & YShowFileButtons) buttons_->AddFilePanel();
  if (options & YShowFilesOnly) {
    // The hidden tree still holds the folder that OpenFolder sets and the list reads.
    tree_.SetVisible(false);
    SetClientControl(&files_);
  } else {
    // The cast holds because the same option decided above that the parent is a splitter.
    auto& splitter = static_cast<YSplitter&>(*tree_.parent);
    splitter.SetCellControl(0, 0, &tree_);
    splitter.SetCellControl(1, 0, &files_);
  }

  // The list is read again before others hear of another folder.
  tree_.OnSelectionChange.AddHandler<&YFileSelector::OnTreeSelectionChange>(*this);
  tree_.OnSelectionChange.ForwardTo(OnDirectoryChange);
  tree_.OnSelectionChange.ForwardTo(OnNotify);
  files_.OnSelectionChange.ForwardTo(OnNotify);
  files_.OnLeftClick.AddHandler<&YFileSelector::OnListClick<&YFileSelector::OnFileClick>>(*this);
  files_.OnLeftDoubleClick.AddHandler<&YFileSelector::OnListClick<&YFileSelector::OnFileActivate>>(
      *this);
  UpdateFileList();
}

// Defined where YFileButtons is a whole type, which its unique_ptr needs.
YFileSelector::~YFileSelector() = default;

YControl& YFileSelector::AddSplitter() {
  auto& splitter = AddChild<YSplitter>("splitter");
  splitter.SetGridSize(2, 1);
  splitter.useParentHelp = true;
  SetClientControl(&splitter);
  return splitter;
}

void YFileSelector::SetFilters(YFileTypeFilterList filters) {
  const YControlLock lock(*this);
  filters_ = std::move(filters);
  UpdateFileList();
}

void YFileSelector::OpenFolder(const YString& path, const YString& fileName) {
  const YControlLock lock(*this);
  tree_.OpenPath(path);
  // Called directly because the handler of the tree's selection change can't pass on a file name.
  UpdateFileList(fileName);
}

void YFileSelector::UpdateFileList(const YString& fileName) {
  // OpenFolder and others already hold this lock, so it is taken twice on the same thread.
  const YControlLock lock(*this);
  try {
    files_.SetDirectory(tree_.GetCurrentItemPath(), filters_);
    files_.SetEnabled(true);
    SelectFile(fileName);
  } catch (const YException&) {
    // Without this, the files of the previous folder would stay listed under one that can't be
    // read.
    files_.Clear();
    files_.SetEnabled(false);
  }
  // Outside the try block, so the buttons also adapt when reading has failed.
  buttons_->Update();
}

/// A click below the last row means no file.
template <auto Event>
void YFileSelector::OnListClick(const YOnClickParams& click) {
  // The current row needn't be the one under the mouse, so the click has to lie within its
  // rectangle.
  const YRect row = files_.GetItemRect(files_.GetCurrentIndex());
  if (row.Contains(files_.ToLocal(click.position))) (this->*Event).AddPending({this});
}

void YFileSelector::GetHelpDescription(YXMLItem& item) const {
  YPanel::GetHelpDescription(item);
  YWriteHelp({"File selector",
              "File selector contains a directory tree you use to move across the file system. In "
              "many cases the range is limited to a subtree to maintain better organisation. Next "
              "to the tree you can see list of files present in selected directory. There is a "
              "splitter between both of them you can use to change size of both of the lists."},
             item);
}

/// The list can only find its file once it holds those of the restored folder.
void YFileSelector::RestoreState(const YXMLItem& item) {
  const YControlLock lock(*this);
  // The same item is restored twice: first with the list left out, so that the tree finds its
  // folder, then with the tree left out, so that the list finds its file. Both flags have to be
  // set again, or later states would lack that part.
  files_.enableSaveState = false;
  YPanel::RestoreState(item);
  files_.enableSaveState = true;
  UpdateFileList();
  tree_.enableSaveState = false;
  YPanel::RestoreState(item);
  tree_.enableSaveState = true;
}
