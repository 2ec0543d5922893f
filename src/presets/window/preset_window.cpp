/*
 * Shows the folders of a presets document as a tree beside a list of the presets in the selected
 * folder, and lets the user load and change them. No question waits for its answer: the click
 * handler keeps what is needed later in members such as `draft_` and `imported_`, and the answer
 * handler does the work. Changes go through `Run`, which calls `library_`, rebuilds the tree and
 * selects the element it gets back. Tree items and rows refer to elements of the library's
 * document, so both must be made anew when that is read again.
 */
#include "presets/window/preset_window.h"

#include <algorithm>

#include "gui/controls/message_window.h"
#include "gui/controls/splitter.h"
#include "gui/controls/standard_buttons.h"
#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"
#include "presets/exchange/preset_exchange.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_name_dialog.h"
#include "presets/window/preset_picture.h"
#include "text/exception.h"
#include "text/formatter.h"

// Ties a row to its element, so that `GetPreset` and `PickPreset` needn't go by names, which may
// be equal or missing.
struct YPresetWindow::Row : YListBoxItem {
  Row(YContentDataRef itemContent, YXMLItem& item)
      : YListBoxItem(std::move(itemContent)), preset(item) {}
  YXMLItem& preset;
};

namespace {

/// Leaves the folders open or closed that were so in another version of the tree. Several may have
/// the same name; their order stays.
void CopyOpenState(const YTreeControlItem& from, YTreeControlItem& to) {
  to.SetOpen(from.IsOpen());
  const auto& folders = from.GetChildren();
  auto next = folders.begin();
  for (const auto& child : to.GetChildren()) {
    // The search starts behind the last match, so equal names pair up in order: with A, B, A
    // before and A, A now, the second A gets the state of the third folder.
    const auto same = std::find_if(next, folders.end(), [&](const auto& folder) {
      return folder->GetText() == child->GetText();
    });
    // A folder without a counterpart keeps its initial state, and `next` stays where it is for the
    // folders after it.
    if (same == folders.end()) continue;
    CopyOpenState(**same, *child);
    next = same + 1;
  }
}

// Includes the presets of all subfolders, whereas the list shows only those directly in the
// folder.
int32_t CountPresets(const YPresetTree& folder) {
  return static_cast<int32_t>(YPresetManagerBase::CollectPresets(folder.GetFolder()).size());
}

}  // namespace

/// As many columns as there is room for the longest name; they share what is left. No row is
/// selected until the window or the user picks one: it would pass for the preset that plays.
class YPresetWindow::List final : public YListBox {
 public:
  List(YControl* parentControl, const YString& name) : YListBox(parentControl, name) {
    savesItemState = false;
  }

  void Actualise() override {
    // Must be set before the base class arranges the rows. A list 500 wide with a `nameWidth` of
    // 120 gets 4 columns; one narrower than a name still gets 1.
    columnCount = std::max(1, clientRect.Width() / nameWidth);
    YListBox::Actualise();
    isPicked_ = isPicked_ && GetItemCount() > 0;
  }

  /// The columns follow from the width: it would grow with them each time that it is measured.
  YPoint GetContentSize() override { return {0, YListBox::GetContentSize().y}; }

  /// -1 when there is none.
  int32_t GetPickedIndex() const { return isPicked_ ? GetCurrentIndex() : -1; }
  // An index outside the list clears the pick; `PickPreset` relies on this when it finds no row.
  void Pick(int32_t index) {
    isPicked_ = IsValidItemIndex(index);
    SelectIndex(index);
    EnsureVisible(index);
    Invalidate();
  }

  // Divides the width in `Actualise`, so it must stay above zero. The window sets it to the widest
  // content plus 10.
  int32_t nameWidth = 10;

 protected:
  bool ShowsCurrentItem() const override { return isPicked_; }
  void ChooseItem(const YSystemEvent& event, int32_t index) override {
    // While nothing is picked, only a key or a press of the left button makes a pick; other events
    // are left to the base class.
    const bool picks = event.IsKey() || event.kind == YSystemEvent::LeftButtonDown;
    if (isPicked_ || !picks) return YListBox::ChooseItem(event, index);
    // The first key shows where the list stands.
    Pick(event.IsKey() ? GetCurrentIndex() : index);
    // This path doesn't go through the base class's `ChooseItem`, so the change has to be reported
    // here.
    OnSelectionChange.AddPending({this});
  }

