/*
 * Draws a square and a strip in which hue, saturation and value are picked, and turns mouse
 * positions back into those values. The mode selects an entry of `kAxes`, which says what
 * component belongs to the strip and to each side of the square; rendering, painting and input all
 * go by it. The pictures are bitmaps rendered anew only when their content or size changes, while
 * the ring and the marks are drawn over them at each painting. Setting values from outside
 * repaints but doesn't notify; the mouse does both.
 */
#include "gui/appearance/color_field.h"

#include <algorithm>
#include <utility>

#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

namespace {

constexpr int32_t kSide = 256;  // as many as a component has values
constexpr int32_t kStripWidth = 24;
// This leaves 16 beside the square. The left mark covers 264 to 272, the right one starts at 272 +
// 24 = 296 and ends at 304, within the width of 312.
constexpr int32_t kStripX = 272;
constexpr int32_t kMarkLength = 8;
constexpr int32_t kWidth = 312;

/// Where each component is picked.
struct Axes {
  // Pointers to members let the same code read and write whichever component the mode puts on an
  // axis.
  uint8_t YHSV::*strip;
  uint8_t YHSV::*x;
  uint8_t YHSV::*y;
};
// In the order of `Mode`, whose number is the index.
constexpr Axes kAxes[] = {{&YHSV::hue, &YHSV::saturation, &YHSV::value},
                          {&YHSV::saturation, &YHSV::hue, &YHSV::value},
                          {&YHSV::value, &YHSV::hue, &YHSV::saturation}};

const Axes& GetAxes(YColorEditorField::Mode mode) {
  return kAxes[static_cast<int>(mode)];
}

/// The value at a place along a side, which may have several pixels for each, and back to the
/// middle of them.
uint8_t GetValueAt(int32_t place, int32_t side) {
  // Clamping lets a drag go on outside the picture, where it gives the nearest end. On a side of
  // 512, places 10 and 11 both give 5, and 511 gives 255.
  return static_cast<uint8_t>(std::clamp(place, 0, side - 1) * kSide / side);
}
int32_t GetPlaceOf(int32_t value, int32_t side) {
  // On a side of 512 the value 5 gives 11 * 512 / 512 = 11, which `GetValueAt` turns back into 5.
  // On a side of 256 each value is its own place.
  return (2 * value + 1) * side / (2 * kSide);
}

/// High values stand on top.
uint8_t Flip(int32_t value) {
  // Being its own inverse, it serves for both directions, from row to value and from value to row.
  return static_cast<uint8_t>(kSide - 1 - value);
}

}  // namespace

YColorEditorField::YColorEditorField(YControl* parentControl, const YString& name)
    : YControl(parentControl, name) {
  controlType = YControlType::NoBackground;
  layoutRatioX = layoutRatioY = 0;
  ApplyStyleDefaultSize();
  CreatePictures();
}

YHSV YColorEditorField::GetHSV() const {
  const YSharedControlLock lock(*this);
  return hsv_;
}

void YColorEditorField::SetHSV(YHSV hsv) {
  const YControlLock lock(*this);
  const Axes& axes = GetAxes(mode_);
  // The new values have to be stored before rendering, which reads `hsv_`.
  const YHSV before = std::exchange(hsv_, hsv);
  const auto hasChanged = [&](uint8_t YHSV::*component) {
    return hsv.*component != before.*component;
  };
  // A component that a picture shows along an axis doesn't change the picture.
  const bool strip = hasChanged(axes.x) || hasChanged(axes.y);
  const bool square = hasChanged(axes.strip);
  if (strip) RenderStrip();
  if (square) RenderSquare();
  if (strip || square) Invalidate();
}

void YColorEditorField::SetMode(Mode mode) {
  const YControlLock lock(*this);
  mode_ = mode;
  // A new mode gives both pictures other axes, so neither can stay.
  RenderStrip();
  RenderSquare();
  Invalidate();
}

void YColorEditorField::SetMarkColor(YColor color) {
  const YControlLock lock(*this);
  markColor_ = color;
  Invalidate();
}

// ---- Sizes

/// It grows with the style, but never gets smaller: each value has to have its pixel.
int32_t YColorEditorField::GrowX(int32_t length) const {
  return std::max(GetStyle().ScaleX(length), length);
}
int32_t YColorEditorField::GrowY(int32_t length) const {
  return std::max(GetStyle().ScaleY(length), length);
}

YPoint YColorEditorField::GetContentSize() {
  return {GrowX(kWidth), GrowY(kSide)};
}

