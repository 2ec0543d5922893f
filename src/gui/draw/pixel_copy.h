// Rectangles of pixels of four bytes, as bitmaps hold them: rows that begin `stride` bytes apart. A
// stride may be negative. The order of the four bytes doesn't matter here.
#pragma once

#include "vector/level.h"

struct ImageSize {
  int32_t width, height;
};

namespace vec {
template <int L>
struct Images {
  /// The two rectangles must not overlap.
  static VecStatus ImageCopy4Channel(const void* src, int srcStride, void* dst, int dstStride,
                                     ImageSize size);
  /// Gives every pixel the four bytes at `value`.
  static VecStatus ImageSet4Channel(const void* value, void* dst, int dstStride, ImageSize size);
};
}  // namespace vec
VECTOR_FAMILY(Images);

VECTOR_OPERATION(ImageCopy4Channel, Images, ImageCopy4Channel);
VECTOR_OPERATION(ImageSet4Channel, Images, ImageSet4Channel);
