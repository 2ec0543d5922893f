// Runs a filter design, or a cascade of them, over a stream of blocks.
#pragma once

#include <span>
#include <vector>

#include "dsp/filter_design.h"

/// The running side of a filter: its memory of the samples before. New coefficients take effect
/// with the next block and keep that memory, so a filter can be turned while it sounds.
template <typename T>
class YIIRFilter {
 public:
  /// Filters a block; both may be the same array. The cascade must keep its number of sections, or
  /// the filter starts anew. Without any section nothing is written.
  template <int kCapacity>
  void Process(const YIIRFilterCascade<kCapacity>& cascade, const T* src, T* dst, int length) {
    Run({cascade.sections.data(), static_cast<size_t>(cascade.count)}, src, dst, length);
  }
  void Process(const YIIRFilterDesign& design, const T* src, T* dst, int length) {
    Run({&design, 1}, src, dst, length);
  }

  /// Forgets everything: the next block starts from silence.
  void Free() { memory_.clear(); }

 private:
  void Run(std::span<const YIIRFilterDesign> sections, const T* src, T* dst, int length);

  std::vector<double> memory_;  // two values for each section
};

extern template class YIIRFilter<float>;
extern template class YIIRFilter<double>;
