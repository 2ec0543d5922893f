// The complex transforms of 16 and 32 points under real ones of 32 and 64 samples. The tests
// hold every bit of their results, too.
#pragma once

#include "vector/fft/rotation.h"

namespace vec {
namespace {

/// exp(-2*pi*i*k/32). Level 0 and the levels above read some angles off different octants, which
/// shows in the last bit of the doubles.
template <class T, bool Reference>
constexpr Complex<T> Root32(int k) {
  const Complex<T>* table = kRotation<T>;
  if (k < 8) return table[k];
  if (k == 8) return {0, -1};
  if (k == 21) return {Reference ? table[3].im : -table[5].re, table[3].re};
  if (k >= 16) return {-table[k - 16].re, -table[k - 16].im};
  if (Reference) return {table[k - 8].im, -table[k - 8].re};
  return {-table[16 - k].re, table[16 - k].im};
}

/// The factors exp(-2*pi*i * power * place / M) for the powers 1 to 3 and M/4 places, in blocks.
template <int M, int Lanes, class T>
struct HalfFactors {
  alignas(32) T values[3][M / 2];

  constexpr HalfFactors() : values() {
    for (int power = 1; power <= 3; ++power) {
      for (int place = 0; place < M / 4; ++place) {
        const int lane = place % Lanes, block = place - lane;
        const int k = block + Neighbours<Lanes, T>::Place(lane);
        const Complex<T> root = Root32<T, false>(32 / M * power * k);
        values[power - 1][2 * block + lane] = root.re;
        values[power - 1][2 * block + Lanes + lane] = root.im;
      }
    }
  }
};
template <int M, int Lanes, class T>
constexpr HalfFactors<M, Lanes, T> kHalfFactors;

/// a * exp(-2*pi*i * power * place / M). Level 0 saves what products it can, and that shows too.
template <int M, FFTDirection D, int Lanes, class T>
VEC_INLINE Complex<Vec<T, Lanes>> TurnHalf(int power, int place, Complex<Vec<T, Lanes>> a) {
  using Value = Complex<Vec<T, Lanes>>;
  if constexpr (Lanes > 1) {
    const T* factors = kHalfFactors<M, Lanes, T>.values[power - 1] + 2 * place;
    return Twiddle<D>(a, Neighbours<Lanes, T>::LoadBlock(factors));
  } else {
    const int k = 32 / M * power * place;
    const Vec<T, 1> halfRoot = kRotation<T>[4].re;
    if (k == 0) return a;
    if (k == 4) return TurnEighth<D, kAddFirst>(a, halfRoot);
    if (k == 8) return QuarterTurn<D>(a);
    if (k == 12) return QuarterTurn<D>(TurnEighth<D, kAddFirst>(a, halfRoot));
    const Complex<T> root = Root32<T, true>(k);
    return Twiddle<D>(a, Value{root.re, root.im});
  }
}

/// Transforms M points and multiplies them by `factor`. A forward transform leaves them in blocks.
/// Both arrays may be one.
template <int M, FFTDirection D, int Lanes, class T>
void TransformHalf(const T* from, T* to, T factor) {
  using Points = Neighbours<Lanes, T>;
  using Value = typename Points::Value;
  constexpr int kColumns = M / 4;
  Value u[4][kColumns / Lanes];
  for (int i = 0; i < kColumns; i += Lanes) {
    Value x[4] = {Points::Load(from + 2 * i), Points::Load(from + 2 * (i + M / 2)),
                  Points::Load(from + 2 * (i + M / 4)), Points::Load(from + 2 * (i + 3 * M / 4))};
    Butterfly<D>(x);
    u[0][i / Lanes] = x[0];
    for (int power = 1; power < 4; ++power) {
      u[power][i / Lanes] = TurnHalf<M, D, Lanes, T>(power, i, x[power]);
    }
  }

  // What is left are four transforms across the columns. They fill the lanes of the results.
  for (int block = 0; block < 4; block += Lanes) {
    Value x[kColumns];
    for (int i = 0; i < kColumns; i += Lanes) {
      Value y[Lanes];
      for (int lane = 0; lane < Lanes; ++lane) y[lane] = u[block + Points::Place(lane)][i / Lanes];
      Points::Transpose(y);
      for (int lane = 0; lane < Lanes; ++lane) x[i + Points::Place(lane)] = y[lane];
    }
    Value y[kColumns];
    if constexpr (kColumns == 8) {
      Butterfly<D, kMultiplyFirst, Vec<T, Lanes>>(
          y, kRotation<T>[4].re, [&](int i) __attribute__((always_inline)) {
            return x[ReverseBits(i, 3)];
          });
    } else {
      for (int i = 0; i < kColumns; ++i) y[i] = x[ReverseBits(i, 2)];
      Butterfly<D>(y);
    }
    for (int i = 0; i < kColumns; ++i) {
      T* place = to + 2 * (4 * i + block);
      D == kForward ? Points::StoreBlock(y[i] * Vec<T, Lanes>(factor), place)
                    : Points::Store(y[i] * Vec<T, Lanes>(factor), place);
    }
  }
}

}  // namespace
}  // namespace vec
