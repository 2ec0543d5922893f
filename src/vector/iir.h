// Cascades of second-order filters (biquads): the cross-overs of the effect and every equaliser.
// One state belongs to one channel of sound; it remembers the past from block to block.
#pragma once

#include "vector/level.h"

struct IIRState;

namespace vec {
/// The samples are of type T; coefficients and all arithmetic are double.
template <int L, class T>
struct Filters {
  /// Makes a state for `sectionCount` filters in a row, each given by b0, b1, b2, a0, a1, a2. The
  /// past is silence, or else the two values for each section that `initialDelayLine` holds.
  /// Neither a0 nor b0 may be 0.
  static VecStatus IIRInitBiquad(IIRState** state, const double* taps, int sectionCount,
                                 const double* initialDelayLine);
  /// New coefficients for the same past, so that a filter turned while it plays doesn't click.
  /// After a failure, set valid ones before the state is used again.
  static VecStatus IIRSetTaps(const double* taps, IIRState* state);
  /// `dst` may be `src`.
  static VecStatus IIRFilter(const T* src, T* dst, int len, IIRState* state);
  static VecStatus IIRFree(IIRState* state);
};
}  // namespace vec
VECTOR_FAMILY(Filters, float);
VECTOR_FAMILY(Filters, double);

VECTOR_BOTH_WIDTHS(Filters, IIRInitBiquad);
VECTOR_BOTH_WIDTHS(Filters, IIRSetTaps);
VECTOR_BOTH_WIDTHS(Filters, IIRFilter);
VECTOR_BOTH_WIDTHS(Filters, IIRFree);

namespace vec {
template <int L>
struct OtherFilters {
  /// For the handles of filters of other kinds, which users of this room keep beside these two.
  static VecStatus IIRFreeOther(IIRState* state);
};
}  // namespace vec
VECTOR_FAMILY(OtherFilters);
VECTOR_OPERATION(IIRFreeOther, OtherFilters, IIRFreeOther);
