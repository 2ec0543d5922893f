/*
 * Runs real transforms and their inverses in double and single precision, one dispatch level at a
 * time, and compares the results with a reference, with each other or with stored hashes. Noise
 * makes repeatable samples, Spectrum computes what they should become, Transformer runs one level
 * on a copy of them, and Error reduces the difference to a single number for kTolerance. Tests of
 * status codes, sizes, caller memory and threads call the functions directly. Either way a spec is
 * set up, used and then freed, in that order.
 */
#include "vector/fft/fft.h"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>
#include <thread>
#include <vector>

namespace {

// The lambda is called on the spot, so FFT(float, Free) yields sFFTFree. The branch not taken
// doesn't count for the return type, which lets the two objects differ in type. The result can be
// called as it is or through levels[level].
#define FFT(T, operation)                      \
  [] {                                         \
    if constexpr (std::is_same_v<T, double>) { \
      return dFFT##operation;                  \
    } else {                                   \
      return sFFT##operation;                  \
    }                                          \
  }()

/// One spec of one level, whatever the level of this processor. Passes a buffer to every transform.
template <class T>
class Transformer {
 public:
  // EXPECT and not ASSERT, because a fatal assertion returns from its function, which a
  // constructor can't do that way. GetBufferSize reads the spec that InitAlloc sets, so it comes
  // second. The default flag 8 scales neither direction.
  Transformer(int level, int order, int flag = 8) : level_(level) {
    EXPECT_EQ(FFT(T, InitAlloc).levels[level](&spec_, order, flag, 0), VecStatus::Ok);
    int32_t size = -1;
    EXPECT_EQ(FFT(T, GetBufferSize).levels[level](spec_, &size), VecStatus::Ok);
    buffer_.resize(size);
  }
  ~Transformer() { EXPECT_EQ(FFT(T, Free).levels[level_](spec_), VecStatus::Ok); }

  size_t BufferSize() const { return buffer_.size(); }
  std::vector<T> Forward(std::vector<T> data) {
    EXPECT_EQ(FFT(T, ForwardInPlace).levels[level_](data.data(), spec_, buffer_.data()),
              VecStatus::Ok);
    return data;
  }
  std::vector<T> Inverse(std::vector<T> data) {
    EXPECT_EQ(FFT(T, InverseInPlace).levels[level_](data.data(), spec_, buffer_.data()),
              VecStatus::Ok);
    return data;
  }

