// The way from the settings of a signal generator to its period.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/envelope/envelope_computer.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "vector/array.h"
#include "vector/functions.h"

namespace {

// Has to stay a power of two: the masks with kLength - 1 wrap places around the period, negative
// ones included, as −1 & 8191 is 8191.
constexpr int kLength = YSignalGenerator::kTableLength;

/// Whether a setting does anything.
bool IsSet(double value) {
  // Both signs count. NaN fails the comparison and passes for not set.
  return std::abs(value) >= 1e-50;
}
bool IsOn(double depth) {
  return depth >= 0.00001;
}
bool IsFull(double depth) {
  return depth >= 0.99999;
}

/// Settings come from files and hosts, and places in the tables follow from them.
double Limit(double value, double low, double high) {
  // NaN fails the comparison and becomes `low`, so the result can be cast to an integer and used
  // as a place.
  return value > low ? std::min(value, high) : low;
}

// The factor that brings the peak to 1, but no more than 1 / least: with 0.1, a peak of 0.05 only
// rises to 0.5, and silence doesn't divide by zero.
float PeakFactor(const float* period, float least) {
  return 1 / std::max(MaxAbsArray(period, kLength), least);
}

/// The period between two of its samples; it goes on for ever in both directions.
template <class T>
float Interpolate(const YSignalPeriod& period, T position) {
  // NaN, infinities and places that int can't hold read the first sample, since casting them is
  // undefined.
  if (!(std::abs(position) < 1e9f)) position = 0;
  int index = static_cast<int>(position);
  // The cast cuts towards zero, so negative places go one down to keep the fraction between 0 and
  // 1: −0.25 gives index −1 and fraction 0.75, three quarters of the way from sample 8191 to
  // sample 0.
  if (position < static_cast<T>(index)) --index;
  const T fraction = position - static_cast<T>(index);
  return static_cast<float>((1 - fraction) * period[index & (kLength - 1)] +
                            fraction * period[(index + 1) & (kLength - 1)]);
}

void Crossfade(YSignalPeriod& mix, const YSignalPeriod& other, double depth) {
  MixArrays(mix.data(), mix.data(), static_cast<float>(1 - depth), other.data(),
            static_cast<float>(depth), kLength);
}

// ---- Operations. Each writes the period anew from what it was.

void Rotate(YSignalPeriod& out, const YSignalPeriod& source, double phase) {
  // A phase of 0.25 shifts by 2048: the last 2048 samples come to the front. −0.25 gives −2048,
  // which the mask turns into 6144. Both 1 and −1 end at 0 and copy the period unchanged.
  const int shift = static_cast<int>(std::floor(phase * kLength + 0.5)) & (kLength - 1);
  std::rotate_copy(source.begin(), source.end() - shift, source.end(), out.begin());
}

void Skew(YSignalPeriod& out, const YSignalPeriod& source, double skew) {
  // The cubic below runs through 0, 0.5 and 1 and has this slope at both ends, from 1/3 to 3. At 3
  // its slope in the middle is just 0; anything steeper would make the time run backwards there.
  const double slope = std::pow(3, skew);  // at both ends
  for (int n = 0; n < kLength; ++n) {
    const double x = n / double{kLength - 1};
    const double y = x * (slope + x * (3 - 3 * slope + x * (2 * slope - 2)));
    out[n] = Interpolate(source, static_cast<float>(y * (kLength - 1)));
  }
}

void SkewFully(YSignalPeriod& out, const YSignalPeriod& source, double skew) {
  // From 1, which changes nothing, to 10. With a skew of 1, x = 0.5 reads y = 0.5^10, about place
  // 8, so half the result is stretched from the first few samples; a negative skew does the same
  // with the end.
  const double exponent = std::pow(10, std::abs(skew));
  for (int n = 0; n < kLength; ++n) {
    const double x = n / double{kLength - 1};
    const double y = skew > 0 ? std::pow(x, exponent) : 1 - std::pow(1 - x, exponent);
    out[n] = Interpolate(source, y * (kLength - 1));
  }
}

void MoveMiddle(YSignalPeriod& out, const YSignalPeriod& source, double halve) {
  constexpr int kHalf = kLength / 2;
  // Lies between 2 and 8190, so neither half of the source shrinks to nothing. A value of 0.5
  // gives 6143: the first half is stretched to 6143 samples and the second squeezed into 2049.
  const int middle = kHalf + static_cast<int>(halve * (kHalf - 2));
  ResampleCopyLinear(out.data(), middle, source.data(), kHalf);
  ResampleCopyLinear(out.data() + middle, kLength - middle, source.data() + kHalf, kHalf);
}

void AddRepeats(YSignalPeriod& out, const YSignalPeriod& source,
                const YSignalGeneratorSettings::Operations& operations) {
  out = source;
  for (int i = 0; i < YSignalGeneratorSettings::kRepeats; ++i) {
    const double level = operations.harmonicLevels[i];
    if (!IsSet(level)) continue;
    const int times = i + 2;
    // The phase is a place in the source, not in the repeat. As `times` is whole, the fraction
    // stays the same for the whole loop: 3 times at phase 0.25 starts at 2048 and is back at
    // sample 0 for n = 2048.
    const double start = Limit(operations.harmonicPhases[i], 0, 1) * kLength;
    const int first = static_cast<int>(start);
    const double fraction = start - first;
    for (int n = 0; n < kLength; ++n) {
      const int index = first + n * times;
      out[n] += static_cast<float>(level * ((1 - fraction) * source[index & (kLength - 1)] +
                                            fraction * source[(index + 1) & (kLength - 1)]));
    }
  }
}

void BendTime(YSignalPeriod& out, const YSignalPeriod& source, const YEnvelope& curve,
              YSignalPeriod& places) {
  YEnvelopeComputer(curve).ComputeRange(places.data(), 0, 1.0 / (kLength - 1), kLength);
  // A place of 1 becomes 8192 and wraps to the first sample.
  for (int n = 0; n < kLength; ++n) out[n] = Interpolate(source, places[n] * kLength);
}

/// Neighbouring samples mostly lie on the same segment of the curve.
void MapLevels(float* period, const YEnvelope& envelope) {
  const YEnvelopeComputer curve(envelope);
  const std::vector<YEnvelopeSegment>& segments = curve.GetSegments();
  // Carried over from sample to sample. A level at the very end of a segment belongs to the next
  // one; levels outside the curve stay with its first or last segment.
  size_t i = 0;
  for (int n = 0; n < kLength; ++n) {
    const double level = period[n];
    while (i > 0 && segments[i - 1].end > level) --i;
    while (i + 1 < segments.size() && segments[i].end <= level) ++i;
    period[n] = static_cast<float>(segments[i].GetValue(level));
  }
}

}  // namespace

