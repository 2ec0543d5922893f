#pragma once

#include <functional>

#include "core/event.h"
#include "gui/controls/edit_text_dialog.h"
#include "gui/controls/menu.h"
#include "gui/controls/picked_folder.h"
#include "io/files/file.h"

class YButton;
class YFileSelector;

/// What the user has typed as the name of a file or folder, without the blanks around it. One that
/// leads to another folder, or that names none, throws.
YString YReadFileName(YString typed);

/// The buttons below the folders and the files of a file selector, with all that they do on the
/// disk. They ask first, and none of them touches the root, a drive, the user's home, or what the
/// user hasn't picked.
///
/// Between question and answer others may change the disk: each action keeps the path that it asked
/// about, and shows afterwards what is there.
class YFileButtons : public YEventTarget {
 public:
  explicit YFileButtons(YFileSelector& fileSelector);

  /// Each adds its rows below the folders or the files. `YControlType::NoBackground` makes them
  /// flat.
  void AddFolderPanel(YControlType type = YControlType::Button);
  void AddFilePanel(YControlType type = YControlType::Button);

  /// Enables those that can do something with what is selected.
  void Update();
  /// The selected folder stays as it is until the user has picked it himself.
  void SetFolderPicked(bool picked) { folder_.SetPicked(picked); }
  /// Called before any of them does something to what is selected: the owner may know that the user
  /// means another folder, and goes there. Where it can't, it returns false, and nothing is done.
  std::function<bool()> goToMeantFolder = [] { return true; };

 private:
  template <auto Action>
  YButton& AddButton(YControl& list, YControlType type, const YString& name, const YString& text);

  void OnCreateFolder(const YOnClickParams&);
  void OnRenameFolder(const YOnClickParams&);
  void OnDeleteFolder(const YOnClickParams&);
  void OnRenameFile(const YOnClickParams&);
  void OnDeleteFile(const YOnClickParams&);

  // What these do once the user has answered.
  void CreateFolder(const YOnStringParams& name);
  void RenameFolder(const YOnStringParams& name);
  void DeleteFolder(const YOnNotifyParams&);
  void RenameFile(const YOnStringParams& name);
  void DeleteFile(const YOnNotifyParams&);

  /// Each notes the path that a question will be about, and returns whether there is one.
  bool TakeFolder();
  bool TakeFile();
  bool CanChange(const YString& folder) const;
  bool CanChangeSelectedFolder() const;
  template <class Change>
  void ChangeFolders(Change change);
  template <class Change>
  void ChangeFiles(Change change);
  YString GetShownName() const;

  template <YSystemFolder Folder>
  void OnSystemFolder(const YOnClickParams&);
  void OnRoot(const YOnClickParams&) { OpenFolder("/"); }
  void OnDrives(const YOnClickParams&);
  void OnDriveMenuClosed(const YOnNotifyParams&);
  void OpenFolder(const YString& path);

  void OnChange(const YOnNotifyParams&) { Update(); }
  template <auto Answer>
  void AskName(const YString& prompt, const YString& name);
  template <auto Answer>
  void Ask(const YString& question);
  /// Tells the user when the action fails.
  template <class Action>
  void Try(Action action);
  void ShowDialog(std::unique_ptr<YControl> dialog);

  YFileSelector& selector_;
  std::vector<YButton*> forFolder_, forFile_;  // need one that is selected
  YPickedFolder folder_;
  YString path_;  // what the open question is about
  std::unique_ptr<YControl> dialog_;
  YStringList drives_;
  std::unique_ptr<YMenu> driveMenu_;
};
