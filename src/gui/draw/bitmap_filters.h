#pragma once

#include <cstdint>

#include "gui/draw/bitmap.h"

/// Filters that change a bitmap in place. Styles fit their images to the user's colours with them.
/// Of a bitmap with a palette they change the palette.

/// Moves each channel away from the middle by `contrast` 255ths and adds `brightness`, inside the
/// clip rectangle. Bitmaps with a palette stay as they are.
void ChangeBitmapContrast(YBitmap& bitmap, int32_t contrast, int32_t brightness);

void ChangeBitmapSaturation(YBitmap& bitmap, int32_t offset, float factor);

/// Gives all pixels the hue of a colour, as far as its alpha says. The second one takes over its
/// saturation, too.
void ColorizeBitmapHue(YBitmap& bitmap, YColor color);
void ColorizeBitmapHueSaturation(YBitmap& bitmap, YColor color);

/// Mixes every pixel but the outermost ones with its four neighbours, whose share is `weight`. The
/// left and upper ones are smoothed before it.
void SmoothBitmap(YBitmap& bitmap, float weight);
