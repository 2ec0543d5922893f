#pragma once

#include "gui/draw/bitmap.h"
#include "gui/draw/pixel_rules.h"

/// Pictures drawn onto a bitmap, over any colour operation and inside the clip rectangle. No pixel
/// is read outside the source, whatever rectangle is asked for.

/// Cuts what is to be drawn at the clip rectangle of the target and at the edges of the source, and
/// moves the source point with it. A negative source point moves the picture right or down. False
/// when nothing is left.
bool ClipBlit(const YRect& clip, YPoint sourceSize, YRect& rect, YPoint& sourcePoint);

/// The rectangle begins at `sourcePoint`.
void BlitBitmap(YBitmap& target, YRect rect, const YBitmap& source, YPoint sourcePoint,
                uint8_t alpha, const YPixelRule& rule);

/// Fills `rect` with a part of the source. Along each axis it is stretched, so that the first and
/// the last pixel of both fall together, or repeated from the first pixel of `rect` on, wherever
/// that is clipped.
enum class YBlitAxis { Stretch, Repeat };
void BlitPart(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
              YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha, const YPixelRule& rule);

/// The same on the fast road onto native bitmaps: exactly rounded, the alpha of the target growing
/// where the picture covers it.
void BlendNative(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                 YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha);
/// Copies whole pixels, scaled to fit.
void CopyNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect);
/// Fills the target with the source. Where that becomes smaller, each pixel is the average of those
/// that meet there, however many they are.
void CopySmaller(YBitmap& target, const YBitmap& source);