 private:
  int level_;
  // Owned: set by InitAlloc and freed once by the destructor, at the same level. A copied
  // Transformer would free it again, so pass one by reference.
  FFTSpec<T>* spec_ = nullptr;
  std::vector<uint8_t> buffer_;
};

// The count is the seed, so a length gets the same samples in each run. They are drawn as floats
// even for double, so converting them to float later loses nothing and both precisions can share
// one reference spectrum.
template <class T>
std::vector<T> Noise(size_t count) {
  std::mt19937 random(static_cast<uint32_t>(count));
  std::normal_distribution<float> sample;
  std::vector<T> noise(count);
  for (T& value : noise) value = sample(random);
  return noise;
}

/// The packed spectrum, by the shortest algorithm there is.
std::vector<double> Spectrum(const std::vector<double>& samples) {
  using Value = std::complex<long double>;
  const size_t count = samples.size();
  std::vector<Value> x(samples.begin(), samples.end()), y(count), roots(count / 2);
  for (size_t k = 0; k < count / 2; ++k) {
    roots[k] = std::polar(1.0L, -2 * std::numbers::pi_v<long double> * k / count);
  }
  // Each pass joins pairs of shorter spectra and writes them to y in an order that ends up sorted,
  // so no bit reversal is needed, but a second array is. For 8 samples blocks goes 4, 2, 1; in the
  // second pass k is 0 or 1 and the factors are roots[0] = 1 and roots[2] = -i. A single sample
  // starts with blocks = 0 and skips the loop.
  for (size_t blocks = count / 2; blocks > 0; blocks /= 2) {
    for (size_t k = 0; k < count / 2 / blocks; ++k) {
      for (size_t i = 0; i < blocks; ++i) {
        const Value a = x[2 * k * blocks + i], b = roots[k * blocks] * x[(2 * k + 1) * blocks + i];
        y[k * blocks + i] = a + b;
        y[k * blocks + i + count / 2] = a - b;
      }
    }
    std::swap(x, y);
  }
  // For real samples the first and middle values have no imaginary part and the upper half mirrors
  // the lower, so count numbers hold everything. For 8 samples these are the real parts of 0 and
  // 4, then both parts of 1, 2 and 3: value k is at 2k and 2k + 1.
  std::vector<double> packed = {static_cast<double>(x[0].real())};
  if (count > 1) packed.push_back(static_cast<double>(x[count / 2].real()));
  for (size_t k = 1; k < count / 2; ++k) {
    packed.push_back(static_cast<double>(x[k].real()));
    packed.push_back(static_cast<double>(x[k].imag()));
  }
  return packed;
}

/// The largest difference, in parts of the largest value expected.
template <class T, class U>
double Error(const std::vector<T>& got, const std::vector<U>& expected, double scale = 1) {
  // One common divisor keeps values near zero from demanding digits that a transform can't give.
  // If everything expected is 0, the quotient is NaN or infinite and EXPECT_LT fails.
  double difference = 0, largest = 0;
  for (size_t i = 0; i < got.size(); ++i) {
    difference = std::max(difference, std::fabs(got[i] - expected[i] * scale));
    largest = std::max(largest, std::fabs(expected[i] * scale));
  }
  return difference / largest;
}

/// The levels that this processor can run.
std::vector<int> Levels() {
  std::vector<int> levels;
  for (int level = 0; level <= CpuDispatchLevel; ++level) levels.push_back(level);
  return levels;
}

template <class T>
constexpr double kTolerance = sizeof(T) == 8 ? 2e-15 : 5e-7;

// The inverse is fed the reference and not the result of Forward, so an error in one direction
// can't cancel one in the other. It is unscaled: at order 3 it must return 8 times the samples.
template <class T>
void ExpectBothWays(int order, const std::vector<double>& samples,
                    const std::vector<double>& spectrum) {
  for (const int level : Levels()) {
    SCOPED_TRACE("order " + std::to_string(order) + ", level " + std::to_string(level));
    Transformer<T> fft(level, order);
    EXPECT_LT(Error(fft.Forward({samples.begin(), samples.end()}), spectrum), kTolerance<T>);
    EXPECT_LT(Error(fft.Inverse({spectrum.begin(), spectrum.end()}), samples, std::ldexp(1, order)),
              kTolerance<T>);
  }
}

TEST(FFTAccuracy, HoldsAtEveryLevelAndOrder) {
  for (int order = 0; order <= 20; ++order) {
    // The reference depends on the samples alone, so one per order serves all levels and both
    // types.
    const auto samples = Noise<double>(size_t{1} << order);
    const auto spectrum = Spectrum(samples);
    ExpectBothWays<double>(order, samples, spectrum);
    ExpectBothWays<float>(order, samples, spectrum);
  }
}

template <class T>
class FFTTest : public testing::Test {};
using Widths = testing::Types<double, float>;
TYPED_TEST_SUITE(FFTTest, Widths);

// Compares each scaled transform with the unscaled one of the same level, so only the factor
// matters. At order 4 count is 16: flag 1 divides the forward result by 16, flag 2 the inverse
// one, and flag 4 both by 4.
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
        EXPECT_LT(Error(fft.Forward(samples), spectrum, forward), kTolerance<TypeParam>);
        EXPECT_LT(Error(fft.Inverse(samples), back, inverse), kTolerance<TypeParam>);
      }
    }
  }
}

