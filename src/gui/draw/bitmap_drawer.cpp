/*
 * Carries out drawing calls on a bitmap by choosing a road for each: a plain copy, a native
 * routine, or the pixel rule that belongs to the colour operation. Shapes and masks go through
 * `Paint`, which makes a painter and hands it to a callback; blits go through `DrawPart` or
 * straight to a blit function. An operation without a rule draws nothing unless a copy or native
 * road takes it first. The pens live in the bitmap, so lines continue across drawers onto the same
 * one.
 */
#include "gui/draw/bitmap_drawer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/draw/alpha_mask.h"
#include "gui/draw/blits.h"
#include "gui/draw/font.h"
#include "gui/draw/pixel_copy.h"
#include "gui/draw/shapes.h"
#include "gui/draw/text_layout.h"
#include "text/exception.h"

namespace {

/// From this alpha on, shapes are drawn natively and opaquely.
constexpr uint8_t kOpaqueAlpha = 240;

// A copy qualifies with any alpha, a blend only from `kOpaqueAlpha` on, because the native road
// draws with full alpha.
bool IsNative(const YBitmap& target, YColor color, YColorOp op) {
  return target.IsNative() &&
         (op == YColorOp::Copy || (op == YColorOp::AlphaBlend && color.alpha >= kOpaqueAlpha));
}

/// Calls `draw` with a painter, unless the operation draws nothing.
template <class Draw>
void Paint(YBitmap& target, YColor color, YColorOp op, bool isNative, Draw&& draw) {
  // The native road ignores `op` and the alpha of the colour: 245 is drawn as 255. Where no rule
  // is found, `draw` is not called at all, so whatever else the callback does, such as moving a
  // pen, doesn't happen either.
  if (isNative) {
    draw(YPainter(target, color.WithAlpha(255), YPixelRule::ForNativeShapes()));
  } else if (const YPixelRule* rule = YPixelRule::Find(op)) {
    draw(YPainter(target, color, *rule));
  }
}

template <class Draw>
void Paint(YBitmap& target, YColor color, YColorOp op, Draw&& draw) {
  // Callers of this overload never take the native road, even on a native bitmap.
  Paint(target, color, op, false, std::forward<Draw>(draw));
}

/// Draws a colour where a mask covers. Of a mask that lists its covered runs, the others stay
/// untouched; of any other one every pixel is drawn, if only with a coverage of 0.
void BlitMask(const YPainter& painter, YRect rect, const YAlphaMask& mask, YPoint maskPoint) {
  // Trims `rect` to the clip and the mask and moves `maskPoint` along, so the rows read below lie
  // inside both.
  if (!ClipBlit(painter.GetClipRect(), mask.Size(), rect, maskPoint)) return;
  // Leads from mask to target coordinates. With `rect` starting at (10, 20) and `maskPoint` at (2,
  // 3) it is (8, 17).
  const YPoint offset = rect.TopLeft() - maskPoint;
  const auto drawRow = [&](int32_t row, int32_t first, int32_t last) {
    // `row`, `first` and `last` are mask coordinates, and `last` is included, hence the 1 added to
    // the length.
    painter.DrawMaskRow(first + offset.x, row + offset.y, mask.Row(row) + first, last - first + 1);
  };
  // The part to draw in mask coordinates, the ones in which the runs are listed.
  const YRect visible = rect - offset;
  const std::vector<YAlphaMask::Run>* runs = mask.Spans();
  if (!runs) {
    for (int32_t y = visible.top; y <= visible.bottom; ++y) drawRow(y, visible.left, visible.right);
    return;
  }
  for (const YAlphaMask::Run& run : *runs) {
    // The runs are listed from the top down, so none after this one can be visible. Runs in
    // another order would get lost here.
    if (run.row > visible.bottom) return;
    const int32_t first = std::max(run.first, visible.left);
    const int32_t last = std::min(run.last, visible.right);
    // A run that lies wholly to the left or right of the visible part ends up with `first` beyond
    // `last`.
    if (run.row >= visible.top && first <= last) drawRow(run.row, first, last);
  }
}

}  // namespace

void YDrawerToYBitmap::PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                              uint8_t alpha, YColorOp op) {
  guarded("YDrawerToYBitmap::PatBlt", [&] {
    // Repeats the source part in both directions instead of scaling it.
    DrawPart(rect, source, sourceRect, YBlitAxis::Repeat, YBlitAxis::Repeat, alpha, op);
  });
}

