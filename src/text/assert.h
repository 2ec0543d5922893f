#pragma once

/// States what a caller must have seen to, such as the thread that it runs on. Debug and sanitizer
/// builds end the program where that doesn't hold; others don't look.
#ifdef YCORVANE_CHECKS
#define YAssert(condition) \
  ((condition) ? static_cast<void>(0) : YAssertionFailed(#condition, __FILE__, __LINE__))
#else
#define YAssert(condition) static_cast<void>(sizeof((condition) ? 1 : 0))
#endif

[[noreturn]] void YAssertionFailed(const char* condition, const char* file, int line) noexcept;
