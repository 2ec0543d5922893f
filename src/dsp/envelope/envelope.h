// A curve that a user draws with control points: the plain data that settings hold, editors change
// and `YEnvelopeComputer` turns into values.
#pragma once

#include <cstdint>
#include <vector>

#include "text/string.h"
#include "values/curve_names.h"

struct YStoreContext;

/// Bits of `YEnvelopePoint::flags`.
enum YEnvelopePointFlag : uint8_t {
  kEnvelopeFixedX = 0x01,
  kEnvelopeFixedY = 0x02,
  kEnvelopeLockSides = 0x04,     // `smoothX1` holds for both sides
  kEnvelopeProportional = 0x08,  // both sides are smoothed as far as the nearer neighbour allows
  kEnvelopeSelected = 0x10,
  kEnvelopeLocked = 0x40,
};

/// A control point, with the form of the curve from here to the next one.
struct YEnvelopePoint {
  double x = 0;
  double y = 0;
  uint8_t flags = kEnvelopeLockSides | kEnvelopeProportional;
  double curvatureX = 0;  // both from -1 to 1
  double curvature = 0;
  /// How much of the way to the middle between this point and its neighbours the corner is rounded.
  double smoothX1 = 0;
  double smoothX2 = 0;
  YEnvelopePointType type = YEnvelopePointType::Mode2;
  YEnvelopeSmoothingType smoothingType = YEnvelopeSmoothingType::Mode1;

  bool Has(uint8_t anyOf) const { return flags & anyOf; }
  double GetRightSmoothing() const { return Has(kEnvelopeLockSides) ? smoothX1 : smoothX2; }
  /// Whether the curve is a line because its kind would have to be bent, and isn't.
  bool IsStraight() const;
  /// How far the curve is bent, or how often it repeats, for users.
  YString GetCurvatureText() const;

  void Store(const YStoreContext& context);

  friend bool operator==(const YEnvelopePoint&, const YEnvelopePoint&) = default;
};

/// What bends the curve of a kind, and how editors explain it.
struct YEnvelopePointTypeInfo {
  bool usesCurvatureX;
  bool usesCurvature;
  bool handleOnCurve;  // where the handle for the curvature is shown
  const char* help;
  /// What a kind repeats, once and more often.
  const char* repeated = nullptr;
  const char* repeatedOften = nullptr;
};
const YEnvelopePointTypeInfo& GetInfo(YEnvelopePointType type);

struct YEnvelope {
  /// How far apart points are kept. Two of them make a jump.
  static constexpr double kLeastDistance = 1e-10;

  std::vector<YEnvelopePoint> points;  // by x, once validated
  double minX = 0, maxX = 1;
  double minY = 0, maxY = 1;
  /// How the editor works; each belongs to the stored envelope.
  bool drawingMode = false;
  bool snapToGridX = false, snapToGridY = false;
  int32_t overrideUnitsX = 0, overrideUnitsY = 0;
  bool storeRanges = false;

  /// A line over the whole range of x, whose ends stay where they are.
  void AddEndPoints(double firstY, double lastY);
  /// Brings changed points back into the ranges and into order, each at an x of its own. Points
  /// that can't be shifted apart are dropped; fixed and locked ones stay.
  void Validate();
  /// Stretches the levels behind the first point to the range of y.
  void NormalizeLevels();

  /// How far to each side of a point its corner may be smoothed: half the way to the neighbour. The
  /// outermost points mirror their only one.
  struct Reach {
    double left = 0;
    double right = 0;
  };
  Reach GetSmoothingReach(size_t index) const;

  /// What is neutral is left out. Loading replaces all points.
  void Store(const YStoreContext& context);

  friend bool operator==(const YEnvelope&, const YEnvelope&) = default;
};
