// Long transforms with the limits of a level that doesn't exist: rows within rows and tiles from
// 2^9 points on, where the real levels need a gigabyte.
#include <gtest/gtest.h>

#include <complex>
#include <numbers>
#include <vector>

#include "vector/fft/registers.h"

namespace vec {
namespace {

// Both specializations must come before the first use of RegisterFFT<5, ...>, which would
// otherwise instantiate the general kPlan.
template <>
constexpr FFTPlan kPlan<5, double> = {7, {2, 3, 3, 4, 5, 5}, {5, 6, 8, 8, 9, 8}, 9, 3};
template <>
constexpr FFTPlan kPlan<5, float> = kPlan<5, double>;

template <class T>
class FFTRows : public testing::Test {};
using Widths = testing::Types<double, float>;
TYPED_TEST_SUITE(FFTRows, Widths);

TYPED_TEST(FFTRows, AreCutAndJoinedAtEveryDepth) {
  using FFT = RegisterFFT<5, TypeParam>;
  constexpr double kTolerance = sizeof(TypeParam) == 8 ? 1e-14 : 2e-6;
  // Begins one order below the first that is cut, so the plain case is covered too.
  for (int bits = 8; bits <= 13; ++bits) {
    const size_t count = size_t{1} << bits;
    FFTSpec<TypeParam> spec{};
    // Laying the tables from address 0 makes End() the space they take. The second Lay repeats
    // this at the real address and has to come before Fill, which works on the spec as laid out
    // there.
    TableSpace measure(0);
    FFT::Lay(spec, measure, bits);
    std::vector<uint8_t> memory(measure.End() + 32);
    std::vector<TypeParam> work(spec.workSize / sizeof(TypeParam));
    TableSpace space(reinterpret_cast<uintptr_t>(memory.data()));
    FFT::Lay(spec, space, bits);
    std::vector<TypeParam> quarter(SineTable<TypeParam>::Count(bits));
    FFT::Fill(spec, SineTable<TypeParam>(bits, quarter.data()), bits);

    std::vector<TypeParam> points(2 * count);
    const size_t real = 5, imaginary = count / 2 + 3;
    // A real 1 at one place and an imaginary 1 at another: each turns into a single root of unity
    // per output value, the second one multiplied by i.
    points[2 * real] = points[2 * imaginary + 1] = 1;
    FFT::template Inverse<FFT::kLanes>(spec, points.data(), bits, work.data());
    const auto root = [&](size_t k) {
      return std::polar(1.0, 2 * std::numbers::pi * (k % count) / count);
    };
    for (size_t k = 0; k < count; ++k) {
      const auto expected = root(k * real) + std::complex(0.0, 1.0) * root(k * imaginary);
      ASSERT_NEAR(points[2 * k], expected.real(), kTolerance) << bits << ", " << k;
      ASSERT_NEAR(points[2 * k + 1], expected.imag(), kTolerance) << bits << ", " << k;
    }
    FFT::template Forward<FFT::kLanes>(spec, points.data(), bits, work.data());
    for (size_t i = 0; i < count; ++i) {
      // Forward leaves its values in blocks, kLanes real parts and then kLanes imaginary ones.
      // With 4 lanes, value 5 would have lane 1 and block 4, hence its parts at 9 and 13. The
      // round trip multiplies by count, which the division takes out.
      const size_t lane = i % FFT::kLanes, block = i - lane;
      const TypeParam* value = points.data() + 2 * block + lane;
      ASSERT_NEAR(value[0] / count, i == real, kTolerance) << bits << ", " << i;
      ASSERT_NEAR(value[FFT::kLanes] / count, i == imaginary, kTolerance) << bits << ", " << i;
    }
  }
}

}  // namespace
}  // namespace vec
