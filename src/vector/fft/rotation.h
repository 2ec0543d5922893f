// Turns by fixed angles, and the butterflies made of them.
#pragma once

#include "vector/fft/complex.h"

namespace vec {
namespace {

/// cos and -sin of j*pi/16. The doubles are not all the nearest ones: results depend on these.
template <class T>
inline constexpr Complex<T> kRotation[8] = {};
template <>
inline constexpr Complex<double> kRotation<double>[8] = {
    {1, 0},
    {0.9807852804032304, -0.19509032201612825},
    {0.9238795325112867, -0.3826834323650898},
    {0.8314696123025452, -0.5555702330196022},
    {0.7071067811865476, -0.7071067811865476},
    {0.5555702330196023, -0.8314696123025452},
    {0.3826834323650898, -0.9238795325112867},
    {0.19509032201612833, -0.9807852804032304}};
template <>
inline constexpr Complex<float> kRotation<float>[8] = {{1, 0},
                                                       {0.98078525f, -0.19509032f},
                                                       {0.9238795f, -0.38268343f},
                                                       {0.8314696f, -0.55557024f},
                                                       {0.70710677f, -0.70710677f},
                                                       {0.55557024f, -0.8314696f},
                                                       {0.38268343f, -0.9238795f},
                                                       {0.19509032f, -0.98078525f}};

template <FFTDirection D, class T>
VEC_INLINE Complex<T> Rotate(int j, Complex<T> a) {
  return Twiddle<D>(a, kRotation<T>[j]);
}

/// How a value turns by an eighth of a circle; it decides the last bit.
enum class EighthTurn { kMultiplyFirst, kAddFirst };
using enum EighthTurn;

template <FFTDirection D, EighthTurn E, class V>
VEC_INLINE Complex<V> TurnEighth(Complex<V> a, V halfRoot) {
  if constexpr (E == kAddFirst) {
    return (a + QuarterTurn<D>(a)) * halfRoot;
  } else {
    return a * halfRoot + QuarterTurn<D>(a * halfRoot);
  }
}

/// The complex transform of four values in bit-reversed order, into natural order.
template <FFTDirection D, class V>
VEC_INLINE void Butterfly(Complex<V> (&x)[4]) {
  const Complex<V> a = x[0] + x[1], b = x[0] - x[1];
  const Complex<V> c = x[2] + x[3], d = QuarterTurn<D>(x[2] - x[3]);
  x[0] = a + c;
  x[1] = b + d;
  x[2] = a - c;
  x[3] = b - d;
}

/// The same for eight values. Value i is load(i), asked for when it is needed: registers are few.
/// The passes and the shortest transforms bring square roots of 1/2 that differ in the last bit.
template <FFTDirection D, EighthTurn E, class V, class Load>
VEC_INLINE void Butterfly(Complex<V> (&x)[8], V halfRoot, Load load) {
  Complex<V> even[4] = {load(0), load(1), load(2), load(3)};
  Butterfly<D>(even);
  Complex<V> odd[4] = {load(4), load(5), load(6), load(7)};
  Butterfly<D>(odd);
  odd[1] = TurnEighth<D, E>(odd[1], halfRoot);
  odd[2] = QuarterTurn<D>(odd[2]);
  odd[3] = QuarterTurn<D>(TurnEighth<D, E>(odd[3], halfRoot));
  for (int i = 0; i < 4; ++i) {
    x[i] = even[i] + odd[i];
    x[i + 4] = even[i] - odd[i];
  }
}

}  // namespace
}  // namespace vec
