/*
 * Works the editor of a signal generator with mouse, wheel and keys on a simulated desktop, and
 * compares the values, table and events of the generator afterwards. Where a test writes into the
 * generator directly and needs the controls to follow, it raises OnAutomation or calls Actualise.
 * One test sends random input while a second thread keeps changing the generator under its lock.
 * The last one keeps pictures in two skins at two scales.
 */
#include "gui/generators/signal_generator_editor.h"

#include <gmock/gmock.h>

#include <atomic>
#include <random>
#include <thread>

#include "gui/controls/value_control.h"
#include "gui/generators/signal_type_menu.h"
#include "gui/graphs/generator_screen.h"
#include "gui/graphs/graph_editor.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;
using Kind = YSignalGeneratorKind;

class SignalGeneratorEditorTest : public testing::Test, protected GeneratorScreen {
 protected:
  SignalGeneratorEditorTest() {
    editor.SetCaption("Signal generator", YCaptionType::Small);
    editor.OnNotify.AddHandler<&Listener::Count>(changes);
    screen.window.SetClientControl(&editor);
    screen.Show();
  }
  YString GetText(const YString& name) const {
    return Find<YControlValue>(editor, name).GetContent()->GetText();
  }

  // Made after the base has built the screen and the generator, and before the constructor's body
  // uses it. The window owns the editor; this is only a reference.
  YSignalGeneratorEditor& editor =
      screen.window.AddChild<YSignalGeneratorEditor>("generator", &generator);
  Listener changes;
  Listener events;
};

TEST_F(SignalGeneratorEditorTest, ASettingIsHeardAtOnceAndLeavesTheOthersAlone) {
  generator.events.OnShapeChange.AddHandler<&Listener::Count>(events);
  generator.smoothness = 0.5;  // by the host, which the editor hasn't heard of yet
  const auto table = generator.GetTable();
  Click(Find(editor, "StepDepth"));
  EXPECT_NEAR(generator.stepDepth, 0.5, 0.01);
  // The click writes the one value it is meant for. If the editor wrote back everything it shows,
  // the host's 0.5 would be lost.
  EXPECT_EQ(generator.smoothness, 0.5);
  EXPECT_NE(generator.GetTable(), table);
  EXPECT_EQ(changes.count, 1);
  EXPECT_EQ(events.count, 1);
  EXPECT_EQ(GetText("Smoothness"), "50.0%");
}

TEST_F(SignalGeneratorEditorTest, TheShapeMovesInHundredths) {
  EXPECT_EQ(GetText("Shape"), "Sine");
  Click(Find(editor, "Shape"), 0.37);
  EXPECT_NEAR(generator.shape * 100, std::round(generator.shape * 100), 1e-9);
  // Shape 5 is the sine and 6 the harmonics, so 5.5 is half of each. The value is set directly,
  // and the event makes the editor read it.
  generator.shape = 5.5;
  generator.events.OnAutomation.Raise({});
  EXPECT_EQ(GetText("Shape"), "50% Sine, 50% Harmonics");
}

TEST_F(SignalGeneratorEditorTest, ThePreviewMovesThePhase) {
  generator.events.OnPhaseChange.AddHandler<&Listener::Count>(events);
  const YControl& viewer = Find(editor, "Viewer");
  const plat::Point start = GetPlace(viewer);
  const int32_t quarter = viewer.width / 4;
  desktop.MoveTo(start);
  desktop.Press();
  for (int i = 0; i < 3; ++i) {
    // With the pointer back at the start, the same target is a new move of a quarter of the width
    // each time: 3 * 0.25 = 0.75. Otherwise the second and third would move nothing.
    desktop.MoveTo({start.x + quarter, start.y});
    desktop.Run();
  }
  EXPECT_NEAR(generator.operations.phase, 0.75, 0.01) << "the pointer has gone back each time";
  desktop.Release();
  // Two notches of 120, worth 0.01 each. This is one event, and the three moves made the others.
  desktop.Wheel(-240);
  desktop.Run();
  EXPECT_NEAR(generator.operations.phase, 0.73, 0.01);
  EXPECT_EQ(events.count, 4);

  // 0.95 + 0.25 would be 1.2, so the phase stops at 1. The pause keeps the press apart from
  // earlier ones, while the two clicks further down follow at once and reset the phase as a double
  // click.
  generator.operations.phase = 0.95;
  desktop.Advance(1000);
  Drag(start, {start.x + quarter, start.y});
  EXPECT_EQ(generator.operations.phase, 1);
  desktop.Click(start);
  desktop.Click(start);
  desktop.Run();
  EXPECT_EQ(generator.operations.phase, 0);
}

