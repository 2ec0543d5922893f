// The panel that shows any effect's parameters.
#include "plugin/editor/plugin_parameters.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <deque>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/scroller.h"
#include "gui/controls/selector.h"
#include "gui/controls/tracker.h"
#include "gui/draw/bitmap.h"
#include "gui/graphs/skinned_window.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "plugin/group_presets.h"
#include "plugin/parameters/parameter_description.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;

constexpr const char* kShapes[] = {"Sine", "Triangle", "Saw"};

/// An effect with parameters as a test needs them.
struct Effect : YPlugin {
  // Callers go on changing the record after it has been added, so info.parameters has to be set
  // again for each new size and to look at the same records. The reference stays valid until
  // records has to grow beyond its reserve.
  YParameterDescription& Add(YParameterDescription record) {
    records.push_back(std::move(record));
    info.parameters = records;
    return records.back();
  }
  YParameterDescription& AddGain(const char* name = "Gain") {
    return Add(YParameterDescription::MakeFloat(YString::FromLiteral(name),
                                                YString::FromLiteral(name), 0, 1, 0.5));
  }
  YParameterDescription& AddGroup(const char* name) {
    return Add(YParameterDescription::MakeGroup(YString::FromLiteral(name)));
  }
  void ParameterChanged(int32_t index) override { changed.push_back(index); }

  Effect() {
    // Keeps the records in place while tests hold references to them. The largest test adds 31, so
    // one that needs more than 32 must raise this first.
    records.reserve(32);
    info.flags = kPluginStandard;
    // The effect points to style, so a test chooses the editor's style by setting it before Show.
    info.sharedState->editorMode = &style;
  }
  std::vector<YParameterDescription> records;
  std::vector<int> changed;
  int32_t style = 0;
};

class Panel : public testing::Test {
 protected:
  // Call it once the records are complete, since CreateControls builds the panel from them. The
  // window appears last, with its controls already in it.
  void Show(const YString& skin = "Silver", bool scrolls = false) {
    screen.emplace(YPoint{420, 420}, skin);
    screen->window.SetStyle(&screen->style);
    panel = &screen->window.AddChild<YPluginParameters>("Parameters", false, scrolls);
    screen->window.SetClientControl(panel);
    panel->CreateControls(&effect);
    screen->Show();
  }
  template <class Control>
  Control& Get(int32_t index) {
    // The index is that of the record. A control of an unexpected kind throws std::bad_cast, so
    // the lookup also checks which kind was made.
    return dynamic_cast<Control&>(*panel->FindControl(index));
  }
  void Click(YControl& control, YPoint within = {5, 5}) {
    const YPoint place = control.GetAbsolutePosition() + within;
    screen->windows.desktop->Click({place.x, place.y});
    screen->windows.desktop->Run();
  }
  // Presses a button in a group's caption. The group owns the button as an object, and the style
  // knows the control that stands for it, which is then clicked like any other.
  void Click(YControl& group, size_t button) {
    Click(*screen->style.GetCaptionButton(group, *group.ownedObjects[button]));
  }

  // Declared before screen, so the effect outlives the window whose panel was built from it. The
  // panel itself belongs to the window, and the pointer below is just a way to reach it.
  Effect effect;
  std::optional<SkinnedWindow> screen;
  YPluginParameters* panel = nullptr;
};

/// One of each kind, in each style and skin. The pictures lie in the build folder.
class PanelOfAllKinds : public Panel, public testing::WithParamInterface<int> {
 protected:
  PanelOfAllKinds() : icon({24, 24}, true) {
    std::fill_n(icon.Pixels(), 24 * 24, YColor::FromRGB(0x406080));
    effect.style = GetParam();
    auto& all = effect.AddGroup("All kinds");
    all.group.on = &on;
    all.group.icon = &icon;
    effect.AddGain().help = "<name>Gain</name> is the loudness.";
    effect.Add(YParameterDescription::MakeInteger("Steps", "steps", 0, 9, 4));
    // Marks such as switcher, selector, button and captionButton give a record another control
    // than its kind has by default: Loud becomes a check box, but Hold, also a switch, becomes a
    // button.
    effect.Add(YParameterDescription::MakeInteger("Voices", "voices", 1, 8, 2)).integer.switcher =
        true;
    effect.Add(YParameterDescription::MakeEnumeration("Shape", "shape", kShapes, 1));
    effect.Add(YParameterDescription::MakeEnumeration("Curve", "curve", kShapes, 2)).list.selector =
        true;
    effect.Add(YParameterDescription::MakeSwitch("Loud", "loud", true));
    effect.Add(YParameterDescription::MakeSwitch("Hold", "hold")).toggle.button = true;
    effect.Add(YParameterDescription::MakeSwitch("S", "sync")).toggle.captionButton = true;
    YParameterDescription& text = effect.Add({});
    text.kind = YParameterKind::Text;
    text.name = text.id = "Title";
    text.textValue = "Some words";
    YParameterDescription& button = effect.Add({});
    button.kind = YParameterKind::Button;
    button.name = "Reset";
    // The handler captures nothing, so it reports through the static member.
    button.onButton = [](int32_t index) { pressed = index; };
  }
  // Must list the records in the order in which the constructor adds them, as the values serve as
  // indices.
  enum Index { kGroup, kGain, kSteps, kVoices, kShape, kCurve, kLoud, kHold, kSync, kText, kReset };

