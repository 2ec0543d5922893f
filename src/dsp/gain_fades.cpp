/*
 * Corrects output levels sample by sample. YPartFade divides by a factor that returns to 1
 * exponentially once its delay is over. YUserGain collects the gains that Play writes into block_,
 * delays them through queue_ and multiplies the output by what each of them lacks to gain_. Within
 * a block, Play comes first, with growing ends; Process fills the remainder and starts the next
 * block.
 */
#include "dsp/gain_fades.h"

#include <algorithm>
#include <cmath>

void YPartFade::Begin(double factor, int32_t delay) {
  // Multiplies the divisor 1 − excess_ by factor, so overlapping fades combine. From rest, 0.5
  // starts at twice the level.
  excess_ = 1 - factor * (1 - excess_);
  delay_ = delay;
}

void YPartFade::Process(float* const* outputs, int32_t channels, int32_t frames,
                        double sampleRate) {
  if (IsOver()) return;
  constexpr double kTime = 0.004;  // until a third is left
  const double rest = std::exp(-1 / (kTime * sampleRate));
  for (int32_t k = 0; k < frames; ++k) {
    if (delay_ > 0) {
      --delay_;
    } else {
      excess_ *= rest;
    }
    for (int32_t i = 0; i < channels; ++i) outputs[i][k] /= static_cast<float>(1 - excess_);
  }
  if (excess_ < 1e-5) excess_ = 0;
}

void YUserGain::Grow(int32_t mostDelay, int32_t frames) {
  queue_.Reserve(mostDelay + frames);
  if (block_.size() < static_cast<size_t>(frames)) block_.resize(frames);
}

void YUserGain::SetDelay(int32_t samples) {
  queue_.Discard(queue_.Count() - samples);
  queue_.AppendCopies(static_cast<float>(played_), samples - queue_.Count());
}

void YUserGain::Skip(double gain) {
  done_ = 0;
  lacked_ = 1;
  if (rest_ == 0 && gain == gain_ && gain == played_) return;
  gain_ = played_ = gain;
  rest_ = 0;
  const int32_t delay = queue_.Count();
  queue_.Clear();
  SetDelay(delay);
}

double YUserGain::Settle() {
  const double lacked = lacked_;
  Skip(played_);
  return lacked;
}

void YUserGain::Play(double gain, int32_t end) {
  if (block_.size() < static_cast<size_t>(end)) block_.resize(end);
  // Counts the samples until the last uneven gain has left the queue; until then Process can't
  // return early.
  if (gain != played_) rest_ = queue_.Count() + end;
  const double step = (gain - played_) / std::max(end - done_, 1);
  while (done_ < end) block_[done_++] = static_cast<float>(played_ += step);
  played_ = gain;
}

void YUserGain::Process(float* const* outputs, int32_t channels, int32_t frames) {
  Play(played_, frames);
  done_ = 0;
  if (rest_ == 0 && !IsGliding()) return;
  queue_.DelayThrough(block_.data(), block_.data(), frames);
  for (int32_t k = 0; k < frames; ++k) {
    const auto lacking = static_cast<float>(gain_ / block_[k]);
    for (int32_t i = 0; i < channels; ++i) outputs[i][k] *= lacking;
  }
  lacked_ = gain_ / block_[frames - 1];
  rest_ = std::max(rest_ - frames, 0);
}