 private:
  bool isPicked_ = false;
};

// `list_` is created in the splitter that it reaches through `tree_.parent`, so `tree_` must be
// initialised first. Owners that stand for the product share one name for the file dialog;
// elsewhere it is derived from the window's identifier.
YPresetWindow::YPresetWindow(YPresetManagerBase& manager, YControl* ownerControl)
    : YWindow(ownerControl, manager.name + "presets", Translate("Presets"), {1, 1}),
      fileWindow_(ownerControl && ownerControl->standsForProduct ? YString("ExportPresets")
                                                                 : "Export" + identifier),
      picture_(YPresetPicture::Find(manager)),
      library_(manager),
      tree_(AddChild<YSplitter>("splitter").AddChild<YTreeControl>("tree")),
      list_(tree_.parent->AddChild<List>("listbox")) {
  SetHelp(Translate("<name>Preset management window</name> provides management for your presets."));
  auto& splitter = static_cast<YSplitter&>(*tree_.parent);
  splitter.SetGridSize(2, 1);
  splitter.helpFromSubControls = true;
  SetClientControl(&splitter);

  SetUpFolders();
  SetUpPresets();
  splitter.SetCellControl(0, 0, &tree_);
  splitter.SetCellControl(1, 0, &list_);
  // The help on the window speaks of both.
  for (YControl* const control : {static_cast<YControl*>(&tree_), static_cast<YControl*>(&list_)})
    control->SetShowHelp(0);
  list_.SetFocus();
  YCloseButtons{*this};

  // A file that can't be read doesn't keep the window from opening. The message waits in
  // `problem_` until `ShowModeless`, since the window isn't shown yet.
  try {
    library_.Read();
  } catch (const YException& exception) {
    problem_ = exception.message;
  }
  // Needed even when reading has failed: `GetFolder` falls back on the root of the tree and would
  // otherwise have nothing to return.
  ShowFolders();
  ShowCurrentPreset();
}

YPresetWindow::~YPresetWindow() = default;

void YPresetWindow::SetUpFolders() {
  tree_.SetCaption(Translate("Folders"), YCaptionType::Small);
  tree_.SetHelp(
      Translate("<name>Folders tree</name> lets you organize your presets into any number of "
                "folders. Use the buttons in the bottom to create, rename or delete subfolders. "
                "<control>Export</control> saves the selected folder as a file. "
                "<control>Import</control> replaces all that is in the selected folder with such a "
                "file. With <value>Default</value> selected, both are about all presets."));
  tree_.OnSelectionChange.AddHandler<&YPresetWindow::OnFolderChange>(*this);
  folder_.OnChange.AddHandler<&YPresetWindow::OnPick>(*this);
  tree_.AddOuterLayout<YLayoutBottom>();  // for the buttons, also below the scroll bar
  AddButton<&YPresetWindow::OnAddFolder>(tree_, "add", "Add", YStdIcon::Add);
  // Pointers are kept only for the buttons that `UpdateButtons` switches on and off; "Add" and
  // "Import" aren't among them.
  renameFolder_ =
      &AddButton<&YPresetWindow::OnRenameFolder>(tree_, "rename", "Rename", YStdIcon::Process);
  deleteFolder_ =
      &AddButton<&YPresetWindow::OnDeleteFolder>(tree_, "delete", "Delete", YStdIcon::Delete);
  exportFolder_ =
      &AddButton<&YPresetWindow::OnExportFolder>(tree_, "export", "Export", YStdIcon::Save);
  AddButton<&YPresetWindow::OnImportFolder>(tree_, "import", "Import", YStdIcon::Load);
}

