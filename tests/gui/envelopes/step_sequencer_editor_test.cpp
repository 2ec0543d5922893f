/*
 * Drives the step sequencer window with simulated clicks and drags and checks what it writes into
 * the step values, types and count. The window edits that data directly while it is open, so OK
 * has nothing left to send, whereas Cancel has to put the old state back and report it. Open makes
 * the window and attaches a change counter; At turns a step and a level into a desktop position
 * for the mouse. Further tests cover presets with bad numbers, a plain window over a bare array
 * without types, and pictures.
 */
#include "gui/envelopes/step_sequencer_editor.h"

#include <gmock/gmock.h>

#include "gui/controls/button.h"
#include "gui/graphs/generator_screen.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/caption_button.h"
#include "io/xml/xml_item.h"

namespace {

using testing::Each;
using testing::ElementsAre;

class StepSequencerEditorTest : public testing::Test, protected GeneratorScreen {
 protected:
  StepSequencerEditorTest() { screen.Show(); }
  void Open() {
    desktop.Advance(1000);
    window = std::make_unique<YStepSequencerEditor>(&screen.window, YString("steps"), generator);
    window->OnNotify.AddHandler<&Listener::Count>(changes);
    window->ShowModeless();
    desktop.Run();
  }
  /// The middle of a step, at a level.
  plat::Point At(int32_t step, double level) const {
    const auto& graph = Find<YGraphEditor>(*window, "graph");
    const YRect& plot = graph.GetPlot();
    const YPoint corner = YPoint{window->x, window->y} + graph.GetAbsolutePosition();
    const double row = graph.GetMapping(YVertical, -1, 1).ToPixel(level);
    // Steps share the plot's width evenly, and an odd multiple of half a step hits the middle:
    // with 16 steps on 320 pixels, step 1 gives 320 * 3 / 32 = 30, between its edges at 20 and 40.
    // Multiplying before dividing keeps the rounding loss below one pixel.
    return {corner.x + plot.left + plot.Width() * (2 * step + 1) / (2 * generator.stepCount),
            corner.y + static_cast<int32_t>(std::lround(row))};
  }

