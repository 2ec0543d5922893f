#include "vector/functions.h"

#include "vector/function_elements.h"
#include "vector/map.h"
#include "vector/numbers.h"
#include "vector/power_tables.h"

namespace vec {

namespace {

/// The processor's usual rounding, and subnormal numbers, for the life of this object. The work
/// itself must be a function that isn't inlined: the compiler moves arithmetic across changes of
/// the register.
class UsualArithmetic {
 public:
  VEC_INLINE UsualArithmetic() : saved_(_mm_getcsr()) {
    if (saved_ & kSettings) _mm_setcsr(saved_ & ~kSettings);
  }
  VEC_INLINE ~UsualArithmetic() {
    if (saved_ & kSettings) _mm_setcsr(saved_);
  }

 private:
  static constexpr unsigned kFlushToZero = 1 << 15, kRounding = 3 << 13, kDenormalsAreZero = 1 << 6;
  static constexpr unsigned kSettings = kFlushToZero | kRounding | kDenormalsAreZero;
  unsigned saved_;
};

/// How many elements decide together whether they take the fast road. The two roads can differ in
/// the last bit, so this is part of the result.
template <int L>
constexpr int kGroup = L == 0 ? 4 : 8;

/// Sine and cosine of `Count` angles of at most 10000.
template <int L, int Count>
VEC_INLINE void SinCosFast(const float* src, float* dstSin, float* dstCos) {
  using Floats = Vec<float, 4>;
  using Bits = Vec<int32_t, 4>;
  using Doubles = Numbers<Count, L>;
  constexpr int kParts = 4 / Doubles::kLanes;
  // Adding the shifter rounds to whole quarter turns and leaves their count in the lowest bits.
  constexpr float kShifter = 0x1.8p23f;
  Floats shifted[Count / 4];
  Doubles angles, quarters;
  for (int i = 0; i < Count / 4; ++i) {
    const Floats x = Floats::Load(src + 4 * i);
    shifted[i] = x * 0.636619747f + kShifter;
    Widen(x, angles.registers + i * kParts);
    Widen(shifted[i] - kShifter, quarters.registers + i * kParts);
  }
  const Doubles r = (quarters * -1.5707963267923333 + angles) - quarters * 2.563344151594519e-12;
  const Doubles z = r * r;
  const Doubles sines =
      Polynomial(z, -0.00019515283190447318, 0.008332160761521766, -0.16666654612881793, 1) * r;
  const Doubles cosines =
      Polynomial(z, 2.443315705834904e-05, -0.0013887316254360454, 0.04166664568297557, -0.5, 1);

  // In odd quarters the two change places; the signs follow from the quarter as well.
  for (int i = 0; i < Count / 4; ++i) {
    const Floats sine = Narrow(sines.registers + i * kParts);
    const Floats cosine = Narrow(cosines.registers + i * kParts);
    const Bits quarter = BitCast<int32_t>(shifted[i]), odd = quarter << 31 >> 31;
    const Bits half = quarter << 30, sign = INT32_MIN;
    const auto store = [=](Floats value, Bits signs, float* to) {
      BitCast<float>(BitCast<int32_t>(value) ^ signs).Store(to + 4 * i);
    };
    store(Select(odd, cosine, sine), half & sign, dstSin);
    store(Select(odd, sine, cosine), (half ^ odd) & sign, dstCos);
  }
}

/// Whether all of `Count` angles are small enough for the fast road. Infinity and NaN aren't.
template <int L, int Count>
VEC_INLINE bool AllUpTo10000(const float* src) {
  using Floats = Vec<float, L == 4 && Count >= 8 ? 8 : 4>;
  typename Floats::Mask beyond;
  for (int i = 0; i < Count; i += Floats::kLanes) {
    beyond = beyond | ~(Absolute(Floats::Load(src + i)) <= 10000.0f);
  }
  return !Any(beyond);
}

/// Takes the fast road from `at` on, by `Count` angles a step, and returns where it ends.
template <int L, int Count>
int SinCosWhileFast(const float* src, float* dstSin, float* dstCos, int at, int len) {
  for (; at + Count <= len && AllUpTo10000<L, Count>(src + at); at += Count) {
    SinCosFast<L, Count>(src + at, dstSin + at, dstCos + at);
  }
  return at;
}

VecStatus SinCosExactly(const float* src, float* dstSin, float* dstCos, int count) {
  VecStatus status = VecStatus::Ok;
  for (int i = 0; i < count; ++i) {
    float sine, cosine;
    if (SinCosElement(Get(src + i), &sine, &cosine) != VecStatus::Ok)
      status = VecStatus::DomainError;
    Put(sine, dstSin + i);
    Put(cosine, dstCos + i);
  }
  return status;
}

template <int L>
[[gnu::noinline]] VecStatus SinCos(const float* src, float* dstSin, float* dstCos, int len) {
  constexpr int kSize = kGroup<L>;
  VecStatus status = VecStatus::Ok;
  int at = 0;
  while (true) {
    if (L == 4) at = SinCosWhileFast<L, 16>(src, dstSin, dstCos, at, len);
    at = SinCosWhileFast<L, kSize>(src, dstSin, dstCos, at, len);
    if (at + kSize > len) break;
    if (SinCosExactly(src + at, dstSin + at, dstCos + at, kSize) != VecStatus::Ok)
      status = VecStatus::DomainError;
    at += kSize;
  }
  for (; at < len; ++at) {
    const float x[4] = {Get(src + at)};
    float sines[4], cosines[4];
    if (SinCosWhileFast<L, 4>(x, sines, cosines, 0, 4) == 0 &&
        SinCosExactly(x, sines, cosines, 1) != VecStatus::Ok) {
      status = VecStatus::DomainError;
    }
    Put(sines[0], dstSin + at);
    Put(cosines[0], dstCos + at);
  }
  return status;
}

/// The root instruction knows all special values; only negative numbers have to be looked for.
template <int L>
[[gnu::noinline]] VecStatus Root(const float* src, float* dst, int len) {
  bool negative = false;
  for (int i = 0; i < len; ++i) negative |= Get(src + i) < 0;
  Map<L>([](auto x) { return Sqrt(x); }, dst, len, src);
  return negative ? VecStatus::DomainError : VecStatus::Ok;
}

/// x to the power of `exponent` for the elements of a group, unless one of them is no positive
/// normal number or its power comes near the ends of the range of floats.
template <int Size>
VEC_INLINE bool PowGroup(const float* src, double exponent, float* dst) {
  double logarithms[Size];
  bool usual = true;
  for (int i = 0; i < Size; ++i) {
    const float x = Get(src + i);
    const uint32_t bits = __builtin_bit_cast(uint32_t, x);
    usual &= bits - 0x00800000 < 0x7F000000;
    // The nearest row of the table leaves a factor of 1 + r with r below 1/512.
    const int row = ((bits >> 14 & 0x1FF) + 1) >> 1;
    const double mantissa = __builtin_bit_cast(float, (bits & 0x007FFFFF) | 0x3F800000);
    const double r = (mantissa - (1 + row / 256.0)) * kLogarithms[row].reciprocal;
    const double series = ((0.33333333333238757 * r - 0.4999999999992423) * r) * r;
    const int exponentOfX = static_cast<int>(bits >> 23) - 127;
    logarithms[i] =
        exponent * ((series + r) + (exponentOfX * 0.6931471805599453 + kLogarithms[row].logarithm));
    usual &= __builtin_fabs(logarithms[i]) < 87.33380126953125;
  }
  if (!usual) return false;
  for (int i = 0; i < Size; ++i) {
    // e^t = 2^(n / 128) * e^s, with n rounded by adding a number that leaves it in the lowest bits.
    constexpr double kShifter = 0x1.8p52;
    const double shifted = logarithms[i] * 184.6649652337873 + kShifter;
    const int n = static_cast<int>(__builtin_bit_cast(int64_t, shifted));
    const float s =
        static_cast<float>(logarithms[i] - (shifted - kShifter) * 0.0054152123481245725);
    const ExponentialRow& row = kExponentials[n & 127];
    const float scale = __builtin_bit_cast(float, ((n >> 7) + 127) << 23);
    const float power = ((s * s) * 0.5f + (row.lack + s)) * row.value + row.value;
    Put(power * scale, dst + i);
  }
  return true;
}

template <int L>
[[gnu::noinline]] VecStatus Pow(const float* src, float exponent, float* dst, int len) {
  if (exponent == 2) return Map<L>([](auto x) { return x * x; }, dst, len, src);
  VecStatus status = VecStatus::Ok;
  const auto powExactly = [&](int from, int count) {
    for (int i = from; i < from + count; ++i) {
      float power;
      if (PowScalarElement(Get(src + i), exponent, &power) != VecStatus::Ok)
        status = VecStatus::DomainError;
      Put(power, dst + i);
    }
  };
  constexpr int kSize = kGroup<L>;
  int at = 0;
  for (; at < len / 8 * 8; at += kSize) {
    if (!PowGroup<kSize>(src + at, exponent, dst + at)) powExactly(at, kSize);
  }
  for (; at < len; ++at) {
    if (!PowGroup<1>(src + at, exponent, dst + at)) powExactly(at, 1);
  }
  return status;
}

}  // namespace

template <int L>
VecStatus Functions<L>::sSinCos_HA(const float* src, float* dstSin, float* dstCos, int len) {
  const VecStatus status = CheckArguments(len, src, dstSin, dstCos);
  if (status != VecStatus::Ok) return status;
  const UsualArithmetic usual;
  return SinCos<L>(src, dstSin, dstCos, len);
}

template <int L>
VecStatus Functions<L>::sSqrt(const float* src, float* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status != VecStatus::Ok) return status;
  const UsualArithmetic usual;
  return Root<L>(src, dst, len);
}

template <int L>
VecStatus Functions<L>::sPowScalar(const float* src, float exponent, float* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status != VecStatus::Ok) return status;
  const UsualArithmetic usual;
  return Pow<L>(src, exponent, dst, len);
}

}  // namespace vec

VECTOR_INSTANTIATE(Functions);