void YPresetWindow::SetUpPresets() {
  list_.SetCaption(Translate("Presets"), YCaptionType::Small);
  list_.SetHelp(
      Translate("<name>Presets list</name> contains all presets available in selected folder. "
                "<control>Double-click</control> on a preset or use <control>Load</control> button "
                "to load a preset. <control>Add</control> saves the current settings as a new "
                "preset, and <control>Replace</control> saves them in place of the selected one."));
  list_.SetItemHeight(0);
  list_.minClientWidth = 150;
  list_.minClientHeight = 300;
  list_.OnSelectionChange.AddHandler<&YPresetWindow::OnPick>(*this);
  list_.OnLeftDoubleClick.AddHandler<&YPresetWindow::OnDoubleClick>(*this);
  list_.OnEnter.AddHandler<&YPresetWindow::OnLoadPreset>(*this);
  list_.AddOuterLayout<YLayoutBottom>();
  loadPreset_ = &AddButton<&YPresetWindow::OnLoadPreset>(list_, "load", "Load", YStdIcon::Load);
  AddButton<&YPresetWindow::OnAddPreset>(list_, "add", "Add", YStdIcon::Add);
  replacePreset_ =
      &AddButton<&YPresetWindow::OnReplacePreset>(list_, "replace", "Replace", YStdIcon::Process);
  deletePreset_ =
      &AddButton<&YPresetWindow::OnDeletePreset>(list_, "delete", "Delete", YStdIcon::Delete);
}

// Makes a button that calls `Action`, a method bound at compile time. `text` is translated here,
// so callers pass it untranslated.
template <auto Action>
YButton& YPresetWindow::AddButton(YControl& list, const YString& name, const YString& text,
                                  YStdIcon icon) {
  auto& button =
      list.AddChild<YButton>(name, YContentDataRef::FromTextAndImage(Translate(text), icon));
  button.useParentHelp = true;
  button.tabStop = false;
  button.ratioFromMinimum = true;  // five in a row
  button.OnClick.AddHandler<Action>(*this);
  // Requires a layout in `list`; that is why both setup methods call `AddOuterLayout` before they
  // add buttons.
  list.layouts.front()->AddControl(button);
  return button;
}

void YPresetWindow::ShowModeless(Owner owner) {
  YWindow::ShowModeless(owner);
  list_.EnsureVisible(list_.GetPickedIndex());
  // `std::exchange` empties `problem_`, so showing the window again doesn't repeat the message.
  if (!problem_.IsEmpty()) ShowError(std::exchange(problem_, {}));
}

// ---- What is shown

void YPresetWindow::ShowFolders() {
  // Kept as an index, because the items themselves are replaced below. The selection isn't carried
  // over: callers select something afterwards.
  const int32_t top = tree_.GetItemIndex(tree_.GetTopItem());
  auto root = std::make_unique<YPresetTree>(library_.GetDocument());
  // Has to happen before `SetRoot`, while the old tree is still there to copy from.
  if (const YTreeControlItem* const shown = tree_.GetRoot()) CopyOpenState(*shown, *root);
  tree_.SetRoot(std::move(root));
  if (YTreeControlItem* const item = tree_.GetItemAtIndex(top)) tree_.SetTopItem(*item);
}

void YPresetWindow::TakeInChanges() {
  // A question is about what is selected now.
  isOutdated_ = dialog_ && dialog_->dialogOpen;
  // Nothing is lost by returning: `OnDialogClosed` sees `isOutdated_` and calls this method again.
  if (isOutdated_) return;
  // The most specific thing selected, a preset or else its folder, is what the library looks for
  // in the document it reads again.
  const YXMLItem* const preset = GetPreset();
  try {
    const YXMLItem* const same = library_.ReadAgain(preset ? *preset : GetFolder().GetFolder());
    ShowFolders();
    if (same) return SelectElement(*same);
    // The element is gone, so the list shows what `GetFolder` yields for the new tree, with no
    // preset picked.
    Actualise();
    PickPreset(nullptr);
  } catch (const YException&) {
    // Whoever wants to change something learns what is wrong with the file.
  }
}

// Falls back on the root when nothing is selected, so callers get a folder as soon as the tree has
// a root. The casts hold because `ShowFolders` fills the tree with `YPresetTree` items only.
YPresetTree& YPresetWindow::GetFolder() const {
  YTreeControlItem* const selected = tree_.GetSelectedItem();
  return static_cast<YPresetTree&>(selected ? *selected : *tree_.GetRoot());
}

