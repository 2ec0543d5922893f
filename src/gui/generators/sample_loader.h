#pragma once

#include <memory>

#include "core/background_request.h"
#include "dsp/audiofile/sample_buffer.h"

class YControl;
struct YOnStringParams;

/// Brings a sound file of the user's into a window. The host and its windows go on meanwhile; what
/// keeps a file from being loaded never closes the window.
class YSampleLoader final : public YEventTarget {
 public:
  /// The window outlives the loader.
  explicit YSampleLoader(YControl& window);
  ~YSampleLoader() override;

  /// Lets the user choose the file. A message says what is wrong with it.
  void Choose(const YString& title);
  /// Loads a file that was chosen earlier.
  void Load(const YString& path);

  /// Raised with the file, or with what is wrong with one that was chosen earlier.
  YEvent<YOnAnswerParams> OnLoaded;
  /// For its handler: the sound, to take, and whether the user has chosen it now.
  YAudioSampleBuffer sample;
  bool WasChosen() const { return isChosen_; }

 private:
  void OnFile(const YOnStringParams& file);
  void OnAnswer(const YOnAnswerParams& answer);

  YControl& window_;
  YBackgroundRequest request_;
  std::shared_ptr<YAudioSampleBuffer> loading_;
  bool isChosen_ = false;
  std::unique_ptr<YControl> dialog_;
};
