/*
 * Builds the kinds of curves from their end points and fills blocks of samples from them. The
 * constructors and functions in the first half reduce each kind to a few numbers that its GetValue
 * needs; they divide by the width, so the ends must differ in x. The second half serves
 * YEnvelopeSegment, whose methods visit the variant once and pass the concrete kind to GetSlope or
 * to the Fill that suits it best.
 */
#include "dsp/envelope/segment.h"

#include <algorithm>

namespace YEnvelopeCurves {

bool Polynomial::StaysWithin(double low, double high, double width) const {
  const double rounding = 1e-9 * (high - low);
  // Where the curve turns, its slope is 0. This form holds for parabolas, too.
  const double root = std::sqrt(std::max(c[2] * c[2] - 3 * c[3] * c[1], 0.0));
  // Adding numbers of the same sign avoids cancellation, and the two quotients below are the two
  // zeros of the slope. For u − u² q is 2, and c[1] / q gives the top at 0.5.
  const double q = -(c[2] + std::copysign(root, c[2]));
  for (const double u : {q / (3 * c[3]), c[1] / q}) {
    // Written so that infinity and NaN, which the divisions by 0 give for parabolas and lines, are
    // skipped as well.
    if (!(u > 0 && u < width)) continue;
    const double level = GetValue(x1 + u);
    if (!(level >= low - rounding && level <= high + rounding)) return false;
  }
  return true;
}

Polynomial Line(Place p1, Place p2) {
  return {p1.x, {p1.y, (p2.y - p1.y) / (p2.x - p1.x)}};
}

// The square makes up what the first slope leaves of the height: width 2, height 4 and curvature
// 0.5 give slope 1 and c[2] = (4 − 2) / 4 = 0.5.
Polynomial Quadratic(Place p1, Place p2, double curvature) {
  const double width = p2.x - p1.x, height = p2.y - p1.y;
  const double slope = height / width * (1 - curvature);
  return {p1.x, {p1.y, slope, (height - width * slope) / (width * width)}};
}

// The factors belong to powers of the part of the width covered and add up to 1, so the curve ends
// at p2. A curvature of −1 gives 4, −6, 4 and −1, which is the curve for 1 turned by half a
// circle.
Polynomial FourthOrder(Place p1, Place p2, double curvature) {
  const double width = p2.x - p1.x, height = p2.y - p1.y, c = curvature;
  Polynomial result{p1.x, {p1.y, height / width}};
  const auto set = [&](int power, double factor) {
    result.c[power] = height * factor / std::pow(width, power);
  };
  if (c > 0) {
    set(1, 1 - c);
  } else {
    set(1, 1 - 3 * c);
    set(2, 6 * c);
    set(3, -4 * c);
  }
  set(4, c);
  return result;
}

// The square and the cube are solved from the height and slope2; slopes 0 and 0 over width 1 and
// height 1 give 3 and −2.
Polynomial Cubic(Place p1, double slope1, Place p2, double slope2) {
  const double width = p2.x - p1.x, height = p2.y - p1.y;
  const double b = (3 * height - (2 * slope1 + slope2) * width) / (width * width);
  const double a = (height - b * width * width - slope1 * width) / (width * width * width);
  return {p1.x, {p1.y, slope1, b, a}};
}

// The x of the middle becomes second.x1, which GetValue and Fill use as the border between the
// halves.
Double::Double(Place p1, Place p2, double curvature) {
  const Place middle{(p1.x + p2.x) / 2, (p1.y + p2.y) / 2};
  first = FourthOrder(p1, middle, curvature);
  second = FourthOrder(middle, p2, -curvature);
}

// Curvature 0 gives the exponent 1 and with it a straight line.
Exponential::Exponential(Place p1, Place p2, double curvature)
    : start(p1), perX(1 / (p2.x - p1.x)), height(p2.y - p1.y), exponent(std::exp(3 * curvature)) {}

// ax uses controlX, so controlX must stay declared before it in the struct.
Bezier::Bezier(Place p1, Place control, Place p2)
    : start(p1),
      controlX(control.x - p1.x),
      ax(p2.x - p1.x - 2 * controlX),
      ay(p1.y - 2 * control.y + p2.y),
      by(2 * (control.y - p1.y)) {}

// The handle (1, −1) puts the control point at the x of p2 and the y of p1.
Bezier Bezier::FromHandle(Place p1, Place p2, double handleX, double handleY) {
  const Place control{p1.x + (p2.x - p1.x) * (handleX + 1) / 2,
                      p1.y + (p2.y - p1.y) * (handleY + 1) / 2};
  return {p1, control, p2};
}

// The square drops the sign, which is left to the kinds for their direction. 0.5 gives 16 repeats,
// 1 gives 64.
int CountRepeats(double curvature) {
  return static_cast<int>(std::clamp(std::floor(64 * curvature * curvature + 0.5), 1.0, 64.0));
}

Stairs::Stairs(Place p1, Place p2, double curvature)
    : Steps(p1, p2.x - p1.x, CountRepeats(curvature)),
      first(p1.y),
      height((p2.y - p1.y) / CountRepeats(curvature)) {}

// Each repeat takes two steps; a positive curvature begins with the level of p2.
Pulses::Pulses(Place p1, Place p2, double curvature)
    : Steps(p1, p2.x - p1.x, 2 * CountRepeats(curvature)),
      even(curvature > 1e-20 ? p2.y : p1.y),
      odd(curvature > 1e-20 ? p1.y : p2.y) {}

}  // namespace YEnvelopeCurves

