#pragma once

/// What the effect tells an open editor about the sound, for its meters, its phase scope and its
/// band graph. Without an editor there is none, and nothing is measured.
///
/// The two `Add` operations come on the audio thread, inside a block.
class YCorvaneAnalyser {
 public:
  /// The peaks of the next `frames` frames of a band, 0 for a muted one.
  virtual void AddBandPeaks(int band, double left, double right, int frames) = 0;
  virtual void AddOutput(const float* left, const float* right, int frames) = 0;
  /// Processing starts anew, possibly at another rate.
  virtual void Reset(double sampleRate) = 0;
  /// Cross-overs, band gains or mutes have been loaded.
  virtual void BandStateChanged() = 0;

 protected:
  ~YCorvaneAnalyser() = default;
};
