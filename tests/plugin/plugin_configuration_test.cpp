/*
 * Checks the settings that plugins share through one XML file below the test's empty home. The
 * calls on YPluginConfiguration take no plugin: setters write to the file and getters read from
 * it, so a value set by one call, plugin or process is found by the next. The tests follow the
 * file from not existing, through an older format and writes by two processes, to being cut off in
 * several places. The last ones store default settings there and load presets from separate files.
 */
#include "plugin/plugin_configuration.h"

#include "library/module.h"
#include "plugin/plugin_fixture.h"
#include "support/process.h"

namespace {

class Configuration : public PluginTest {
 protected:
  static std::string FileName() {
    // Relative to the home directory, as home_.Read and home_.Write take it.
    return "Kestova/" + YModule::GetName().ToStdString() + "/GlobalConfiguration.xml";
  }
};

TEST_F(Configuration, StartsWithoutAnyFileAndKeepsWhatIsSet) {
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug"), YEditorSize{});
  // The argument is the answer while nothing is stored; further down the same call gives 1.
  EXPECT_EQ(YPluginConfiguration::GetEditorMode(2), 2);
  EXPECT_TRUE(YPluginConfiguration::GetConfirmationEnabled());
  int8_t tablet = 1;
  // Leaves the variable alone when there is no stored value, so the 1 from above must survive.
  YPluginConfiguration::LoadTabletMode(tablet);
  EXPECT_TRUE(tablet);

  YPluginConfiguration::SetDefaultSize("Plug", {2000, 600});
  YPluginConfiguration::SetEditorMode(1);
  YPluginConfiguration::SetConfirmationEnabled(false);
  YPluginConfiguration::SetTabletMode(false);
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug"), (YEditorSize{2000, 600}));
  // The second argument limits the width: 2000 doesn't fit into 1024 and comes back as 993, while
  // the height is kept.
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug", 1024), (YEditorSize{993, 600}));
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Other"), YEditorSize{});
  // Stored together with the area it was chosen for. Reading it for another area scales each side
  // on its own: 2000 * 10000 / 20000 = 1000, and 600 * 10000 / 15000 = 400.
  YPluginConfiguration::SetDefaultSize("Plug", {2000, 600}, {20000, 15000});
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug", 0, {10000, 10000}),
            (YEditorSize{1000, 400}));
  EXPECT_EQ(YPluginConfiguration::GetEditorMode(2), 1);
  EXPECT_FALSE(YPluginConfiguration::GetConfirmationEnabled());
  YPluginConfiguration::LoadTabletMode(tablet);
  EXPECT_FALSE(tablet);
  YPluginConfiguration::ResetDefaultSize("Plug");
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug"), YEditorSize{});
}

TEST_F(Configuration, ReadsSizesOfOlderVersions) {
  // Writes the attribute by hand in the older form, with just width and height.
  YPluginConfiguration::ChangeGlobal(
      [](YXMLItem& document) { document.SetAttribute("defaultsizePlug", "800;600"); });
  EXPECT_EQ(YPluginConfiguration::GetDefaultSize("Plug"), (YEditorSize{800, 600}));
}

TEST_F(Configuration, KeepsWhatTwoProcessesChangeAtOnce) {
  const auto open = [](const YString& product) {
    for (int32_t i = 1; i <= 20; ++i) {
      YPluginConfiguration::SetDefaultSize(product + YString::FromInteger(i), {i, i});
    }
  };
  const pid_t first = Fork([&] { open("A"); });
  const pid_t second = Fork([&] { open("B"); });
  EXPECT_EQ(WaitFor(first), 0);
  EXPECT_EQ(WaitFor(second), 0);
  YXMLItem document;
  YPluginConfiguration::LoadGlobal(document);
  // Each process adds 20 names of its own. All 40 survive only if reading, changing and writing
  // the file is one step for the other process; otherwise a stale copy would wipe out some of
  // them.
  EXPECT_EQ(document.GetAttributes().Count(), 40);
}

TEST_F(Configuration, ADamagedFileStopsNothingAndIsKept) {
  TestPlugin plugin;
  // Gives the file real content, so that there is something to cut off.
  plugin.SetDefaultSettingsToCurrent();
  const std::string whole = home_.Read(FileName());
  // Within the first tag, within the settings, and without its last one.
  for (const size_t length : {size_t{45}, whole.size() / 2, whole.size() - 5}) {
    const std::string damaged = whole.substr(0, length);
    home_.Write(FileName(), damaged);
    // Created after the damage, so its constructor meets the broken file too.
    TestPlugin next;
    EXPECT_FALSE(next.LoadDefaultSettings());
    next.InitProcessing();
    float left[] = {0.5f, 0.25f}, right[] = {0, 0};
    float* channels[] = {left, right};
    // Input and output are the same buffers, and the samples must come through unchanged.
    EXPECT_TRUE(next.ProcessBlock(channels, channels, 2, true));
    EXPECT_FLOAT_EQ(left[1], 0.25f);

    // The first write after the damage has to yield a usable file again, and the broken text moves
    // to a file beside it. Each pass of the loop replaces that one.
    YPluginConfiguration::SetEditorMode(2);
    EXPECT_EQ(YPluginConfiguration::GetEditorMode(0), 2);
    EXPECT_EQ(home_.Read(FileName() + ".damaged"), damaged);
  }
}

TEST_F(Configuration, HoldsTheDefaultSettings) {
  TestPlugin first;
  first.parameters.SetParameter(0, 0.75);
  first.SetDefaultSettingsToCurrent();
  TestPlugin second;
  EXPECT_TRUE(second.LoadDefaultSettings());
  EXPECT_EQ(second.parameters.GetParameter(0), 0.75);
}

TEST_F(Configuration, AFileCanReplaceTheBuiltInPresets) {
  TestPlugin plugin;
  EXPECT_TRUE(plugin.GetPresetCollection().empty());
  home_.Write("presets.xml", "<p><preset name='a'/><folder><preset/></folder><PRESET/></p>");
  home_.Write("broken.xml", "<p><preset/></q>");
  // Of the three preset elements, one in a folder and one in capitals, two are counted. The other
  // files follow in the same plugin, so 0 also shows that a failed load doesn't keep the earlier
  // presets.
  for (const auto& [file, count] :
       {std::pair("presets.xml", 2u), {"broken.xml", 0u}, {"missing.xml", 0u}}) {
    plugin.LoadPresetCollection(home_ / file);
    EXPECT_EQ(plugin.GetPresetCollection().size(), count) << file;
  }
}

}  // namespace