void YColorEditorField::ApplyLayout() {
  YControl::ApplyLayout();
  // A style may come with another scale. Bitmaps of the right size are kept.
  if (square_.Size() != YPoint{GrowX(kSide), GrowY(kSide)}) CreatePictures();
}

void YColorEditorField::CreatePictures() {
  YRenderer& renderer = GetStyle().GetRenderer();
  renderer.CreateBitmap(strip_, {GrowX(kStripWidth), GrowY(kSide)});
  renderer.CreateBitmap(square_, {GrowX(kSide), GrowY(kSide)});
  // New bitmaps hold no picture yet.
  RenderStrip();
  RenderSquare();
}

// ---- Drawing

void YColorEditorField::RenderStrip() {
  YHSV hsv = hsv_;
  if (mode_ == Mode::Hue) hsv.saturation = hsv.value = 255;  // else a grey would show no hues
  for (int32_t row = 0; row < strip_.Height(); ++row) {
    // The top row gets 255 and the bottom row 0; each row has a single colour.
    hsv.*GetAxes(mode_).strip = Flip(GetValueAt(row, strip_.Height()));
    std::fill_n(strip_.Row(row), strip_.Width(), ConvertHSVToRGB(hsv));
  }
  GetStyle().GetRenderer().UpdateBitmap(strip_);
}

void YColorEditorField::RenderSquare() {
  const Axes& axes = GetAxes(mode_);
  // The component of the strip keeps its picked value for the whole square; the loops replace the
  // other two.
  YHSV hsv = hsv_;
  for (int32_t row = 0; row < square_.Height(); ++row) {
    hsv.*axes.y = Flip(GetValueAt(row, square_.Height()));
    YColor* const pixels = square_.Row(row);
    for (int32_t x = 0; x < square_.Width(); ++x) {
      hsv.*axes.x = GetValueAt(x, square_.Width());
      pixels[x] = ConvertHSVToRGB(hsv);
    }
  }
  GetStyle().GetRenderer().UpdateBitmap(square_);
}

void YColorEditorField::PaintContent(YDrawer& drawer) {
  const Axes& axes = GetAxes(mode_);
  drawer.BitBlt(square_.Bounds(), square_, {}, 255, YColorOp::Copy);
  const YPoint picked = {GetPlaceOf(hsv_.*axes.x, square_.Width()),
                         GetPlaceOf(Flip(hsv_.*axes.y), square_.Height())};
  // Chosen against the picked colour, which is what lies under the ring.
  const YColor ringColor = GetReadableColor(ConvertHSVToRGB(hsv_));
  // A thicker ring is made of nested circles: where 1 grows to 2 and 4 to 8, their radii are 8 and
  // 7.
  for (int32_t i = 0; i < GrowX(1); ++i)
    drawer.Circle(picked, GrowX(4) - i, ringColor, YColorOp::AlphaBlend);

  const int32_t left = GrowX(kStripX);
  drawer.BitBlt(strip_.Bounds() + YPoint{left, 0}, strip_, {}, 255, YColorOp::Copy);
  const int32_t length = GrowX(kMarkLength);
  const int32_t y = GetPlaceOf(Flip(hsv_.*axes.strip), strip_.Height());
  for (const int32_t x : {left - length, left + strip_.Width()})
    drawer.FillRectangle(YRect::At({x, y}, {length, GrowY(1)}), markColor_, YColorOp::AlphaBlend);
}

// ---- Input

bool YColorEditorField::HandleEvent(const YSystemEvent& event) {
  if (event.kind != YSystemEvent::LeftButtonDown && event.kind != YSystemEvent::MouseMove)
    return YControl::HandleEvent(event);
  const YControlLock lock(*this);
  // Moving the mouse picks only while the left button is held; otherwise the event is used up
  // without effect.
  if (!leftPressed) return true;
  const Axes& axes = GetAxes(mode_);
  const YPoint point = ToLocal(event.position);
  // One height serves both pictures, since they are created equally tall.
  const uint8_t height = Flip(GetValueAt(point.y, square_.Height()));
  YHSV picked = hsv_;
  // The strip's part begins with its left mark, at 272 - 8 = 264 before scaling; a place between
  // the square and that mark counts as the right edge of the square. The choice is made at each
  // event, so a drag can cross from one picture to the other.
  if (point.x >= GrowX(kStripX - kMarkLength)) {
    picked.*axes.strip = height;
  } else {
    picked.*axes.x = GetValueAt(point.x, square_.Width());
    picked.*axes.y = height;
  }
  SetHSV(picked);
  PostNotify();
  return true;
}
