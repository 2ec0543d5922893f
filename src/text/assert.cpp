/*
 * Prints the broken condition with its place, then aborts the program.
 */
#include "text/assert.h"

#include <cstdio>
#include <cstdlib>

void YAssertionFailed(const char* condition, const char* file, int line) noexcept {
  std::fprintf(stderr, "%s:%d: this must hold: %s\n", file, line, condition);
  std::abort();
}
