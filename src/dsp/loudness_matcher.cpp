#include "dsp/loudness_matcher.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "vector/array.h"

namespace {

constexpr double kUsualPower = 0.05;
constexpr double kSilence = 1e-10;
constexpr double kMostGain = 15.85;  // 24 dB, which is as far as users turn a gain

/// What the music before a new sound counts. With more, the gain would follow too slowly where it
/// was guessed wrong.
constexpr double kWeightBefore = 0.03;

/// How the ear weighs frequencies: a shelf for the head in front of the sound, and a high-pass.
void DesignKWeighting(YIIRFilterCascade<2>& cascade, double sampleRate) {
  cascade.count = 2;
  DesignFilter(cascade.sections[0], YFilterType::HighShelf, 4, 1501.5, sampleRate, 0.7072);
  YIIRFilterDesign& highPass = cascade.sections[1];
  DesignFilter(highPass, YFilterType::HighPass, 0, 38.05, sampleRate, 0.5);
  const double gain = std::pow(10, 0.00216);
  highPass.b0 *= gain;
  highPass.b1 *= gain;
  highPass.b2 *= gain;
}

/// Added up in double precision: after a loud passage nothing of it may remain.
double Sum(const float* values, int32_t count) {
  double sums[4] = {0, 0, 0, 0};
  int32_t i = 0;
  for (; i + 4 <= count; i += 4) {
    for (int lane = 0; lane < 4; ++lane) sums[lane] += values[i + lane];
  }
  for (; i < count; ++i) sums[0] += values[i];
  return sums[0] + sums[1] + sums[2] + sums[3];
}

}  // namespace

void YMovingMean::SetLength(int32_t length) {
  ring_.assign(std::max(length, 1), 0);
  next_ = 0;
  sum_ = 0;
  scale_ = 1;
}

void YMovingMean::Push(const float* values, int32_t count) {
  const auto length = static_cast<int32_t>(ring_.size());
  if (count > length) {
    values += count - length;
    count = length;
  }
  while (count > 0) {
    const int32_t run = std::min(count, length - next_);
    float* place = ring_.data() + next_;
    const double before = Sum(place, run);
    ScaleArray(place, values, run, static_cast<float>(1 / scale_));
    sum_ += Sum(place, run) - before;
    values += run;
    count -= run;
    next_ += run;
    if (next_ == length) {
      next_ = 0;
      // What rounding has left over would grow for as long as the stream runs.
      sum_ = Sum(ring_.data(), length);
    }
  }
}

void YMovingMean::Scale(double factor) {
  scale_ *= factor;
  if (scale_ > 1e-4 && scale_ < 1e4) return;  // further out, the ring would leave a float's range
  for (float& value : ring_) value = static_cast<float>(value * scale_);
  sum_ = Sum(ring_.data(), static_cast<int32_t>(ring_.size()));
  scale_ = 1;
}

void YLoudnessMatcher::Setup(double sampleRate, int32_t channels, int32_t mostDelay,
                             int32_t largestBlock, double windowSeconds) {
  Grow(largestBlock);
  userGain_.Grow(mostDelay, largestBlock);
  const Stream stream{sampleRate, channels, mostDelay, windowSeconds};
  const bool isValid = inputPower_.IsValid() && outputPower_.IsValid();
  if (stream == stream_ && isValid) return;
  stream_ = stream;
  DesignKWeighting(weighting_, sampleRate);
  guard_.Setup(sampleRate, windowSeconds);
  if (isValid) {
    Clear();
  } else {
    Reset();
  }
}

void YLoudnessMatcher::Turn(bool on) {
  if (!IsGuarded()) louder_ = 0;  // compares with what was heard without matching
  if (std::exchange(isOn_, on) != on) Clear();
}

