// Bit reversal of whole arrays, in place.
#pragma once

#include <string.h>

#include "vector/fft/complex.h"

namespace vec {
namespace {

/// Entry j of a table of 2^bits is j with its bits reversed.
inline void FillBitReverseTable(uint32_t* table, int bits) {
  for (uint32_t j = 0; j < 1u << bits; ++j) table[j] = ReverseBits(j, bits);
}

/// Moves value k of 2^bits to the place whose index is k with its bits reversed. Works on the
/// values that differ in the first and the last TileBits bits of their index only: they form a
/// square of runs that is turned over its diagonal on the way to its new place. `table` reverses
/// the bits between, and `work` holds two squares.
template <int TileBits, class T>
void BitReverseInPlace(Complex<T>* data, int bits, const uint32_t* table, Complex<T>* work) {
  constexpr size_t kSide = size_t{1} << TileBits;
  const size_t stride = size_t{1} << (bits - TileBits);
  uint8_t reversed[kSide];
  for (size_t i = 0; i < kSide; ++i) reversed[i] = static_cast<uint8_t>(ReverseBits(i, TileBits));

  const auto take = [&](size_t tile, Complex<T>* to) {
    for (size_t row = 0; row < kSide; ++row) {
      memcpy(to + row * kSide, data + row * stride + tile * kSide, kSide * sizeof(*to));
    }
  };
  const auto put = [&](size_t tile, const Complex<T>* from) {
    for (size_t row = 0; row < kSide; ++row) {
      Complex<T>* to = data + row * stride + tile * kSide;
      for (size_t i = 0; i < kSide; ++i) to[i] = from[reversed[i] * kSide + reversed[row]];
    }
  };
  for (size_t tile = 0; tile < stride / kSide; ++tile) {
    const size_t partner = table[tile];
    if (partner < tile) continue;
    take(tile, work);
    if (partner != tile) {
      take(partner, work + kSide * kSide);
      put(tile, work + kSide * kSide);
    }
    put(partner, work);
  }
}

}  // namespace
}  // namespace vec
