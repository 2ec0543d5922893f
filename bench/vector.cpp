// The operations of vector/ at each level beside public libraries: the filter beside the loops that
// SoX and SciPy run, arithmetic and extremes beside VOLK, sines beside SLEEF, copies beside memcpy.
// pkg: volk sleef
// short: /(64|1024)/(level 4|[A-Zm])
#include <benchmark/benchmark.h>
#include <volk/volk.h>

#include <immintrin.h>
#define __AVX__ 1  // Without it, SLEEF hides its functions for wide registers.
#include <sleef.h>
#undef __AVX__

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "vector/array.h"
#include "vector/functions.h"
#include "vector/iir.h"
#include "vector/memory.h"
#include "vector/statistics.h"

namespace {

/// Random numbers in aligned memory. Each array begins elsewhere within a page: a store and a later
/// load that differ by whole pages get in each other's way.
template <class T>
class Numbers {
 public:
  explicit Numbers(int count)
      : block_(VecMalloc(count * sizeof(T) + 4096), VecFree),
        data_(static_cast<T*>(block_.get()) + 48 * (made++ % 8)) {
    std::mt19937 random(1);
    std::uniform_real_distribution<T> number(-1, 1);
    std::generate_n(data_, count, [&] { return number(random); });
  }
  operator T*() const { return data_; }

 private:
  static inline int made = 0;
  std::shared_ptr<void> block_;
  T* data_;
};

/// Measures what `run` takes for `count` numbers.
template <class Run>
void Measure(const std::string& what, int count, const std::string& who, Run run) {
  benchmark::RegisterBenchmark((what + "/" + std::to_string(count) + "/" + who).c_str(),
                               [=](benchmark::State& state) {
                                 for (auto _ : state) {
                                   run();
                                   benchmark::ClobberMemory();
                                 }
                                 state.SetItemsProcessed(state.iterations() * count);
                               });
}

template <class Run>
void MeasureLevels(const std::string& what, int count, Run run) {
  for (int level = 0; level <= CpuDispatchLevel; ++level) {
    Measure(what, count, "level " + std::to_string(level), [=] { run(level); });
  }
}

constexpr double kTaps[] = {0.0002, 0.0004, 0.0002, 1, -1.96, 0.9608};

/// The direct form, as SoX runs it, but with the past in registers instead of memory.
[[gnu::noinline]] void DirectForm(const double* src, double* dst, int len, double* past) {
  double x1 = past[0], x2 = past[1], y1 = past[2], y2 = past[3];
  for (int i = 0; i < len; ++i) {
    const double x = src[i];
    const double y = x * kTaps[0] + x1 * kTaps[1] + x2 * kTaps[2] - y1 * kTaps[4] - y2 * kTaps[5];
    x2 = std::exchange(x1, x);
    y2 = std::exchange(y1, y);
    dst[i] = y;
  }
  past[0] = x1, past[1] = x2, past[2] = y1, past[3] = y2;
}

/// The transposed form, as SciPy runs it, likewise.
[[gnu::noinline]] void TransposedForm(const double* src, double* dst, int len, double* past) {
  double d0 = past[0], d1 = past[1];
  for (int i = 0; i < len; ++i) {
    const double x = src[i], y = d0 + kTaps[0] * x;
    d0 = d1 + x * kTaps[1] - y * kTaps[4];
    d1 = x * kTaps[2] - y * kTaps[5];
    dst[i] = y;
  }
  past[0] = d0, past[1] = d1;
}

void Filters() {
  for (int count : {32, 64, 128, 256, 512, 1024}) {
    const Numbers<double> src(count), dst(count);
    for (int level = 0; level <= CpuDispatchLevel; ++level) {
      IIRState* state = nullptr;
      dIIRInitBiquad.levels[level](&state, kTaps, 1, nullptr);
      const std::shared_ptr<IIRState> owner(state, dIIRFree.levels[level]);
      Measure("filter", count, "level " + std::to_string(level),
              [=] { dIIRFilter.levels[level](src, dst, count, owner.get()); });
    }
    const auto past = std::make_shared<std::array<double, 4>>();
    Measure("filter", count, "SoX's loop", [=] { DirectForm(src, dst, count, past->data()); });
    Measure("filter", count, "SciPy's loop",
            [=] { TransposedForm(src, dst, count, past->data()); });
  }
}

void Arithmetic() {
  for (int count : {64, 1024, 16384, 1 << 22}) {
    const Numbers<float> a(count), b(count), c(count);
    MeasureLevels("add", count, [=](int level) { sAdd.levels[level](a, b, c, count); });
    Measure("add", count, "VOLK", [=] { volk_32f_x2_add_32f(c, a, b, count); });
    MeasureLevels("multiply", count,
                  [=](int level) { sMulScalarInPlace.levels[level](-1, c, count); });
    Measure("multiply", count, "VOLK", [=] { volk_32f_s32f_multiply_32f(c, c, -1, count); });
    MeasureLevels("copy", count, [=](int level) { sCopy.levels[level](a, c, count); });
    Measure("copy", count, "memcpy", [=] { std::memcpy(c, a, count * sizeof(float)); });
  }
}

void Extremes() {
  for (int count : {64, 1024, 16384}) {
    const Numbers<float> a(count);
    const auto sink = std::make_shared<std::pair<float, float>>();
    const auto place = std::make_shared<uint32_t>();
    MeasureLevels("minimum and maximum", count,
                  [=](int level) { sMinMax.levels[level](a, count, &sink->first, &sink->second); });
    Measure("minimum and maximum", count, "VOLK", [=] {
      volk_32f_index_min_32u(place.get(), a, count);
      volk_32f_index_max_32u(place.get(), a, count);
    });
    MeasureLevels("place of the maximum", count, [=](int level) {
      sMaxIndex.levels[level](a, count, &sink->first, reinterpret_cast<int*>(place.get()));
    });
    Measure("place of the maximum", count, "VOLK",
            [=] { volk_32f_index_max_32u(place.get(), a, count); });
  }
}

[[gnu::target("avx2,fma")]] void SleefSinCos(const float* x, float* sines, float* cosines,
                                             int count) {
  for (int i = 0; i < count; i += 8) {
    const auto result = Sleef_sincosf8_u10avx2(_mm256_loadu_ps(x + i));
    _mm256_storeu_ps(sines + i, result.x);
    _mm256_storeu_ps(cosines + i, result.y);
  }
}

[[gnu::target("avx")]] void SleefSinCosWithoutFma(const float* x, float* sines, float* cosines,
                                                  int count) {
  for (int i = 0; i < count; i += 8) {
    const auto result = Sleef_sincosf8_u10avx(_mm256_loadu_ps(x + i));
    _mm256_storeu_ps(sines + i, result.x);
    _mm256_storeu_ps(cosines + i, result.y);
  }
}

void Sines() {
  for (int count : {64, 1024}) {
    const Numbers<float> angles(count), sines(count), cosines(count);
    sMulScalarInPlace(100, angles, count);
    MeasureLevels("sine and cosine", count,
                  [=](int level) { sSinCos_HA.levels[level](angles, sines, cosines, count); });
    if (__builtin_cpu_supports("avx")) {
      Measure("sine and cosine", count, "SLEEF with AVX",
              [=] { SleefSinCosWithoutFma(angles, sines, cosines, count); });
    }
    if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) {
      Measure("sine and cosine", count, "SLEEF with AVX2",
              [=] { SleefSinCos(angles, sines, cosines, count); });
    }
  }
}

const bool registered = (Filters(), Arithmetic(), Extremes(), Sines(), true);

}  // namespace
