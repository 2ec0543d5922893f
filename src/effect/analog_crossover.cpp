#include "effect/analog_crossover.h"

#include <algorithm>
#include <iterator>

#include "dsp/denormals.h"
#include "dsp/filter_design.h"

void AnalogCrossover::Design(const double (&frequencies)[kBands - 1], double sampleRate) {
  for (int band = 0; band < kBands; ++band) {
    int used = 0;
    const auto add = [&](YFilterType type, int crossover) {
      YIIRFilterDesign design;
      DesignFilter(design, type, 0, frequencies[crossover], sampleRate, kButterworthQ);
      BandSplitter::Section& section = splitter_.sections[used++];
      for (const int lane : {2 * band, 2 * band + 1}) {
        section.b0[lane] = design.b0;
        section.b1[lane] = design.b1;
        section.b2[lane] = design.b2;
        section.f1[lane] = design.f1;
        section.f2[lane] = design.f2;
      }
    };
    // Band b is what the cross-overs from b on let through below them and cross-over b − 1 above
    // it. The cross-overs further down only turn the phase as they do for the bands next to them.
    for (int crossover = 0; crossover < band - 1; ++crossover) add(YFilterAllPass, crossover);
    if (band > 0) {
      add(YFilterHighPass, band - 1);
      add(YFilterHighPass, band - 1);
    }
    for (int crossover = band; crossover < kBands - 1; ++crossover) {
      add(YFilterLowPass, crossover);
      add(YFilterLowPass, crossover);
    }
  }
}

void AnalogCrossover::Reset() {
  for (BandSplitter::Section& section : splitter_.sections) {
    std::fill(std::begin(section.d0), std::end(section.d0), 0.0);
    std::fill(std::begin(section.d1), std::end(section.d1), 0.0);
  }
}

void AnalogCrossover::Split(const double* left, const double* right, double* const* lanes,
                            int frames) {
  dSplitStereo(&splitter_, left, right, lanes, frames, double(kDenormalGuard));
}
