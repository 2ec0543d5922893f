/*
 * Checks parameters from several sides: the host's scale from 0 to 1, their text, the editor,
 * stored settings and numbered commands. Tests with a TestPlugin go through its parameters by host
 * index, the others work directly on the records of a TestEffect, which have their own enum, so
 * the two kinds of index must not be mixed up. Changes reach the editor later, when events or
 * updates are processed, and tests on that have to wait or tick by hand.
 */
#include <thread>

#include "core/thread.h"
#include "io/xml/xml_item.h"
#include "plugin/parameters/parameter_lookup.h"
#include "plugin/parameters/parameter_value.h"
#include "plugin/plugin_fixture.h"
#include "plugin/test_editor.h"

namespace {

using testing::ElementsAre;
using testing::Pair;
using Parameters = PluginTest;

// Host indices of the test plug-in.
enum { kGain, kSteps, kShape, kActive, kBand, kWidth, kCount };

TEST_F(Parameters, MapTheHostsScaleOntoTheirOwn) {
  TestPlugin plugin;
  // set is what the host sends and get what it reads back once the value has been limited or
  // rounded.
  struct Case {
    int index;
    double set;
    double get;
    const char* text;
  };
  // Steps are rounded: 0.25 * 10 = 2.5 becomes 3 and reads back as 0.3. The list is cut into equal
  // parts instead: 0.3 * 3 = 0.9 is still the first of three entries. The gain runs from -24 to 24
  // dB, so 0.75 is +12. The width follows a square law: 0.5 gives 0.25.
  const Case cases[] = {
      {kGain, 0.5, 0.5, "0.00 dB"},
      {kGain, 0.75, 0.75, "+12.00 dB"},
      {kGain, 7, 1, "+24.00 dB"},
      {kSteps, 0.25, 0.3, "3"},
      {kSteps, 0.24, 0.2, "2"},
      {kShape, 0.3, 0, "Sine"},
      {kShape, 0.5, 0.5, "Triangle"},
      {kShape, 1, 1, "Café"},
      {kActive, 0.5, 1, "On"},
      {kActive, 0.49, 0, "Off"},
      {kBand, 1, 1, "On"},
      {kWidth, 0.5, 0.5, "0.250000"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << c.index << " at " << c.set);
    const YString text = YString::FromUTF8(c.text);
    // Hosts ask for texts at any time, so converting in either direction must leave the current
    // value alone.
    const double before = plugin.parameters.GetParameter(c.index);
    EXPECT_EQ(plugin.parameters.GetParameterValueNameFrom01(c.index, std::min(c.set, 1.0)), text);
    EXPECT_NEAR(plugin.parameters.ParseParameterValueName(c.index, text), c.get, 1e-12);
    EXPECT_EQ(plugin.parameters.GetParameter(c.index), before) << "a question changed the value";
    plugin.parameters.SetParameter(c.index, c.set);
    EXPECT_NEAR(plugin.parameters.GetParameter(c.index), c.get, 1e-12);
    EXPECT_EQ(plugin.parameters.GetParameterValueName(c.index), text);
  }
  EXPECT_EQ(plugin.parameters.GetParameterDefaultValue(kActive), 1);
  // The record holds 0.25, whose place on the host's scale is the square root.
  EXPECT_EQ(plugin.parameters.GetParameterDefaultValue(kWidth), 0.5);
  EXPECT_EQ(plugin.parameters.GetParameterType(kShape), YAutomationType::Enumeration);
  EXPECT_EQ(plugin.parameters.GetParameterID(kWidth), "Band 1 - Width");

  // A root of a negative number would be NaN, so the value has to be limited before it is
  // converted back.
  EXPECT_EQ(plugin.parameters.ParseParameterValueName(kWidth, "-1"), 0)
      << "below the range of a square law";
  // U+2212 is the typographic minus sign. It is understood like a hyphen, and the comma like a
  // decimal point.
  const double typed =
      plugin.parameters.ParseParameterValueName(kGain, YString::FromUTF8("\u22122,5 dB"));
  EXPECT_EQ(plugin.parameters.GetParameterValueNameFrom01(kGain, typed), "-2.50 dB");
  // Neither 1e30 nor NaN fits into an integer, and C++ leaves such a conversion undefined, so the
  // limits have to be applied before it.
  EXPECT_EQ(plugin.parameters.GetParameterValueNameFrom01(kSteps, 1e30), "10");
  EXPECT_EQ(plugin.parameters.GetParameterValueNameFrom01(kSteps, std::nan("")), "0");

  // NaN is ignored. The gain is still at 1 from the case above that asked for 7.
  plugin.parameters.SetParameter(kGain, std::nan(""));
  EXPECT_EQ(plugin.parameters.GetParameter(kGain), 1);
  // Indices outside the table, on both sides, are answered with neutral values, and setting them
  // does nothing.
  for (const int nobody : {-1, plugin.parameters.GetParameterCount(), 1 << 30}) {
    plugin.parameters.SetParameter(nobody, 1);
    EXPECT_EQ(plugin.parameters.GetParameter(nobody), 0);
    EXPECT_EQ(plugin.parameters.GetParameterDefaultValue(nobody), 0.5);
    EXPECT_TRUE(plugin.parameters.GetParameterID(nobody).IsEmpty());
  }
}

TEST_F(Parameters, HaveTextFunctionsThatWriteAndRead) {
  YParameterDescription record = YParameterDescription::MakeFloat("Exciter", "exciter", 0, 1, 0.25);
  // One function serves both directions, writing the text and reading it back.
  record.text = YPercentValueText;
  EXPECT_EQ(record.GetText(), "25.0%");
  record.SetText("50%");
  EXPECT_EQ(record.number.value, 0.5);
}

TEST_F(Parameters, AreEditedAsTypedValues) {
  TestEffect effect;
  // The values work on the records of the effect and keep no copy: the checks below see each
  // change there, and a record changed directly shows up in the text.
  const auto make = [&](int record) { return YMakeParameterValue(effect.records[record]); };
  const auto gain = make(TestEffect::kGain), width = make(TestEffect::kWidth);
  const auto shape = make(TestEffect::kShape), active = make(TestEffect::kActive);
  EXPECT_EQ(gain->GetDisplayText(), "0.00 dB");
  EXPECT_TRUE(gain->SetFromUserText("+30 dB"));
  EXPECT_EQ(effect.records[TestEffect::kGain].number.value, 24);
  // A thousand fine steps cover half of the 48 dB, from the upper limit of 24 down to 0.
  EXPECT_TRUE(gain->StepFine(-1000));
  EXPECT_DOUBLE_EQ(effect.records[TestEffect::kGain].number.value, 0);
  // Tells what would stand at a quarter of the way, -24 + 0.25 * 48 = -12, without going there.
  EXPECT_EQ(gain->GetContentAt(0.25), "-12.00 dB");
  EXPECT_TRUE(width->SetPosition(0.9));
  EXPECT_DOUBLE_EQ(effect.records[TestEffect::kWidth].number.value, 0.81);  // a square law
  EXPECT_EQ(shape->GetCount(), 3);
  EXPECT_TRUE(shape->SetIndex(0));
  EXPECT_EQ(effect.records[TestEffect::kShape].list.index, 0);
  EXPECT_TRUE(active->Step(-1, 0));
  EXPECT_FALSE(effect.records[TestEffect::kActive].IsOn());
  effect.records[TestEffect::kActive].toggle.value = 1;
  EXPECT_EQ(active->GetDisplayText(), "On");
  // A button has no value to edit, so there is no object for it and callers have to expect null.
  YParameterDescription button;
  button.kind = YParameterKind::Button;
  EXPECT_EQ(YMakeParameterValue(button), nullptr);
}

TEST_F(Parameters, ReachTheEditorAndTheHost) {
  TestPlugin plugin;
  const TestHost host(plugin);
  TestEditor& editor = TestEditor::Open(plugin);
  const std::vector<int>& updated = editor.updated;
  plugin.parameters.SetParameter(kSteps, 1);
  plugin.parameters.SetParameter(kSteps, 0.5);
  plugin.parameters.SetParameter(kBand, 0);
  plugin.parameters.SetParameter(kShape, 0, true);
  // Updates arrive through the event loop, so it has to be run here. The wait ends with the first
  // update or after about five seconds.
  for (int i = 0; i < 1000 && updated.empty(); ++i) {
    YThread::Sleep(5);
    YEventProcessor::ProcessEvents();
  }
  // The steps were set twice but are reported once.
  EXPECT_THAT(updated, ElementsAre(TestEffect::kSteps, -1));

  YAutomationAdapter& steps = *plugin.parameters.FindEffectParameter(TestEffect::kSteps);
  steps.SendAllAutomation();
  // Sends 1e-10 ahead of the 0, so the host sees a change even if it had 0 already. The values
  // that were set further up are missing from the list, as they aren't sent back to the host.
  steps.SendAutomationValueWithChange(0, 0);
  EXPECT_THAT(host.sent, ElementsAre(Pair(kSteps, 0.5), Pair(kSteps, 1e-10), Pair(kSteps, 0)));

  plugin.effect.latency = 64;
  // The second call finds the latency unchanged and must not report it again; a new upsampling
  // factor does lead to a report.
  plugin.InitProcessing();
  plugin.InitProcessing();
  EXPECT_EQ(host.reports, 1);
  plugin.SetUpsamplingFactor(2);
  EXPECT_EQ(host.reports, 2);
}

/// Hosts record what lies between the begin and the end of an edit.
TEST_F(Parameters, AreHeldUntilTheUserIsThrough) {
  TestPlugin plugin;
  TestHost host(plugin);
  TestEditor& editor = TestEditor::Open(plugin);
  // Stands in for the timer, so the test decides how much time goes by.
  const auto wait = [&](int ticks) {
    for (int i = 0; i < ticks; ++i) plugin.ProcessUpdate();
  };
  editor.mouse = true;
  // The gain is held twice during one press, but its edit must begin once.
  for (const int32_t parameter : {kGain, kWidth, kGain}) {
    plugin.parameters.HoldParameter(parameter);
    wait(10);
  }
  // While a control is held, values from the host are turned away, or they would pull it out of
  // the user's hand.
  plugin.parameters.SetParameterFromHost(kGain, 0.9);
  EXPECT_EQ(plugin.parameters.GetParameter(kGain), 0.5) << "what was recorded before";
  EXPECT_THAT(host.begun, ElementsAre(kGain, kWidth));
  // Letting go doesn't end the edit at once: after two ticks both are still open. Ten more will
  // close the gain.
  editor.mouse = false;
  wait(2);
  EXPECT_THAT(host.ended, ElementsAre()) << "the host hands back older values";

  // The next control is pressed soon after.
  editor.mouse = true;
  // Holding the width again renews its edit, while that of the gain runs out.
  plugin.parameters.HoldParameter(kWidth);
  wait(10);
  EXPECT_THAT(host.ended, ElementsAre(kGain));
  plugin.parameters.SetParameterFromHost(kGain, 0.9);
  EXPECT_EQ(plugin.parameters.GetParameter(kGain), 0.9);
  // Closing the editor ends what is still open, even with the mouse button down. An edit without
  // an end would leave the host waiting.
  plugin.HideEditor();
  EXPECT_THAT(host.ended, ElementsAre(kGain, kWidth));
}

TEST_F(Parameters, AreNumberedBySortKeyAndComeAndGo) {
  // One adapter that stands for four parameters, told apart by sub.
  struct Many : YAutomationAdapter {
    Many() { parameterCount = 4; }
    void SetValue(int32_t sub, double value, bool) override { values[sub] = value; }
    double GetValue(int32_t sub) override { return values[sub]; }
    YString GetParameterName(int32_t sub) override { return "Value " + YString::FromInteger(sub); }
    double values[4] = {};
  };
  TestPlugin plugin;
  const int32_t count = plugin.parameters.GetParameterCount();
  YParameterDescription trigger = YParameterDescription::MakeFloat("Trigger", "", 0, 1, 0);
  // The order is a sort key, not an index; it puts this parameter behind those of the effect.
  ParameterBaseCustom& custom =
      plugin.parameters.CreateCustomParameter(trigger, "Presets", kFrameworkParameterOrder - 1);
  Many many;
  YSpecialDescription special;
  special.outerContext = "Envelope";
  special.adapter = &many;
  plugin.effect.info.flags |= kPluginDynamicParameters;
  plugin.effect.info.dynamicSpecials = {&special};
  // The second round shows that the temporary parameters leave nothing behind and get the same
  // indices again.
  for (int round = 0; round < 2; ++round) {
    plugin.parameters.CreateParameters(plugin.effect);
    plugin.parameters.BuildParameterTable();
    EXPECT_EQ(plugin.parameters.GetParameterCount(), count + 1);
    // The four values take kCount to kCount + 3 and push the custom parameter to kCount + 4. Once
    // they are destroyed it moves back to kCount, so an index must not be kept across such a
    // change.
    EXPECT_EQ(plugin.parameters.GetParameterID(kCount + 3), "Envelope - Value 3");
    EXPECT_EQ(plugin.parameters.GetParameterID(kCount + 4), "Presets - Trigger");
    plugin.parameters.SetParameter(kCount + 2, 0.5);
    EXPECT_EQ(many.values[2], 0.5);
    plugin.parameters.DestroyTemporaryAutomationAdapters();
    EXPECT_EQ(plugin.parameters.GetParameterID(kCount), "Presets - Trigger");
  }

  struct Listener : YEventTarget {
    void OnValue(const ParameterBaseCustom::Params& params) { item = params.item; }
    ParameterBaseCustom* item = nullptr;
  } listener;
  custom.OnValueSet.AddHandler<&Listener::OnValue>(listener);
  // The custom parameter writes into the trigger record and tells its listeners which item was
  // set.
  plugin.parameters.SetParameter(kCount, 1, true);
  EXPECT_EQ(listener.item, &custom);
  EXPECT_EQ(trigger.number.value, 1);
}

TEST_F(Parameters, AreFoundByPresentAndOlderNames) {
  const YParameterLookup lookup({"Globals - Gain", "Globals - Widening", "Band 1 - Delay",
                                 "Bass - Widening", "Bass - Delay width",
                                 "LFO - Shape - Shape Depth", "High Band - Depth"});
  // Find wants the whole name but overlooks case and accents. A part of it, like "Gain", gives -1.
  const std::pair<const char*, int> present[] = {
      {"", 0}, {"globals - gain", 0}, {"Bass - Délay width", 4}, {"Gain", -1}};
  for (const auto& [name, index] : present) {
    EXPECT_EQ(lookup.Find(YString::FromUTF8(name)), index) << name;
  }
  // FindOlder compares words, whatever their order or punctuation, and gives 0 if nothing fits.
  // "(Bass) Widening" must lead to 3 although "Globals - Widening" comes earlier in the list.
  const std::pair<const char*, int> older[] = {
      {"Globals Gain", 0},      {"Bass Delay width", 4},
      {"- Delay", 2},           {"LFO Shape Depth", 5},
      {"Depth (High Band)", 6}, {"Width of the Bass Delay width", 4},
      {"Nothing of that", 0},   {"(", 0},
      {"(Bass) Widening", 3},
  };
  for (const auto& [name, index] : older) {
    EXPECT_EQ(lookup.FindOlder(YString::FromUTF8(name)), index) << name;
  }
  // Both words would lead to 3 in a short text, but with 101 of them the search gives up and
  // answers as if nothing fitted.
  YString endless("Widening");
  for (int i = 0; i < 100; ++i) endless += " Bass";
  EXPECT_EQ(lookup.FindOlder(endless), 0) << "takes the host's time";
}

TEST(Settings, KeepEveryValueAndLimitWhatComesIn) {
  TestEffect effect;
  // In binary this is 0.30000000000000004; the stored text must be the plain "0.3".
  effect.records[TestEffect::kGain].number.value = 0.1 + 0.2;
  effect.records[TestEffect::kShape].list.index = 2;
  effect.records[TestEffect::kActive].toggle.value = 0;
  effect.bandOn = 0;
  YXMLItem stored("settings");
  effect.Store(stored);
  EXPECT_EQ(stored.GetRequiredAttribute("parametergain"), "0.3");
  EXPECT_EQ(stored.GetRequiredAttribute("parametershapeEnum"), YString::FromUTF8("Café"));

  TestEffect loaded;
  loaded.Load(stored);
  EXPECT_DOUBLE_EQ(loaded.records[TestEffect::kGain].number.value, 0.3);
  EXPECT_EQ(loaded.records[TestEffect::kShape].list.index, 2);
  EXPECT_FALSE(loaded.records[TestEffect::kActive].IsOn());
  // Loading has to do more than fill the records: the factor used for processing, 10^(0.3 / 20) or
  // about 1.035, must follow.
  EXPECT_NEAR(loaded.factor, std::pow(10, 0.3 / 20), 1e-12) << "processing wasn't updated";

  // Numbers and lists are limited to their ranges, 30 to 24, -7 to 0 and 99 to the last entry. A
  // switch keeps the 2 as it is.
  YXMLItem strange("settings");
  strange.SetAttribute("parametergain", "30");
  strange.SetAttribute("parametersteps", "-7");
  strange.SetAttribute("parametershape", "99");
  strange.SetAttribute("parameteractive", "2");
  loaded.Load(strange);
  EXPECT_EQ(loaded.records[TestEffect::kGain].number.value, 24);
  EXPECT_EQ(loaded.records[TestEffect::kSteps].integer.value, 0);
  EXPECT_EQ(loaded.records[TestEffect::kShape].list.index, 2);
  EXPECT_EQ(loaded.records[TestEffect::kActive].toggle.value, 2);
  // The name of an entry goes before its number, which is still 99, and case doesn't matter. An
  // unknown name gives index 1, neither the last entry nor the one from before.
  strange.SetAttribute("parametershapeEnum", "SINE");
  loaded.Load(strange);
  EXPECT_EQ(loaded.records[TestEffect::kShape].list.index, 0);
  strange.SetAttribute("parametershapeEnum", "Unknown");
  loaded.Load(strange);
  EXPECT_EQ(loaded.records[TestEffect::kShape].list.index, 1);

  // What is missing goes back to its default instead of staying, here from 24 to 0 and from 0 to
  // 4.
  YXMLItem empty("settings");
  loaded.Load(empty);
  EXPECT_EQ(loaded.records[TestEffect::kGain].number.value, 0);
  EXPECT_EQ(loaded.records[TestEffect::kSteps].integer.value, 4);
}

TEST(Settings, OfOneGroupFitAnother) {
  TestEffect effect;
  effect.records[TestEffect::kWidth].number.value = 0.75;
  YXMLItem group("group");
  effect.StoreGroup(TestEffect::kBand, group);
  EXPECT_EQ(group.GetRequiredAttribute("parameterwidth"), "0.75");
  EXPECT_EQ(group.FindAttribute("parametergain"), nullptr);
  // A number and a blank at the end of the id don't count within a group, so "width3 " takes what
  // was stored as "width". The value is set to 0 first, so 0.75 can come from loading alone.
  effect.records[TestEffect::kWidth].id = "width3 ";
  effect.records[TestEffect::kWidth].number.value = 0;
  effect.LoadGroup(TestEffect::kBand, group);
  EXPECT_EQ(effect.records[TestEffect::kWidth].number.value, 0.75);
}

TEST(RandomSettings, StayWithinTheAmount) {
  TestEffect effect;
  auto& gain = effect.records[TestEffect::kGain];
  auto& width = effect.records[TestEffect::kWidth];
  // Without this flag the width has to stay at 0.25, even with the full amount.
  width.flags &= ~uint32_t{kParameterRandomizable};
  int changed = 0;
  for (int i = 0; i < 200; ++i) {
    gain.number.value = 12;
    // A quarter of the 48 dB is 12 to either side, so from 12 the gain stays between 0 and 24. So
    // small an amount must not flip the switch.
    effect.RandomizeParameters(0.25);
    EXPECT_GE(gain.number.value, 0);
    EXPECT_LE(gain.number.value, 24);
    EXPECT_TRUE(effect.records[TestEffect::kActive].IsOn());
    changed += gain.number.value != 12;
    effect.RandomizeParameters(1);
    // The full amount may have switched it off, and the next round expects it on.
    effect.records[TestEffect::kActive].toggle.value = 1;
    EXPECT_LT(effect.records[TestEffect::kShape].list.index, 3);
  }
  EXPECT_GT(changed, 190);
  EXPECT_EQ(width.number.value, 0.25);
}

TEST(Commands, ReachTheOperationsByNumber) {
  // There is no delete: the effect is given up with the Release command, which therefore has to
  // come last.
  auto* effect = new TestEffect;
  YEventArguments arguments;
  EXPECT_EQ(effect->Command(YEffectCommand::GetInformation, arguments),
            reinterpret_cast<int64_t>(&effect->info));
  // Numbers without an operation, gaps between the known ones included, are answered with -1.
  for (const int64_t unknown : {-1, 7, 10, 16, 19, 21, 1000}) {
    EXPECT_EQ(effect->Command(YEffectCommand(unknown), arguments), -1) << unknown;
  }
  const double rate = 48000;
  effect->records[TestEffect::kGain].number.value = 20;
  // Holds a pointer to the rate, which has to live until the command has run.
  YEventArguments setup{{2, &rate, 512, 0}};
  EXPECT_EQ(effect->Command(YEffectCommand::SetupProcessing, setup), 0);
  EXPECT_EQ(effect->setups.back().sampleRate, 48000);
  // The gain was written straight into its record, so it is the setup that brings the factor up to
  // date: 10^(20 / 20) = 10.
  EXPECT_NEAR(effect->factor, 10, 1e-12);
  EXPECT_EQ(effect->Command(YEffectCommand::Release, arguments), 0);
}

}  // namespace
