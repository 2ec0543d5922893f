#include "vector/complex.h"

#include <math.h>

#include "vector/map.h"

namespace vec {

namespace {

// Where the lanes of a product come from. A complex number takes two: the real part, then the
// imaginary one.
constexpr int RealPart(int lane) {
  return lane & ~1;
}
constexpr int ImaginaryPart(int lane) {
  return lane | 1;
}
constexpr int OtherPart(int lane) {
  return lane ^ 1;
}
/// The real parts of the first source and the imaginary ones of the second.
template <int Lanes>
constexpr int PartsInTurn(int lane) {
  return lane & 1 ? lane + Lanes : lane;
}

}  // namespace

template <int L, class T>
VecStatus ComplexArrays<L, T>::ComplexMul(const T* a, const T* b, T* dst, int len) {
  const auto multiply = []<int Lanes>(Vec<T, Lanes> x, Vec<T, Lanes> y) {
    // x.re * y.re - x.im * y.im in the even lanes, x.im * y.re + x.re * y.im in the odd ones.
    const auto byReal = x * Rearrange<RealPart>(y, y);
    const auto byImaginary = Rearrange<OtherPart>(x, x) * Rearrange<ImaginaryPart>(y, y);
    return Rearrange<PartsInTurn<Lanes>>(byReal - byImaginary, byReal + byImaginary);
  };
  return Map<L, 2>(multiply, dst, int64_t{2} * len, a, b);
}

namespace {

using Float4 = Vec<float, 4>;
using Int4 = Vec<int32_t, 4>;

constexpr float kSmallestNormal = 0x1p-126f, kInfinity = __builtin_inff();

/// Four complex numbers as their real and their imaginary parts.
struct Complex4 {
  Float4 x, y;

