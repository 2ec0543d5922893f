// Block convolution beside the same with FFTW, up-sampling stages beside libsoxr, file loading
// beside libsndfile.

// pkg: fftw3 fftw3f soxr sndfile
#include <benchmark/benchmark.h>
#include <fftw3.h>
#include <sndfile.h>
#include <soxr.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

#include "dsp/audiofile/audio_file.h"
#include "dsp/oversampling_filter.h"
#include "vector/complex.h"
#include "vector/for_width.h"

namespace {

// Compares our block convolution, doubling of the sample rate and file loading with FFTW, libsoxr
// and libsndfile. The first two feed the same block of 512 noise samples in every iteration, made
// from a fixed seed so that runs compare. Queues, overlaps and the resampler keep their state
// between iterations, as in one long stream, and filters and plans are ready before timing starts.
// The loaders get their file from SoundFile, which writes it before the loop, and remove it
// afterwards.
template <class T>
std::vector<T> Noise(int count) {
  std::mt19937 random(1);
  std::uniform_real_distribution<T> distribution(-1, 1);
  std::vector<T> noise(count);
  for (T& sample : noise) sample = distribution(random);
  return noise;
}

constexpr int kHostBlock = 512;

// ---- Block convolution ----

template <class Filter>
void Convolve(benchmark::State& state) {
  using T = std::remove_cvref_t<decltype(*Filter().Taps())>;
  Filter filter;
  filter.Design(21609, 88200, Filter::kBlock);
  filter.ComputeSpectrum();
  typename Filter::Queues queues;
  const std::vector<T> input = Noise<T>(kHostBlock);
  std::vector<T> output(kHostBlock);
  for (auto _ : state) {
    filter.Process(queues, input.data(), output.data(), kHostBlock);
    // Makes the compiler assume that the output is read, so it cannot drop the work.
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * kHostBlock);
}

/// FFTW's names for one width of numbers.
template <class T>
struct Fftw;
// FFTW has separate functions for each width, with the prefix fftwf_ for float. The template below
// finds them here through T; a third type would need its own specialisation.
template <>
struct Fftw<float> {
  using Complex = fftwf_complex;
  static constexpr auto PlanForward = fftwf_plan_dft_r2c_1d;
  static constexpr auto PlanInverse = fftwf_plan_dft_c2r_1d;
  static constexpr auto Execute = fftwf_execute;
  static constexpr auto Destroy = fftwf_destroy_plan;
};
template <>
struct Fftw<double> {
  using Complex = fftw_complex;
  static constexpr auto PlanForward = fftw_plan_dft_r2c_1d;
  static constexpr auto PlanInverse = fftw_plan_dft_c2r_1d;
  static constexpr auto Execute = fftw_execute;
  static constexpr auto Destroy = fftw_destroy_plan;
};

template <class T, int kSize>
void ConvolveWithFftw(benchmark::State& state) {
  // Half of each transform is zeros, which leaves room for the tail of the convolution. Without
  // them the tail would wrap round into the start of the block.
  constexpr int kBlock = kSize / 2;
  using Complex = typename Fftw<T>::Complex;
  alignas(64) static std::array<T, kSize> samples;
  // A real transform of kSize numbers yields kSize / 2 + 1 complex ones: 1024 gives 513 bins, so
  // 1026 numbers.
  alignas(64) static std::array<T, kSize + 2> spectrum, taps;
  alignas(64) static std::array<T, kBlock> overlap, incoming, outgoing;
  auto* const bins = reinterpret_cast<Complex*>(spectrum.data());
  // Planning with FFTW_MEASURE overwrites both arrays, so it must come before they hold anything
  // of use.
  const auto forward = Fftw<T>::PlanForward(kSize, samples.data(), bins, FFTW_MEASURE);
  const auto inverse = Fftw<T>::PlanInverse(kSize, bins, samples.data(), FFTW_MEASURE);
  taps.fill(T(0.01));
  const std::vector<T> input = Noise<T>(kHostBlock);
  std::vector<T> output(kHostBlock);
  int filled = 0;
  for (auto _ : state) {
    for (int done = 0; done < kHostBlock;) {
      // Takes what both the host's block and the transform's block still allow. For a size of 4096
      // the block is 2048, so four iterations pass for each transform, and the figure is their
      // average.
      const int run = std::min(kHostBlock - done, kBlock - filled);
      std::copy_n(&input[done], run, &incoming[filled]);
      // Reads what the last transform left, before a new one replaces it. The output is thus one
      // kBlock late.
      std::copy_n(&outgoing[filled], run, &output[done]);
      done += run;
      filled += run;
      if (filled < kBlock) continue;
      filled = 0;
      std::copy_n(incoming.data(), kBlock, samples.data());
      std::fill_n(&samples[kBlock], kBlock, T(0));
      Fftw<T>::Execute(forward);
      // Multiplies in place. The count is in complex bins, not in numbers.
      ForWidth<T>(sComplexMul, dComplexMul)(spectrum.data(), taps.data(), spectrum.data(),
                                            kSize / 2 + 1);
      Fftw<T>::Execute(inverse);
      for (int i = 0; i < kBlock; ++i) {
        // Overlap-add: the first half is completed by the tail of the block before, and the second
        // half waits for the next block.
        outgoing[i] = samples[i] + overlap[i];
        overlap[i] = samples[kBlock + i];
      }
    }
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * kHostBlock);
  Fftw<T>::Destroy(forward);
  Fftw<T>::Destroy(inverse);
}

BENCHMARK(Convolve<YShortOversamplingFilter>);
BENCHMARK(ConvolveWithFftw<float, 1024>);
BENCHMARK(Convolve<YLongOversamplingFilter>);
BENCHMARK(ConvolveWithFftw<float, 4096>);
BENCHMARK(Convolve<YCrossoverFilter>);
BENCHMARK(ConvolveWithFftw<double, 2048>);

// ---- Up-sampling by 2, from 44100 Hz: flat to 21 kHz, below −120 dB from 23 kHz ----

void UpSample(benchmark::State& state) {
  YShortOversamplingFilter filter;
  filter.Design(21609, 88200, YShortOversamplingFilter::kMaxTaps);
  filter.ComputeSpectrum(2);
  YShortOversamplingFilter::Queues queues;
  const std::vector<float> input = Noise<float>(kHostBlock);
  std::vector<float> output(2 * kHostBlock);
  for (auto _ : state) {
    filter.Up(queues, input.data(), output.data(), kHostBlock);
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * kHostBlock);
}

void UpSampleWithSoxr(benchmark::State& state) {
  soxr_quality_spec_t quality = soxr_quality_spec(SOXR_20_BITQ, 0);
  // Given as parts of half the input rate: 21 kHz is about 0.952, and 23 kHz about 1.043, just
  // above it.
  quality.passband_end = 21000 / 22050.0;
  quality.stopband_begin = 23000 / 22050.0;
  const soxr_t resampler = soxr_create(44100, 88200, 1, nullptr, nullptr, &quality, nullptr);
  const std::vector<float> input = Noise<float>(kHostBlock);
  // Twice the 1024 samples due on average, as the resampler may hold back output in one call and
  // deliver more in a later one.
  std::vector<float> output(4 * kHostBlock);
  size_t produced = 0;
  for (auto _ : state) {
    size_t used, made;
    soxr_process(resampler, input.data(), kHostBlock, &used, output.data(), output.size(), &made);
    produced += made;
    benchmark::ClobberMemory();
  }
  // Counts what came out, halved to input samples, so the items mean the same as in UpSample.
  state.SetItemsProcessed(produced / 2);
  soxr_delete(resampler);
}

BENCHMARK(UpSample);
BENCHMARK(UpSampleWithSoxr);

// ---- Files: half a minute of 16-bit stereo ----

const std::string& SoundFile(const std::string& extension) {
  // The next call overwrites this string, so callers take a copy at once.
  static std::string path;
  path = "/tmp/dsp-bench." + extension;
  const std::string command =
      "sox -D -n -r 44100 -c 2 -b 16 " + path + " synth 30 pinknoise pinknoise gain -6";
  if (std::system(command.c_str()) != 0) std::fputs("sox is missing\n", stderr);
  return path;
}

void Load(benchmark::State& state, const std::string& extension) {
  const YString path = YString::FromUTF8(SoundFile(extension));
  for (auto _ : state) {
    YAudioSampleBuffer buffer;
    LoadAudioFile(buffer, path);
    // Touching the last sample keeps the load from being optimised away; the file must not be
    // empty.
    benchmark::DoNotOptimize(buffer.Channel(1)[buffer.Length() - 1]);
  }
  std::remove(path.ToStdString().c_str());
}

void LoadWithSndfile(benchmark::State& state, const std::string& extension) {
  const std::string path = SoundFile(extension);
  for (auto _ : state) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    std::vector<float> left(info.frames), right(info.frames);
    float frames[2 * 4096];
    // Counts are in frames: 4096 stereo frames fill the 8192 floats, and 0 marks the end.
    for (int64_t at = 0, count; (count = sf_readf_float(file, frames, 4096)) > 0; at += count) {
      for (int64_t i = 0; i < count; ++i) {
        // Frame i lies at 2i and 2i + 1, which holds for two channels only.
        left[at + i] = frames[2 * i];
        right[at + i] = frames[2 * i + 1];
      }
    }
    sf_close(file);
    benchmark::DoNotOptimize(right.back());
  }
  std::remove(path.c_str());
}

// The extension becomes the benchmark's name and, as a string, its argument. The last line has no
// semicolon because each use brings its own.
#define LOAD_BENCHMARKS(extension)                                               \
  BENCHMARK_CAPTURE(Load, extension, #extension)->Unit(benchmark::kMillisecond); \
  BENCHMARK_CAPTURE(LoadWithSndfile, extension, #extension)->Unit(benchmark::kMillisecond)
LOAD_BENCHMARKS(wav);
LOAD_BENCHMARKS(aiff);
LOAD_BENCHMARKS(flac);

}  // namespace
