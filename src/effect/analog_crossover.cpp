#include "effect/analog_crossover.h"

#include <algorithm>
#include <iterator>

#include "dsp/denormals.h"
#include "dsp/filter_design.h"
#include "dsp/finite.h"

void AnalogCrossover::Design(const double (&frequencies)[kBands - 1], double sampleRate) {
  for (int i = 0; i < BandSplitter::kSections; ++i) {
    BandSplitter::Section& section = splitter_.sections[i];
    const auto set = [&](int firstLane, YFilterType type, int crossover) {
      YIIRFilterDesign design;
      DesignFilter(design, type, 0, frequencies[crossover], sampleRate, kButterworthQ);
      for (const int lane : {firstLane, firstLane + 1}) {
        section.b0[lane] = design.b0;
        section.b1[lane] = design.b1;
        section.b2[lane] = design.b2;
        section.f1[lane] = design.f1;
        section.f2[lane] = design.f2;
      }
    };
    set(0, YFilterType::LowPass, BandSplitter::kLowPasses[i]);
    set(2, YFilterType::AllPass, BandSplitter::kAllPasses[i]);
  }
}

void AnalogCrossover::Reset() {
  std::fill(std::begin(splitter_.pasts), std::end(splitter_.pasts), BandSplitter::Past());
}

void AnalogCrossover::DropInvalid() {
  // What enters the first section comes out of the last one in the same sample.
  if (!YIsFinite(std::end(splitter_.pasts)[-1].last)) Reset();
}

void AnalogCrossover::Split(const double* left, const double* right, double* const* lanes,
                            int frames) {
  dSplitStereo(&splitter_, left, right, lanes, frames, double(kDenormalGuard));
}
