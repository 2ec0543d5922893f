/*
 * Reads a sound file in the background, either one the user picks in a dialog or one whose path is
 * already known. Both ways meet in Load, and the result comes back through OnAnswer. A failure
 * with a file just picked ends in a message; the other outcomes raise OnLoaded.
 */
#include "gui/generators/sample_loader.h"

#include "dsp/audiofile/audio_file.h"
#include "gui/controls/message_window.h"
#include "gui/dialogs/file_dialog.h"

namespace {

/// Ten minutes at 48 kHz. A longer file is no sample but chosen by mistake, and would take
/// gigabytes.
constexpr int kLongest = 10 * 60 * 48000;

}  // namespace

YSampleLoader::YSampleLoader(YControl& window) : window_(window) {
  request_.OnAnswer.AddHandler<&YSampleLoader::OnAnswer>(*this);
}

YSampleLoader::~YSampleLoader() = default;

void YSampleLoader::Choose(const YString& title) {
  auto dialog = std::make_unique<YFileDialog>(
      &window_, YString("AudioFileAnalysis"), YFileDialog::Load, title,
      YFileTypeFilterList{{Translate("Audio files"), "flac;mp3;wav"}});
  dialog->OnFile.AddHandler<&YSampleLoader::OnFile>(*this);
  dialog->ShowModeless();
  dialog_ = std::move(dialog);
}

void YSampleLoader::OnFile(const YOnStringParams& file) {
  Load(file.text);
  // Comes after Load, which clears the flag.
  isChosen_ = true;
}

void YSampleLoader::Load(const YString& path) {
  isChosen_ = false;
  loading_ = std::make_shared<YAudioSampleBuffer>();
  loading_->maximumLength = kLongest;
  // The task shares ownership of the buffer and has its own copy of the path, so it uses no member
  // of the loader.
  request_.Start([buffer = loading_, path](const YRequestRun&) {
    LoadAudioFile(*buffer, path);
    return path;
  });
}

void YSampleLoader::OnAnswer(const YOnAnswerParams& answer) {
  const std::shared_ptr<YAudioSampleBuffer> loaded = std::move(loading_);
  if (answer.isError && isChosen_) {
    dialog_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(answer.text), &window_);
    return dialog_->ShowModeless();
  }
  if (!answer.isError) sample = std::move(*loaded);
  OnLoaded.Raise(answer);
}
