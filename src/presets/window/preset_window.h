#pragma once

#include "gui/controls/list_box.h"
#include "gui/controls/picked_folder.h"
#include "gui/dialogs/file_dialog.h"
#include "presets/preset_library.h"
#include "presets/window/preset_tree.h"

class YButton;
class YPresetManagerBase;
class YPresetPicture;

/// Where the user browses and keeps presets: the folders on the left, what the selected one holds
/// on the right, and buttons for both. Each change is in the file at once.
class YPresetWindow final : public YWindow {
 public:
  YPresetWindow(YPresetManagerBase& manager, YControl* owner);
  ~YPresetWindow() override;

  void ShowModeless(Owner owner = {}) override;
  void ApplyLayout() override;
  /// Lists what the selected folder holds.
  void Actualise() override;
  /// Shows what others have changed in the presets file.
  void TakeInChanges();
  void RestoreState(const YXMLItem& item) override;

 private:
  struct Row;
  class List;

  void SetUpFolders();
  void SetUpPresets();
  template <auto Action>
  YButton& AddButton(YControl& list, const YString& name, const YString& text, YStdIcon icon);
  YPresetTree& GetFolder() const;
  YXMLItem* GetPreset() const;
  /// What a row shows for a preset; empty for one that gets no row.
  YContentDataRef MakeContent(const YXMLItem& preset);
  /// Selects the folder that holds an element of the document, and the preset in it.
  void SelectElement(const YXMLItem& element);
  /// Null, and a preset of another folder, leave no row selected.
  void PickPreset(const YXMLItem* preset);
  void ShowCurrentPreset();
  void UpdateButtons();

  void OnFolderChange(const YOnNotifyParams&);
  void OnPick(const YOnNotifyParams&) { UpdateButtons(); }
  void OnDoubleClick(const YOnClickParams& click);
  void OnLoadPreset(const YOnNotifyParams&);
  void OnAddPreset(const YOnNotifyParams&);
  void OnReplacePreset(const YOnNotifyParams&);
  void OnDeletePreset(const YOnNotifyParams&);
  void OnAddFolder(const YOnNotifyParams&);
  void OnRenameFolder(const YOnNotifyParams&);
  void OnDeleteFolder(const YOnNotifyParams&);
  void OnExportFolder(const YOnNotifyParams&);
  void OnImportFolder(const YOnNotifyParams&);

  // What these do once the user has answered.
  void AddPreset(const YOnStringParams& name);
  void ReplacePreset(const YOnNotifyParams&);
  void DeletePreset(const YOnNotifyParams&);
  void AddFolder(const YOnStringParams& name);
  void RenameFolder(const YOnStringParams& name);
  void DeleteFolder(const YOnNotifyParams&);
  void ExportFolder(const YOnStringParams& path);
  void AskToImport(const YOnStringParams& path);
  void ImportFolder(const YOnNotifyParams&);

  template <auto Answer>
  void Ask(const YString& question);
  template <auto Answer>
  void AskAboutPreset(const YString& question, const YString& questionWithoutName);
  template <auto Answer>
  void AskFolderName(const YString& prompt, const YString& name);
  template <auto Answer>
  void AskFile(YFileDialog::Mode mode, const YString& title);
  void ShowError(const YString& message);
  void ShowDialog(std::unique_ptr<YControl> dialog);
  void OnDialogClosed(const YOnNotifyParams&);

  /// Runs a change of the library and shows what it leaves. Returns false, after the user was told,
  /// when it failed.
  template <class Change>
  bool Run(Change change);
  void ShowFolders();

  /// Under this name the file window finds folder and file again. Each kind of presets has its own,
  /// or exported colours would be offered the file of the sounds.
  const YString fileWindow_;
  YPresetPicture* picture_;  // null when the presets have names
  YPresetLibrary library_;
  YTreeControl& tree_;
  YPickedFolder folder_{tree_};
  List& list_;
  YButton* renameFolder_;
  YButton* deleteFolder_;
  YButton* exportFolder_;
  YButton* loadPreset_;
  YButton* replacePreset_;
  YButton* deletePreset_;
  YString problem_;  // to be told when the window opens
  std::unique_ptr<YControl> dialog_;
  YPresetLibrary::Draft draft_;         // what the user has asked to save
  std::unique_ptr<YXMLItem> imported_;  // what the open question is about
  bool isOutdated_ = false;
};
