/*
 * Builds a window around a file selector, in which the user picks a file to load or types a name
 * to save under. What the selector shows flows into the path field through ShowPath, and a path
 * typed there flows back through OpenTypedPath; shownPath_ tells the two apart. The OK button and
 * a double click both end in OnOk, which settles the typed folder first, then checks the name, and
 * leaves it to Accept to close the window or to ask about replacing a file. The path reaches the
 * caller in OnClosed, after the window has ended with Ok.
 */
#include "gui/dialogs/file_dialog.h"

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/menu.h"
#include "gui/controls/message_window.h"
#include "gui/dialogs/file_buttons.h"
#include "gui/draw/attributes.h"
#include "gui/window/layout.h"
#include "gui/window/window_state.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

/// Puts a label, in line with the title of the window, and its field into the last layout.
void AddLabelled(YControl& window, const YString& label, YEdit& edit) {
  YStatic::CreateLabel(window, YContentDataRef::FromText(label), edit).layoutBorderX = 8;
  edit.layoutBorderY = 4;
}

/// Nobody keeps files in the root of the disk. It is the place to start if there is no better one.
YString FindHome() {
  try {
    return YFile::GetSystemPath(YSystemFolder::Home);
  } catch (const YException&) {
    return {};
  }
}

}  // namespace

// The parameter `filters` is empty once it has been moved from, so the body and AddRows have to
// read filters_.
YFileDialog::YFileDialog(YControl* ownerControl, const YString& name, Mode mode,
                         const YString& title, YFileTypeFilterList filters, const YString& rootPath,
                         uint16_t options)
    : YWindow(ownerControl, name, title, {1, 1}),
      filters_(std::move(filters)),
      path_(AddChild<YEdit>("path", YString(), true)),
      selector_(AddChild<YFileSelector>("fileselector", rootPath, options)) {
  const YPoint screen = GetWorkArea(ownerControl).Size();
  SetSize({screen.x / 3, screen.y / 3});
  // SaveState and RestoreState hand the selector and the custom area items of their own, so the
  // window leaves its children out.
  saveSubControlState = false;
  captionButtons &= static_cast<uint8_t>(~ButtonHelp);
  SetHelp(
      Translate("<p><name>File selection window</name> serves to select a file to save data to or "
                "load from. You can see a file selector in the middle of the window. File selector "
                "contains a directory tree you use to move across the file system. In many cases "
                "the range is limited to a subtree to maintain better organisation. Next to the "
                "tree you can see list of files present in selected directory. There is a splitter "
                "between both of them you can use to change size of both of the lists.</p>"));
  AddLabelled(*this, Translate("Path"), path_);
  path_.SetHelp(
      Translate("<name>Path</name> contains current path. Write a different one and press enter to "
                "get into it."));
  path_.OnEnter.AddHandler<&YFileDialog::OnPathEnter>(*this);
  // Even when hidden, the field is filled by ShowPath. Its text then equals shownPath_, and
  // GoToTypedPath lets OK pass.
  if (options & YShowFilesOnly) path_.SetVisible(false);

  YFileListBox& files = selector_.GetFileList();
  // This replaces the smaller minimum of 4 rows that the selector gives both lists itself.
  selector_.GetDirectoryTree().minVisibleRows = files.minVisibleRows = 16;
  files.minClientWidth = 340;  // room for the names of most files
  selector_.OnDirectoryChange.AddHandler<&YFileDialog::OnDirectoryChange>(*this);
  // The folder that is selected already takes the place of a typed one, too.
  selector_.GetDirectoryTree().OnLeftClick.AddHandler<&YFileDialog::OnDirectoryChange>(*this);
  // A path typed without Enter thus also counts for the folder and file buttons, not just for OK.
  selector_.GetButtons().goToMeantFolder = [this] { return GoToTypedPath(); };
  selector_.OnFileClick.AddHandler<&YFileDialog::OnFileClick>(*this);
  selector_.OnFileActivate.AddHandler<&YFileDialog::OnFileActivate>(*this);
  SetClientControl(&selector_);

  AddRows(mode);
  // The home folder needn't lie below a root path that the caller gave, so it is used only without
  // one.
  SetPath(rootPath.IsEmpty() ? FindHome() : YString());
  OnNotify2.AddHandler<&YFileDialog::OnClosed>(*this);
}

