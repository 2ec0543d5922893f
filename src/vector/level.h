// The processor level: chosen once when the library loads, and the frame that sends every call of
// an operation to the implementation written for it.
//
//   level 0  SSE2     level 1  SSE3     level 2  SSSE3     level 3  SSE4.1     level 4  AVX
//
// Operations are static functions of class templates over the level and, where they exist for both,
// the width of the numbers:
//
//   namespace vec {
//   template <int L, class T> struct Arrays { static VecStatus Zero(T* dst, int len); … };
//   }
//   VECTOR_FAMILY(Arrays, float);
//   VECTOR_FAMILY(Arrays, double);
//   VECTOR_BOTH_WIDTHS(Arrays, Zero);
//
// Callers write dZero(dst, len). Code that already runs at level L writes dZero.levels[L](dst,
// len), or dZeroL2(dst, len) where the level is a plain number.
//
// The functions are defined in a source named *_levels.cpp, which ends with
// VECTOR_INSTANTIATE(Arrays, float) and so on. Such a source is compiled twice, for levels 0 to 3
// and, with AVX, for level 4 (see cmake/rooms.cmake). Whatever else it defines belongs into an
// unnamed namespace, and it calls no inline function of the standard library: the linker keeps one
// copy of those, which could be the one made of AVX instructions. The tools of these sources are
// vec.h (a register), numbers.h (several) and map.h (a loop over arrays).
#pragma once

#include <cstdint>

#include "vector/status.h"

inline constexpr int kVecLevels = 5;

/// 0 until InitCpuDispatch has run; constant from then on.
extern int32_t CpuDispatchLevel;

/// Chooses the level by what the processor can do. Runs by itself before all other initialisers of
/// the library. Returns VecStatus::OtherVendor, with the level chosen all the same, unless the
/// processor is Intel's.
VecStatus InitCpuDispatch();

/// One operation: its five implementations, and a call that picks the one of the level.
template <class Signature>
struct Operation;

template <class Result, class... Arguments>
struct Operation<Result(Arguments...)> {
  Result (*levels[kVecLevels])(Arguments...);

  [[gnu::always_inline]] Result operator()(Arguments... arguments) const {
    return levels[CpuDispatchLevel](arguments...);
  }
};

template <class Result, class... Arguments, class... Others>
Operation(Result (*)(Arguments...), Others...) -> Operation<Result(Arguments...)>;

/// Binds `name` to family<level, types…>::function at all levels.
#define VECTOR_OPERATION(name, family, function, ...)                                    \
  inline constexpr auto name##L0 = &vec::family<0 __VA_OPT__(, ) __VA_ARGS__>::function, \
                        name##L1 = &vec::family<1 __VA_OPT__(, ) __VA_ARGS__>::function, \
                        name##L2 = &vec::family<2 __VA_OPT__(, ) __VA_ARGS__>::function, \
                        name##L3 = &vec::family<3 __VA_OPT__(, ) __VA_ARGS__>::function, \
                        name##L4 = &vec::family<4 __VA_OPT__(, ) __VA_ARGS__>::function; \
  inline constexpr Operation name {                                                      \
    name##L0, name##L1, name##L2, name##L3, name##L4                                     \
  }

/// Binds the names sFunction, for floats, and dFunction, for doubles.
#define VECTOR_BOTH_WIDTHS(family, function)              \
  VECTOR_OPERATION(s##function, family, function, float); \
  VECTOR_OPERATION(d##function, family, function, double)

#define VECTOR_FAMILY(family, ...)                                  \
  extern template struct vec::family<0 __VA_OPT__(, ) __VA_ARGS__>; \
  extern template struct vec::family<1 __VA_OPT__(, ) __VA_ARGS__>; \
  extern template struct vec::family<2 __VA_OPT__(, ) __VA_ARGS__>; \
  extern template struct vec::family<3 __VA_OPT__(, ) __VA_ARGS__>; \
  extern template struct vec::family<4 __VA_OPT__(, ) __VA_ARGS__>

#ifdef __AVX__
#define VECTOR_INSTANTIATE(family, ...) template struct vec::family<4 __VA_OPT__(, ) __VA_ARGS__>
#else
#define VECTOR_INSTANTIATE(family, ...)                      \
  template struct vec::family<0 __VA_OPT__(, ) __VA_ARGS__>; \
  template struct vec::family<1 __VA_OPT__(, ) __VA_ARGS__>; \
  template struct vec::family<2 __VA_OPT__(, ) __VA_ARGS__>; \
  template struct vec::family<3 __VA_OPT__(, ) __VA_ARGS__>
#endif
