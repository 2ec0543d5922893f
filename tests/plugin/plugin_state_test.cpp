/*
 * Checks how a plugin's state goes to XML and back, through the one method Store, whose argument
 * decides between saving and loading. The fixture wraps both directions: Load parses text into the
 * plugin, and Store and Stored show what it would write now. Rows for MIDI controllers and notes
 * are changed directly through references into the plugin. The tests cover a full round trip,
 * leaving out defaults, input in older forms, and defaults of the user that new plugins start
 * with.
 */
#include "io/files/memory_stream.h"
#include "library/module.h"
#include "plugin/plugin_fixture.h"

namespace {

/// Takes single quotes for double ones.
YXMLItem Parse(std::string text) {
  std::replace(text.begin(), text.end(), '\'', '"');
  YMemoryStream stream;
  // The stream reads from the buffer of the text, which therefore has to live until loading is
  // done.
  stream.Attach(text.data(), text.size());
  YXMLItem item;
  item.LoadFromStream(stream);
  return item;
}

/// The attributes of an element, as they stand in a file.
std::string Attributes(const YXMLItem& item) {
  std::string text;
  // Takes the element's own attributes in stored order, with a space after each one. Elements
  // inside it are left out, so the tests look those up separately.
  for (const YAttribute& attribute : item.GetAttributes()) {
    text += attribute.name.ToStdString() + "=" + attribute.value.ToStdString() + " ";
  }
  return text;
}

class PluginState : public PluginTest {
 protected:
  void Load(const std::string& text) {
    YXMLItem item = Parse(text);
    plugin.Store(Loading(item));
  }
  YXMLItem Store() {
    YXMLItem item("settings");
    plugin.Store(Saving(item));
    return item;
  }
  // A dash stands for an attribute that wasn't written, which tells it apart from an empty one.
  YString Stored(const YString& key) { return Store().GetAttributeOrDefault(key, "-"); }

