/*
 * Keeps control points within their ranges and in order, explains their kinds to editors, and
 * stores them. What a kind uses is looked up in one table, on which the texts and the test for
 * straightness rely. Loading reads the ranges, then each point, and ends with `Validate`; other
 * code that changes points has to call that itself before it relies on their order.
 */
#include "dsp/envelope/envelope.h"

#include <algorithm>
#include <cmath>

#include "dsp/envelope/segment.h"
#include "io/xml/storable.h"
#include "text/exception.h"
#include "text/translation.h"

namespace {

// Indexed by the value of `YEnvelopePointType`, so the rows must keep the order of that
// enumeration. The assertion below notices a missing row, but not two that are swapped.
constexpr YEnvelopePointTypeInfo kPointTypes[] = {
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, true, true, "Double curved shape."},
    {false, false, true,
     "Fast, no curvature, provides smooth connection between neighboring segments."},
    {false, false, true,
     "Fast, no curvature, provides smooth connection between neighboring segments."},
    {false, true, false, "Stairs-like image, curvature controls number of stairs.", "stair",
     "stairs"},
    {false, true, false, "Pulses, curvature controls number of pulses.", "pulse", "pulses"},
    {false, true, false, "Saw, curvature controls number of saw teeth.", "tooth", "teeth"},
    {false, true, false, "Triangles, curvature controls number of triangles.", "triangle",
     "triangles"},
    {false, true, false, "Sines, curvature controls number of waves.", "wave", "waves"},
};
static_assert(std::size(kPointTypes) == std::size(kEnvelopePointTypeNames));

constexpr double kNothing = 1e-50;

/// The order of the arguments makes what is no number the upper end.
double Limit(double value, double low, double high) {
  // For NaN, `min` finds nothing smaller than `high` and returns it. A NaN left in x would break
  // the comparison that `Validate` sorts by.
  return std::max(low, std::min(high, value));
}

}  // namespace

const YEnvelopePointTypeInfo& GetInfo(YEnvelopePointType type) {
  // A negative value becomes a huge index, so one comparison covers both ends.
  const auto index = static_cast<size_t>(type);
  if (index >= std::size(kPointTypes)) throw YException("Invalid control point type.");
  return kPointTypes[index];
}

// A curvature that the kind doesn't use is ignored, whatever its value.
bool YEnvelopePoint::IsStraight() const {
  const auto isZero = [](double bend) { return std::abs(bend) < 1e-20; };
  const YEnvelopePointTypeInfo& info = GetInfo(type);
  return (!info.usesCurvatureX || isZero(curvatureX)) && (!info.usesCurvature || isZero(curvature));
}

YString YEnvelopePoint::GetCurvatureText() const {
  const YEnvelopePointTypeInfo& info = GetInfo(type);
  // Kinds that repeat show a count in place of percents, with the word for one or for several.
  if (info.repeated) {
    const int count = YEnvelopeCurves::CountRepeats(curvature);
    return YString::FromInteger(count) + " " +
           TranslateLiteral(count == 1 ? info.repeated : info.repeatedOften);
  }
  const auto percents = [](double bend) {
    // Halves are rounded upwards: 0.125 gives 13%, −0.125 gives −12%.
    return YString::FromInteger(static_cast<int32_t>(std::floor(100 * bend + 0.5))) + "%";
  };
  if (!info.usesCurvature) return {};
  return info.usesCurvatureX ? percents(curvatureX) + " x " + percents(curvature)
                             : percents(curvature);
}

void YEnvelope::AddEndPoints(double firstY, double lastY) {
  // The fixed x keeps `Validate` from shifting or dropping the ends; their levels stay free. Both
  // points are appended, so `points` should be empty before.
  constexpr uint8_t kFlags = kEnvelopeFixedX | kEnvelopeLockSides | kEnvelopeProportional;
  points.push_back({minX, firstY, kFlags});
  points.push_back({maxX, lastY, kFlags});
}

// Works in three steps: limit all values, shift or drop points that collide, and sort if the
// points didn't come in order.
void YEnvelope::Validate() {
  bool isOrdered = true;
  for (double before = minX; YEnvelopePoint & point : points) {
    point.x = Limit(point.x, minX, maxX);
    point.y = Limit(point.y, minY, maxY);
    isOrdered = isOrdered && point.x >= before;
    before = point.x;
  }

  size_t kept = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    YEnvelopePoint& point = points[i];
    // `Has` asks for either flag, so a point that is fixed in x or locked stays even where it
    // shares its x with another.
    if (!point.Has(kEnvelopeFixedX | kEnvelopeLocked)) {
      // `kept - 1` is the last point that stayed, not always the one before. Behind a fixed point
      // at 0.5, a free one at 0.5 moves to 0.5 + 1e-10. Of two free ones there, the earlier moves
      // to 0.5 − 1e-10 instead. One that would leave the range is dropped.
      if (kept > 0 && point.x <= points[kept - 1].x) {
        point.x = points[kept - 1].x + kLeastDistance;
        if (point.x > maxX) continue;
      }
      if (i + 1 < points.size() && points[i + 1].x <= point.x) {
        point.x = points[i + 1].x - kLeastDistance;
        if (point.x < minX) continue;
      }
    }
    points[kept++] = point;
  }
  points.resize(kept);

  if (isOrdered) return;
  const auto isEnd = [](const YEnvelopePoint& point) {
    return point.Has(kEnvelopeFixedX) && point.Has(kEnvelopeFixedY);
  };
  // At the same x, points fixed in both axes come first. The others keep their sequence, which
  // tells a jump upwards from one downwards.
  std::stable_sort(points.begin(), points.end(),
                   [&](const YEnvelopePoint& a, const YEnvelopePoint& b) {
                     return a.x != b.x ? a.x < b.x : isEnd(a) && !isEnd(b);
                   });
}