TEST_F(SignalGeneratorEditorTest, TheButtonsChangeTheMode) {
  const YControl& shape = Find(editor, "ModeNormal");
  const YControl& harmonics = Find(editor, "ModeHarmonics");
  const YControl& convert = Find(editor, "Convert");
  const auto shown = [&] { return std::tuple(shape.visible, harmonics.visible, convert.enabled); };
  EXPECT_EQ(shown(), std::tuple(true, false, true));
  Click(Find(editor, "HarmonicsMode"));
  EXPECT_EQ(shown(), std::tuple(false, true, false));
  EXPECT_EQ(generator.mode, Kind::Harmonics);
  Click(Find(editor, "ShapeMode"));
  EXPECT_EQ(shown(), std::tuple(true, false, true));

  generator.shape = 12;  // a saw
  // The shape was set directly, so its table has to be computed before it is converted. The fourth
  // harmonic of a saw has the level 1/4, and index 3 holds the root of that, 0.5.
  generator.ComputeShape();
  Click(convert);
  EXPECT_EQ(shown(), std::tuple(false, true, false));
  EXPECT_NEAR(generator.harmonics.magnitudes[3], 0.5, 0.05) << "its square is a quarter";
}

TEST_F(SignalGeneratorEditorTest, HarmonicsArePaintedAndDrawn) {
  Click(Find(editor, "HarmonicsMode"));
  generator.events.OnMagnitudeChange.AddHandler<&Listener::Note>(events);
  generator.events.OnHarmonicsChange.AddHandler<&Listener::Count>(events);
  const auto& graph = Find<YGraphEditor>(editor, "Magnitudes");
  const YRect& plot = graph.GetPlot();
  const YPoint corner = graph.GetAbsolutePosition();
  // The middle of one of 32 bars: bar 3 lies at 7/64 of the width. Multiplying first keeps the
  // integer division from losing the fraction.
  const auto at = [&](int32_t bar) {
    return plat::Point{corner.x + plot.left + plot.Width() * (2 * bar + 1) / 64,
                       corner.y + (plot.top + plot.bottom) / 2};
  };
  // The mouse jumps from bar 3 to bar 5, so bar 4 has to be filled in without having been touched.
  Drag(at(3), at(5));
  EXPECT_THAT(events.items, ElementsAre(3, 4, 5));
  EXPECT_NEAR(generator.harmonics.magnitudes[4], 0.5, 0.02);

  Click(Find(editor, "Count"), 0);
  EXPECT_EQ(generator.harmonics.count, 1);

  // Ctrl moves the settings only slightly.
  Click(Find(editor, "Randomize"));
  // The draw without Ctrl gives the value that the next one must stay close to. These two draws
  // are the only two events counted below; painting and the count add none.
  const double before = generator.harmonics.slope;
  desktop.PressKey(17);
  Click(Find(editor, "Randomize"));
  desktop.ReleaseKey(17);
  EXPECT_NEAR(generator.harmonics.slope, before, 0.1);
  EXPECT_NE(generator.harmonics.slope, before);
  EXPECT_EQ(events.count, 2);
}

TEST_F(SignalGeneratorEditorTest, TheCustomShapeIsDrawnInAWindow) {
  // At full depth the envelope has its say in the table, so deleting its points is heard. The
  // table copied here is what cancelling has to bring back.
  generator.envelopeDepth = 1;
  editor.Actualise();
  const auto table = generator.GetTable();
  Click(Find(editor, "EditEnvelopeDepth"));
  YControl* const window = YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow();
  ASSERT_EQ(window->identifier, "signalenvelopeeditor");
  auto& graph = Find<YGraphEditor>(*window, "graph");
  graph.SetFocus();
  desktop.PressKey(17);
  desktop.PressKey('A');
  desktop.ReleaseKey(17);
  desktop.PressKey(YKeyDelete);
  desktop.Run();
  EXPECT_NE(generator.GetTable(), table);
  Click(Find(*window, "cancelbutton"));
  EXPECT_EQ(generator.GetTable(), table);
}

TEST_F(SignalGeneratorEditorTest, ARightClickOnThePreviewOffersTheShapes) {
  generator.shape = 7.5;
  generator.events.OnShapeChange.AddHandler<&Listener::Count>(events);
  // Opens the menu with a right click and presses the keys in the order given. The pause keeps the
  // next click from becoming a double click.
  const auto choose = [&](const auto&... keys) {
    desktop.Click(GetPlace(Find(editor, "Viewer")), plat::Right);
    desktop.Run();
    (desktop.PressKey(keys), ...);
    desktop.Run();
    desktop.Advance(1000);
  };
  choose(YKeyEscape);
  EXPECT_EQ(generator.shape, 7.5);
  choose(YKeyHome, YKeyDown, YKeyDown, YKeyRight, YKeyEnter);
  EXPECT_EQ(generator.shape, 5);
  EXPECT_EQ(GetText("Shape"), "Sine");
  EXPECT_EQ(events.count, 1);
  choose(YKeyEnd, YKeyLeft, YKeyEnter);
  EXPECT_EQ(YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow()->caption, "Presets");
}

TEST_F(SignalGeneratorEditorTest, TheStateIsThatOfTheGenerator) {
  generator.shape = 3.25;
  YXMLItem item;
  editor.SaveState(item);
  YSignalGenerator other;
  YSignalGeneratorEditor second(nullptr, "generator", &other);
  second.RestoreState(item);
  EXPECT_EQ(other.shape, 3.25);
  // The comma operator computes this generator's table before it is compared, because its shape
  // was set without doing so.
  EXPECT_EQ(other.GetTable(), (generator.ComputeShape(), generator.GetTable()));

  item.SetAttribute("type", "full saw");
  second.LoadProperties(item);
  EXPECT_EQ(other.shape, 13);
  item.SetAttribute("type", "square");
  // An unknown type throws before the shape is changed, so it is still that of the full saw.
  EXPECT_THROW(second.LoadProperties(item), YException);
  EXPECT_EQ(other.shape, 13);
}