// Null when no row is picked, even though the list may have a current index then.
YXMLItem* YPresetWindow::GetPreset() const {
  const int32_t index = list_.GetPickedIndex();
  return list_.IsValidItemIndex(index) ? &static_cast<Row&>(list_.GetItemAt(index)).preset
                                       : nullptr;
}

void YPresetWindow::ApplyLayout() {
  YWindow::ApplyLayout();
  // The number of columns depends on the width of the list, which is settled only by the layout.
  Actualise();
}

// An empty result means that the preset gets no row; `Actualise` skips it.
YContentDataRef YPresetWindow::MakeContent(const YXMLItem& preset) {
  if (picture_) return picture_->MakeContent(preset, list_);
  YString name;
  return YPresetManagerBase::GetPresetContent(preset, name) ? YContentDataRef::FromText(name)
                                                            : YContentDataRef();
}

void YPresetWindow::Actualise() {
  const YControlLock lock(*this);
  YPresetTree& folder = GetFolder();
  // Makes the fallback of `GetFolder` visible: without a selection, the root becomes selected.
  tree_.SelectItem(&folder);

  const auto drawer = GetStyle().GetRenderer().CreateDrawer(list_);
  YListBox::Items& rows = *list_.EnsureItemList();
  // Only the rows are replaced. The pick is an index and may now mean another preset, so whoever
  // changes the folder or the document calls `PickPreset` next.
  rows.clear();
  int32_t width = 0;
  for (YXMLItemIterator presets(folder.GetFolder(), "preset"); YXMLItem* preset = presets.Next();) {
    YContentDataRef content = MakeContent(*preset);
    if (!content) continue;
    rows.push_back(std::make_unique<Row>(std::move(content), *preset));
    width = std::max(width, rows.back()->content->Measure(*drawer).x);
  }
  // The list divides its width by this in its own `Actualise`, so it has to be set first. A widest
  // name of 110 makes columns at least 120 wide.
  list_.nameWidth = width + 10;
  list_.Actualise();
  UpdateButtons();
}

void YPresetWindow::UpdateButtons() {
  const bool isRoot = !GetFolder().GetParent();
  renameFolder_->SetEnabled(!isRoot);
  // Being selected isn't enough for deletion: the folder must also be picked, which the window
  // takes back when it selects something by itself.
  deleteFolder_->SetEnabled(!isRoot && folder_.IsPicked());
  // One click beside "Import", an empty folder would replace the file that is to be imported.
  exportFolder_->SetEnabled(CountPresets(GetFolder()) > 0);
  for (YButton* const button : {loadPreset_, replacePreset_, deletePreset_})
    button->SetEnabled(GetPreset() != nullptr);
}

void YPresetWindow::SelectElement(const YXMLItem& element) {
  // Climbs from a preset to the folder around it. A folder is its own result, and a preset outside
  // of all folders leads to the document, which has no parent.
  const YXMLItem* folder = &element;
  while (folder->GetParent() && !folder->GetName().EqualsNoCase("Directory"))
    folder = folder->GetParent();
  if (YPresetTree* const item = static_cast<YPresetTree*>(tree_.GetRoot())->FindById(folder)) {
    tree_.SelectItem(item);
    tree_.EnsureVisible(*item);
  }
  Actualise();
  // For a folder no row matches, so nothing is picked.
  PickPreset(&element);
}

void YPresetWindow::PickPreset(const YXMLItem* preset) {
  const YListBox::Items& rows = *list_.EnsureItemList();
  const auto row = std::ranges::find_if(
      rows, [&](const auto& each) { return &static_cast<Row&>(*each).preset == preset; });
  // Without a match this is the number of rows, such as 3 for rows 0 to 2. That isn't a valid
  // index, so `Pick` clears the pick.
  list_.Pick(static_cast<int32_t>(row - rows.begin()));
  UpdateButtons();
}

void YPresetWindow::ShowCurrentPreset() {
  if (const YXMLItem* const preset = library_.FindCurrentPreset()) SelectElement(*preset);
  // The folder was selected by the window, not by the user, so "Delete" in the tree stays off
  // until the user turns to it.
  folder_.SetPicked(false);
}

