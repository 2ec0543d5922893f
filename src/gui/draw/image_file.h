#pragma once

#include <limits>

#include "gui/draw/bitmap.h"

class YStream;

/// No screen could show more pixels than these: a damaged header mustn't cost gigabytes.
inline constexpr int64_t kMostImagePixels = 1 << 25;
inline constexpr int32_t kAnyLength = std::numeric_limits<int32_t>::max();

/// Pictures as files. Loading replaces what the bitmap held and throws for damaged files; a picture
/// with a palette, or a grey one, stays indexed. The stream stands at the start of the picture.

void LoadPNG(YBitmap& bitmap, YStream& stream, int32_t longestSide = kAnyLength);
void SavePNG(const YBitmap& bitmap, YStream& stream);

/// Styles keep their images in this format. A `native` bitmap is one that windows draw on.
void LoadTGA(YBitmap& bitmap, YStream& stream, bool native = false);

/// Throws for a picture with more pixels, or with a longer side.
void CheckImageSize(YPoint size, int32_t longestSide = kAnyLength);
