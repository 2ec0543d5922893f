// Splits a stereo signal into four bands with fourth-order Linkwitz-Riley filters.
#pragma once

#include "vector/level.h"

/// A low-pass and the high-pass of the same frequency add up to an all-pass. So there is no need
/// for high-passes: the sums of the lowest one, two, three and four bands are low-passed above and
/// all-passed below, and each band is the difference between two of them.
struct BandSplitter {
  static constexpr int kBands = 4;

  /// Two chains of sections run side by side, each with a lane for the left and one for the right
  /// channel. The low-passes give the lowest band. The all-passes start three times: from the
  /// input, from what the two low-passes of the highest cross-over leave, and from what the next
  /// two leave.
  static constexpr int kLanes = 4;
  static constexpr int kSections = 6;
  /// The cross-over of each section.
  static constexpr int kLowPasses[kSections] = {2, 2, 1, 1, 0, 0};
  static constexpr int kAllPasses[kSections] = {2, 1, 0, 1, 0, 0};

  /// y[n] = b0·x[n] + b1·x[n−1] + b2·x[n−2] + f1·y[n−1] + f2·y[n−2], for each lane.
  struct Section {
    alignas(32) double b0[kLanes] = {1, 1, 1, 1};
    alignas(32) double b1[kLanes] = {};
    alignas(32) double b2[kLanes] = {};
    alignas(32) double f1[kLanes] = {};
    alignas(32) double f2[kLanes] = {};
  };
  Section sections[kSections];

  /// The last two samples of a signal. That is all the memory there is: it means the same whatever
  /// the coefficients are, so they can change without a click.
  struct Past {
    alignas(32) double last[kLanes] = {};
    alignas(32) double before[kLanes] = {};
  };
  Past pasts[3 + kSections];  // of every start and every section
};

namespace vec {
template <int L>
struct BandSplitting {
  /// Filters `len` frames into the left and right arrays of the bands in turn, none of which may be
  /// an input. `guard` is added to the input, to keep silence away from denormal numbers.
  static void SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                          double* const* bands, int len, double guard);
};
}  // namespace vec

VECTOR_FAMILY(BandSplitting);
VECTOR_OPERATION(dSplitStereo, BandSplitting, SplitStereo);