  TestPlugin plugin;
  // Bound to the plugin above, so it must be declared after it. Both rows have index 3, which is
  // also the number in their element names.
  YController& row = plugin.midi.controllers[3];
  YNoteController& noteRow = plugin.midi.noteControllers[3];
};

TEST_F(PluginState, BringsEverythingBack) {
  const int32_t last = plugin.parameters.GetParameterCount() - 2;  // without the preset triggers
  // Cycles through 0, 0.5 and 1, so neighbouring parameters differ and a shift by one would show.
  for (int32_t i = 0; i < last; ++i) plugin.parameters.SetParameter(i, i % 3 / 2.0);
  row.parameterName = "Band 1 - Width";
  row.channel = 7;
  row.rangeMode = kRangeFull;
  noteRow.mode = kNoteSwitch;
  // Rows that are off keep their fields to themselves.
  row.enabled.toggle.value = noteRow.enabled.toggle.value = true;
  plugin.midi.controllersEnabled = true;
  plugin.midi.presetSwitch.controller = 12;
  plugin.channelMode = YChannelMode::MonoStereo;
  plugin.bypass = true;
  YXMLItem item = Store();

  TestPlugin other;
  other.Store(Loading(item));
  // Stops at the first parameter of the controller rows: those that are off aren't stored in full,
  // so their values needn't come back.
  for (int32_t i = 0;
       i < plugin.parameters.FindParameterIndexByID("MIDI controllers - Controller 1 Enabled");
       ++i) {
    EXPECT_DOUBLE_EQ(other.parameters.GetParameter(i), plugin.parameters.GetParameter(i))
        << plugin.parameters.GetParameterID(i);
  }
  const YController& found = other.midi.controllers[3];
  // The row was given a name, not an index. Loading has to look the parameter up by that name.
  EXPECT_EQ(other.parameters.GetParameterID(found.parameter), "Band 1 - Width");
  EXPECT_EQ(found.channel, 7);
  EXPECT_EQ(found.rangeMode, kRangeFull);
  EXPECT_EQ(other.midi.noteControllers[3].mode, kNoteSwitch);
  EXPECT_TRUE(other.midi.controllersEnabled);
  EXPECT_EQ(other.midi.presetSwitch.controller, 12);
  EXPECT_EQ(other.channelMode, YChannelMode::MonoStereo);
  EXPECT_TRUE(other.bypass);
  YXMLItem again("settings");
  other.Store(Saving(again));
  EXPECT_EQ(Attributes(again), Attributes(item));
}

TEST_F(PluginState, HoldsWhatDiffersFromTheDefaults) {
  YXMLItem item("settings");
  // Left over from an earlier save. Since the plugin isn't bypassed, saving must remove it and not
  // just skip it.
  item.SetAttribute("Bypass", "1");
  plugin.Store(Saving(item));
  EXPECT_FALSE(item.HasAttribute("Bypass"));
  EXPECT_EQ(item.GetAttributeOrDefault("Version", {}), "461312");
  EXPECT_EQ(item.GetAttributeOrDefault("ChannelMode", {}), "Left + Right");
  EXPECT_EQ(item.GetAttributeOrDefault("MaxLFOBlockSize", {}), "32");
  // The list itself is written even when no row is on.
  EXPECT_EQ(item.GetRequiredSubItem("Controllers").GetFirst(), nullptr);

  row.enabled.toggle.value = noteRow.enabled.toggle.value = true;
  // Saves into the same item twice, which must replace the row and not add a second one.
  for (int i = 0; i < 2; ++i) plugin.Store(Saving(item));
  const YXMLItem& controllers = item.GetRequiredSubItem("Controllers");
  ASSERT_NE(controllers.GetFirst(), nullptr);
  EXPECT_EQ(controllers.GetFirst()->GetNext(), nullptr) << "stored twice";
  // The channel is missing from the row because it still has its default.
  EXPECT_EQ(Attributes(controllers.GetRequiredSubItem("Controller3")),
            "Enabled=1 FullRange=4 MaxValue=1 ParameterName= ");
  EXPECT_EQ(
      Attributes(item.GetRequiredSubItem("NoteControllers").GetRequiredSubItem("NoteController3")),
      "Enabled=1 Mode=Logarithmic ParameterName= ");
}

TEST_F(PluginState, LoadsWhatOlderVersionsWrote) {
  row.channel = 9;
  row.enabled.toggle.value = plugin.midi.controllers[5].enabled.toggle.value = true;
  Load(
      "<settings><Controllers><controller3 Enabled='1' ParameterName='Width'/></Controllers>"
      "<NoteControllers><NoteController0 Enabled='1' Logarithmic='0'/>"
      "<NoteController1 Enabled='1' Mode='switch'/><NoteController2 Enabled='1' Mode='x'/>"
      "<NoteController3 Enabled='1' Mode='Switch' Logarithmic='1'/></NoteControllers></settings>");
  // Text without a version is taken for this older one, and the plugin keeps it when it saves. The
  // block size is then left out as well.
  EXPECT_EQ(Stored("Version"), "328448");
  EXPECT_EQ(Stored("MaxLFOBlockSize"), "-");
  EXPECT_EQ(row.rangeMode, kRangeUpOnly);
  EXPECT_EQ(row.maxValue.number.value, 0);
  // The shorter name of older files finds the parameter of the first band. The element was found
  // too, despite its small c.
  EXPECT_EQ(plugin.parameters.GetParameterID(row.parameter), "Band 1 - Width");
  // Was on before loading but isn't in the text, so it must be turned off.
  EXPECT_FALSE(plugin.midi.controllers[5].enabled.IsOn());
  // Row by row: Logarithmic 0 means linear, "switch" matches in any case, the unknown "x" falls
  // back to linear, and Logarithmic 1 wins over a Mode that says otherwise.
  const int32_t modes[] = {kNoteLinear, kNoteSwitch, kNoteLinear, kNoteLogarithmic};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(plugin.midi.noteControllers[i].mode, modes[i]) << i;

  row.channel = 9;
  Load("<settings><Controllers/></settings>");
  EXPECT_FALSE(row.enabled.IsOn());
  EXPECT_EQ(row.channel, 9) << "the rest of the row";
}

TEST_F(PluginState, ChoosesAChannelModeThatThePluginHas) {
  struct Case {
    const char* attributes;
    int32_t channels;
    YChannelMode mode;
  };
  // The cases run on one plugin, so "Nonsense" must also undo the mode loaded just before it.
  // Surround is refused with 2 channels and accepted with 8, and the older switch set to 0 gives
  // LeftRight even next to "Right".
  for (const Case& c :
       {Case{"ChannelMode='mono + stereo'", 2, YChannelMode::MonoStereo},
        Case{"ChannelMode='Nonsense'", 2, YChannelMode::LeftRight},
        Case{"ChannelMode='SURROUND'", 2, YChannelMode::LeftRight},
        Case{"ChannelMode='SURROUND'", 8, YChannelMode::Surround},
        Case{"EnableSurroundProcessing='1'", 8, YChannelMode::Surround},
        Case{"ChannelMode='Right' EnableSurroundProcessing='0'", 8, YChannelMode::LeftRight}}) {
    plugin.channelsPerGroup = c.channels;
    Load("<settings " + std::string(c.attributes) + "/>");
    EXPECT_EQ(plugin.channelMode, c.mode) << c.attributes << " with " << c.channels;
  }
  plugin.channelsPerGroup = 8;
  Load("<settings ChannelMode='Surround' SurroundChannelsEnable='101'/>");
  // Three digits were given for eight channels, and the missing ones count as enabled.
  EXPECT_EQ(Stored("SurroundChannelsEnable"), "10111111");
}

TEST_F(PluginState, ReachesNewPluginsAsTheUsersDefaults) {
  plugin.parameters.SetParameter(0, 0.9);
  plugin.bypass = true;
  plugin.SetDefaultSettingsToCurrent();
  // Each TestPlugin() is a new plugin that loads the defaults while it is built. The bypass was on
  // when they were saved, but isn't handed on.
  EXPECT_DOUBLE_EQ(TestPlugin().parameters.GetParameter(0), 0.9);
  EXPECT_FALSE(TestPlugin().bypass);
  home_.Write("Kestova/" + YModule::GetName().ToStdString() + "/GlobalConfiguration.xml",
              "<Configuration><DefaultSettings>78DA00");
  // The file now breaks off within the settings, so the parameter starts at its built-in 0.5 and
  // not at the 0.9 saved before.
  EXPECT_DOUBLE_EQ(TestPlugin().parameters.GetParameter(0), 0.5);
}

}  // namespace
