/*
 * Splits stereo sound into bands with linear-phase filters, applied as spectra by overlap-add.
 * Split collects input and meanwhile plays what earlier blocks gave; each full block goes through
 * FilterBlock, so sound comes out kBlock frames late, on top of the filters' own delay. A filtered
 * block is twice as long as its input, and its second half is added to the first half of the next
 * one.
 */
#include "effect/linear_crossover.h"

#include <algorithm>
#include <cmath>

#include "dsp/finite.h"
#include "vector/array.h"

namespace {
constexpr int kTaps = 512;
}

LinearCrossover::LinearCrossover() {
  fft_.Prepare(2 * kBlock);
  // What holds nothing back is a single tap in the middle: a delay by half of a filter.
  delay_.Design(0, 1, kTaps);
  delay_.Complement();
  delay_.ComputeSpectrum();
  // Copies bring buffers of the right size along; later designs run on the audio thread.
  filters_.fill(delay_);
  lower_ = delay_;
}

void LinearCrossover::Design(const double (&frequencies)[kBands - 1], double sampleRate,
                             bool hybrid) {
  const auto design = [&](YCrossoverFilter& filter, int crossover, bool above) {
    const double frequency = frequencies[crossover];
    filter.Design(frequency, sampleRate, kTaps, hybrid ? frequency : -1);
    if (above) filter.Complement();
    filter.ComputeSpectrum();
  };
  // The bands between two cross-overs pass two filters, the outermost ones a filter and a delay.
  for (int band = 0; band < kBands; ++band) {
    const bool isHighest = band == kBands - 1;
    // Band 1, for example, keeps what is below frequencies[1], and lower_ then takes away what is
    // below frequencies[0]. The outermost bands get delay_ instead, which keeps them in time with
    // the others.
    design(filters_[band], isHighest ? band - 1 : band, isHighest);
    if (band > 0 && !isHighest) design(lower_, band - 1, true);
    filters_[band].AppendFilter(band > 0 && !isHighest ? lower_ : delay_);
  }
}

void LinearCrossover::Split(const double* left, const double* right, double* const* lanes,
                            int frames) {
  const double* inputs[2] = {left, right};
  for (int done = 0; done < frames;) {
    // A run ends at the block's end: with 10 places left, 256 frames begin with a run of 10, then
    // FilterBlock.
    const int run = std::min(frames - done, kBlock - filled_);
    for (int c = 0; c < 2; ++c) {
      Channel& channel = channels_[c];
      std::copy_n(inputs[c] + done, run, channel.input.data() + filled_);
      for (int band = 0; band < kBands; ++band) {
        const double* latest = channel.filtered[latest_][band].data() + filled_;
        const double* before = channel.filtered[1 - latest_][band].data() + kBlock + filled_;
        double* lane = lanes[2 * band + c] + done;
        VECTOR_INDEPENDENT
        for (int i = 0; i < run; ++i) lane[i] = latest[i] + before[i];
      }
    }
    done += run;
    filled_ += run;
    if (filled_ == kBlock) FilterBlock();
  }
}

void LinearCrossover::FilterBlock() {
  filled_ = 0;
  // The older result can be overwritten, since its second half has just been played to the end.
  latest_ = 1 - latest_;
  for (Channel& channel : channels_) {
    // The transform works in place, so this half still holds the last spectrum. It must be zero to
    // give the filters' tails room.
    std::fill_n(channel.input.data() + kBlock, kBlock, 0.0);
    fft_.Forward(channel.input.data());
    for (int band = 0; band < kBands; ++band) {
      filters_[band].Apply(channel.input.data(), channel.filtered[latest_][band].data());
    }
  }
}

void LinearCrossover::Reset() {
  // filled_ and latest_ can stay as they are: among zeros, any position in the block is as good as
  // another.
  for (Channel& channel : channels_) {
    channel.input.fill(0);
    for (Filtered& block : channel.filtered) {
      for (auto& samples : block) samples.fill(0);
    }
  }
}

void LinearCrossover::DropInvalid() {
  const auto check = [](auto& samples) {
    if (!YIsFinite(samples)) samples.fill(0);
  };
  for (Channel& channel : channels_) {
    check(channel.input);
    for (Filtered& block : channel.filtered) std::for_each(block.begin(), block.end(), check);
  }
}
