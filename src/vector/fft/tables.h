// What a spec is built from: room for its tables and the sines in them.
#pragma once

#include <math.h>

#include "vector/fft/bit_reverse.h"
#include "vector/fft/spec.h"

namespace vec {
namespace {

/// Hands out room for tables, each on a boundary of 32 bytes. Started at address 0 it measures.
class TableSpace {
 public:
  explicit TableSpace(uintptr_t start) : next_(start) {}

  template <class U>
  U* Take(size_t count) {
    next_ = (next_ + 31) & ~uintptr_t{31};
    U* table = reinterpret_cast<U*>(next_);
    next_ += count * sizeof(U);
    return table;
  }
  uintptr_t End() const { return next_; }

 private:
  uintptr_t next_;
};

/// One quarter of a sine wave. All factors of a spec are read off it, never computed, so equal
/// angles are equal numbers in every table of every level.
template <class T>
class SineTable {
 public:
  /// Fills `quarter` with sin(2*pi*i / 2^order) for i = 0 to 2^order / 4.
  SineTable(int order, T* quarter) : order_(order), quarter_(quarter) {
    const size_t count = Count(order) - 1;
    const double step = 6.283185307179586 / static_cast<double>(4 * count);
    for (size_t i = 0; i <= count; ++i) {
      quarter[i] = static_cast<T>(i <= count / 2 ? sin(static_cast<double>(i) * step)
                                                 : cos(static_cast<double>(count - i) * step));
    }
  }

  static size_t Count(int order) { return (size_t{1} << order) / 4 + 1; }

  /// exp(-2*pi*i * index / 2^order).
  Complex<T> Root(size_t index, int order) const {
    const size_t quarter = (size_t{1} << order_) / 4;
    index <<= order_ - order;
    if (index <= quarter) return {quarter_[quarter - index], 0 - quarter_[index]};
    if (index <= 2 * quarter) {
      return {0 - quarter_[index - quarter], 0 - quarter_[2 * quarter - index]};
    }
    if (index <= 3 * quarter) {
      return {0 - quarter_[3 * quarter - index], quarter_[index - 2 * quarter]};
    }
    return {quarter_[index - 3 * quarter], quarter_[4 * quarter - index]};
  }

 private:
  int order_;
  const T* quarter_;
};

/// The tables of RealPass, forward and inverse, for the bins 0 to N/4 - 1 in blocks.
template <int Lanes, class T>
void FillRealTables(const FFTSpec<T>& spec, const SineTable<T>& sine) {
  T* split = spec.splitTable;
  T* merge = spec.mergeTable;
  const size_t quarter = (size_t{1} << spec.order) / 4;
  for (size_t k = 0; k < quarter; k += Lanes, split += 2 * Lanes, merge += 2 * Lanes) {
    for (int lane = 0; lane < Lanes; ++lane) {
      const Complex<T> root = sine.Root(k + Neighbours<Lanes, T>::Place(lane), spec.order);
      split[lane] = root.re * T(0.5);
      split[lane + Lanes] = static_cast<T>(0.5 + 0.5 * double{root.im});
      merge[lane] = root.re;
      merge[lane + Lanes] = root.im;
    }
  }
}

}  // namespace
}  // namespace vec
