// Runs a filter design, or a cascade of them, over a stream of blocks.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "dsp/filter_design.h"
#include "vector/iir.h"

/// The running side of a filter: its memory of the samples before. New coefficients take effect
/// with the next block and keep that memory, so a filter can be turned while it sounds.
template <class T>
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

  /// Forgets everything: the next block starts from silence. That block allocates nothing if there
  /// was one before.
  void Free() {
    if (state_) Create();
  }

 private:
  static constexpr int kTaps = 6;  // of each section, as vector/ wants them
  struct Release {
    void operator()(IIRState* state) const;
  };

  void Run(std::span<const YIIRFilterDesign> sections, const T* src, T* dst, int length);
  void Create();

  std::vector<double> taps_;
  std::unique_ptr<IIRState, Release> state_;
};

extern template class YIIRFilter<float>;
extern template class YIIRFilter<double>;