void YDrawerToYBitmap::BitBlt(const YRect& rect, const YBitmap& source, YPoint sourcePoint,
                              uint8_t alpha, YColorOp op) {
  guarded("YDrawerToYBitmap::BitBlt", [&] {
    if (op == YColorOp::Copy) {
      // Replaces whole pixels with those of the source, so `alpha` has no effect on a copy.
      target_.CopyRectangle(rect, source, sourcePoint);
    } else if (op == YColorOp::AlphaBlend && target_.IsNative()) {
      // The source part is given the size of `rect`, so that stretching it means one source pixel
      // for each target pixel.
      BlendNative(target_, rect, source, YRect::At(sourcePoint, rect.Size()), YBlitAxis::Stretch,
                  YBlitAxis::Stretch, alpha);
    } else if (const YPixelRule* rule = YPixelRule::Find(op)) {
      BlitBitmap(target_, rect, source, sourcePoint, alpha, *rule);
    }
  });
}

void YDrawerToYBitmap::AlphaMask(const YRect& rect, const YAlphaMask& mask, YPoint maskPoint,
                                 YColor color, YColorOp op) {
  Paint(target_, color, op,
        [&](const YPainter& painter) { BlitMask(painter, rect, mask, maskPoint); });
}

void YDrawerToYBitmap::StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                                  uint8_t alpha, YColorOp op) {
  guarded("YDrawerToYBitmap::StretchBlt", [&] {
    // Both bitmaps must be native for this road, which takes no `alpha`. Any other copy goes
    // through its pixel rule.
    if (op == YColorOp::Copy && target_.IsNative() && source.IsNative()) {
      CopyNative(target_, rect, source, sourceRect);
    } else {
      DrawPart(rect, source, sourceRect, YBlitAxis::Stretch, YBlitAxis::Stretch, alpha, op);
    }
  });
}

void YDrawerToYBitmap::StretchBltH(const YRect& rect, const YBitmap& source,
                                   const YRect& sourceRect, uint8_t alpha, YColorOp op) {
  guarded("YDrawerToYBitmap::StretchBltH", [&] {
    // Scales the width and repeats the height; `StretchBltV` does the reverse.
    DrawPart(rect, source, sourceRect, YBlitAxis::Stretch, YBlitAxis::Repeat, alpha, op);
  });
}

void YDrawerToYBitmap::StretchBltV(const YRect& rect, const YBitmap& source,
                                   const YRect& sourceRect, uint8_t alpha, YColorOp op) {
  guarded("YDrawerToYBitmap::StretchBltV", [&] {
    DrawPart(rect, source, sourceRect, YBlitAxis::Repeat, YBlitAxis::Stretch, alpha, op);
  });
}

void YDrawerToYBitmap::DrawPart(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                                YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha,
                                YColorOp op) {
  // Only blending has a native road here. A copy onto a native bitmap still takes the rule of its
  // operation.
  if (op == YColorOp::AlphaBlend && target_.IsNative()) {
    BlendNative(target_, rect, source, sourceRect, horizontal, vertical, alpha);
  } else if (const YPixelRule* rule = YPixelRule::Find(op)) {
    BlitPart(target_, rect, source, sourceRect, horizontal, vertical, alpha, *rule);
  }
}

void YDrawerToYBitmap::AlignedTextOut(YFont& font, const YRect& rect, const YString& text,
                                      uint8_t layout, YColor color, YColorOp op) {
  guarded("YDrawerToYBitmap::AlignedTextOut", [&] {
    const auto drawText = [&](const YRect& place, YColor ink) {
      // Invisible ink saves the whole layout, not just the drawing.
      if (ink.alpha == 0) return;
      Paint(target_, ink, op, [&](const YPainter& painter) {
        // The layout hands over each glyph as a mask with its place, and the mask is drawn whole,
        // from its own top left corner on.
        YTextLayout(text, font, place, layout).DrawGlyphs([&](const YAlphaMask& mask, YPoint at) {
          BlitMask(painter, YRect::At(at, mask.Size()), mask, {});
        });
      });
    };
    // Small letters would only be blurred by a shadow.
    if (font.GetLineHeight() > 10) {
      // Drawn before the text, one pixel to the right and down, so that the letters cover their
      // shadow where both overlap.
      drawText(rect + YPoint{1, 1}, color.Inverted().Weakened(textShadowAlpha));
    }
    drawText(rect, color);
  });
}

