// Drives the small gain plug-in through both interfaces: from the plug-in's base classes over the
// binary border to the host and back.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"

namespace host {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

// Both give the same gain, so the tests below can compare the two interfaces.
std::unique_ptr<Plugin> Open(bool vst3) {
  if (vst3) return std::make_unique<Vst3Plugin>(GAIN_BUNDLE);
  return std::make_unique<Vst2Plugin>(GAIN_PLUGIN);
}

class BothInterfaces : public testing::TestWithParam<bool> {
 protected:
  void SetUp() override { plugin->Start(48000, 2048); }

  // GetParam may be used here because googletest sets the parameter before it constructs the
  // fixture.
  std::unique_ptr<Plugin> plugin = Open(GetParam());
};

INSTANTIATE_TEST_SUITE_P(Host, BothInterfaces, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

TEST_P(BothInterfaces, TellIdentityAndParameters) {
  EXPECT_THAT(plugin->Identity(), testing::Contains(std::pair("Name", "Test gain")));
  const std::vector<Parameter> parameters = plugin->Parameters();
  ASSERT_EQ(parameters.size(), 2u);
  // StartsWith leaves room for a unit behind the number.
  EXPECT_THAT(parameters[0], FieldsAre(0u, "Gain", 0.5, testing::StartsWith("100")));
  EXPECT_THAT(parameters[1], FieldsAre(1u, "Invert", 0.0, "off"));
}

TEST_P(BothInterfaces, PlayInTimeWhateverTheBlocks) {
  plugin->SetParameter(0, 0.25);
  plugin->SetParameter(1, 1);
  const Sound input = *MakeSound("noise", 48000, 0.5);
  for (const BlockSizes& sizes :
       {BlockSizes::Equal(1), BlockSizes::Equal(512), BlockSizes::Random(7)}) {
    const Sound output = Render(*plugin, input, sizes, {});
    ASSERT_EQ(output.Frames(), input.Frames());
    for (std::size_t c = 0; c < 2; ++c) {
      for (std::size_t i = 0; i < input.Frames(); ++i) {
        // 0.25 stands for half the level, and inversion makes it -0.5. Comparing equal positions
        // shows that the plug-in's 32 frames of delay have been taken out. Halving a float loses
        // nothing, so exact equality can be asked for.
        ASSERT_EQ(output.channels[c][i], input.channels[c][i] * -0.5f) << "frame " << i;
      }
    }
    // Starts afresh, so the delay holds nothing of the last round when the next block sizes are
    // tried.
    plugin->Start(48000, 2048);
  }
}

TEST_P(BothInterfaces, TakeChangesInBlocksWithoutFrames) {
  plugin->SetParameter(0, 0.75);
  // A block with no audio must still carry the change to the plug-in.
  plugin->Process({});
  EXPECT_EQ(plugin->Parameters()[0].value, 0.75);
}

TEST_P(BothInterfaces, CarryMidiAndAutomationBothWays) {
  const Sound silence = *MakeSound("silence", 48000, 0.01);
  Render(*plugin, silence, BlockSizes::Equal(100),
         {{210, {0x93, 60, 127}}, {220, {0xA3, 60, 64}}, {305, {0xB0, 7, 127}}});
  // The controller message at frame 305 carries 127, the top of its range, and so sets the gain to
  // 1. The host has to hear of it as an edit, too.
  EXPECT_EQ(plugin->Parameters()[0].value, 1);
  EXPECT_THAT(plugin->TakeEdits(), ElementsAre(FieldsAre(testing::_, 1.0)));
  const std::vector<MidiMessage> midi = plugin->TakeMidi();
  // At least two, since the controller message itself comes out again through VST 2, while for VST
  // 3 it has become a parameter change.
  ASSERT_GE(midi.size(), 2u);
  // Times count from the start of a block: frame 210 is frame 10 of the third block of 100.
  EXPECT_THAT(midi[0], FieldsAre(10, ElementsAre(0x93, 60, 127)));
  EXPECT_THAT(midi[1], FieldsAre(20, ElementsAre(0xA3, 60, 64)));
}

TEST_P(BothInterfaces, LoadEachOthersState) {
  // 0.125 fits into the six decimals of the stored text, so it can be compared exactly.
  plugin->SetParameter(0, 0.125);
  plugin->Process({});
  const std::string state = plugin->GetState();
  // The other interface, and not started: a state has to load before any sound is played.
  const auto other = Open(!GetParam());
  other->SetState(state);
  EXPECT_EQ(other->Parameters()[0].value, 0.125);
  EXPECT_EQ(other->GetState(), state);
}

TEST(Vst2Host, AnswersBeforeThePluginIsComplete) {
  Vst2Plugin plugin(GAIN_PLUGIN);
  // The plug-in asks both from its constructor, before the host has received the effect.
  EXPECT_EQ(plugin.Requests(Vst2::HostOpcode::kWantMidi), 1);
  EXPECT_EQ(plugin.Requests(Vst2::HostOpcode::kIOChanged), 1);
}

TEST(Vst2Host, FindsTheEntryUnderItsOldName) {
  const Library library(GAIN_PLUGIN);
  ASSERT_NE(library.Find<void()>("main"), nullptr);
  // Two names for one function, so the addresses must be equal.
  EXPECT_EQ(library.Find<void()>("main"), library.Find<void()>("VSTPluginMain"));
}

TEST(Vst2Effect, AnswersUnknownPlacesAndMissingPointers) {
  Vst2Plugin plugin(GAIN_PLUGIN);
  Vst2::AEffect* const effect = plugin.Effect();
  // One below the two parameters, one past them and one far beyond.
  for (const int index : {-1, 2, 1 << 30}) {
    effect->setParameter(effect, index, 1);
    EXPECT_EQ(effect->getParameter(effect, index), 0);
    // Filled beforehand, so that an empty text proves the call has written something.
    char text[8] = "old";
    plugin.Dispatch(Vst2::Opcode::kGetParameterName, index, 0, text);
    EXPECT_STREQ(text, "");
  }
  // Sends these opcodes without value or pointer. Getting through the loop is the whole check.
  for (int opcode = 2; opcode < 80; ++opcode) plugin.Dispatch(opcode);

  EXPECT_EQ(plugin.Dispatch(Vst2::Opcode::kGetVstVersion), 2400);
  EXPECT_EQ(plugin.Dispatch(Vst2::Opcode::kIdentify), 0x4E764566);
  EXPECT_EQ(plugin.Dispatch(Vst2::Opcode::kGetCurrentMidiProgram), -1);
  // Both start out non-null, so the nulls below can come just from the call. The first address
  // travels in the integer argument.
  void* input = effect;
  void* output = effect;
  EXPECT_EQ(plugin.Dispatch(Vst2::Opcode::kGetSpeakerArrangement, 0,
                            reinterpret_cast<std::int64_t>(&input), &output),
            0);
  EXPECT_EQ(input, nullptr);
  EXPECT_EQ(output, nullptr);
}

TEST(Vst3Effect, IsOneObjectBehindAllInterfaces) {
  Vst3Plugin plugin(GAIN_BUNDLE);
  const auto mapping = Vst3::query<Vst3::IMidiMapping>(plugin.Processor());
  ASSERT_TRUE(mapping);
  const auto root = Vst3::query<Vst3::FUnknown>(mapping.get());
  // Asking any interface for FUnknown must give the same pointer, which is how a host tells that
  // two interfaces belong to one object.
  EXPECT_EQ(root.get(), Vst3::query<Vst3::FUnknown>(plugin.Controller()).get());
  // Holds for a shared count in whichever order the two calls run. From 5, addRef gives 6 and
  // release then 5; the other way round, release gives 4 and addRef 5.
  EXPECT_EQ(plugin.Component()->addRef(), plugin.Controller()->release() + 1);
  EXPECT_FALSE(Vst3::query<Vst3::IPlugView>(root.get()));

  // It holds the handler until another takes its place.
  EXPECT_EQ(plugin.Handler().References(), 1u);
  plugin.Controller()->setComponentHandler(nullptr);
  EXPECT_EQ(plugin.Handler().References(), 0u);
}

TEST(Vst3Effect, ConvertsAndKeepsTheHostsValues) {
  Vst3Plugin plugin(GAIN_BUNDLE);
  Vst3::IEditController& controller = *plugin.Controller();
  EXPECT_EQ(controller.normalizedParamToPlain(0, 0.3), 0.3);
  // The switch has no values in between: 0.49 still means off.
  EXPECT_EQ(controller.normalizedParamToPlain(1, 0.49), 0);
  EXPECT_EQ(controller.normalizedParamToPlain(1, 1), 1);
  EXPECT_EQ(controller.setParamNormalized(0, 0.9), Vst3::kResultOk);
  // The plug-in reads this from the values that its process method writes, so setting the
  // parameter in the controller leaves it at 0.5.
  EXPECT_EQ(controller.getParamNormalized(0), 0.5) << "only a block changes the sound";
  EXPECT_EQ(controller.setParamNormalized(99, 0.9), Vst3::kInvalidArgument);

  Vst3::ProcessSetup setup{Vst3::kRealtime, Vst3::kSample64, 64, 48000};
  // The plug-in works on 32-bit buffers, so 64-bit samples are refused.
  EXPECT_EQ(plugin.Processor()->setupProcessing(&setup), Vst3::kResultFalse);
  // A second initialize succeeds, but must not add the parameters again.
  EXPECT_EQ(plugin.Component()->initialize(nullptr), Vst3::kResultOk);
  EXPECT_EQ(controller.getParameterCount(), 2);
}

TEST(Vst3Factory, OutlivesItsReferences) {
  const Library library(GAIN_PLUGIN);
  const auto get = library.Find<Vst3::IPluginFactory*()>("GetPluginFactory");
  Vst3::IPluginFactory* const first = get();
  // The count falls to 0, yet the factory is a static object, so the next call gives the same
  // address.
  EXPECT_EQ(first->release(), 0u);
  // adopt takes over the reference that the call has already counted.
  const auto again = Vst3::Ref<Vst3::IPluginFactory>::adopt(get());
  EXPECT_EQ(again.get(), first);

  const auto wide = Vst3::query<Vst3::IPluginFactory3>(again.get());
  Vst3::PClassInfoW info{};
  ASSERT_EQ(wide->getClassInfoUnicode(0, &info), Vst3::kResultOk);
  EXPECT_EQ(std::u16string_view(info.name), u"Test gain");
  // There is one class, so index 1 is just past the end.
  EXPECT_EQ(wide->getClassInfoUnicode(1, &info), Vst3::kInvalidArgument);
  // Starts out non-null to show that a failed creation clears it.
  void* object = &info;
  EXPECT_EQ(wide->createInstance("no such class!!", Vst3::IComponent::iid.bytes, &object),
            Vst3::kNoInterface);
  EXPECT_EQ(object, nullptr);
}

}  // namespace
}  // namespace host