TYPED_TEST(FFTTest, RefusesWhatItCannotDo) {
  using T = TypeParam;
  const int tooHigh = sizeof(T) == 8 ? 27 : 28;
  FFTSpec<T>* spec = nullptr;
  EXPECT_EQ(FFT(T, InitAlloc)(nullptr, -1, 3, 0), VecStatus::NullPointer);
  // A flag has to be exactly one of 1, 2, 4 and 8. Where order and flag are both bad, the rows fix
  // which is reported: 31 with flag 3 gives BadOrder, but tooHigh with flag 3 gives BadScaling, so
  // the flag comes before the limit of the precision.
  for (const auto& [order, flag, status] : {std::tuple{-1, 8, VecStatus::BadOrder},
                                            {31, 3, VecStatus::BadOrder},
                                            {tooHigh, 8, VecStatus::BadOrder},
                                            {tooHigh, 3, VecStatus::BadScaling},
                                            {4, 0, VecStatus::BadScaling},
                                            {4, 3, VecStatus::BadScaling},
                                            {4, 16, VecStatus::BadScaling}}) {
    EXPECT_EQ(FFT(T, InitAlloc)(&spec, order, flag, 0), status) << order << ", " << flag;
  }
  EXPECT_EQ(spec, nullptr);

  using Other = std::conditional_t<std::is_same_v<T, double>, float, double>;
  FFTSpec<Other>* other;
  ASSERT_EQ(FFT(Other, InitAlloc)(&other, 3, 8, 0), VecStatus::Ok);
  const auto* wrong = reinterpret_cast<const FFTSpec<T>*>(other);
  T data[8] = {};
  int32_t size;
  EXPECT_EQ(FFT(T, ForwardInPlace)(data, nullptr, nullptr), VecStatus::NullPointer);
  // Null data with a wrong spec gives WrongKind, so the kind is checked before the data.
  // GetBufferSize does it the other way round: a null size is reported before the kind.
  EXPECT_EQ(FFT(T, ForwardInPlace)(nullptr, wrong, nullptr), VecStatus::WrongKind);
  EXPECT_EQ(FFT(T, InverseInPlace)(data, wrong, nullptr), VecStatus::WrongKind);
  EXPECT_EQ(FFT(T, GetBufferSize)(wrong, &size), VecStatus::WrongKind);
  EXPECT_EQ(FFT(T, GetBufferSize)(wrong, nullptr), VecStatus::NullPointer);
  // Must refuse without releasing anything, since other is used again and properly freed below.
  EXPECT_EQ(FFT(T, Free)(const_cast<FFTSpec<T>*>(wrong)), VecStatus::WrongKind);
  EXPECT_EQ(FFT(T, Free)(nullptr), VecStatus::NullPointer);
  EXPECT_EQ(FFT(Other, ForwardInPlace)(nullptr, other, nullptr), VecStatus::NullPointer);
  EXPECT_EQ(FFT(Other, Free)(other), VecStatus::Ok);
}

/// Levels compute the smallest transforms alike, and others where they cut them alike.
TYPED_TEST(FFTTest, GivesTheSameBitsWhereLevelsAgree) {
  constexpr bool kDouble = sizeof(TypeParam) == 8;
  std::vector<std::array<int, 3>> agreements;  // order, first and last level
  // Double agrees at levels 0 to 4 up to order 5, float up to order 4; beyond that level 0 is left
  // out. Rows may overlap: order 5 of double is listed twice, which only repeats comparisons.
  for (int order = 0; order <= (kDouble ? 5 : 4); ++order) agreements.push_back({order, 0, 4});
  for (int order = 5; order <= 6; ++order) agreements.push_back({order, 1, 4});
  for (int order = 7; order <= 19; ++order) agreements.push_back({order, 2, 3});
  if (kDouble) {
    for (const int order : {10, 13}) agreements.push_back({order, 1, 4});
  } else {
    for (const int order : {7, 12, 15, 17}) agreements.push_back({order, 1, 3});
  }
  for (const auto& [order, first, last] : agreements) {
    const auto samples = Noise<TypeParam>(size_t{1} << order);
    // Set up even on a processor below this level, but run only inside the loop, which needs a
    // processor of at least first + 1. At level 2, a row of levels 1 to 4 compares 1 with 2 and
    // stops.
    Transformer<TypeParam> one(first, order, 4);
    for (int level = first + 1; level <= std::min(last, CpuDispatchLevel); ++level) {
      Transformer<TypeParam> other(level, order, 4);
      EXPECT_EQ(one.Forward(samples), other.Forward(samples)) << order << ", " << level;
      EXPECT_EQ(one.Inverse(samples), other.Inverse(samples)) << order << ", " << level;
    }
  }
}

