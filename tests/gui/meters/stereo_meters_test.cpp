/*
 * Shows meters in a window and checks what they make of their input. One test picks other channels
 * for a meter by mouse and keyboard and then feeds peaks; the other draws two ranges of a
 * recording and looks at single pixels. Both add their control to the fixture's window and call
 * Show before they send input or read the screen.
 */
#include <gmock/gmock.h>

#include <array>

#include "dsp/audiofile/sample_buffer.h"
#include "gui/graphs/skinned_window.h"
#include "gui/meters/peak_meters.h"
#include "gui/meters/phase_scope_base.h"

namespace {

struct MetersTest : testing::Test {
  void Show(YControl& control) {
    screen.window.SetClientControl(&control);
    screen.Show();
  }
  SkinnedWindow screen{{400, 300}, "Silver"};
};

TEST_F(MetersTest, OfferChannelsThatTheyHaveNoBarsFor) {
  auto& meters =
      screen.window.AddChild<YPeakMeters>("meters", std::initializer_list<YString>{"Master"}, 4);
  Show(meters);
  const auto& meter = dynamic_cast<YPeakMeter&>(*meters.children[1]);
  const YPoint bar = meter.children.back()->GetAbsolutePosition() + YPoint{2, 2};
  screen.windows.desktop->Click({bar.x, bar.y});
  screen.windows.desktop->Run();
  // Goes down twice and confirms, which puts the third and fourth channels on the meter.
  for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) screen.windows.desktop->PressKey(key);
  screen.windows.desktop->Run();
  meters.AddPeaks(0, std::array{0.0, 0.0, 0.25, 1.0}, 1);
  // Held peaks are shown as square roots, so 0.25 becomes 0.5.
  EXPECT_EQ(meter.levels.shownHold[0], 0.5) << "the third channel";
  EXPECT_EQ(meter.levels.shownHold[1], 1);
}

/// First a sound on the left alone, then one that both channels have in common.
TEST_F(MetersTest, DrawAPartOfARecording) {
  YAudioSampleBuffer sound;
  sound.Allocate(2, 200);
  for (int i = 0; i < 200; ++i) {
    sound.Channel(0)[i] = static_cast<float>(i % 100) / 100;
    sound.Channel(1)[i] = i < 100 ? 0 : sound.Channel(0)[i];
  }
  auto& scope = screen.window.AddChild<YAudioPhaseScopeBase>("scope");
  scope.sound = &sound;
  scope.rangeEnd = 99;
  Show(scope);
  const YRect area = scope.clientRect + scope.GetAbsolutePosition();
  const YPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  // Takes a new picture at each call, which also lets a pending repaint happen first.
  const auto isDrawn = [&](YPoint way) {
    const YPoint place = middle + way;
    return screen.GetPicture().Row(place.y)[place.x].green < 100;
  };
  EXPECT_TRUE(isDrawn({-40, -40}));
  EXPECT_FALSE(isDrawn({0, -40}));
  scope.rangeStart = 100;
  // Lies far behind the 200 samples, so the drawing has to stop at the end of the sound.
  scope.rangeEnd = 1000;
  scope.Invalidate();
  EXPECT_FALSE(isDrawn({-40, -40}));
  EXPECT_TRUE(isDrawn({0, -40}));
}

}  // namespace
