// What the plug-in adds to its effect: creating an instance, its state, the block entry alone,
// up-sampling beside libsoxr, loudness matching beside libebur128.

// pkg: soxr libebur128
#include <benchmark/benchmark.h>
#include <ebur128.h>
#include <soxr.h>

#include <random>
#include <vector>

#include "dsp/loudness_matcher.h"
#include "dsp/upsampler.h"
#include "effect/effect_interface.h"
#include "io/xml/storable.h"
#include "plugin/effect_plugin.h"
#include "plugin/test_plugin.h"
#include "support/empty_home.h"

namespace {

// Measures the plug-in layer around an effect, and two of its signal stages beside public
// libraries. The instance and state benchmarks run the whole product, while the block entry wraps
// an effect whose Process is empty, so only the surrounding work is left. The audio benchmarks
// share Signal for their buffers and set up their processors before the loop. They report frames
// through CountFrames, which makes different block sizes comparable.
constexpr double kRate = 48000;

// Two channels of noise from a fixed seed, so each run gets the same samples.
struct Signal {
  explicit Signal(int frames) : left(frames), right(frames) {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> value(-0.5f, 0.5f);
    for (int i = 0; i < frames; ++i) {
      left[i] = value(random);
      right[i] = value(random);
    }
  }
  std::vector<float> left, right;
  // Points into the vectors above, so it must be declared after them. A copy of a Signal would
  // still point to the buffers of its source, so pass it by reference.
  float* channels[2] = {left.data(), right.data()};
};

void CountFrames(benchmark::State& state, int frames) {
  // Turns the rate into frames per second. 1000 turns of 512 frames are 512,000 items, or about
  // 10.7 seconds of sound at 48 kHz.
  state.SetItemsProcessed(state.iterations() * frames);
}

// ---- The product's effect in its plug-in, as hosts create, save and load it

struct Product : YAudioEffectPluginToAudioPluginAdapter {
  Product() { Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, {700, 0}); }
};

void CreateInstance(benchmark::State& state) {
  // Must outlive the product, so it comes first.
  const EmptyHome home;
  for (auto _ : state) Product product;
}
BENCHMARK(CreateInstance);

void StoreState(benchmark::State& state) {
  const EmptyHome home;
  Product product;
  for (auto _ : state) {
    // A new item for each turn, so each one stores into an empty element.
    YXMLItem settings("settings");
    product.Store(Saving(settings));
  }
}
BENCHMARK(StoreState);

void LoadState(benchmark::State& state) {
  const EmptyHome home;
  Product product;
  YXMLItem settings("settings");
  product.Store(Saving(settings));
  // Store works in both directions, and the wrapper around the item chooses which. The settings
  // come from this same product, so they fit it.
  for (auto _ : state) product.Store(Loading(settings));
}
BENCHMARK(LoadState);

// ---- The block entry with everything off, around an effect that does nothing

void BlockEntry(benchmark::State& state) {
  const EmptyHome home;
  struct Plugin : TestPlugin {
    void Process(const float* const*, float* const*, int32_t) override {}
  } plugin;
  const int frames = static_cast<int>(state.range(0));
  Signal input(frames), output(frames);
  // The size is announced before InitProcessing, and each block then has exactly this size.
  plugin.SetMaximumBlockSize(frames);
  plugin.InitProcessing();
  for (auto _ : state) {
    plugin.ProcessBlock(input.channels, output.channels, frames, true);
    benchmark::ClobberMemory();
  }
  CountFrames(state, frames);
}
BENCHMARK(BlockEntry)->Arg(32)->Arg(64)->Arg(256)->Arg(1024);

// ---- Stereo up to the effect's rate and down again

