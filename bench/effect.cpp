// The stereo image processor with each type of cross-over, beside what a user would take instead:
// SoX and ffmpeg with the same four bands, and FFTW for the linear-phase convolution. "realtime"
// counts the seconds of stereo sound at 48 kHz that one second of one core brings.

// pkg: fftw3
#include <benchmark/benchmark.h>
#include <fftw3.h>
#include <sys/resource.h>

#include <array>
#include <complex>
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

#include "effect/corvane_effect.h"

namespace {

// Finds how many seconds of stereo sound one second of work handles, for the effect's cross-over
// types, a convolution with FFTW and two command-line tools. The first two run in this process on
// a constant block of noise and leave timing to the library. Tool starts other programs, measures
// their processor time and reports it by hand. All of them pass their number of frames to
// ReportRealtime, so the figures compare although the lengths of sound differ.
constexpr double kRate = 48000;

template <class T>
std::vector<T> Noise(int count) {
  std::mt19937 random(1);
  std::uniform_real_distribution<T> distribution(-0.5, 0.5);
  std::vector<T> noise(count);
  for (T& sample : noise) sample = distribution(random);
  return noise;
}

void ReportRealtime(benchmark::State& state, double frames) {
  // The library divides a rate by the measured time: 1000 blocks of 512 frames are 10.67 seconds
  // of sound, and if they take 0.1 seconds the counter shows about 107.
  state.counters["realtime"] = benchmark::Counter(frames / kRate, benchmark::Counter::kIsRate);
}

void Effect(benchmark::State& state) {
  const int type = state.range(0), block = state.range(1);
  YCorvaneAudioEffectPlugin effect;
  // Chosen before the two calls below, so that they already find the type.
  effect.info.parameters[YCorvaneAudioEffectPlugin::kCrossover].list.index = type;
  effect.SetupProcessing(2, kRate, block);
  effect.UpdateProcessing();
  const std::vector<float> left = Noise<float>(block), right = Noise<float>(block);
  std::vector<float> outLeft(block), outRight(block);
  const float* inputs[] = {left.data(), right.data()};
  float* outputs[] = {outLeft.data(), outRight.data()};
  for (auto _ : state) {
    effect.ProcessBlock({}, inputs, outputs, block);
    benchmark::ClobberMemory();
  }
  ReportRealtime(state, double(state.iterations()) * block);
}
BENCHMARK(Effect)->ArgNames({"type", "block"})->ArgsProduct({{0, 1, 2}, {64, 512}});

/// The convolution of the linear-phase type alone: four filters over two channels.
void LinearPhaseWithFFTW(benchmark::State& state) {
  constexpr int kBlock = 1024, kSize = 2 * kBlock, kBins = kBlock + 1, kFilters = 4;
  using Complex = std::complex<double>;
  double* samples = fftw_alloc_real(kSize);
  // std::complex<double> has the layout of fftw_complex, so the casts hold. Memory from FFTW is
  // aligned for its vector code and must go back through fftw_free.
  auto* input = reinterpret_cast<Complex*>(fftw_alloc_complex(kBins));
  // Apart from input, because one forward transform serves four bands while the inverse destroys
  // what it reads.
  auto* product = reinterpret_cast<Complex*>(fftw_alloc_complex(kBins));
  fftw_plan forward =
      fftw_plan_dft_r2c_1d(kSize, samples, reinterpret_cast<fftw_complex*>(input), FFTW_MEASURE);
  fftw_plan inverse =
      fftw_plan_dft_c2r_1d(kSize, reinterpret_cast<fftw_complex*>(product), samples, FFTW_MEASURE);
  const std::vector<double> noise = Noise<double>(kSize);
  // FFTW does not scale, so a round trip multiplies by 2048; this constant undoes that and lets
  // the sound pass unchanged. A real filter would cost the same.
  std::vector<Complex> filter(kBins, 1.0 / kSize);
  std::vector<double> overlap(2 * kFilters * kBlock), output(2 * kFilters * kBlock);
  for (auto _ : state) {
    for (int channel = 0; channel < 2; ++channel) {
      std::copy_n(noise.begin(), kBlock, samples);
      std::fill_n(samples + kBlock, kBlock, 0.0);
      fftw_execute(forward);
      for (int band = 0; band < kFilters; ++band) {
        for (int bin = 0; bin < kBins; ++bin) {
          const double re =
              input[bin].real() * filter[bin].real() - input[bin].imag() * filter[bin].imag();
          const double im =
              input[bin].real() * filter[bin].imag() + input[bin].imag() * filter[bin].real();
          product[bin] = {re, im};
        }
        fftw_execute(inverse);
        // Each pair of channel and band keeps its own tail: channel 1, band 2 starts at (1 * 4 +
        // 2) * 1024 = 6144.
        double* rest = &overlap[(channel * kFilters + band) * kBlock];
        double* out = &output[(channel * kFilters + band) * kBlock];
        for (int i = 0; i < kBlock; ++i) {
          out[i] = samples[i] + rest[i];
          rest[i] = samples[kBlock + i];
        }
      }
    }
    benchmark::ClobberMemory();
  }
  ReportRealtime(state, double(state.iterations()) * kBlock);
  fftw_destroy_plan(forward);
  fftw_destroy_plan(inverse);
  fftw_free(samples);
  fftw_free(input);
  fftw_free(product);
}
BENCHMARK(LinearPhaseWithFFTW);

double ChildrenSeconds() {
  rusage usage;
  // Covers only children that have ended and been waited for, which std::system does. The sum
  // grows over the whole process, so callers take differences; it holds user time, not system
  // time.
  getrusage(RUSAGE_CHILDREN, &usage);
  return usage.ru_utime.tv_sec + usage.ru_utime.tv_usec * 1e-6;
}

/// What a command's filters cost: its processor time less that of only reading the same sound.
void Tool(benchmark::State& state, const std::string& reading, const std::string& filtering) {
  constexpr int kSeconds = 120;
  const std::string file = "/tmp/ycorvane_bench.wav";
  const std::string make = "sox -q -n -r 48000 -c 2 -b 16 " + file + " synth " +
                           std::to_string(kSeconds) + " whitenoise vol 0.5 2> /dev/null";
  const auto run = [&](const std::string& command) {
    const double before = ChildrenSeconds();
    // The shell sets IN first, so the commands can name the file as $IN. The redirection covers
    // just the last command or a group in braces.
    if (std::system(("IN=" + file + "; " + command + " > /dev/null 2>&1").c_str()) != 0) {
      state.SkipWithError("the tool is missing");
    }
    return ChildrenSeconds() - before;
  };
  run(make);
  // If filtering takes 2.5 seconds and reading 0.5, the time is 2 seconds, and 120 seconds of
  // sound give a realtime of 60.
  for (auto _ : state) state.SetIterationTime(run(filtering) - run(reading));
  ReportRealtime(state, double(state.iterations()) * kSeconds * kRate);
  std::remove(file.c_str());
}
// Each band is a run of its own, and the braces send the output of all four to /dev/null. A filter
// given twice makes a fourth-order slope from two second-order ones; the all-passes give the upper
// bands the phase shift that the lower splits cause.
BENCHMARK_CAPTURE(
    Tool, SoX, "sox $IN -t f32 -",
    "{ sox $IN -t f32 - lowpass 200 lowpass 200 lowpass 2000 lowpass 2000 lowpass 10000 "
    "lowpass 10000; sox $IN -t f32 - highpass 200 highpass 200 lowpass 2000 lowpass 2000 "
    "lowpass 10000 lowpass 10000; sox $IN -t f32 - allpass 200 0.7071q highpass 2000 "
    "highpass 2000 lowpass 10000 lowpass 10000; sox $IN -t f32 - allpass 200 0.7071q "
    "allpass 2000 0.7071q highpass 10000 highpass 10000; }")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
// Three split frequencies make four bands, and amix joins them, so that each has a consumer. Both
// thread options keep the work on one thread.
BENCHMARK_CAPTURE(
    Tool, ffmpeg, "ffmpeg -threads 1 -i $IN -f null -",
    "ffmpeg -threads 1 -filter_complex_threads 1 -i $IN -filter_complex "
    "\"acrossover=split=200 2000 10000:order=4th[a][b][c][d];[a][b][c][d]amix=inputs=4\" "
    "-f null -")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace
