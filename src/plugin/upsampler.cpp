/*
 * Raises each channel to a multiple of the host's rate and brings it back down. Setup chooses one
 * of three filters and shares its design among the channels, which keep only their own filter
 * state and buffers. For each block, Up fills and returns a channel's input buffer, the caller
 * writes its result into the one from GetOutput, and Down filters that and thins it out. GetOutput
 * has to precede Down, which doesn't check the buffer's size.
 */
#include "plugin/upsampler.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

bool NeedsLongFilter(int32_t factor, double hostRate) {
  // 4 * 48000 = 192000 stays with the short filter, 4 * 96000 = 384000 takes the long one.
  return factor * hostRate > 200000;
}

/// Spreads the samples out with zeros between them. The low-pass that follows takes the level away
/// that the factor puts in.
void ZeroStuff(const float* src, int32_t frames, float* dst, int32_t factor) {
  std::fill_n(dst, frames * factor, 0.0f);
  const float gain = static_cast<float>(factor);
  for (int32_t i = 0; i < frames; ++i) dst[i * factor] = src[i] * gain;
}

}  // namespace

void DesignButterworthLowPass(YIIRFilterCascade<10>& cascade, double cutoff, double sampleRate,
                              int32_t sections) {
  // At least one section, since the angle below is divided by the count.
  cascade.count = std::clamp(sections, 1, 10);
  for (int32_t i = 0; i < cascade.count; ++i) {
    // The most resonant section comes first.
    const double angle = (2 * (cascade.count - i) - 1) * std::numbers::pi / (4 * cascade.count);
    // With ten sections, the angle falls from 19π/40 to π/40, and the Q from about 6.4 to 0.5.
    DesignFilter(cascade.sections[i], YFilterLowPass, 0, cutoff, sampleRate,
                 1 / (2 * std::cos(angle)));
  }
}

// Counted at the higher rate: 1536 samples at factor 4 are 384 of the host's. The recursive filter
// counts as no delay.
int32_t YUpsampler::GetLatency(int32_t factor, bool highQuality, double hostRate) {
  if (factor < 2 || !highQuality) return 0;
  // Twice the block that a filter collects and half of its taps.
  return NeedsLongFilter(factor, hostRate) ? 2 * (2048 + 1024) : 2 * (512 + 256);
}

// Below a factor of 2 no channels are left, so Up, GetOutput and Down must not be called then.
void YUpsampler::Setup(int32_t factor, bool highQuality, double hostRate, int32_t channels,
                       int32_t largestBlock) {
  factor_ = factor;
  highQuality_ = highQuality;
  if (factor < 2) {
    channels_.clear();
    return;
  }
  const double rate = factor * hostRate;
  long_ = NeedsLongFilter(factor, hostRate);
  if (!highQuality) {
    // 20 kHz at the rate of a CD.
    DesignButterworthLowPass(design_, hostRate * (20000.0 / 44100.0), rate, 10);
  } else if (long_) {
    longFilter_.Design(hostRate * 0.49, rate, YLongOversamplingFilter::kMaxTaps);
    longFilter_.ComputeSpectrum(factor);
  } else {
    short_.Design(hostRate * 0.49, rate, YShortOversamplingFilter::kMaxTaps);
    short_.ComputeSpectrum(factor);
  }

  channels_.resize(channels);
  for (Channel& channel : channels_) {
    channel.input.assign(largestBlock * factor, 0);
    channel.output.assign(largestBlock * factor, 0);
    channel.upShort.Reset();
    channel.upLong.Reset();
    for (YIIRFilter<float>* filter : {&channel.upIIR, &channel.downIIR}) {
      // The first sample allocates the filter's memory, so that no block has to.
      float sample = 0;
      if (!highQuality) filter->Process(design_, &sample, &sample, 1);
      filter->Free();
    }
  }
}

float* YUpsampler::Up(int32_t channel, const float* src, int32_t frames) {
  Channel& state = channels_[channel];
  const int32_t length = frames * factor_;
  if (static_cast<size_t>(length) > state.input.size()) state.input.resize(length);
  // Fetched only after the resize, which may move the samples.
  float* data = state.input.data();
  if (!highQuality_) {
    ZeroStuff(src, frames, data, factor_);
    state.upIIR.Process(design_, data, data, length);
  } else if (long_) {
    longFilter_.Up(state.upLong, src, data, frames);
  } else {
    short_.Up(state.upShort, src, data, frames);
  }
  return data;
}

float* YUpsampler::GetOutput(int32_t channel, int32_t frames) {
  std::vector<float>& output = channels_[channel].output;
  const auto length = static_cast<size_t>(frames) * factor_;
  if (length > output.size()) output.resize(length);
  // What the caller doesn't write stays silent, instead of repeating the previous block.
  std::fill_n(output.begin(), length, 0.0f);
  return output.data();
}

void YUpsampler::Down(int32_t channel, float* dst, int32_t frames) {
  Channel& state = channels_[channel];
  float* data = state.output.data();
  if (!highQuality_) {
    state.downIIR.Process(design_, data, data, frames * factor_);
    // At factor 4, samples 0, 4, 8 and so on remain. The filter must come first, or higher
    // frequencies would fold back into the audible range.
    for (int32_t i = 0; i < frames; ++i) dst[i] = data[i * factor_];
  } else if (long_) {
    longFilter_.Down(state.downLong, data, dst, frames);
  } else {
    short_.Down(state.downShort, data, dst, frames);
  }
}
