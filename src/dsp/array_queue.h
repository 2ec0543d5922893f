// A first-in, first-out store of samples, for handing audio between blocks of different lengths and
// for delaying whole channels: a queue that holds n samples delays by n.
#pragma once

#include <algorithm>
#include <bit>
#include <vector>

#include "text/exception.h"
#include "vector/array.h"

template <class T>
class YArrayQueue {
 public:
  int Count() const { return count_; }
  /// The samples in order, oldest first.
  const T* Data() const { return store_.data() + first_; }

  /// Makes room, so that holding up to `count` samples allocates nothing later.
  void Reserve(int count) {
    if (size_t(count) * 2 > store_.size()) Grow(count);
  }

  void Append(const T* src, int count) {
    if (count > 0) std::copy_n(src, count, Extend(count));
  }
  void AppendCopies(T value, int count) {
    if (count > 0) std::fill_n(Extend(count), count, value);
  }
  void AppendZeros(int count) { AppendCopies(T(0), count); }

  /// Takes the oldest samples. Asking for more than there are throws and takes none.
  void Read(T* dst, int count) {
    if (count > count_) throw YException(Translate("Not enough data in the queue."));
    if (count <= 0) return;
    std::copy_n(Data(), count, dst);
    Discard(count);
  }
  /// Drops the oldest samples.
  void Discard(int count) {
    count = std::clamp(count, 0, count_);
    first_ += count;
    count_ -= count;
  }
  void Clear() { first_ = count_ = 0; }

  /// Delays a block by what the queue holds. Both may be the same array.
  void DelayThrough(T* dst, const T* src, int count) {
    if (count_ == 0) {
      if (dst != src && count > 0) std::copy_n(src, count, dst);
      return;
    }
    Append(src, count);
    Read(dst, count);
  }

  /// Makes the queue hold exactly `length` samples, at least one, by stretching what it holds: a
  /// delay time that changes bends the sound instead of clicking.
  void ResizeResampled(int length) {
    const int old = count_;
    length = std::max(length, 1);
    if (length > old) AppendZeros(length - old);
    ResampleArrayLinear(store_.data() + first_, old, length);
    count_ = length;
  }

 private:
  T* Extend(int count) {
    MakeRoom(count);
    T* end = store_.data() + first_ + count_;
    count_ += count;
    return end;
  }

  // The samples wander towards the end of the store and are moved to its front when they reach it.
  // With twice the room they need, that is a copy of one sample for each one read, however long the
  // queue is.
  void MakeRoom(int count) {
    const size_t wanted = size_t(count_) + count;
    if (first_ + wanted <= store_.size()) return;
    if (wanted * 2 > store_.size()) return Grow(wanted);
    std::copy_n(Data(), count_, store_.data());
    first_ = 0;
  }

  void Grow(size_t wanted) {
    std::vector<T> larger(std::bit_ceil(wanted * 2));
    std::copy_n(Data(), count_, larger.data());
    store_ = std::move(larger);
    first_ = 0;
  }

  std::vector<T> store_;
  size_t first_ = 0;
  int count_ = 0;
};
