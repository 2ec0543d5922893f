#include "vector/memory.h"

#include <cstdlib>

void* VecMalloc(int64_t size) {
  if (size < 1) return nullptr;
  // Room for the alignment and, just before the block, for the address to release.
  constexpr uintptr_t kAlignment = 32, kExtra = kAlignment + sizeof(void*);
  void* raw = std::malloc(static_cast<size_t>(size) + kExtra);
  if (!raw) return nullptr;
  const uintptr_t address = (reinterpret_cast<uintptr_t>(raw) + kExtra - 1) & ~(kAlignment - 1);
  void** block = reinterpret_cast<void**>(address);
  block[-1] = raw;
  return block;
}

void VecFree(void* block) {
  if (block) std::free(static_cast<void**>(block)[-1]);
}
