/*
 * Puts the face of the effect into a window, plays noise through the effect and looks at what the
 * controls show and do. The fixture builds a main column with four band panels and a side column,
 * and hands them to the face, which adds its own controls. Play sends blocks through the effect
 * and moves the desktop on between them, so that paintings follow the sound. The tests save
 * pictures, click caption buttons, count paintings and compare pixels or positions.
 */
#include "effect/editor/corvane_face.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

#include "gui/graphs/skinned_window.h"
#include "gui/meters/phase_cloud.h"
#include "gui/meters/phase_scope.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/style.h"

namespace {

constexpr double kSampleRate = 48000;
constexpr int kBlock = 480;

/// The effect with its face in a window that is as the editor will be.
class FaceTest : public testing::Test {
 protected:
  explicit FaceTest(const YString& skin = "Default") : screen({765, 640}, skin) {
    effect.SetupProcessing(2, kSampleRate, kBlock);
    effect.UpdateProcessing();
    YControl& window = screen.window;
    auto& columns = window.AddLayout<YLayoutHorizontal>();
    auto& main = window.AddChild<YContainer>("main");
    auto& side = window.AddChild<YContainer>("side");
    side.layoutRatioX = 0;
    columns.AddControl(main);
    columns.AddControl(side);
    auto& grid = main.AddLayout<YLayoutGrid>(2);
    for (YControl*& panel : panels) {
      panel = &main.AddChild<YPanel>(YString(), true);
      panel->SetCaption("Band", YCaptionType::Normal);
      panel->SetShowHelp(0);
      panel->minClientHeight = 88;
      grid.AddControl(*panel);
    }
    face = std::make_unique<YCorvaneFace>(effect, YCorvaneFace::Places{main, side, panels});
    screen.Show();
    window.SetSize({765, 640});
  }
  // The face is built on the effect and on controls of the window, so it goes before both.
  ~FaceTest() override { face.reset(); }

  /// Noise that is wider in the treble, falling in level like music.
  void Play(double seconds, float gain = 0.25f) {
    // The fixed seed gives each call the same noise, and so each run the same pictures.
    std::mt19937 random(1);
    std::normal_distribution<float> noise;
    float low[2] = {};
    std::vector<float> in[2], out[2];
    for (auto* channels : {in, out}) channels[0].resize(kBlock), channels[1].resize(kBlock);
    for (int done = 0; done < seconds * kSampleRate; done += kBlock) {
      for (int i = 0; i < kBlock; ++i) {
        const float mid = noise(random), side = noise(random);
        // Simple low passes: the middle falls from roughly 400 Hz, the side only from roughly 4
        // kHz, so the share of the side grows towards the treble.
        low[0] += 0.05f * (mid - low[0]);
        low[1] += 0.4f * (side - low[1]);
        in[0][i] = gain * (4 * low[0] + 0.3f * low[1]);
        in[1][i] = gain * (4 * low[0] - 0.3f * low[1]);
      }
      const float* inputs[] = {in[0].data(), in[1].data()};
      float* outputs[] = {out[0].data(), out[1].data()};
      effect.ProcessBlock({}, inputs, outputs, kBlock);
      // Every tenth block moves the desktop on by one step: Play(0.5) is 50 blocks and 5 steps.
      if (done % 4800 == 0) screen.windows.desktop->Advance(50);
    }
  }

