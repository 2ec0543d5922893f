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

/// `Lanes` neighbouring values of an interleaved array, their real and imaginary parts apart.
template <int Lanes, typename T>
struct Neighbours {
  using Value = Complex<Vec<T, Lanes>>;

  VEC_INLINE static Value Load(const T* from) {
    return Part(from, std::make_integer_sequence<int, Lanes>());
  }
  VEC_INLINE static void Store(Value value, T* to) {
    Join(value, to, std::make_integer_sequence<int, Lanes>());
  }
  /// The same with the last value in the first lane.
  VEC_INLINE static Value LoadReversed(const T* from) { return Reverse(Load(from)); }
  VEC_INLINE static void StoreReversed(Value value, T* to) { Store(Reverse(value), to); }

 private:
  template <int... I>
  VEC_INLINE static Value Part(const T* from, std::integer_sequence<int, I...>) {
    const auto a = Vec<T, Lanes>::Load(from), b = Vec<T, Lanes>::Load(from + Lanes);
    if constexpr (Lanes == 1) {
      return {a, b};
    } else {
      return {Shuffle<2 * I...>(a, b), Shuffle<2 * I + 1 ...>(a, b)};
    }
  }
  template <int... I>
  VEC_INLINE static void Join(Value value, T* to, std::integer_sequence<int, I...>) {
    if constexpr (Lanes == 1) {
      value.re.Store(to);
      value.im.Store(to + 1);
    } else {
      Shuffle<(I / 2 + I % 2 * Lanes)...>(value.re, value.im).Store(to);
      Shuffle<((I + Lanes) / 2 + I % 2 * Lanes)...>(value.re, value.im).Store(to + Lanes);
    }
  }
  VEC_INLINE static Value Reverse(Value value) {
    if constexpr (Lanes == 1) {
      return value;
    } else {
      return ReverseLanes(value, std::make_integer_sequence<int, Lanes>());
    }
  }
  template <int... I>
  VEC_INLINE static Value ReverseLanes(Value value, std::integer_sequence<int, I...>) {
    return {Shuffle<Lanes - 1 - I...>(value.re), Shuffle<Lanes - 1 - I...>(value.im)};
  }
};

}  // namespace
