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

/// Repeats a part of the source from the top left corner of `rect` on, wherever it is clipped.
void BlitPattern(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                 uint8_t alpha, const YPixelRule& rule);

/// Stretches a part of the source over `rect`, or repeats it along one axis.
enum class YBlitAxis { Stretch, Repeat };
void BlitScaled(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha, const YPixelRule& rule);

/// The fast road onto native bitmaps: pictures with smooth edges, exactly rounded, the alpha of the
/// target growing where they cover it. `rect` and `sourceRect` may differ in size.
void BlendNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect,
                 uint8_t alpha);
void BlendNativePattern(YBitmap& target, const YRect& rect, const YBitmap& source,
                        const YRect& sourceRect, uint8_t alpha);
/// Copies whole pixels, scaled to fit.
void CopyNative(YBitmap& target, YRect rect, const YBitmap& source, YRect sourceRect);