void YPresetWindow::OnFolderChange(const YOnNotifyParams&) {
  Actualise();
  // Picks the current preset only if it has a row in this folder; otherwise the pick is cleared.
  PickPreset(library_.FindCurrentPreset());
}

/// The window remembers a folder, but what plays is worth more.
void YPresetWindow::RestoreState(const YXMLItem& item) {
  YWindow::RestoreState(item);
  // Fills the list for the restored folder, which remains shown when no current preset is found.
  Actualise();
  ShowCurrentPreset();
}

// ---- Questions. None of them waits, since the host's windows would stand still.

template <auto Answer>
void YPresetWindow::Ask(const YString& question) {
  auto window = YMessageDialogWindow::MakeQuestion(YContentDataRef::FromText(question), this, true);
  // Only a yes leads to `Answer`; any other way of closing leaves things as they are.
  window->OnYes.AddHandler<Answer>(*this);
  ShowDialog(std::move(window));
}

/// The user may have another preset in mind than the selected one.
template <auto Answer>
void YPresetWindow::AskAboutPreset(const YString& question, const YString& questionWithoutName) {
  // Nothing is asked without a picked preset, because the answers dereference `GetPreset()`.
  if (!GetPreset()) return;
  Ask<Answer>(picture_ ? questionWithoutName
                       : YFormat(question, list_.GetItemAt(list_.GetPickedIndex()).GetText()));
}

template <auto Answer>
void YPresetWindow::AskFolderName(const YString& prompt, const YString& name) {
  auto window = std::make_unique<YPresetNameDialog>(this, prompt, name);
  window->OnName.AddHandler<Answer>(*this);
  ShowDialog(std::move(window));
}

/// The same window for both ways, so that what was exported is found at once.
template <auto Answer>
void YPresetWindow::AskFile(YFileDialog::Mode mode, const YString& title) {
  auto window = std::make_unique<YFileDialog>(
      this, fileWindow_, mode, title,
      YFileTypeFilterList{{Translate("Preset directories"), "ypresets"}});
  window->OnFile.AddHandler<Answer>(*this);
  ShowDialog(std::move(window));
}

void YPresetWindow::ShowError(const YString& message) {
  ShowDialog(YMessageDialogWindow::MakeError(YContentDataRef::FromText(message), this));
}

// Holds one dialog at a time: a new one destroys the one before. The handler is attached before
// showing, so that closing is noticed in any case.
void YPresetWindow::ShowDialog(std::unique_ptr<YControl> dialog) {
  dialog_ = std::move(dialog);
  dialog_->OnNotify2.AddHandler<&YPresetWindow::OnDialogClosed>(*this);
  dialog_->ShowModeless();
}

void YPresetWindow::OnDialogClosed(const YOnNotifyParams&) {
  if (isOutdated_) TakeInChanges();
}

// ---- Changes

template <class Change>
bool YPresetWindow::Run(Change change) {
  // Collected before the change, since afterwards the elements behind the tree items may be gone.
  // The root is left out, as it has no parent.
  std::vector<YString> names;  // from the selected folder up
  for (const YTreeControlItem* item = &GetFolder(); item->GetParent(); item = item->GetParent())
    names.push_back(item->GetText());
  try {
    // The contract of `change`: it returns the element to select, or null when what it was meant
    // for is no longer there.
    const YXMLItem* const left = change();
    ShowFolders();
    if (left) {
      SelectElement(*left);
      return true;
    }
    // The next attempt is about the same folder, not about all of them.
    YTreeControlItem* folder = tree_.GetRoot();
    // Taken from the back, the names lead from the top down: for B inside A they are B, A, and A
    // is looked up first. A missing step yields null and thus the root.
    for (; folder && !names.empty(); names.pop_back()) folder = folder->FindChild(names.back());
    tree_.SelectItem(folder ? folder : tree_.GetRoot());
    // The folder now selected may be another one, so deleting it must take a new pick.
    folder_.SetPicked(false);
    Actualise();
    PickPreset(nullptr);
    ShowError(
        Translate("Nothing was changed: another window has changed this part of the presets "
                  "meanwhile. Now you see them as they are."));
  } catch (const YException& exception) {
    ShowError(exception.message);
  }
  return false;
}

