#pragma once

#include <cstddef>

/// Fills memory with random bytes that nobody can foretell, for keys.
void FillRandom(void* bytes, size_t size);
