#include "vector/fft/fft.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>
#include <vector>

namespace {

#define FFT(T, operation)                      \
  [] {                                         \
    if constexpr (std::is_same_v<T, double>) { \
      return dFFT##operation;                  \
    } else {                                   \
      return sFFT##operation;                  \
    }                                          \
  }()

/// One spec of one level, whatever the level of this processor. Passes a buffer to every transform.
template <typename T>
class Transformer {
 public:
  Transformer(int level, int order, int flag = 8) : level_(level) {
    EXPECT_EQ(FFT(T, InitAlloc).levels[level](&spec_, order, flag, 0), kVecOk);
    int32_t size = -1;
    EXPECT_EQ(FFT(T, GetBufferSize).levels[level](spec_, &size), kVecOk);
    buffer_.resize(size);
  }
  ~Transformer() { EXPECT_EQ(FFT(T, Free).levels[level_](spec_), kVecOk); }

  size_t BufferSize() const { return buffer_.size(); }
  std::vector<T> Forward(std::vector<T> data) {
    EXPECT_EQ(FFT(T, ForwardInPlace).levels[level_](data.data(), spec_, buffer_.data()), kVecOk);
    return data;
  }
  std::vector<T> Inverse(std::vector<T> data) {
    EXPECT_EQ(FFT(T, InverseInPlace).levels[level_](data.data(), spec_, buffer_.data()), kVecOk);
    return data;
  }

