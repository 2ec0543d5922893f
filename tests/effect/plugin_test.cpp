// The effect as hosts get it: inside its plug-in.
#include <gtest/gtest.h>

#include <cmath>

#include "effect/effect_interface.h"
#include "io/xml/storable.h"
#include "plugin/effect_plugin.h"
#include "plugin/test_host.h"
#include "support/empty_home.h"
#include "support/printers.h"

namespace {

class CorvanePlugin : public testing::Test {
 protected:
  struct Plugin : YAudioEffectPluginToAudioPluginAdapter {
    Plugin() {
      Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, {700, 0});
      SetMaximumBlockSize(kFrames);
      InitProcessing();
    }
  };

  static constexpr int kFrames = 512;

  /// How far apart left and right are after a few blocks of a wide tone.
  static double MeasureWidth(YAudioPlugin& plugin) {
    float left[kFrames], right[kFrames];
    const float* in[] = {left, right};
    float* out[] = {left, right};
    double width = 0;
    for (int block = 0; block < 8; ++block) {
      for (int i = 0; i < kFrames; ++i) {
        const double phase = 0.05 * (block * kFrames + i);
        left[i] = static_cast<float>(0.3 * std::sin(phase));
        right[i] = static_cast<float>(0.3 * std::cos(phase));
      }
      EXPECT_TRUE(plugin.ProcessBlock(in, out, kFrames, true));
      width = 0;
      for (int i = 0; i < kFrames; ++i) width += std::abs(left[i] - right[i]) / kFrames;
    }
    return width;
  }

  EmptyHome home_;
};

TEST_F(CorvanePlugin, ShowsItsParametersInTheirPlaces) {
  Plugin plugin;
  EXPECT_EQ(plugin.GetParameterCount(), 279);
  const struct {
    int32_t index;
    YString id;
  } places[] = {{0, "Globals - Gain"},
                {20, "High - Exciter"},
                {21, "MIDI controllers - Controller 1 Enabled"},
                {180, "MIDI controllers - Controller 32 Invert"},
                {181, "MIDI note controllers - Note controller 1 Enabled"},
                {276, "MIDI note controllers - Note controller 32 MaxValue"},
                {277, "Preset trigger - previous"},
                {278, "Preset trigger - next"}};
  for (const auto& [index, id] : places) EXPECT_EQ(plugin.GetParameterID(index), id);
}

TEST_F(CorvanePlugin, SoundsAsItsStateSays) {
  YXMLItem settings("settings");
  double wide = 0;
  {
    Plugin plugin;
    const double before = MeasureWidth(plugin);
    plugin.SetParameter(plugin.FindParameterIndexByID("Globals - Widening"), 1);
    wide = MeasureWidth(plugin);
    EXPECT_NEAR(wide / before, 3, 0.05);
    plugin.Store(Saving(settings));
  }
  Plugin plugin;
  plugin.Store(Loading(settings));
  EXPECT_NEAR(MeasureWidth(plugin), wide, 1e-6);
}

TEST_F(CorvanePlugin, ReportsTheLatencyOfItsCrossoverWithTheNextSetUp) {
  Plugin plugin;
  const TestHost host(plugin);
  plugin.SetParameter(plugin.FindParameterIndexByID("Globals - Crossover"), 0.5);
  MeasureWidth(plugin);
  EXPECT_EQ(host.reports, 0);
  plugin.InitProcessing();
  EXPECT_EQ(host.reports, 1);
  EXPECT_EQ(plugin.ComputeLatency(), 1536);
  plugin.SetUpsamplingFactor(2);
  EXPECT_EQ(plugin.ComputeLatency(), 768 + 768);
  EXPECT_EQ(plugin.GetTailSamples(), 8192 / 2 + 16384);
}

}  // namespace
