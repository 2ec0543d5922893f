// A small effect, and a plug-in around it as the real one is built: for tests and benchmarks.
#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <functional>
#include <vector>

#include "dsp/array_queue.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters.h"
#include "plugin/plugin.h"

/// Multiplies by its gain and delays by its latency.
class TestEffect : public YAudioEffectPlugin {
 public:
  enum Index { kHeading, kGain, kSteps, kShape, kActive, kBand, kWidth, kCount };

  TestEffect() {
    static constexpr const char* kShapes[] = {"Sine", "Triangle", "Caf\xE9"};
    records[kHeading] = YParameterDescription::MakeGroup("Globals");
    records[kGain] = YParameterDescription::MakeFloat("Gain", "gain", -24, 24, 0);
    records[kGain].format = "{+0.2} dB";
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

  int32_t SetupProcessing(int32_t channels, double sampleRate, int32_t largestBlock) override {
    setups.push_back({channels, sampleRate, largestBlock});
    lines.assign(std::max(channels, 2), {});
    for (YArrayQueue<float>& line : lines) {
      line.AppendZeros(latency);
      line.Reserve(latency + largestBlock);
    }
    return 0;
  }
  void UpdateProcessing() override { factor = std::pow(10, records[kGain].CurrentNumber() / 20); }
  void ProcessBlock(const ProcessingContext& context, const float* const* inputs,
                    float* const* outputs, int32_t frames) override {
    if (onBlock) onBlock(context, inputs, frames);
    for (size_t i = 0; i < lines.size(); ++i) {
      lines[i].DelayThrough(outputs[i], inputs[i], frames);
      for (int32_t k = 0; k < frames; ++k) outputs[i][k] *= static_cast<float>(factor);
    }
  }
  int32_t GetLatency() override { return latency; }

  struct Setup {
    int32_t channels;
    double sampleRate;
    int32_t largestBlock;
  };
  YParameterDescription records[kCount];
  YShared<uint8_t> bandOn = 1;
  int32_t latency = 0;
  double factor = 1;
  std::vector<Setup> setups;
  std::vector<YArrayQueue<float>> lines;
  std::function<void(const ProcessingContext&, const float* const*, int32_t)> onBlock;
};

class TestPlugin : public YAudioPlugin {
 public:
  explicit TestPlugin(int32_t groups = 1) {
    productName = "Test Plug";
    for (int32_t i = 0; i < groups; ++i) {
      inputNames.insert(inputNames.end(), {"In L", "In R"});
    }
    outputNames = {"Out L", "Out R"};
    CreateParameters(effect);
    BuildParameterTable();
  }
  ~TestPlugin() override { ClearAutomationAdapters(); }

  void InitProcessing() override {
    const AllLocks locks(*this);
    YAudioPlugin::InitProcessing();
    effect.SetupProcessing(std::max(GetEffectInputCount(), 2), GetInnerSampleRate(),
                           GetMaximumInnerBlockSize());
    effect.UpdateProcessing();
    effect.ApplyParameterValues();
    UpdateDelays();
  }
  // The effect always gets two channels.
  int32_t GetEffectInputCount() const override {
    return AtLeastTwo(YAudioPlugin::GetEffectInputCount());
  }
  int32_t GetEffectOutputCount() const override {
    return AtLeastTwo(YAudioPlugin::GetEffectOutputCount());
  }
  int32_t GetInputChannelCount() const override {
    return AtLeastTwo(YAudioPlugin::GetInputChannelCount());
  }
  int32_t GetOutputChannelCount() const override {
    return AtLeastTwo(YAudioPlugin::GetOutputChannelCount());
  }
  int32_t GetEffectLatency() override { return effect.GetLatency(); }
  int32_t GetEffectTail() override { return tail; }

  void BeforeProcessing(const float* const*, float* const*, int32_t, bool) override {
    maximumSubBlock = largestPart;
    interpolationSubBlock = glidingPart;
  }
  void Process(const float* const* inputs, float* const* outputs, int32_t frames) override {
    GetTimeInfo(context);
    if (effect.info.updatePending.exchange(false)) effect.UpdateProcessing();
    effect.ProcessBlock(context, inputs, outputs, frames);
  }

  TestEffect effect;
  YAudioEffectPlugin::ProcessingContext context;
  int32_t tail = 0;
  int32_t largestPart = std::numeric_limits<int32_t>::max();
  int32_t glidingPart = 256;

 private:
  static int32_t AtLeastTwo(int32_t count) { return std::max(count, 2); }
};