void YEnvelope::NormalizeLevels() {
  if (points.size() < 2) return;
  const auto [low, high] = std::minmax_element(
      points.begin(), points.end(),
      [](const YEnvelopePoint& a, const YEnvelopePoint& b) { return a.y < b.y; });
  // Taken as a value, because `low` points into the levels that the loop overwrites.
  const double lowest = low->y, range = high->y - lowest;
  // Levels that are all the same have nothing to stretch, and would be divided by 0.
  if (range <= 1e-20) return;
  // The first point counts for the range but isn't moved. For y from 0 to 1, levels of 0.5, 0.2
  // and 0.7 become 0.5, 0 and 1.
  for (size_t i = 1; i < points.size(); ++i) {
    points[i].y = (points[i].y + minY - lowest) * (maxY - minY) / range;
  }
}

YEnvelope::Reach YEnvelope::GetSmoothingReach(size_t index) const {
  if (points.size() < 2) return {};
  const bool isFirst = index == 0, isLast = index + 1 == points.size();
  Reach reach;
  if (!isFirst) reach.left = (points[index].x - points[index - 1].x) / 2;
  reach.right = isLast ? reach.left : (points[index + 1].x - points[index].x) / 2;
  if (isFirst) reach.left = reach.right;
  if (points[index].Has(kEnvelopeProportional)) {
    reach.left = reach.right = std::min(reach.left, reach.right);
  }
  return reach;
}

// Serves both directions, as `context` tells whether to save or load. The order matters: the
// curvature decides the default kind, and the flags decide whether the right side has a smoothing
// of its own.
void YEnvelopePoint::Store(const YStoreContext& context) {
  YStorable::StoreNumber(context, "x", x);
  YStorable::StoreNumber(context, "y", y);
  YStorable::StoreNumber(context, "c", curvature);
  YStorable::StoreNumber(context, "cx", curvatureX);
  curvature = std::clamp(curvature, -1.0, 1.0);
  curvatureX = std::clamp(curvatureX, -1.0, 1.0);
  // A document without a kind gets `Mode2` if the curvature is practically 0, and `Mode3`
  // otherwise.
  YStorable::StoreIdentifier(
      context, "Type", type,
      std::abs(curvature) < kNothing ? YEnvelopePointType::Mode2 : YEnvelopePointType::Mode3);
  if (context.store) {
    // Written whatever the value, since a missing attribute makes loading take the path for older
    // documents.
    context.item.SetAttributeInt("Flags", flags);
  } else if (const YString* text = context.item.FindAttribute("Flags")) {
    flags = static_cast<uint8_t>(text->ToInteger());
  } else {
    // Documents of older versions know fixed points only.
    YStorable::StoreInteger(context, "fixed", flags);
    // A stored `fixed` of 1 is the bit for a fixed x, and gives 1 + 4 + 8 = 13.
    flags |= kEnvelopeLockSides | kEnvelopeProportional;
  }
  YStorable::StoreIdentifier(context, "SmoothingType", smoothingType,
                             YEnvelopeSmoothingType::Mode1);
  YStorable::StoreNumber(context, "SmoothX1", smoothX1);
  if (!Has(kEnvelopeLockSides)) {
    YStorable::StoreNumber(context, "SmoothX2", smoothX2);
  } else if (!context.store) {
    // The right side isn't saved while it is locked to the left, so it is restored from there.
    smoothX2 = smoothX1;
  }
}

void YEnvelope::Store(const YStoreContext& context) {
  YStorable::StoreInteger(context, "DrawingMode", drawingMode);
  YStorable::StoreInteger(context, "SnapToGridX", snapToGridX);
  YStorable::StoreInteger(context, "SnapToGridY", snapToGridY);
  YStorable::StoreInteger(context, "OverrideUnitsX", overrideUnitsX);
  YStorable::StoreInteger(context, "OverrideUnitsY", overrideUnitsY);
  // `storeRanges` itself isn't stored, so the owner must set it alike for saving and loading.
  if (storeRanges) {
    YStorable::StoreNumber(context, "MinX", minX);
    YStorable::StoreNumber(context, "MinY", minY);
    YStorable::StoreNumber(context, "MaxX", maxX, 1);
    YStorable::StoreNumber(context, "MaxY", maxY, 1);
  }
  if (context.store) {
    for (YEnvelopePoint& point : points) point.Store(Saving(context.item.AddSubItem("Point")));
    return;
  }
  points.clear();
  for (YXMLItemIterator items(context.item, "Point"); YXMLItem* item = items.Next();) {
    points.emplace_back().Store(Loading(*item));
  }
  // Needs the ranges read above, as it limits the points to them.
  Validate();
}
