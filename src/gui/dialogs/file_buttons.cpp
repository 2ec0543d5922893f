#include "gui/dialogs/file_buttons.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/message_window.h"
#include "gui/dialogs/file_selector.h"
#include "gui/window/layout.h"
#include "io/files/path.h"
#include "io/xml/xml_writer.h"
#include "text/exception.h"

YString YReadFileName(YString typed) {
  typed.Trim();
  if (typed.IsEmpty() || typed == "." || typed == ".." || typed.FindChar(u'/') >= 0)
    throw YException(YFormat(Translate("\"{0}\" can't be used as a name."), typed));
  return typed;
}

YFileButtons::YFileButtons(YFileSelector& fileSelector)
    : selector_(fileSelector), folder_(fileSelector.GetDirectoryTree()) {
  folder_.OnChange.AddHandler<&YFileButtons::OnChange>(*this);
  selector_.GetFileList().OnSelectionChange.AddHandler<&YFileButtons::OnChange>(*this);
}

void YFileButtons::AddFolderPanel(YControlType type) {
  YControl& tree = selector_.GetDirectoryTree();
  // Also below the scroll bars.
  tree.AddOuterLayout<YLayoutBottom>();
  AddButton<&YFileButtons::OnCreateFolder>(tree, type, "create", "Create");
  forFolder_ = {&AddButton<&YFileButtons::OnRenameFolder>(tree, type, "rename", "Rename"),
                &AddButton<&YFileButtons::OnDeleteFolder>(tree, type, "delete", "Delete")};
  if (selector_.GetRootPath() == "/") {
    tree.AddOuterLayout<YLayoutBottom>();
    AddButton<&YFileButtons::OnRoot>(tree, type, "root", "Root");
    AddButton<&YFileButtons::OnSystemFolder<YSystemFolder::Documents>>(tree, type, "documents",
                                                                       "Documents");
    AddButton<&YFileButtons::OnSystemFolder<YSystemFolder::Home>>(tree, type, "home", "Home");
    AddButton<&YFileButtons::OnSystemFolder<YSystemFolder::Desktop>>(tree, type, "desktop",
                                                                     "Desktop");
    AddButton<&YFileButtons::OnDrives>(tree, type, "drives", "Drives");
    // Were they as wide as the widest, the tree would leave less room for the files.
    for (YControl* const button : tree.layouts.front()->GetControls())
      button->ratioFromMinimum = true;
  }
  Update();
}

void YFileButtons::AddFilePanel(YControlType type) {
  YControl& files = selector_.GetFileList();
  files.AddOuterLayout<YLayoutBottom>();
  forFile_ = {&AddButton<&YFileButtons::OnRenameFile>(files, type, "rename", "Rename"),
              &AddButton<&YFileButtons::OnDeleteFile>(files, type, "delete", "Delete")};
  Update();
}

template <auto Action>
YButton& YFileButtons::AddButton(YControl& list, YControlType type, const YString& name,
                                 const YString& text) {
  auto& button = list.AddChild<YButton>(name, YContentDataRef::FromText(Translate(text)));
  button.controlType = type;
  button.tabStop = false;
  button.useParentHelp = true;
  button.OnClick.AddHandler<Action>(*this);
  list.layouts.front()->AddControl(button);
  return button;
}

void YFileButtons::Update() {
  const bool hasFolder = CanChangeSelectedFolder();
  const bool hasFile = !selector_.GetSelectedFileName().IsEmpty();
  for (YButton* const button : forFolder_) button->SetEnabled(hasFolder);
  for (YButton* const button : forFile_) button->SetEnabled(hasFile);
}

// ---- Questions. None of them waits, since the host's windows would stand still.

template <auto Answer>
void YFileButtons::AskName(const YString& prompt, const YString& name) {
  auto window = std::make_unique<YEditTextDialog>(
      &selector_, YContentDataRef::FromText(YFormat(Translate(prompt), name)), name,
      YEditTextDialog::Options());
  window->OnText.AddHandler<Answer>(*this);
  ShowDialog(std::move(window));
}