// It stands here because the header only declares YMenu, and the unique_ptr needs the whole type
// to delete it.
YFileDialog::~YFileDialog() = default;

/// They stand one above the other from the bottom up, but Tab goes down.
void YFileDialog::AddRows(Mode mode) {
  auto& buttons = AddLayout<YLayoutBottom>();
  auto& customRow = AddLayout<YLayoutBottom>();
  auto& filterRow = AddLayout<YLayoutBottom>();
  // Loading starts in the file list, saving in the name field. A null fileName_ is how the other
  // methods know that the dialog loads.
  mode == Save ? AddFileName() : selector_.GetFileList().SetFocus();
  if (!filters_.empty()) AddFilterButton(filterRow);
  custom_ = &AddChild<YContainer>("custom");
  customRow.AddControl(*custom_);
  auto& ok = AddChild<YButton>("ok", YContentDataRef::FromStdIcon(YStdIcon::Ok));
  ok.OnClick.AddHandler<&YFileDialog::OnOk>(*this);
  ok.MakeDefaultButton();
  buttons.AddControl(ok);
  auto& cancel = AddChild<YButton>("cancel", YContentDataRef::FromStdIcon(YStdIcon::Cancel));
  // Cancel ends the window by its value alone, and OnClosed then raises nothing. OK has no such
  // value, as OnOk has to check the choice first.
  cancel.modalValue = YModalValue::Cancel;
  buttons.AddControl(cancel);
}

void YFileDialog::AddFilterButton(YLayout& row) {
  filterButton_ = &AddChild<YButton>("filter", YContentDataRef());
  filterButton_->SetHelp(
      Translate("<name>Filter button</name> changes current filter, which modifies files shown in "
                "the file list. It may also define resulting file extension."));
  // With a single filter the button merely shows which one applies.
  filterButton_->SetEnabled(filters_.size() > 1);
  filterButton_->OnClick.AddHandler<&YFileDialog::OnFilterButton>(*this);
  row.AddControl(*filterButton_);
  // This has to come after filterButton_ is set, since ApplyFilter writes the text of the button.
  ApplyFilter(0);
}

void YFileDialog::AddFileName() {
  // AddLabelled uses the last layout, which is now this one, above the three that AddRows has
  // made.
  AddLayout<YLayoutBottom>();
  fileName_ = &AddChild<YEdit>("filename", YString(), true);
  fileName_->SetHelp(
      Translate("<name>Filename</name> contains current filename to save data to. It is modified "
                "automatically when you select an existing file or you can modify it manually."));
  AddLabelled(*this, Translate("Filename"), *fileName_);
  fileName_->SetFocus();
}

// ---- The folder

void YFileDialog::SetPath(const YString& path, bool keep) {
  // Each call sets this anew, so a folder that the user types later is no longer a kept one.
  keepsPath_ = keep;
  selector_.OpenFolder(path);
  selector_.GetButtons().SetFolderPicked(false);
  // The selector posts its change event, so the field would otherwise show the old folder until
  // that arrives.
  ShowPath();
}

void YFileDialog::ShowPath() {
  // On the whole disk the field shows the full path, below a root path only the part that follows
  // it: with the root "/data", the folder "/data/kits" appears as "kits".
  const bool isWholeDisk = selector_.GetRootPath() == "/";
  path_.SetText(isWholeDisk ? selector_.GetDirectoryTree().GetCurrentItemPath()
                            : selector_.GetCurrentPath());
  // Read back from the field, so that GoToTypedPath compares two results of GetText.
  shownPath_ = path_.GetText();
}

bool YFileDialog::OpenTypedPath() {
  const YString root = selector_.GetRootPath();
  YString folder = root;
  YStringList names;
  path_.GetText().Split(u'/', names);
  // The tree knows no steps up.
  for (const YString& name : names) {
    // With the root "/data", typing "kits/./snare" gives "/data/kits/snare".
    if (name != ".") folder = YPath::Combine(folder, name);
  }
  // Checked before the tree moves, as OpenFolder would quietly settle for the nearest folder
  // instead.
  if (YFile::IsAccessibleDirectory(folder)) {
    const YString path = YPath::MakeRelative(folder, root);
    SetPath(path);
    // The tree stops at one around it that can't be listed.
    if (selector_.GetCurrentPath().EqualsNoCase(path)) {
      // SetPath has just cleared this mark, so it can only be set afterwards. A typed folder
      // counts as picked by the user.
      selector_.GetButtons().SetFolderPicked(true);
      return true;
    }
  }
  // If the folder failed the first check, the typed text stays for correction. If the tree stopped
  // short, the dialog is already at the folder it reached, and the field shows that one.
  ShowMessage(YMessageDialogWindow::MakeError(
      YContentDataRef::FromText(Translate("Sorry, this directory is not accessible.")), this));
  return false;
}

