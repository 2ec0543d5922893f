/*
 * Computes the coefficients of one recursive section from its type, frequency, gain and quality
 * factor. DesignFilter stores its arguments and then either sets a one-pole section directly or
 * leaves cosine and alpha in the design for DesignBiquad. That function needs nothing else but the
 * amplitude, so it can be called again to change the gain without new trigonometry.
 */
#include "dsp/filter_design.h"

#include <cmath>

#include "dsp/denormals.h"
#include "text/exception.h"

namespace {

struct Coefficients {
  double b0, b1, b2, a0, a1, a2;
};

// The formulas of R. Bristow-Johnson's "Audio EQ Cookbook".
Coefficients CookbookBiquad(YFilterType type, double cosine, double alpha, double amplitude) {
  const double c = cosine, A = amplitude;
  const double slope = 2 * std::sqrt(A) * alpha;
  switch (type) {
    case YFilterType::Peaking:
      return {1 + alpha * A, -2 * c, 1 - alpha * A, 1 + alpha / A, -2 * c, 1 - alpha / A};
    case YFilterType::LowShelf:
      return {A * ((A + 1) - (A - 1) * c + slope), 2 * A * ((A - 1) - (A + 1) * c),
              A * ((A + 1) - (A - 1) * c - slope), (A + 1) + (A - 1) * c + slope,
              -2 * ((A - 1) + (A + 1) * c),        (A + 1) + (A - 1) * c - slope};
    case YFilterType::HighShelf:
      return {A * ((A + 1) + (A - 1) * c + slope), -2 * A * ((A - 1) + (A + 1) * c),
              A * ((A + 1) + (A - 1) * c - slope), (A + 1) - (A - 1) * c + slope,
              2 * ((A - 1) - (A + 1) * c),         (A + 1) - (A - 1) * c - slope};
    case YFilterType::LowPass:
      return {(1 - c) / 2, 1 - c, (1 - c) / 2, 1 + alpha, -2 * c, 1 - alpha};
    case YFilterType::HighPass:
      return {(1 + c) / 2, -(1 + c), (1 + c) / 2, 1 + alpha, -2 * c, 1 - alpha};
    case YFilterType::BandPass:
      return {alpha, 0, -alpha, 1 + alpha, -2 * c, 1 - alpha};
    case YFilterType::Notch:
      return {1, -2 * c, 1, 1 + alpha, -2 * c, 1 - alpha};
    case YFilterType::AllPass:
      return {1 - alpha, -2 * c, 1 + alpha, 1 + alpha, -2 * c, 1 - alpha};
    default:
      throw YException("Invalid filter type.", YErrorCode::InvalidArgument);
  }
}

}  // namespace

void DesignFilter(YIIRFilterDesign& design, YFilterType type, double gain, double frequency,
                  double sampleRate, double q) {
  design.type = type;
  design.frequency = frequency;
  design.sampleRate = sampleRate;
  design.q = q;
  const double angle = frequency * 2 * std::numbers::pi / sampleRate;

  const double decay = std::exp(-angle);
  // b1 is taken without a guard, so the high pass adds its own. Cosine, alpha and gain keep their
  // old values for these types.
  const auto setOnePole = [&](double b0, double b1) {
    design.b0 = b0 + kDenormalGuard;
    design.b1 = b1;
    design.b2 = 0;
    design.f1 = decay + kDenormalGuard;
    design.f2 = 0;
  };
  switch (type) {
    case YFilterType::OnePoleLowPass:
      // b0 and f1 add up to 1, so a constant signal keeps its level, apart from the tiny guards.
      return setOnePole(1 - decay, 0);
    case YFilterType::OnePoleHighPass:
      // The two weights are opposite, which cancels a constant signal; at half the sample rate the
      // gain is 1.
      return setOnePole((1 + decay) / 2, kDenormalGuard - (1 + decay) / 2);
    case YFilterType::OnePoleAllPass:
      // Just short of −1, so that silence doesn't decay into denormal numbers.
      return setOnePole(decay, -0.999999999999999);
    default:
      design.cosine = std::cos(angle);
      design.alpha = std::sin(angle) / (2 * q);
      design.gain = gain;
      // This is 10^(gain / 40): 12 dB give about 2, and a peak reaches the square of it, about 4.
      DesignBiquad(design, std::pow(10, gain * 0.5 * 0.05));
  }
}

void DesignBiquad(YIIRFilterDesign& design, double amplitude) {
  const auto [b0, b1, b2, a0, a1, a2] =
      CookbookBiquad(design.type, design.cosine, design.alpha, amplitude);
  design.b0 = b0 / a0 + kDenormalGuard;
  design.b1 = b1 / a0 + kDenormalGuard;
  design.b2 = b2 / a0 + kDenormalGuard;
  // The cookbook subtracts the feedback terms, while the section adds them, hence the changed
  // signs. Dividing by a0 lets the section do without that coefficient.
  design.f1 = -a1 / a0 + kDenormalGuard;
  design.f2 = -a2 / a0 + kDenormalGuard;
}
