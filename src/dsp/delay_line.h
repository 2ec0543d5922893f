// A delay of a fixed number of samples. Changing the length stretches what the line holds, so a
// delay that is turned while playing bends the sound instead of clicking.
#pragma once

#include <algorithm>
#include <vector>

#include "dsp/finite.h"
#include "vector/array.h"

namespace YAudioFilters {

template <class T>
class Delay {
 public:
  int Length() const { return static_cast<int>(ring_.size()); }

  /// Sets the delay in samples, at least 1. Returns whether it changed.
  bool SetDelay(int length) {
    length = std::max(length, 1);
    const int old = Length();
    if (length == old) return false;
    std::rotate(ring_.begin(), ring_.begin() + oldest_, ring_.end());
    oldest_ = 0;
    if (length > old) ring_.resize(length);
    ResampleArrayLinear(ring_.data(), old, length);
    ring_.resize(length);
    return true;
  }

  /// Forgets what the line holds; its length stays.
  void Clear() { std::fill(ring_.begin(), ring_.end(), T(0)); }
  void DropInvalid() {
    if (!YIsFinite(ring_)) Clear();
  }

  /// Hands out the input as it was `Length` samples earlier. Both may be the same array. Before the
  /// first `SetDelay` nothing is delayed.
  void Process(const T* src, T* dst, int frames) {
    if (frames <= 0) return;
    if (dst != src) std::copy_n(src, frames, dst);
    if (ring_.empty()) return;
    while (frames > 0) {
      const int run = std::min(frames, Length() - oldest_);
      std::swap_ranges(dst, dst + run, ring_.data() + oldest_);
      dst += run;
      frames -= run;
      oldest_ += run;
      if (oldest_ == Length()) oldest_ = 0;
    }
  }

 private:
  std::vector<T> ring_;
  int oldest_ = 0;
};

}  // namespace YAudioFilters