/// Below the last row there is nothing to load.
void YPresetWindow::OnDoubleClick(const YOnClickParams& click) {
  const YRect row = list_.GetItemRect(list_.GetCurrentIndex());
  if (row.Contains(list_.ToLocal(click.position))) OnLoadPreset(click);
}

void YPresetWindow::OnLoadPreset(const YOnNotifyParams&) {
  YXMLItem* const preset = GetPreset();
  // Enter and a double-click also lead here, and they aren't disabled with the button when nothing
  // is picked.
  if (!preset) return;
  try {
    library_.LoadPreset(*preset);
  } catch (const YException& exception) {
    ShowError(exception.message);
  }
}

void YPresetWindow::OnAddPreset(const YOnNotifyParams&) {
  // Made when the button is clicked and kept while the dialog is open; `AddPreset` hands it over
  // to the library.
  draft_ = library_.MakeDraft();
  if (picture_) return AddPreset({});
  // The proposed number counts the rows of the selected folder only, not the presets of the whole
  // document.
  auto question = std::make_unique<YPresetNameDialog>(this, list_.GetItemCount());
  question->OnName.AddHandler<&YPresetWindow::AddPreset>(*this);
  ShowDialog(std::move(question));
}

void YPresetWindow::AddPreset(const YOnStringParams& name) {
  const bool isAdded = Run(
      [&] { return library_.AddPreset(GetFolder().GetFolder(), name.text, std::move(draft_)); });
  // After a failure the window stays open, with the message that `Run` shows.
  if (isAdded) EndWindow(YModalValue::Cancel);
}

void YPresetWindow::OnReplacePreset(const YOnNotifyParams&) {
  // As for adding, the draft is made before the question, not when it is answered.
  draft_ = library_.MakeDraft();
  AskAboutPreset<&YPresetWindow::ReplacePreset>(
      Translate("Are you sure you want to replace the preset \"{0}\" with the current settings?"),
      Translate("Are you sure you want to replace selected preset?"));
}

void YPresetWindow::ReplacePreset(const YOnNotifyParams&) {
  if (Run([&] { return library_.ReplacePreset(*GetPreset(), std::move(draft_)); }))
    EndWindow(YModalValue::Cancel);
}

void YPresetWindow::OnDeletePreset(const YOnNotifyParams&) {
  AskAboutPreset<&YPresetWindow::DeletePreset>(
      Translate("Are you sure you want to delete the preset \"{0}\"?"),
      Translate("Are you sure you want to delete selected preset?"));
}

void YPresetWindow::DeletePreset(const YOnNotifyParams&) {
  // `Remove` must return an element that still exists: `Run` selects it, and takes null for a
  // change that didn't happen.
  Run([&] { return library_.Remove(*GetPreset()); });
}

void YPresetWindow::OnAddFolder(const YOnNotifyParams&) {
  AskFolderName<&YPresetWindow::AddFolder>(Translate("Enter name of the new folder"),
                                           Translate("New folder "));
}

void YPresetWindow::AddFolder(const YOnStringParams& name) {
  // The new folder counts as picked by the user, so it can be deleted straight away.
  if (Run([&] { return library_.AddFolder(GetFolder().GetFolder(), name.text); }))
    folder_.SetPicked(true);
}

void YPresetWindow::OnRenameFolder(const YOnNotifyParams&) {
  AskFolderName<&YPresetWindow::RenameFolder>(Translate("Enter new name of the folder"),
                                              GetFolder().GetText());
}

void YPresetWindow::RenameFolder(const YOnStringParams& name) {
  // The old item is renamed within the change because `Run` calls `ShowFolders` right after it,
  // and that compares the texts of old and new items.
  const bool isRenamed = Run([&] {
    YPresetTree& folder = GetFolder();
    const YXMLItem* const renamed = library_.RenameFolder(folder.GetFolder(), name.text);
    // By this name the new tree finds out whether it was open.
    if (renamed) folder.content = YContentDataRef::FromText(name.text);
    return renamed;
  });
  if (isRenamed) folder_.SetPicked(true);
}

