// Between the spectrum of N real samples and that of the N/2 complex points that they also are.
#pragma once

#include "vector/fft/complex.h"

namespace vec {
namespace {

/// Forward: turns the spectrum of `count` complex points into the packed one of the samples.
/// Inverse: turns that into twice the spectrum of the points, which may be in blocks. Each bin is
/// taken together with its mirror, the one as far from the end. Both arrays may be one.
template <FFTDirection D, int Lanes, bool InBlocks, class T>
void RealPass(const T* from, T* to, size_t count, const T* table, T factor) {
  using Bins = Neighbours<Lanes, T>;
  using Value = typename Bins::Value;
  constexpr bool kFromBlocks = InBlocks && D == kForward, kToBlocks = InBlocks && D == kInverse;
  const Vec<T, Lanes> scale = factor;
  const auto load = [&](size_t k) __attribute__((always_inline)) {
    return (kFromBlocks ? Bins::LoadBlock(from + 2 * k) : Bins::Load(from + 2 * k)) * scale;
  };
  const auto store = [&](Value value, size_t k) __attribute__((always_inline)) {
    kToBlocks ? Bins::StoreBlock(value, to + 2 * k) : Bins::Store(value, to + 2 * k);
  };

  const T re = from[0] * factor, im = from[kFromBlocks ? Lanes : 1] * factor;
  Value last = load(0), mirrored;
  for (size_t k = 0; k < count / 2; k += Lanes, table += 2 * Lanes) {
    const Value a = load(k), next = load(count - k - Lanes), b = Bins::Follow(last, next);
    const Value sum = a + b, difference = a - b, root = Bins::LoadBlock(table);
    last = next;
    const Value before = mirrored;
    if constexpr (D == kForward) {
      const auto p = root.im * difference.re + root.re * sum.im;
      const auto q = root.im * sum.im - root.re * difference.re;
      store({b.re + p, q - b.im}, k);
      mirrored = {a.re - p, q - a.im};
    } else {
      const auto p = root.im * difference.re - root.re * sum.im;
      const auto q = root.re * difference.re + root.im * sum.im;
      store({sum.re + p, difference.im + q}, k);
      mirrored = {sum.re - p, q - difference.im};
    }
    if (k > 0) store(Bins::Follow(mirrored, before), count - k);
  }
  // The bin in the middle is its own mirror, and the first one holds both ends.
  const Value middle = D == kForward ? last : last + last;
  store(Bins::Follow({middle.re, Vec<T, Lanes>(0) - middle.im}, mirrored), count / 2);
  to[0] = re + im;
  to[kToBlocks ? Lanes : 1] = re - im;
}

}  // namespace
}  // namespace vec
