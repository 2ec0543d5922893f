#pragma once

#include <algorithm>
#include <cmath>
#include <iterator>

/// Whether all samples are numbers. What a filter remembers must be: anything else would sound on
/// for ever.
template <class Samples>
bool YIsFinite(const Samples& samples) {
  return std::all_of(std::begin(samples), std::end(samples),
                     [](auto sample) { return std::isfinite(sample); });
}
