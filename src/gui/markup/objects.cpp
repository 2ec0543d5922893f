/*
 * Sizes, places and draws the objects of a rich text: pictures, lines, rectangles and bars. Each
 * kind supplies a natural size and its own drawing, and the base class does the rest. Its Draw
 * raises the natural size to the wanted one, aligns the result in the given rectangle and passes
 * on only that part.
 */
#include "gui/markup/objects.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/markup/stml.h"

void YSTMLObject::Layout(YSTMLContext& context, YPoint) {
  height_ = GetNaturalSize(context).y;
  // A percentage is left to Draw, where the rectangle it refers to is known. A height of 0 pixels
  // changes nothing here.
  if (height.unit != YSTMLSize::Percent) {
    height_ = std::max(height_, height.GetPixels(context, YVertical));
  }
}

int32_t YSTMLObject::GetHeightForWidth(YSTMLContext& context, int32_t, int32_t& usedWidth) {
  const YPoint size = GetNaturalSize(context);
  usedWidth = std::max(usedWidth, size.x);
  return size.y;
}

void YSTMLObject::Draw(YSTMLContext& context, const YRect& rect, bool inverted) {
  const YPoint natural = GetNaturalSize(context);
  YRect place = rect;
  const auto align = [&](YAxis axis, const YSTMLSize& wanted, YSTMLPlacement placement) {
    const int32_t available = Length(axis, rect);
    const int32_t extent = wanted.Raise(context, axis, Along(axis, natural), available);
    // With 100 pixels available and an extent of 40, 60 are free: a centred object starts 30 in
    // and ends at 69. An extent beyond the room leaves nothing free and is cut to the room below.
    const int32_t free = std::max(available - extent, 0);
    if (placement == YSTMLPlacement::Center) Start(axis, place) += free / 2;
    if (placement == YSTMLPlacement::End) Start(axis, place) += free;
    End(axis, place) = Start(axis, place) + std::min(extent, available) - 1;
  };
  align(YHorizontal, width, alignX);
  align(YVertical, height, alignY);
  if (!place.IsEmpty()) DrawObject(context, place, inverted);
}

const YBitmap* YSTMLImage::FindBitmap(YSTMLContext& context) const {
  const YBitmap* bitmap = nullptr;
  if (const auto* key = std::get_if<int32_t>(&source)) {
    bitmap = context.document.FindImage(*key, context.drawer);
  } else if (const auto* icon = std::get_if<YStdIcon>(&source)) {
    bitmap = &context.drawer.GetStdIcon(*icon);
  } else if (const auto* standard = std::get_if<YStdBitmap>(&source)) {
    bitmap = &context.drawer.GetStdBitmap(*standard);
  }
  // An empty bitmap counts as none, so callers need to test only the pointer. Without one the
  // natural size is (0, 0).
  return bitmap && !bitmap->IsEmpty() ? bitmap : nullptr;
}

YPoint YSTMLImage::GetNaturalSize(YSTMLContext& context) const {
  const YBitmap* bitmap = FindBitmap(context);
  return bitmap ? bitmap->Size() : YPoint();
}

void YSTMLImage::DrawObject(YSTMLContext& context, const YRect& rect, bool) const {
  const YBitmap* bitmap = FindBitmap(context);
  if (!bitmap) return;
  context.drawer.StretchBlt(rect, *bitmap, bitmap->Bounds(),
                            static_cast<uint8_t>(context.drawer.GetStateAlpha()),
                            YColorOp::AlphaBlend);
}

YPoint YSTMLLine::GetNaturalSize(YSTMLContext&) const {
  // The stroke needs at least one pixel between its spaces; the default values give 13 by 13.
  return {2 * space.x + 1, 2 * space.y + thickness};
}

void YSTMLLine::DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const {
  YColor ink = context.GetColor(color).Weakened(alpha);
  if (ink.alpha == 0) return;
  if (inverted) ink = ink.Inverted();
  // In a place higher than needed the stroke stays in the middle: a height of 13 and a thickness
  // of 1 put it 6 below the top.
  const int32_t top = rect.top + (rect.Height() - thickness) / 2;
  context.drawer.FillRectangle(
      {rect.left + space.x, top, rect.right - space.x, top + thickness - 1}, ink,
      YColorOp::AlphaBlend);
}

void YSTMLRectangle::DrawObject(YSTMLContext& context, const YRect& rect, bool) const {
  YRect inside = rect;
  if (frameColor.alpha != 0) {
    context.drawer.Rectangle(rect, frameColor, YColorOp::AlphaBlend);
    // The fill keeps off the frame, as two translucent colours would blend there.
    inside = rect.Shrunk(1);
  }
  if (color.alpha != 0) context.drawer.FillRectangle(inside, color, YColorOp::AlphaBlend);
}

void YSTMLIndicator::DrawObject(YSTMLContext& context, const YRect& rect, bool) const {
  const auto find = [&](double place) {
    // Written this way, the test also catches a NaN limit. Past it, the limits are in the order
    // that std::clamp requires.
    if (!(maximum > minimum)) return rect.left;
    const double part = (std::clamp(place, minimum, maximum) - minimum) / (maximum - minimum);
    // On a bar from 10 to 110 with limits 0 and 1, the value 0.25 lands at 35.
    return rect.left + static_cast<int32_t>(part * (rect.right - rect.left));
  };
  const int32_t start = find(middle);
  const int32_t end = find(value);
  if (color.alpha != 0) {
    // The value may lie on either side of the middle, so the ends are sorted: a middle at 60 and a
    // value at 35 give a bar from 35 to 60.
    const YRect bar = {std::min(start, end), rect.top + 1, std::max(start, end), rect.bottom - 1};
    context.drawer.FillRounded(bar, color);
  }
  // The mark at the middle value shares the frame's colour and goes with it.
  if (frameColor.alpha == 0) return;
  const YRect frame = rect.Shrunk(1);
  context.drawer.Rectangle(frame, frameColor, YColorOp::AlphaBlend);
  context.drawer.FillRectangle({start - 1, frame.top + 1, start + 1, frame.bottom - 1}, frameColor,
                               YColorOp::AlphaBlend);
}
