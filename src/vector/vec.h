// A register of equal numbers. Vec<float, 8> needs AVX and belongs into code of level 4; a Vec of
// one lane is a plain number, so one function over Vec serves whole registers and the elements left
// over.
//
// Loads and stores take any byte address. Everything is inlined always: see the rule on shared
// functions in vector/level.h.
#pragma once

#include <immintrin.h>

#include <cstdint>
#include <type_traits>
#include <utility>

namespace vec {

#define VEC_INLINE [[gnu::always_inline]] inline

template <class T, int Lanes>
struct VecRegister {
  typedef T Type __attribute__((vector_size(Lanes * sizeof(T))));
};
template <class T>
struct VecRegister<T, 1> {
  using Type = T;
};

template <class Register>
VEC_INLINE void StreamRegister(float* to, Register v) {
  if constexpr (sizeof(Register) == 16) {
    _mm_stream_ps(to, (__m128)v);
  } else {
#ifdef __AVX__
    _mm256_stream_ps(to, (__m256)v);
#endif
  }
}

template <class T, int Lanes>
struct Vec {
  using Register = typename VecRegister<T, Lanes>::Type;
  static constexpr int kLanes = Lanes;

  Register v;

  VEC_INLINE Vec() : v{} {}
  template <int N = Lanes, typename = std::enable_if_t<(N > 1)>>
  VEC_INLINE Vec(Register lanes) : v(lanes) {}
  /// The same number in all lanes.
  VEC_INLINE Vec(T value) : v(Repeat(value, std::make_integer_sequence<int, Lanes>())) {}

  VEC_INLINE static Vec Load(const T* from) {
    Vec result;
    __builtin_memcpy(&result.v, from, sizeof(Register));
    return result;
  }
  VEC_INLINE void Store(T* to) const { __builtin_memcpy(to, &v, sizeof(Register)); }

  /// Stores past the caches, to an address that is a multiple of the register's size. Follow the
  /// last one with _mm_sfence: another thread that is told "ready" could else read old data.
  VEC_INLINE void Stream(T* to) const {
    if constexpr (sizeof(Register) >= 16) {
      StreamRegister(reinterpret_cast<float*>(to), v);
    } else {
      Store(to);
    }
  }

  VEC_INLINE T operator[](int lane) const {
    if constexpr (Lanes == 1) {
      return v;
    } else {
      return v[lane];
    }
  }

  VEC_INLINE friend Vec operator+(Vec a, Vec b) { return a.v + b.v; }
  VEC_INLINE friend Vec operator-(Vec a, Vec b) { return a.v - b.v; }
  VEC_INLINE friend Vec operator*(Vec a, Vec b) { return a.v * b.v; }
  VEC_INLINE friend Vec operator/(Vec a, Vec b) { return a.v / b.v; }
  VEC_INLINE friend Vec operator-(Vec a) { return -a.v; }

  /// What a comparison gives: in each lane an integer as wide as T, with all bits set for true.
  using Mask = Vec<std::conditional_t<sizeof(T) == 8, int64_t, int32_t>, Lanes>;

  VEC_INLINE friend Mask operator<(Vec a, Vec b) { return ToMask(a.v < b.v); }
  VEC_INLINE friend Mask operator<=(Vec a, Vec b) { return ToMask(a.v <= b.v); }
  VEC_INLINE friend Mask operator==(Vec a, Vec b) { return ToMask(a.v == b.v); }

  // For integers, masks among them.
  VEC_INLINE friend Vec operator&(Vec a, Vec b) { return a.v & b.v; }
  VEC_INLINE friend Vec operator|(Vec a, Vec b) { return a.v | b.v; }
  VEC_INLINE friend Vec operator^(Vec a, Vec b) { return a.v ^ b.v; }
  VEC_INLINE friend Vec operator~(Vec a) { return ~a.v; }
  VEC_INLINE friend Vec operator<<(Vec a, int bits) { return a.v << bits; }
  VEC_INLINE friend Vec operator>>(Vec a, int bits) { return a.v >> bits; }

 private:
  template <int... Lane>
  VEC_INLINE static Register Repeat(T value, std::integer_sequence<int, Lane...>) {
    return Register{((void)Lane, value)...};
  }