  static inline int pressed = -1;
  YShared<uint8_t> on = 1;
  YBitmap icon;
};
INSTANTIATE_TEST_SUITE_P(Styles, PanelOfAllKinds, testing::Values(0, 1, 2));

TEST_P(PanelOfAllKinds, EditsTheRecords) {
  Show(GetParam() == 1 ? YString("Default") : YString("Silver"));
  screen->Save("panel-" + std::to_string(GetParam()));
  const auto& records = effect.records;

  Click(Get<YCheckBox>(kLoud));
  EXPECT_FALSE(records[kLoud].IsOn());
  Click(Get<YButton>(kHold));
  EXPECT_TRUE(records[kHold].IsOn());
  // Button 0 in the caption switches the group itself; the switch with the captionButton mark
  // comes after it as button 1.
  Click(*panel->FindControl(kGroup), 1);
  EXPECT_TRUE(records[kSync].IsOn());
  auto& curve = Get<YSelector>(kCurve);
  // Aims just inside the first entry. The record starts with entry 2, so the click must bring it
  // to 0.
  Click(curve, curve.GetItemRect(0).TopLeft() + YPoint{3, 3});
  EXPECT_EQ(records[kCurve].list.index, 0);
  // With everything selected, the new text replaces "Some words" and does not add to it.
  Get<YEdit>(kText).SelectAll();
  Get<YEdit>(kText).InsertText("Other");
  screen->windows.desktop->Run();
  EXPECT_EQ(records[kText].textValue, "Other");
  // One entry for each edit, in the order of the clicks. Two entries for the same control would
  // mean that the panel reports a change twice.
  EXPECT_THAT(effect.changed, ElementsAre(kLoud, kHold, kSync, kCurve, kText));
  Click(Get<YButton>(kReset));
  EXPECT_EQ(pressed, kReset);

  // The effect changes them, too.
  effect.records[kLoud].toggle.value = effect.records[kHold].toggle.value = 1;
  effect.records[kGain].flags &= ~kParameterEnabled;
  // The records were changed behind the panel's back, so it shows them only after this call.
  panel->UpdateAllControls();
  EXPECT_EQ(Get<YCheckBox>(kLoud).GetState(), YCheckBoxState::On);
  EXPECT_TRUE(Get<YButton>(kHold).IsSwitched());
  EXPECT_FALSE(panel->FindControl(kGain)->IsEffectivelyEnabled());

  // The group's switch is the shared value on, which starts at 1. Turning it off must also disable
  // the controls that belong to the group.
  Click(*panel->FindControl(kGroup), 0);
  EXPECT_EQ(on, 0);
  EXPECT_FALSE(panel->FindControl(kSteps)->IsEffectivelyEnabled());
}

TEST_F(Panel, TellsTheRangeWithoutTouchingTheValue) {
  YParameterDescription& gain = effect.AddGain();
  gain.help = "Loudness.";
  gain.format = "{0.1} dB";
  gain.number.value = 0.75;
  Show();
  // The ends 0 and 1 and the default 0.5 all appear in the record's own format. Making these texts
  // must not leave one of those numbers in the record, which holds 0.75.
  EXPECT_EQ(panel->FindControl(0)->help,
            "Loudness.<p><range>Range: 0.0 dB to 1.0 dB, default 0.5 dB</range>");
  EXPECT_EQ(gain.number.value, 0.75);
}

/// Each row: the groups, then how they stand in lines.
TEST_F(Panel, OrdersAndJoinsGroups) {
  effect.AddGroup("A").moves[0] = 2;
  effect.AddGroup("B");
  effect.AddGroup("C").flags |= kParameterJoinsInSliders;
  effect.AddGroup("D").moves[0] = -9;
  Show();
  std::vector<std::pair<int, int>> places;
  for (int i = 0; i < 4; ++i) {
    const YPoint place = panel->FindControl(i)->GetAbsolutePosition();
    // With y before x, comparing two pairs gives the order of reading: first by line, then from
    // left to right within a line.
    places.emplace_back(place.y, place.x);
  }
  // D first, then B with C beside it, then A.
  EXPECT_LT(places[3], places[1]);
  EXPECT_LT(places[1], places[2]);
  EXPECT_EQ(places[1].first, places[2].first);
  EXPECT_GT(places[0].first, places[2].first);
}