void YLoudnessMatcher::Clear() {
  inputPower_.SetLength(GetWindowLength());
  outputPower_.SetLength(GetWindowLength());
  unsettled_ = GetWindowLength();
  glide_ = rest_ = GetGlideLength();
  deaf_ = inputDelay_;
  for (int32_t i = 0; i < std::min(stream_.channels, kChannels); ++i) {
    Channel& channel = channels_[i];
    channel.inputDelay.SetDelay(stream_.mostDelay);
    channel.inputDelay.SetDelay(inputDelay_);
    channel.inputDelay.Clear();
    for (YIIRFilter<float>* filter : {&channel.inputFilter, &channel.outputFilter}) {
      // The first sample allocates the filter's memory, so that no block has to.
      float sample = 0;
      filter->Process(weighting_, &sample, &sample, 1);
      filter->Free();
    }
  }
  measuredGain_ = 0;
  whole_ = present_ = {};
  // What has held the last sample down goes on from there. What has raised it would meet a gain of
  // the user that rises.
  gain_ *= std::min(userGain_.Settle(), 1.0);
  warmUp_ = static_cast<int32_t>(stream_.sampleRate * 2);
}

void YLoudnessMatcher::Reset() {
  Clear();
  partFade_.Skip();
  guard_.Forget();
  gain_ = isOn_ ? 0 : 1;
  glide_ = rest_ = deaf_ = 0;
}

void YLoudnessMatcher::SetDelay(int32_t samples, int32_t outputDelay) {
  outputDelay_ = outputDelay;
  // It comes first in the effect, and what lies before that takes as long as what lies behind.
  userGain_.SetDelay(samples - outputDelay);
  if (std::exchange(inputDelay_, samples) == samples) return;
  for (int32_t i = 0; i < std::min(stream_.channels, kChannels); ++i) {
    channels_[i].inputDelay.SetDelay(samples);
  }
  ForgetSound();
}

void YLoudnessMatcher::ForgetSound() {
  for (Channel& channel : channels_) channel.inputDelay.Clear();
  guard_.Forget();
  startsFromSilence_ = true;
}

void YLoudnessMatcher::Grow(int32_t frames) {
  if (static_cast<size_t>(frames) <= power_.size()) return;
  power_.resize(frames);
  buffer_.resize(frames);
  guard_.Grow(frames);
}

void YLoudnessMatcher::AddPower(YIIRFilter<float>& filter, const float* src, int32_t frames) {
  float* weighted = buffer_.data();
  filter.Process(weighting_, src, weighted, frames);
  for (int32_t i = 0; i < frames; ++i) power_[i] += weighted[i] * weighted[i];
}

void YLoudnessMatcher::MeasureInput(const float* const* inputs, int32_t channels, int32_t frames) {
  const int32_t measured = std::min(channels, kChannels);
  if (CanBeLouder()) {
    guard_.Hear(inputs, measured, frames);
  } else if (guard_.IsHolding()) {
    guard_.LetGo(frames);
  }
  if (!isOn_) return;
  if (measured < 1) {
    inputMean_ = kUsualPower;
    return;
  }
  Grow(frames);
  std::fill_n(power_.begin(), frames, 0.0f);
  for (int32_t i = 0; i < measured; ++i) {
    const float* input = inputs[i];
    if (inputDelay_ > 0) {
      channels_[i].inputDelay.Process(input, buffer_.data(), frames);
      input = buffer_.data();
    }
    AddPower(channels_[i].inputFilter, input, frames);
  }
  if (deaf_ > 0) return;
  inputPower_.Push(power_.data(), frames);
  inputMean_ = inputPower_.Get() / measured;
}

void YLoudnessMatcher::SetUserGain(double gain, bool isForAll) {
  if (!isOn_) return;
  if (!isForAll || gain_ == 0) return userGain_.Skip(gain);
  const double factor = gain / userGain_.Get();
  if (factor == 1) return;
  if (startsFromSilence_) {
    userGain_.Skip(gain);
  } else {
    userGain_.Set(gain);
  }
  outputPower_.Scale(factor * factor);
  gain_ /= factor;
  rest_ = std::max(rest_, glide_);
}