/// Sparse input, whose spectrum is known without a transform, for orders that take the rows of a
/// long transform apart once more.
TYPED_TEST(FFTTest, CutsTheLongestTransformsTwice) {
  const int order = sizeof(TypeParam) == 8 ? 22 : 24;
  const size_t count = size_t{1} << order;
  const size_t places[] = {1, count / 2 + 77, count - 6};
  std::vector<TypeParam> samples(count);
  for (const size_t place : places) samples[place] = 1;
  Transformer<TypeParam> fft(0, order);
  const auto spectrum = fft.Forward(samples);
  // Starts at 1 because value 0 is packed differently. The odd step makes k alternate between odd
  // and even while only 512 values are checked for double and 2047 for float.
  for (size_t k = 1; k < count / 2; k += 4099) {
    std::complex<double> expected;
    for (const size_t place : places) {
      // The product stays below 2^47 and is reduced as an integer, so the angle is less than one
      // turn and loses no digits.
      expected += std::polar(1.0, -2 * std::numbers::pi * (place * k % count) / count);
    }
    ASSERT_NEAR(spectrum[2 * k], expected.real(), 10 * kTolerance<TypeParam>) << k;
    ASSERT_NEAR(spectrum[2 * k + 1], expected.imag(), 10 * kTolerance<TypeParam>) << k;
  }
  EXPECT_LT(Error(fft.Inverse(spectrum), samples, count), kTolerance<TypeParam>);
}

TYPED_TEST(FFTTest, GoesFromOneArrayToAnother) {
  using T = TypeParam;
  for (const int order : {0, 4, 6, 11, 18}) {
    const auto samples = Noise<T>(size_t{1} << order);
    for (const int level : Levels()) {
      FFTSpec<T>* spec;
      ASSERT_EQ(FFT(T, InitAlloc).levels[level](&spec, order, 4, 0), VecStatus::Ok);
      const auto expected = Transformer<T>(level, order, 4).Forward(samples);
      auto source = samples, result = std::vector<T>(samples.size());
      // Gets no buffer, while the Transformer above passed its own; the results must be equal all
      // the same. That the input survives has to be checked before InverseReal writes over it.
      FFT(T, ForwardReal).levels[level](source.data(), result.data(), spec, nullptr);
      EXPECT_EQ(source, samples) << order << ", " << level;
      EXPECT_EQ(result, expected) << order << ", " << level;
      FFT(T, InverseReal).levels[level](expected.data(), source.data(), spec, nullptr);
      EXPECT_LT(Error(source, samples), 2 * kTolerance<T>) << order << ", " << level;
      FFT(T, Free).levels[level](spec);
    }
  }
}

