/*
 * Splits stereo sound into bands whose cross-over frequencies can move while it plays. While sound
 * runs, `Design` only records targets and a countdown; `Split` spends that countdown, redesigning
 * the sections before each short run of frames it filters. Before the first `Split`, or after a
 * `Reset`, the frequencies jump to their targets instead.
 */
#include "effect/analog_crossover.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "dsp/denormals.h"
#include "dsp/filter_design.h"
#include "dsp/finite.h"

namespace {

constexpr double kGlideTime = 0.02;
constexpr int kStep = 8;  // frames that pass between two designs of the filters

}  // namespace

void AnalogCrossover::Design(const double (&frequencies)[kBands - 1], double sampleRate) {
  sampleRate_ = sampleRate;
  std::ranges::copy(frequencies, targets_);
  rest_ = static_cast<int>(kGlideTime * sampleRate);
  if (isSilent_) Glide(rest_);
}

void AnalogCrossover::Glide(int frames) {
  const double part = static_cast<double>(frames) / rest_;
  for (int i = 0; i < kBands - 1; ++i) {
    // Steps are even in pitch: from 100 to 400 Hz with 16 frames left, 8 frames multiply by 4^0.5
    // and give 200.
    frequencies_[i] *= std::pow(targets_[i] / frequencies_[i], part);
  }
  rest_ = std::max(rest_ - frames, 0);
  // The last step may exceed the rest: 8 frames with 4 left make `part` 2, which overshoots.
  // Copying the targets replaces that result.
  if (rest_ == 0) std::ranges::copy(targets_, frequencies_);
  DesignSections();
}

void AnalogCrossover::DesignSections() {
  YIIRFilterDesign lowPasses[kBands - 1], allPasses[kBands - 1];
  for (int i = 0; i < kBands - 1; ++i) {
    DesignFilter(lowPasses[i], YFilterType::LowPass, 0, frequencies_[i], sampleRate_,
                 kButterworthQ);
    DesignFilter(allPasses[i], YFilterType::AllPass, 0, frequencies_[i], sampleRate_,
                 kButterworthQ);
  }
  for (int i = 0; i < BandSplitter::kSections; ++i) {
    const auto set = [&](int firstLane, const YIIRFilterDesign& design) {
      BandSplitter::Section& section = splitter_.sections[i];
      // Left and right share one design; lanes 0 and 1 take the low-pass, 2 and 3 the all-pass.
      for (const int lane : {firstLane, firstLane + 1}) {
        section.b0[lane] = design.b0;
        section.b1[lane] = design.b1;
        section.b2[lane] = design.b2;
        section.f1[lane] = design.f1;
        section.f2[lane] = design.f2;
      }
    };
    set(0, lowPasses[BandSplitter::kLowPasses[i]]);
    set(2, allPasses[BandSplitter::kAllPasses[i]]);
  }
}

void AnalogCrossover::Reset() {
  std::fill(std::begin(splitter_.pasts), std::end(splitter_.pasts), BandSplitter::Past());
  isSilent_ = true;
  if (rest_ > 0) Glide(rest_);
}

void AnalogCrossover::DropInvalid() {
  // What enters the first section comes out of the last one in the same sample.
  if (!YIsFinite(std::end(splitter_.pasts)[-1].last)) Reset();
}

void AnalogCrossover::Split(const double* left, const double* right, double* const* lanes,
                            int frames) {
  isSilent_ = false;
  for (int done = 0, part; done < frames; done += part) {
    // Once the glide is over, the coefficients stay put, so the remaining frames pass in one run.
    part = rest_ > 0 ? std::min(kStep, frames - done) : frames - done;
    if (rest_ > 0) Glide(part);
    double* outputs[2 * kBands];
    for (int i = 0; i < 2 * kBands; ++i) outputs[i] = lanes[i] + done;
    dSplitStereo(&splitter_, left + done, right + done, outputs, part, double(kDenormalGuard));
  }
}
