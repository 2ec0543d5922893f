#include <thread>

#include "plugin/plugin_fixture.h"

namespace {

/// Loads a stored state when it is asked for a preset.
struct PresetPlugin : TestPlugin {
  PresetPlugin() { Store(Saving(preset)); }
  bool LoadPresetByOffset(int32_t) override {
    StoreSettings(Loading(preset));
    ++loads;
    return true;
  }
  YXMLItem preset{"preset"};
  int loads = 0;
};

TEST(EffectAdapterThreads, StepThroughPresetsWhileHostAndEditorWork) {
  EmptyHome home;
  PresetPlugin plugin;
  plugin.rendersOffline = true;  // only then the blocks load presets
  plugin.midi.controllersEnabled = true;
  plugin.midi.presetSwitch.enabled = true;
  std::atomic<bool> playing = true;
  std::thread audio([&] {
    for (int i = 0; i < 3000; ++i) {
      plugin.Send(0xB0, 0, i % 8 ? 0 : 127);
      plugin.Send(0xB0, 1, i % 128);
      plugin.Play(0.1f, 64);
    }
    playing = false;
  });
  std::thread editor([&] {
    while (playing) {
      const YLocker opening(plugin.editorLock);
      std::this_thread::yield();
      const YLocker effect(*plugin.GetEffect()->lock);
    }
  });
  for (int i = 0; playing; ++i) {
    YXMLItem settings("settings");
    plugin.Store(Saving(settings));
    if (i % 3 == 0) plugin.Store(Loading(settings));
    if (i % 3 == 1) plugin.GenerateRandomSettings(0.5);
    plugin.parameters.SetParameter(plugin.parameters.GetParameterCount() - 1, i % 2);
    std::this_thread::sleep_for(std::chrono::microseconds(100));
  }
  audio.join();
  editor.join();
  // So far every step may have met a busy editor, or one back may have undone one forward.
  plugin.Play(0.1f, 64);
  plugin.Send(0xB0, 0, 0);
  plugin.Send(0xB0, 0, 127);
  plugin.Play(0.1f, 64);
  EXPECT_GT(plugin.loads, 0);
}

}  // namespace
