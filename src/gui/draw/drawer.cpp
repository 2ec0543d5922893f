#include "gui/draw/drawer.h"

#include <algorithm>
#include <vector>

#include "gui/draw/hsv.h"
#include "text/exception.h"
#include "text/translation.h"

int32_t YDrawer::Width() const {
  return size_.x ? size_.x : inner_->Width() - origin_.x;
}
int32_t YDrawer::Height() const {
  return size_.y ? size_.y : inner_->Height() - origin_.y;
}

const YBitmap& YDrawer::GetStdIcon(YStdIcon icon) {
  return inner_->GetStdIcon(icon);
}
const YBitmap& YDrawer::GetStdBitmap(YStdBitmap bitmap) {
  return inner_->GetStdBitmap(bitmap);
}
YFont& YDrawer::GetStdFont(YStdFont font) {
  return inner_->GetStdFont(font);
}
YColor YDrawer::GetStdColor(YStdColor color) {
  return inner_->GetStdColor(color);
}
int32_t YDrawer::GetStyleValue(YStdSize value) {
  return inner_->GetStyleValue(value);
}
int32_t YDrawer::GetStateAlpha() {
  return inner_->GetStateAlpha();
}
int32_t YDrawer::ScaleX(int32_t x) {
  return inner_->ScaleX(x);
}
int32_t YDrawer::ScaleY(int32_t y) {
  return inner_->ScaleY(y);
}
uint8_t YDrawer::GetState() const {
  return inner_->GetState();
}
void YDrawer::SetState(uint8_t state) {
  inner_->SetState(state);
}

YRect YDrawer::GetClipRect() const {
  return inner_->GetClipRect() - origin_;
}
void YDrawer::SetClipRect(const YRect& clip) {
  inner_->SetClipRect(clip + origin_);
}

/// A copy keeps the alpha of the picture, however weakly it is drawn.
void YDrawer::PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                     uint8_t alpha, YColorOp op) {
  inner_->PatBlt(rect + origin_, source, sourceRect, op == YColorOp::Copy ? 255 : alpha, op);
}

void YDrawer::BitBlt(const YRect& rect, const YBitmap& source, YPoint sourcePoint, uint8_t alpha,
                     YColorOp op) {
  inner_->BitBlt(rect + origin_, source, sourcePoint, alpha, op);
}

void YDrawer::AlphaMask(const YRect& rect, const YAlphaMask& mask, YPoint maskPoint, YColor color,
                        YColorOp op) {
  inner_->AlphaMask(rect + origin_, mask, maskPoint, color, op);
}

void YDrawer::StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                         uint8_t alpha, YColorOp op) {
  inner_->StretchBlt(rect + origin_, source, sourceRect, alpha, op);
}

void YDrawer::StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                          uint8_t alpha, YColorOp op) {
  inner_->StretchBltH(rect + origin_, source, sourceRect, alpha, op);
}

void YDrawer::StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                          uint8_t alpha, YColorOp op) {
  inner_->StretchBltV(rect + origin_, source, sourceRect, alpha, op);
}

void YDrawer::DrawBitmapLayout(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                               uint8_t layout, uint8_t alpha, YColorOp op) {
  // Extents are one less than sizes in pixels.
  const YPoint room = {rect.right - rect.left, rect.bottom - rect.top};
  const YPoint whole = {sourceRect.right - sourceRect.left, sourceRect.bottom - sourceRect.top};
  if (std::min({room.x, room.y, whole.x, whole.y}) < 1) return;
  YPoint extent = whole;
  if (whole.x > room.x || whole.y > room.y) {
    const int64_t wide = int64_t{room.x} * whole.y;
    const int64_t high = int64_t{room.y} * whole.x;
    extent = high < wide ? YPoint{static_cast<int32_t>(high / whole.y), room.y}
                         : YPoint{room.x, static_cast<int32_t>(wide / whole.x)};
  }
  const auto place = [layout](int32_t start, int32_t available, int32_t& size, uint8_t atStart,
                              uint8_t atEnd, uint8_t fill) {
    if (layout & fill) size = available;
    if (layout & atStart) return start;
    if (layout & atEnd) return start + available - size;
    return start + (available - size) / 2;
  };
  const int32_t left = place(rect.left, room.x, extent.x, LayoutLeft, LayoutRight, LayoutFillWidth);
  const int32_t top = place(rect.top, room.y, extent.y, LayoutTop, LayoutBottom, LayoutFillHeight);
  const YRect target = {left, top, left + extent.x, top + extent.y};
  if (extent == whole) {
    BitBlt(target, source, sourceRect.TopLeft(), alpha, op);
  } else {
    StretchBlt(target, source, sourceRect, alpha, op);
  }
}

/// Texts in a view are always blended, whatever operation was asked for.
void YDrawer::AlignedTextOut(YFont& font, const YRect& rect, const YString& text, uint8_t layout,
                             YColor color, YColorOp) {
  inner_->AlignedTextOut(font, rect + origin_, text, layout, color, YColorOp::AlphaBlend);
}