/// Callers keep buffers of these sizes. Orders from 16 on; below, only levels 1 to 4 need one, and
/// it holds the samples.
TEST(FFTSizes, OfBuffersAreAsCallersKnowThem) {
  struct Row {
    int order;
    int32_t size[5];
  };
  const auto check = [](const auto& operation, int sampleSize, std::initializer_list<Row> rows) {
    int32_t spec, init, buffer;
    // Covers all levels and not just those of Levels(), since sizes are asked for but no transform
    // is run. A fatal failure leaves only this lambda, so the other precision is still checked.
    for (int level = 0; level < kVecLevels; ++level) {
      for (const Row& row : rows) {
        ASSERT_EQ(operation.levels[level](row.order, 8, 0, &spec, &init, &buffer), VecStatus::Ok);
        EXPECT_EQ(buffer, row.size[level] + (row.size[level] > 0 ? 32 : 0))
            << "order " << row.order << ", level " << level;
        EXPECT_GT(spec, 0);
        EXPECT_GE(init, 0);
      }
      for (int order = 0; order < 16; ++order) {
        ASSERT_EQ(operation.levels[level](order, 8, 0, &spec, &init, &buffer), VecStatus::Ok);
        // Level 0 has sizes of its own, such as 1024 + 32 bytes at order 13 in double, and only
        // the rows check them.
        if (level == 0) continue;
        EXPECT_EQ(buffer, order < 7 ? 0 : (sampleSize << order) + 32) << order;
      }
    }
  };
  // Sizes don't grow steadily. At levels 2 to 4 order 17 takes room for all samples, 8 << 17 =
  // 1048576 bytes, but order 18 just 32768, so a buffer for a higher order may be too small for a
  // lower one.
  check(dFFTGetSpecSize, 8,
        {{11, {0, 16384, 16384, 16384, 16384}},
         {12, {0, 32768, 32768, 32768, 32768}},
         {13, {1024, 65536, 65536, 65536, 65536}},
         {16, {8192, 65536, 524288, 524288, 524288}},
         {17, {8192, 65536, 1048576, 1048576, 1048576}},
         {18, {16384, 131072, 32768, 32768, 32768}},
         {19, {32768, 262144, 65536, 65536, 65536}},
         {20, {32768, 131072, 131072, 131072, 131072}},
         {21, {32768, 262144, 262144, 262144, 262144}},
         {22, {16384, 262144, 131072, 524288, 524288}},
         {23, {16384, 262144, 262144, 262144, 262144}},
         {24, {32768, 262144, 524288, 524288, 524288}},
         {25, {32768, 262144, 1048576, 1048576, 1048576}},
         {26, {32768, 262144, 262144, 131072, 131072}}});
  check(sFFTGetSpecSize, 4,
        {{13, {0, 32768, 32768, 32768, 32768}},
         {14, {2048, 65536, 65536, 65536, 65536}},
         {16, {4096, 262144, 262144, 262144, 262144}},
         {18, {8192, 131072, 1048576, 1048576, 1048576}},
         {19, {8192, 131072, 131072, 131072, 131072}},
         {21, {32768, 524288, 524288, 131072, 131072}},
         {26, {32768, 262144, 1048576, 1048576, 1048576}},
         {27, {32768, 262144, 262144, 131072, 131072}}});
}

TEST(FFTSizes, OfSinglePrecisionSpecsAreAsCallersKnowThem) {
  // In these rows init is 0 up to order 10 and 2^order + 64 from 11 on, such as 2048 + 64 = 2112.
  const struct {
    int level, order;
    int32_t spec, init;
  } kRows[] = {{0, 5, 168, 0},       {0, 6, 448, 0},       {0, 7, 1344, 0},      {0, 10, 8960, 0},
               {0, 11, 17664, 2112}, {0, 12, 30976, 4160}, {0, 13, 53504, 8256}, {1, 4, 168, 0},
               {1, 5, 320, 0},       {4, 5, 320, 0},       {4, 7, 1344, 0}};
  for (const auto& row : kRows) {
    int32_t spec, init, buffer;
    ASSERT_EQ(sFFTGetSpecSize.levels[row.level](row.order, 1, 0, &spec, &init, &buffer),
              VecStatus::Ok);
    EXPECT_EQ(spec, row.spec) << row.order;
    EXPECT_EQ(init, row.init) << row.order;
  }
}