void YPresetWindow::OnDeleteFolder(const YOnNotifyParams&) {
  Ask<&YPresetWindow::DeleteFolder>(
      YFormat(Translate("Are you sure you want to delete the folder \"{0}\" including all presets "
                        "({1}) and subfolders?"),
              GetFolder().GetText(), CountPresets(GetFolder())));
}

void YPresetWindow::DeleteFolder(const YOnNotifyParams&) {
  // Afterwards another folder is selected. It doesn't count as picked, so a second click can't
  // delete it as well.
  if (Run([&] { return library_.Remove(GetFolder().GetFolder()); })) folder_.SetPicked(false);
}

void YPresetWindow::OnExportFolder(const YOnNotifyParams&) {
  AskFile<&YPresetWindow::ExportFolder>(YFileDialog::Save, Translate("Export preset directory"));
}

void YPresetWindow::ExportFolder(const YOnStringParams& path) {
  // Doesn't go through `Run`, since an export leaves nothing to rebuild or select.
  try {
    library_.ExportFolder(GetFolder().GetFolder(), path.text);
  } catch (const YException& exception) {
    ShowError(exception.message);
  }
}

void YPresetWindow::OnImportFolder(const YOnNotifyParams&) {
  AskFile<&YPresetWindow::AskToImport>(YFileDialog::Load, Translate("Import preset directory"));
}

// Checks the file before anything in the folder is touched, then asks if something would be lost.
// The content waits in `imported_` until `ImportFolder` puts it in place.
void YPresetWindow::AskToImport(const YOnStringParams& path) {
  try {
    // A new element for each attempt, so nothing of an earlier file is left in it.
    imported_ = std::make_unique<YXMLItem>();
    library_.ReadFolder(path.text, *imported_);
    YPresetExchange::MarkImported(*imported_);
  } catch (const YException& exception) {
    return ShowError(YFormat(Translate("The file \"{0}\" can't be imported. {1}"), path.text,
                             exception.message));
  }
  // Where presets are shown as pictures they need no names, so none are removed.
  const int32_t unnamed = picture_ ? 0 : YPresetLibrary::RemoveUnnamed(*imported_);
  // Tested after the removal, so a file that holds only unnamed presets is refused too.
  if (YPresetManagerBase::CollectPresets(*imported_).empty()) {
    return ShowError(YFormat(Translate("The file \"{0}\" can't be imported. {1}"), path.text,
                             Translate("It holds no presets for this window.")));
  }
  // Others may have changed what the question is about.
  if (!Run([&] { return library_.ReadAgain(GetFolder().GetFolder()); })) return;
  // `Run` has selected the folder and thereby cleared the pick, so the current preset is picked
  // again if it is here.
  PickPreset(library_.FindCurrentPreset());
  const YPresetTree& folder = GetFolder();
  // With an empty folder and nothing left out there is nothing to confirm. An empty subfolder is
  // enough to bring up the question.
  if (!folder.GetFolder().GetFirst() && unnamed == 0) return ImportFolder({});
  YString question =
      folder.GetParent()
          ? YFormat(Translate("This function will remove all {0} presets in the folder \"{1}\" and "
                              "its subfolders, and replace them with presets loaded from the file. "
                              "Are you sure you want to continue?"),
                    CountPresets(folder), folder.GetText())
          : YFormat(Translate("This function will remove all {0} presets of all folders, and "
                              "replace them with presets loaded from the file. Are you sure you "
                              "want to continue?"),
                    CountPresets(folder));
  // Reached with an empty folder too: the user then learns that part of the file won't be
  // imported.
  if (unnamed > 0) {
    question += " " + YFormat(Translate("Presets without a name, which will be left out: {0}."),
                              YString::FromInteger(unnamed));
  }
  Ask<&YPresetWindow::ImportFolder>(question);
}

void YPresetWindow::ImportFolder(const YOnNotifyParams&) {
  // The folder is looked up again here, because `Run` rebuilt the tree before the question.
  Run([&] { return library_.ReplaceContent(GetFolder().GetFolder(), *imported_); });
}
