#pragma once

#include "gui/controls/edit_text_dialog.h"
#include "io/files/file.h"

/// Lets the user pick a file to load, or a name to save under:
///
///   dialog_ = std::make_unique<YFileDialog>(this, "AudioFileAnalysis", YFileDialog::Load,
///                                           Translate("Load custom sample"), filters);
///   dialog_->OnFile.AddHandler<&Window::LoadSample>(*this);
///   dialog_->ShowModeless();
///
/// The identifier is that under which it finds folder, filter and file again the next time.
class YFileDialog : public YControl {
 public:
  enum Mode : bool { Load, Save };
  YFileDialog(YControl* owner, const YString& identifier, Mode mode, const YString& title,
              YFileTypeFilterList filters, const YString& rootPath = {});

  /// Posted with the path once the window has closed with a file. When saving, the user has agreed
  /// that a file of that name is replaced.
  YEvent<YOnStringParams> OnFile;

  YString GetFilePath() const;
};