TEST(FFTInMemoryOfTheCaller, KeepsInsideItAtEveryAlignment) {
  constexpr uint8_t kMark = 0xA5;
  for (const int level : Levels()) {
    // Orders 0 to 14 one by one, then 19.
    for (int order = 0; order <= 19; order += order < 14 ? 1 : 5) {
      for (const int offset : {0, 1, 31}) {
        SCOPED_TRACE("order " + std::to_string(order) + ", level " + std::to_string(level));
        int32_t specSize, initSize, bufferSize;
        ASSERT_EQ(sFFTGetSpecSize.levels[level](order, 2, 0, &specSize, &initSize, &bufferSize),
                  VecStatus::Ok);
        // The extra byte at the end of each area keeps kMark unless something writes past the size
        // reported. Offsets 1 and 31 shift the start off the vector's own alignment, so the sizes
        // must already include what aligning takes. If bufferSize is 0, the pointer passed is that
        // of the mark itself.
        std::vector<uint8_t> memory(offset + specSize + 1, kMark),
            init(offset + initSize + 1, kMark);
        std::vector<uint8_t> buffer(offset + bufferSize + 1, kMark);
        sFFTSpec* spec = nullptr;
        ASSERT_EQ(sFFTInit.levels[level](&spec, order, 2, 0, memory.data() + offset,
                                         initSize > 0 ? init.data() + offset : nullptr),
                  VecStatus::Ok);
        const auto samples = Noise<float>(size_t{1} << order);
        auto data = samples;
        sFFTForwardInPlace.levels[level](data.data(), spec, buffer.data() + offset);
        sFFTInverseInPlace.levels[level](data.data(), spec, buffer.data() + offset);
        EXPECT_LT(Error(data, samples), 5e-7);
        EXPECT_EQ(memory.back(), kMark);
        EXPECT_EQ(init.back(), kMark);
        EXPECT_EQ(buffer.back(), kMark);
        EXPECT_EQ(sFFTFree.levels[level](spec), VecStatus::Ok);
        // Reads the spec once more, which works only because the memory still belongs to the
        // vector. A spec from InitAlloc must not be freed twice like this.
        EXPECT_EQ(sFFTFree.levels[level](spec), VecStatus::WrongKind);
      }
    }
  }
  sFFTSpec* spec = nullptr;
  uint8_t memory[256];
  // Order 11 needs init memory, so null is refused. Such a spec takes far more than these 256
  // bytes (17664 at level 0), so the refusal must come before any write. Order 28 with flag 3
  // gives BadOrder here, while InitAlloc reports BadScaling for the same pair.
  EXPECT_EQ(sFFTInit(&spec, 11, 1, 0, memory, nullptr), VecStatus::NullPointer);
  EXPECT_EQ(sFFTInit(&spec, 28, 3, 0, memory, nullptr), VecStatus::BadOrder);
  EXPECT_EQ(sFFTInit(&spec, 4, 3, 0, memory, nullptr), VecStatus::BadScaling);
  EXPECT_EQ(spec, nullptr);
}

/// The smallest transforms are fixed sums of products. These are the results of the formulas
/// written out one by one, zeros without their sign, as a hash over the bits.
TEST(FFTSmall, KeepsEveryBit) {
  // Widening float to double is exact, so one hash serves both types. Adding 0.0 turns -0 into 0,
  // and multiplying after each xor makes the order of the values count.
  const auto hash = [](const auto& values) {
    uint64_t result = 14695981039346656037u;
    for (const double value : values) {
      result = (result ^ std::bit_cast<uint64_t>(value + 0.0)) * 1099511628211u;
    }
    return result;
  };
  // zero only passes the type on. The values are multiples of 1/512 below 1 in size, exact in both
  // precisions: i = 0 gives (13 - 504) / 512 = -491/512.
  const auto samples = [](auto zero, int order) {
    std::vector<decltype(zero)> values;
    for (int i = 0; i < 1 << order; ++i) values.push_back(((i * 7919 + 13) % 1009 - 504) / 512.0f);
    return values;
  };
  // At order 5 levels 0 and 1 share their hashes in double but not in single precision, which
  // matches the agreements listed above. Regrouping a sum in a formula can change its rounding and
  // so the hash.
  const struct {
    int order, level;
    uint64_t doubleForward, doubleInverse, singleForward, singleInverse;
  } kRows[] = {
      {3, 0, 0x2aefce457432271e, 0xf952fe0c188a55fb, 0xd0c2f9aa881a39c5, 0xaeed4509a81a39c5},
      {4, 0, 0x455ab1c113f3d039, 0xd9b649abdb331830, 0x9734c64a60ff6465, 0x2de1d56740ff6465},
      {5, 0, 0x72b1794ef7c64f6d, 0xe62b0d151c4253eb, 0x5c3a03550d8af5a5, 0xb6db9c10d8af5a5},
      {5, 1, 0x72b1794ef7c64f6d, 0xe62b0d151c4253eb, 0x4d6fec5fcd8af5a5, 0xa35fa3184d8af5a5},
      {6, 0, 0x73347c115cac8dc0, 0xd03adfe3e6f77430, 0xa416268cc6fd0825, 0x99dcb278c6fd0825},
      {6, 1, 0x44337e86e418341d, 0x645ec0cef58271f7, 0xe14755b506fd0825, 0x719ae86726fd0825},
  };
  for (const auto& row : kRows) {
    SCOPED_TRACE("order " + std::to_string(row.order) + ", level " + std::to_string(row.level));
    Transformer<double> inDouble(row.level, row.order, 4);
    Transformer<float> inSingle(row.level, row.order, 4);
    EXPECT_EQ(hash(inDouble.Forward(samples(0.0, row.order))), row.doubleForward);
    EXPECT_EQ(hash(inDouble.Inverse(samples(0.0, row.order))), row.doubleInverse);
    EXPECT_EQ(hash(inSingle.Forward(samples(0.0f, row.order))), row.singleForward);
    EXPECT_EQ(hash(inSingle.Inverse(samples(0.0f, row.order))), row.singleInverse);
  }
}