template <auto Answer>
void YFileButtons::Ask(const YString& question) {
  auto window = YMessageDialogWindow::MakeQuestion(YContentDataRef::FromText(question), &selector_);
  window->OnYes.AddHandler<Answer>(*this);
  ShowDialog(std::move(window));
}

template <class Action>
void YFileButtons::Try(Action action) {
  try {
    action();
  } catch (const YException& exception) {
    ShowDialog(
        YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), &selector_));
  }
}

void YFileButtons::ShowDialog(std::unique_ptr<YControl> dialog) {
  dialog_ = std::move(dialog);
  dialog_->ShowModeless();
}

// ---- Folders

/// The root, drives and the user's home keep their names, and all that is in them.
bool YFileButtons::CanChange(const YString& folder) const {
  return folder != selector_.GetRootPath() && !YFile::HoldsDrive(folder) &&
         !YFile::HoldsHome(folder);
}

bool YFileButtons::CanChangeSelectedFolder() const {
  return folder_.IsPicked() && CanChange(selector_.GetDirectoryTree().GetCurrentItemPath());
}

bool YFileButtons::TakeFolder() {
  if (!goToMeantFolder()) return false;
  path_ = selector_.GetDirectoryTree().GetCurrentItemPath();
  return true;
}

/// Runs a change, which hands out the folder to go to, and shows what is there then, also after one
/// that broke off half-way.
template <class Change>
void YFileButtons::ChangeFolders(Change change) {
  YString folder = path_;
  Try([&] { folder = change(); });
  YDirectoryTreeControl& tree = selector_.GetDirectoryTree();
  tree.ReadAgain();
  tree.OpenPath(YPath::MakeRelative(folder, tree.GetRootPath()), true);
  // One that has gone meanwhile leads to the folder around it.
  if (tree.GetCurrentItemPath() != folder) SetFolderPicked(false);
}

void YFileButtons::OnCreateFolder(const YOnClickParams&) {
  if (TakeFolder()) AskName<&YFileButtons::CreateFolder>("Enter new directory name", {});
}

/// The name may be a way through several new folders.
void YFileButtons::CreateFolder(const YOnStringParams& entered) {
  ChangeFolders([&] {
    YStringList names;
    entered.text.Split(u'/', names);
    if (names.IsEmpty()) names.Append({});
    YString path = path_;
    for (const YString& name : names) path = YPath::Combine(path, YReadFileName(name));
    YFile::CreatePath(path);
    return path;
  });
}

void YFileButtons::OnRenameFolder(const YOnClickParams&) {
  if (!TakeFolder() || !CanChangeSelectedFolder()) return;
  AskName<&YFileButtons::RenameFolder>("Rename directory \"{0}\" to", YPath::GetFileName(path_));
}

void YFileButtons::RenameFolder(const YOnStringParams& entered) {
  ChangeFolders([&] {
    const YString path = YPath::Combine(YPath::GetDirectory(path_), YReadFileName(entered.text));
    YFile::Rename(path_, path);
    return path;
  });
}

/// The list beside the folder shows only some of its files, so the question says how much there is.
void YFileButtons::OnDeleteFolder(const YOnClickParams&) {
  if (!TakeFolder() || !CanChangeSelectedFolder()) return;
  YString question = YFormat(
      Translate("Are you sure you want to delete directory \"{0}\" and all subdirectories?"),
      path_);
  constexpr std::chrono::milliseconds kPatience(200);
  const auto [count, isWhole] = YFile::CountContent(path_, kPatience);
  if (count > 0) {
    question += "\n" + YFormat(isWhole ? Translate("Files and directories in it: {0}.")
                                       : Translate("Files and directories in it: more than {0}."),
                               count);
  }
  Ask<&YFileButtons::DeleteFolder>(question);
}

