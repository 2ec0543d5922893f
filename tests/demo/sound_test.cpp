// The demonstration plug-in in a host: its generator and its envelope sound.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "support/empty_home.h"

namespace host {
namespace {

std::unique_ptr<Plugin> Open(bool vst3) {
  if (vst3) return std::make_unique<Vst3Plugin>(BUNDLE);
  return std::make_unique<Vst2Plugin>(LIBRARY);
}

class DemoSound : public testing::TestWithParam<bool> {
 protected:
  void Set(const std::string& name, double value) {
    const auto parameters = plugin->Parameters();
    const auto found = std::ranges::find(parameters, name, &Parameter::name);
    // A failed assertion leaves only Set; the test itself goes on.
    ASSERT_NE(found, parameters.end()) << name;
    plugin->SetParameter(found->id, value);
    // VST3 hands parameter changes over with a process call, so an empty one follows.
    plugin->Process({});
  }
  /// What half a second of a level becomes, once the parameters have stopped gliding.
  static std::vector<float> Play(Plugin& plugin, float level) {
    constexpr int kRate = 48000, kGlide = kRate / 10;
    plugin.Start(kRate, 256);
    Sound sound{kRate, {}};
    for (auto& channel : sound.channels) channel.assign(kRate / 2 + kGlide, level);
    // The result replaces the input in sound, which keeps the reference valid. Of its 28800
    // samples the first 4800 are cut and 24000 remain.
    auto& heard = (sound = Render(plugin, sound, BlockSizes::Equal(256), {})).channels[0];
    return {heard.begin() + kGlide, heard.end()};
  }

  // Declared before the plug-in, so that it is made first and destroyed last.
  const EmptyHome home;
  const std::unique_ptr<Plugin> plugin = Open(GetParam());
};

INSTANTIATE_TEST_SUITE_P(Through, DemoSound, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

TEST_P(DemoSound, FollowsEnvelopeAndGenerator) {
  using testing::Each;
  using testing::FloatNear;
  // Without depth only the envelope counts: its second point gives a level of 0.25 a gain of 1 and
  // later of 0.5, hence 0.125.
  Set("Swing - Depth", 0);
  EXPECT_THAT(Play(*plugin, 0.25f), Each(FloatNear(0.25f, 1e-6f)));
  Set("Levels - Point 2 Y", 0.5);
  EXPECT_THAT(Play(*plugin, 0.25f), Each(FloatNear(0.125f, 1e-6f)));

  Set("Swing - Depth", 1);  // at two hertz, so there is one whole swing
  const std::vector<float> swing = Play(*plugin, 0.25f);
  const auto [least, most] = std::ranges::minmax(swing);
  // At full depth the swing takes the gain from 0.5 down to 0, so the output lies between 0 and
  // 0.25 * 0.5 = 0.125.
  EXPECT_NEAR(least, 0, 1e-4);
  EXPECT_NEAR(most, 0.125, 1e-4);
  Set("Swing - Shape - Shape", 0);
  EXPECT_NE(Play(*plugin, 0.25f), swing);

  const auto other = Open(!GetParam());
  // A state saved through one plug-in format has to load in the other, and both swings must start
  // at the same place for the samples to be equal.
  other->SetState(plugin->GetState());
  EXPECT_EQ(Play(*other, 0.25f), Play(*plugin, 0.25f));
}

}  // namespace
}  // namespace host
