#pragma once

#include <cstdint>
#include <vector>

#include "dsp/array_queue.h"

// Two short ways on which an output keeps a gain while `YLoudnessMatcher` has another already.

/// When the gain falls at once because another part of the sound begins, what ends keeps the old
/// gain while it fades out.
class YPartFade {
 public:
  /// The gain falls by this factor. What ends fades from so many samples on.
  void Begin(double factor, int32_t delay);
  void Skip() { excess_ = 0; }
  bool IsOver() const { return excess_ == 0; }
  /// An effect fades its parts, and this takes as long. The gain falls the faster the further it
  /// has to go: what begins is never louder than it will be, and what ends has no step.
  void Process(float* const* outputs, int32_t channels, int32_t frames, double sampleRate);

 private:
  double excess_ = 0;  // the output gets 1 / (1 - `excess_`)
  int32_t delay_ = 0;
};

/// Knows the gain that the user has set, and with which gain each sample was played while that
/// glided there. The output gets what it lacks, so it sounds as if the gain had always been set.
class YUserGain {
 public:
  /// Makes room, so that nothing allocates later.
  void Grow(int32_t mostDelay, int32_t frames);
  /// The output is heard so many samples after the gain was used.
  void SetDelay(int32_t samples);
  /// Nothing is heard that was played with another gain.
  void Skip(double gain);
  /// Ends the way where the last sample was, and returns what the output lacked there.
  double Settle();

  /// The gain that the next block glides to.
  void Set(double gain) { gain_ = gain; }
  double Get() const { return gain_; }
  bool IsGliding() const { return played_ != gain_; }
  /// The block has been played with that up to a sample.
  void Play(double gain, int32_t end);
  void Process(float* const* outputs, int32_t channels, int32_t frames);

 private:
  double gain_ = 1;
  double played_ = 1;         // with the last sample
  double lacked_ = 1;         // by the last sample of the output
  int32_t rest_ = 0;          // samples until the whole queue holds that
  int32_t done_ = 0;          // of this block
  std::vector<float> block_;  // the gain that each of its samples was played with
  YArrayQueue<float> queue_;  // the same for those that aren't heard yet
};
