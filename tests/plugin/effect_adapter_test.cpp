/*
 * Plays single samples through an effect inside its adapter and checks that the gain survives
 * storing and loading, and that a missing effect is reported. Initialize has to come before Play,
 * as it creates the effect and prepares it to process.
 */
#include "plugin/effect_adapter.h"

#include <gtest/gtest.h>

#include "core/exception.h"
#include "io/storable.h"
#include "plugin/test_plugin.h"
#include "support/printers.h"

namespace {

using Adapter = YAudioEffectPluginToAudioPluginAdapter;

void Initialize(Adapter& plugin) {
  plugin.Initialize("Test Plug", "Kestova", YCallEffect<TestEffect>, {700, 0});
  plugin.InitProcessing();
}

float Play(Adapter& plugin, float input) {
  const float* in[] = {&input, &input};
  float left = 0, right = 0;
  float* out[] = {&left, &right};
  plugin.ProcessBlock(in, out, 1, true);
  return left;
}

TEST(EffectAdapter, PlaysAndFindsItsStateAgain) {
  YXMLItem settings("settings");
  {
    Adapter plugin;
    Initialize(plugin);
    plugin.SetParameter(plugin.FindParameterByName("Globals - Gain"), 0.75);
    // Gain runs from -24 to 24 dB, so 0.75 means 12 dB, a factor of 3.981, and 0.1 becomes 0.3981.
    EXPECT_NEAR(Play(plugin, 0.1f), 0.3981, 1e-4);
    plugin.Store({true, settings});
  }
  Adapter plugin;
  Initialize(plugin);
  EXPECT_NEAR(Play(plugin, 0.1f), 0.1, 1e-6);
  plugin.Store({false, settings});
  EXPECT_NEAR(Play(plugin, 0.1f), 0.3981, 1e-4);
}

TEST(EffectAdapter, ReportsAnEffectThatCannotBeCreated) {
  const auto noEffect = [](void*, int64_t, YEventArguments*) -> int64_t { return 0; };
  for (const YCallbackRecord::Function function :
       {YCallbackRecord::Function(), YCallbackRecord::Function(noEffect)}) {
    Adapter plugin;
    EXPECT_THROW(plugin.Initialize("Test", "Kestova", function, {}), YException);
    EXPECT_EQ(plugin.GetEffect(), nullptr);
  }
}

}  // namespace
