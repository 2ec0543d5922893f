#include <atomic>
#include <thread>

#include "io/xml/storable.h"
#include "plugin/test_host.h"
#include "shell/shell_fixture.h"
#include "shell/slot_morph.h"
#include "support/allocations.h"

namespace {

/// A host saves the project while the user compares slots, plays with a MIDI knob and changes the
/// up-sampling: each saved state must hold all eight slots, each with its own gain.
TEST(ShellThreads, SaveWholeStatesWhileSlotsAreSwitched) {
  TempFolder home;
  setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
  Plugin plugin;
  for (int32_t i = 0; i < 8; ++i) {
    plugin.Switch(i);
    plugin.SetGain(i / 48.0);  // full range: -24 to 24 dB
    YController& knob = plugin.midi.controllers[0];
    knob.enabled.toggle.value = true;
    knob.parameterName = "Globals - Panorama";
    knob.parameter = plugin.parameters.FindParameterByName(knob.parameterName);
  }
  plugin.midi.controllersEnabled = true;
  std::atomic<bool> done = false;
  std::thread user([&] {
    for (int32_t i = 0; i < 100; ++i) {
      plugin.Switch(i * 5 % 8);
      plugin.upsampling.variable.Set(1 + i / 10 % 2);
      plugin.UpdateUpsamplingFactor();
    }
    done = true;
  });
  std::thread audio([&] {
    std::vector<float> channel(64);
    const float* in[] = {channel.data(), channel.data()};
    float* out[] = {channel.data(), channel.data()};
    for (uint8_t i = 0; !done; ++i) {
      const uint8_t turn[4] = {0xB0, 1, static_cast<uint8_t>(i & 0x7F), 0};
      plugin.ProcessMIDIEvent(0, turn);
      plugin.ProcessBlock(in, out, 64, true);
    }
  });
  while (!done) {
    for (int32_t i = 0; i < 21; ++i) plugin.parameters.GetParameterValueName(i);
    plugin.ComputeLatency();
    YXMLItem settings("settings");
    plugin.Store(Saving(settings));
    const auto current = settings.GetRequiredAttribute("PresetIndex").ToInteger();
    for (int32_t i = 0; i < 8; ++i) {
      const YXMLItem& slot =
          i == current ? settings : settings.GetRequiredSubItem("Preset" + YString::FromInteger(i));
      EXPECT_EQ(slot.GetRequiredAttribute("parametergain").ToInteger(), i - 24);
    }
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  user.join();
  audio.join();
  unsetenv("XDG_DATA_HOME");
}

/// The settings are mixed while music plays, which shall not miss a single block.
TEST(ShellThreads, MixSlotsWithoutSkippingABlock) {
  TempFolder home;
  setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
  Plugin plugin;
  for (int32_t i = 0; i < YSlotMorph::kCorners; ++i) {
    plugin.Switch(i);
    plugin.GenerateRandomSettings(1);
  }
  std::atomic<bool> done = false;
  std::thread audio([&] {
    std::vector<float> channel(64);
    const float* in[] = {channel.data(), channel.data()};
    float* out[] = {channel.data(), channel.data()};
    while (!done) EXPECT_TRUE(plugin.ProcessBlock(in, out, 64, true));
  });
  YSlotMorph morph(plugin);
  for (int32_t i = 0; i <= 500; ++i) morph.Apply(i / 500.0, i % 50 / 50.0);
  done = true;
  audio.join();
  unsetenv("XDG_DATA_HOME");
}

/// A musician steps through presets with a key while nobody sees the editor. Reading the file takes
/// longer than a block may, and hosts must hear of the new settings from a thread that they know.
TEST(ShellThreads, LoadPresetsBesideTheSound) {
  TempFolder home;
  setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
  // Not of a derived class: its end would take away what the other thread may be calling.
  const auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YCorvane", "Kestova", YCallEffect<YCorvaneAudioEffectPlugin>, {700, 0});
  const int32_t crossover = plugin->parameters.FindParameterByName("Globals - Crossover");
  for (const double type : {0.0, 1.0}) {
    plugin->parameters.SetParameter(crossover, type);
    plugin->presetManager.SaveNewPreset("Preset");
  }
  plugin->parameters.SetParameter(crossover, 0);
  plugin->InitProcessing();
  plugin->midi.presetSwitch.enabled = true;
  plugin->midi.presetSwitch.controller = kNoteOnVelocityController;

  struct Host : TestHost {
    using TestHost::TestHost;
    void SendAutomation(int32_t, double) override { Hear(values); }
    void ReportLatency() override { Hear(reports); }
    void Hear(int& count) {
      EXPECT_EQ(std::this_thread::get_id(), audio);
      ++count;
    }
    std::thread::id audio;
    int values = 0;
  };
  const auto play = [&] {
    float channel[64] = {};
    float* const channels[] = {channel, channel};
    plugin->ProcessBlock(channels, channels, 64, true);
  };
  const auto press = [&] {
    const uint8_t key[4] = {0x90, 60, 100};
    plugin->ProcessMIDIEvent(0, key);
  };
  int allocations = 0;
  std::thread([&] {
    Host host(*plugin);
    host.audio = std::this_thread::get_id();
    play();
    // Each preset has another latency.
    const int32_t count = plugin->parameters.GetParameterCount();
    int presses = 0;
    for (int i = 0; i < 100000 && host.reports < 4; ++i) {
      const int before = g_allocations;
      if (host.values == presses * count) {
        press();
        ++presses;
      }
      play();
      allocations += g_allocations - before;
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    EXPECT_EQ(host.reports, 4);
    EXPECT_EQ(presses, 4);
  }).join();
  EXPECT_EQ(allocations, 0) << "nothing was loaded in a block";
  // A project that is opened meanwhile stays as it was saved.
  YXMLItem project("settings");
  plugin->Store(Saving(project));
  for (int i = 0; i < 20; ++i) {
    press();
    play();
    std::this_thread::sleep_for(std::chrono::microseconds(50 * i));
    plugin->Store(Loading(project));
    const uint32_t loads = plugin->settingsLoads;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(plugin->settingsLoads, loads);
  }
  // The plug-in may end with a step on its way.
  press();
  play();
  unsetenv("XDG_DATA_HOME");
}

}  // namespace
