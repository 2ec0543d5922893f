/*
 * Works the windows that edit a signal generator with simulated clicks, and compares what the
 * generator then holds with what it held before. The fixture keeps one window at a time on a
 * simulated desktop and counts its notifications; its helpers run the message loop after acting,
 * so that input takes effect. Two functions make tones and wave files for the tests of loading and
 * analysis, where a result may come later and is waited for. The last two tests keep pictures at
 * several scales and check window sizes and dark pixels.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <fstream>
#include <numbers>
#include <thread>

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/message_window.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/envelopes/envelope_type_selector.h"
#include "gui/generators/signal_generator_windows.h"
#include "gui/graphs/generator_screen.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"

namespace {

using Controls = YSignalGeneratorEditor::Controls;
using testing::ElementsAre;

/// A tone that is struck again and again.
void Strike(YAudioSampleBuffer& sample) {
  // Three seconds, struck anew every 0.7 seconds, when the level has fallen to exp(-2.1), about
  // 0.12. The partials add up to 0.95 at most, so MakeWave can turn them into 16 bits without
  // overflow.
  sample.Allocate(1, 3 * 44100);
  for (int i = 0; i < sample.Length(); ++i) {
    const double time = i / 44100.0, angle = 2 * std::numbers::pi * 110 * time;
    const double level = std::exp(-3 * std::fmod(time, 0.7));
    sample.Channel(0)[i] = static_cast<float>(
        level * (0.6 * std::sin(angle) + 0.2 * std::sin(3 * angle) + 0.15 * std::cos(7 * angle)));
  }
}

/// Of a sound of 16 bits and two channels, a gigabyte long.
const std::string kWaveHeader(
    "RIFF\x24\x00\x00\x40WAVEfmt \x10\0\0\0\x01\0\x02\0\x44\xAC\0\0\x10\xB1\x02\0\x04\0\x10\0"
    "data\0\0\0\x40",
    44);

/// A file with one channel of the sample, and a silent one.
std::string MakeWave(const YAudioSampleBuffer& sample) {
  // Puts the lowest byte first. The shift keeps the sign, so negative numbers come out in two's
  // complement: -2 in two bytes is FE FF.
  const auto little = [](int number, int bytes) {
    std::string text;
    for (; bytes > 0; --bytes, number >>= 8) text += static_cast<char>(number);
    return text;
  };
  // The last four bytes of the header give way to the real data size. A frame has two channels of
  // two bytes, so 4096 samples make 16384 bytes.
  std::string wave = kWaveHeader.substr(0, 40) + little(4 * sample.Length(), 4);
  for (int i = 0; i < sample.Length(); ++i) {
    wave += little(static_cast<int>(32767 * sample.Channel(0)[i]), 2) + little(0, 2);
  }
  return wave;
}

class GeneratorWindows : public testing::Test {
 protected:
  // The assignment destroys the window shown before, and references to its controls end with it.
  // The counts of the listeners go on.
  void Show(std::unique_ptr<YControl> made) {
    window = std::move(made);
    window->OnNotify.AddHandler<&Listener::Count>(changes);
    window->ShowModeless();
    windows.Run();
  }
  YControl& Find(const YString& name) const { return GeneratorScreen::Find(*window, name); }
  void Click(const YString& name, double x = 0.5) {
    windows.desktop->Advance(1000);  // two clicks at once would be something else
    windows.desktop->Click(GeneratorScreen::GetPlace(Find(name), x));
    windows.Run();
  }
  // Calls the button without the mouse. A switchable button gets the opposite of its present
  // state, another one gets false.
  void ClickCaptionButton(YControl& control, const YString& name) {
    for (const auto& button : control.ownedObjects) {
      if (button->identifier == name) button->Click(button->switchable && !button->IsSwitched());
    }
    windows.Run();
  }
  // Gives up after 1000 rounds of 5 ms, some five seconds. The condition is asked once more at the
  // end, so it has to stay true once it is, and asking must not change it. The isHeard of the
  // tests wouldn't do here.
  template <class Condition>
  void WaitFor(Condition condition) {
    for (int i = 0; i < 1000 && !condition(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      windows.Run();
    }
    EXPECT_TRUE(condition());
  }

  // Members are destroyed from the last to the first, so the window goes before the listeners, the
  // generator and the desktop.
  SkinnedWindows windows{"Silver"};
  YSignalGenerator generator;
  Listener changes, events;
  std::unique_ptr<YControl> window;
};

TEST_F(GeneratorWindows, WhatTheUserChangesIsHeardAndTheHostKnows) {
  Show(YMakeAdvancedGeneratorWindow(generator));
  generator.events.OnShapeHarmonicChange.AddHandler<&Listener::Note>(events);
  generator.events.OnShapeHarmonicPhaseChange.AddHandler<&Listener::Note>(events);
  generator.events.OnTransformationChange.AddHandler<&Listener::Count>(events);
  auto heard = generator.GetTable();
  // Compares the table with that of the last call: exchange returns the old copy and stores the
  // new one before the two are compared.
  const auto isHeard = [&] { return std::exchange(heard, generator.GetTable()) != heard; };
  Click("5", 0.8);
  EXPECT_TRUE(isHeard());
  Click("5phase", 0.8);
  EXPECT_TRUE(isHeard());
  EXPECT_THAT(events.items, ElementsAre(3, 3));
  Click("Halve", 0.8);
  EXPECT_TRUE(isHeard());
  EXPECT_EQ(events.count, 1);

  // Bends the curve while it is switched off, so that the switch makes a difference to the table.
  // The curve needs to have a point already.
  generator.operations.transform.points.insert(generator.operations.transform.points.begin() + 1,
                                               {0.3, 0.8});
  YControl& transform = Find("Transform");
  EXPECT_FALSE(transform.childrenTakeInput);
  ClickCaptionButton(transform, "Enabled");
  EXPECT_TRUE(transform.childrenTakeInput);
  EXPECT_TRUE(isHeard());
  EXPECT_EQ(changes.count, 4);
  ClickCaptionButton(transform, "Enabled");
  EXPECT_FALSE(transform.childrenTakeInput);
  EXPECT_TRUE(isHeard());
}

/// Whatever is wrong with a file, the user reads it, and goes on with what there was.
TEST_F(GeneratorWindows, FilesThatAreNoSamplesLeaveEverythingAsItWas) {
  const TempFolder folder;
  const auto path = [&](const char* name) { return (folder.Path() / name).string(); };
  // The stream is a temporary that closes at the end of its statement, so the content is written
  // before the size is set.
  const auto write = [&](const char* name, const std::string& content, uintmax_t size) {
    std::ofstream(path(name), std::ios::binary) << content;
    std::filesystem::resize_file(path(name), size);
  };
  write("empty.wav", "", 0);
  // Silence takes no room on the disk.
  write("long.wav", kWaveHeader, 44 + (1u << 30));
  YAudioSampleBuffer ramp;
  ramp.Allocate(1, 4096);
  for (int i = 0; i < 4096; ++i) ramp.Channel(0)[i] = static_cast<float>(i / 4096.0);
  const std::string tone = MakeWave(ramp);
  write("tone.wav", tone, tone.size());

  Show(YMakeAdvancedGeneratorWindow(generator));
  YControl& panel = Find("CustomSample");
  // Stands in for the user's choice: the file event is queued by hand and the dialog ends without
  // a result of its own. The cast throws if another window is on top.
  const auto load = [&](const char* name) {
    ClickCaptionButton(panel, "Load");
    auto& dialog = dynamic_cast<YFileDialog&>(windows.GetTop());
    EXPECT_EQ(dialog.caption, "Load custom sample");
    dialog.OnFile.AddPending({{}, YString::FromUTF8(path(name).c_str())});
    dialog.EndWindow(YModalValue::None);
    windows.Run();
  };
  for (const char* name : {"missing.wav", "empty.wav", "long.wav"}) {
    SCOPED_TRACE(name);
    load(name);
    WaitFor([&] { return dynamic_cast<YMessageDialogWindow*>(&windows.GetTop()); });
    windows.GetTop().CancelWindow();
    windows.Run();
    EXPECT_EQ(&windows.GetTop(), window.get());
    EXPECT_FALSE(generator.customSample);
    EXPECT_FALSE(panel.childrenTakeInput);
  }
  load("tone.wav");
  WaitFor([&] { return panel.childrenTakeInput; });
  EXPECT_NEAR(generator.sampleTable[4096], 0.5, 0.01);
  Click("Depth");
  EXPECT_NEAR(generator.sampleDepth, 0.5, 0.01);
  // One for the tone and one for the depth, so the three files that failed have caused no
  // notification.
  EXPECT_EQ(changes.count, 2);
}

TEST_F(GeneratorWindows, HarmonicsComeFromDrawsAndSamples) {
  generator.mode = YSignalGeneratorKind::Harmonics;
  generator.events.OnHarmonicsChange.AddHandler<&Listener::Count>(events);
  generator.harmonics.sampleFilePath = "/nowhere/tone.wav";
  Show(YMakeHarmonicsGeneratorWindow(generator, Controls::Knobs));
  auto& log = static_cast<YEdit&>(Find("Log"));
  const auto getLog = [&] { return log.GetText().ToStdString(); };
  WaitFor([&] { return getLog().find("/nowhere/tone.wav") != std::string::npos; });

  auto heard = generator.harmonics.magnitudes;
  const auto isHeard = [&] {
    return std::exchange(heard, generator.harmonics.magnitudes) != heard;
  };
  Click("NewSeed");
  EXPECT_TRUE(isHeard());
  Click("NewSeed");
  EXPECT_TRUE(isHeard());
  EXPECT_EQ(log.GetText(), "Sample not loaded or too short.");
  EXPECT_EQ(events.count, 2);

  // With no path there is no file to load, and the next window works on the sample that is put
  // here directly.
  generator.harmonics.sampleFilePath = {};
  Strike(generator.harmonics.analysisSample);
  Show(YMakeHarmonicsGeneratorWindow(generator, Controls::Trackers));
  changes.count = 0;
  Click("Fullness", 0.9);
  EXPECT_TRUE(isHeard());
  EXPECT_EQ(events.count, 3);
  EXPECT_EQ(changes.count, 1);
  // Looked up again, since the log above belonged to the window that the second Show destroyed.
  EXPECT_THAT(static_cast<YEdit&>(Find("Log")).GetText().ToStdString(),
              testing::StartsWith("Sample analyzed"));

  // The position follows the mouse, and the harmonics follow the position.
  const auto& graph = static_cast<YGraphEditor&>(Find("Sample"));
  // GetPlace takes a share of the whole control, so a position in the plot becomes pixels first
  // and then a share of the graph's width.
  const auto getPlace = [&](double position) {
    const double x = graph.GetPlot().left + position * graph.GetPlot().Width();
    return GeneratorScreen::GetPlace(graph, x / graph.width);
  };
  // The button goes down where the position already stands and is held through both moves, so 0.45
  // has to arrive in the same drag as 0.3.
  windows.desktop->MoveTo(getPlace(generator.harmonics.samplePosition));
  windows.desktop->Press(plat::Left);
  for (const double position : {0.3, 0.45}) {
    windows.desktop->MoveTo(getPlace(position));
    windows.Run();
    EXPECT_NEAR(generator.harmonics.samplePosition, position, 0.01);
    EXPECT_TRUE(isHeard());
  }
  windows.desktop->Release(plat::Left);
}

/// A preset names another file than the one that was loaded before it.
TEST_F(GeneratorWindows, HarmonicsComeFromTheFileOfTheSettings) {
  const TempFolder folder;
  const std::string path = (folder.Path() / "tone.wav").string();
  YAudioSampleBuffer tone;
  Strike(tone);
  std::ofstream(path, std::ios::binary) << MakeWave(tone);

  // The same tone as in the file, but under another path, so the refusal below comes from the path
  // and not from the sound.
  Strike(generator.harmonics.analysisSample);
  generator.harmonics.analysisSamplePath = "other.wav";
  generator.harmonics.sampleFilePath = YString::FromUTF8(path.c_str());
  generator.GenerateHarmonics();
  EXPECT_EQ(generator.harmonics.analysisMessage, "Sample not loaded or too short.");

  // Opened and left alone, the window leaves the harmonics alone.
  const auto isLoaded = [&] {
    return generator.harmonics.analysisSamplePath == generator.harmonics.sampleFilePath;
  };
  const auto stored = generator.harmonics.magnitudes;
  Show(YMakeHarmonicsGeneratorWindow(generator, Controls::Trackers));
  WaitFor(isLoaded);
  EXPECT_EQ(generator.harmonics.magnitudes, stored);

  // What the user changes while the file is on its way counts, and so does the file. The host may
  // have loaded the settings into an open window.
  generator.harmonics.analysisSamplePath = generator.harmonics.sampleFilePath = "";
  window->Actualise();
  generator.harmonics.sampleFilePath = YString::FromUTF8(path.c_str());
  window->Actualise();
  // Raises the event directly because the fixture's Click would run the message loop, and the file
  // might arrive first. After this change the load ends in a new analysis, unlike the one above
  // that left the harmonics as stored.
  static_cast<YButton&>(Find("NewSeed")).OnClick.Raise({});
  EXPECT_EQ(generator.harmonics.analysisMessage, "Sample not loaded or too short.");
  WaitFor(isLoaded);
  EXPECT_THAT(generator.harmonics.analysisMessage.ToStdString(),
              testing::StartsWith("Sample analyzed"));
}

TEST(GeneratorWindowPictures, StayOnTheScreen) {
  struct Case {
    const char* skin;
    double factor;
    plat::Size screen;
  };
  // A factor of 2 on 2560 by 1600 leaves as much room as 1 on 1280 by 800. The tightest case is
  // 1.25 on 1366 by 728, about 1092 by 582 unscaled.
  for (const auto& [skin, factor, size] :
       {Case{"Silver", 1, {1280, 800}}, Case{"Default", 1, {1280, 800}},
        Case{"Silver", 2, {2560, 1600}}, Case{"Silver", 1.25, {1366, 728}}}) {
    SkinnedWindows windows(YString::FromCString(skin), factor, size);
    YSignalGenerator generator;
    generator.operations.skew = 0.24;
    generator.operations.harmonicLevels = {0.5, 0, 0.2};
    generator.operations.transformEnable = true;
    Strike(generator.harmonics.analysisSample);
    generator.GenerateHarmonics();
    const std::string suffix = skin + std::string("-") + std::to_string(size.w);
    // Owns the window, which is therefore gone before the next picture is taken. The screen is
    // kept first, so there is a picture even if a size is wrong.
    const auto keep = [&](std::unique_ptr<YControl> window, const std::string& name) {
      window->ShowModeless();
      windows.desktop->Advance(100);
      KeepScreen(*windows.desktop, name + suffix);
      EXPECT_LE(window->width, size.w);
      EXPECT_LE(window->height, size.h);
    };
    keep(YMakeAdvancedGeneratorWindow(generator), "generator-advanced-");
    keep(YMakeHarmonicsGeneratorWindow(generator, Controls::Trackers), "generator-harmonics-");
    keep(YMakeHarmonicsGeneratorWindow(generator, Controls::Knobs), "generator-knobs-");
  }
}

TEST(GeneratorWindowPictures, ShowCurvesAtAnySize) {
  for (const double factor : {0.8, 1.0, 2.0}) {
    SkinnedWindows windows("Silver", factor, {1600, 1000});
    YSignalGenerator generator;
    YWindow window(nullptr, YString(), YString("Window"), {1, 1});
    auto& types = window.AddChild<YEnvelopeTypeSelector>("types", YEnvelopePointType::Mode1);
    auto& editor = window.AddChild<YSignalGeneratorEditor>("generator", &generator);
    window.AddLayout<YLayoutTop>().AddControl(types);
    window.SetClientControl(&editor);
    window.ShowModeless();
    // Puts the window in the corner of the screen, so that positions within it are also positions
    // in the screen's pixels, where the ink is counted.
    YWindows::GetInstance()->GetWindowSystem().SetPosition(window, {});
    windows.Run();
    KeepScreen(*windows.desktop, "curves-" + std::to_string(factor).substr(0, 3));

    const plat::Image screen = windows.desktop->GetScreen();
    const auto countInk = [&](const YRect& rect) {
      int32_t count = 0;
      for (int32_t y = rect.top; y <= rect.bottom; ++y) {
        for (int32_t x = rect.left; x <= rect.right; ++x) {
          count += YColor::FromRGB(screen.pixels[y * screen.size.w + x]).green < 100;
        }
      }
      return count;
    };
    for (size_t i = 0; i < std::size(kEnvelopePointTypeNames); ++i) {
      YRect picture = types.GetItemRect(static_cast<int32_t>(i)) + types.GetAbsolutePosition();
      // Only the upper half is searched, so ink further down can't pass for the curve.
      picture.bottom -= picture.Height() / 2;
      EXPECT_GT(countInk(picture), 10) << i << " at " << factor;
    }
    const YControl& shape = windows.Find(editor, "ShapeMode");
    const YRect sine = YRect::At(shape.GetAbsolutePosition(), shape.GetEffectiveSize());
    EXPECT_GT(countInk(sine.Shrunk({4, 4})), 10) << factor;
  }
}

}  // namespace
