// A register of equal numbers. Vec<float, 8> needs AVX and belongs into code of level 4; a Vec of
// one lane is a plain number, so one function over Vec serves whole registers and the elements left
// over.
//
// Loads and stores take any byte address. Everything is inlined always: see the rule on shared
// functions in vector/level.h.
#pragma once

#include <immintrin.h>

#include <utility>

#define VEC_INLINE [[gnu::always_inline]] inline

template <typename T, int Lanes>
struct VecRegister {
  typedef T Type __attribute__((vector_size(Lanes * sizeof(T))));
};
template <typename T>
struct VecRegister<T, 1> {
  using Type = T;
};

template <typename T, int Lanes>
struct Vec {
  using Register = typename VecRegister<T, Lanes>::Type;
  static constexpr int kLanes = Lanes;

  Register v;

  VEC_INLINE Vec() : v{} {}
  VEC_INLINE Vec(Register lanes) requires(Lanes > 1) : v(lanes) {}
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
    if constexpr (sizeof(Register) == 16) {
      _mm_stream_ps(reinterpret_cast<float*>(to), (__m128)v);
#ifdef __AVX__
    } else if constexpr (sizeof(Register) == 32) {
      _mm256_stream_ps(reinterpret_cast<float*>(to), (__m256)v);
#endif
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

  VEC_INLINE friend Vec operator+(Vec a, Vec b) {
    return a.v + b.v;
  }
  VEC_INLINE friend Vec operator-(Vec a, Vec b) {
    return a.v - b.v;
  }
  VEC_INLINE friend Vec operator*(Vec a, Vec b) {
    return a.v * b.v;
  }
  VEC_INLINE friend Vec operator/(Vec a, Vec b) {
    return a.v / b.v;
  }
  VEC_INLINE friend Vec operator-(Vec a) {
    return -a.v;
  }

 private:
  template <int... Lane>
  VEC_INLINE static Register Repeat(T value, std::integer_sequence<int, Lane...>) {
    return Register{((void)Lane, value)...};
  }
};

/// The lanes of `a`, then those of `b`, in the order of the given numbers.
template <int... Order, typename T, int Lanes>
VEC_INLINE Vec<T, sizeof...(Order)> Shuffle(Vec<T, Lanes> a, Vec<T, Lanes> b) {
  return __builtin_shufflevector(a.v, b.v, Order...);
}
template <int... Order, typename T, int Lanes>
VEC_INLINE Vec<T, sizeof...(Order)> Shuffle(Vec<T, Lanes> a) {
  return __builtin_shufflevector(a.v, a.v, Order...);
}

/// The widest register of a level.
template <typename T, int L>
using LevelVec = Vec<T, (L == 4 ? 32 : 16) / sizeof(T)>;
