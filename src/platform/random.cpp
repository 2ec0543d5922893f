#include "platform/random.h"

#include <sys/random.h>

#include <cstdint>

void FillRandom(void* bytes, size_t size) {
  auto* next = static_cast<uint8_t*>(bytes);
  while (size > 0) {
    // Only a signal can cut this short.
    const ssize_t count = getrandom(next, size, 0);
    if (count < 0) continue;
    next += count;
    size -= static_cast<size_t>(count);
  }
}