  YCorvaneAudioEffectPlugin effect;
  SkinnedWindow screen;
  std::array<YControl*, 4> panels;
  std::unique_ptr<YCorvaneFace> face;
};

class SilverFaceTest : public FaceTest {
 protected:
  SilverFaceTest() : FaceTest("Silver") {}
};

/// The pictures lie in the build folder.
TEST_F(FaceTest, ShowsTheSound) {
  Play(2);
  screen.Save("face-Default");
}
TEST_F(SilverFaceTest, ShowsTheSound) {
  Play(2);
  screen.Save("face-Silver");
}

TEST_F(FaceTest, CaptionsMuteAndSolo) {
  const auto click = [&](int band, bool solo) {
    YControl& panel = *panels[band];
    // The flag serves as index: false picks the mute button at 0, true the solo button at 1.
    YCaptionButton& button = *panel.ownedObjects[solo];
    const YPoint place =
        screen.style.GetCaptionButton(panel, button)->GetAbsolutePosition() + YPoint{5, 5};
    screen.windows.desktop->Click({place.x, place.y});
    screen.windows.desktop->Run();
  };
  const auto muted = [&] {
    std::string bands;
    for (const bool band : effect.mute) bands += band ? 'M' : '-';
    return bands;
  };
  click(2, true);
  EXPECT_EQ(muted(), "MM-M");
  // Solo moves from band 2 to band 0 instead of adding to it, and a second click on the same
  // button brings all bands back.
  click(0, true);
  EXPECT_EQ(muted(), "-MMM");
  click(0, true);
  EXPECT_EQ(muted(), "----");
  // Muting all bands but one amounts to a solo, so band 2 has to show as soloed without a click on
  // its solo button.
  for (const int band : {0, 1, 3}) click(band, false);
  EXPECT_EQ(muted(), "MM-M");
  EXPECT_TRUE(effect.solo[2]);
}

TEST_F(FaceTest, RestsInAPause) {
  struct Watcher : YEventTarget {
    void OnPainted(const YOnNotifyParams&) { ++paintings; }
    int paintings = 0;
  } watcher;
  for (const auto& control : screen.window.children[1]->children) {
    control->NotifyCallback2.AddHandler<&Watcher::OnPainted>(watcher);
  }
  Play(0.5);
  EXPECT_GE(watcher.paintings, 10);
  // Sixteen silent seconds give the displays time to fall to rest. Only paintings in the second
  // after them count.
  Play(16, 0);
  watcher.paintings = 0;
  Play(1, 0);
  EXPECT_EQ(watcher.paintings, 0);
}

TEST_F(FaceTest, PaintingTakesNoSoundAway) {
  auto& scope = dynamic_cast<YAudioPhaseScope&>(*screen.window.children[1]->children[1]);
  const std::vector<float> sound(YPhaseCloud::kBlock, 0.5f);
  const auto look = [&] {
    const plat::Image image = screen.windows.desktop->GetScreen();
    // The pixels are copied, so an earlier look stays as it was when the screen is painted again.
    return std::vector(image.pixels, image.pixels + image.size.w * image.size.h);
  };
  const auto before = look();
  // New frames wait for the next step of the desktop. A repaint before it must show the old
  // picture and must not use the frames up, or the step would have nothing new to show.
  scope.AddFrames(sound.data(), sound.data(), YPhaseCloud::kBlock, 0.5f);
  scope.RepaintNow();
  EXPECT_EQ(look(), before);
  screen.windows.desktop->Advance(50);
  EXPECT_NE(look(), before);
}

TEST_F(FaceTest, ScalesAreAsHighAsTheBars) {
  const YControl& meters = *screen.window.children[1]->children[2];
  // Rows are counted on the screen, so that controls with different parents can be compared.
  const auto rowsOf = [](const YControl& control) {
    const int32_t top = control.GetAbsolutePosition().y;
    return std::pair(top + control.clientRect.top, top + control.clientRect.bottom);
  };
  EXPECT_EQ(rowsOf(*meters.children[0]->children.back()),
            rowsOf(*meters.children[1]->children.back()));
}

/// Larger letters make the output modes wider than all that lies below them.
TEST_F(FaceTest, MetersStandBelowTheScopeInAWiderColumn) {
  YControl& side = *screen.window.children[1];
  // The constructor gave this column a ratio of 0. With 100 it can take up the width gained from
  // 765 to 1200.
  side.layoutRatioX = 100;
  screen.window.SetSize({1200, 640});
  const auto& column = side.children;
  // Without spare width, standing in the middle could not be told from standing at an edge.
  ASSERT_GE(column[0]->GetEffectiveSize().x, 400);
  const auto middleOf = [](const YControl& control) {
    return control.GetAbsolutePosition().x + control.GetEffectiveSize().x / 2;
  };
  // One pixel of slack allows for halving odd widths.
  EXPECT_NEAR(middleOf(*column[1]), middleOf(*column[0]), 1);
  EXPECT_NEAR(middleOf(*column[2]), middleOf(*column[1]), 1);
}

TEST_F(FaceTest, TheSoundOutlivesIt) {
  // The effect must no longer reach into the face when the next blocks play.
  face.reset();
  Play(0.1);
}

}  // namespace
