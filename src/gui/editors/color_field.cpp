/*
 * Shows one HSV colour as two pictures, a square for two of its components and a strip for the
 * third, and turns mouse positions back into components. The mode picks the entry of `kAxes` that
 * rendering, painting and input go by. A picture is rendered again when the mode or a component it
 * depends on changes, and painting copies both and draws the marks over them. Mouse input goes
 * through `SetHSV` as well and posts the notification itself, so a colour set by code posts none.
 */
#include "gui/editors/color_field.h"

#include <algorithm>
#include <utility>

#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

namespace {

constexpr int32_t kSide = 256;  // a pixel for each value of a component
constexpr int32_t kStripWidth = 24;
constexpr int32_t kStripX = 272;
constexpr int32_t kMarkLength = 8;
constexpr int32_t kWidth = 312;

/// Where each component is picked.
struct Axes {
  uint8_t YHSV::*strip;
  uint8_t YHSV::*x;
  uint8_t YHSV::*y;
};
// Indexed by the number of the mode, so the entries have to stand in the order of `Mode`.
constexpr Axes kAxes[] = {{&YHSV::hue, &YHSV::saturation, &YHSV::value},
                          {&YHSV::saturation, &YHSV::hue, &YHSV::value},
                          {&YHSV::value, &YHSV::hue, &YHSV::saturation}};

const Axes& GetAxes(YColorEditorField::Mode mode) {
  return kAxes[static_cast<int>(mode)];
}

/// High values stand on top.
uint8_t Flip(int32_t value) {
  // Row 0 gives 255 and row 255 gives 0. It is its own inverse, so it turns rows into values and
  // values into rows.
  return static_cast<uint8_t>(kSide - 1 - value);
}

}  // namespace

YColorEditorField::YColorEditorField(YControl* parentControl, const YString& name)
    : YControl(parentControl, name) {
  controlType = YControlType::NoBackground;
  tabStop = false;
  layoutRatioX = layoutRatioY = 0;
  ApplyStyleDefaultSize();
  YRenderer& renderer = GetStyle().GetRenderer();
  renderer.CreateBitmap(strip_, {kStripWidth, kSide});
  renderer.CreateBitmap(square_, {kSide, kSide});
  RenderStrip();
  RenderSquare();
}

YHSV YColorEditorField::GetHSV() const {
  const YSharedControlLock lock(*this);
  return hsv_;
}

void YColorEditorField::SetHSV(YHSV hsv) {
  const YControlLock lock(*this);
  const Axes& axes = GetAxes(mode_);
  // Stored before rendering, as both render methods read `hsv_`.
  const YHSV before = std::exchange(hsv_, hsv);
  const auto hasChanged = [&](uint8_t YHSV::*component) {
    return hsv.*component != before.*component;
  };
  // A component that a picture shows along an axis doesn't change the picture.
  const bool strip = hasChanged(axes.x) || hasChanged(axes.y);
  // The square is a cut through one value of the strip's component. In hue mode, a pick on the
  // strip changes the hue alone, so just the square is rendered. Each component sets one of the
  // two flags, so the marks are repainted after every real change.
  const bool square = hasChanged(axes.strip);
  if (strip) RenderStrip();
  if (square) RenderSquare();
  if (strip || square) Invalidate();
}

void YColorEditorField::SetMode(Mode mode) {
  const YControlLock lock(*this);
  mode_ = mode;
  RenderStrip();
  RenderSquare();
  Invalidate();
}

void YColorEditorField::SetMarkColor(YColor color) {
  const YControlLock lock(*this);
  markColor_ = color;
  Invalidate();
}

// ---- Drawing

void YColorEditorField::RenderStrip() {
  YHSV hsv = hsv_;
  if (mode_ == Mode::Hue) hsv.saturation = hsv.value = 255;  // else a grey would show no hues
  for (int32_t row = 0; row < kSide; ++row) {
    hsv.*GetAxes(mode_).strip = Flip(row);
    std::fill_n(strip_.Row(row), kStripWidth, ConvertHSVToRGB(hsv));
  }
  GetStyle().GetRenderer().UpdateBitmap(strip_);
}

void YColorEditorField::RenderSquare() {
  const Axes& axes = GetAxes(mode_);
  YHSV hsv = hsv_;
  for (int32_t row = 0; row < kSide; ++row) {
    hsv.*axes.y = Flip(row);
    YColor* const pixels = square_.Row(row);
    for (int32_t x = 0; x < kSide; ++x) {
      hsv.*axes.x = static_cast<uint8_t>(x);
      pixels[x] = ConvertHSVToRGB(hsv);
    }
  }
  GetStyle().GetRenderer().UpdateBitmap(square_);
}

void YColorEditorField::PaintContent(YDrawer& drawer) {
  const Axes& axes = GetAxes(mode_);
  drawer.BitBlt(square_.Bounds(), square_, {}, 255, YColorOp::Copy);
  drawer.Circle({hsv_.*axes.x, Flip(hsv_.*axes.y)}, 4, GetReadableColor(ConvertHSVToRGB(hsv_)),
                YColorOp::AlphaBlend);

  drawer.BitBlt(strip_.Bounds() + YPoint{kStripX, 0}, strip_, {}, 255, YColorOp::Copy);
  const int32_t y = Flip(hsv_.*axes.strip);
  const auto mark = [&](int32_t from, int32_t to) {
    drawer.MoveTo({from, y});
    drawer.LineTo({to, y}, markColor_, YColorOp::AlphaBlend);
  };
  mark(kStripX - kMarkLength, kStripX - 1);
  mark(kStripX + kStripWidth, kStripX + kStripWidth + kMarkLength);
}

YPoint YColorEditorField::GetContentSize() {
  return {kWidth, kSide};
}

// ---- Input

bool YColorEditorField::HandleEvent(const YSystemEvent& event) {
  if (event.kind != YSystemEvent::LeftButtonDown && event.kind != YSystemEvent::MouseMove)
    return YControl::HandleEvent(event);
  const YControlLock lock(*this);
  if (!leftPressed) return true;
  const Axes& axes = GetAxes(mode_);
  const YPoint point = ToLocal(event.position);
  // A drag may leave the field: it then stays at the edge, so y = -5 gives 255 and y = 300 gives
  // 0.
  const uint8_t height = Flip(std::clamp(point.y, 0, kSide - 1));
  YHSV picked = hsv_;
  // The strip's part begins at 264, with its left mark. Between 256 and 263 a press still counts
  // for the square, at x = 255.
  if (point.x >= kStripX - kMarkLength) {
    picked.*axes.strip = height;
  } else {
    picked.*axes.x = static_cast<uint8_t>(std::clamp(point.x, 0, kSide - 1));
    picked.*axes.y = height;
  }
  // This takes the control's lock a second time, so the lock has to allow nesting. The
  // notification follows once the new colour can be read.
  SetHSV(picked);
  PostNotify();
  return true;
}
