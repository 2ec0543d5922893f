// How each processor level from 1 on cuts its transforms into passes.
#pragma once

#include <cstdint>

namespace vec {
namespace {

/// A transform of 2^bits points, bits up to passBits, is radix passes alone. A longer one is cut
/// into 2^split rows. They are transformed by themselves and then joined, in strips of columns that
/// hold 2^strip points. Both arrays begin at passBits + 1.
struct FFTPlan {
  int passBits;
  int8_t split[11];
  int8_t strip[11];
  int firstTiled;  // From here on the points are bit-reversed in tiles
  int tileBits;    // of 2^tileBits by as many.
};

template <int L, class T>
constexpr FFTPlan kPlan = {};
template <>
constexpr FFTPlan kPlan<1, double> = {
    14, {3, 4, 4, 4, 6, 6, 7, 8, 8, 8, 8}, {8, 10, 10, 10, 13, 13, 14, 14, 14, 14, 14}, 19, 6};
template <>
constexpr FFTPlan kPlan<2, double> = {
    16, {6, 6, 6, 6, 8, 8, 8, 8, 8}, {10, 10, 12, 12, 12, 14, 14, 14, 14}, 18, 5};
template <>
constexpr FFTPlan kPlan<3, double> = {
    16, {6, 6, 6, 6, 6, 8, 8, 8, 8}, {10, 10, 12, 12, 12, 13, 13, 13, 13}, 18, 5};
template <>
constexpr FFTPlan kPlan<4, double> = kPlan<3, double>;
template <>
constexpr FFTPlan kPlan<1, float> = {
    16, {3, 4, 4, 4, 5, 8, 8, 8, 8, 8}, {9, 10, 10, 10, 13, 15, 15, 15, 15, 15}, 20, 6};
template <>
constexpr FFTPlan kPlan<2, float> = {
    17, {4, 4, 4, 5, 8, 8, 8, 8, 8}, {10, 10, 10, 13, 15, 15, 15, 15, 15}, 19, 6};
template <>
constexpr FFTPlan kPlan<3, float> = {
    17, {4, 4, 6, 6, 6, 8, 8, 8, 8}, {10, 10, 13, 13, 13, 14, 14, 14, 14}, 19, 6};
template <>
constexpr FFTPlan kPlan<4, float> = kPlan<3, float>;

/// log2 of the radix of the next pass, 2 or 3, when `done` of all bits are done. The passes and the
/// builder of their tables both go by it.
template <int L, class T>
constexpr int NextRadixBits(int bits, int done) {
  const int left = bits - done;
  if constexpr (sizeof(T) == 8) {
    if (done == 0) {
      if (L == 1) return bits == 6 ? 2 : 3;
      if (L == 4) return bits == 8 || bits == 11 ? 2 : 3;
      return bits == 7 || bits == 8 || bits == 10 ? 2 : 3;
    }
    if (L == 1 || L == 4) return left == 2 || left == 4 ? 2 : 3;
    return left == 5 || left == 7 ? 2 : 3;
  } else {
    if (done == 0) return 2;
    if (L == 1) {
      const bool early = bits == 7 || bits == 10 || bits == 11 || bits == 13 || bits == 14;
      return left == 3 || (left >= 5 && done >= 3) || (done == 2 && early) ? 3 : 2;
    }
    if (L == 4) return left == 3 || (left > 4 && done >= 3) ? 3 : 2;
    return left % 3 == 0 ? 3 : 2;
  }
}

/// The same for the passes that join the rows of a long transform.
constexpr int NextColumnRadixBits(int bits, int done) {
  return bits - done == 2 || bits - done == 4 ? 2 : 3;
}

}  // namespace
}  // namespace vec