namespace {

using namespace YEnvelopeCurves;

constexpr double kSlopeDistance = 1e-10;

/// The slope at x; kinds without a formula for it are measured on one side.
template <class Curve>
double GetSlope(const Curve& curve, double x, double left, double right) {
  if constexpr (requires { curve.GetSlope(x); }) {
    return curve.GetSlope(x);
  } else {
    // Both callers pass places that are kSlopeDistance apart, and the factor counts on it.
    return (curve.GetValue(right) - curve.GetValue(left)) * (1 / kSlopeDistance);
  }
}

template <class T, class Curve>
void Fill(const Curve& curve, T* out, double x, double step, int count) {
  for (int i = 0; i < count; ++i, x += step) out[i] = static_cast<T>(curve.GetValue(x));
}

template <class T>
void Fill(const Constant& curve, T* out, double, double, int count) {
  std::fill_n(out, count, static_cast<T>(curve.level));
}

/// How many samples from `x` on lie before `end` or on it.
int CountUpTo(double end, double x, double step, int count) {
  // A sample on the end counts: from 0 in steps of 0.25 up to 1 there are 5. The result is at
  // least 1, so that the loop over the steps moves on even when rounding puts x past the end.
  const double samples = std::trunc((end - x) / step) + 1;
  return samples < count ? std::max(static_cast<int>(samples), 1) : count;
}

template <class T>
void Fill(const Double& curve, T* out, double x, double step, int count) {
  const double split = curve.second.x1;
  // CountUpTo would give the first half a sample even if x were already past the split.
  const int run = split > x ? CountUpTo(split, x, step, count) : 0;
  Fill(curve.first, out, x, step, run);
  Fill(curve.second, out + run, x + run * step, step, count - run);
}

template <class T, class Curve>
requires std::is_base_of_v<Steps, Curve>
void Fill(const Curve& curve, T* out, double x, double step, int count) {
  while (count > 0) {
    const double index = curve.GetIndex(x);
    const int run = CountUpTo(curve.x1 + (index + 1) * curve.stepWidth, x, step, count);
    std::fill_n(out, run, static_cast<T>(curve.GetLevel(index)));
    x += run * step;
    out += run;
    count -= run;
  }
}

}  // namespace

double YEnvelopeSegment::GetValue(double x) const {
  return std::visit([x](const auto& kind) { return kind.GetValue(x); }, curve);
}

double YEnvelopeSegment::GetLeftDerivative(double x) const {
  return std::visit([x](const auto& kind) { return GetSlope(kind, x, x - kSlopeDistance, x); },
                    curve);
}

double YEnvelopeSegment::GetRightDerivative(double x) const {
  return std::visit([x](const auto& kind) { return GetSlope(kind, x, x, x + kSlopeDistance); },
                    curve);
}

template <class T>
void YEnvelopeSegment::Compute(T* out, double x, double step, int count) const {
  std::visit([&](const auto& kind) { Fill(kind, out, x, step, count); }, curve);
}

template void YEnvelopeSegment::Compute(float*, double, double, int) const;
template void YEnvelopeSegment::Compute(double*, double, double, int) const;
