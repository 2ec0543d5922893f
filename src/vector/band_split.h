// Splits a stereo signal into four bands at once: each band and channel is a lane of its own, and
// every lane runs its own chain of recursive sections over the same input.
#pragma once

#include "vector/level.h"

struct BandSplitter {
  static constexpr int kBands = 4;
  static constexpr int kLanes = 2 * kBands;  // band 0 left, band 0 right, band 1 left, …
  /// The lowest two bands have the longest chains.
  static constexpr int kSections[kBands] = {6, 6, 5, 4};
  static constexpr int kMostSections = 6;

  /// One section of all lanes: y = b0·x + d0, then d0 = b1·x + f1·y + d1 and d1 = b2·x + f2·y.
  /// Sections that a lane doesn't need pass the signal on.
  struct Section {
    alignas(32) double b0[kLanes] = {1, 1, 1, 1, 1, 1, 1, 1};
    alignas(32) double b1[kLanes] = {};
    alignas(32) double b2[kLanes] = {};
    alignas(32) double f1[kLanes] = {};
    alignas(32) double f2[kLanes] = {};
    alignas(32) double d0[kLanes] = {};
    alignas(32) double d1[kLanes] = {};
  };
  Section sections[kMostSections];
};

template <int L>
struct BandSplitting {
  /// Filters `len` frames into the arrays of the eight lanes, none of which may be an input.
  /// `guard` is added behind each section, to keep silence away from denormal numbers.
  static void SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                          double* const* lanes, int len, double guard);
};

VECTOR_FAMILY(BandSplitting);
VECTOR_OPERATION(dSplitStereo, BandSplitting, SplitStereo);