void YDrawerToYBitmap::LineTo(YPoint point, YColor color, YColorOp op) {
  const YPoint pen = target_.penPosition;
  // A line without length draws nothing, not even one pixel. `PolyLine` relies on this for its
  // first point.
  if (point == pen) return;
  Paint(target_, color, op, [&](const YPainter& painter) {
    ::DrawLine(painter, pen, point);
    // Inside the callback, so the pen stays where it was if the operation draws nothing.
    target_.penPosition = point;
  });
}

void YDrawerToYBitmap::LineToF(YPointF point, YColor color, YColorOp op) {
  const YPointF pen = target_.penPositionF;
  // Both distances have to be this tiny, so in practice only equal points are skipped. This pen is
  // separate from the one that `LineTo` uses.
  if (std::abs(pen.x - point.x) < 1e-50 && std::abs(pen.y - point.y) < 1e-50) return;
  Paint(target_, color, op, [&](const YPainter& painter) {
    ::DrawLine(painter, pen, point);
    target_.penPositionF = point;
  });
}

void YDrawerToYBitmap::DrawDottedLine(YPoint from, YPoint to, YColor even, YColor odd) {
  // Two painters with the same rule differ only in their colour. The pen is neither read nor
  // moved.
  const YPixelRule& rule = *YPixelRule::Find(YColorOp::AlphaBlend);
  ::DrawDottedLine(YPainter(target_, even, rule), YPainter(target_, odd, rule), from, to);
}

void YDrawerToYBitmap::Rectangle(const YRect& rect, YColor color, YColorOp op) {
  // Asks `IsNative` directly, so unlike with round shapes `nativeShapes_` has no say.
  Paint(target_, color, op, IsNative(target_, color, op),
        [&](const YPainter& painter) { DrawRectangle(painter, rect); });
}

void YDrawerToYBitmap::FillRectangle(const YRect& rect, YColor color, YColorOp op) {
  // In both cases the old pixels don't matter, so the colour is written over them, its alpha
  // included.
  if (op == YColorOp::Copy || (op == YColorOp::AlphaBlend && color.alpha == 255)) {
    const YRect visible = rect & target_.GetClipRect();
    // Has to come before the address is taken, as an empty rectangle may have no valid row. The
    // stride passed below counts bytes, four a pixel.
    if (visible.IsEmpty()) return;
    ImageSet4Channel(&color, target_.Row(visible.top) + visible.left, target_.Width() * 4,
                     {visible.Width(), visible.Height()});
    return;
  }
  Paint(target_, color, op, [&](const YPainter& painter) { ::FillRectangle(painter, rect); });
}

void YDrawerToYBitmap::FillRectangleGradient(const YRect& rect, YColor first, YColor second,
                                             YGradient direction, YColorOp op) {
  if (rect.IsEmpty()) return;
  const YRect visible = rect & target_.GetClipRect();
  const auto colorAt = [&](int64_t distance, int64_t length) {
    // `distance` is measured from the edge of the whole rectangle, not of its visible part, so
    // clipping doesn't shift the colours. The product is 64 bits wide, and a length of 0, from a
    // rectangle one pixel across, counts as 1.
    const int32_t ofSecond = static_cast<int32_t>(distance * 255 / std::max<int64_t>(length, 1));
    const auto mix = [=](int32_t a, int32_t b) {
      // Halfway from 0 to 200, at 50 of 100, `ofSecond` is 127 and the result 200 * 127 >> 8 = 99.
      // The weights add up to 255 but the shift divides by 256, so 255 mixed with 255 gives 254.
      // Blended strips therefore never have full alpha and don't take the overwriting road of
      // `FillRectangle`.
      return static_cast<uint8_t>((b * ofSecond + a * (255 - ofSecond)) >> 8);
    };
    return YColor{mix(first.blue, second.blue), mix(first.green, second.green),
                  mix(first.red, second.red), mix(first.alpha, second.alpha)};
  };
  if (direction == YGradient::LeftToRight) {
    for (int32_t x = visible.left; x <= visible.right; ++x) {
      FillRectangle({x, visible.top, x, visible.bottom},
                    colorAt(int64_t{x} - rect.left, int64_t{rect.right} - rect.left), op);
    }
  } else {
    for (int32_t y = visible.top; y <= visible.bottom; ++y) {
      FillRectangle({visible.left, y, visible.right, y},
                    colorAt(int64_t{y} - rect.top, int64_t{rect.bottom} - rect.top), op);
    }
  }
}

