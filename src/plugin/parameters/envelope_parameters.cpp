/*
 * Shows two kinds of envelope to the host as runs of numbered parameters. The base class asks for
 * a name, a scale, and a Read or Write by number; the classes here translate the number into a
 * setting, the first through a table of member pointers, the second by dividing it into a point
 * and a component. Read and Write use the units of GetScale, not always 0 to 1. While settings of
 * a drawn envelope glide, a copy of its points is kept and put back at the end.
 */
#include "plugin/parameters/envelope_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "dsp/envelope/adsr.h"
#include "plugin/effect.h"
#include "plugin/parameters/parameter_description.h"
#include "text/formatter.h"

// ---- Attack, decay, sustain and release

namespace {

constexpr YSpecialScale kTime{YSpecialScale::Milliseconds, 0, 10};
constexpr YSpecialScale kFraction;
constexpr YSpecialScale kBothWays{YSpecialScale::Percents, -1, 1};

// The place in this table is the number of the parameter, so changing the order would change what
// a number means. Names, scales and values are all looked up by it.
constexpr struct {
  const char* name;
  YSpecialScale scale;
  double YADSR::*setting;
} kSettings[] = {
    {"Delay", kTime, &YADSR::delay},
    {"Attack", kTime, &YADSR::attack},
    {"Hold", kTime, &YADSR::hold},
    {"Decay", kTime, &YADSR::decay},
    {"Release", kTime, &YADSR::release},
    {"Sustain", kFraction, &YADSR::sustain},
    {"Smoothing", kFraction, &YADSR::smoothing},
    {"Attack shape", kBothWays, &YADSR::attackShape},
    {"Decay shape", kBothWays, &YADSR::decayShape},
    {"Release shape", kBothWays, &YADSR::releaseShape},
};
/// One more that does nothing yet, so that another setting won't move what comes behind it.
constexpr int32_t kReserved = std::size(kSettings);

double Draw() {
  return YSharedRandomState::Draw15() / 32767.0;
}

}  // namespace

// Ten settings and the reserved one make 11 parameters, numbered 0 to 10.
ParameterADSR::ParameterADSR(const YSpecialDescription& record, YPlugin& effect)
    : ParameterSpecialMainBase(record, effect, kReserved + 1, record.adsr->lock,
                               &record.adsr->events.OnAutomation),
      adsr_(*record.adsr) {
  adsr_.events.OnEdit.AddHandler<&ParameterADSR::OnEdit>(*this);
}

YString ParameterADSR::GetParameterName(int32_t sub) {
  return sub == kReserved ? YString("Reserved") : YString::FromLiteral(kSettings[sub].name);
}

YSpecialScale ParameterADSR::GetScale(int32_t sub) const {
  return sub == kReserved ? YSpecialScale{YSpecialScale::Plain} : kSettings[sub].scale;
}

double ParameterADSR::Read(int32_t sub) const {
  return sub == kReserved ? reserved_ : adsr_.*kSettings[sub].setting;
}

bool ParameterADSR::Write(int32_t sub, double value) {
  if (sub == kReserved) {
    // The value is kept so that Read gives it back, but the envelope is neither changed nor
    // updated.
    reserved_ = value;
    return false;
  }
  adsr_.*kSettings[sub].setting = value;
  adsr_.Update();
  return true;
}

// Squaring favours small values: a draw of 0.5 becomes 0.25, which makes a release of 2.5 out of
// at most 10. The delay is left as it is, and the amount has no influence. The leading colons
// reach the free function, which this method's own name hides.
bool ParameterADSR::Draw(double /*amount*/) {
  const auto square = [] { return std::pow(::Draw(), 2); };
  // The order of the draws is fixed: one state gives one result.
  adsr_.attack = 0.1 * square();
  adsr_.hold = 0.01 * square();
  adsr_.decay = 0.1 * square();
  adsr_.release = 10 * square();
  adsr_.sustain = ::Draw();
  adsr_.smoothing = square();
  for (double YADSR::*shape : {&YADSR::attackShape, &YADSR::decayShape, &YADSR::releaseShape}) {
    const double size = square();
    // The size comes from one draw and the sign from the lowest bit of the next.
    adsr_.*shape = YSharedRandomState::Draw15() & 1 ? -size : size;
  }
  // One update after the last setting serves them all.
  adsr_.Update();
  return true;
}

// ---- Points

namespace {

// The order within a point: parameter 6 is component 6 % 4 = 2 of point 6 / 4 = 1, shown as "Point
// 2 curvature".
enum Component { kX, kY, kCurvature, kSmoothness, kComponents };

/// An empty range has no places.
double ToFraction(double value, double low, double high) {
  return high > low ? (value - low) / (high - low) : 0;
}

}  // namespace

