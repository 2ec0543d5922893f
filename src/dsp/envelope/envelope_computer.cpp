/*
 * Turns the points of an envelope into a list of curves ordered by the x at which each one ends,
 * and reads values from it. Compute fills the list in three passes: AddCurves makes a curve for
 * each pair of neighbours, ConnectSmoothly replaces the placeholders of the smooth kinds, and
 * RoundCorners splices in short curves around the points. The order matters: the first two passes
 * rely on segment i leading to point i, and the last one breaks that numbering. GetValue and
 * ComputeRange then look up the curve for an x with Find.
 */
#include "dsp/envelope/envelope_computer.h"

#include <algorithm>
#include <cmath>

#include "dsp/envelope/envelope.h"

namespace {

using namespace YEnvelopeCurves;

constexpr double kNarrow = 1e-8;  // points closer than this have no curve between them

Place At(const YEnvelopePoint& point) {
  return {point.x, point.y};
}

// The curve formulas divide by the distance in x, so this is tested before one of them is built.
bool IsNarrow(const YEnvelopePoint& p, const YEnvelopePoint& q) {
  return std::abs(q.x - p.x) <= kNarrow;
}

/// Kinds whose ends depend on the neighbours. They come last.
bool IsSmooth(YEnvelopePointType type) {
  return type == YEnvelopePointType::Smooth1 || type == YEnvelopePointType::Smooth2;
}

// The kind and its curvature come from the left point; of the right one only the place counts.
YEnvelopeSegment::Curve MakeCurve(const YEnvelopePoint& p, const YEnvelopePoint& q) {
  const Place p1 = At(p), p2 = At(q);
  const double curvature = p.curvature;
  if (IsNarrow(p, q) || std::abs(p.y - q.y) < 1e-20) return Constant{p.y};
  switch (p.type) {
    case YEnvelopePointType::Stairs:
      // A single step would hold the level of p up to the end anyway. A curvature of 0.125 still
      // gives 1 repeat, 0.25 gives 4.
      if (CountRepeats(curvature) < 2) return Constant{p.y};
      return Stairs(p1, p2, curvature);
    case YEnvelopePointType::Pulses:
      return Pulses(p1, p2, curvature);
    case YEnvelopePointType::Saw:
      return Saw(p1, p2, curvature);
    case YEnvelopePointType::Triangles:
      return Triangles(p1, p2, curvature);
    case YEnvelopePointType::Sines:
      return Sines(p1, p2, curvature);
    default:
      break;
  }
  // The repeating kinds are dealt with before this test, as they keep a form of their own even at
  // curvature 0: Sines still makes half a wave there.
  if (p.IsStraight()) return Line(p1, p2);
  switch (p.type) {
    case YEnvelopePointType::Mode1:
      return Quadratic(p1, p2, curvature);
    case YEnvelopePointType::Mode2:
      return FourthOrder(p1, p2, curvature);
    case YEnvelopePointType::Mode3:
      return Exponential(p1, p2, curvature);
    case YEnvelopePointType::Free1:
      return Bezier::FromHandle(p1, p2, p.curvatureX, curvature);
    default:
      return Double(p1, p2, curvature);
  }
}

/// The slope at b of a curve through three points. It runs level through a valley, but not over a
/// peak.
double GetSlopeThrough(const YEnvelopePoint& a, const YEnvelopePoint& b, const YEnvelopePoint& c) {
  // At either end of the envelope ConnectSmoothly passes the same point twice, and neighbours may
  // share an x. Both would divide by 0 below.
  if (std::abs(a.x - b.x) < 1e-50 || std::abs(b.x - c.x) < 1e-50) return 0;
  // A point level with its lower neighbour counts as a valley, too: levels 0, 0, 1 give slope 0
  // just as 1, 0, 1 do.
  if (b.y - 1e-20 <= std::min(a.y, c.y)) return 0;
  // The mean of the slopes on both sides: (0, 0), (1, 1), (3, 0) gives (1 − 0.5) / 2 = 0.25 at the
  // peak.
  return ((b.y - a.y) / (b.x - a.x) + (c.y - b.y) / (c.x - b.x)) / 2;
}

/// A smooth curve that stays in the range of the envelope, however steep its neighbours are.
Polynomial Connect(const YEnvelope& envelope, Place p1, double slope1, Place p2, double slope2) {
  const Polynomial curve = Cubic(p1, slope1, p2, slope2);
  const double low = envelope.minY, high = envelope.maxY;
  if (curve.StaysWithin(low, high, p2.x - p1.x)) return curve;
  // It does when both tangents are still inside after a third of the way.
  const double third = (p2.x - p1.x) / 3;
  // A cubic stays between the levels of its ends and of those two places on the tangents. In a
  // range from 0 to 1, with p1.y = 0.25 and a third of 1, slope1 is held between −0.25 and 0.75.
  // The bounds for slope2 are exchanged because its tangent is followed backwards from p2.
  return Cubic(p1, std::clamp(slope1, (low - p1.y) / third, (high - p1.y) / third), p2,
               std::clamp(slope2, (p2.y - high) / third, (p2.y - low) / third));
}

/// Goes from one curve over into another at a point where they meet in a corner.
YEnvelopeSegment::Curve RoundOff(const YEnvelope& envelope, const YEnvelopePoint& corner, Place p1,
                                 double slope1, Place p2, double slope2) {
  const double low = envelope.minY, high = envelope.maxY, width = p2.x - p1.x;
  const bool canMeet =
      corner.smoothingType == YEnvelopeSmoothingType::Mode1 && std::abs(slope1 - slope2) >= 1e-50;
  // Measured from p1.x. With ends at (0, 0) and (2, 0) and slopes 1 and −1 it is −2 / −2 = 1, so
  // the control point is (1, 1). Parallel tangents would divide by 0; they get 0 and so take the
  // cubic below.
  const double meeting =
      canMeet ? (p1.y - p2.y + width * slope2) / (slope2 - slope1) : 0;  // of the tangents
  // The control point has to lie between the ends, or x would turn back along the Bézier curve and
  // one x could have two values.
  if (meeting >= 1e-10 && meeting <= width - 1e-10) {
    const Bezier curve(p1, {p1.x + meeting, p1.y + meeting * slope1}, p2);
    if (curve.StaysWithin(low, high)) return curve;
  } else {
    const Polynomial curve = Cubic(p1, slope1, p2, slope2);
    if (curve.StaysWithin(low, high, width)) return curve;
  }
  // Steep sides would throw the curve out of the range, so it bends towards the corner itself.
  return Bezier(p1, At(corner), p2);
}

}  // namespace

