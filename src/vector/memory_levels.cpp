/*
 * Leaves small counts and level 0 to the C library; from StreamingThreshold on, Map writes past
 * the caches.
 */
#include <string.h>

#include "vector/map.h"
#include "vector/memory.h"

namespace vec {

template <int L>
void* Bytes<L>::Copy(const void* src, void* dst, int64_t count) {
  // A negative count would become a huge size_t in memcpy.
  if (count < 1) return dst;
  if (L == 0 || count < StreamingThreshold) return memcpy(dst, src, count);
  Map<L>([](auto x) { return x; }, static_cast<char*>(dst), count, static_cast<const char*>(src));
  return dst;
}

template <int L>
void* Bytes<L>::Zero(void* dst, int64_t count) {
  if (count < 1) return dst;
  if (L == 0 || count < StreamingThreshold) return memset(dst, 0, count);
  // Without sources the operation takes no arguments, and its char fills every lane.
  Map<L>([] { return char{0}; }, static_cast<char*>(dst), count);
  return dst;
}

}  // namespace vec

VECTOR_INSTANTIATE(Bytes);
