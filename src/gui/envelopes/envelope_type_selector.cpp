/*
 * Builds a selector in which each kind of curve has a small picture above its name. GetPicture
 * describes a curve in a unit square, as corners or as a function, and Draw turns that into pixels
 * on a bitmap from which the mask is made. The items hold the addresses of the masks in pictures_,
 * so a change of style sizes draws into the same masks again and leaves the items as they are. A
 * type's numeric value is at once the index of its item and of its picture, and GetType relies on
 * that.
 */
#include "gui/envelopes/envelope_type_selector.h"

#include <algorithm>
#include <functional>
#include <span>

#include "dsp/envelope/segment.h"
#include "gui/draw/bitmap_drawer.h"
#include "gui/window/content.h"
#include "gui/window/style.h"

namespace {

using namespace YEnvelopeCurves;

/// Every picture leads from the lower left corner to the upper right one.
constexpr Place kStart = {0, 0}, kEnd = {1, 1};
constexpr int32_t kSize = 48;
constexpr int32_t kBorder = 3;
// 48 - 2 * 3 = 42, so a curve gets one step for each pixel between the borders before the style
// enlarges it.
constexpr int32_t kSteps = kSize - 2 * kBorder;

/// The way of a curve that consists of edges.
using Corners = std::span<const Place>;
constexpr Place kStairs[] = {{0.25, 0},    {0.25, 0.33}, {0.5, 0.33}, {0.5, 0.66},
                             {0.75, 0.66}, {0.75, 1},    {1, 1}};
// The way starts at kStart, so the first corner draws a rise along the left edge.
constexpr Place kPulses[] = {{0, 1},    {0.25, 1}, {0.25, 0}, {0.5, 0}, {0.5, 1},
                             {0.75, 1}, {0.75, 0}, {1, 0},    {1, 1}};

// Lies outside the unit square, so no handle on a picture can have it. Draw tests x alone.
constexpr double kNowhere = -1;
struct Picture {
  std::variant<Corners, YEnvelopeSegment::Curve> way;
  /// Where the handle is that bends the curve.
  Place handle = {kNowhere, kNowhere};
  /// Whether the curve is too steep at its end to get there in steps.
  bool endsSteeply = false;
};

Picture GetPicture(YEnvelopePointType type) {
  // For curves that are bent by a handle lying on them: it sits in the middle, at the height the
  // curve has there.
  const auto withHandle = [](const auto& curve) -> Picture {
    return {curve, {0.5, curve.GetValue(0.5)}};
  };
  switch (type) {
    case YEnvelopePointType::Mode1:
      return withHandle(Quadratic(kStart, kEnd, 1));
    case YEnvelopePointType::Mode2:
      return withHandle(FourthOrder(kStart, kEnd, 1));
    case YEnvelopePointType::Mode3: {
      Picture picture = withHandle(Exponential(kStart, kEnd, 0.9));
      picture.endsSteeply = true;
      return picture;
    }
    case YEnvelopePointType::Free1:
      return {Bezier(kStart, {1, 0.6}, kEnd), {1, 0.19}};
    case YEnvelopePointType::Double1:
      return withHandle(Double(kStart, kEnd, 0.9));
    case YEnvelopePointType::Smooth1:
    case YEnvelopePointType::Smooth2:
      return {Cubic(kStart, 2, kEnd, 3)};
    case YEnvelopePointType::Stairs:
      return {Corners(kStairs)};
    case YEnvelopePointType::Pulses:
      return {Corners(kPulses)};
    case YEnvelopePointType::Saw:
      return {Saw(kStart, kEnd, 0.2)};
    case YEnvelopePointType::Triangles:
      return {Triangles(kStart, kEnd, 0.2)};
    case YEnvelopePointType::Sines:
      return {Sines(kStart, kEnd, 0.2)};
  }
  // A type without a case gets an empty list of corners and no handle, so its picture stays blank.
  return {};
}

constexpr YColor kInk = {0, 0, 0, 255};

void DrawWay(const Picture& picture, YDrawer& drawer, const std::function<YPointF(Place)>& at) {
  const auto lineTo = [&](Place place) { drawer.LineToF(at(place), kInk, YColorOp::Overlay); };
  drawer.MoveToF(at(kStart));
  if (const auto* corners = std::get_if<Corners>(&picture.way)) {
    for (const Place& corner : *corners) lineTo(corner);
    return;
  }
  const YEnvelopeSegment curve = {1, std::get<YEnvelopeSegment::Curve>(picture.way)};
  // Stops at 41/42, so the curve isn't asked for its value at 1. One that ends steeply would still
  // be visibly short of the corner there and gets a last line to it.
  for (int32_t i = 1; i < kSteps; ++i) {
    const double x = i / static_cast<double>(kSteps);
    lineTo({x, curve.GetValue(x)});
  }
  if (picture.endsSteeply) lineTo(kEnd);
}

void Draw(const Picture& picture, YStyle& style, YAlphaMask& mask) {
  YBitmap bitmap({style.ScaleX(kSize), style.ScaleY(kSize)});
  YDrawerToYBitmap drawer(bitmap);
  const int32_t left = style.ScaleX(kBorder), top = style.ScaleY(kBorder);
  const int32_t width = bitmap.Width() - 2 * left, height = bitmap.Height() - 2 * top;
  // Lines are a pixel wide, so an enlarged style takes several side by side.
  const int32_t across = std::max(style.ScaleX(1), 1), down = std::max(style.ScaleY(1), 1);
  // At twice the size this draws the way four times, shifted by 0 or 1 pixel in each direction.
  for (int32_t x = 0; x < across; ++x) {
    for (int32_t y = 0; y < down; ++y) {
      DrawWay(picture, drawer, [&](Place place) -> YPointF {
        // Rows count downwards while y counts upwards, hence 1 - place.y.
        return {left + x + place.x * width, top + y + (1 - place.y) * height};
      });
    }
  }
  if (picture.handle.x != kNowhere) {
    const YPoint center = {left + static_cast<int32_t>(picture.handle.x * width),
                           top + static_cast<int32_t>((1 - picture.handle.y) * height)};
    drawer.FillCircle(center, style.ScaleX(2), kInk, YColorOp::Overlay);
  }
  mask.FromBitmap(bitmap);
}

}  // namespace

YEnvelopeTypeSelector::YEnvelopeTypeSelector(YControl* parentControl, const YString& name,
                                             YEnvelopePointType type)
    : YSelector(parentControl, name) {
  // The order of the items has to follow the values of the type, because the selected index is
  // cast back to it.
  for (size_t i = 0; i < pictures_.size(); ++i) {
    YContentDataRef content =
        YContentDataRef::FromTextAndImage(YGetIdentifier(static_cast<YEnvelopePointType>(i)),
                                          YSymbol{&pictures_[i]}, YImagePosition::Above);
    content.MakeUnique().textLayout = YTextCenter | YTextVerticalCenter | YTextSingleLine;
    AddItem(content);
  }
  SetValueVariable(static_cast<int32_t>(type));
  // The items already point to the masks, so what is drawn now appears in them.
  DrawPictures();
}

void YEnvelopeTypeSelector::AdoptStyleSizes() {
  YSelector::AdoptStyleSizes();
  // Comes after the base class has adopted the sizes, since the bitmap and its border are measured
  // in the style's pixels.
  DrawPictures();
}

void YEnvelopeTypeSelector::DrawPictures() {
  for (size_t i = 0; i < pictures_.size(); ++i) {
    Draw(GetPicture(static_cast<YEnvelopePointType>(i)), GetStyle(), pictures_[i]);
  }
}
