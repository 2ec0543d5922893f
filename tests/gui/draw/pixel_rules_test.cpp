/*
 * Draws single pixels and short rows through the rule of each colour operation and compares them
 * with fixed values. A rule offers three ways to draw: fill with one colour, mask with a coverage
 * for each pixel, and blend with a row of samples. The tables pin down the arithmetic through fill
 * for one pixel, and the random test then ties the other two ways and longer rows to it. The rule
 * for native shapes is reached by a function of its own and rounds differently.
 */
#include "gui/draw/pixel_rules.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace {

// Works on its own copy of the old pixel. The operation must have a rule, since Find gives a null
// pointer for others and the result is used unchecked.
YColor Drawn(YColorOp op, YColor source, YColor old, uint8_t coverage = 255) {
  YPixelRule::Find(op)->fill(&old, 1, source, coverage);
  return old;
}

/// A grey with an alpha of its own.
YColor Grey(uint8_t value, uint8_t alpha = 255) {
  return {value, value, value, alpha};
}

TEST(PixelRules, MixEachChannel) {
  const struct {
    YColorOp op;
    uint8_t source, alpha, old;
    int expected;
  } cases[] = {
      {YColorOp::AlphaBlend, 255, 255, 10, 254},
      {YColorOp::AlphaBlend, 100, 0, 200, 199},
      {YColorOp::AlphaBlend, 100, 128, 200, 149},
      {YColorOp::Modulate, 128, 255, 255, 127},
      {YColorOp::Copy, 7, 0, 200, 7},
      {YColorOp::Overlay, 100, 0, 200, 199},
      {YColorOp::Color, 90, 255, 200, 199},
      {YColorOp::Invert, 0, 255, 55, 199},
      {YColorOp::Add, 100, 255, 100, 200},
      {YColorOp::Add, 200, 255, 100, 255},
      {YColorOp::Add, 200, 0, 100, 100},
      {YColorOp::Subtract, 100, 255, 150, 50},
      {YColorOp::Subtract, 200, 255, 150, 0},
      {YColorOp::Lighten, 255, 255, 0, 255},
      {YColorOp::Lighten, 99, 255, 0, 99},
      {YColorOp::Darken, 0, 255, 100, 0},
      {YColorOp::Darken, 255, 0, 100, 100},
      {YColorOp::Difference, 100, 255, 40, 59},
      {YColorOp::Difference, 40, 255, 100, 0},
      {YColorOp::IncreaseContrast, 255, 100, 200, 199},
      {YColorOp::IncreaseContrast, 0, 255, 130, 177},
      {YColorOp::IncreaseContrast, 0, 255, 100, 0},
      {YColorOp::DecreaseContrast, 0, 255, 250, 126},
      {YColorOp::DecreaseContrast, 255, 255, 250, 249},
      {YColorOp::LightenByContrast, 255, 255, 0, 255},
      {YColorOp::LightenByContrast, 127, 255, 100, 199},
      {YColorOp::DarkenByContrast, 0, 255, 255, 0},
      {YColorOp::DarkenByContrast, 128, 255, 200, 145},
      {YColorOp::AddAndOverflow, 100, 0, 200, 44},
  };
  for (const auto& c : cases) {
    const YColor drawn = Drawn(c.op, Grey(c.source, c.alpha), Grey(c.old));
    EXPECT_EQ(drawn.red, c.expected) << static_cast<int>(c.op) << " of " << int{c.source};
    EXPECT_EQ(drawn.blue, drawn.red);
    // Copy takes over the alpha of the source, while the other operations leave the opaque pixel
    // opaque.
    EXPECT_EQ(drawn.alpha, c.op == YColorOp::Copy ? c.alpha : 255);
  }
  EXPECT_EQ(YPixelRule::Find(YColorOp::None), nullptr);
  EXPECT_EQ(YPixelRule::Find(static_cast<YColorOp>(17)), nullptr);
  EXPECT_EQ(YPixelRule::Find(static_cast<YColorOp>(-1)), nullptr);
}

