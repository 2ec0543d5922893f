/*
 * Turns drawing into text that a test can compare. The drawing calls end in Note, which appends
 * one line to `drawn`; measures, fonts, icons and colours come from the style, so a test controls
 * both sides.
 */
#pragma once

#include <string>

#include "gui/draw/drawer.h"
#include "gui/window/plain_style.h"

/// Measures by a style and notes what is drawn where.
class NotingDrawer : public YDrawer {
 public:
  explicit NotingDrawer(PlainStyle& drawnStyle) : style(drawnStyle) {}

  int32_t Width() const override { return 1000; }
  int32_t Height() const override { return 1000; }
  const YBitmap& GetStdIcon(YStdIcon) override { return style.icon; }
  const YBitmap& GetStdBitmap(YStdBitmap) override { return style.icon; }
  YFont& GetStdFont(YStdFont) override { return style.font; }
  YColor GetStdColor(YStdColor color) override { return style.colors[color]; }
  int32_t GetStyleValue(YStdSize value) override { return style.sizes[value]; }
  int32_t GetStateAlpha() override { return style.sizes[YStdSize::AlphaEnabled]; }
  YRect GetClipRect() const override { return clip; }
  void SetClipRect(const YRect& rect) override { clip = rect; }
  void AlignedTextOut(YFont&, const YRect& rect, const YString& text, uint8_t, YColor color,
                      YColorOp) override {
    Note(text, rect, color.alpha);
  }
  void BitBlt(const YRect& rect, const YBitmap&, YPoint, uint8_t alpha, YColorOp) override {
    Note("image", rect, alpha);
  }

  void FillRectangle(const YRect& rect, YColor color, YColorOp) override {
    // Only the red channel names a fill, so colours that differ just in green or blue look alike.
    Note(YString::FromUnsigned(color.red, 16), rect, color.alpha);
  }
  void FillRectangleGradient(const YRect& rect, YColor first, YColor second, YGradient,
                             YColorOp) override {
    // The two alphas are joined bit by bit: 255 results only if both ends are opaque.
    Note(YString::FromUnsigned(first.red, 16) + ">" + YString::FromUnsigned(second.red, 16), rect,
         first.alpha & second.alpha);
  }

  // An "image" at {0, 0, 9, 9} with alpha 100 becomes "image 0 0 9 9 alpha 100"; full alpha is
  // left out.
  void Note(const YString& what, const YRect& rect, int alpha) {
    drawn += what.ToStdString();
    for (const int32_t edge : {rect.left, rect.top, rect.right, rect.bottom}) {
      drawn += ' ' + std::to_string(edge);
    }
    if (alpha != 255) drawn += " alpha " + std::to_string(alpha);
    // Keeps the last clip narrower than the full 1000 by 1000, even after it is reset.
    if (clip != YRect{0, 0, 999, 999}) clipped = clip;
    drawn += '\n';
  }

  PlainStyle& style;
  YRect clip = {0, 0, 999, 999};
  YRect clipped;
  std::string drawn;
};