// The lock is taken from the effect, so effect.lock has to be set before this runs.
ParameterEnvelope::ParameterEnvelope(const YSpecialDescription& record, YPlugin& effect)
    : ParameterSpecialMainBase(
          record, effect, kPoints * kComponents, *effect.lock,
          record.envelopeEvents ? &record.envelopeEvents->OnAutomation : nullptr),
      envelope_(*record.envelope) {
  if (record.envelopeEvents) {
    record.envelopeEvents->OnEdit.AddHandler<&ParameterEnvelope::OnEdit>(*this);
  }
}

YString ParameterEnvelope::GetParameterName(int32_t sub) {
  static constexpr const char* kNames[] = {"Point {0} X", "Point {0} Y", "Point {0} curvature",
                                           "Point {0} smoothness"};
  return YFormat(YString::FromLiteral(kNames[sub % kComponents]), sub / kComponents + 1);
}

YString ParameterEnvelope::GetValueName(int32_t sub) {
  const YLocker locker(GetModelLock());
  const bool exists = static_cast<size_t>(sub / kComponents) < envelope_.points.size();
  // A parameter stays in the list when its point does not exist, and then shows an empty text.
  return exists ? ParameterSpecialMainBase::GetValueName(sub) : YString();
}

YSpecialScale ParameterEnvelope::GetScale(int32_t sub) const {
  return sub % kComponents == kCurvature ? kBothWays : kFraction;
}

double ParameterEnvelope::Read(int32_t sub) const {
  const auto index = static_cast<size_t>(sub / kComponents);
  // A missing point reads as the low end of the scale, which is -1 for the curvature.
  if (index >= envelope_.points.size()) return GetScale(sub).low;
  const YEnvelopePoint& point = envelope_.points[index];
  switch (sub % kComponents) {
    case kX:
      return ToFraction(point.x, envelope_.minX, envelope_.maxX);
    case kY:
      return ToFraction(point.y, envelope_.minY, envelope_.maxY);
    case kCurvature:
      return point.curvature;
    default:
      return point.smoothX1;
  }
}

bool ParameterEnvelope::Write(int32_t sub, double value) {
  const auto index = static_cast<size_t>(sub / kComponents);
  if (index >= envelope_.points.size()) return false;
  YEnvelopePoint& point = envelope_.points[index];
  // A locked point still exists, so the answer is true although nothing changes, as it is for a
  // fixed X or Y.
  if (point.Has(kEnvelopeLocked)) return true;
  switch (sub % kComponents) {
    case kX:
      if (!point.Has(kEnvelopeFixedX)) {
        MovePoint(index, envelope_.minX + value * (envelope_.maxX - envelope_.minX));
      }
      break;
    case kY:
      if (!point.Has(kEnvelopeFixedY)) {
        point.y = envelope_.minY + value * (envelope_.maxY - envelope_.minY);
      }
      break;
    case kCurvature:
      point.curvature = value;
      break;
    default:
      // Both get the same value, so Read needs to look at only one of them.
      point.smoothX1 = point.smoothX2 = value;
  }
  return true;
}

/// Settings that glide pass through each other, and one may hold up another: a point stops at one
/// that is still on its way. So what was drawn comes back as a whole.
void ParameterEnvelope::SetInterpolated(int32_t sub, bool on) {
  const YLocker locker(GetModelLock());
  // The envelope may have fewer points than there are parameters for, or more than the copy can
  // hold.
  const size_t count = std::min<size_t>(envelope_.points.size(), kPoints);
  // Only the first setting to glide takes the copy and only the last to stop puts it back: with
  // two of them the count runs 1, 2, 1, 0. Every switching on therefore needs its switching off.
  if (on && gliding_++ == 0) std::copy_n(envelope_.points.begin(), count, drawn_.begin());
  ParameterSpecialMainBase::SetInterpolated(sub, on);
  if (!on && --gliding_ == 0) std::copy_n(drawn_.begin(), count, envelope_.points.begin());
}

/// Points stay between their neighbours, so that each parameter keeps its point.
void ParameterEnvelope::MovePoint(size_t index, double x) {
  std::vector<YEnvelopePoint>& points = envelope_.points;
  // Between neighbours at 0.2 and 0.5 the point stops the least distance short of either. The
  // first and the last point have a neighbour on one side only.
  if (index > 0) x = std::max(x, points[index - 1].x + YEnvelope::kLeastDistance);
  if (index + 1 < points.size()) x = std::min(x, points[index + 1].x - YEnvelope::kLeastDistance);
  points[index].x = x;
  envelope_.Validate();
}
