#include <string.h>

#include "vector/memory.h"
#include "vector/processor.h"
#include "vector/vec.h"

namespace {

/// Bytes before the first address at or after `address` that a register can be streamed to.
VEC_INLINE int64_t BytesToAlign(const void* address, int64_t alignment) {
  return -reinterpret_cast<intptr_t>(address) & (alignment - 1);
}

/// Writes whole registers past the caches, and what lies before and after them in the ordinary way.
/// `write(offset, size)` writes a few bytes, `value(offset)` gives a register.
template <int L, typename Write, typename Value>
VEC_INLINE void StreamBytes(char* dst, int64_t count, Write write, Value value) {
  using Unit = LevelVec<char, L>;
  constexpr int64_t kSize = Unit::kLanes;
  int64_t done = BytesToAlign(dst, kSize);
  write(0, done);
  for (; done + kSize <= count; done += kSize) value(done).Stream(dst + done);
  write(done, count - done);
  _mm_sfence();
}

}  // namespace

template <int L>
void* Bytes<L>::Copy(const void* src, void* dst, int64_t count) {
  if (count < 1) return dst;
  if (L == 0 || count < StreamingThreshold) return memcpy(dst, src, count);
  const char* from = static_cast<const char*>(src);
  char* to = static_cast<char*>(dst);
  StreamBytes<L>(
      to, count, [=](int64_t at, int64_t size) { memcpy(to + at, from + at, size); },
      [=](int64_t at) { return LevelVec<char, L>::Load(from + at); });
  return dst;
}

template <int L>
void* Bytes<L>::Zero(void* dst, int64_t count) {
  if (count < 1) return dst;
  if (L == 0 || count < StreamingThreshold) return memset(dst, 0, count);
  char* to = static_cast<char*>(dst);
  StreamBytes<L>(
      to, count, [=](int64_t at, int64_t size) { memset(to + at, 0, size); },
      [](int64_t) { return LevelVec<char, L>{}; });
  return dst;
}

VECTOR_INSTANTIATE(Bytes);
