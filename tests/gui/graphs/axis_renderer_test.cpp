/*
 * Checks where axis renderers put their labels and grid lines, and what the labels say. Arrange
 * gets a drawer, an area and a direction, and returns a layout whose labels refer back to those of
 * the renderer, so a renderer has to outlive its layouts. The tests only read these layouts and
 * draw nothing.
 */
#include "gui/graphs/axis_renderer.h"

#include <gmock/gmock.h>

#include <cmath>

#include "gui/graphs/skinned_window.h"
#include "gui/window/style_drawer.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;

class AxisRendererTest : public testing::Test {
 protected:
  static std::vector<std::string> TextsOf(const YAxisRenderer::Layout& layout) {
    std::vector<std::string> texts;
    for (const auto& label : layout.labels) texts.push_back(label.label->text.ToStdString());
    return texts;
  }

  SkinnedWindow screen{{100, 100}};
  // One pixel is enough, as the drawer only serves to arrange. It refers to the bitmap and the
  // window, so both are declared before it.
  YBitmap bitmap{{1, 1}, true};
  YStyleDrawer drawer{bitmap, screen.window};
};

TEST_F(AxisRendererTest, LabelsNeverTouch) {
  YAxisRendererFrequencyLog frequencies(std::log10(20), std::log10(20000));
  YAxisRendererVolumedB levels(0);
  for (const YAxisRenderer* renderer :
       {static_cast<YAxisRenderer*>(&frequencies), static_cast<YAxisRenderer*>(&levels)}) {
    for (int32_t length = 80; length <= 1400; length += 7) {
      const YRect area = {10, 20, 10 + length - 1, 20 + length - 1};
      for (const YAxis axis : {YHorizontal, YVertical}) {
        const auto layout = renderer->Arrange(drawer, area, axis);
        ASSERT_GE(layout.labels.size(), 2u);
        EXPECT_EQ(layout.labels.front().label->value, 0);
        EXPECT_EQ(layout.labels.back().label->value, 1);
        const YRect* previous = nullptr;
        for (const auto& label : layout.labels) {
          EXPECT_EQ(label.rect & area, label.rect);
          if (previous) {
            // Values grow to the right but upwards, so on a vertical axis the next label lies
            // above the previous one. Edges belong to their rectangles: a gap of 10 leaves nine
            // free pixels.
            const int32_t gap = axis == YHorizontal ? label.rect.left - previous->right
                                                    : previous->top - label.rect.bottom;
            EXPECT_GT(gap, 9) << length << " " << label.label->text.ToStdString();
          }
          previous = &label.rect;
        }
      }
    }
  }
}

TEST_F(AxisRendererTest, LabelsWithoutRoomBecomeGridLines) {
  YAxisRendererFrequencyLog frequencies(std::log10(20), std::log10(20000));
  const auto wide = frequencies.Arrange(drawer, {0, 0, 999, 19}, YHorizontal);
  EXPECT_EQ(wide.labels.size(), 10u);
  EXPECT_EQ(wide.gridLines.size(), 18u) << "30, 40, 60 Hz and so on";
  // The first line is 30 Hz: log10(30 / 20) is 0.176 of three decades, which gives 58.6 and thus
  // pixel 58.
  EXPECT_EQ(wide.gridLines.front().pixel, static_cast<int>(999 * std::log10(1.5) / 3));
  const auto narrow = frequencies.Arrange(drawer, {0, 0, 99, 19}, YHorizontal);
  EXPECT_LT(narrow.labels.size(), 10u);
  // On 100 pixels the 18 lines in between are gone, and the ten labels remain, some of them as
  // mere lines.
  EXPECT_EQ(narrow.labels.size() + narrow.gridLines.size(), 10u);
}

TEST_F(AxisRendererTest, EachScaleHasItsLabels) {
  const YRect area = {0, 0, 1999, 1999};
  YAxisRendererVolumedBValues decibels;
  decibels.CreateLabels(-12, 12, 12, true);
  EXPECT_THAT(TextsOf(decibels.Arrange(drawer, area, YVertical)),
              ElementsAre("-12 dB", "0 dB", "12 dB"));
  // Labels stand at multiples of the step, so the ends at -10 and 10 get none.
  decibels.CreateLabels(-10, 10, 4, false);
  EXPECT_THAT(TextsOf(decibels.Arrange(drawer, area, YVertical)),
              ElementsAre("-8", "-4", "0", "4", "8"));
  YAxisRendererPercents percents;
  percents.CreateLabels(-100, 100, 50);
  EXPECT_THAT(TextsOf(percents.Arrange(drawer, area, YHorizontal)),
              ElementsAre("-100%", "-50%", "0%", "50%", "100%"));

  const YAxisRendererVolumedB levels(0);
  EXPECT_EQ(levels.labels.front().text, "silence");
  EXPECT_EQ(levels.labels.back().text, "0 dB");
  EXPECT_EQ(levels.labels.back().value, 1);
  // Values are amplitudes: 0.7079 is 10 to the power of -3/20, or -3 dB.
  EXPECT_THAT(levels.labels[levels.labels.size() - 2].value, DoubleNear(0.7079, 1e-4));
}

}  // namespace
