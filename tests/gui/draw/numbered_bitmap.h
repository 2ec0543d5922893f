#pragma once

#include "gui/draw/bitmap.h"

/// Each pixel tells where it stands: its column is the blue, its row the green.
inline YBitmap Numbered(YPoint size) {
  YBitmap bitmap(size);
  for (int32_t y = 0; y < size.y; ++y) {
    for (int32_t x = 0; x < size.x; ++x) {
      bitmap.Row(y)[x] = {static_cast<uint8_t>(x), static_cast<uint8_t>(y), 0, 255};
    }
  }
  return bitmap;
}
