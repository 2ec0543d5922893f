// Between the spectrum of N real samples and that of the N/2 complex points they also are. Both
// passes take each bin together with its mirror; bin 0 is the caller's. The middle bin is its own
// mirror, and the last entries of the tables, exactly 0 and 1, make both passes write it twice
// alike.
#pragma once

#include "vector/fft/complex.h"

namespace {

/// Turns the spectrum Z of `count` complex points into the packed spectrum of the samples.
template <int Lanes, typename T>
void RealSplit(T* data, size_t count, const T* table, T factor) {
  using Bins = Neighbours<Lanes, T>;
  using V = Vec<T, Lanes>;
  const V scale = factor;
  const T first = data[0] * factor, second = data[1] * factor;
  data[0] = first + second;
  data[1] = first - second;
  for (size_t k = 1; k <= count / 2; k += Lanes, table += 2 * Lanes) {
    T* low = data + 2 * k;
    T* high = data + 2 * (count - k + 1 - Lanes);
    const auto a = Bins::Load(low) * scale, b = Bins::LoadMirrored(high) * scale;
    const V cosine = V::Load(table), sine = V::Load(table + Lanes);
    const V re = a.re - b.re, im = a.im + b.im;
    const V p = sine * re + cosine * im, q = sine * im - cosine * re;
    Bins::Store({b.re + p, q - b.im}, low);
    Bins::StoreMirrored({a.re - p, q - a.im}, high);
  }
}

/// Turns the packed spectrum into 2*Z.
template <int Lanes, typename T>
void RealMerge(T* data, size_t count, const T* table, T factor) {
  using Bins = Neighbours<Lanes, T>;
  using V = Vec<T, Lanes>;
  const V scale = factor;
  const T first = data[0] * factor, second = data[1] * factor;
  data[0] = first + second;
  data[1] = first - second;
  for (size_t k = 1; k <= count / 2; k += Lanes, table += 2 * Lanes) {
    T* low = data + 2 * k;
    T* high = data + 2 * (count - k + 1 - Lanes);
    const auto a = Bins::Load(low) * scale, b = Bins::LoadMirrored(high) * scale;
    const V cosine = V::Load(table), sine = V::Load(table + Lanes);
    const V re = a.re - b.re, im = a.im + b.im;
    const V p = sine * re - cosine * im, q = cosine * re + sine * im;
    Bins::Store({(a.re + b.re) + p, (a.im - b.im) + q}, low);
    Bins::StoreMirrored({(a.re + b.re) - p, q - (a.im - b.im)}, high);
  }
}

}  // namespace