double YLoudnessMatcher::MeasureOutput(const float* const* outputs, int32_t channels,
                                       int32_t frames) {
  const int32_t measured = std::min(channels, kChannels);
  Grow(frames);
  std::fill_n(power_.begin(), frames, 0.0f);
  for (int32_t i = 0; i < measured; ++i) AddPower(channels_[i].outputFilter, outputs[i], frames);
  if (deaf_ > 0) {
    deaf_ -= frames;
    rest_ = frames + glide_;  // from the next block on, which may be short
    return gain_;
  }
  outputPower_.Push(power_.data(), frames);

  const double mean = outputPower_.Get() / measured;
  const double gain = mean < kSilence ? 1 : std::clamp(std::sqrt(inputMean_ / mean), 0.01, 100.0);
  const bool isHeard = std::min(mean, inputMean_) >= kSilence;
  const double user = userGain_.Get();
  measuredGain_ = isHeard ? gain * user : 0;
  unsettled_ = std::max(unsettled_ - frames, 0);
  if (isHeard && unsettled_ == 0) {
    present_ = {gain, user, true};
    if (part_ == 0) whole_ = present_;
  }
  // A gain that the user has turned up already has raised the output by as much.
  if (warmUp_ <= 0) return std::min(gain, kMostGain / std::max(user, 1.0));
  warmUp_ -= frames;
  if (warmUp_ <= 0) rest_ = glide_;
  return std::min(gain, 1.0);
}

void YLoudnessMatcher::MatchOutput(float* const* outputs, int32_t channels, int32_t frames,
                                   int32_t part) {
  if (channels < 1 || frames < 1) return;
  const int32_t partBefore = std::exchange(part_, part);
  const bool isGuarded = IsGuarded();
  if (!isGuarded) guard_.Spare();  // as it hears nothing
  if (!isGuarded && gain_ == 1) {
    startsFromSilence_ = false;
    return;
  }
  userGain_.Process(outputs, channels, frames);
  NoticeChanges(partBefore);
  double gain = isOn_ ? MeasureOutput(outputs, channels, frames) : 1;
  if (frames < rest_) gain = gain_ + (gain - gain_) * frames / rest_;
  rest_ = std::max(rest_ - frames, 0);
  const auto start = static_cast<float>(gain_);
  const auto step = static_cast<float>((gain - gain_) / frames);
  for (int32_t i = 0; i < channels; ++i) {
    ApplyGainRamp(outputs[i], outputs[i], frames, start, step);
  }
  gain_ = gain;
  partFade_.Process(outputs, channels, frames, stream_.sampleRate);
  if (isGuarded) guard_.Process(outputs, channels, frames);
  startsFromSilence_ = false;
}

void YLoudnessMatcher::NoticeChanges(int32_t partBefore) {
  const bool isSamePart = part_ == partBefore;
  const double user = userGain_.Get();
  const double louder = std::exchange(louder_, 0);
  if (!isOn_) {
    // What begins gets the gain that it keeps.
    if (louder > 0 || !isSamePart || startsFromSilence_) LowerGain(1);
  } else if (louder > 0) {
    const double usual = Need().WithOtherSettings(user);  // most settings are as loud as the input
    const auto lower = [&](const Need& before) {
      return std::max(before.WithOtherSettings(user) / louder, usual);
    };
    const double needed = lower(isSamePart ? present_ : whole_);
    if (const double most = lower(whole_); most < whole_.With(user)) {
      whole_ = {most, user, whole_.isMeasured};
    }
    BeginSound(needed);
  } else if (!isSamePart && partBefore != 0) {
    BeginSound(whole_.With(user));
  } else if (!isSamePart) {
    unsettled_ = GetWindowLength();  // a part alone is never louder than the whole
  }
}

void YLoudnessMatcher::LowerGain(double most) {
  if (gain_ <= most) return;
  if (!startsFromSilence_) partFade_.Begin(most / gain_, outputDelay_);
  gain_ = most;
}

void YLoudnessMatcher::BeginSound(double needed) {
  if (gain_ == 0) return;
  LowerGain(needed);
  measuredGain_ = 0;
  // What the windows hold says nothing about what is heard now. With nothing in its place, the
  // noise between two beats would count for all, and the next beat would be a blast.
  inputPower_.Scale(kWeightBefore);
  outputPower_ = inputPower_;
  outputPower_.Scale(1 / (needed * needed));
  unsettled_ = GetWindowLength();
  glide_ = rest_ = GetGlideLength();
  deaf_ = std::max(deaf_, outputDelay_ + GetGlideLength());
}
