// Complex values as the transforms compute with them: of single numbers or of whole registers.
//
// The headers behind fft.h are compiled once for each set of processor levels. Their unnamed
// namespaces keep those copies apart (see vector/level.h).
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "vector/vec.h"

namespace vec {
namespace {

// Functions of the standard library could be shared between those copies, so these stand in for
// some.
template <class U>
VEC_INLINE constexpr U Larger(U a, U b) {
  return a < b ? b : a;
}
template <class U>
VEC_INLINE constexpr U Smaller(U a, U b) {
  return b < a ? b : a;
}

VEC_INLINE constexpr int Log2(unsigned powerOfTwo) {
  return __builtin_ctz(powerOfTwo);
}

VEC_INLINE constexpr uint32_t ReverseBits(uint32_t value, int bits) {
  uint32_t reversed = 0;
  for (int i = 0; i < bits; ++i) reversed |= (value >> i & 1) << (bits - 1 - i);
  return reversed;
}

enum class FFTDirection { kForward, kInverse };
using enum FFTDirection;

template <class T>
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
template <FFTDirection D, class T>
VEC_INLINE Complex<T> QuarterTurn(Complex<T> a) {
  return D == kForward ? Complex<T>{a.im, -a.re} : Complex<T>{-a.im, a.re};
}

/// a * w forward, a * conj(w) in the inverse: the tables hold the forward factors only.
template <FFTDirection D, class T>
VEC_INLINE Complex<T> Twiddle(Complex<T> a, Complex<T> w) {
  return D == kForward ? Complex<T>{a.re * w.re - a.im * w.im, a.im * w.re + a.re * w.im}
                       : Complex<T>{a.re * w.re + a.im * w.im, a.im * w.re - a.re * w.im};
}

/// A number of lanes as an argument.
template <int>
struct Lanes {};

/// Neighbouring values of an array, in registers of `Lanes` numbers. In the caller's arrays the
/// real and the imaginary part of each value stand side by side. The transforms rather keep values
/// in blocks: a register of real parts, then one of imaginary parts. 256-bit registers shuffle
/// within their halves, so the order inside a block is the one that costs least: lane i holds
/// neighbour Place(i).
template <int Lanes, class T>
struct Neighbours {
  using V = Vec<T, Lanes>;
  using Value = Complex<V>;

  static constexpr int Place(int lane) { return Lanes == 1 ? 0 : Even(lane) / 2; }

  VEC_INLINE static Value LoadBlock(const T* from) {
    return {V::Load(from), V::Load(from + Lanes)};
  }
  VEC_INLINE static void StoreBlock(Value value, T* to) {
    value.re.Store(to);
    value.im.Store(to + Lanes);
  }
  VEC_INLINE static Value Load(const T* from) { return Part(LoadBlock(from)); }
  VEC_INLINE static void Store(Value value, T* to) { StoreBlock(Join(value), to); }

  /// The first value of `a`, then those of `b` from the last to the second: the mirror image of a
  /// block that starts one value later.
  VEC_INLINE static Value Follow(Value a, Value b) {
    return {Pick<Rest>(b.re, a.re), Pick<Rest>(b.im, a.im)};
  }

  /// Turns a square of values over its diagonal.
  VEC_INLINE static void Transpose(Value (&x)[Lanes]) {
    V re[Lanes], im[Lanes];
    for (int i = 0; i < Lanes; ++i) {
      re[i] = x[i].re;
      im[i] = x[i].im;
    }
    Transpose(re);
    Transpose(im);
    for (int i = 0; i < Lanes; ++i) x[i] = {re[i], im[i]};
  }

 private:
  static constexpr int kUnit = 16 / sizeof(T);  // numbers in 128 bits

  VEC_INLINE static void Transpose(V (&x)[Lanes]) {
    V y[Lanes];
    for (int step = 1; step < Smaller(kUnit, Lanes); step *= 2) {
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

  /// Where a lane comes from, counted through two registers.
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
  static constexpr int Rest(int lane) {
    return lane == 0 ? Lanes : Place(Lanes - Place(lane));  // Place is its own inverse.
  }

  template <int (*Source)(int)>
  VEC_INLINE static V Pick(V a, V b) {
    return PickEach<Source>(a, b, std::make_integer_sequence<int, Lanes>());
  }
  template <int (*Source)(int), int... I>
  VEC_INLINE static V PickEach(V a, V b, std::integer_sequence<int, I...>) {
    if constexpr (Lanes == 1) {
      return Source(0) == 0 ? a : b;
    } else {
      return Shuffle<Source(I)...>(a, b);
    }
  }

  VEC_INLINE static Value Part(Value pairs) {
    if constexpr (Lanes == 1) return pairs;
    return {Pick<Even>(pairs.re, pairs.im), Pick<Odd>(pairs.re, pairs.im)};
  }
  VEC_INLINE static Value Join(Value value) {
    if constexpr (Lanes == 1) return value;
    return {Pick<Low>(value.re, value.im), Pick<High>(value.re, value.im)};
  }
};

}  // namespace
}  // namespace vec