void YEnvelopeComputer::Compute(const YEnvelope& envelope) {
  const std::vector<YEnvelopePoint>& points = envelope.points;
  segments_.clear();
  // The list needs at least one segment, since Find returns an index into it without a test.
  if (points.size() < 2) {
    const double level = points.empty() ? (envelope.minY + envelope.maxY) / 2 : points[0].y;
    segments_.push_back({kNever, Constant{level}});
    return;
  }
  AddCurves(envelope);
  ConnectSmoothly(envelope);
  RoundCorners(envelope);
}

/// Segment i leads to point i, and the last one goes on from the last point.
void YEnvelopeComputer::AddCurves(const YEnvelope& envelope) {
  // Three points give four segments, so segments_[i] and segments_[i + 1] meet at point i.
  const std::vector<YEnvelopePoint>& points = envelope.points;
  segments_.push_back({points[0].x, Constant{points[0].y}});
  for (size_t i = 1; i < points.size(); ++i) {
    // A smooth curve that isn't there yet has the slope 0 for the one before it.
    segments_.push_back({points[i].x, IsSmooth(points[i - 1].type)
                                          ? Constant{points[i - 1].y}
                                          : MakeCurve(points[i - 1], points[i])});
  }
  segments_.push_back({kNever, Constant{points.back().y}});
}

// Works from left to right and stores each curve at once. A Smooth1 curve therefore fits the
// finished curve on its left, while a smooth one on its right is still a placeholder.
void YEnvelopeComputer::ConnectSmoothly(const YEnvelope& envelope) {
  const std::vector<YEnvelopePoint>& points = envelope.points;
  for (size_t i = 1; i < points.size(); ++i) {
    const YEnvelopePoint &p = points[i - 1], &q = points[i];
    if (!IsSmooth(p.type) || IsNarrow(p, q)) continue;
    double slope1, slope2;
    if (p.type == YEnvelopePointType::Smooth1) {
      slope1 = segments_[i - 1].GetLeftDerivative(p.x);
      slope2 = segments_[i + 1].GetRightDerivative(q.x);
    } else {
      // Smooth2 looks at the points alone, so its result doesn't depend on the curves next to it.
      slope1 = GetSlopeThrough(points[i < 2 ? 0 : i - 2], p, q);
      slope2 = GetSlopeThrough(p, q, points[std::min(i + 1, points.size() - 1)]);
    }
    segments_[i].curve = Connect(envelope, At(p), slope1, At(q), slope2);
  }
}

