/*
 * Checks envelopes from the shape of single curves to validation and storage. YEnvelopeComputer
 * turns the points of a YEnvelope into segments, which are then read at one place with GetValue or
 * over evenly spaced places with ComputeRange. The segments include one before the first point and
 * one behind the last, so index 1 is the first curve between points. Levels outside the points
 * stay at those of the nearest end. Store both writes and reads an XML item, depending on whether
 * it gets Saving or Loading.
 */
#include "dsp/envelope/envelope.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>
#include <vector>

#include "dsp/envelope/envelope_computer.h"
#include "io/xml/storable.h"
#include "support/printers.h"

namespace {

using testing::ElementsAre;
using Type = YEnvelopePointType;

// maxX doesn't cut the curve when it is computed: several tests put points behind it. It matters
// to Validate.
YEnvelope MakeEnvelope(std::vector<YEnvelopePoint> points, double maxX = 1) {
  YEnvelope envelope;
  envelope.maxX = maxX;
  envelope.minY = -10;
  envelope.maxY = 10;
  envelope.points = std::move(points);
  return envelope;
}

// Mode2 without curvature is a straight line, which is what the tests mean by a point without
// further arguments.
YEnvelopePoint Point(double x, double y, Type type = Type::Mode2, double curvature = 0,
                     double curvatureX = 0) {
  YEnvelopePoint point{x, y};
  point.type = type;
  point.curvature = curvature;
  point.curvatureX = curvatureX;
  return point;
}

std::vector<double> Sample(const YEnvelope& envelope, double x, double step, int count) {
  std::vector<double> values(count);
  YEnvelopeComputer(envelope).ComputeRange(values.data(), x, step, count);
  return values;
}

TEST(Envelope, DrawsEveryKindOfCurve) {
  // A negative curvature is the positive one turned about the middle of the curve. At t = 0.5,
  // 0.75 gives 0.75 * 0.0625 + 0.25 * 0.5 = 0.171875, and -0.75 gives 1 - 0.171875.
  const auto fourthOrder = [](double c, double t) {
    return c > 0 ? c * std::pow(t, 4) + (1 - c) * t
                 : 1 - (-c * std::pow(1 - t, 4) + (1 + c) * (1 - t));
  };
  // Rises from 0 to 1 in half a turn and falls back in the other half. The 3.5 turns used below
  // therefore end at 1, on the level of the next point.
  const auto triangle = [](double turns) { return 1 - std::abs(std::fmod(2 * turns, 2) - 1); };
  struct Case {
    Type type;
    double curvature, curvatureX;
    std::function<double(double t)> expected;  // from 0 to 1
  };
  const double pi = std::numbers::pi;
  // The repeating types have 64 * curvature² repetitions, so 0.25 gives 4 and 0.1 gives less than
  // one, which leaves the stairs at their start. Both Free1 cases are quadratic Bézier curves with
  // a handle set by the curvatures: 0 and 1 put it at (1, 0.5), so that t = 2s - s² at the level
  // s, or s = 1 - sqrt(1 - t).
  for (const auto& [type, curvature, curvatureX, expected] : std::initializer_list<Case>{
           {Type::Mode1, 0, 0, [](double t) { return t; }},
           {Type::Mode1, 0.5, 0, [](double t) { return 0.5 * t + 0.5 * t * t; }},
           {Type::Mode2, 0.75, 0, [&](double t) { return fourthOrder(0.75, t); }},
           {Type::Mode2, -0.75, 0, [&](double t) { return fourthOrder(-0.75, t); }},
           {Type::Mode3, 0.3, 0,
            [](double t) {
              const double e = std::exp(0.9);
              return 1 - std::pow(1 - std::pow(t, e), 1 / e);
            }},
           {Type::Free1, 0, 1, [](double t) { return 1 - std::sqrt(1 - t); }},
           {Type::Free1, -1, 0, [](double t) { return t * t; }},
           {Type::Double1, 0.6, 0,
            [&](double t) {
              // The second half bends the other way, so the curve is steepest in the middle and
              // both halves meet there with the same slope.
              return t < 0.5 ? fourthOrder(0.6, 2 * t) / 2 : 0.5 + fourthOrder(-0.6, 2 * t - 1) / 2;
            }},
           {Type::Stairs, 0.25, 0, [](double t) { return std::floor(4 * t) / 4; }},
           {Type::Stairs, 0.1, 0, [](double) { return 0; }},
           {Type::Pulses, 0.25, 0, [](double t) { return int(8 * t) % 2 ? 0 : 1; }},
           {Type::Pulses, 0, 0, [](double t) { return int(2 * t) % 2; }},
           {Type::Saw, 0.25, 0, [](double t) { return std::fmod(4 * t, 1); }},
           {Type::Saw, -0.25, 0, [](double t) { return 1 - std::fmod(4 * t, 1); }},
           {Type::Triangles, 0.25, 0, [&](double t) { return triangle(3.5 * t); }},
           {Type::Sines, 0.25, 0, [&](double t) { return 0.5 - 0.5 * std::cos(7 * pi * t); }},
       }) {
    // The table of names is indexed by the value of the type, so both must keep the same order.
    SCOPED_TRACE(kEnvelopePointTypeNames[static_cast<int>(type)]);
    SCOPED_TRACE(curvature);
    const YEnvelopeComputer computer(
        MakeEnvelope({Point(2, -1, type, curvature, curvatureX), Point(4, 3)}));
    constexpr int kCount = 100;
    double wide[kCount + 20];
    float narrow[kCount + 20];
    // The samples lie off the steps, some of them before and behind the curve.
    const double start = 2 - 10 * 0.02 + 0.007;
    computer.ComputeRange(wide, start, 0.02, kCount + 20);
    computer.ComputeRange(narrow, start, 0.02, kCount + 20);
    for (int i = 0; i < kCount + 20; ++i) {
      const double x = start + i * 0.02;
      // The samples go from 1.807 to 4.187: ten lie before the curve, a hundred on it and ten
      // behind it. The place of the second point already has that point's level.
      const double level = x < 2 ? -1 : x >= 4 ? 3 : -1 + 4 * expected((x - 2) / 2);
      EXPECT_NEAR(wide[i], level, 1e-9) << x;
      EXPECT_NEAR(narrow[i], level, 1e-6) << x;
      EXPECT_NEAR(computer.GetValue(x), level, 1e-9) << x;
    }
  }
}

TEST(Envelope, KeepsTheEarlierStepWhereBlocksMeetTheNext) {
  // 64 * c² = 3 steps of 1
  const YEnvelope envelope =
      MakeEnvelope({Point(0, 0, Type::Stairs, std::sqrt(3.0 / 64)), Point(3, 3)});
  // At x = 1 and x = 2 the range still has the earlier step, 0 and 1, while GetValue below gives
  // the new one. At x = 3 the next point takes over.
  EXPECT_THAT(Sample(envelope, 0, 0.5, 8), ElementsAre(0, 0, 0, 1, 1, 2, 3, 3));
  const YEnvelopeComputer computer(envelope);
  EXPECT_EQ(computer.GetValue(1), 1);
  EXPECT_EQ(computer.GetValue(2), 2);
}

TEST(Envelope, StaysExactFarFromZero) {
  for (const Type type : {Type::Mode1, Type::Mode2, Type::Free1, Type::Double1, Type::Smooth2}) {
    SCOPED_TRACE(kEnvelopePointTypeNames[static_cast<int>(type)]);
    // The curve is 2^-10 long and read at a quarter of it. These numbers are exact in a double
    // even when added to 1024, so a difference between the two results comes from the computation,
    // not from the places.
    const auto middle = [&](double start) {
      return YEnvelopeComputer(
                 MakeEnvelope({Point(start, 0, type, 0.7, 0.3), Point(start + 0.0009765625, 1)}))
          .GetValue(start + 0.000244140625);
    };
    EXPECT_NEAR(middle(1024), middle(0), 1e-9);
  }
}

TEST(Envelope, StepsOverSegmentsShorterThanTheDistanceOfSamples) {
  std::vector<YEnvelopePoint> points;
  for (int i = 0; i <= 100; ++i) points.push_back(Point(0.4 + 0.001 * i, i % 2));
  points.push_back(Point(0.6, 0));
  // The hundred short segments lie between the second sample, at 0.375, and the third, at 0.5. The
  // third falls on the last of their points, where rounding of 0.4 + 0.001 * 100 may show, so its
  // level is left open.
  EXPECT_THAT(Sample(MakeEnvelope(points), 0.25, 0.125, 5), ElementsAre(0, 0, testing::_, 0, 0));
}

TEST(Envelope, ConnectsSmoothCurves) {
  // Down a line with slope −1, through a curve, and up again with slope 2.
  const YEnvelopeComputer computer(
      MakeEnvelope({Point(0, 1), Point(1, 0, Type::Smooth1), Point(2, 0.5), Point(3, 2.5)}));
  const YEnvelopeSegment& smooth = computer.GetSegments()[2];
  EXPECT_NEAR(smooth.GetRightDerivative(1), -1, 1e-9);
  EXPECT_NEAR(smooth.GetLeftDerivative(2), 2, 1e-9);

  // Level through a valley, but with the mean slope over a peak.
  const YEnvelopeComputer hills(
      MakeEnvelope({Point(0, 1, Type::Smooth2), Point(1, 0, Type::Smooth2),
                    Point(2, 3, Type::Smooth2), Point(3, 2)}));
  EXPECT_EQ(hills.GetSegments()[2].GetRightDerivative(1), 0);
  // The neighbouring slopes are 3 and -1 here, with a mean of 1. At the valley they are -1 and 3,
  // whose mean is 1 as well, yet the curve has to be level there.
  EXPECT_NEAR(hills.GetSegments()[2].GetLeftDerivative(2), 1, 1e-9);
  EXPECT_NEAR(hills.GetSegments()[3].GetRightDerivative(2), 1, 1e-9);
}

TEST(Envelope, RoundsCorners) {
  for (const auto smoothing : {YEnvelopeSmoothingType::Mode1, YEnvelopeSmoothingType::Mode2}) {
    YEnvelope envelope = MakeEnvelope({Point(0, 0), Point(1, 1), Point(3, 0)});
    envelope.points[1].smoothX1 = 0.5;
    envelope.points[1].smoothingType = smoothing;
    // The smaller side decides: 0.25 to both sides.
    const YEnvelopeComputer proportional(envelope);
    // Before the first point, line, corner, line, behind the last point. A smoothing of 1 would
    // reach half way to the nearer neighbour, so 0.5 takes a quarter of the side of length 1.
    ASSERT_EQ(proportional.GetSegments().size(), 5);
    EXPECT_EQ(proportional.GetSegments()[1].end, 0.75);
    EXPECT_EQ(proportional.GetSegments()[2].end, 1.25);
    EXPECT_NEAR(proportional.GetValue(0.75), 0.75, 1e-12);
    EXPECT_NEAR(proportional.GetValue(1.25), 0.875, 1e-12);
    EXPECT_LT(proportional.GetValue(1), 0.95);

    envelope.points[1].flags = 0;
    envelope.points[1].smoothX2 = 0.8;
    const YEnvelopeComputer free(envelope);
    EXPECT_EQ(free.GetSegments()[1].end, 0.75);
    // Now each side has its own length: 0.8 of half the distance of 2 is 0.8.
    EXPECT_EQ(free.GetSegments()[2].end, 1.8);
  }
}

// An effect may drive a gain with it.
TEST(Envelope, StaysInItsRangeHoweverSteepTheCurvesAre) {
  // The fixed seed repeats the same envelopes in each run of a build. Another standard library may
  // draw different numbers from it.
  std::mt19937 random(1);
  const auto draw = [&](double from, double to) {
    return std::uniform_real_distribution(from, to)(random);
  };
  for (int round = 0; round < 3000; ++round) {
    YEnvelope envelope;
    for (int i = 0; i < 5; ++i) {
      // The 12 is the number of types and has to grow with them, or new ones aren't drawn.
      YEnvelopePoint& point = envelope.points.emplace_back(Point(
          draw(0, 1), draw(0, 1), static_cast<Type>(random() % 12), draw(-1, 1), draw(-1, 1)));
      point.flags = random() % 2 ? kEnvelopeProportional : 0;
      point.smoothX1 = random() % 2 ? draw(0, 1) : 0;
      point.smoothX2 = random() % 2 ? draw(0, 1) : 0;
      point.smoothingType = static_cast<YEnvelopeSmoothingType>(random() % 2);
    }
    // Validate isn't called here, so the points have to be put in order by hand.
    std::ranges::sort(envelope.points, {}, &YEnvelopePoint::x);
    const std::vector<double> levels = Sample(envelope, 0, 0.001, 1000);
    ASSERT_THAT(levels, testing::Each(testing::AllOf(testing::Ge(-1e-6), testing::Le(1 + 1e-6))))
        << round;
  }
}

TEST(Envelope, KnowsWhereSilenceStarts) {
  YEnvelope envelope = MakeEnvelope({Point(0, 1), Point(1, 0), Point(2, 0), Point(3, 0)});
  // Silence is the level 0, not the lowest level, which is -10 here. It starts where the level
  // reaches 0 for good; the rounded corner below delays that by half the distance to the next
  // point.
  EXPECT_EQ(YEnvelopeComputer(envelope).GetSilenceStart(), 1);
  envelope.points[1].smoothX1 = 1;
  EXPECT_EQ(YEnvelopeComputer(envelope).GetSilenceStart(), 1.5);
  envelope.points[3].y = 1;
  EXPECT_EQ(YEnvelopeComputer(envelope).GetSilenceStart(), YEnvelopeComputer::kNever);
  EXPECT_EQ(YEnvelopeComputer(YEnvelope()).GetValue(0.3), 0.5);
}

std::vector<double> Places(const YEnvelope& envelope) {
  std::vector<double> places;
  for (const YEnvelopePoint& point : envelope.points) places.push_back(point.x);
  return places;
}

TEST(Envelope, ValidatesPoints) {
  YEnvelope envelope =
      MakeEnvelope({Point(0, 0), Point(0.5, 11), Point(0.5, 0), Point(2, NAN), Point(1, 0)});
  envelope.points.front().flags = envelope.points.back().flags = kEnvelopeFixedX;
  envelope.Validate();
  // Of two points at one place the earlier moves back by 1e-10. The point at 2 is brought below
  // maxX and then has to make room for the fixed one at 1. NaN ends up as the highest level, as
  // does 11.
  EXPECT_THAT(Places(envelope), ElementsAre(0, 0.5 - 1e-10, 0.5, 1 - 1e-10, 1));
  EXPECT_EQ(envelope.points[1].y, 10);
  EXPECT_EQ(envelope.points[3].y, 10);

  // What is fixed stays and is brought into order.
  envelope = MakeEnvelope({Point(0.7, 0), Point(0.2, 0)});
  for (YEnvelopePoint& point : envelope.points) point.flags = kEnvelopeLocked;
  envelope.Validate();
  EXPECT_THAT(Places(envelope), ElementsAre(0.2, 0.7));
}

TEST(Envelope, StoresWhatIsNotNeutral) {
  YEnvelope envelope =
      MakeEnvelope({Point(0, 0), Point(0.25, 0.5, Type::Mode2, 0.5), Point(1, 1, Type::Mode3)});
  envelope.snapToGridY = true;
  YXMLItem item("Envelope");
  envelope.Store(Saving(item));
  // The range of the envelope isn't written, so `loaded` has to get it from MakeEnvelope.
  EXPECT_EQ(item.GetAttributes().Count(), 1);
  EXPECT_EQ(item.GetRequiredAttribute("SnapToGridY"), "1");
  std::vector<const YXMLItem*> points;
  for (const YXMLItem& point : item.SubItems()) points.push_back(&point);
  ASSERT_EQ(points.size(), 3);
  EXPECT_EQ(points[0]->GetAttributes().Count(), 1);
  EXPECT_EQ(points[0]->GetRequiredAttribute("Flags"), "12");
  EXPECT_EQ(points[1]->GetRequiredAttribute("x"), "0.25");
  // The first point has this type too but leaves it out, as it has no curvature. The next test
  // reads a curvature without a type as Mode 3, so here the type must be stated.
  EXPECT_EQ(points[1]->GetRequiredAttribute("Type"), "Mode 2");
  EXPECT_EQ(points[2]->GetRequiredAttribute("Type"), "Mode 3");

  YEnvelope loaded = MakeEnvelope({});
  loaded.Store(Loading(item));
  ASSERT_EQ(loaded.points.size(), 3);
  EXPECT_TRUE(loaded.snapToGridY);
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(loaded.points[i].x, envelope.points[i].x);
    EXPECT_EQ(loaded.points[i].type, envelope.points[i].type);
  }
}

