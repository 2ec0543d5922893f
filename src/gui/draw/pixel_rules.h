#pragma once

#include <cstdint>

#include "gui/draw/color.h"
#include "gui/draw/drawing_modes.h"

/// How one colour operation changes pixels that lie side by side. Shapes, texts and blits are each
/// written once, over any rule.
///
/// A source acts with its alpha times its coverage. Weights are divided by 256, so that white drawn
/// opaquely becomes 254; settings and skins are made for these values.
struct YPixelRule {
  /// Draws a colour on one pixel that it covers from 0 to 255.
  void (*plot)(YColor* pixel, YColor color, uint8_t coverage);
  /// Draws a colour that covers all pixels alike, from 0 to 255.
  void (*fill)(YColor* pixels, int32_t count, YColor color, uint8_t coverage);
  /// Draws a colour where each pixel has a coverage of its own.
  void (*mask)(YColor* pixels, const uint8_t* coverage, int32_t count, YColor color);
  /// Draws other pixels, weakened by `alpha`.
  void (*blend)(YColor* pixels, const YColor* samples, int32_t count, uint8_t alpha);

  /// Null when the operation draws nothing.
  static const YPixelRule* Find(YColorOp op);
  /// How opaque shapes are drawn on native bitmaps: smooth and exactly rounded, with the alpha of
  /// the bitmap growing to 255 where they cover it.
  static const YPixelRule& ForNativeShapes();
};
