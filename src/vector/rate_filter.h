// A steep recursive low-pass between two sample rates, one a multiple of the other. Its sections of
// second order don't follow each other: they stand side by side, each in a lane, and the filter is
// their sum. So they all run at once, and only at the lower rate.
#pragma once

#include "vector/level.h"

struct RateFilter {
  static constexpr int kSections = 12;
  static constexpr int kMostFactor = 16;

  int factor = 1;
  /// For each sample x of the lower rate, a section computes w = x + f1·w′ + f2·w″ from its last
  /// two values, …
  alignas(32) double f1[kSections] = {};
  alignas(32) double f2[kSections] = {};
  /// … and adds now·w + before·w′ to each of the `factor` samples of the higher rate that begin in
  /// the place of x.
  struct Share {
    alignas(32) double now[kSections] = {};
    alignas(32) double before[kSections] = {};
  } shares[kMostFactor];
  /// What x itself adds to the first of them.
  double direct = 1;
};

/// What the sections remember of one stream in one direction.
struct RateFilterPast {
  alignas(32) double first[RateFilter::kSections] = {};
  alignas(32) double second[RateFilter::kSections] = {};
};

namespace vec {
/// `len` counts samples of the lower rate. `guard` is added to the input, to keep silence away from
/// denormal numbers.
template <int L>
struct RateFiltering {
  /// Goes up, and makes good for the level that spreading the samples out takes away.
  static void Up(const RateFilter* filter, RateFilterPast* past, const float* src, float* dst,
                 int len, double guard);
  /// Filters the higher rate and keeps the first of every `factor` samples.
  static void Down(const RateFilter* filter, RateFilterPast* past, const float* src, float* dst,
                   int len, double guard);
};
}  // namespace vec

VECTOR_FAMILY(RateFiltering);
VECTOR_OPERATION(sFilterUp, RateFiltering, Up);
VECTOR_OPERATION(sFilterDown, RateFiltering, Down);