TEST(Envelope, ReadsPointsOfEveryAge) {
  YXMLItem item("Point");
  // Each call loads into a new point, while the attributes pile up in the item from check to
  // check.
  const auto load = [&] {
    YEnvelopePoint point;
    point.Store(Loading(item));
    return point;
  };
  EXPECT_EQ(load().flags, 12);
  item.SetAttribute("fixed", "1");
  item.SetAttribute("c", "5");
  item.SetAttribute("x", "1e999");
  // "fixed" adds 1 to the default flags of 12. The curvature of 5 is limited to 1, and a place too
  // large for a double becomes 0.
  EXPECT_EQ(load().flags, 13);
  EXPECT_EQ(load().curvature, 1);
  EXPECT_EQ(load().type, Type::Mode3);
  EXPECT_EQ(load().x, 0);
  item.SetAttribute("Flags", "300");
  item.SetAttribute("SmoothX1", "0.25");
  item.SetAttribute("SmoothX2", "0.5");
  item.SetAttribute("type", "sines");
  // 300 is 256 + 44, and the 256 is dropped. "fixed" no longer adds its 1 once "Flags" is there.
  // SmoothX2 takes the value of SmoothX1, and the type is found in lower case as well.
  EXPECT_EQ(load().flags, 44);
  EXPECT_EQ(load().smoothX2, 0.25);
  EXPECT_EQ(load().type, Type::Sines);
}

}  // namespace
