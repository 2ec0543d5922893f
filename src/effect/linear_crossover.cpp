#include "effect/linear_crossover.h"

#include <algorithm>
#include <cmath>

#include "dsp/denormals.h"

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
    design(filters_[band], isHighest ? band - 1 : band, isHighest);
    if (band > 0 && !isHighest) design(lower_, band - 1, true);
    filters_[band].AppendFilter(band > 0 && !isHighest ? lower_ : delay_);
  }
}

void LinearCrossover::Split(const double* left, const double* right, double* const* lanes,
                            int frames) {
  const double* inputs[2] = {left, right};
  for (int done = 0; done < frames;) {
    const int run = std::min(frames - done, kBlock - filled_);
    for (int c = 0; c < 2; ++c) {
      Channel& channel = channels_[c];
      std::copy_n(inputs[c] + done, run, channel.input.data() + filled_);
      for (int band = 0; band < kBands; ++band) {
        std::copy_n(channel.output[band].data() + filled_, run, lanes[2 * band + c] + done);
      }
    }
    done += run;
    filled_ += run;
    if (filled_ < kBlock) continue;
    filled_ = 0;
    for (Channel& channel : channels_) FilterBlock(channel);
  }
}

void LinearCrossover::FilterBlock(Channel& channel) {
  alignas(32) double spectrum[2 * kBlock];
  alignas(32) double filtered[2 * kBlock];
  std::fill(std::copy(channel.input.begin(), channel.input.end(), spectrum), std::end(spectrum),
            0.0);
  fft_.Forward(spectrum);
  for (double& value : spectrum) value += kDenormalGuard;
  for (int band = 0; band < kBands; ++band) {
    filters_[band].Apply(spectrum, filtered);
    for (int i = 0; i < kBlock; ++i) {
      channel.output[band][i] = filtered[i] + channel.overlap[band][i];
      channel.overlap[band][i] = filtered[kBlock + i];
    }
  }
}

void LinearCrossover::DropInvalid() {
  const auto isInvalid = [](const auto& samples) {
    return std::any_of(samples.begin(), samples.end(),
                       [](double sample) { return !std::isfinite(sample); });
  };
  for (Channel& channel : channels_) {
    bool invalid = isInvalid(channel.input);
    for (int band = 0; band < kBands; ++band) {
      invalid = invalid || isInvalid(channel.output[band]) || isInvalid(channel.overlap[band]);
    }
    if (invalid) channel = {};
  }
}
