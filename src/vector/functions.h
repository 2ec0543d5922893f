// Mathematical functions of float arrays. Destinations may be the source. They always work with the
// processor's usual rounding and with subnormal numbers, whatever the caller has set, and put the
// caller's settings back. Where an element lies outside a function's domain the result is
// VecStatus::DomainError, and every element is written all the same.
#pragma once

#include "vector/level.h"

namespace vec {
template <int L>
struct Functions {
  /// Sine and cosine, for any finite angle within little more than half a unit of the last place.
  static VecStatus sSinCos_HA(const float* src, float* dstSin, float* dstCos, int len);
  static VecStatus sSqrt(const float* src, float* dst, int len);
  /// Raises every element to the same power.
  static VecStatus sPowScalar(const float* src, float exponent, float* dst, int len);
};
}  // namespace vec
VECTOR_FAMILY(Functions);

VECTOR_OPERATION(sSinCos_HA, Functions, sSinCos_HA);
VECTOR_OPERATION(sSqrt, Functions, sSqrt);
VECTOR_OPERATION(sPowScalar, Functions, sPowScalar);
