#pragma once

#include <cstdint>

#include "core/object.h"
#include "core/object_slot.h"
#include "gui/draw/bitmap.h"

/// A shape of the mouse pointer, as styles load it and controls ask for it. An empty image stands
/// for the pointer that the desktop shows by itself.
class YCursor : public YObject {
 public:
  YBitmap image;
  /// The pixel of the image that points.
  YPoint hotSpot;
  /// Pixels with less alpha aren't drawn.
  uint8_t alphaThreshold = 0;

  /// The window system keeps the native pointer here. Whoever changes the image clears them.
  YObjectSlots<8> slots;
};