/// Of native shapes the radius tells how wide the whole ellipse of a corner is.
void YDrawerToYBitmap::RoundRectangle(const YRect& rect, int32_t radius, YColor color,
                                      YColorOp op) {
  // Decided once, because the painter and the radius must agree: a radius of 10 rounds with 5
  // natively and with 10 otherwise.
  const bool isNative = DrawsNatively(color, op);
  Paint(target_, color, op, isNative, [&](const YPainter& painter) {
    DrawRoundRectangle(painter, rect, isNative ? radius / 2 : radius);
  });
}

void YDrawerToYBitmap::FillRoundRectangle(const YRect& rect, int32_t radius, YColor color,
                                          YColorOp op) {
  const bool isNative = DrawsNatively(color, op);
  Paint(target_, color, op, isNative, [&](const YPainter& painter) {
    ::FillRoundRectangle(painter, rect, isNative ? radius / 2 : radius);
  });
}

void YDrawerToYBitmap::Circle(YPoint center, int32_t radius, YColor color, YColorOp op) {
  Paint(target_, color, op, DrawsNatively(color, op),
        [&](const YPainter& painter) { DrawCircle(painter, center, radius); });
}

void YDrawerToYBitmap::FillCircle(YPoint center, int32_t radius, YColor color, YColorOp op) {
  Paint(target_, color, op, DrawsNatively(color, op),
        [&](const YPainter& painter) { ::FillCircle(painter, center, radius); });
}

/// Native polylines are closed and leave the pen alone.
void YDrawerToYBitmap::PolyLine(std::span<const YPoint> points, YColor color, YColorOp op) {
  if (points.empty()) return;
  if (DrawsNatively(color, op)) return DrawNativeOutline(points, color, op);
  // Without this check `MoveTo` would move the pen for an operation that draws nothing.
  if (!YPixelRule::Find(op)) return;
  MoveTo(points.front());
  // The first point equals the pen, so its `LineTo` returns at once. The line stays open, and the
  // pen ends at the last point.
  for (const YPoint point : points) LineTo(point, color, op);
}

void YDrawerToYBitmap::FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op) {
  guarded("YDrawerToYBitmap::FillPolygon", [&] {
    const bool isNative = DrawsNatively(color, op);
    Paint(target_, color, op, isNative,
          [&](const YPainter& painter) { ::FillPolygon(painter, points); });
    // The outline in the same colour goes over the filled area, and only on the native road.
    if (isNative) DrawNativeOutline(points, color, op);
  });
}

bool YDrawerToYBitmap::DrawsNatively(YColor color, YColorOp op) const {
  // The drawer has to be made for native shapes, and the bitmap, operation and alpha have to allow
  // them.
  return nativeShapes_ && IsNative(target_, color, op);
}

void YDrawerToYBitmap::DrawNativeOutline(std::span<const YPoint> points, YColor color,
                                         YColorOp op) {
  Paint(target_, color, op, true, [&](const YPainter& painter) {
    for (size_t i = 0; i < points.size(); ++i) {
      ::DrawLine(painter, points[i], points[(i + 1) % points.size()]);
    }
  });
}

YColor YDrawerToYBitmap::GetPixel(YPoint point) const {
  if (!target_.GetClipRect().Contains(point)) return {};
  // The constant `Row` keeps the premultiplied pixels; the other one would have them made anew
  // after each read.
  return std::as_const(target_).Row(point.y)[point.x];
}

void YDrawerToYBitmap::SetPixel(YPoint point, YColor color) {
  // Sets the pixel without blending. `Row` marks the premultiplied pixels as outdated here, as it
  // must.
  if (target_.GetClipRect().Contains(point)) target_.Row(point.y)[point.x] = color;
}

void YDrawerToYBitmap::CreateBitmap(YBitmap& bitmap, YPoint size) {
  guarded("YDrawerToYBitmap::CreateBitmap", [&] { bitmap.CreateSystemBitmap(size, true); });
}
