// Memory of this room, and the copying and clearing of bytes under everything else.
#pragma once

#include <cstdint>

#include "vector/level.h"

/// A block aligned to 32 bytes, its contents undefined; null for a size below 1 or without memory.
void* VecMalloc(int64_t size);
/// Releases a block of VecMalloc. Null is fine.
void VecFree(void* block);

namespace vec {
/// The byte kernels of one level. They check nothing, do nothing for a count below 1, and return
/// `dst`.
template <int L>
struct Bytes {
  /// The ranges must not overlap.
  static void* Copy(const void* src, void* dst, int64_t count);
  static void* Zero(void* dst, int64_t count);
};
}  // namespace vec

VECTOR_FAMILY(Bytes);
VECTOR_OPERATION(CopyBytes, Bytes, Copy);
VECTOR_OPERATION(ZeroBytes, Bytes, Zero);
