// The loop under all operations that treat every element alike, and the checks in front of them.
#pragma once

#include "vector/level.h"
#include "vector/processor.h"
#include "vector/vec.h"

namespace vec {

/// Tests the pointers first, then the length.
template <class... Pointers>
VEC_INLINE VecStatus CheckArguments(int64_t len, Pointers... arrays) {
  if ((!arrays || ...)) return VecStatus::NullPointer;
  return len < 1 ? VecStatus::BadLength : VecStatus::Ok;
}

/// The elements that no whole register holds: at most one register of each smaller size, down to
/// `Group`.
template <int Lanes, int Group, class Operation, class To, class... From>
VEC_INLINE void MapRest(Operation operation, To* dst, int64_t at, int64_t len,
                        const From*... sources) {
  if constexpr (Lanes >= Group) {
    if (at + Lanes <= len) {
      const Vec<To, Lanes> result = operation(Vec<From, Lanes>::Load(sources + at)...);
      result.Store(dst + at);
      at += Lanes;
    }
    MapRest<Lanes / 2, Group>(operation, dst, at, len, sources...);
  }
}

/// dst[i] = operation(a[i], b[i], …), for a generic operation over Vec, after the usual checks.
/// `dst` may be one of the sources. The operation always gets a multiple of `Group` lanes; `len`
/// must be one.
template <int L, int Group = 1, class Operation, class To, class... From>
VEC_INLINE VecStatus Map(Operation operation, To* dst, int64_t len, const From*... sources) {
  const VecStatus status = CheckArguments(len, dst, sources...);
  if (status != VecStatus::Ok) return status;
  constexpr int kLanes = LevelVec<To, L>::kLanes;
  constexpr int64_t kWidth = sizeof(To), kSize = kLanes * kWidth;
  const auto apply = [=]([[maybe_unused]] int64_t at) -> Vec<To, kLanes> {
    return operation(Vec<From, kLanes>::Load(sources + at)...);
  };
  int64_t at = 0;
  // A result that would drive everything else out of the caches goes past them.
  if (L > 0 && len * kWidth >= StreamingThreshold &&
      ((static_cast<const void*>(dst) != sources) && ...)) {
    const intptr_t ahead = -reinterpret_cast<intptr_t>(dst) & (kSize - 1);
    if (ahead % (Group * kWidth) == 0) {
      MapRest<kLanes / 2, Group>(operation, dst, 0, ahead / kWidth, sources...);
      for (at = ahead / kWidth; at + kLanes <= len; at += kLanes) apply(at).Stream(dst + at);
      _mm_sfence();
    }
  }
  for (; at + 4 * kLanes <= len; at += 4 * kLanes) {
    for (int i = 0; i < 4 * kLanes; i += kLanes) apply(at + i).Store(dst + at + i);
  }
  for (; at + kLanes <= len; at += kLanes) apply(at).Store(dst + at);
  MapRest<kLanes / 2, Group>(operation, dst, at, len, sources...);
  return VecStatus::Ok;
}

}  // namespace vec