TEST(FFTThreads, ShareOneSpec) {
  constexpr int kOrder = 13;
  dFFTSpec* spec;
  ASSERT_EQ(dFFTInitAlloc(&spec, kOrder, 1, 0), VecStatus::Ok);
  const auto samples = Noise<double>(size_t{1} << kOrder);
  auto expected = samples;
  dFFTForwardInPlace(expected.data(), spec, nullptr);
  std::vector<std::vector<double>> results(8, samples);
  {
    // A jthread joins when destroyed, so the end of this block waits for all of them before the
    // results are read. Until then results must not grow, as each thread holds a reference to one
    // element.
    std::vector<std::jthread> threads;
    for (auto& data : results) {
      threads.emplace_back([&] {
        for (int i = 0; i < 20; ++i) {
          data = samples;
          // Without a buffer, each call has to find working memory of its own and may not keep any
          // in the shared spec, or the threads would spoil each other's results.
          dFFTForwardInPlace(data.data(), spec, nullptr);
        }
      });
    }
  }
  for (const auto& data : results) EXPECT_EQ(data, expected);
  dFFTFree(spec);
}

/// A child process without any memory left must still transform with a buffer, and must say so, its
/// data untouched, without one.
TEST(FFTMemory, IsNotAskedForWithABuffer) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  GTEST_SKIP() << "Sanitizers need memory themselves.";
#endif
  // Runs in the child process that EXPECT_EXIT starts, so the limit doesn't touch other tests.
  // Codes 1 to 4 tell which step failed. _exit skips destructors and exit handlers.
  const auto starve = [] {
    constexpr int kOrder = 17;
    dFFTSpec* spec;
    int32_t size;
    if (dFFTInitAlloc.levels[1](&spec, kOrder, 1, 0) != VecStatus::Ok) _exit(1);
    dFFTGetBufferSize.levels[1](spec, &size);
    std::vector<uint8_t> buffer(size);
    const auto samples = Noise<double>(size_t{1} << kOrder);
    auto data = samples;
    const rlimit none = {0, 0};
    setrlimit(RLIMIT_AS, &none);
    // The limit stops new memory from the system, but malloc may still hold free pieces, so they
    // are used up first. volatile keeps the compiler from dropping these unused allocations, and
    // spec is merely a first value that isn't null. Once 1024 bytes are refused, the 65536 + 32
    // listed above for order 17 at level 1 can't be had either.
    for (void* volatile block = spec; block;) block = malloc(1024);
    if (dFFTForwardInPlace.levels[1](data.data(), spec, nullptr) != VecStatus::NoMemory) _exit(2);
    if (data != samples) _exit(3);
    if (dFFTForwardInPlace.levels[1](data.data(), spec, buffer.data()) != VecStatus::Ok) _exit(4);
    _exit(0);
  };
  EXPECT_EXIT(starve(), testing::ExitedWithCode(0), "");
}

}  // namespace
