/*
 * Checks filter designs by their response, the running filter against a simple loop, and signal
 * windows by their values at a few places. DesignFilter fills in the coefficients of a section,
 * from which Decibels computes the level directly, without filtering. YIIRFilter runs a cascade of
 * such sections and keeps its memory between calls until Free. Build makes a window anew, along
 * with its sum and energy.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "dsp/filter_design.h"
#include "dsp/iir_filter.h"
#include "dsp/signal_window.h"
#include "support/printers.h"

namespace {

// z stands for a delay of one sample. f1 and f2 are subtracted in the denominator because the
// filter adds them to its output; with the opposite sign convention the poles would be wrong.
double Decibels(const YIIRFilterDesign& design, double frequency) {
  const std::complex<double> z =
      std::polar(1.0, -2 * std::numbers::pi * frequency / design.sampleRate);
  return 20 * std::log10(std::abs((design.b0 + z * (design.b1 + z * design.b2)) /
                                  (1.0 - z * (design.f1 + z * design.f2))));
}

TEST(FilterDesign, HasTheResponseOfItsType) {
  struct Case {
    YFilterType type;
    double q, low, centre, high;  // expected decibels at 20 Hz, 1 kHz and 20 kHz; −200: far below
  };
  // Not a level to be reached but a mark for "below -20 dB". A single pole at 1 kHz still lets
  // through 20 / 1000 at 20 Hz, which is -34 dB.
  const double none = -200;
  for (const auto& [type, q, low, centre, high] : std::initializer_list<Case>{
           {YFilterType::Peaking, 1, 0, 6, 0},
           {YFilterType::LowShelf, kButterworthQ, 6, 3, 0},
           {YFilterType::HighShelf, kButterworthQ, 0, 3, 6},
           {YFilterType::LowPass, kButterworthQ, 0, -3.01, none},
           {YFilterType::HighPass, kButterworthQ, none, -3.01, 0},
           {YFilterType::BandPass, 1, none, 0, none},
           {YFilterType::Notch, 1, 0, none, 0},
           {YFilterType::AllPass, 1, 0, 0, 0},
           {YFilterType::OnePoleLowPass, 0, 0, -3.01, none},
           {YFilterType::OnePoleHighPass, 0, none, -3.01, 0},
           {YFilterType::OnePoleAllPass, 0, 0, 0, 0},
       }) {
    SCOPED_TRACE(static_cast<int>(type));
    YIIRFilterDesign design;
    DesignFilter(design, type, 6, 1000, 48000, q);
    const double expected[] = {low, centre, high}, frequencies[] = {20, 1000, 20000};
    for (int i = 0; i < 3; ++i) {
      const double level = Decibels(design, frequencies[i]);
      if (expected[i] == none) {
        EXPECT_LT(level, -20) << frequencies[i];
      } else {
        EXPECT_NEAR(level, expected[i], 0.35) << frequencies[i];
      }
    }
  }
}

TEST(FilterDesign, RefusesUnknownTypes) {
  YIIRFilterDesign design;
  EXPECT_EQ(MessageOf([&] { DesignFilter(design, YFilterType(11), 0, 1000, 48000, 1); }),
            "Invalid filter type.");
  // The design has to be a valid one first: DesignBiquad takes the type from it and refuses those
  // with one pole.
  DesignFilter(design, YFilterType::OnePoleLowPass, 0, 1000, 48000, 1);
  EXPECT_EQ(MessageOf([&] { DesignBiquad(design, 1); }), "Invalid filter type.");
}

template <class T>
class IIRFilter : public testing::Test {};
using Widths = testing::Types<float, double>;
TYPED_TEST_SUITE(IIRFilter, Widths);

// Against a plain loop that knows nothing of blocks, with new coefficients on the way.
TYPED_TEST(IIRFilter, KeepsItsMemoryAcrossBlocksAndDesigns) {
  YIIRFilterCascade<10> cascade;
  cascade.count = 3;
  YIIRFilter<TypeParam> filter;
  double memory[3][2] = {};
  int time = 0;
  // The blocks start at 0, 1, 501, 504 and 2004. As the design is chosen at the start of a block,
  // the last one is the first to get 3000 Hz, with the memory of the old design still in use.
  for (const int length : {1, 500, 3, 1500, 2092}) {
    for (int k = 0; k < 3; ++k) {
      const double frequency = time < 1000 ? 500 : 3000;
      DesignFilter(cascade.sections[k], YFilterType::LowPass, 0, frequency * (k + 1), 48000, 1);
    }
    std::vector<TypeParam> block(length);
    std::vector<double> expected(length);
    for (int i = 0; i < length; ++i, ++time) {
      // The assignment yields the value as rounded to TypeParam, so the loop starts from the same
      // input as the filter, even with floats.
      double value = block[i] = std::sin(0.01 * time) + 0.5 * std::sin(1.1 * time);
      for (int k = 0; k < 3; ++k) {
        const YIIRFilterDesign& d = cascade.sections[k];
        const double output = d.b0 * value + memory[k][0];
        // The order matters: the output needs the old first memory, and the first memory needs the
        // old second one, which is overwritten last.
        memory[k][0] = d.b1 * value + d.f1 * output + memory[k][1];
        memory[k][1] = d.b2 * value + d.f2 * output;
        value = output;
      }
      expected[i] = value;
    }
    filter.Process(cascade, block.data(), block.data(), length);
    for (int i = 0; i < length; ++i) ASSERT_NEAR(block[i], expected[i], 1e-6);
  }

  filter.Free();
  TypeParam silence[4] = {};
  filter.Process(cascade, silence, silence, 4);
  // After Free the ringing of the sines must be gone. What remains isn't exactly 0, since the
  // filter brings in a tiny positive amount of its own.
  EXPECT_LT(silence[3], 1e-14);
  EXPECT_GT(silence[3], 0);
}

TEST(SignalWindow, HasItsShape) {
  struct Case {
    YWindowType type;
    double first, quarter, middle, last;
  };
  const double sinc = std::sin(1.0);
  for (const auto& [type, first, quarter, middle, last] : std::initializer_list<Case>{
           {YWindowType::Rectangular, 1, 1, 1, 1},
           {YWindowType::Hamming, 0.0767, 0.53836, 1, 0.0767},
           {YWindowType::Hann, 0, 0.5, 1, 0},
           {YWindowType::Blackman, 0, 0.34, 1, 0},
           {YWindowType::Cosine, 0, std::sqrt(0.5), 1, 0},
           {YWindowType::Lanczos, sinc, std::sin(0.5) / 0.5, 1, sinc},
           {YWindowType::Bartlett, 0, 0.5, 1, 0},
           {YWindowType::Gauss, std::exp(-3.125), std::exp(-0.78125), 1, std::exp(-3.125)},
       }) {
    SCOPED_TRACE(static_cast<int>(type));
    YSignalWindow<float> window;
    // An odd length puts the peak on a sample, 512, with 256 half way up to it. Blackman has 0.42
    // - 0.08 = 0.34 there, and the Gauss curve is exp(-(2.5u)² / 2) with u = 0.5.
    window.Build(1025, type);
    EXPECT_NEAR(window.Values()[0], first, 1e-4);
    EXPECT_NEAR(window.Values()[256], quarter, 1e-4);
    EXPECT_NEAR(window.Values()[512], middle, 1e-4);
    EXPECT_NEAR(window.Values()[1024], last, 1e-4);
    double sum = 0, energy = 0;
    for (int i = 0; i < 1025; ++i) {
      sum += window.Values()[i];
      energy += window.Values()[i] * window.Values()[i];
    }
    EXPECT_NEAR(window.Sum(), sum, 1e-2);
    EXPECT_NEAR(window.Energy(), energy, 1e-2);
  }
}

TEST(SignalWindow, KaiserIsAsWideAsItHasPlaces) {
  YSignalWindow<double> window;
  window.Build(512, YWindowType::Kaiser);
  // This is the usual Kaiser formula for an attenuation of 170 dB, with a beta of about 17.8. The
  // peak lies at 256, half the length, so the window lacks the sample that would mirror the first.
  EXPECT_NEAR(window.Values()[0], 1 / BesselI0(0.1102 * (170 - 8.7)), 1e-15);
  EXPECT_EQ(window.Values()[256], 1);
  EXPECT_NEAR(window.Values()[255], window.Values()[257], 1e-12);
  // Below 21 dB beta is 0, which makes the window rectangular with a sum equal to its length.
  window.kaiserAttenuation = 10;
  window.Build(512, YWindowType::Kaiser);
  EXPECT_EQ(window.Sum(), 512);
}

TEST(SignalWindow, HandlesOddRequests) {
  YSignalWindow<double> window;
  for (const YWindowType type : {YWindowType::Hann, YWindowType::Blackman, YWindowType::Bartlett}) {
    // Two places would both be ends, where these shapes are 0. The window is 1 in both instead, so
    // its sum can still be divided by.
    window.Build(2, type);
    EXPECT_EQ(window.Sum(), 2);
  }
  EXPECT_EQ(MessageOf([&] { window.Build(8, YWindowType(9)); }), "Unknown signal window type.");
  // The unknown type is refused before the window changes, so the last one built is still there.
  EXPECT_EQ(window.Length(), 2);
  window.Build(-1, YWindowType::Hann);
  EXPECT_EQ(window.Length(), 0);
}

}  // namespace