  template <class Result>
  VEC_INLINE static Mask ToMask(Result result) {
    if constexpr (Lanes == 1) {
      return -static_cast<decltype(Mask().v)>(result);
    } else {
      return (typename Mask::Register)result;
    }
  }
};

/// The lanes of `a`, then those of `b`, in the order of the given numbers.
template <int... Order, class T, int Lanes>
VEC_INLINE Vec<T, sizeof...(Order)> Shuffle(Vec<T, Lanes> a, Vec<T, Lanes> b) {
  return __builtin_shufflevector(a.v, b.v, Order...);
}
template <int... Order, class T, int Lanes>
VEC_INLINE Vec<T, sizeof...(Order)> Shuffle(Vec<T, Lanes> a) {
  return __builtin_shufflevector(a.v, a.v, Order...);
}

template <auto Order, class T, int Lanes, int... Lane>
VEC_INLINE Vec<T, Lanes> Rearrange(Vec<T, Lanes> a, Vec<T, Lanes> b,
                                   std::integer_sequence<int, Lane...>) {
  return Shuffle<Order(Lane)...>(a, b);
}
/// As Shuffle, with the order as a function: Rearrange<[](int lane) { return lane ^ 1; }>(a, a)
/// swaps neighbours.
template <auto Order, class T, int Lanes>
VEC_INLINE Vec<T, Lanes> Rearrange(Vec<T, Lanes> a, Vec<T, Lanes> b) {
  return Rearrange<Order>(a, b, std::make_integer_sequence<int, Lanes>());
}

/// Takes `a` where the mask is true and `b` elsewhere.
template <class T, int Lanes>
VEC_INLINE Vec<T, Lanes> Select(typename Vec<T, Lanes>::Mask mask, Vec<T, Lanes> a,
                                Vec<T, Lanes> b) {
  return mask.v ? a.v : b.v;
}

// The lesser and the greater of two numbers; the second one where neither is, as with NaN.

template <class T, int Lanes>
VEC_INLINE Vec<T, Lanes> Min(Vec<T, Lanes> a, Vec<T, Lanes> b) {
  return a.v < b.v ? a.v : b.v;
}
template <class T, int Lanes>
VEC_INLINE Vec<T, Lanes> Max(Vec<T, Lanes> a, Vec<T, Lanes> b) {
  return a.v > b.v ? a.v : b.v;
}

/// Whether the mask is true in any lane.
template <class T, int Lanes>
VEC_INLINE bool Any(Vec<T, Lanes> mask) {
  if constexpr (sizeof(mask) == 16) {
    return _mm_movemask_ps((__m128)mask.v) != 0;
#ifdef __AVX__
  } else if constexpr (sizeof(mask) == 32) {
    return _mm256_movemask_ps((__m256)mask.v) != 0;
#endif
  } else {
    static_assert(Lanes == 1);
    return mask.v != 0;
  }
}

/// ((a x + b) x + c) x + … for the coefficients a, b, c, …
template <class Number, class Sum>
VEC_INLINE Number Polynomial(Number, Sum sum) {
  return sum;
}
template <class Number, class Sum, class Next, class... Others>
VEC_INLINE Number Polynomial(Number x, Sum sum, Next next, Others... others) {
  return Polynomial(x, x * sum + next, others...);
}

template <int Lanes>
VEC_INLINE Vec<float, Lanes> Sqrt(Vec<float, Lanes> x) {
#ifdef __AVX__
  if constexpr (Lanes == 8) return _mm256_sqrt_ps(x.v);
#endif
  float lanes[4] = {};
  x.Store(lanes);
  _mm_storeu_ps(lanes, _mm_sqrt_ps(_mm_loadu_ps(lanes)));
  return Vec<float, Lanes>::Load(lanes);
}

// The hardware estimates, within 1.5 * 2^-12. Their last bits depend on the maker.

VEC_INLINE Vec<float, 4> EstimateReciprocal(Vec<float, 4> x) {
  return _mm_rcp_ps(x.v);
}
VEC_INLINE Vec<float, 4> EstimateReciprocalRoot(Vec<float, 4> x) {
  return _mm_rsqrt_ps(x.v);
}

/// The same bits as numbers of another type.
template <class To, class From, int Lanes>
VEC_INLINE Vec<To, Lanes> BitCast(Vec<From, Lanes> from) {
  return __builtin_bit_cast(typename Vec<To, Lanes>::Register, from.v);
}

template <int Lanes>
VEC_INLINE Vec<float, Lanes> Absolute(Vec<float, Lanes> x) {
  return BitCast<float>(BitCast<int32_t>(x) & INT32_MAX);
}

/// Every lane converted to another type.
template <class To, class From, int Lanes>
VEC_INLINE Vec<To, Lanes> Convert(Vec<From, Lanes> from) {
  if constexpr (Lanes == 1) {
    return static_cast<To>(from.v);
  } else {
    return __builtin_convertvector(from.v, typename Vec<To, Lanes>::Register);
  }
}

// Four floats as doubles, in one register or in two.

VEC_INLINE void Widen(Vec<float, 4> from, Vec<double, 2>* to) {
  to[0] = _mm_cvtps_pd(from.v);
  to[1] = _mm_cvtps_pd(_mm_movehl_ps(from.v, from.v));
}
VEC_INLINE Vec<float, 4> Narrow(const Vec<double, 2>* from) {
  return _mm_movelh_ps(_mm_cvtpd_ps(from[0].v), _mm_cvtpd_ps(from[1].v));
}
#ifdef __AVX__
VEC_INLINE void Widen(Vec<float, 4> from, Vec<double, 4>* to) {
  to[0] = _mm256_cvtps_pd(from.v);
}
VEC_INLINE Vec<float, 4> Narrow(const Vec<double, 4>* from) {
  return _mm256_cvtpd_ps(from[0].v);
}
#endif

/// Single numbers at any byte address.
template <class T>
VEC_INLINE T Get(const T* from) {
  return Vec<T, 1>::Load(from).v;
}
template <class T>
VEC_INLINE void Put(T value, T* to) {
  Vec<T, 1>(value).Store(to);
}

/// The widest register of a level.
template <class T, int L>
using LevelVec = Vec<T, (L == 4 ? 32 : 16) / sizeof(T)>;

}  // namespace vec