/// Lets short curves take over where two others meet in a corner.
void YEnvelopeComputer::RoundCorners(const YEnvelope& envelope) {
  // Built apart from segments_, because MakeCorner still reads the old list by the index of the
  // point.
  std::vector<YEnvelopeSegment> rounded;
  rounded.reserve(segments_.size() + envelope.points.size());
  for (size_t i = 0; i < envelope.points.size(); ++i) {
    rounded.push_back(segments_[i]);
    if (const std::optional<Corner> corner = MakeCorner(envelope, i)) {
      // The incoming curve stops early, and the corner's own end makes the outgoing curve start
      // late. Their formulas stay as they are.
      rounded.back().end = corner->start;
      rounded.push_back(corner->segment);
    }
  }
  rounded.push_back(segments_.back());
  segments_ = std::move(rounded);
}

// Cuts the curves on both sides of the point at x1 and x2 and joins the cuts. The reaches of two
// neighbouring points must not overlap, or the ends would no longer be in the order that Find
// needs.
std::optional<YEnvelopeComputer::Corner> YEnvelopeComputer::MakeCorner(const YEnvelope& envelope,
                                                                       size_t index) const {
  const std::vector<YEnvelopePoint>& points = envelope.points;
  const YEnvelopePoint& point = points[index];
  const double left = std::clamp(point.smoothX1, 0.0, 1.0);
  const double right = std::clamp(point.GetRightSmoothing(), 0.0, 1.0);
  if (left < 1e-5 && right < 1e-5) return {};

  // Neighbours at the same x make a jump, and that stays sharp.
  if (index > 0 && IsNarrow(points[index - 1], point)) return {};
  if (index + 1 < points.size() && IsNarrow(point, points[index + 1])) return {};

  const YEnvelopeSegment &incoming = segments_[index], &outgoing = segments_[index + 1];
  const YEnvelope::Reach reach = envelope.GetSmoothingReach(index);
  const double x1 = point.x - left * reach.left, x2 = point.x + right * reach.right;
  const Place p1{x1, incoming.GetValue(x1)}, p2{x2, outgoing.GetValue(x2)};
  if (std::abs(p1.y - p2.y) < 1e-50 && std::abs(p1.y - point.y) < 1e-50) return {};

  // Each slope is taken on the side away from the point, so it belongs to the right curve even if
  // one amount is 0 and the cut is the point itself.
  const double slope1 = incoming.GetLeftDerivative(x1), slope2 = outgoing.GetRightDerivative(x2);
  return Corner{x1, {x2, RoundOff(envelope, point, p1, slope1, p2, slope2)}};
}

// Walks back over the silent constants at the end. Straight lines through levels 1, 0, 0 at x = 0,
// 1, 2 leave two of them, and the segment before these ends at 1.
double YEnvelopeComputer::GetSilenceStart() const {
  size_t i = segments_.size();
  while (i > 0) {
    const auto* constant = std::get_if<Constant>(&segments_[i - 1].curve);
    if (!constant || std::abs(constant->level) >= 1e-50) break;
    --i;
  }
  if (i == segments_.size()) return kNever;
  return segments_[i > 0 ? i - 1 : 0].end;
}

// Finds the first segment that ends after x, so an x on a border belongs to the later curve. The
// last segment is left out of the search and is the answer when no other fits.
size_t YEnvelopeComputer::Find(double x) const {
  const auto found = std::upper_bound(
      segments_.begin(), segments_.end() - 1, x,
      [](double wanted, const YEnvelopeSegment& segment) { return wanted < segment.end; });
  return static_cast<size_t>(found - segments_.begin());
}

template <class T>
void YEnvelopeComputer::ComputeRange(T* out, double x, double step, int count) const {
  for (size_t i = Find(x); count > 0; ++i) {
    const YEnvelopeSegment& segment = segments_[i];
    // Counts the samples before the end: from 0 in steps of 0.25, an end at 1 gives 4, and the
    // sample at 1 goes to the next curve. It stays a double until it is known to be below count,
    // as kNever would not fit into an int.
    const double samples = std::ceil((segment.end - x) / step);
    const bool isLast = i + 1 == segments_.size() || !(samples < count);
    // A segment shorter than a step may already be passed; it gets no samples.
    const int run = isLast ? count : std::max(static_cast<int>(samples), 0);
    segment.Compute(out, x, step, run);
    x += run * step;
    // Rounding may leave x just short of the border, where the next curve hasn't begun.
    if (!isLast) x = std::max(x, segment.end);
    out += run;
    count -= run;
  }
}

// The body stands in this file, so another sample type needs a line here and one in the header.
template void YEnvelopeComputer::ComputeRange(float*, double, double, int) const;
template void YEnvelopeComputer::ComputeRange(double*, double, double, int) const;
