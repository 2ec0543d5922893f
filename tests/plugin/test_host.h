#pragma once

#include <gtest/gtest.h>

#include <thread>
#include <utility>
#include <vector>

#include "plugin/audio_plugin.h"

/// Writes down what the plug-in tells its host.
class TestHost : public YAudioPluginAdapter {
 public:
  explicit TestHost(YAudioPlugin& plugin) : plugin_(plugin) { plugin.host = this; }
  ~TestHost() { plugin_.host = nullptr; }

  void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
  void BeginEdit(int32_t index) override { begun.push_back(index); }
  void EndEdit(int32_t index) override { ended.push_back(index); }
  void SendBypassAutomation(bool) override {}
  void ReportChange() override { ++changes; }
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  void ReportLatency() override {
    ++reports;
    // Hosts may wait here for another thread of theirs, which wants something of the plug-in.
    std::thread([&] { EXPECT_TRUE(YTryLocker(plugin_.setupLock)); }).join();
  }
  bool ChangeEditorSize(const YEditorSize&) override { return false; }

  std::vector<std::pair<int32_t, double>> sent;
  std::vector<int32_t> begun, ended;
  int reports = 0;
  int changes = 0;

 protected:
  YAudioPlugin& plugin_;
};
