/*
 * Tests the plug-in without its editor: slots, projects, presets, MIDI assignments and loudness
 * measurement. Most tests change a Plugin, send its state through Save and Store, and compare
 * gains, attributes or the whole text. Assign and Assignments set up and list the MIDI rows, so
 * that pedals can be followed through presets and slots. Measure plays noise between the steps of
 * a measurement, because the plug-in has to process sound for a measurement to succeed. Presets
 * are files in the fixture's folder, so plug-ins within one test share them.
 */
#include <cmath>
#include <random>

#include "plugin/hosts/hosted_plugin.h"
#include "plugin/test_host.h"
#include "shell/shell_fixture.h"
#include "shell/slot_morph.h"
#include "support/process.h"
#include "support/reports.h"

namespace {

TEST_F(Shell, StartsWithEightEqualSlots) {
  Plugin plugin;
  const YXMLItem settings = Save(plugin);
  EXPECT_EQ(settings.GetRequiredAttribute("PresetIndex"), "0");
  EXPECT_EQ(settings.GetRequiredAttribute("upsampling"), "1");
  EXPECT_EQ(settings.GetRequiredAttribute("hqupsampling"), "1");
  EXPECT_EQ(settings.GetRequiredAttribute("AGC"), "0");
  // The current slot's settings stand in the root of the project, so there is no item of its own
  // for slot 0.
  EXPECT_FALSE(settings.FindSubItem("Preset0"));
  YXMLItem first = settings.GetRequiredSubItem("Preset1");
  EXPECT_EQ(first.GetRequiredAttribute("parametergain"), "0");
  for (int32_t i = 2; i < 8; ++i) {
    const YString name = "Preset" + YString::FromInteger(i);
    // Takes on the name of the slot it is compared with; any difference left in the text is then
    // one of settings.
    first.SetName(name);
    EXPECT_EQ(Text(settings.GetRequiredSubItem(name)), Text(first));
  }
}

TEST_F(Shell, KnowsWhichSlotsNobodyWouldMiss) {
  Plugin plugin;
  for (const int32_t slot : {4, 5, 7}) {
    plugin.Switch(slot);
    plugin.SetGain(slot / 20.0);
  }
  // Leaving slot 7 stores its gain, and slot 0 is current again, as in a new plug-in.
  plugin.Switch(0);
  YXMLItem project = Save(plugin);
  Plugin other;
  other.Store(Loading(project));
  for (Plugin* const each : {&plugin, &other}) {
    // From 4 on, slots 4 and 5 have gains of 0.2 and 0.25, so 6 is the first spare one. From 7 on
    // there is none, which the answer 8 says.
    EXPECT_EQ(each->FindSpareSlot(4), 6);
    EXPECT_EQ(each->FindSpareSlot(7), 8);
  }
}

/// The current slot's own settings are those that play, not those that it was left with.
TEST_F(Shell, SparesTheOnlyCopyOfWhatHasChangedSince) {
  Plugin plugin;
  plugin.SetGain(0.3);
  YXMLItem copied = plugin.GetSlot(0);
  plugin.Switch(4);
  // Slot 4 now equals what slot 0 was left with, a gain of 0.3.
  plugin.LoadPreset(copied);
  plugin.Switch(0);
  // Slot 0 plays 0.8 now, though its stored settings still say 0.3. Compared with those, slot 4
  // would look like a duplicate, and the last copy of 0.3 would be given away; so the answer is 5.
  plugin.SetGain(0.8);
  EXPECT_EQ(plugin.FindSpareSlot(4), 5);
}

TEST_F(Shell, FindsAllSlotsAgainInAnotherProcess) {
  // The child writes the project and ends, so nothing that it kept in memory can help the plug-in
  // that loads it.
  const pid_t first = Fork([&] {
    Plugin plugin;
    for (int32_t i = 0; i < 8; ++i) {
      plugin.Switch(i);
      plugin.SetGain(i / 10.0);
    }
    // Changes slot 2 after all the others were filled, so the project must hold 0.9 for it and not
    // the earlier 0.2.
    plugin.Switch(2);
    plugin.SetGain(0.9);
    plugin.upsampling.variable.Set(4);
    plugin.loudnessMatching = true;
    const YDataBlock state = StoreHostState(plugin);
    home.Write("project", {reinterpret_cast<const char*>(state.Data()), state.Size()});
  });
  ASSERT_EQ(WaitFor(first), 0);
  const std::string project = home.Read("project");

  Plugin plugin;
  // Set to the opposite of what was saved, so that the check below proves that loading turns it
  // on.
  plugin.highQualityUpsampling = false;
  LoadHostState(plugin, YDataBlock::Borrow(project.data(), project.size()));
  EXPECT_EQ(plugin.requestedSlot, 2);
  EXPECT_EQ(plugin.GetUpsamplingFactor(), 4);
  EXPECT_TRUE(plugin.highQualityUpsampling);
  EXPECT_TRUE(plugin.loudnessMatching);
  EXPECT_NEAR(plugin.GetGain(), 0.9, 1e-9);
  for (int32_t i = 0; i < 8; ++i) {
    plugin.Switch(i);
    EXPECT_NEAR(plugin.GetGain(), i == 2 ? 0.9 : i / 10.0, 1e-9) << i;
  }
  const YXMLItem settings = Save(plugin);
  // The loop ended in slot 7, so its settings are in the root this time and Preset7 is the item
  // left out.
  EXPECT_EQ(settings.GetRequiredAttribute("PresetIndex"), "7");
  EXPECT_FALSE(settings.FindSubItem("Preset7"));
}

TEST_F(Shell, TakesOnlyWhatItCanUse) {
  Plugin plugin;
  plugin.Switch(3);
  plugin.upsampling.variable.Set(2);
  struct Case {
    YString slot, factor;
  };
  // Slots run from 0 to 7, so 8 and -1 are just outside. 4294967297 is 2^32 + 1, which would
  // become a valid 1 if it were cut to 32 bits.
  for (const auto& [slot, factor] : {Case{"8", "17"}, {"-1", "0"}, {"4294967297", "4294967297"}}) {
    YXMLItem settings = Save(plugin);
    settings.SetAttribute("PresetIndex", slot);
    settings.SetAttribute("upsampling", factor);
    plugin.Store(Loading(settings));
    settings = Save(plugin);
    // An unusable value leaves what the plug-in had, slot 3 and factor 2, and doesn't fall back to
    // 0 and 1.
    EXPECT_EQ(settings.GetRequiredAttribute("PresetIndex"), "3") << slot;
    EXPECT_EQ(settings.GetRequiredAttribute("upsampling"), "2") << factor;
  }
}

TEST_F(Shell, HoldsNoLockWhileItTellsTheHostItsLatency) {
  Plugin plugin;
  const TestHost host(plugin);
  plugin.parameters.SetParameter(plugin.parameters.FindParameterByName("Globals - Crossover"), 1);
  plugin.InitProcessing();
  plugin.Switch(1);
  YXMLItem project = Save(plugin);
  project.SetAttribute("upsampling", "2");
  plugin.Store(Loading(project));
  // Counts the reports since the host was attached, over the new start, the change of slot and the
  // project with another upsampling factor.
  EXPECT_EQ(host.reports, 3);
}

TEST_F(Shell, ComparesTheTwoSlotsUsedLast) {
  Plugin plugin;
  const TestHost host(plugin);
  // The requested slot is already the current one, so nothing is sent.
  plugin.OnChangePreset();
  EXPECT_TRUE(host.sent.empty());
  plugin.OnABButton();
  // With no slot used before, the button goes from slot 0 to slot 1.
  EXPECT_EQ(plugin.requestedSlot, 1);
  EXPECT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
  plugin.Switch(5);
  // Slot 5 was reached from slot 1, so the button now alternates between these two and slot 0 is
  // forgotten.
  for (const int32_t slot : {1, 5, 1}) {
    plugin.OnABButton();
    EXPECT_EQ(plugin.requestedSlot, slot);
  }
  // A project may open with the slot that was used before.
  YXMLItem project = Save(plugin);
  // Slot 1 is current and 5 was used before. After loading, 5 is current, and if it also stayed
  // the one used before, the button would lead nowhere; it must go to 1.
  project.SetAttribute("PresetIndex", "5");
  plugin.Store(Loading(project));
  plugin.OnABButton();
  EXPECT_EQ(plugin.requestedSlot, 1);
}

TEST_F(Shell, LoadsPresetsWithoutTouchingSlotsAndChannels) {
  Plugin plugin;
  plugin.SetGain(0.25);
  plugin.presetManager.SaveNewPreset("Quiet");
  plugin.SetGain(0.75);
  plugin.presetManager.SaveNewPreset("Loud");
  plugin.Switch(1);
  plugin.channelMode = YChannelMode::Mono;
  EXPECT_TRUE(plugin.presetManager.LoadPresetByOffset(1));
  EXPECT_NEAR(plugin.GetGain(), 0.75, 1e-9);
  // Presets stand in the order in which they were saved. From Loud, the second and last, one step
  // forward comes round to Quiet.
  EXPECT_TRUE(plugin.presetManager.LoadPresetByOffset(1));
  EXPECT_NEAR(plugin.GetGain(), 0.25, 1e-9);
  EXPECT_EQ(plugin.requestedSlot, 1);
  EXPECT_EQ(plugin.channelMode, YChannelMode::Mono);
}

/// Neither was made to change them, and what isn't on is in no project.
TEST_F(Shell, KeepsMIDIAssignmentsThroughPresetsAndSlots) {
  Plugin plugin;
  plugin.presetManager.SaveNewPreset("Preset");
  const int32_t enabled =
      plugin.parameters.FindParameterByName("MIDI controllers - Controller 1 Enabled");
  plugin.parameters.SetParameter(enabled, 1);
  plugin.midi.controllers[0].parameterName = "Globals - Gain";

  // The preset was saved before the controller was turned on. Neither loading it nor changing to
  // slot 1 may turn the controller off.
  EXPECT_TRUE(plugin.presetManager.LoadPresetByOffset(0));
  plugin.Switch(1);
  YXMLItem project = Save(plugin);
  plugin.parameters.SetParameter(enabled, 0);
  // Taken with the controller off. Loading the first project must turn it on again, and loading
  // this one must turn it off, since a project, unlike a preset, decides about the assignments.
  YXMLItem without = Save(plugin);
  plugin.Store(Loading(project));
  EXPECT_EQ(plugin.parameters.GetParameter(enabled), 1);
  EXPECT_EQ(plugin.parameters.GetParameterID(plugin.midi.controllers[0].parameter),
            "Globals - Gain");
  plugin.Store(Loading(without));
  EXPECT_EQ(plugin.parameters.GetParameter(enabled), 0);
}

/// A row as the MIDI window leaves it.
void Assign(Plugin& plugin, YMIDIAssignment& row, const YString& parameter) {
  // An empty name turns the row off, which is how tests clear it.
  row.enabled.toggle.value = !parameter.IsEmpty();
  row.parameterName = parameter;
  row.parameter = plugin.parameters.FindParameterByName(parameter);
}

/// What the rows that are on drive, by their numbers.
std::string Assignments(Plugin& plugin) {
  std::string text;
  const auto add = [&](const char* kind, const auto& rows) {
    for (size_t i = 0; i < rows.size(); ++i) {
      // Rows that are off are left out of the text, whatever parameter they still name.
      if (!rows[i].enabled.IsOn()) continue;
      const YString id = plugin.parameters.GetParameterID(rows[i].parameter);
      text += kind + std::to_string(i) + " " + id.ToStdString() + ", ";
    }
  };
  add("", plugin.midi.controllers);
  add("note ", plugin.midi.noteControllers);
  return text;
}

constexpr YString kNext = "Preset trigger - next", kPrevious = "Preset trigger - previous";

TEST_F(Shell, KeepsThePedalsOfThePlayer) {
  Plugin plugin;
  auto& rows = plugin.midi.controllers;
  // Another player's preset, with a pedal of its own.
  Assign(plugin, rows[0], "Globals - Gain");
  Assign(plugin, rows[2], kPrevious);
  Assign(plugin, plugin.midi.noteControllers[0], kNext);
  plugin.presetManager.SaveNewPreset("Other");
  Plugin player;
  // The player has no pedals, so all three rows of the preset are taken as they are, triggers
  // included.
  player.presetManager.LoadPresetByOffset(0);
  EXPECT_EQ(Assignments(player),
            "0 Globals - Gain, 2 Preset trigger - previous, note 0 Preset trigger - next, ")
      << "he has none";

  Plugin fresh;
  auto& own = fresh.midi.controllers;
  fresh.midi.controllersEnabled = true;
  // The player's own pedals are in rows 0 and 1, and the preset wants row 0 for the gain.
  Assign(fresh, own[0], kNext);
  Assign(fresh, own[1], kPrevious);
  own[0].controller = 64;
  const YXMLItem before = Save(fresh);
  // The gain takes row 0, so the pedal for next moves from there to row 2, the first one free. The
  // pedal for previous stays in row 1, and the preset's own triggers are left out.
  const std::string kept =
      "0 Globals - Gain, 1 Preset trigger - previous, 2 Preset trigger - next, ";
  // Loading the preset repeatedly must not move the pedals further down or add copies of them.
  for (int i = 0; i < 3; ++i) {
    fresh.presetManager.LoadPresetByOffset(1);
    EXPECT_EQ(Assignments(fresh), kept) << i;
  }
  // The controller number moves along with the pedal; without it, the player's pedal would do
  // nothing.
  EXPECT_EQ(own[2].controller, 64);
  YXMLItem project = Save(fresh);
  Plugin reopened;
  reopened.Store(Loading(project));
  EXPECT_EQ(Assignments(reopened), kept);
  EXPECT_EQ(Text(Save(reopened)), Text(project));

  // The host undoes it to the letter.
  YXMLItem undone = before;
  fresh.Store(Loading(undone));
  EXPECT_EQ(Text(Save(fresh)), Text(before));

  // What is off is no pedal.
  own[0].enabled.toggle.value = own[1].enabled.toggle.value = false;
  fresh.presetManager.LoadPresetByOffset(1);
  EXPECT_EQ(Assignments(fresh),
            "0 Globals - Gain, 2 Preset trigger - previous, note 0 Preset trigger - next, ");
}

TEST_F(Shell, ComparesSlotsWithThePedalsOfThePlayer) {
  Plugin plugin;
  auto& rows = plugin.midi.controllers;
  // Rows stay as they are when the slot changes, so each slot below sets or clears those that it
  // must not take over from the one before.
  plugin.Switch(1);
  Assign(plugin, rows[0], "Globals - Gain");
  plugin.Switch(2);
  Assign(plugin, rows[0], "High - Delay");
  Assign(plugin, rows[1], "High - Widening");
  plugin.Switch(0);
  Assign(plugin, rows[1], {});
  Assign(plugin, rows[0], kNext);
  // What a slot has nothing for stays as it was in the one before.
  const std::string inSecond = "0 Globals - Gain, 1 Preset trigger - next, ";
  const std::string inThird = "0 High - Delay, 1 High - Widening, 2 Preset trigger - next, ";
  const std::string since = "0 Globals - Gain, 1 High - Widening, 2 Preset trigger - next, ";
  // Each pair is the slot to change to and the rows expected there. Slot 0 has only a pedal, so
  // from slot 2 it takes over both of its rows. Slot 1 then sets row 0 to the gain, while row 1
  // keeps High - Widening. When slot 0 comes again, it has the rows that it was last left with.
  const std::pair<int32_t, std::string> steps[] = {{1, inSecond}, {2, inThird}, {0, inThird},
                                                   {1, since},    {0, inThird}, {1, since},
                                                   {2, inThird},  {1, since}};
  for (const auto& [slot, assignments] : steps) {
    plugin.Switch(slot);
    EXPECT_EQ(Assignments(plugin), assignments) << slot;
  }
}

TEST_F(Shell, KeepsAPedalWhereItIsWhenAllRowsAreTaken) {
  Plugin plugin;
  Assign(plugin, plugin.midi.controllers[0], "High - Delay");
  plugin.presetManager.SaveNewPreset("Other");
  for (YController& row : plugin.midi.controllers) Assign(plugin, row, "Globals - Gain");
  // The pedal is in row 0, which the preset wants for High - Delay. No other row is free, so the
  // pedal stays and the preset's assignment is not taken.
  Assign(plugin, plugin.midi.controllers[0], kNext);
  const std::string before = Assignments(plugin);
  plugin.presetManager.LoadPresetByOffset(0);
  EXPECT_EQ(Assignments(plugin), before);
}

TEST_F(Shell, MixesSlotsWithoutPedalsAndFreeRows) {
  Plugin plugin;
  YController& free = plugin.midi.controllers[1];
  YController& row = plugin.midi.controllers[0];
  YNoteController& noteRow = plugin.midi.noteControllers[0];
  const auto setRanges = [&](double from, double to, bool inverts) {
    // Gives the controller and the note row the same ranges, far apart in the two slots, so that
    // even a partial mix would show in the saved text.
    row.value.number.value = noteRow.value.number.value = from;
    row.maxValue.number.value = noteRow.maxValue.number.value = to;
    row.range.number.value = to;
    row.invert.toggle.value = inverts;
  };
  const auto getRows = [&] {
    const YXMLItem settings = Save(plugin);
    return Text(settings.GetRequiredSubItem("Controllers")) +
           Text(settings.GetRequiredSubItem("NoteControllers"));
  };
  plugin.Switch(1);
  Assign(plugin, row, "Globals - Gain");
  Assign(plugin, noteRow, "Globals - Gain");
  Assign(plugin, free, "Globals - Gain");
  setRanges(0.3, 0.5, true);
  plugin.Switch(0);
  Assign(plugin, free, {});
  Assign(plugin, row, kNext);
  Assign(plugin, noteRow, kPrevious);
  setRanges(0, 1, false);
  const std::string before = getRows();
  // Goes fully to the corner of slot 1, where any row that took part would get that slot's ranges.
  // Rows that hold a pedal or are off must keep their own.
  YSlotMorph(plugin).Apply(1, 0);
  EXPECT_EQ(getRows(), before);
}

TEST_F(Shell, StepsThroughPresetsWhenTheHostAsks) {
  Plugin plugin;
  plugin.rendersOffline = true;  // which loads them in their places
  for (const double gain : {0.25, 0.75}) {
    plugin.SetGain(gain);
    plugin.presetManager.SaveNewPreset("Preset");
  }
  const auto play = [&] {
    std::vector<float> channel(64);
    const float* in[] = {channel.data(), channel.data()};
    float* out[] = {channel.data(), channel.data()};
    // Input and output are the same buffers, so the block is processed in place.
    plugin.ProcessBlock(in, out, 64, true);
  };
  const int32_t next = plugin.parameters.FindParameterByName("Preset trigger - next");
  const int32_t previous = plugin.parameters.FindParameterByName("Preset trigger - previous");
  const struct {
    int32_t parameter;
    // A step is made when the value rises from 0: 1 goes to the second preset, 0.8 is still
    // pressed, and 0 only lets go. The next 1 comes round to the first, and previous goes back
    // over the same end.
    double value, gain;
  } steps[] = {
      {next, 1, 0.75}, {next, 0.8, 0.75}, {next, 0, 0.75}, {next, 1, 0.25}, {previous, 1, 0.75}};
  for (const auto& [parameter, value, gain] : steps) {
    plugin.parameters.SetParameter(parameter, value);
    play();
    EXPECT_NEAR(plugin.GetGain(), gain, 1e-9) << parameter << ' ' << value;
  }
}

/// Plays noise between the steps of a measurement, up to one of them.
void Measure(Plugin& plugin, int32_t silentFrom, int32_t cancelledFrom = 1000) {
  std::mt19937 noise;
  const int32_t automated = plugin.parameters.FindParameterByName("High - Delay");
  const std::unique_ptr<YMeasurement> measurement = plugin.ComputeOutputGainOfAllPresets();
  for (int32_t step = 0; step < cancelledFrom || !measurement->MayStop(); ++step) {
    if (!measurement->Step()) return;
    if (step >= silentFrom) continue;
    // Moves a parameter between the steps, as a song's automation does. The presets must not be
    // saved with this value.
    plugin.parameters.SetParameter(automated, 1);
    std::vector<float> channel(4410);
    // Keeps the upper 24 of 32 random bits and divides by 2^24, which gives -0.5 up to just below
    // 0.5. The generator has its default seed, so each run hears the same noise.
    for (float& sample : channel) sample = (noise() >> 8) / 16777216.0f - 0.5f;
    const float* in[] = {channel.data(), channel.data()};
    float* out[] = {channel.data(), channel.data()};
    plugin.ProcessBlock(in, out, 4410, true);
  }
}

TEST_F(Shell, MakesAllPresetsEquallyLoud) {
  Plugin plugin;
  const auto save = [&](const YString& name, double gain) {
    plugin.SetGain(gain);
    plugin.presetManager.SaveNewPreset(name);
  };
  save("Quiet", 0.25);
  save("Loud", 0.75);
  save("Louder", 0.875);
  const int32_t delay = plugin.parameters.FindParameterByName("High - Delay");
  const auto getGains = [&] {
    std::vector<double> gains;
    for (int i = 0; i < 3; ++i) {
      // Setting the place and then loading with an offset of 0 reads exactly preset i.
      plugin.presetManager.SetCurrentPlace({i, {}});
      plugin.presetManager.LoadPresetByOffset(0);
      gains.push_back(std::round(plugin.GetGain() * 1000) / 1000);
      EXPECT_NEAR(plugin.parameters.GetParameter(delay), 0.4, 1e-9) << "the song's automation";
    }
    return gains;
  };
  plugin.SetGain(0.1);
  // Silence from the first step on ends the measurement with an exception. The user's gain has to
  // come back and all three presets must stay as they were.
  EXPECT_THROW(Measure(plugin, 0), YException);
  EXPECT_NEAR(plugin.GetGain(), 0.1, 1e-9) << "the user's settings are back";
  EXPECT_EQ(getGains(), (std::vector{0.25, 0.75, 0.875}));

  // The preset at hand is still finished when the user cancels, and one that met silence stays.
  plugin.SetGain(0.1);
  // Cancelled from step 20 on, the measurement still finishes the first preset and leaves the
  // others. The presets differ only in gain, so each one measured ends at 0.5.
  Measure(plugin, 1000, 20);
  EXPECT_NEAR(plugin.GetGain(), 0.1, 1e-9);
  EXPECT_EQ(getGains(), (std::vector{0.5, 0.75, 0.875}));
  // The noise lasts long enough for two presets. Loud becomes 0.5, then Louder meets silence,
  // stays at 0.875 and causes the exception.
  EXPECT_THROW(Measure(plugin, 102), YException);
  EXPECT_EQ(getGains(), (std::vector{0.5, 0.5, 0.875}));
  EXPECT_FALSE(plugin.measuresLoudness);
  // The window is back to 0.4 even though the last measurement ended with an exception.
  EXPECT_EQ(plugin.loudnessWindow, 0.4);
}

TEST_F(Shell, SavesProjectsWithoutThePresetThatIsMeasured) {
  Plugin plugin;
  plugin.SetGain(0.25);
  plugin.presetManager.SaveNewPreset("Quiet");
  plugin.SetGain(0.75);
  const YXMLItem chosen = Save(plugin);
  auto measurement = plugin.ComputeOutputGainOfAllPresets();
  EXPECT_TRUE(measurement->Step());
  // The measurement has loaded the preset, so its 0.25 is what plays, while projects saved
  // meanwhile still hold the user's 0.75.
  EXPECT_NEAR(plugin.GetGain(), 0.25, 1e-9);
  EXPECT_EQ(Text(Save(plugin)), Text(chosen));
  EXPECT_NE(plugin.GetSlot(0), chosen) << "slots take what is playing";
  // Destroying an unfinished measurement puts the user's settings back.
  measurement.reset();
  EXPECT_EQ(Text(Save(plugin)), Text(chosen));

  measurement = plugin.ComputeOutputGainOfAllPresets();
  EXPECT_TRUE(measurement->Step());
  // Another slot ends the user's interest in the old state, so projects hold slot 1 from here on.
  // A gain of 0.5 is written there as 0.
  plugin.Switch(1);
  plugin.SetGain(0.5);
  EXPECT_EQ(Save(plugin).GetRequiredAttribute("parametergain"), "0") << "the user's new choice";
  // Slot 0 must have been stored with the user's 0.75 and not with the 0.25 of the preset that was
  // being measured.
  plugin.Switch(0);
  EXPECT_NEAR(plugin.GetGain(), 0.75, 1e-9) << "the slot was left as the user knows it";
}

TEST_F(Shell, EndsAMeasurementWhenOtherSettingsCome) {
  Plugin plugin;
  plugin.SetGain(0.25);
  plugin.presetManager.SaveNewPreset("Quiet");
  plugin.Switch(1);
  plugin.SetGain(0.75);
  for (const bool ofPresets : {false, true}) {
    auto measurement =
        ofPresets ? plugin.ComputeOutputGainOfAllPresets() : plugin.ComputeOptimalOutputGain();
    EXPECT_TRUE(measurement->Step());
    // The first round measures in slot 1 and goes to 0; the second starts in 0 and goes to 1.
    plugin.Switch(ofPresets ? 1 : 0);
    const double gain = plugin.GetGain();
    EXPECT_THROW(measurement->Step(), YException);
    // Destroying it must not restore the settings from before the measurement, as they belong to
    // the slot that was left.
    measurement.reset();
    EXPECT_EQ(plugin.GetGain(), gain);
  }
}

TEST_F(Shell, UnderstandsEveryDeliveredPreset) {
  std::filesystem::copy(DELIVERED_PRESETS, home.Path());
  Plugin plugin;
  YXMLItem document;
  document.LoadWholeFile(plugin.presetManager.GetPresetsFilePath());
  for (YXMLItem* preset : YPresetManagerBase::CollectPresets(document)) {
    EXPECT_TRUE(plugin.presetManager.ApplyPresetItem(*preset));
    // StorePreset doesn't write this attribute, so it is removed before the two are compared. The
    // name isn't written either and is set by hand.
    preset->RemoveAttribute("ExchangeIndex");
    YXMLItem loaded("preset");
    loaded.SetAttribute("name", preset->GetRequiredAttribute("name"));
    plugin.StorePreset(loaded);
    // A wrong name or a value beyond its range would only make the preset do less than it says.
    for (const YAttribute& attribute : preset->GetAttributes()) {
      // An attribute that was not understood is missing after the way through the plug-in and
      // reads as unknown, so the message names the preset and the attribute.
      EXPECT_EQ(loaded.GetAttributeOrDefault(attribute.name, "unknown"), attribute.value)
          << preset->GetRequiredAttribute("name") << ' ' << attribute.name;
    }
  }
  EXPECT_EQ(plugin.GenerateRandomSettingsSmart(), 5);
  // The first step of a fresh instance, and the way back.
  const std::vector<YXMLItem*> presets = YPresetManagerBase::CollectPresets(document);
  EXPECT_EQ(presets[0]->GetRequiredAttribute("name"), "Neutral");
  EXPECT_EQ(presets[1]->GetRequiredAttribute("name"), "Wider mix");
}

TEST_F(Shell, StartsWhateverItsFilesHold) {
  std::filesystem::create_directory(home.Path() / "Kestova");
  // A presets file that can't be parsed must not keep the effect from being created.
  home.Write("Kestova/YCorvanepresets.xml", "<broken");
  Plugin plugin;
  EXPECT_TRUE(plugin.GetEffect());
  YKestovaAudioEffectPlugin empty;
  // Must exist before Initialize runs, since it covers the report made during that call. Without a
  // function to create the effect, the plug-in reports the error and has none.
  const ExpectedReport report("Error creating plugin.");
  empty.Initialize("YCorvane", "Kestova", nullptr, {});
  EXPECT_FALSE(empty.GetEffect());
}

}  // namespace
