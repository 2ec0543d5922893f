// The plain test effect in the plug-in that real effects live in.
#pragma once

#include <gmock/gmock.h>

#include "io/storable.h"
#include "plugin/effect_adapter.h"
#include "plugin/test_plugin.h"
#include "support/empty_home.h"
#include "support/printers.h"

/// Remembers how it is asked to step through presets.
class TestAdapter : public YAudioEffectPluginToAudioPluginAdapter {
 public:
  explicit TestAdapter(YCallbackRecord::Function effectInterface = YCallEffect<TestEffect>) {
    Initialize("Test Plug", "Kestova", effectInterface, {700, 0});
    InitProcessing();
  }

  TestEffect& Effect() { return static_cast<TestEffect&>(*GetEffect()); }

  /// Plays a short block of a constant and returns what comes out on the left.
  float Play(float input = 0.1f, int frames = 1) {
    const std::vector<float> in(frames, input);
    std::vector<float> left(frames), right(frames);
    const float* inputs[] = {in.data(), in.data()};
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

  std::vector<int32_t> steps;
};

/// Writes down what it is told.
struct TestHost : YAudioPluginAdapter {
  void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
  void SendBypassAutomation(bool) override {}
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  void ReportLatency() override {}
  bool ChangeEditorSize(const YEditorSize&) override { return false; }
  std::vector<std::pair<int32_t, double>> sent;
};

class AdapterTest : public testing::Test {
 protected:
  EmptyHome home_;
};
