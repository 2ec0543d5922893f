// The real FFTs of every processor level beside FFTW's: real to complex, one thread, measured plan.
// pkg: fftw3 fftw3f
#include <benchmark/benchmark.h>
#include <fftw3.h>

#include <random>
#include <vector>

#include "vector/fft/fft.h"

namespace {

template <typename T>
std::vector<T> Noise(size_t count) {
  std::mt19937 random(1);
  std::uniform_real_distribution<T> sample(-1, 1);
  std::vector<T> noise(count);
  for (T& value : noise) value = sample(random);
  return noise;
}

/// Memory on a boundary of 64 bytes, as FFTW and hosts like it.
template <typename T>
struct Samples {
  explicit Samples(int order)
      : data(static_cast<T*>(aligned_alloc(64, sizeof(T) * (size_t{1} << order) + 64))) {
    const auto noise = Noise<T>(size_t{1} << order);
    std::copy(noise.begin(), noise.end(), data);
  }
  ~Samples() { free(data); }
  T* data;
};

template <typename T>
void Ours(benchmark::State& state, int level, int order, bool forward) {
  constexpr bool kDouble = sizeof(T) == 8;
  const auto pick = [](auto d, auto s) {
    if constexpr (kDouble)
      return d;
    else
      return s;
  };
  FFTSpec<T>* spec;
  int32_t size;
  pick(dFFTInitAlloc, sFFTInitAlloc).levels[level](&spec, order, 4, 0);
  pick(dFFTGetBufferSize, sFFTGetBufferSize).levels[level](spec, &size);
  std::vector<uint8_t> buffer(size + 1);
  Samples<T> samples(order);
  const auto transform = forward ? pick(dFFTForwardInPlace, sFFTForwardInPlace).levels[level]
                                 : pick(dFFTInverseInPlace, sFFTInverseInPlace).levels[level];
  for (auto _ : state) transform(samples.data, spec, buffer.data());
  pick(dFFTFree, sFFTFree).levels[level](spec);
}

void FftwDouble(benchmark::State& state, int order, bool forward) {
  const int count = 1 << order;
  Samples<double> samples(order);
  auto* spectrum = fftw_alloc_complex(count / 2 + 1);
  auto* real = fftw_alloc_real(count);
  fftw_plan plan = forward ? fftw_plan_dft_r2c_1d(count, real, spectrum, FFTW_MEASURE)
                           : fftw_plan_dft_c2r_1d(count, spectrum, real, FFTW_MEASURE);
  std::copy(samples.data, samples.data + count, real);
  std::copy(samples.data, samples.data + count, &spectrum[0][0]);
  for (auto _ : state) fftw_execute(plan);
  fftw_destroy_plan(plan);
  fftw_free(spectrum);
  fftw_free(real);
}

void FftwSingle(benchmark::State& state, int order, bool forward) {
  const int count = 1 << order;
  Samples<float> samples(order);
  auto* spectrum = fftwf_alloc_complex(count / 2 + 1);
  auto* real = fftwf_alloc_real(count);
  fftwf_plan plan = forward ? fftwf_plan_dft_r2c_1d(count, real, spectrum, FFTW_MEASURE)
                            : fftwf_plan_dft_c2r_1d(count, spectrum, real, FFTW_MEASURE);
  std::copy(samples.data, samples.data + count, real);
  std::copy(samples.data, samples.data + count, &spectrum[0][0]);
  for (auto _ : state) fftwf_execute(plan);
  fftwf_destroy_plan(plan);
  fftwf_free(spectrum);
  fftwf_free(real);
}

void Register(const std::string& width, int order, bool forward) {
  const std::string name = width + (forward ? "/forward/" : "/inverse/") + std::to_string(order);
  const bool isDouble = width == "double";
  benchmark::RegisterBenchmark((name + "/fftw").c_str(), isDouble ? FftwDouble : FftwSingle, order,
                               forward);
  for (int level = 0; level <= CpuDispatchLevel; ++level) {
    benchmark::RegisterBenchmark((name + "/level" + std::to_string(level)).c_str(),
                                 isDouble ? Ours<double> : Ours<float>, level, order, forward);
  }
}

const bool registered = [] {
  for (int order = 4; order <= 20; ++order) {
    for (const char* width : {"double", "single"}) {
      for (const bool forward : {true, false}) Register(width, order, forward);
    }
  }
  return true;
}();

}  // namespace
