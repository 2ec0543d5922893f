// The curves between the points of an envelope. Each kind is a small struct with its formula in
// `GetValue`; what all kinds have in common stands once, in `YEnvelopeSegment`.
#pragma once

#include <cmath>
#include <numbers>
#include <variant>

namespace YEnvelopeCurves {

struct Place {
  double x = 0;
  double y = 0;
};

struct Constant {
  double level = 0;

  double GetValue(double /*x*/) const { return level; }
  double GetSlope(double /*x*/) const { return 0; }
};

/// A polynomial in the distance from the first point. In x itself the terms of a short segment far
/// from 0 would cancel each other out.
struct Polynomial {
  double x1 = 0;
  double c[5] = {};  // by power

  double GetValue(double x) const {
    const double u = x - x1;
    return c[0] + u * (c[1] + u * (c[2] + u * (c[3] + u * c[4])));
  }
  double GetSlope(double x) const {
    const double u = x - x1;
    return c[1] + u * (2 * c[2] + u * (3 * c[3] + u * 4 * c[4]));
  }
  /// Whether a curve up to the third power, whose ends lie between two levels, stays there.
  bool StaysWithin(double low, double high, double width) const;
};
Polynomial Line(Place p1, Place p2);
/// Curvature 0 gives a line, 1 a curve that starts flat.
Polynomial Quadratic(Place p1, Place p2, double curvature);
Polynomial FourthOrder(Place p1, Place p2, double curvature);
Polynomial Cubic(Place p1, double slope1, Place p2, double slope2);

/// Two halves, each the other one turned by half a circle.
struct Double {
  Double(Place p1, Place p2, double curvature);

  double GetValue(double x) const { return (x < second.x1 ? first : second).GetValue(x); }

  Polynomial first, second;
};

struct Exponential {
  Exponential(Place p1, Place p2, double curvature);

  double GetValue(double x) const {
    const double rest = 1 - std::pow(std::max((x - start.x) * perX, 0.0), exponent);
    return start.y + height * (1 - std::pow(std::max(rest, 0.0), 1 / exponent));
  }

  Place start;
  double perX, height, exponent;
};

/// A quadratic Bézier curve, read as a function of x.
struct Bezier {
  Bezier(Place p1, Place control, Place p2);
  /// The control point lies in the rectangle of the two ends: (0, 0) is its middle, and 1 or −1 a
  /// side.
  static Bezier FromHandle(Place p1, Place p2, double handleX, double handleY);

  bool StaysWithin(double low, double high) const {
    return Polynomial{0, {start.y, by, ay}}.StaysWithin(low, high, 1);
  }

  double GetValue(double x) const {
    // x = ax·t² + 2·controlX·t, solved for t in the form that holds for ax = 0, too.
    const double u = std::max(x - start.x, 0.0);
    const double divisor = controlX + std::sqrt(std::max(controlX * controlX + ax * u, 0.0));
    const double t = divisor > 0 ? u / divisor : 0;
    return start.y + t * (by + t * ay);
  }

  Place start;
  double controlX;  // seen from the start
  double ax, ay, by;
};

/// How often a repeating curve repeats: up to 64 times.
int CountRepeats(double curvature);

/// Curves that consist of level steps. Blocks of samples are filled step by step.
struct Steps {
  Steps(Place p1, double width, int count) : x1(p1.x), stepWidth(width / count) {}

  double GetIndex(double x) const { return std::trunc((x - x1) * (1 / stepWidth)); }
  double GetSlope(double /*x*/) const { return 0; }

  double x1, stepWidth;
};

struct Stairs : Steps {
  Stairs(Place p1, Place p2, double curvature);

  double GetLevel(double index) const { return first + height * index; }
  double GetValue(double x) const { return GetLevel(GetIndex(x)); }

  double first, height;
};

struct Pulses : Steps {
  Pulses(Place p1, Place p2, double curvature);

  double GetLevel(double index) const { return std::fmod(index, 2) == 0 ? even : odd; }
  double GetValue(double x) const { return GetLevel(GetIndex(x)); }

  double even, odd;
};

/// A form that repeats between the levels of the two ends; a negative curvature exchanges them.
template <class Form>
struct Wave {
  Wave(Place p1, Place p2, double curvature)
      : x1(p1.x),
        low(curvature < 0 ? p2.y : p1.y),
        height(curvature < 0 ? p1.y - p2.y : p2.y - p1.y),
        perX(Form::GetLength(CountRepeats(curvature)) / (p2.x - p1.x)) {}

  double GetValue(double x) const { return low + height * Form::GetValue((x - x1) * perX); }
  /// Of a form that jumps: what a small difference would find there is the jump.
  double GetSlope(double /*x*/) const requires requires { Form::kSlope; }
  { return height * perX * Form::kSlope; }

  double x1, low, height, perX;
};

struct SawForm {
  static constexpr double kSlope = 1;
  static double GetLength(int count) { return count; }
  static double GetValue(double place) { return std::fmod(place, 1); }
};
struct TriangleForm {
  static double GetLength(int count) { return 2 * count - 1; }
  static double GetValue(double place) { return 1 - std::abs(std::fmod(place, 2) - 1); }
};
struct SineForm {
  static double GetLength(int count) { return (2 * count - 1) * std::numbers::pi; }
  static double GetValue(double place) { return 0.5 - 0.5 * std::cos(place); }
};
using Saw = Wave<SawForm>;
using Triangles = Wave<TriangleForm>;
using Sines = Wave<SineForm>;

}  // namespace YEnvelopeCurves

/// One curve and the x at which the next one takes over.
struct YEnvelopeSegment {
  using Curve =
      std::variant<YEnvelopeCurves::Constant, YEnvelopeCurves::Polynomial, YEnvelopeCurves::Double,
                   YEnvelopeCurves::Exponential, YEnvelopeCurves::Bezier, YEnvelopeCurves::Stairs,
                   YEnvelopeCurves::Pulses, YEnvelopeCurves::Saw, YEnvelopeCurves::Triangles,
                   YEnvelopeCurves::Sines>;

  double end = 0;
  Curve curve;

  double GetValue(double x) const;
  /// The slopes on the way to x and from there on.
  double GetLeftDerivative(double x) const;
  double GetRightDerivative(double x) const;

  /// Writes the values at `x`, `x + step` and so on. A sample that lies exactly between two steps
  /// of a curve has the level of the earlier one here, and that of the later one in `GetValue`.
  template <class T>
  void Compute(T* out, double x, double step, int count) const;
};

extern template void YEnvelopeSegment::Compute(float*, double, double, int) const;
extern template void YEnvelopeSegment::Compute(double*, double, double, int) const;
