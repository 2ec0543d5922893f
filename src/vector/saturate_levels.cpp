#include "vector/map.h"
#include "vector/saturate.h"

namespace vec {

namespace {

/// sin(π t), within a few units of the last place of 1.
template <int Lanes>
VEC_INLINE Vec<double, Lanes> SineOfHalfTurns(Vec<double, Lanes> t) {
  // Adding the shifter rounds to whole half turns and leaves their count in the lowest bits. An odd
  // one changes the sign.
  constexpr double kShifter = 0x1.8p52;
  const auto shifted = t + kShifter;
  const auto r = t - (shifted - kShifter);
  const auto sine = Polynomial(r * r, -2.113362735205297e-05, 0.0004659870158043378,
                               -0.0073703643265304155, 0.08214587881631043, -0.599264528825224,
                               2.5501640398618677, -5.1677127800497855, 3.1415926535897927) *
                    r;
  return BitCast<double>(BitCast<int64_t>(sine) ^ BitCast<int64_t>(shifted) << 63);
}

}  // namespace

template <int L>
VecStatus Saturation<L>::dSaturateInPlace(double amount, double* srcDst, int len) {
  const auto saturate = [=]<int Lanes>(Vec<double, Lanes> input) {
    using V = Vec<double, Lanes>;
    const V x = Min(Max(input, V{} - 1.0), V{} + 1.0);
    const auto s = SineOfHalfTurns(x * 0.65) * (1 / 1.3);
    const auto rest = x - s;
    return (s + rest * rest) * amount + x * (1 - amount) + (input - x);
  };
  return Map<L>(saturate, srcDst, len, srcDst);
}

}  // namespace vec

VECTOR_INSTANTIATE(Saturation);
