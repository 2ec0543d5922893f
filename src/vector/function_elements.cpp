#include "vector/function_elements.h"

#include <bit>
#include <cfenv>
#include <cmath>

namespace {

/// What the processor itself answers to an invalid operation.
const float kInvalid = std::bit_cast<float>(0xFFC00000);

VecStatus DomainError() {
  std::feraiseexcept(FE_INVALID);
  return VecStatus::DomainError;
}

}  // namespace

VecStatus SinCosElement(float x, float* sine, float* cosine) {
  if (std::isinf(x)) {
    *sine = *cosine = kInvalid;
    return DomainError();
  }
  // Rounding a double once gives the nearest float; sinf and cosf would give one of the nearest
  // two.
  *sine = static_cast<float>(std::sin(double{x}));
  *cosine = static_cast<float>(std::cos(double{x}));
  return VecStatus::Ok;
}

VecStatus PowScalarElement(float x, float exponent, float* power) {
  if (std::isnan(x) && exponent != 0) {
    *power = x;
    return VecStatus::Ok;
  }
  if (std::isnan(exponent) && x != 1) {
    *power = exponent;
    return VecStatus::Ok;
  }
  const bool undefined =
      x < 0 && std::isfinite(x) && std::isfinite(exponent) && std::trunc(exponent) != exponent;
  *power = undefined ? kInvalid : static_cast<float>(std::pow(double{x}, double{exponent}));
  return undefined || (x == 0 && exponent < 0) ? DomainError() : VecStatus::Ok;
}
