// The real FFTs of every processor level beside FFTW's: real to complex, one thread, measured plan.
// pkg: fftw3 fftw3f
// short: /(4|8|11|13)/(FFTW|level 4)
#include <benchmark/benchmark.h>
#include <fftw3.h>

#include <algorithm>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "vector/fft/fft.h"

namespace {

/// Noise on a boundary of 64 bytes, where hosts put their blocks and FFTW wants its arrays.
template <class T>
std::shared_ptr<T[]> Noise(size_t count) {
  std::shared_ptr<T[]> noise(static_cast<T*>(aligned_alloc(64, (count * sizeof(T) + 63) & ~63u)),
                             free);
  std::mt19937 random(1);
  std::uniform_real_distribution<T> sample(-1, 1);
  for (size_t i = 0; i < count; ++i) noise[i] = sample(random);
  return noise;
}

template <class T>
void Ours(benchmark::State& state, int level, int order, bool forward) {
  const auto pick = [](auto inDouble, auto inSingle) {
    if constexpr (sizeof(T) == 8) {
      return inDouble;
    } else {
      return inSingle;
    }
  };
  FFTSpec<T>* spec;
  int32_t size;
  pick(dFFTInitAlloc, sFFTInitAlloc).levels[level](&spec, order, 4, 0);
  pick(dFFTGetBufferSize, sFFTGetBufferSize).levels[level](spec, &size);
  const auto buffer = Noise<float>(size / sizeof(float) + 1);
  const auto transform = forward ? pick(dFFTForwardInPlace, sFFTForwardInPlace).levels[level]
                                 : pick(dFFTInverseInPlace, sFFTInverseInPlace).levels[level];
  // In place, a short transform would wait for the result of the one before. FFTW's, which go from
  // one array to another, don't.
  std::vector<std::shared_ptr<T[]>> samples(order < 8 ? 8 : 1);
  for (auto& data : samples) data = Noise<T>(size_t{1} << order);
  // Transforms in one direction shrink the numbers, until only slow subnormal ones are left. Fresh
  // ones after a few turns cost next to nothing.
  const auto fresh = Noise<T>(size_t{1} << order);
  constexpr size_t kTurns = 4;
  size_t turn = 0;
  for (auto _ : state) {
    T* const data = samples[turn % samples.size()].get();
    if (turn < samples.size()) std::copy_n(fresh.get(), size_t{1} << order, data);
    transform(data, spec, buffer.get());
    turn = (turn + 1) % (kTurns * samples.size());
  }
  pick(dFFTFree, sFFTFree).levels[level](spec);
}

void FftwDouble(benchmark::State& state, int order, bool forward) {
  const int count = 1 << order;
  const auto real = Noise<double>(count), spectrum = Noise<double>(count + 2);
  const auto keptReal = Noise<double>(count), keptSpectrum = Noise<double>(count + 2);
  auto* complex = reinterpret_cast<fftw_complex*>(spectrum.get());
  fftw_plan plan = forward ? fftw_plan_dft_r2c_1d(count, real.get(), complex, FFTW_MEASURE)
                           : fftw_plan_dft_c2r_1d(count, complex, real.get(), FFTW_MEASURE);
  std::copy_n(keptReal.get(), count, real.get());  // Measuring has overwritten them.
  std::copy_n(keptSpectrum.get(), count + 2, spectrum.get());
  for (auto _ : state) fftw_execute(plan);
  fftw_destroy_plan(plan);
}

void FftwSingle(benchmark::State& state, int order, bool forward) {
  const int count = 1 << order;
  const auto real = Noise<float>(count), spectrum = Noise<float>(count + 2);
  const auto keptReal = Noise<float>(count), keptSpectrum = Noise<float>(count + 2);
  auto* complex = reinterpret_cast<fftwf_complex*>(spectrum.get());
  fftwf_plan plan = forward ? fftwf_plan_dft_r2c_1d(count, real.get(), complex, FFTW_MEASURE)
                            : fftwf_plan_dft_c2r_1d(count, complex, real.get(), FFTW_MEASURE);
  std::copy_n(keptReal.get(), count, real.get());
  std::copy_n(keptSpectrum.get(), count + 2, spectrum.get());
  for (auto _ : state) fftwf_execute(plan);
  fftwf_destroy_plan(plan);
}

void Register(bool inDouble, int order) {
  for (const bool forward : {true, false}) {
    const std::string name = std::string(inDouble ? "double/" : "single/") +
                             (forward ? "forward/" : "inverse/") + std::to_string(order);
    benchmark::RegisterBenchmark((name + "/FFTW").c_str(), inDouble ? FftwDouble : FftwSingle,
                                 order, forward);
    for (int level = 0; level <= CpuDispatchLevel; ++level) {
      benchmark::RegisterBenchmark((name + "/level " + std::to_string(level)).c_str(),
                                   inDouble ? Ours<double> : Ours<float>, level, order, forward);
    }
  }
}

/// First the sizes that the cross-overs and the up-sampling use.
const bool registered = [] {
  const auto used = [](bool inDouble, int order) {
    return inDouble ? order == 11 : order >= 10 && order <= 14;
  };
  for (const bool first : {true, false}) {
    for (const bool inDouble : {true, false}) {
      for (int order = 4; order <= 20; ++order) {
        if (used(inDouble, order) == first) Register(inDouble, order);
      }
    }
  }
  return true;
}();

}  // namespace