void YFileButtons::DeleteFolder(const YOnNotifyParams&) {
  // A drive may have been plugged in since the question.
  if (!CanChange(path_)) return;
  ChangeFolders([&] {
    YFile::WalkDirectory(path_, YFile::DeleteCallback);
    return YPath::GetDirectory(path_);
  });
  // Else the same two clicks would delete the folder around it, too.
  SetFolderPicked(false);
}

// ---- Files

/// The same for the files of the selected folder; the change hands out the one to select.
template <class Change>
void YFileButtons::ChangeFiles(Change change) {
  YString file;
  Try([&] { file = change(); });
  selector_.UpdateFileList(file);
}

/// What the list shows of the picked file.
YString YFileButtons::GetShownName() const {
  return selector_.GetFileList().HidesExtensions() ? YPath::GetFileNameWithoutExtension(path_)
                                                   : YPath::GetFileName(path_);
}

bool YFileButtons::TakeFile() {
  if (!goToMeantFolder()) return false;
  path_ = selector_.GetFileList().GetSelectedPath();
  return !path_.IsEmpty();
}

void YFileButtons::OnRenameFile(const YOnClickParams&) {
  if (TakeFile()) AskName<&YFileButtons::RenameFile>("Rename file \"{0}\" to", GetShownName());
}

/// A file whose extension isn't shown keeps it.
void YFileButtons::RenameFile(const YOnStringParams& entered) {
  ChangeFiles([&] {
    YString name = YReadFileName(entered.text);
    const YString extension = YPath::GetExtension(path_);
    if (selector_.GetFileList().HidesExtensions() && !extension.IsEmpty() &&
        !YPath::GetExtension(name).EqualsNoCase(extension))
      name = YPath::AppendExtension(name, extension);
    YFile::Rename(path_, YPath::Combine(YPath::GetDirectory(path_), name));
    return name;
  });
}

void YFileButtons::OnDeleteFile(const YOnClickParams&) {
  if (!TakeFile()) return;
  Ask<&YFileButtons::DeleteFile>(
      YFormat(Translate("Are you sure you want to delete file \"{0}\"?"), GetShownName()));
}

void YFileButtons::DeleteFile(const YOnNotifyParams&) {
  ChangeFiles([&] {
    YFile::Delete(path_);
    return YString();
  });
}

// ---- Ways to other places

void YFileButtons::OpenFolder(const YString& path) {
  YDirectoryTreeControl& tree = selector_.GetDirectoryTree();
  tree.OpenPath(YPath::MakeRelative(path, tree.GetRootPath()));
  // Also when it was there already: another one may have been typed meanwhile.
  tree.OnSelectionChange.AddPending({&tree});
  SetFolderPicked(tree.GetCurrentItemPath() == path);
  YTreeControlItem& folder = *tree.GetSelectedItem();
  if (!folder.IsOpen()) tree.ToggleOpen(folder);
}

template <YSystemFolder Folder>
void YFileButtons::OnSystemFolder(const YOnClickParams&) {
  Try([&] { OpenFolder(YFile::GetSystemPath(Folder)); });
}

void YFileButtons::OnDrives(const YOnClickParams&) {
  drives_.Clear();
  YFile::GetLogicalDrives(drives_);
  driveMenu_ = std::make_unique<YMenu>(&selector_);
  for (int32_t i = 0; i < drives_.Count(); ++i) {
    driveMenu_->AddItem(
        YMenuItem::CreateWithIcon(YXMLEscaper::Escape(drives_[i]), YStdIcon::Directory, i));
  }
  driveMenu_->OnNotify2.AddHandler<&YFileButtons::OnDriveMenuClosed>(*this);
  driveMenu_->ShowModeless(&selector_);
}

void YFileButtons::OnDriveMenuClosed(const YOnNotifyParams&) {
  if (driveMenu_->GetResult() != YMenu::kNothingChosen)
    OpenFolder(drives_[static_cast<int32_t>(driveMenu_->GetResult())]);
}
