/*
 * Works the envelope editor and its control on a simulated desktop, where keys and clicks take
 * effect once the desktop runs. The editor changes the fixture's envelope in place, and the
 * listener counts what it announces. One test plays the envelope in a second thread while random
 * input goes to the window, with both sides sharing the fixture's lock. The picture test expects
 * nothing and saves the control, the editor and its open presets for two skins at two scales.
 */
#include "gui/envelopes/envelope_editor.h"

#include <algorithm>
#include <atomic>
#include <random>
#include <thread>

#include "gui/graphs/generator_screen.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/skinned_window.h"
#include "gui/window/caption_button.h"

namespace {

class EnvelopeEditorTest : public testing::Test {
 protected:
  EnvelopeEditorTest() {
    envelope.points = {{0, 0.2}, {0.4, 0.8}, {1, 0.3}};
    envelope.points[1].type = YEnvelopePointType::Sines;
    screen.Show();
  }
  SkinnedWindow screen{{800, 600}};
  YEnvelope envelope;
  YLock lock;
  Listener changes;
};

TEST_F(EnvelopeEditorTest, CancelGivesBackTheEnvelopeWithItsOptions) {
  // A copy to compare with after cancelling, and to refill the envelope after the OK round.
  const YEnvelope before = envelope;
  // The round with OK runs first. Its count is not checked on the spot, but a notification from
  // that button would add to the next round's deletion and give 2 instead of 1.
  for (const bool cancels : {false, true}) {
    YEnvelopeEditor editor(&screen.window, "shape", "Edit signal shape", envelope, &lock);
    editor.OnNotify.AddHandler<&Listener::Count>(changes);
    editor.ShowModeless();
    screen.windows.desktop->Run();
    auto& plot = GeneratorScreen::Find(editor, "graph");
    // The keys below go to whatever has the focus, so the graph has to get it first.
    plot.SetFocus();
    // Key 17 has to be down before A for all points to be selected, and the delete key then
    // removes them together.
    screen.windows.desktop->PressKey(17);
    screen.windows.desktop->PressKey('A');
    screen.windows.desktop->ReleaseKey('A');
    screen.windows.desktop->ReleaseKey(17);
    screen.windows.desktop->PressKey(YKeyDelete);
    screen.windows.desktop->ReleaseKey(YKeyDelete);
    screen.windows.desktop->Run();
    EXPECT_TRUE(envelope.points.empty());
    // Reads the count and clears it in one step, so that a later 1 can come from the cancel button
    // alone.
    EXPECT_EQ(std::exchange(changes.count, 0), 1);
    // Written past the editor, so that cancelling has options to restore besides the points.
    envelope.drawingMode = envelope.snapToGridX = true;
    envelope.overrideUnitsY = 5;
    const YString button = cancels ? YString("cancelbutton") : YString("okbutton");
    screen.windows.desktop->Click(GeneratorScreen::GetPlace(GeneratorScreen::Find(editor, button)));
    screen.windows.desktop->Run();
    EXPECT_FALSE(editor.visible);
    if (cancels) {
      EXPECT_EQ(changes.count, 1) << "the restored envelope has to be heard";
      EXPECT_TRUE(envelope == before);
    } else {
      EXPECT_TRUE(envelope.points.empty());
      envelope = before;
    }
    // Clicks soon after a window has closed were meant for it.
    screen.windows.desktop->Advance(1000);
  }
}

TEST_F(EnvelopeEditorTest, TheControlIsDisabledWhileItHasNoEnvelope) {
  auto& label = screen.window.AddChild<YControl>("label");
  auto& control = screen.window.AddChild<YEnvelopeEditorControl>("transform", &envelope, &lock);
  // The label shares the control's state: both go off without an envelope and come back with one.
  control.linkedControl = &label;
  screen.window.SetClientControl(&control);
  control.SetEnvelope(nullptr);
  EXPECT_FALSE(control.enabled || label.enabled);
  control.SetEnvelope(&envelope, &lock);
  EXPECT_TRUE(control.enabled && label.enabled);
}

// The same fixture under a second suite name, so that a test filter can pick the threaded test by
// itself.
class EnvelopeEditorThreads : public EnvelopeEditorTest {};

/// Any mouse and any keys on the window and on all that it opens, while the envelope is played.
TEST_F(EnvelopeEditorThreads, NothingBreaksAnEnvelopeThatIsPlayed) {
  plat::MemoryDesktop& desktop = *screen.windows.desktop;
  std::atomic<bool> ends = false;
  std::thread player([&] {
    std::array<double, 64> block;
    while (!ends) {
      {
        // Held for one block and released before the checks, which read just the thread's own
        // copy, so the window gets its turns.
        const YLocker guard(lock);
        YEnvelopeComputer(envelope).ComputeRange(block.data(), 0, 1.0 / 64, 64);
      }
      // A level that is not a number fails this too, as both comparisons are then false. The
      // assertion ends the thread, and the join below still returns.
      for (const double level : block) ASSERT_TRUE(level >= -1e-9 && level <= 1 + 1e-9) << level;
      std::this_thread::yield();
    }
  });
  // The fixed seed gives the same input on each run, though not the same timing between the
  // threads.
  std::minstd_rand random(1);
  const auto draw = [&](uint32_t count) { return static_cast<int>(random() % count); };
  // Left stands here twice and so comes up in about two of three clicks.
  constexpr plat::Held kButtons[] = {plat::Left, plat::Left, plat::Right};
  constexpr int kKeys[] = {'A', YKeyDelete, YKeyTab, YKeyEnter, YKeyDown, YKeyEscape};
  std::unique_ptr<YEnvelopeEditor> editor;
  for (int i = 0; i < 300; ++i) {
    // Random input may close the editor, for instance by Escape, and the remaining rounds need an
    // open one.
    if (!editor || !editor->visible) {
      editor = std::make_unique<YEnvelopeEditor>(&screen.window, YString("shape"),
                                                 YString("Edit signal shape"), envelope, &lock);
      editor->ShowModeless();
    }
    if (draw(8) == 0) {
      const int key = kKeys[draw(std::size(kKeys))];
      desktop.PressKey(key);
      desktop.ReleaseKey(key);
    } else {
      // Seven of eight rounds click, anywhere from 0,0 to 799,599.
      desktop.Click({draw(800), draw(600)}, kButtons[draw(3)]);
    }
    desktop.Advance(300);
    desktop.Run();
  }
  // Has to come before the join, which would otherwise wait for a loop that never ends.
  ends = true;
  player.join();
}

/// Adds some curves to those of the user.
void KeepPresets(const YEnvelope& envelope) {
  // The types and curvatures below go into this copy, so the caller's envelope keeps its own.
  YEnvelope kept = envelope;
  YEnvelopeGraph graph;
  graph.SetEnvelope(&kept);
  YPresetManagerT<YEnvelopeGraph> presets(graph, "yenvelope");
  for (const YEnvelopePointType type : {YEnvelopePointType::Mode1, YEnvelopePointType::Stairs,
                                        YEnvelopePointType::Pulses, YEnvelopePointType::Sines}) {
    for (YEnvelopePoint& point : kept.points) {
      point.type = type;
      point.curvature = 0.3;
    }
    // The graph points at the copy, so each save takes the type just set: four presets a call.
    presets.SaveNewPreset({});
  }
}

TEST(EnvelopeEditorPictures, InBothSkins) {
  YEnvelope envelope;
  envelope.minY = -1;
  envelope.AddEndPoints(-1, 1);
  envelope.points.insert(envelope.points.begin() + 1, {0.4, 0.3});
  envelope.points[1].smoothX1 = 0.5;
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      const std::string suffix = std::string(skin) + "-" + std::to_string(factor);
      SkinnedWindow screen({720, 520}, YString::FromCString(skin), factor);
      auto& control = screen.window.AddChild<YEnvelopeEditorControl>("transform", &envelope);
      control.SetCaption("Shape transformation", YCaptionType::Small);
      screen.window.SetClientControl(&control);
      screen.Show();
      screen.Save("envelope-control-" + suffix);
      YEnvelopeEditor editor(&screen.window, "shape", "Edit signal shape", envelope);
      editor.ShowModeless();
      screen.Save("envelope-editor-" + suffix);
      // Has to come before the click, so that the list has these curves when it opens.
      KeepPresets(envelope);
      (*std::ranges::find(editor.ownedObjects, YString("presetbutton"),
                          &YCaptionButton::identifier))
          ->Click(true);
      screen.Save("envelope-presets-" + suffix);
    }
  }
}

}  // namespace
