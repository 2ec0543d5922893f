/*
 * Converts between the values of an envelope and pixels, and finds what lies under the mouse. The
 * searches compare pixels, with distances that Scale enlarges along with the style, so they don't
 * depend on the zoom. FindHandle asks them in order of priority and passes over what can't be
 * changed. Points are read from envelope but heights between them from curve, so the two have to
 * describe the same envelope, with its points sorted by x.
 */
#include "gui/envelopes/envelope_view.h"

#include <algorithm>
#include <cmath>

namespace {

/// In a small part of the range, what lies outside may be further away than pixels can be counted.
int32_t Round(double pixel) {
  // Fits into int32_t with ample room for the differences that are taken between two such pixels.
  constexpr double kFar = 1e6;
  return static_cast<int32_t>(std::lround(std::clamp(pixel, -kFar, kFar)));
}

// The limits are inclusive: a reach of 5 covers 11 by 11 pixels.
bool IsNear(YPoint a, YPoint b, YPoint reach) {
  return std::abs(a.x - b.x) <= reach.x && std::abs(a.y - b.y) <= reach.y;
}

}  // namespace

int32_t YEnvelopeView::GetColumn(double value) const {
  return Round(x.ToPixel(value));
}

int32_t YEnvelopeView::GetRow(double value) const {
  return Round(y.ToPixel(value));
}

YPoint YEnvelopeView::Scale(YPoint size) const {
  return {Round(size.x * factor.x), Round(size.y * factor.y)};
}

// ---- Handles

bool YEnvelopeView::HasRoom(size_t index) const {
  // The caller makes sure that a next point exists. Points are too close only if they are so in
  // both directions: 3 columns but 40 rows apart still leaves room at normal size.
  return !IsNear(GetPixel(envelope.points[index]), GetPixel(envelope.points[index + 1]),
                 Scale({16, 16}));
}

std::optional<YPointF> YEnvelopeView::GetCurvatureHandle(size_t index) const {
  if (index + 1 >= envelope.points.size() || !HasRoom(index)) return {};
  const YEnvelopePoint &from = envelope.points[index], &to = envelope.points[index + 1];
  const YEnvelopePointTypeInfo& info = GetInfo(from.type);
  if (!info.usesCurvature && !info.usesCurvatureX) return {};
  if (info.handleOnCurve) {
    const double middle = (from.x + to.x) / 2;
    // On a nearly vertical piece the curve has no useful value in the middle, so the handle goes
    // halfway between the points.
    return YPointF{middle, to.x - from.x < 1e-5 ? (from.y + to.y) / 2 : curve.GetValue(middle)};
  }
  // A curvature of -1, 0 or 1 puts the handle at the first point, halfway or at the second. With x
  // from 2 to 6, a curvatureX of 0.5 gives 2 + 0.75 * 4 = 5.
  return YPointF{std::lerp(from.x, to.x, (1 + from.curvatureX) / 2),
                 std::lerp(from.y, to.y, (1 + from.curvature) / 2)};
}

std::optional<YEnvelopeView::Columns> YEnvelopeView::GetSmoothingHandle(size_t index) const {
  const size_t count = envelope.points.size();
  if (count < 2) return {};
  const YEnvelopePoint& point = envelope.points[index];
  const bool isSmoothed = point.smoothX1 > 0 || point.GetRightSmoothing() > 0;
  const bool isCrowded =
      (index > 0 && !HasRoom(index - 1)) || (index + 1 < count && !HasRoom(index));
  // A corner that is smoothed already keeps its handle even in a crowd.
  if (isCrowded && !isSmoothed) return {};
  const YEnvelope::Reach reach = envelope.GetSmoothingReach(index);
  const int32_t center = GetColumn(point.x), least = Scale({8, 0}).x;
  // Without smoothing, a point in column 100 still gets columns 92 to 108 at normal size, so there
  // is something to take hold of.
  return Columns{
      std::min(GetColumn(point.x - reach.left * point.smoothX1), center - least),
      std::max(GetColumn(point.x + reach.right * point.GetRightSmoothing()), center + least)};
}

// ---- What is where

std::optional<size_t> YEnvelopeView::FindPoint(YPoint place) const {
  const YPoint reach = Scale({5, 5});
  std::optional<size_t> found;
  for (size_t i = 0; i < envelope.points.size(); ++i) {
    if (!IsNear(GetPixel(envelope.points[i]), place, reach)) continue;
    // One that was dragged onto a fixed one can be pulled back.
    if (!envelope.points[i].Has(kEnvelopeFixedX | kEnvelopeFixedY | kEnvelopeLocked)) return i;
    // Remembered in case no point that passes the test above lies here.
    if (!found) found = i;
  }
  return found;
}

std::optional<size_t> YEnvelopeView::FindSmoothing(YPoint place) const {
  const int32_t reach = Scale({0, 5}).y;
  for (size_t i = 0; i < envelope.points.size(); ++i) {
    if (std::abs(GetRow(envelope.points[i].y) - place.y) > reach) continue;
    const std::optional<Columns> columns = GetSmoothingHandle(i);
    if (columns && columns->first <= place.x && place.x <= columns->last) return i;
  }
  return {};
}

std::optional<size_t> YEnvelopeView::FindCurvature(YPoint place) const {
  const YPoint reach = Scale({4, 4});
  for (size_t i = 0; i < envelope.points.size(); ++i) {
    const std::optional<YPointF> handle = GetCurvatureHandle(i);
    if (handle && IsNear(GetPixel(*handle), place, reach)) return i;
  }
  return {};
}

std::optional<size_t> YEnvelopeView::FindLine(YPoint place) const {
  const std::vector<YEnvelopePoint>& points = envelope.points;
  const double value = x.ToValue(place.x);
  if (std::abs(GetRow(curve.GetValue(value)) - place.y) > Scale({0, 2}).y) return {};
  // Finds the first point to the right of the value; the line starts at the one before it. With
  // points at 0, 1 and 3, a value of 1 gives index 1. Left of the first point and from the last
  // one on there is no line.
  const auto next = std::ranges::upper_bound(points, value, {}, &YEnvelopePoint::x);
  if (next == points.begin() || next == points.end()) return {};
  return static_cast<size_t>(next - points.begin()) - 1;
}

YEnvelopeHandle YEnvelopeView::FindHandle(YPoint place) const {
  using Handle = YEnvelopeHandle;
  const std::vector<YEnvelopePoint>& points = envelope.points;
  const auto isFree = [&](size_t i) { return !points[i].Has(kEnvelopeLocked); };
  const auto canMove = [&](size_t i) {
    return isFree(i) && !(points[i].Has(kEnvelopeFixedX) && points[i].Has(kEnvelopeFixedY));
  };
  // The order matters where handles overlap: a smoothing handle runs through its own point, so the
  // point has to be tried before it.
  if (const auto i = FindPoint(place); i && canMove(*i)) return {Handle::Point, *i};
  if (const auto i = FindCurvature(place); i && isFree(*i)) return {Handle::Curvature, *i};
  if (const auto i = FindSmoothing(place); i && isFree(*i)) {
    const bool isLeft = place.x < GetColumn(points[*i].x);
    return {isLeft ? Handle::LeftSmoothing : Handle::RightSmoothing, *i};
  }
  // Both ends have to be unlocked. The second one exists, as FindLine doesn't answer with the last
  // point.
  if (const auto i = FindLine(place); i && isFree(*i) && isFree(*i + 1)) return {Handle::Line, *i};
  return {};
}
