// A small effect in the plug-in that real effects live in: for tests and benchmarks.
#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <functional>
#include <vector>

#include "dsp/array_queue.h"
#include "plugin/effect_plugin.h"
#include "plugin/parameters/parameters.h"

/// Multiplies by its gain and delays by its latency.
class TestEffect : public YAudioEffectPlugin {
 public:
  // These number the records, headings included, and not the parameters that SetParameter takes:
  // the gain is record 1 but parameter 0.
  enum Index { kHeading, kGain, kSteps, kShape, kActive, kBand, kWidth, kCount };

  TestEffect() {
    static constexpr const char* kShapes[] = {"Sine", "Triangle", "Caf\xE9"};
    records[kHeading] = YParameterDescription::MakeGroup("Globals");
    records[kGain] = YParameterDescription::MakeFloat("Gain", "gain", -24, 24, 0);
    records[kGain].format = "{+0.2} dB";
    // Makes the plug-in glide to a new gain and cut blocks into parts for it.
    records[kGain].flags |= kParameterInterpolated;
    records[kSteps] = YParameterDescription::MakeInteger("Steps", "steps", 0, 10, 4);
    records[kShape] = YParameterDescription::MakeEnumeration("Shape", "shape", kShapes, 1);
    records[kActive] = YParameterDescription::MakeSwitch("Active", "active", true);
    records[kBand] = YParameterDescription::MakeGroup("Band 1");
    records[kBand].group.on = &bandOn;
    records[kWidth] = YParameterDescription::MakeFloat("Width", "width1", 0, 1, 0.25);
    records[kWidth].number.law = YParameterLaw::Square;
    info.parameters = records;
  }

  // Starts each line with as many zeros as the latency, which is what delays the sound, and
  // reserves room for a whole block on top, so that ProcessBlock needn't allocate. A latency
  // changed later is reported by GetLatency at once, but delays nothing before the next set-up.
  // There are at least two lines, even for one channel.
  int32_t SetupProcessing(int32_t channels, double sampleRate, int32_t largestBlock) override {
    setups.push_back({channels, sampleRate, largestBlock});
    lines.assign(std::max(channels, 2), {});
    for (YArrayQueue<float>& line : lines) {
      line.AppendZeros(latency);
      line.Reserve(latency + largestBlock);
    }
    return 0;
  }
  // Turns decibels into a factor: 20 dB give 10, and -20 dB give 0.1.
  void UpdateProcessing() override { factor = std::pow(10, records[kGain].CurrentNumber() / 20); }
  void ProcessBlock(const ProcessingContext& context, const float* const* inputs,
                    float* const* outputs, int32_t frames) override {
    // Runs before any output is written, so the callback sees the inputs intact even if both share
    // arrays. It is called on the thread that plays.
    if (onBlock) onBlock(context, inputs, frames);
    // Goes by the number of lines, so there have to be that many input and output pointers, two
    // even for a single channel.
    for (size_t i = 0; i < lines.size(); ++i) {
      lines[i].DelayThrough(outputs[i], inputs[i], frames);
      for (int32_t k = 0; k < frames; ++k) outputs[i][k] *= static_cast<float>(factor);
    }
  }
  int32_t GetLatency() override { return latency; }
  int32_t GetTailSize() override { return tail; }

  struct Setup {
    int32_t channels;
    double sampleRate;
    int32_t largestBlock;
  };
  YParameterDescription records[kCount];
  YShared<uint8_t> bandOn = 1;
  int32_t latency = 0;
  int32_t tail = 0;
  double factor = 1;
  std::vector<Setup> setups;
  std::vector<YArrayQueue<float>> lines;
  std::function<void(const ProcessingContext&, const float* const*, int32_t)> onBlock;
};

template <int Pairs>
struct SidechainEffect : TestEffect {
  SidechainEffect() { info.inputPairs = info.maximumInputBuses = Pairs; }
};

struct TimedEffect : TestEffect {
  TimedEffect() { info.flags |= kPluginWantsTime; }
};

/// Remembers how it is asked to step through presets.
class TestPlugin : public YAudioEffectPluginToAudioPluginAdapter {
 public:
  // The effect is created while the members are initialised, because a reference has to be bound
  // there. Processing is set up after that, in the body.
  explicit TestPlugin(YCallbackRecord::Function effectInterface = YCallEffect<TestEffect>)
      : effect(Create(effectInterface)) {
    InitProcessing();
  }

  /// Plays a short block of a constant and returns what comes out on the left.
  float Play(float input = 0.1f, int frames = 1) {
    // Needs at least one frame, since the last sample is returned. What ProcessBlock returns is
    // not looked at.
    const std::vector<float> in(frames, input);
    std::vector<float> left(frames), right(frames);
    const float* inputs[4] = {in.data(), in.data()};  // and nothing in a side chain
    float* outputs[] = {left.data(), right.data()};
    ProcessBlock(inputs, outputs, frames, true);
    return left.back();
  }

  void Send(uint8_t status, uint8_t first, uint8_t second = 0) {
    const uint8_t message[4] = {status, first, second, 0};
    ProcessMIDIEvent(0, message);
  }

  bool LoadPresetByOffset(int32_t offset) override {
    steps.push_back(offset);
    return true;
  }
  // Steps at once and on the calling thread, so a test can read the list as soon as the block is
  // over.
  void LoadPresetElsewhere(int32_t offset) override { LoadPresetByOffset(offset); }

  TestEffect& effect;
  std::vector<int32_t> steps;

 private:
  // The cast needs an interface that creates a TestEffect or something derived from it.
  TestEffect& Create(YCallbackRecord::Function effectInterface) {
    Initialize("Test Plug", "Kestova", effectInterface, {700, 0});
    return static_cast<TestEffect&>(*GetEffect());
  }
};
