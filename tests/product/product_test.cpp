// The finished library in the small host, as musicians' hosts load it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zlib.h>

#include <chrono>
#include <clocale>

#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "support/empty_home.h"

namespace host {
namespace {

using testing::Contains;
using testing::FieldsAre;
using testing::IsSupersetOf;

constexpr std::uint32_t kGain = 0, kPanorama = 1, kCrossover = 4, kDelay = 6, kNextPreset = 278;
constexpr std::size_t kParameters = 279;

std::unique_ptr<Plugin> Open(bool vst3) {
  if (vst3) return std::make_unique<Vst3Plugin>(BUNDLE);
  return std::make_unique<Vst2Plugin>(LIBRARY);
}

class Product : public testing::TestWithParam<bool> {
 protected:
  // Runs also after a test that ends early at an ASSERT, so no locale reaches the next test.
  ~Product() override { std::setlocale(LC_ALL, "C"); }

  void Play(std::vector<MidiMessage> midi = {}) {
    plugin->Start(48000, 256);
    // At 48000 Hz, 0.05 seconds are 2400 samples, so messages at 1000 and 1100 lie within the
    // sound.
    Render(*plugin, *MakeSound("silence", 48000, 0.05), BlockSizes::Equal(256), std::move(midi));
  }

  // Stands before plugin, so the home is there when the plugin is opened and goes only after it.
  EmptyHome home;
  std::unique_ptr<Plugin> plugin = Open(GetParam());
};

INSTANTIATE_TEST_SUITE_P(Through, Product, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

TEST_P(Product, TellsItsIdentityAndParameters) {
  using Lines = std::vector<std::pair<std::string, std::string>>;
  const Lines common{{"Name", "YCorvane"}, {"Vendor", "Kestova"}};
  const Lines vst2{{"ID", "ZV%%"},
                   {"Product", "YCorvane"},
                   {"Version", "1"},
                   {"Interface", "VST 2400"},
                   {"Channels", "2 in, 2 out"}};
  const Lines vst3{{"ID", "686A74797863626E5A5625255A562525"},
                   {"Kind", "Fx|Stereo"},
                   {"Version", "7.10"},
                   {"Interface", "VST 3.5.2"},
                   {"Audio buses", "Stereo In (2), Stereo Out (2)"},
                   {"Event buses", "Midi In (16)"}};
  EXPECT_THAT(plugin->Identity(), IsSupersetOf(common));
  EXPECT_THAT(plugin->Identity(), IsSupersetOf(GetParam() ? vst3 : vst2));

  const std::vector<Parameter> parameters = plugin->Parameters();
  // The VST 3 side has 131 parameters more, 410 in all. The first 279 are common to both, and the
  // comparison in the next test stops there.
  ASSERT_EQ(parameters.size(), GetParam() ? kParameters + 131 : kParameters);
  EXPECT_EQ(parameters[kGain].name, "Globals - Gain");
  EXPECT_EQ(parameters[kGain].text, "0.00 dB");
  EXPECT_EQ(parameters[kNextPreset].name, "Preset trigger - next");
}

std::string Inflate(const std::string& state) {
  // The size goes in as the room there is, 1 MiB, and comes out as the length of the text. A state
  // that needs more room fails the expectation.
  std::string text(1 << 20, 0);
  uLongf size = text.size();
  const auto from = reinterpret_cast<const Bytef*>(state.data());
  EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(text.data()), &size, from, state.size()), Z_OK);
  text.resize(size);
  return text;
}

TEST_P(Product, LoadsWhatTheOtherInterfaceSaved) {
  for (const char* language : {"C", "de_DE.UTF-8"}) {
    SCOPED_TRACE(language);
    // German writes numbers with a comma, but the state and the displayed texts must keep the
    // point in both locales. A locale that isn't installed ends the test here.
    ASSERT_NE(std::setlocale(LC_ALL, language), nullptr);
    for (const auto& [id, value] : {std::pair{kGain, 0.3}, {kCrossover, 0.5}, {kDelay, 0.123}}) {
      plugin->SetParameter(id, value);
    }
    // A call without any sound lets the plugin take in the changes before its state is read.
    plugin->Process({});
    const std::string state = plugin->GetState();
    const auto other = Open(!GetParam());
    other->SetState(state);
    EXPECT_EQ(other->GetState(), state);
    const std::vector<Parameter> here = plugin->Parameters(), there = other->Parameters();
    for (std::size_t i = 0; i < kParameters; ++i) {
      EXPECT_NEAR(there[i].value, here[i].value, 1e-6) << here[i].name;
      EXPECT_EQ(there[i].text, here[i].text) << here[i].name;
    }

    // As somebody edits it by hand.
    std::string text = Inflate(state);
    ASSERT_TRUE(text.starts_with("<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<settings "));
    // Adding 15 skips parametergain, the equals sign and the opening quote, so the replacement
    // covers just the value up to the closing quote. SetState gets plain text here, not the
    // compressed form that GetState returns, and must take both.
    const std::size_t gain = text.find("parametergain=\"") + 15;
    text.replace(gain, text.find('"', gain) - gain, "-7.25");
    plugin->SetState(text);
    EXPECT_EQ(plugin->Parameters()[kGain].text, "-7.25 dB");
    EXPECT_EQ(plugin->Parameters()[kDelay].text, here[kDelay].text);
  }
}

TEST_P(Product, IsDrivenByAnAssignedController) {
  plugin->SetState(R"(<settings ControllersEnabled="1"><Controllers>
      <Controller0 Enabled="1" Controller="7" ParameterName="Globals - Panorama"/>
    </Controllers></settings>)");
  // 0xB3 is a control change on the fourth channel. Controller 7 is assigned and its 32 becomes 32
  // / 127, about 0.252, while controller 8 is not and its 100 must have no effect.
  Play({{1000, {0xB3, 7, 32}}, {1100, {0xB3, 8, 100}}});
  EXPECT_NEAR(plugin->Parameters()[kPanorama].value, 32 / 127.0, 1e-6);
  EXPECT_THAT(plugin->TakeEdits(),
              Contains(FieldsAre(kPanorama, testing::DoubleNear(32 / 127.0, 1e-6))));
}

/// Automation asks for a preset that changes the latency. It is loaded while the host plays on.
TEST_P(Product, TellsTheHostWhatAPresetChanges) {
  home.Write("YCorvanepresets.xml",
             R"(<presets><preset name="Far" parameterCrossoverEnum="Linear-phase"/></presets>)");
  Play();
  plugin->TakeEdits();
  const auto vst2 = dynamic_cast<Vst2Plugin*>(plugin.get());
  const auto vst3 = dynamic_cast<Vst3Plugin*>(plugin.get());
  // Taken before the trigger, since starting may have caused reports too. Only the difference
  // counts below.
  const int reports = vst2 ? vst2->Requests(Vst2::HostOpcode::kIOChanged) : 0;

  plugin->SetParameter(kNextPreset, 1);
  std::vector<Edit> edits;
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  // The preset is loaded beside the rendering, so the host plays on until an edit arrives, for
  // about 20 seconds at most.
  while (edits.empty() && std::chrono::steady_clock::now() < end) {
    Render(*plugin, *MakeSound("silence", 48000, 0.05), BlockSizes::Equal(256), {});
    edits = plugin->TakeEdits();
  }
  EXPECT_EQ(plugin->Latency(), 1536);
  EXPECT_THAT(edits, Contains(FieldsAre(kCrossover, 0.5)));
  if (vst2) {
    EXPECT_EQ(vst2->Requests(Vst2::HostOpcode::kIOChanged), reports + 1);
  } else {
    // The flags must be exactly this one, so a restart for another reason fails as well.
    EXPECT_EQ(vst3->Handler().TakeRestarts(), Vst3::kLatencyChanged);
    EXPECT_EQ(vst3->Handler().StrayCalls(), 0);
  }
}

}  // namespace
}  // namespace host
