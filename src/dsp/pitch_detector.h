#pragma once

#include "dsp/fft_reader.h"

/// Finds the pitch of a tone, such as a recorded note. The phases of two frames that follow each
/// other tell the frequency in a bin far more exactly than its width.
class YPitchDetectorFFT final : public YAudioFFTReader {
 public:
  YPitchDetectorFFT();

  // What counts as a pitch. These hold from now on.

  double minimumLevel = -1;  // frames with no louder partial are ignored; below 0 none are
  double minimumFrequency = 50;
  double maximumFrequency = 2000;

  // How the pitch follows. These need `Setup`.

  double confirmationTime = 0;  // seconds for which a new pitch must stay
  double smoothing = 1;         // less than 1 limits how fast the pitch moves

  /// Starts anew. Comes before the first samples, and after `SetFrames`.
  void Setup(double sampleRate);
  /// In Hz; 0 until there is one.
  double GetPitch() const { return pitch_; }

 private:
  void ProcessFrame(float* spectrum) override;
  void ComputeFrequencies(const float* spectrum);
  void KeepHillTops();
  int FindPeakBin();
  int FindLargest(int first) const;
  void Confirm(double candidate);
  void SetPitch(double candidate);

  double pitch_ = 0;
  double lastCandidate_ = 0;
  double maximumStep_ = 0;  // of the pitch's decimal logarithm; 0 for any
  int confirmations_ = 0;
  int countdown_ = 0;

  // Bins within reach, and the state of all bins.
  int firstBin_ = 0, endBin_ = 0;
  double binWidth_ = 0;
  std::vector<float> magnitudes_, peaks_, phases_;
  std::vector<double> previousPhases_, frequencies_;
};