/// Whoever types a folder means that one, even if Enter was never pressed.
bool YFileDialog::GoToTypedPath() {
  // After a successful OpenTypedPath both texts are equal, so asking again doesn't open the folder
  // twice.
  return path_.GetText() == shownPath_ || OpenTypedPath();
}

// ---- The file

/// The only extension of the filter needn't be typed.
YString YFileDialog::GetFileName() const {
  if (!fileName_) return selector_.GetSelectedFileName();
  const YString name = fileName_->GetText();
  // The filter is looked up only after the check for an empty list. With several extensions there
  // is no telling which is meant, so the name stays as typed.
  if (name.IsEmpty() || filters_.empty() || filters_[filter_].extensions.Count() != 1) return name;
  const YString extension = filters_[filter_].GetDefaultExtension();
  // With "wav" as the only extension, "kick" becomes "kick.wav", "kick.WAV" stays, and "kick.v2"
  // becomes "kick.v2.wav".
  return YPath::GetExtension(name).EqualsNoCase(extension)
             ? name
             : YPath::AppendExtension(name, extension);
}

YString YFileDialog::GetFilePath() const {
  return YPath::Combine(selector_.GetDirectoryTree().GetCurrentItemPath(), GetFileName());
}

/// Without the extension, if the name gets it back by itself.
void YFileDialog::ShowFileName(const YString& name) {
  if (!fileName_) return;
  // The short name is tried first, and GetFileName tells whether it leads back to the full one.
  // Under a filter for "wav" alone, "kick.wav" is shown as "kick"; without filters the second call
  // puts "kick.wav" back.
  fileName_->SetText(YPath::RemoveExtension(name));
  if (GetFileName() != name) fileName_->SetText(name);
  fileName_->SelectAll();
}

void YFileDialog::OnFileClick(const YOnNotifyParams&) {
  const YString name = selector_.GetSelectedFileName();
  if (name.IsEmpty()) return;
  // Clicking a file means the folder on display, so a path typed but not entered is dropped here
  // and OnOk won't go there.
  ShowPath();
  ShowFileName(name);
}

void YFileDialog::OnFileActivate(const YOnNotifyParams& activated) {
  // Name and path have to be in their fields before OnOk reads them.
  OnFileClick(activated);
  OnOk(activated);
}

// ---- Filters

YString YFileDialog::GetFilterText(size_t index) const {
  const YFileTypeFilter& filter = filters_[index];
  if (filter.extensions.IsEmpty()) return filter.description;
  return YFormat("{0} ({1})", filter.description, filter.extensions.Join(";"));
}

void YFileDialog::ApplyFilter(size_t index) {
  // GetFileName reads filter_ each time, so another filter changes the resulting extension while
  // the name field keeps its text.
  filter_ = index;
  selector_.SetFilters({filters_[index]});
  filterButton_->SetContent(YContentDataRef::FromText(GetFilterText(index)));
}

void YFileDialog::OnFilterButton(const YOnNotifyParams&) {
  // The menu is modeless and outlives this call, so the dialog owns it until the next one takes
  // its place.
  filterMenu_ = std::make_unique<YMenu>(this);
  for (size_t i = 0; i < filters_.size(); ++i) {
    // The value of each item is its filter index, which OnFilterMenuClosed gets back as the
    // result.
    filterMenu_->AddItem(std::make_unique<YMenuItem>(YContentDataRef::FromText(GetFilterText(i)),
                                                     static_cast<int64_t>(i)));
  }
  filterMenu_->OnNotify2.AddHandler<&YFileDialog::OnFilterMenuClosed>(*this);
  filterMenu_->ShowModeless(this);
}

