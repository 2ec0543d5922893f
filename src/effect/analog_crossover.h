#pragma once

#include "effect/band_split.h"

/// Splits a stereo signal into four bands with fourth-order Linkwitz-Riley filters. All-pass
/// sections keep the bands in phase, so that they add up to the input with its levels unchanged.
///
/// Only the phase turns: there is no latency.
class AnalogCrossover {
 public:
  static constexpr int kBands = BandSplitter::kBands;

  /// Sets the cross-overs, in rising order and below half the sample rate. While sound runs, they
  /// glide there: a jump would turn the phase all at once.
  void Design(const double (&frequencies)[kBands - 1], double sampleRate);
  /// Forgets the sound that the filters hold.
  void Reset();
  /// Does so when anything but numbers is among it, which would stay there for ever.
  void DropInvalid();
  /// `lanes` are the left and right arrays of the bands in turn, none of them an input.
  void Split(const double* left, const double* right, double* const* lanes, int frames);

 private:
  void Glide(int frames);
  void DesignSections();

  BandSplitter splitter_;
  double sampleRate_ = 0;
  double frequencies_[kBands - 1] = {1, 1, 1};
  double targets_[kBands - 1] = {};
  int rest_ = 0;  // frames until the cross-overs arrive there
  bool isSilent_ = true;
};
