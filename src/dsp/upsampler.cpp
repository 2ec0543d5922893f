/*
 * Takes audio to a multiple of the host's rate and back. Setup chooses between a recursive low
 * pass and a short or long filter with spectrum, which all channels share, while each channel
 * keeps its own past and buffers. For each block Up returns the raised input, the caller writes
 * its result into the buffer from GetOutput, and Down brings that back to the host's rate. This
 * needs a factor of at least 2, as Setup drops the channels below that.
 */
#include "dsp/upsampler.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

#include "dsp/denormals.h"

namespace {

// 4 times 48000 is 192000 and stays with the short filter; 8 times 44100 is 352800 and takes the
// long one.
bool NeedsLongFilter(int32_t factor, double hostRate) {
  return factor * hostRate > 200000;
}

/// Writes a cascade as a sum: each section keeps its pair of poles and gets its share of the whole.
/// All of them must ring.
RateFilter MakeRateFilter(const YIIRFilterCascade<10>& cascade, int32_t factor) {
  using Complex = std::complex<double>;
  RateFilter filter;
  filter.factor = factor;
  for (int32_t k = 0; k < cascade.count; ++k) {
    const YIIRFilterDesign& own = cascade.sections[k];
    // The constant part of the sum: what each section tends to as z grows.
    filter.direct *= own.b2 / -own.f2;
    // The root is real only for a pair of complex poles; real poles would turn it into NaN.
    const Complex pole(own.f1 / 2, std::sqrt(-own.f2 - own.f1 * own.f1 / 4));
    const Complex z = 1.0 / pole;  // a delay of one sample, as the pole sees it
    Complex share = 2;             // for the other pole of the pair, too
    for (int32_t i = 0; i < cascade.count; ++i) {
      const YIIRFilterDesign& section = cascade.sections[i];
      share *= section.b0 + z * (section.b1 + z * section.b2);
      // At its own pole a section's denominator is zero, so only the factor of the other pole is
      // divided by. For the same reason no two sections may share a pole.
      share /= i == k ? 1.0 - z * std::conj(pole) : 1.0 - z * (section.f1 + z * section.f2);
    }
    // The poles advance by a whole host frame at once, so the feedback is computed once per frame
    // instead of `factor` times.
    const Complex step = std::pow(pole, factor);
    filter.f1[k] = 2 * step.real();
    filter.f2[k] = -std::norm(step);
    // Round i covers the samples i, i + factor, i + 2 * factor and so on of the impulse response;
    // multiplying by the pole moves on to the next one.
    for (int32_t i = 0; i < factor; ++i, share *= pole) {
      filter.shares[i].now[k] = share.real();
      filter.shares[i].before[k] = -(share * std::conj(step)).real();
    }
  }
  return filter;
}

}  // namespace

void DesignButterworthLowPass(YIIRFilterCascade<10>& cascade, double cutoff, double sampleRate,
                              int32_t sections) {
  cascade.count = std::clamp(sections, 1, 10);
  for (int32_t i = 0; i < cascade.count; ++i) {
    // The most resonant section comes first.
    const double angle = (2 * (cascade.count - i) - 1) * std::numbers::pi / (4 * cascade.count);
    DesignFilter(cascade.sections[i], YFilterType::LowPass, 0, cutoff, sampleRate,
                 1 / (2 * std::cos(angle)));
  }
}

int32_t YUpsampler::GetLatency(int32_t factor, bool highQuality, double hostRate) {
  if (factor < 2 || !highQuality) return 0;
  // Twice the block that a filter collects and half of its taps.
  return NeedsLongFilter(factor, hostRate) ? 2 * (2048 + 1024) : 2 * (512 + 256);
}

// Returns whether the sound goes on unbroken: with the same factor, rate and quality, filters and
// pasts are kept. Below a factor of 2 quality makes no difference.
bool YUpsampler::Setup(int32_t factor, bool highQuality, double hostRate, int32_t channels,
                       int32_t largestBlock) {
  const bool goesOn =
      factor == factor_ && hostRate == hostRate_ && (factor < 2 || highQuality == highQuality_);
  factor_ = factor;
  highQuality_ = highQuality;
  hostRate_ = hostRate;
  if (factor < 2) {
    channels_.clear();
    return goesOn;
  }
  channels_.resize(channels);
  for (Channel& channel : channels_) {
    channel.input.resize(largestBlock * factor);
    channel.output.resize(largestBlock * factor);
    // Done even when the sound goes on, so that one invalid value doesn't stay in the feedback for
    // good.
    channel.DropInvalid();
  }
  if (goesOn) return true;

  Reset();
  const double rate = factor * hostRate;
  long_ = NeedsLongFilter(factor, hostRate);
  if (!highQuality) {
    // 20 kHz at the rate of a CD.
    YIIRFilterCascade<10> cascade;
    DesignButterworthLowPass(cascade, hostRate * (20000.0 / 44100.0), rate, 10);
    recursive_ = MakeRateFilter(cascade, factor);
  } else if (long_) {
    // Just below half the host's rate, the highest frequency it can carry: 23520 Hz at 48000.
    longFilter_.Design(hostRate * 0.49, rate, YLongOversamplingFilter::kMaxTaps);
    longFilter_.ComputeSpectrum(factor);
  } else {
    short_.Design(hostRate * 0.49, rate, YShortOversamplingFilter::kMaxTaps);
    short_.ComputeSpectrum(factor);
  }
  return false;
}

void YUpsampler::Reset() {
  for (Channel& channel : channels_) channel.ForgetSound();
}

void YUpsampler::Channel::ForgetSound() {
  upRecursive = downRecursive = {};
  upShort.Reset();
  downShort.Reset();
  upLong.Reset();
  downLong.Reset();
}

void YUpsampler::Channel::DropInvalid() {
  for (RateFilterPast* past : {&upRecursive, &downRecursive}) {
    if (!YIsFinite(past->first) || !YIsFinite(past->second)) *past = {};
  }
  for (auto* queues : {&upShort, &downShort}) queues->DropInvalid();
  for (auto* queues : {&upLong, &downLong}) queues->DropInvalid();
}

// Returns the channel's own buffer with frames * factor_ samples, which the next call for this
// channel overwrites.
float* YUpsampler::Up(int32_t channel, const float* src, int32_t frames) {
  Channel& state = channels_[channel];
  const int32_t length = frames * factor_;
  if (static_cast<size_t>(length) > state.input.size()) state.input.resize(length);
  float* data = state.input.data();
  if (!highQuality_) {
    sFilterUp(&recursive_, &state.upRecursive, src, data, frames, double{kDenormalGuard});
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
  // Cleared, so that callers can add to it.
  std::fill_n(output.begin(), length, 0.0f);
  return output.data();
}

// Reads what was written to the buffer from GetOutput, which has to be called before with at least
// as many frames, as nothing grows here.
void YUpsampler::Down(int32_t channel, float* dst, int32_t frames) {
  Channel& state = channels_[channel];
  float* data = state.output.data();
  if (!highQuality_) {
    sFilterDown(&recursive_, &state.downRecursive, data, dst, frames, double{kDenormalGuard});
  } else if (long_) {
    longFilter_.Down(state.downLong, data, dst, frames);
  } else {
    short_.Down(state.downShort, data, dst, frames);
  }
}