void YFileDialog::OnFilterMenuClosed(const YOnNotifyParams&) {
  if (filterMenu_->GetResult() != YMenu::kNothingChosen)
    ApplyFilter(static_cast<size_t>(filterMenu_->GetResult()));
}

// ---- The end. None of the questions waits, since the host's windows would stand still.

void YFileDialog::OnOk(const YOnNotifyParams&) {
  // The second of two quick clicks comes too late.
  if (!windowOpen) return;
  // First of all, because GetFilePath builds on the folder selected in the tree.
  if (!GoToTypedPath()) return;
  const YString path = GetFilePath();
  const bool isFile = !GetFileName().IsEmpty() && !YFile::DirectoryExists(path);
  // When saving, the file needn't exist yet; when loading, it must. An empty name or that of a
  // folder is refused in both cases.
  if (!isFile || !(fileName_ || YFile::Exists(path))) {
    return ShowMessage(YMessageDialogWindow::MakeInformation(
        YContentDataRef::FromText(Translate("You have to select a file.")), this));
  }
  try {
    // Called for its exceptions: the message of one tells the user what is wrong with the typed
    // name.
    if (fileName_) YReadFileName(fileName_->GetText());
  } catch (const YException& exception) {
    return ShowMessage(
        YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), this));
  }
  Accept();
}

void YFileDialog::Accept() {
  const YString path = GetFilePath();
  if (!fileName_ || !YFile::Exists(path)) return EndWindow(YModalValue::Ok);
  auto question = YMessageDialogWindow::MakeQuestion(
      YContentDataRef::FromText(
          YFormat(Translate("Are you sure you want to rewrite file \"{0}\"?"), path)),
      this);
  // Only a yes ends the window, through OnReplace. Otherwise the dialog stays open for another
  // name.
  question->OnYes.AddHandler<&YFileDialog::OnReplace>(*this);
  ShowMessage(std::move(question));
}

void YFileDialog::OnClosed(const YOnNotifyParams&) {
  if (HasEndedWith(YModalValue::Ok)) OnFile.Raise({{this}, GetFilePath()});
}

void YFileDialog::ShowMessage(std::unique_ptr<YControl> message) {
  // The message is modeless and has to outlive the call, so it is kept here; a new one destroys
  // the one before.
  message_ = std::move(message);
  message_->ShowModeless();
}

// ---- What it finds again the next time

bool YFileDialog::SaveState(YXMLItem& item) {
  const YSharedControlLock lock(*this);
  YWindow::SaveState(item);
  selector_.SaveState(item.GetOrAddSubItem("Selector"));
  custom_->SaveState(item.GetOrAddSubItem("Custom"));
  // A single filter leaves nothing to remember, and RestoreState takes a missing index as 0.
  if (filters_.size() > 1) item.SetAttributeInt("filterindex", static_cast<int32_t>(filter_));
  item.SetAttribute("Path", selector_.GetCurrentPath());
  item.SetAttribute("FileName", GetFileName());
  return true;
}

/// A folder that has gone leads to the nearest one around it.
void YFileDialog::RestoreState(const YXMLItem& item) {
  const YControlLock lock(*this);
  // Read before the selector restores its state, which may move the tree elsewhere.
  const YString kept = selector_.GetCurrentPath();
  YWindow::RestoreState(item);
  if (const YXMLItem* const state = item.FindSubItem("Selector")) selector_.RestoreState(*state);
  if (const YXMLItem* const state = item.FindSubItem("Custom")) custom_->RestoreState(*state);
  const int32_t index = GetNumberAttribute(item, "filterindex", 0);
  // The constructor has applied filter 0 already. An index from a time with more filters is
  // ignored: with three of them, only 1 and 2 get through.
  if (index > 0 && static_cast<size_t>(index) < filters_.size())
    ApplyFilter(static_cast<size_t>(index));
  const YString path = item.GetAttributeOrDefault("Path", selector_.GetCurrentPath());
  // Passing keepsPath_ on stops SetPath from resetting it, so a kept folder also survives another
  // restore.
  SetPath(keepsPath_ ? kept : path, keepsPath_);
  if (const YString* const name = item.FindAttribute("FileName")) {
    // One with the same name elsewhere isn't the one that the user has picked.
    if (selector_.GetCurrentPath() == path) selector_.SelectFile(*name);
    // When saving, the name is offered again even if its folder has gone.
    ShowFileName(*name);
  }
}