void YDrawer::MoveTo(YPoint point) {
  inner_->MoveTo(point + origin_);
}
void YDrawer::LineTo(YPoint point, YColor color, YColorOp op) {
  inner_->LineTo(point + origin_, color, op);
}
void YDrawer::MoveToF(YPointF point) {
  inner_->MoveToF({point.x + origin_.x, point.y + origin_.y});
}
void YDrawer::LineToF(YPointF point, YColor color, YColorOp op) {
  inner_->LineToF({point.x + origin_.x, point.y + origin_.y}, color, op);
}

void YDrawer::DrawDottedLine(YPoint from, YPoint to, YColor even, YColor odd) {
  inner_->DrawDottedLine(from + origin_, to + origin_, even, odd);
}

void YDrawer::Rectangle(const YRect& rect, YColor color, YColorOp op) {
  inner_->Rectangle(rect + origin_, color, op);
}
void YDrawer::FillRectangle(const YRect& rect, YColor color, YColorOp op) {
  inner_->FillRectangle(rect + origin_, color, op);
}
void YDrawer::FillRectangleGradient(const YRect& rect, YColor first, YColor second,
                                    YGradient direction, YColorOp op) {
  inner_->FillRectangleGradient(rect + origin_, first, second, direction, op);
}
void YDrawer::RoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op) {
  inner_->RoundRectangle(rect + origin_, radius, color, op);
}
void YDrawer::FillRoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op) {
  inner_->FillRoundRectangle(rect + origin_, radius, color, op);
}
void YDrawer::Circle(YPoint center, int32_t radius, YColor color, YColorOp op) {
  inner_->Circle(center + origin_, radius, color, op);
}
void YDrawer::FillCircle(YPoint center, int32_t radius, YColor color, YColorOp op) {
  inner_->FillCircle(center + origin_, radius, color, op);
}

void YDrawer::PolyLine(std::span<const YPoint> points, YColor color, YColorOp op) {
  inner_->PolyLine(Translated(points), color, op);
}
void YDrawer::FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op) {
  inner_->FillPolygon(Translated(points), color, op);
}

std::vector<YPoint> YDrawer::Translated(std::span<const YPoint> points) const {
  std::vector<YPoint> moved(points.begin(), points.end());
  for (YPoint& point : moved) point += origin_;
  return moved;
}

YColor YDrawer::GetPixel(YPoint point) const {
  return inner_->GetPixel(point + origin_);
}
void YDrawer::SetPixel(YPoint point, YColor color) {
  inner_->SetPixel(point + origin_, color);
}

void YDrawer::DrawBitmapFill(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                             YBitmapFill fill, uint8_t alpha, YColorOp op) {
  if (source.IsEmpty() || sourceRect.IsEmpty()) return;
  switch (fill) {
    case YBitmapFill::Stretch:
      return StretchBlt(rect, source, sourceRect, alpha, op);
    case YBitmapFill::HPattern:
      return StretchBltV(rect, source, sourceRect, alpha, op);
    case YBitmapFill::VPattern:
      return StretchBltH(rect, source, sourceRect, alpha, op);
    case YBitmapFill::Pattern:
      return PatBlt(rect, source, sourceRect, alpha, op);
  }
  throw YException(Translate("Invalid bitmap layout flags specified for processing."));
}

void YDrawer::DrawBitmapFrame(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                              YPoint border, YBitmapFill center, YBitmapFill topAndBottom,
                              YBitmapFill leftAndRight, uint8_t alpha, YColorOp op) {
  if (source.IsEmpty()) return;
  if (rect.Size() == sourceRect.Size()) {
    return BitBlt(rect, source, sourceRect.TopLeft(), alpha, op);
  }
  // Three columns and three rows; those of a border without width or height are empty.
  const auto part = [border](const YRect& whole, int column, int row) {
    const int32_t x[] = {whole.left, whole.left + border.x, whole.right - border.x + 1,
                         whole.right + 1};
    const int32_t y[] = {whole.top, whole.top + border.y, whole.bottom - border.y + 1,
                         whole.bottom + 1};
    return YRect{x[column], y[row], x[column + 1] - 1, y[row + 1] - 1};
  };
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const YRect to = part(rect, column, row);
      const YRect from = part(sourceRect, column, row);
      if (to.IsEmpty()) continue;
      if (row != 1 && column != 1) {
        BitBlt(to, source, from.TopLeft(), alpha, op);
      } else {
        const YBitmapFill fill = row != 1 ? topAndBottom : column != 1 ? leftAndRight : center;
        DrawBitmapFill(to, source, from, fill, alpha, op);
      }
    }
  }
}

void YDrawer::FillRounded(const YRect& rect, YColor color, YColorOp op, uint8_t change) {
  const YColor middle = ShadeColor(color, change);
  const int32_t half = rect.top + (rect.bottom - rect.top) / 2;
  FillRectangleGradient({rect.left, rect.top, rect.right, half}, color, middle,
                        YGradient::TopToBottom, op);
  FillRectangleGradient({rect.left, half + 1, rect.right, rect.bottom}, middle, color,
                        YGradient::TopToBottom, op);
}
