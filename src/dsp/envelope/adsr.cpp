/*
 * Turns the settings into one envelope and hands it to `computer_`. `Update` holds the lock while
 * it builds from times or from drawn curves; either way, `ends_` is summed up first and the points
 * are placed by it. All is built anew, so a changed setting counts only after the next `Update`.
 */
#include "dsp/envelope/adsr.h"

#include <cmath>

namespace {

constexpr double kSustained = 0.05;  // seconds

// With a factor of 0.2 and a start of 0.15, an x of 0.5 moves to 0.25.
void StretchTime(YEnvelope& envelope, double factor, double start) {
  envelope.minX = envelope.minX * factor + start;
  envelope.maxX = envelope.maxX * factor + start;
  for (YEnvelopePoint& point : envelope.points) point.x = point.x * factor + start;
}

void ScaleLevels(YEnvelope& envelope, double factor) {
  envelope.minY *= factor;
  envelope.maxY *= factor;
  for (YEnvelopePoint& point : envelope.points) point.y *= factor;
}

}  // namespace

void YADSR::Update() {
  const YLocker locker(lock);
  if (customShape) {
    BuildFromCurves();
  } else {
    BuildFromTimes();
  }
  computer_.Compute(envelope_);
}

void YADSR::BuildFromTimes() {
  ends_.delay = timeScale * delay;
  ends_.attack = ends_.delay + timeScale * attack;
  ends_.hold = ends_.attack + timeScale * hold;
  ends_.decay = ends_.hold + timeScale * decay;
  ends_.sustain = ends_.decay + timeScale * kSustained;
  ends_.release = ends_.sustain + timeScale * release;

  envelope_ = {};
  const auto add = [&](double x, double y, double curvature, double left, double right) {
    YEnvelopePoint& point = envelope_.points.emplace_back();
    // The 0 clears the default flags, which would lock both sides together. Only so can the end of
    // the decay be smoothed on its left alone.
    point = {x, y, 0};
    point.curvature = curvature;
    point.smoothX1 = left;
    point.smoothX2 = right;
  };
  // A point's curvature shapes the way to the next point, so each one gets the shape of the part
  // that follows.
  add(0, 0, -attackShape, 0, 0);
  if (ends_.delay > 0) add(ends_.delay, 0, -attackShape, smoothing, smoothing);
  add(ends_.attack, 1, decayShape, smoothing, smoothing);
  // Without a hold, this point would share its x with the one before.
  if (ends_.attack < ends_.hold - 1e-20) add(ends_.hold, 1, decayShape, smoothing, smoothing);
  if (std::abs(sustain - 1) >= 1e-50) add(ends_.decay, sustain, 0, smoothing, 0);
  add(ends_.sustain, sustain, releaseShape, 0, 0);
  add(ends_.release, 0, 0, 0, 0);
  envelope_.maxX = ends_.release;
}

void YADSR::BuildFromCurves() {
  ends_.delay = 0;
  // Drawn curves have no delay, hold or decay, so these parts end together with the attack.
  ends_.attack = ends_.hold = ends_.decay = timeScale * attack;
  ends_.sustain = ends_.decay + timeScale * kSustained;
  ends_.release = ends_.sustain + timeScale * release;

  envelope_ = attackEnvelope;
  StretchTime(envelope_, ends_.attack, 0);
  YEnvelope tail = releaseEnvelope;
  StretchTime(tail, timeScale * release, ends_.sustain);
  if (!envelope_.points.empty() && !tail.points.empty() && std::abs(tail.points[0].y) >= 1e-50) {
    // The release goes on from the level where the attack has ended.
    ScaleLevels(tail, envelope_.points.back().y / tail.points[0].y);
  }
  // The first point keeps its level here, so the release still joins the attack.
  tail.NormalizeLevels();
  envelope_.points.insert(envelope_.points.end(), tail.points.begin(), tail.points.end());
  // The range has to span both curves before `Validate`, which would otherwise pull the release
  // back to the end of the attack.
  envelope_.minX = 0;
  envelope_.maxX = ends_.release;
  envelope_.Validate();
}