void YSignalGenerator::ComputeShape() {
  // SetDefaults calls this with the lock held, so the lock has to let its holder in again.
  const YLocker locker(lock);
  if (mode == YSignalGeneratorKind::Harmonics) {
    ComputeHarmonics();
  } else {
    MixSources();
    ApplyOperations();
    FinishShape();
  }
  // Has to come last, as both ways rewrite and scale the first kLength elements.
  table_[kLength] = table_[0];
}

void YSignalGenerator::ComputeHarmonics() {
  const int count = std::clamp(harmonics.count, 0, kHarmonics);
  // The working periods aren't needed in this mode and lend their first `count` elements as
  // scratch space.
  Period &angles = aux_, &sines = mix_, &cosines = source_;
  ScaleArray(angles.data(), harmonics.phases.data(), count, 2 * std::numbers::pi_v<float>);
  sSinCos_HA(angles.data(), sines.data(), cosines.data(), count);
  table_.fill(0);
  for (int i = 0; i < count; ++i) {
    const float level = harmonics.magnitudes[i] * harmonics.magnitudes[i];
    // The table holds the spectrum as pairs of real and imaginary part, harmonic i + 1 at 2 * i +
    // 2; the pair before them stays 0, so the signal has no constant part. Phase 0 leaves only the
    // imaginary part, a sine; 0.25 leaves only the real part, a cosine.
    table_[2 * i + 2] = level * sines[i];
    table_[2 * i + 3] = -(level * cosines[i]);
  }
  fft_.Prepare(kLength);
  fft_.Inverse(table_.data());
  const float peak = MaxAbsArray(table_.data(), kLength);
  if (peak > 1e-10f) ScaleArrayInPlace(table_.data(), kLength, 1 / peak);
}

