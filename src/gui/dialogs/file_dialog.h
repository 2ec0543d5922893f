#pragma once

#include "gui/controls/edit_text_dialog.h"
#include "gui/dialogs/file_selector.h"

class YButton;
class YContainer;
class YEdit;
class YMenu;

/// Lets the user pick a file to load, or a name to save under:
///
///   dialog_ = std::make_unique<YFileDialog>(this, YString("AudioFileAnalysis"), YFileDialog::Load,
///                                           Translate("Load custom sample"), filters);
///   dialog_->OnFile.AddHandler<&Window::LoadSample>(*this);
///   dialog_->ShowModeless();
///
/// The identifier is that under which it finds folder, filter and file again the next time.
class YFileDialog : public YWindow {
 public:
  enum Mode : bool { Load, Save };
  YFileDialog(YControl* owner, const YString& identifier, Mode mode, const YString& title,
              YFileTypeFilterList filters, const YString& rootPath = {},
              uint16_t options = YShowAsUsual);
  ~YFileDialog() override;

  /// Goes to a folder, counted from the root path, or to the nearest one around it that exists. A
  /// remembered one takes its place when the window opens, unless this one is to be kept.
  void SetPath(const YString& path, bool keep = false);

  /// Raised with the path when the window has closed with a file. When saving, the user has agreed
  /// that a file of that name is replaced.
  YEvent<YOnStringParams> OnFile;

  /// That of the folder while no file is chosen.
  YString GetFilePath() const;

  /// For controls of the caller's, between the files and the buttons. The window keeps their state.
  YContainer& GetCustomArea() const { return *custom_; }

  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  void AddRows(Mode mode);
  void AddFileName();
  void AddFilterButton(YLayout& row);

  void ShowPath();
  /// Returns false, after the user was told, when there is no such folder.
  bool OpenTypedPath();
  /// Does so only if the user has typed one.
  bool GoToTypedPath();
  YString GetFileName() const;
  void ShowFileName(const YString& name);
  YString GetFilterText(size_t index) const;
  void ApplyFilter(size_t index);

  void OnPathEnter(const YOnNotifyParams&) { OpenTypedPath(); }
  void OnDirectoryChange(const YOnNotifyParams&) { ShowPath(); }
  void OnFileClick(const YOnNotifyParams&);
  void OnFileActivate(const YOnNotifyParams&);
  void OnFilterButton(const YOnNotifyParams&);
  void OnFilterMenuClosed(const YOnNotifyParams&);
  void OnOk(const YOnNotifyParams&);
  /// Closes with the chosen file, but asks before one is replaced.
  void Accept();
  void OnReplace(const YOnNotifyParams&) { EndWindow(YModalValue::Ok); }
  void OnClosed(const YOnNotifyParams&);
  void ShowMessage(std::unique_ptr<YControl> message);

  const YFileTypeFilterList filters_;
  size_t filter_ = 0;  // the one that counts
  YEdit& path_;
  YString shownPath_;  // what it says until the user types
  bool keepsPath_ = false;
  YFileSelector& selector_;
  YContainer* custom_;
  YEdit* fileName_ = nullptr;  // when saving
  YButton* filterButton_ = nullptr;
  std::unique_ptr<YMenu> filterMenu_;
  std::unique_ptr<YControl> message_;
};
