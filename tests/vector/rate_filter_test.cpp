/*
 * Checks that going up and going down in rate both amount to a convolution with one and the same
 * impulse response. GetResponse works it out in doubles from the filter's recurrence, and the test
 * compares direct sums over it with the output of each level, fed in blocks of growing length.
 */
#include "vector/rate_filter.h"

#include <cmath>

#include "levels.h"

namespace {

/// A filter of sections that all differ.
RateFilter MakeFilter(int factor) {
  RateFilter filter;
  filter.factor = factor;
  filter.direct = 0.5;
  for (int i = 0; i < RateFilter::kSections; ++i) {
    filter.f1[i] = std::cos(i);
    // As f1 * f1 + 4 * f2 is below zero, the poles are complex pairs with the squared radius -f2,
    // which is 0.5 in the first section and grows by 0.03 with each one.
    filter.f2[i] = -0.5 - 0.03 * i;
    for (int k = 0; k < factor; ++k) {
      filter.shares[k].now[i] = std::sin(i + 3 * k + 1);
      filter.shares[k].before[i] = std::cos(2 * i + k);
    }
  }
  return filter;
}

/// What one sample turns into on the way up, as the filter's description says it.
std::vector<double> GetResponse(const RateFilter& filter, int groups) {
  std::vector<double> response(groups * filter.factor);
  response[0] = filter.direct;
  for (int i = 0; i < RateFilter::kSections; ++i) {
    double w1 = 0, w2 = 0;
    for (int at = 0; at < groups; ++at) {
      // The recurrence runs once per sample of the low rate, and each step yields factor outputs.
      const double w = (at == 0) + filter.f1[i] * w1 + filter.f2[i] * w2;
      for (int k = 0; k < filter.factor; ++k) {
        response[at * filter.factor + k] +=
            filter.shares[k].now[i] * w + filter.shares[k].before[i] * w1;
      }
      w2 = std::exchange(w1, w);
    }
  }
  return response;
}

TEST(RateFilters, GoUpAndDownThroughTheSameResponse) {
  constexpr int kLength = 200;
  for (const int factor : {1, 2, 3, RateFilter::kMostFactor}) {
    const RateFilter filter = MakeFilter(factor);
    const std::vector<double> response = GetResponse(filter, kLength);
    const auto low = RandomNumbers<float>(kLength), high = RandomNumbers<float>(kLength * factor);
    AtEveryLevel([&](int level) {
      std::vector<float> up(high.size()), down(low.size());
      RateFilterPast upPast, downPast;
      // Blocks of 1, 2, 4 and so on up to 64 cover 127 samples, and the last one takes the other
      // 73. The position must move on before the length changes.
      for (int at = 0, len = 1; at < kLength; at += len, len = std::min(2 * len, kLength - at)) {
        sFilterUp.levels[level](&filter, &upPast, &low[at], &up[at * factor], len, 0);
        sFilterDown.levels[level](&filter, &downPast, &high[at * factor], &down[at], len, 0);
      }
      for (int i = 0; i < kLength * factor; ++i) {
        double expected = 0;
        for (int k = 0; k <= i / factor; ++k) expected += low[k] * response[i - k * factor];
        // Only the way up is scaled by the factor.
        ASSERT_NEAR(up[i], expected * factor, 1e-4) << "up, sample " << i;
      }
      for (int i = 0; i < kLength; ++i) {
        double expected = 0;
        // The sum ends with the first sample of group i, so the rest of that group counts only
        // from the next output on.
        for (int k = 0; k <= i * factor; ++k) expected += high[k] * response[i * factor - k];
        ASSERT_NEAR(down[i], expected, 1e-4) << "down, sample " << i;
      }
    });
  }
}

}  // namespace