  std::unique_ptr<YStepSequencerEditor> window;
  Listener changes;
};

TEST_F(StepSequencerEditorTest, StepsArePaintedWithTheChosenType) {
  Listener values, types;
  generator.events.OnStepChange.AddHandler<&Listener::Note>(values);
  generator.events.OnStepTypeChange.AddHandler<&Listener::Note>(types);
  Open();
  desktop.Click(At(1, 0.5));
  Click(Find(*window, "Type12"));
  Drag(At(3, -0.5), At(4, -0.5));
  EXPECT_NEAR(generator.stepValues[1], 0.5, 0.01);
  EXPECT_NEAR(generator.stepValues[4], -0.5, 0.01);
  // Step 1 was painted before a type was chosen, so it is missing among the types.
  EXPECT_THAT(values.items, ElementsAre(1, 3, 4));
  EXPECT_THAT(types.items, ElementsAre(3, 4));
  EXPECT_EQ(generator.stepTypes[4], 12);
  Click(Find(*window, "Type12"));
  desktop.Advance(1000);
  Drag(At(5, 0), At(5, 0), plat::Right);
  EXPECT_EQ(generator.stepValues[5], -1) << "the base";
  EXPECT_EQ(generator.stepTypes[5], 0);
  EXPECT_GT(changes.count, 2);

  // What the host has recorded is taken back there, too.
  values.items.clear();
  types.items.clear();
  Click(Find(*window, "cancelbutton"));
  EXPECT_THAT(values.items, ElementsAre(1, 3, 4));
  EXPECT_THAT(types.items, ElementsAre(3, 4));
}

TEST_F(StepSequencerEditorTest, CancelGivesBackAllThatCanBeChanged) {
  generator.stepTypes[3] = 7;
  const YSignalGeneratorSettings before = generator;
  // The first pass ends with OK and keeps the edits, the second with Cancel. The comparisons after
  // the loop therefore judge what Cancel has restored.
  for (const bool cancels : {false, true}) {
    Open();
    for (const char* name : {"Count", "RandomValues", "RandomShapes"}) {
      Click(Find(*window, YString::FromCString(name)));
    }
    // The base button is looked up by identifier among the window's owned objects; the style then
    // yields the caption control that stands for it and can be clicked.
    auto& base = *std::ranges::find(window->ownedObjects, "StepBaseLowest", [](const auto& button) {
                    return button->identifier;
                  })->get();
    Click(*window->GetStyle().GetCaptionButton(*window, base));
    EXPECT_EQ(generator.stepCount, 17);
    EXPECT_NE(generator.stepValues, before.stepValues);
    EXPECT_NE(generator.stepTypes, before.stepTypes);
    EXPECT_EQ(generator.stepValues[17], before.stepValues[17]) << "beyond the last step";
    EXPECT_FALSE(generator.stepBaseLowest);
    changes.count = 0;
    Click(Find(*window, cancels ? YString("cancelbutton") : YString("okbutton")));
    // The bool counts as 0 or 1: OK must send no notice, Cancel exactly one.
    EXPECT_EQ(changes.count, cancels);
    // OK has kept the edits, so the settings are put back by hand; the second pass then starts
    // from the state it has to restore.
    if (!cancels) static_cast<YSignalGeneratorSettings&>(generator) = before;
  }
  EXPECT_EQ(generator.stepCount, before.stepCount);
  EXPECT_EQ(generator.stepValues, before.stepValues);
  EXPECT_EQ(generator.stepTypes, before.stepTypes);
  EXPECT_TRUE(generator.stepBaseLowest);
}

TEST_F(StepSequencerEditorTest, PresetsHoldStepsAndTypes) {
  generator.stepCount = 3;
  generator.stepValues[1] = 0.25;
  generator.stepTypes[2] = 36;
  Open();
  YXMLItem preset;
  window->StorePreset(preset);
  generator.stepCount = 4;
  generator.stepValues.fill(0);
  generator.stepTypes.fill(1);
  EXPECT_TRUE(window->LoadPreset(preset));
  EXPECT_EQ(generator.stepCount, 3);
  EXPECT_EQ(generator.stepValues[1], 0.25F);
  // The preset held 3 steps, so the fourth type keeps the 1 it was filled with.
  EXPECT_THAT(std::span(generator.stepTypes).first(4), ElementsAre(0, 0, 36, 1));
}

/// Also those of older versions, in which each entry is an element.
TEST_F(StepSequencerEditorTest, PresetsCantLeadOutOfTheArrays) {
  Open();
  YXMLItem preset;
  preset.SetAttribute("Count", "4000000000");
  preset.SetAttribute("Item0", "7");
  preset.SetAttribute("Item1", "nan");
  preset.AddSubItem("Item2").SetAttribute("value", "-0.5");
  preset.SetAttribute("Types0", "99");
  preset.AddSubItem("Types31").SetAttribute("value", "5");
  window->LoadPreset(preset);
  // 4000000000 exceeds the 32 entries of the arrays and becomes 32; further down, -1 becomes 2.
  // Likewise 7 is cut to 1, nan becomes 0 and type 99 becomes 36.
  EXPECT_EQ(generator.stepCount, 32);
  EXPECT_THAT(std::span(generator.stepValues).first(4), ElementsAre(1, 0, -0.5, 0));
  EXPECT_EQ(generator.stepTypes[0], 36);
  EXPECT_EQ(generator.stepTypes[31], 5);
  preset.SetAttribute("Count", "-1");
  window->LoadPreset(preset);
  EXPECT_EQ(generator.stepCount, 2);
}

TEST_F(StepSequencerEditorTest, PlainStepsHaveNoTypes) {
  int32_t count = 40;
  std::array<float, 32> values;
  values.fill(0.25);
  // Both count and values are edited in place, so they have to outlive the window; 40 is cut to
  // the 32 entries there are. The last number in the braces is the level a right drag paints, here
  // 0.5.
  YStepSequencerEditor plain(&screen.window, "plain", count, values, {0, 1, 0.5});
  plain.ShowModeless();
  desktop.Run();
  EXPECT_EQ(count, 32);
  EXPECT_FALSE(FindIn(plain, "Types") || FindIn(plain, "RandomValues"));
  const YControl& graph = Find(plain, "graph");
  Drag(GetPlace(graph, 0.1, 0.1), GetPlace(graph, 0.95, 0.1), plat::Right);
  EXPECT_THAT(values, Each(0.5F));
  Click(Find(plain, "cancelbutton"));
  EXPECT_THAT(values, Each(0.25F));
}

TEST(StepSequencerPictures, InBothSkins) {
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      SkinnedWindow screen({940, 520}, YString::FromCString(skin), factor);
      YSignalGenerator generator;
      generator.stepBaseLowest = false;
      generator.stepValues = {0.9, 0.35, -0.2, 0.6, 0.15, -0.55, 0.35, -0.8};
      generator.stepTypes = {0, 1, 4, 12, 0, 18, 28, 3};
      screen.Show();
      const std::string suffix = std::string(skin) + "-" + std::to_string(factor);
      YStepSequencerEditor editor(&screen.window, "steps", generator);
      editor.ShowModeless();
      GeneratorScreen::Find<YButton>(editor, "Type12").Click({});
      screen.Save("step-sequencer-" + suffix);
      int32_t count = 8;
      std::array<float, 32> values = {0.1, 0.3, 0.5, 0.2, 0.9, 0.7, 1, 0.4};
      // Opens while the first window is still alive. Locals are destroyed in reverse order, so
      // both windows are gone before the data they edit.
      YStepSequencerEditor plain(&screen.window, "plain", count, values, {0, 1, 0});
      plain.ShowModeless();
      screen.Save("step-sequencer-plain-" + suffix);
    }
  }
}

}  // namespace
