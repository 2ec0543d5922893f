// Complex values as the transforms compute with them: of single numbers or of whole registers.
//
// The headers behind fft.h are compiled once for each set of processor levels. Their unnamed
// namespaces keep those copies apart (see vector/level.h).
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "vector/vec.h"

namespace {

enum class FFTDirection { kForward, kInverse };
using enum FFTDirection;

template <typename T>
struct Complex {
  T re;
  T im;

  VEC_INLINE friend Complex operator+(Complex a, Complex b) { return {a.re + b.re, a.im + b.im}; }
  VEC_INLINE friend Complex operator-(Complex a, Complex b) { return {a.re - b.re, a.im - b.im}; }
  VEC_INLINE friend Complex operator*(Complex a, T factor) {
    return {a.re * factor, a.im * factor};
  }
};

/// A quarter turn: -i * a forward, +i * a in the inverse.
template <FFTDirection D, typename T>
VEC_INLINE Complex<T> QuarterTurn(Complex<T> a) {
  return D == kForward ? Complex<T>{a.im, -a.re} : Complex<T>{-a.im, a.re};
}

/// a * w forward, a * conj(w) in the inverse: the tables hold the forward factors only.
template <FFTDirection D, typename T>
VEC_INLINE Complex<T> Twiddle(Complex<T> a, Complex<T> w) {
  return D == kForward ? Complex<T>{a.re * w.re - a.im * w.im, a.im * w.re + a.re * w.im}
                       : Complex<T>{a.re * w.re + a.im * w.im, a.im * w.re - a.re * w.im};
}

/// The complex transform of four values in bit-reversed order, into natural order.
template <FFTDirection D, typename T>
VEC_INLINE void Butterfly(Complex<T> (&x)[4]) {
  const Complex<T> a = x[0] + x[1], b = x[0] - x[1];
  const Complex<T> c = x[2] + x[3], d = QuarterTurn<D>(x[2] - x[3]);
  x[0] = a + c;
  x[1] = b + d;
  x[2] = a - c;
  x[3] = b - d;
}

/// How values move between an interleaved array and registers of `Lanes` numbers, which hold real
/// and imaginary parts apart. 256-bit registers shuffle within their halves, so the order of the
/// neighbours in such a register is the one that costs least: lane i holds number Place(i).
template <int Lanes, typename T>
struct Neighbours {
  using V = Vec<T, Lanes>;
  using Value = Complex<V>;

  static constexpr int Place(int lane) { return Lanes == 1 ? 0 : Even(lane) / 2; }

  VEC_INLINE static Value Load(const T* from) {
    const V a = V::Load(from), b = V::Load(from + Lanes);
    if constexpr (Lanes == 1) {
      return {a, b};
    } else {
      return {Pick<Even>(a, b), Pick<Odd>(a, b)};
    }
  }
  VEC_INLINE static void Store(Value value, T* to) {
    if constexpr (Lanes == 1) {
      value.re.Store(to);
      value.im.Store(to + 1);
    } else {
      Pick<Low>(value.re, value.im).Store(to);
      Pick<High>(value.re, value.im).Store(to + Lanes);
    }
  }

  /// The same with the neighbours in reversed order.
  VEC_INLINE static Value LoadMirrored(const T* from) { return Mirror(Load(from)); }
  VEC_INLINE static void StoreMirrored(Value value, T* to) { Store(Mirror(value), to); }

  /// Turns a square of registers over its diagonal.
  VEC_INLINE static void Transpose(V (&x)[Lanes]) {
    V y[Lanes];
    for (int step = 1; step < kUnit; step *= 2) {
      for (int i = 0; i < Lanes; i += kUnit) {
        for (int j = 0; j < kUnit / 2; ++j) {
          y[i + 2 * j] = Pick<Low>(x[i + j], x[i + j + kUnit / 2]);
          y[i + 2 * j + 1] = Pick<High>(x[i + j], x[i + j + kUnit / 2]);
        }
      }
      for (int i = 0; i < Lanes; ++i) x[i] = y[i];
    }
    if constexpr (Lanes > kUnit) {
      for (int i = 0; i < kUnit; ++i) {
        y[i] = Pick<FirstHalves>(x[i], x[i + kUnit]);
        y[i + kUnit] = Pick<SecondHalves>(x[i], x[i + kUnit]);
      }
      for (int i = 0; i < Lanes; ++i) x[i] = y[i];
    }
  }

 private:
  static constexpr int kUnit = 16 / sizeof(T);  // numbers in 128 bits

  /// Sources of a lane among those of two registers.
  static constexpr int Even(int lane) {
    const int place = lane % kUnit;
    return lane / kUnit * kUnit + 2 * (place % (kUnit / 2)) + (place < kUnit / 2 ? 0 : Lanes);
  }
  static constexpr int Odd(int lane) { return Even(lane) + 1; }
  static constexpr int Low(int lane) {
    return lane / kUnit * kUnit + lane % kUnit / 2 + lane % 2 * Lanes;
  }
  static constexpr int High(int lane) { return Low(lane) + kUnit / 2; }
  static constexpr int FirstHalves(int lane) { return lane + lane / kUnit * (Lanes - kUnit); }
  static constexpr int SecondHalves(int lane) { return FirstHalves(lane) + kUnit; }
  static constexpr int Backward(int lane) { return Lanes - 1 - lane; }

  template <int (*Source)(int)>
  VEC_INLINE static V Pick(V a, V b) {
    return PickEach<Source>(a, b, std::make_integer_sequence<int, Lanes>());
  }
  template <int (*Source)(int), int... I>
  VEC_INLINE static V PickEach(V a, V b, std::integer_sequence<int, I...>) {
    return Shuffle<Source(I)...>(a, b);
  }
  VEC_INLINE static Value Mirror(Value value) {
    if constexpr (Lanes == 1) {
      return value;
    } else {
      return {Pick<Backward>(value.re, value.re), Pick<Backward>(value.im, value.im)};
    }
  }
};

}  // namespace