void Upsampler(benchmark::State& state) {
  constexpr int kFrames = 512;
  const int factor = static_cast<int>(state.range(0));
  YUpsampler upsampler;
  upsampler.Setup(factor, state.range(1), kRate, 2, kFrames);
  Signal input(kFrames), output(kFrames);
  for (auto _ : state) {
    // The channels go through one after the other. Both directions are given the frame count at
    // the outer rate, not the multiplied one. Nothing works on the up-sampled signal, so the time
    // is that of the conversions.
    for (int i = 0; i < 2; ++i) {
      upsampler.Up(i, input.channels[i], kFrames);
      upsampler.GetOutput(i, kFrames);
      upsampler.Down(i, output.channels[i], kFrames);
    }
    benchmark::ClobberMemory();
  }
  CountFrames(state, kFrames);
}
// Runs all four pairs of factor and quality.
BENCHMARK(Upsampler)->ArgNames({"factor", "hq"})->ArgsProduct({{2, 4}, {0, 1}});

void Soxr(benchmark::State& state) {
  constexpr int kFrames = 512;
  const int factor = static_cast<int>(state.range(0));
  // As steep and as deep as the high quality is.
  soxr_quality_spec_t quality = soxr_quality_spec(SOXR_20_BITQ, 0);
  // soxr takes band edges as fractions of half the sample rate. These are written for 44.1 kHz and
  // come to about 0.952 and 1.043.
  quality.passband_end = 21000 / 22050.0;
  quality.stopband_begin = 23000 / 22050.0;
  // The split format takes one pointer per channel, as Signal::channels has them.
  const soxr_io_spec_t format = soxr_io_spec(SOXR_FLOAT32_S, SOXR_FLOAT32_S);
  soxr_t up = soxr_create(1, factor, 2, nullptr, &format, &quality, nullptr);
  soxr_t down = soxr_create(factor, 1, 2, nullptr, &format, &quality, nullptr);
  // soxr buffers internally and may return more frames in one call than in another. So there is
  // room for twice the average: with factor 4, 4096 frames instead of 2048.
  Signal input(kFrames), inner(2 * kFrames * factor), output(2 * kFrames);
  for (auto _ : state) {
    size_t used, made;
    soxr_process(up, input.channels, kFrames, &used, inner.channels, inner.left.size(), &made);
    // The first made is passed by value and is the count that the up-sampler has just delivered.
    // The call then overwrites it through the pointer with its own count.
    soxr_process(down, inner.channels, made, &used, output.channels, output.left.size(), &made);
    benchmark::ClobberMemory();
  }
  soxr_delete(up);
  soxr_delete(down);
  CountFrames(state, kFrames);
}
BENCHMARK(Soxr)->ArgName("factor")->Arg(2)->Arg(4);

// ---- Measuring input and output, and bringing the output to the input's level

void LoudnessMatcher(benchmark::State& state) {
  const int frames = static_cast<int>(state.range(0));
  YLoudnessMatcher matcher;
  matcher.Setup(kRate, 2, 0, frames, 0.4);
  matcher.Turn(true);
  Signal input(frames), output(frames);
  for (auto _ : state) {
    // The input is measured before the output of the same block is matched to it.
    matcher.MeasureInput(input.channels, 2, frames);
    matcher.MatchOutput(output.channels, 2, frames);
    benchmark::ClobberMemory();
  }
  CountFrames(state, frames);
}
BENCHMARK(LoudnessMatcher)->Arg(64)->Arg(512);

void Ebur128(benchmark::State& state) {
  const int frames = static_cast<int>(state.range(0));
  ebur128_state* input = ebur128_init(2, kRate, EBUR128_MODE_M);
  // Momentary loudness covers the last 400 ms. There is one state for each side, as the matcher
  // too measures input and output.
  ebur128_state* output = ebur128_init(2, kRate, EBUR128_MODE_M);
  // The left vector alone serves as interleaved stereo, so it needs two samples per frame: 128 for
  // 64 frames.
  const Signal noise(2 * frames);  // any interleaved stereo will do
  double loudness = 0;
  for (auto _ : state) {
    for (ebur128_state* side : {input, output}) {
      ebur128_add_frames_float(side, noise.left.data(), frames);
      ebur128_loudness_momentary(side, &loudness);
    }
    benchmark::DoNotOptimize(loudness);
  }
  // Takes the address of the pointer, because it also sets the pointer to null.
  ebur128_destroy(&input);
  ebur128_destroy(&output);
  CountFrames(state, frames);
}
BENCHMARK(Ebur128)->Arg(64)->Arg(512);

}  // namespace
