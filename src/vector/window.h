// The windows that are laid over a stretch of sound before it is analysed. Each is multiplied into
// the array and needs at least three elements; where their number is odd, the middle one stays as
// it is.
//
// The weights come from recurrences, not from a cosine for each element, and their last bits are
// those of the recurrence: one at level 0, another at the others.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L, class T>
struct Windows {
  static VecStatus WindowBartlettInPlace(T* srcDst, int len);
  static VecStatus WindowBlackmanInPlace(T* srcDst, int len);
  static VecStatus WindowHannInPlace(T* srcDst, int len);
};
}  // namespace vec
VECTOR_FAMILY(Windows, float);
VECTOR_FAMILY(Windows, double);

VECTOR_BOTH_WIDTHS(Windows, WindowBartlettInPlace);
VECTOR_BOTH_WIDTHS(Windows, WindowBlackmanInPlace);
VECTOR_BOTH_WIDTHS(Windows, WindowHannInPlace);