// Each source is faded over those before it: built-in shapes, envelope, steps, sample. A full
// depth hides all that came earlier, which is why the returns skip that work.
void YSignalGenerator::MixSources() {
  // Changes the setting itself, as does the next line, so both corrections outlast this call.
  shape = Limit(shape, 0, kSignalShapes - 1);
  if (!customSample) sampleDepth = 0;
  if (IsFull(sampleDepth)) {
    mix_ = sampleTable;
    return;
  }
  const auto sampleEnvelope = [&](Period& out) {
    // Stops one step before 1, which is already the start of the next period.
    YEnvelopeComputer(envelope).ComputeRange(out.data(), 0, 1.0 / kLength, kLength);
  };
  if (!IsOn(sampleDepth)) {
    if (IsFull(stepDepth)) {
      ComputeStepShape(mix_, stepDepth);
      return;
    }
    if (IsFull(envelopeDepth)) {
      sampleEnvelope(mix_);
      if (!IsOn(stepDepth)) return;
      // The levels of the steps carry their depth already.
      ComputeStepShape(aux_, stepDepth);
      MixArrays(mix_.data(), mix_.data(), static_cast<float>(1 - stepDepth), aux_.data(), 1.0f,
                kLength);
      return;
    }
  }
  // At most 14, so that a next shape exists: 15 becomes shape 14 faded fully to 15, and 5.25 is
  // three quarters of shape 5 and one quarter of 6.
  const int first = std::min(static_cast<int>(shape), kSignalShapes - 2);
  mix_ = YGetSignalShape(first);
  Crossfade(mix_, YGetSignalShape(first + 1), shape - first);
  if (IsOn(envelopeDepth) && !IsFull(stepDepth)) {
    sampleEnvelope(source_);
    Crossfade(mix_, source_, envelopeDepth);
  }
  if (IsOn(stepDepth)) {
    ComputeStepShape(aux_, stepDepth);
    Crossfade(mix_, aux_, stepDepth);
  }
  if (IsOn(sampleDepth)) Crossfade(mix_, sampleTable, sampleDepth);
}

void YSignalGenerator::ComputeStepShape(Period& out, double depth) const {
  const int count = std::clamp(stepCount, 1, kSteps);
  int begin = 0;
  for (int step = 0; step < count; ++step) {
    // Multiplying before dividing spreads the remainder and makes the last step end exactly at
    // kLength: three steps end at 2730, 5461 and 8192.
    const int end = kLength * (step + 1) / count;
    const int length = end - begin;
    const double level = stepValues[step] * depth;
    const int type = std::clamp<int>(stepTypes[step], 0, kStepShapes - 1);
    if (type == 0) {
      std::fill_n(&out[begin], length, static_cast<float>(level));
    } else {
      const YSignalStep& form = YGetStepShape(type);
      // Forms run from 0 to 1. With the low base a level of 0.5 gives a height of 1.5, so the step
      // runs from −1 to 0.5; otherwise from 0 to 0.5.
      const double height = stepBaseLowest ? level + 1 : level;
      const float base = stepBaseLowest ? -1 : 0;
      for (int i = 0; i < length; ++i) {
        out[begin + i] = static_cast<float>(form[i * 1024 / length] * height) + base;
      }
    }
    begin = end;
  }
}

void YSignalGenerator::ApplyOperations() {
  const auto apply = [&](auto operation, const auto&... arguments) {
    // Operations read the old period at arbitrary places while they write the new one, so they
    // need a copy.
    source_ = mix_;
    operation(mix_, source_, arguments...);
  };
  const Operations& set = operations;
  if (IsSet(set.phase)) apply(Rotate, Limit(set.phase, -1, 1));
  if (IsSet(set.skew)) apply(Skew, Limit(set.skew, -1, 1));
  if (IsSet(set.fullSkew)) apply(SkewFully, Limit(set.fullSkew, -1, 1));
  if (IsSet(set.halve)) apply(MoveMiddle, Limit(set.halve, -1, 1));
  if (std::ranges::any_of(set.harmonicLevels, IsSet)) apply(AddRepeats, set);
  if (set.transformEnable) {
    // Done by hand because `apply` passes its arguments on as const, and BendTime writes its
    // places to aux_.
    source_ = mix_;
    BendTime(mix_, source_, set.transform, aux_);
  }
}

void YSignalGenerator::FinishShape() {
  if (IsSet(smoothness)) {
    smoother_.SetWidth(Limit(smoothness, 0, 1) * 256);
    smoother_.Apply(mix_.data(), mix_.data(), kLength);
  }
  // Follows the smoothing, which can lower the peak, and precedes the level curve, whose range
  // starts at −1. What that curve returns isn't scaled again.
  ScaleArray(table_.data(), mix_.data(), kLength, PeakFactor(mix_.data(), 0.1f));
  if (operations.amplitudeTransformEnable) MapLevels(table_.data(), operations.amplitudeTransform);
}
