// Designs single recursive sections from a type, a frequency, a gain and a quality factor, and
// keeps them as cascades. A design holds no sound: iir_filter.h runs it.
#pragma once

#include <array>
#include <cstdint>
#include <numbers>

enum class YFilterType : int32_t {
  Peaking,
  LowShelf,
  HighShelf,
  LowPass,
  HighPass,
  OnePoleLowPass,
  OnePoleHighPass,
  BandPass,
  Notch,
  AllPass,
  OnePoleAllPass,
};

/// The quality factor of a second-order Butterworth filter.
inline constexpr double kButterworthQ = 1 / std::numbers::sqrt2;

/// One section: y[n] = b0·x[n] + b1·x[n−1] + b2·x[n−2] + f1·y[n−1] + f2·y[n−2].
struct YIIRFilterDesign {
  double cosine = 1;  // of the frequency's angle per sample
  double alpha = 0;   // its sine divided by 2q
  YFilterType type = YFilterType::Peaking;
  double gain = 0;  // in decibels
  double frequency = 0;
  double sampleRate = 0;
  double q = 0;
  double b0 = 1;
  double b1 = 0;
  double b2 = 0;
  double f1 = 0;
  double f2 = 0;
};

/// Designs a section of any type. The one-pole types have no gain and no quality factor.
void DesignFilter(YIIRFilterDesign& design, YFilterType type, double gain, double frequency,
                  double sampleRate, double q);

/// Computes the coefficients from the design's type, cosine and alpha and from the gain as a factor
/// whose fourth power is the gain in power. Not for the one-pole types: "Invalid filter type.".
void DesignBiquad(YIIRFilterDesign& design, double amplitude);

/// Sections that follow each other.
template <int kCapacity>
struct YIIRFilterCascade {
  std::array<YIIRFilterDesign, kCapacity> sections;
  int count = 0;  // how many of them are in use
};