TEST_F(Panel, ShowsAdvancedParametersInAWindow) {
  // Three cases: record 0 is advanced and also in the main panel, record 1 is advanced alone, and
  // record 2 is in the main panel alone.
  effect.AddGain("Both").flags |= kParameterAdvanced;
  effect.AddGain("Advanced").flags |= kParameterAdvanced;
  effect.records[1].flags &= ~kParameterInMainPanel;
  effect.AddGain("Main");
  for (int i = 0; i < 20; ++i) effect.AddGain("More").flags &= ~kParameterInMainPanel;
  Show("Silver", true);
  EXPECT_TRUE(panel->FindControl(0));
  EXPECT_FALSE(panel->FindControl(1));
  EXPECT_TRUE(panel->FindControl(2));

  const auto all = YWindows::GetInstance()->windows;
  const auto found = std::ranges::find(all, YString("Advanced settings"), &YControl::caption);
  ASSERT_NE(found, all.end());
  auto& advanced = static_cast<YPluginParameters&>(**found);
  // Searches depth first and returns null when no control has the name. A lambda cannot call
  // itself by name, so it receives itself as its first argument.
  const auto find = [](auto& self, YControl& control, const YString& name) -> YControl* {
    if (control.identifier == name) return &control;
    for (const auto& child : control.children) {
      if (YControl* const deeper = self(self, *child, name)) return deeper;
    }
    return nullptr;
  };
  static_cast<YButton&>(*find(find, *panel, "AdvancedButton")).Click({});
  YEventProcessor::ProcessEvents();
  screen->Save("panel-advanced");
  EXPECT_TRUE(advanced.IsVisibleOnScreen());
  EXPECT_GT(advanced.height, 100);
  EXPECT_TRUE(advanced.FindControl(1));
  EXPECT_FALSE(advanced.FindControl(2));

  // Record 0 has a control in each of the two panels. Moving this one must report a single change
  // and carry the other along, without the second control reporting it again.
  auto& twin = static_cast<YTracker&>(*advanced.FindControl(0));
  twin.SetRelativeValue(1);
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(effect.changed, ElementsAre(0));
  EXPECT_EQ(Get<YTracker>(0).GetShownSpan().to, 1);
}

TEST_F(Panel, OffersThePresetsOfAGroup) {
  effect.AddGroup("Group");
  auto& gain = effect.AddGain().number.value;
  effect.AddGroup("Other");
  auto& other = effect.AddGain("Gain 2").number.value;
  YPresetManagerPluginGroupBase group(effect, 0, "PanelTest");
  effect.records[0].group.presets = &group.presets;
  std::vector<int64_t> told;
  // Plays the host: the first argument of each report of a changed parameter goes into told, and
  // other requests are answered with 0.
  effect.SetHost(&told, [](void* host, int64_t request, YEventArguments* arguments) -> int64_t {
    if (request != YPlugin::kParameterChanged) return 0;
    static_cast<std::vector<int64_t>*>(host)->push_back((*arguments)[0].value);
    return 0;
  });
  Show();
  // Both presets are saved with 0.25. The value then moves to 1, so that loading a preset can be
  // seen.
  gain = 0.25;
  for (const char* name : {"1", "2"}) group.presets.SaveNewPreset(YString::FromLiteral(name));
  gain = 1;
  other = 1;
  YControl& shown = *panel->FindControl(0);
  EXPECT_EQ(shown.ownedObjects.size(), 2u) << "there is no room for more";
  Click(shown, 0);
  EXPECT_EQ(gain, 0.25);
  // This gain belongs to the second group, which the presets of the first must leave alone.
  EXPECT_EQ(other, 1);
  EXPECT_THAT(told, ElementsAre(0, 1)) << "the host records them";
}

TEST_F(Panel, TheWindowGoesOnWhenBuildingFails) {
  struct Faulty : Effect {
    void CreateEditor(YPluginEditorRecord&) override { throw YException("no"); }
  } faulty;
  Show();
  EXPECT_THROW(panel->CreateControls(&faulty), YException);
  EXPECT_TRUE(screen->window.shown) << "else nothing in it would ever be painted again";
  // The faulty effect is a local and dies before the panel does, so the panel has to let go of it
  // here.
  panel->CreateControls(nullptr);
}

TEST_F(Panel, ScrollsWhatFindsNoRoom) {
  effect.AddGroup("All").flags |= kParameterCollapsable;
  for (int i = 0; i < 30; ++i) effect.AddGain();
  Show("Default", true);
  screen->Save("panel-scrolled");
  EXPECT_LE(panel->height, 420);
  // Record 0 is the group, so 30 is the last gain. It lies below the window's height of 420, while
  // the panel itself stays within it.
  EXPECT_GT(panel->FindControl(30)->GetAbsolutePosition().y, 420);
  const auto& scroller = static_cast<const YScroller&>(*panel->clientControl);
  EXPECT_TRUE(scroller.verticalBar.IsEffectivelyEnabled());
  panel->FindControl(0)->SetCollapsed(true);
  // A collapsed group needs so little height that there is nothing left to scroll.
  EXPECT_FALSE(scroller.verticalBar.IsEffectivelyEnabled());
  panel->CreateControls(nullptr);
  EXPECT_TRUE(panel->children.empty());
}

}  // namespace