  VEC_INLINE static Complex4 Load(const float* src) {
    const Float4 low = Float4::Load(src), high = Float4::Load(src + 4);
    return {Shuffle<0, 2, 4, 6>(low, high), Shuffle<1, 3, 5, 7>(low, high)};
  }
};

float ExactMagnitude(const float* src) {
  const double x = Get(src), y = Get(src + 1);
  return static_cast<float>(sqrt(x * x + y * y));
}

float ExactPhase(const float* src) {
  return static_cast<float>(atan2(double{Get(src + 1)}, double{Get(src)}));
}

VEC_INLINE Float4 SquaredMagnitude(const float* src) {
  const Complex4 z = Complex4::Load(src);
  return z.x * z.x + z.y * z.y;
}

/// The root by the processor's estimate and one Newton step. For positive normal numbers.
VEC_INLINE Float4 RefinedRoot(Float4 x) {
  const Float4 estimate = EstimateReciprocalRoot(x);
  const Float4 root = x * estimate;
  return (root * -0.5f) * (estimate * root - 3.0f);
}

/// Eight magnitudes. One element that the estimate can't serve sends the whole group to the exact
/// root.
void MagnitudeGroup(const float* src, float* dst) {
  const Float4 squares[2] = {SquaredMagnitude(src), SquaredMagnitude(src + 8)};
  const bool estimate =
      !Any(~(Float4(kSmallestNormal) < squares[0]) | ~(Float4(kSmallestNormal) < squares[1]));
  for (int half = 0; half < 2; ++half) {
    const Float4 square = squares[half];
    (estimate ? RefinedRoot(square) : Sqrt(square)).Store(dst + 4 * half);
    if (Any(square == kInfinity)) {
      for (int i = 4 * half; i < 4 * half + 4; ++i) {
        if (square[i % 4] == kInfinity) Put(ExactMagnitude(src + 2 * i), dst + i);
      }
    }
  }
}

/// Runs `group(src, dst)` on groups of `Size` complex numbers. The last group is filled up with
/// ones.
template <int Size, class Group>
VEC_INLINE void ForGroups(const float* src, float* dst, int len, Group group) {
  int at = 0;
  for (; at + Size <= len; at += Size) group(src + 2 * at, dst + at);
  const int rest = len - at;
  if (rest == 0) return;
  float in[2 * Size], out[Size];
  for (float& part : in) part = 1;
  __builtin_memcpy(in, src + 2 * at, 2 * rest * sizeof(float));
  group(in, out);
  __builtin_memcpy(dst + at, out, rest * sizeof(float));
}

constexpr float kPi = 3.14159274f;

/// The phase where x is 0, infinite or NaN, or y is infinite or NaN.
float SpecialPhase(float x, float y) {
  const float ax = fabsf(x), ay = fabsf(y);
  if (x == 0 && y == 0) return 0;
  if (x != x) return ax;
  if (y != y) return ay;
  if (ax != kInfinity) return copysignf(kPi / 2, y);
  if (ay == kInfinity) return copysignf(x < 0 ? 2.35619450f : kPi / 4, y);
  return x < 0 ? copysignf(kPi, y) : 0;
}

/// 1 / x by the processor's estimate and one Newton step.
VEC_INLINE Float4 RefinedReciprocal(Float4 x) {
  const Float4 estimate = EstimateReciprocal(x);
  return (Float4(2) - x * estimate) * estimate;
}

[[gnu::noinline]] void PhaseGroup(const float* src, float* dst) {
  const Complex4 z = Complex4::Load(src);
  const Int4 signOfY = BitCast<int32_t>(z.y) & INT32_MIN;
  const Float4 x = Absolute(z.x), ay = Absolute(z.y);
  const Float4 ax = Select(x == Float4(0), Float4(1), x);

  // The estimate serves neither subnormal numbers nor those whose reciprocal is one.
  const bool divide = Any(~(ax < Float4(1e36f)) | (ax < Float4(kSmallestNormal)));
  const Float4 ratio = divide ? ay / ax : RefinedReciprocal(ax) * ay;

  // atan(u) for u from 0 to 1, as a ratio of polynomials; beyond, atan(t) = π/2 - atan(1 / t).
  const Int4 small = ratio <= Float4(1);
  const Float4 u = Select(small, ratio, RefinedReciprocal(ratio));
  const Float4 square = u * u;
  const Float4 p = Polynomial(square, 0.00856118929f, 0.280504555f, 1.12023401f, 1);
  const Float4 q = Polynomial(square, 0.0490175895f, 0.565030992f, 1.45356715f, 1);
  const Float4 angle = RefinedReciprocal(q) * (p * u);
  const Float4 acute = Select(small, angle, Float4(kPi / 2) - angle);
  const Float4 upper = Select(z.x < Float4(0), Float4(kPi) - acute, acute);
  BitCast<float>(BitCast<int32_t>(upper) | signOfY).Store(dst);

  const Int4 special = (z.x == Float4(0)) | ~(ratio < Float4(kInfinity)) | ~(x < Float4(kInfinity));
  if (!Any(special)) return;
  for (int i = 0; i < 4; ++i) {
    // An infinite ratio of finite numbers is the phase of a number that stands all but upright.
    if (special[i]) Put(SpecialPhase(z.x[i], z.y[i]), dst + i);
  }
}

}  // namespace

template <int L>
VecStatus Polar<L>::sComplexMagnitude(const float* src, float* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status != VecStatus::Ok) return status;
  if (L == 0) {
    for (int i = 0; i < len; ++i) Put(ExactMagnitude(src + 2 * i), dst + i);
    return VecStatus::Ok;
  }
  ForGroups<8>(src, dst, len, MagnitudeGroup);
  return VecStatus::Ok;
}

template <int L>
VecStatus Polar<L>::sComplexPhase(const float* src, float* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status != VecStatus::Ok) return status;
  if (L == 0) {
    for (int i = 0; i < len; ++i) Put(ExactPhase(src + 2 * i), dst + i);
    return VecStatus::Ok;
  }
  ForGroups<4>(src, dst, len, PhaseGroup);
  // Special elements leave these flags behind although nothing is wrong.
  constexpr unsigned kInvalid = 1 << 0, kUnderflow = 1 << 4;
  if (const unsigned flags = _mm_getcsr(); flags & (kInvalid | kUnderflow)) {
    _mm_setcsr(flags & ~(kInvalid | kUnderflow));
  }
  return VecStatus::Ok;
}

}  // namespace vec

VECTOR_INSTANTIATE(ComplexArrays, float);
VECTOR_INSTANTIATE(ComplexArrays, double);
VECTOR_INSTANTIATE(Polar);
