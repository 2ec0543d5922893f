#pragma once

#include <vector>

#include "core/object.h"
#include "dsp/real_fft.h"
#include "dsp/signal_window.h"

/// Cuts a signal that arrives in blocks of any length into overlapping frames, fades each in and
/// out and hands its spectrum on.
class YAudioFFTReader : public YObject {
 public:
  /// A power of two of samples, and the part of them that a frame shares with the next one. Samples
  /// that still wait for their frame stay, as far as they fit.
  void SetFrames(int size, double overlap);
  void Process(const float* samples, int count);

  int FrameSize() const { return static_cast<int>(frame_.size()); }
  /// How many samples lie between the starts of two frames.
  int Hop() const { return FrameSize() - overlap_; }

 protected:
  YAudioFFTReader(int size, double overlap) { SetFrames(size, overlap); }

  /// The spectrum is packed as `YRealFFT` does it, and may be written over.
  virtual void ProcessFrame(float* spectrum) = 0;

 private:
  std::vector<float> input_;
  std::vector<float> frame_;
  int filled_ = 0;
  int overlap_ = 0;
  YSignalWindow<float> window_;
  YFloatFFT fft_;
};
