/*
 * Answers a drawer's requests for fonts, colours, pictures and lengths from the style of one
 * control, passing the control and a draw state along where the look depends on them. The state is
 * copied at construction and then changes only through `SetState`. Style and control are held by
 * reference, so both must outlive the drawer.
 */
#pragma once

#include "gui/draw/bitmap_drawer.h"
#include "gui/window/control.h"
#include "gui/window/style.h"

/// The drawer that controls get for painting and measuring: it finds fonts, colours and pictures in
/// the style of the control, as they are in its present state.
class YStyleDrawer : public YDrawerToYBitmap {
 public:
  YStyleDrawer(YBitmap& target, const YControl& control)
      : YDrawerToYBitmap(target),
        style_(control.GetStyle()),
        control_(control),
        state_(control.GetDrawState()) {
    textShadowAlpha = control.styleAlpha ? style_.GetTextShadowAlpha(control) : 0;
  }

  const YBitmap& GetStdIcon(YStdIcon icon) override {
    return style_.GetStdIcon(icon, &control_, state_);
  }
  const YBitmap& GetStdBitmap(YStdBitmap bitmap) override {
    return style_.GetStdBitmap(bitmap, &control_, state_);
  }
  YFont& GetStdFont(YStdFont font) override {
    // A negative number asks for the control's own font: -1 becomes `control_.font`, while 0 and
    // above reach the style unchanged.
    const bool own = static_cast<int32_t>(font) < 0;
    return style_.GetStdFont(own ? control_.font : font, &control_, state_);
  }
  YColor GetStdColor(YStdColor color) override {
    return style_.GetStdColor(color, &control_, state_);
  }
  int32_t GetStyleValue(YStdSize value) override { return style_.GetStdSize(value); }
  int32_t GetStateAlpha() override {
    return style_.GetStdSize(state_ & YDrawEnabled ? YStdSize::AlphaEnabled
                                                   : YStdSize::AlphaDisabled);
  }
  int32_t ScaleX(int32_t x) override { return style_.ScaleX(x); }
  int32_t ScaleY(int32_t y) override { return style_.ScaleY(y); }
  uint8_t GetState() const override { return state_; }
  // Changes the copy here, not the control, and counts for later lookups only.
  void SetState(uint8_t state) override { state_ = state; }

 private:
  YStyle& style_;
  const YControl& control_;
  uint8_t state_;
};