 private:
  int level_;
  FFTSpec<T>* spec_ = nullptr;
  std::vector<uint8_t> buffer_;
};

template <typename T>
std::vector<T> Noise(size_t count) {
  std::mt19937 random(static_cast<uint32_t>(count));
  std::uniform_real_distribution<float> sample(-1, 1);
  std::vector<T> noise(count);
  for (T& value : noise) value = sample(random);
  return noise;
}

/// The packed spectrum, by the shortest algorithm there is.
std::vector<long double> Spectrum(const std::vector<double>& samples) {
  using Value = std::complex<long double>;
  const size_t count = samples.size();
  std::vector<Value> x(samples.begin(), samples.end()), y(count);
  for (size_t blocks = count / 2; blocks > 0; blocks /= 2) {
    for (size_t k = 0; k < count / 2 / blocks; ++k) {
      const Value factor =
          std::polar(1.0L, -std::numbers::pi_v<long double> * k * blocks * 2 / count);
      for (size_t i = 0; i < blocks; ++i) {
        const Value a = x[2 * k * blocks + i], b = factor * x[(2 * k + 1) * blocks + i];
        y[k * blocks + i] = a + b;
        y[k * blocks + i + count / 2] = a - b;
      }
    }
    std::swap(x, y);
  }
  std::vector<long double> packed = {x[0].real()};
  if (count > 1) packed.push_back(x[count / 2].real());
  for (size_t k = 1; k < count / 2; ++k) {
    packed.push_back(x[k].real());
    packed.push_back(x[k].imag());
  }
  return packed;
}

/// The largest difference, in parts of the largest value expected.
template <typename T, typename U>
double Error(const std::vector<T>& got, const std::vector<U>& expected, double scale = 1) {
  long double difference = 0, largest = 0;
  for (size_t i = 0; i < got.size(); ++i) {
    difference = std::max(difference, std::fabs(got[i] - expected[i] * (long double){scale}));
    largest = std::max(largest, std::fabs(expected[i] * (long double){scale}));
  }
  return static_cast<double>(difference / largest);
}

/// The levels that this processor can run.
std::vector<int> Levels() {
  std::vector<int> levels;
  for (int level = 0; level <= CpuDispatchLevel; ++level) levels.push_back(level);
  return levels;
}

template <typename T>
class FFTTest : public testing::Test {
 protected:
  static constexpr double kTolerance = sizeof(T) == 8 ? 2e-15 : 5e-7;
};
using Widths = testing::Types<double, float>;
TYPED_TEST_SUITE(FFTTest, Widths);

TYPED_TEST(FFTTest, ComputesTheSpectrumAndTheSamplesAtEveryLevel) {
  for (int order = 0; order <= 20; ++order) {
    const size_t count = size_t{1} << order;
    const auto samples = Noise<double>(count);
    const auto spectrum = Spectrum(samples);
    for (const int level : Levels()) {
      SCOPED_TRACE("order " + std::to_string(order) + ", level " + std::to_string(level));
      Transformer<TypeParam> fft(level, order);
      EXPECT_LT(Error(fft.Forward({samples.begin(), samples.end()}), spectrum), this->kTolerance);
      EXPECT_LT(Error(fft.Inverse({spectrum.begin(), spectrum.end()}), samples, count),
                this->kTolerance);
    }
  }
}

TYPED_TEST(FFTTest, ScalesAsTheFlagSays) {
  for (const int order : {0, 1, 2, 3, 4, 5, 6, 7, 11, 13, 18}) {
    const double count = std::ldexp(1, order);
    const auto samples = Noise<TypeParam>(size_t{1} << order);
    for (const int level : Levels()) {
      SCOPED_TRACE("order " + std::to_string(order) + ", level " + std::to_string(level));
      Transformer<TypeParam> plain(level, order);
      const auto spectrum = plain.Forward(samples), back = plain.Inverse(samples);
      for (const auto& [flag, forward, inverse] :
           {std::tuple{1, 1 / count, 1.0},
            {2, 1.0, 1 / count},
            {4, 1 / std::sqrt(count), 1 / std::sqrt(count)}}) {
        Transformer<TypeParam> fft(level, order, flag);
        EXPECT_LT(Error(fft.Forward(samples), spectrum, forward), this->kTolerance);
        EXPECT_LT(Error(fft.Inverse(samples), back, inverse), this->kTolerance);
      }
    }
  }
}

TYPED_TEST(FFTTest, RefusesWhatItCannotDo) {
  using T = TypeParam;
  const int tooHigh = sizeof(T) == 8 ? 27 : 28;
  FFTSpec<T>* spec = nullptr;
  EXPECT_EQ(FFT(T, InitAlloc)(nullptr, -1, 3, 0), kVecNullPointer);
  for (const auto& [order, flag, status] : {std::tuple{-1, 8, kVecBadOrder},
                                            {31, 3, kVecBadOrder},
                                            {tooHigh, 8, kVecBadOrder},
                                            {tooHigh, 3, kVecBadScaling},
                                            {4, 0, kVecBadScaling},
                                            {4, 3, kVecBadScaling},
                                            {4, 16, kVecBadScaling}}) {
    EXPECT_EQ(FFT(T, InitAlloc)(&spec, order, flag, 0), status) << order << ", " << flag;
  }
  EXPECT_EQ(spec, nullptr);

  using Other = std::conditional_t<std::is_same_v<T, double>, float, double>;
  FFTSpec<Other>* other;
  ASSERT_EQ(FFT(Other, InitAlloc)(&other, 3, 8, 0), kVecOk);
  const auto* wrong = reinterpret_cast<const FFTSpec<T>*>(other);
  T data[8] = {};
  int32_t size;
  EXPECT_EQ(FFT(T, ForwardInPlace)(data, nullptr, nullptr), kVecNullPointer);
  EXPECT_EQ(FFT(T, ForwardInPlace)(nullptr, wrong, nullptr), kVecWrongKind);
  EXPECT_EQ(FFT(T, InverseInPlace)(data, wrong, nullptr), kVecWrongKind);
  EXPECT_EQ(FFT(T, GetBufferSize)(wrong, &size), kVecWrongKind);
  EXPECT_EQ(FFT(T, GetBufferSize)(wrong, nullptr), kVecNullPointer);
  EXPECT_EQ(FFT(T, Free)(const_cast<FFTSpec<T>*>(wrong)), kVecWrongKind);
  EXPECT_EQ(FFT(T, Free)(nullptr), kVecNullPointer);
  EXPECT_EQ(FFT(Other, ForwardInPlace)(nullptr, other, nullptr), kVecNullPointer);
  EXPECT_EQ(FFT(Other, Free)(other), kVecOk);
}

}  // namespace
