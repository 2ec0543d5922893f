#pragma once

#include <cstdint>

/// How a text stands in its rectangle: one of the horizontal places, and any of the others.
enum YTextFlags : uint8_t {
  YTextLeft = 0,
  YTextCenter = 1,
  YTextRight = 2,
  YTextJustified = 3,
  YTextBottom = 4,
  YTextVerticalCenter = 8,
  YTextSingleLine = 16,
  /// What values, rows and captions use.
  YTextCaption = YTextSingleLine | YTextVerticalCenter,
};
