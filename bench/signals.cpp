// Computing a signal generator's period, as each pointer move of a drag does, and the pitch of a
// minute of sound beside aubio.

// pkg: aubio
#include <aubio/aubio.h>
#include <benchmark/benchmark.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <vector>

#include "dsp/pitch_detector.h"
#include "dsp/signalgenerator/signal_generator.h"

namespace {

void ComputeShape(benchmark::State& state, const std::function<void(YSignalGenerator&)>& set) {
  YSignalGenerator generator;
  set(generator);
  for (auto _ : state) {
    generator.ComputeShape();
    benchmark::ClobberMemory();
  }
}

BENCHMARK_CAPTURE(ComputeShape, default, [](auto&) {}) -> Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ComputeShape, harmonics, [](auto& generator) {
  generator.mode = YSignalGeneratorKind::Harmonics;
  generator.harmonics.count = 256;
}) -> Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ComputeShape, everything, [](auto& generator) {
  generator.envelopeDepth = generator.stepDepth = generator.smoothness = 0.5;
  generator.stepTypes.fill(11);
  YSignalGenerator::Operations& operations = generator.operations;
  operations.phase = operations.skew = operations.fullSkew = operations.halve = 0.5;
  operations.harmonicLevels.fill(0.1);
  operations.harmonicPhases.fill(0.3);
  operations.transformEnable = operations.amplitudeTransformEnable = true;
}) -> Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ComputeShape, slowest curve, [](auto& generator) {
  generator.envelopeDepth = 1;
  for (YEnvelopePoint& point : generator.envelope.points) {
    point.type = YEnvelopePointType::Mode3;
    point.curvature = 0.3;
  }
}) -> Unit(benchmark::kMicrosecond);

// ---- Pitch

constexpr int kRate = 44100;

/// A voice that glides over two octaves in a minute.
const std::vector<float>& Minute() {
  static const std::vector<float> samples = [] {
    std::vector<float> voice(60 * kRate);
    double phase = 0;
    for (size_t i = 0; i < voice.size(); ++i) {
      phase +=
          110 * std::exp2(2 * static_cast<double>(i) / static_cast<double>(voice.size())) / kRate;
      double sum = 0;
      for (int partial = 1; partial <= 6; ++partial) {
        sum += std::sin(2 * std::numbers::pi * partial * phase) / partial;
      }
      voice[i] = static_cast<float>(sum * 0.3);
    }
    return voice;
  }();
  return samples;
}

void DetectPitch(benchmark::State& state) {
  const std::vector<float>& voice = Minute();
  for (auto _ : state) {
    YPitchDetectorFFT detector;
    detector.Process(voice.data(), static_cast<int>(voice.size()));
    state.counters["Hz"] = detector.GetPitch();
  }
}
BENCHMARK(DetectPitch)->Unit(benchmark::kMillisecond);

void DetectPitchWithAubio(benchmark::State& state, const char* method) {
  constexpr int kFrame = 4096, kHop = 2048;
  const std::vector<float>& voice = Minute();
  for (auto _ : state) {
    aubio_pitch_t* const detector = new_aubio_pitch(method, kFrame, kHop, kRate);
    fvec_t* const input = new_fvec(kHop);
    fvec_t* const pitch = new_fvec(1);
    for (size_t i = 0; i + kHop <= voice.size(); i += kHop) {
      std::copy_n(&voice[i], kHop, input->data);
      aubio_pitch_do(detector, input, pitch);
    }
    state.counters["Hz"] = pitch->data[0];
    del_fvec(pitch);
    del_fvec(input);
    del_aubio_pitch(detector);
  }
}
BENCHMARK_CAPTURE(DetectPitchWithAubio, yinfft, "yinfft")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DetectPitchWithAubio, fcomb, "fcomb")->Unit(benchmark::kMillisecond);

}  // namespace