class SignalGeneratorEditorThreads : public SignalGeneratorEditorTest {};

/// Any mouse and any keys, in the editor and all that it opens, while a host plays the generator
/// and automates it.
TEST_F(SignalGeneratorEditorThreads, NothingBreaksAGeneratorThatIsPlayed) {
  std::atomic<bool> ends = false;
  std::thread player([&] {
    for (int i = 0; !ends; ++i) {
      {
        // Held over the changes and the check, so the table can't change between them, and
        // released before the sleep to give the editor its turn.
        const YLocker guard(generator.lock);
        generator.stepValues[static_cast<size_t>(i % 32)] = static_cast<float>(i % 3 - 1);
        generator.operations.phase = i % 100 * 0.01;
        if (i % 10 == 0) generator.ComputeShape();
        // A level that is not a number fails this comparison too, and is reported.
        const auto isNumber = [](float level) { return std::abs(level) <= 1.5F; };
        if (!std::ranges::all_of(generator.GetTable(), isNumber)) ADD_FAILURE() << i;
      }
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
  });
  // The seed is fixed, so the numbers drawn are the same in each run, though the timing of the
  // threads is not.
  std::minstd_rand random(1);
  const auto draw = [&](uint32_t count) { return static_cast<int>(random() % count); };
  // Escape is pressed often below and drags go anywhere, so the main window must neither close nor
  // change its place or size.
  screen.window.closeOnEscape = screen.window.movable = false;
  screen.window.resizableX = screen.window.resizableY = false;
  // Small buttons get as much attention as large graphs.
  const auto drawPlace = [&] {
    const YControl* control = YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow();
    if (!control) control = &screen.window;
    // Goes one level deeper with a chance of 5 in 6, and picks among the children evenly, whatever
    // their size.
    while (!control->children.empty() && draw(6) > 0) {
      control = control->children[static_cast<size_t>(draw(control->children.size()))].get();
    }
    return GetPlace(*control, draw(1000) * 0.001, draw(1000) * 0.001);
  };
  constexpr plat::Held kButtons[] = {plat::Left, plat::Left, plat::Left, plat::Right};
  constexpr int kKeys[] = {YKeyTab, YKeySpace, YKeyHome, YKeyRight, YKeyDelete};
  for (const char* opener :
       {"HarmonicsMode", "ShapeMode", "EditEnvelopeDepth", "EditStepDepth", "Advanced"}) {
    // Escape closes what the last round has opened, and the pauses keep its clicks apart from the
    // next. ShapeMode then brings the editor back from the harmonics, if it was left there.
    for (int i = 0; i < 4; ++i) {
      desktop.PressKey(YKeyEscape);
      desktop.Advance(1000);
    }
    screen.window.ActivateWindow();
    Click(Find(editor, "ShapeMode"));
    Click(Find(editor, YString::FromCString(opener)));
    for (int i = 0; i < 100; ++i) {
      // One action in five turns the wheel, one presses a key, and the other three drag the mouse,
      // with the right button once in four times.
      switch (const int key = kKeys[draw(5)]; draw(5)) {
        case 0:
          desktop.Wheel(120 * (draw(3) - 1));
          break;
        case 1:
          desktop.PressKey(key);
          desktop.ReleaseKey(key);
          break;
        default:
          const plat::Held button = kButtons[draw(4)];
          desktop.MoveTo(drawPlace());
          desktop.Press(button);
          desktop.MoveTo(drawPlace());
          desktop.Release(button);
      }
      if (i % 10 == 0) generator.events.OnAutomation.Raise({});
      desktop.Advance(draw(300));
    }
  }
  ends = true;
  // The thread uses local variables and the generator by reference, so it has to end before they
  // do.
  player.join();
}

TEST(SignalGeneratorPictures, InBothSkins) {
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      SkinnedWindow screen({608, 360}, YString::FromCString(skin), factor);
      YSignalGenerator generator;
      generator.shape = 5.35;
      generator.stepDepth = 0.25;
      generator.smoothness = 0.04;
      auto& editor = screen.window.AddChild<YSignalGeneratorEditor>("generator", &generator);
      editor.SetCaption("Signal generator", YCaptionType::Small);
      screen.window.SetClientControl(&editor);
      screen.Show();
      const std::string suffix = std::string(skin) + "-" + std::to_string(factor);
      screen.Save("signal-generator-shape-" + suffix);
      YSignalTypeMenu menu(&screen.window);
      menu.ShowModeless();
      screen.Save("signal-type-menu-" + suffix);
      menu.Dismiss();
      generator.GenerateHarmonics();
      generator.mode = Kind::Harmonics;
      editor.Actualise();
      screen.Save("signal-generator-harmonics-" + suffix);
    }
  }
}

}  // namespace