TEST(PixelRules, OverlayFillsTransparentPixels) {
  EXPECT_EQ(Drawn(YColorOp::Overlay, {1, 2, 3, 200}, {9, 9, 9, 0}), (YColor{1, 2, 3, 200}));
  // The two alphas add up and stop at 255, here from 300. In the next line they stay below it: 20
  // + 100 = 120.
  EXPECT_EQ(Drawn(YColorOp::Overlay, {100, 0, 0, 200}, {0, 0, 0, 100}), (YColor{78, 0, 0, 255}));
  EXPECT_EQ(Drawn(YColorOp::Overlay, {100, 0, 0, 20}, {0, 0, 0, 100}).alpha, 120);
}

TEST(PixelRules, BrightnessKeepsTheHue) {
  // All three colours grow by nearly the same factor, about 2, and are rounded down: 50, 100 and
  // 20 become 99, 199 and 39. The alpha of 7 stays.
  EXPECT_EQ(Drawn(YColorOp::Lighten, Grey(99), {50, 100, 20, 7}), (YColor{99, 199, 39, 7}));
  EXPECT_EQ(Drawn(YColorOp::Darken, Grey(205), {50, 100, 20, 7}), (YColor{25, 50, 10, 7}));
}

TEST(PixelRules, ColorKeepsTheBrightness) {
  const YColor blue = {255, 0, 0, 255};
  const YColor red = {0, 0, 255, 255};
  EXPECT_EQ(Drawn(YColorOp::Color, blue, red), (YColor{254, 2, 0, 255}));
  EXPECT_EQ(Drawn(YColorOp::Color, red, {40, 100, 70, 9}), (YColor{39, 39, 99, 9}));
}

/// Pixels are computed several at a time where a rule allows it.
TEST(PixelRules, TreatEveryPixelOfARowAlike) {
  std::mt19937 random(1);
  const auto byte = [&] { return static_cast<uint8_t>(random()); };
  const auto color = [&] { return YColor{byte(), byte(), byte(), byte()}; };
  // The operations 1 to 16 have rules to be found by number. The 17 stands for the rule of native
  // shapes, which Find doesn't know.
  for (int op = 1; op <= 17; ++op) {
    const YPixelRule& rule =
        op == 17 ? YPixelRule::ForNativeShapes() : *YPixelRule::Find(static_cast<YColorOp>(op));
    // Lengths from 0 to 39 include the empty row and rows that leave a rest when pixels are taken
    // in groups.
    for (int32_t count = 0; count < 40; ++count) {
      std::vector<YColor> filled(count), samples(count);
      std::vector<uint8_t> coverage(count);
      std::generate(filled.begin(), filled.end(), color);
      std::generate(samples.begin(), samples.end(), color);
      std::generate(coverage.begin(), coverage.end(), byte);
      // These copies have to be made before anything is drawn, so that all ways start from the
      // same pixels.
      std::vector<YColor> masked = filled, blended = filled, single[3] = {filled, filled, filled};
      const YColor source = color();
      const uint8_t alpha = byte();
      rule.fill(filled.data(), count, source, alpha);
      rule.mask(masked.data(), coverage.data(), count, source);
      rule.blend(blended.data(), samples.data(), count, alpha);
      // The expected rows are filled pixel by pixel. In a mask the coverage takes the place of the
      // alpha, and in a blend each sample is the colour of its own pixel.
      for (int32_t i = 0; i < count; ++i) {
        rule.fill(&single[0][i], 1, source, alpha);
        rule.fill(&single[1][i], 1, source, coverage[i]);
        rule.fill(&single[2][i], 1, samples[i], alpha);
      }
      ASSERT_EQ(filled, single[0]) << op;
      ASSERT_EQ(masked, single[1]) << op;
      ASSERT_EQ(blended, single[2]) << op;
    }
  }
}

TEST(PixelRules, NativeShapesAreExactlyRounded) {
  const auto drawn = [](YColor old, uint8_t coverage) {
    YPixelRule::ForNativeShapes().fill(&old, 1, Grey(255), coverage);
    return old;
  };
  EXPECT_EQ(drawn({0, 0, 0, 0}, 255), Grey(255));
  EXPECT_EQ(drawn({1, 2, 3, 4}, 0), (YColor{1, 2, 3, 4}));
  // The alpha is 128 + 100 * 127 / 255 = 177.8, rounded to 178. Rounding down would give 177.
  EXPECT_EQ(drawn({0, 0, 0, 100}, 128), (YColor{128, 128, 128, 178}));
}

}  // namespace
