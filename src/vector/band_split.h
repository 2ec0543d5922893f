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

  /// One section of all lanes: y = b0·x + d0, then d0 = b1·x + f1·y + d1 and d1 = b2·x + f2·y.
  struct Section {
    alignas(32) double b0[kLanes] = {1, 1, 1, 1};
    alignas(32) double b1[kLanes] = {};
    alignas(32) double b2[kLanes] = {};
    alignas(32) double f1[kLanes] = {};
    alignas(32) double f2[kLanes] = {};
    alignas(32) double d0[kLanes] = {};
    alignas(32) double d1[kLanes] = {};
  };
  Section sections[kSections];
};

template <int L>
struct BandSplitting {
  /// Filters `len` frames into the left and right arrays of the bands in turn, none of which may be
  /// an input. `guard` is added to the input, to keep silence away from denormal numbers.
  static void SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                          double* const* bands, int len, double guard);
};

VECTOR_FAMILY(BandSplitting);
VECTOR_OPERATION(dSplitStereo, BandSplitting, SplitStereo);
