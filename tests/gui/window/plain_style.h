/*
 * Answers what windows ask of a style from public fields, so that a test can change a number and
 * foresee the layout. The geometry rests on `border`, `captionHeight` and the private GetTop,
 * which the size and hit methods share. Most drawing hooks do nothing; DrawControl fills the
 * control with one colour.
 */
#pragma once

#include <map>
#include <memory>

#include "gui/draw/bitmap.h"
#include "gui/draw/cursor.h"
#include "gui/draw/drawer.h"
#include "gui/draw/font.h"
#include "gui/window/control.h"
#include "gui/window/control_faces.h"
#include "gui/window/style.h"
#include "support/pixel_font.h"
#include "text/exception.h"

/// A style for tests, made of numbers that they may change: nothing has a border, a gap or a
/// picture until a test says so. Controls are filled with `color`, and their text is set in one
/// font.
class PlainStyle : public YStyle {
 public:
  PlainStyle() {
    font.LoadFromMemory(MakePixelFont());
    font.SetSize(8);
  }

  // Sizes missing here read as 0, since the lookup with [] adds a zero entry. The same lookup
  // gives a default YColor for a missing colour.
  std::map<YStdSize, int32_t> sizes = {{YStdSize::AlphaEnabled, 255},
                                       {YStdSize::AlphaDisabled, 100}};
  std::map<YStdColor, YColor> colors = {{YStdColor::Text, YColor::FromRGB(0)}};
  YPoint border;
  int32_t captionHeight = 0;
  YPoint defaultSize;
  YColor color = YColor::FromRGB(0xFFFFFF);
  YBitmap icon;
  YCursor cursor;
  YStdCursor pointer = YStdCursor::Arrow;  // the one that was asked for last
  YFont font;

  void SetRenderer(std::unique_ptr<YRenderer> renderer) { renderer_ = std::move(renderer); }

  YStyleInfo GetInfo() const override { return {}; }
  void LoadResources(YStream&) override {}
  void SaveResources(YStream&) override {}
  void LoadDefinition() override {}

  const YBitmap& GetStdIcon(YStdIcon, const YControl*, uint8_t) override { return icon; }
  const YBitmap& GetStdBitmap(YStdBitmap, const YControl*, uint8_t) override { return icon; }
  YFont& GetStdFont(YStdFont, const YControl*, uint8_t) override { return font; }
  YCursor& GetStdCursor(YStdCursor wished, const YControl*, uint8_t) override {
    pointer = wished;
    return cursor;
  }
  YColor GetStdColor(YStdColor wanted, const YControl*, uint8_t) override { return colors[wanted]; }
  int32_t GetStdSize(YStdSize size) override { return sizes[size]; }
  uint8_t GetTextShadowAlpha(const YControl&) override { return 0; }

  YPoint GetMinimalClientSize(const YControl&) override { return {}; }
  YPoint GetDefaultSize(const YControl&) override { return defaultSize; }
  // Leaves the caption and the lower border: a caption of 20 and no border give a height of 20.
  YPoint GetCollapsedSize(const YControl& control) override {
    return {0, GetTop(control) + border.y};
  }
  int32_t AddBorders(const YControl&, bool vertical, int32_t size) override {
    return size + 2 * (vertical ? border.y : border.x);
  }
  int32_t RemoveBorders(const YControl&, bool vertical, int32_t size) override {
    return size - 2 * (vertical ? border.y : border.x);
  }
  // The reverse of GetClientRects, so the two have to change together. With the border {1, 2} and
  // no caption, a client area of 98 by 46 needs a control of 100 by 50.
  YPoint ClientToControlSize(const YControl& control, YPoint size) override {
    return size + YPoint{2 * border.x, GetTop(control) + border.y};
  }
  ClientRects GetClientRects(const YControl& control) override {
    const YPoint size = control.GetEffectiveSize();
    // Edges are inclusive, hence the - 1. For that control of 100 by 50 the result is {1, 2, 98,
    // 47}.
    const YRect rect = {border.x, GetTop(control), size.x - border.x - 1, size.y - border.y - 1};
    return {rect, rect};
  }
  void AdjustClientTop(const YControl& control, YRect& rect) override {
    rect.top = GetTop(control);
  }
  void AdjustContentRect(const YControl&, YRect&) override {}

  bool ContainsPoint(const YControl& control, YPoint point) override {
    return control.visibleRect.Contains(point);
  }
  bool IsInCaption(const YControl& control, YPoint point) override {
    return point.y < GetTop(control);
  }

  void PrepareControl(YControl&) override {}
  void ReleaseControl(YControl&) override {}
  bool HandleEvent(YControl&, const YSystemEvent&) override { return false; }
  YControl* GetCaptionButton(const YControl&, YCaptionButton&) override { return nullptr; }

  void DrawControl(YControl& control, YDrawer& drawer) override {
    drawer.FillRectangle(YRect::OfSize(control.GetEffectiveSize()), color, YColorOp::Copy);
  }
  void DrawItemBackground(const YControl&, YDrawer&, const YRect&, uint8_t, bool) override {}
  void DrawCheckBoxIcon(const YControl&, YDrawer&, const YRect&, uint8_t) override {}
  void DrawTreeExpander(const YControl&, YDrawer&, const YRect&, bool) override {}
  void DrawTreeLine(const YControl&, YDrawer&, YPoint, YPoint) override {}
  void DrawTabItem(const YControl&, YDrawer&, const YRect&, bool) override {}
  void DrawMenuBarItem(const YControl&, YDrawer&, const YRect&, bool, bool) override {}
  void DrawSplitter(const YControl&, YDrawer&, const YRect&, bool, bool) override {}

  // The last pixel counts as 1.0: in a tracker 101 wide, x = 50 gives 0.5 and x = 100 gives 1.0.
  // The cast comes before the division to keep the fraction; the width has to be greater than 1.
  double GetTrackerPosition(const YControl& tracker, int32_t x) override {
    return static_cast<double>(x) / (tracker.width - 1);
  }
  YRect GetTrackerValueButtonRect(const YControl&) override { return {}; }
  void ScrollBarMouseEvent(YControl& scrollBar, const YSystemEvent& event) override {
    // The cast to a reference throws std::bad_cast if the control is not a YScrollBarFace as well.
    dynamic_cast<YScrollBarFace&>(scrollBar).ProcessMouseEvent(10, event);
  }
  YStdCursor GetScrollBarCursor(const YControl&, YPoint) override { return YStdCursor::Arrow; }

 private:
  // A caption takes the place of the upper border instead of adding to it: with a caption of 20
  // and a border of 2, the client area begins at 20, not at 22.
  int32_t GetTop(const YControl& control) const {
    return control.captionType == YCaptionType::None ? border.y : captionHeight;
  }
};
