// Regroups audio that arrives in blocks of any length into blocks of one length, for analysers
// whose frames must not depend on the host's.
#pragma once

#include <array>
#include <vector>

#include "core/object.h"

class YAudioBlockProcessor : public YObject {
 public:
  static constexpr int kMaxSets = 2;
  static constexpr int kMaxChannels = 8;
  /// Where the samples of each set and channel start.
  template <class Sample>
  using Channels = std::array<std::array<Sample*, kMaxChannels>, kMaxSets>;

  /// Takes `count` samples of every set and channel in use, and calls the two operations below for
  /// each block that becomes full. Not to be called during `UpdateBuffers`.
  void Feed(const Channels<const float>& input, int count);

 protected:
  // Set these, then call UpdateBuffers.
  int channelCount = 1;
  int setCount = 1;
  int blockSize = 0;  // 0: nothing is taken
  int overlap = 0;    // how many samples of a block begin the next one; fewer than it has

  /// Starts a new block of the present shape.
  virtual void UpdateBuffers();

  /// Receives a full block, whose last `length` samples, from `hopStart` on, are new.
  virtual void ProcessBlock(const Channels<float>& block, int hopStart, int length);
  /// Receives the same block right after.
  virtual void BlockDone(const Channels<float>& block) = 0;

 private:
  std::array<std::array<std::vector<float>, kMaxChannels>, kMaxSets> samples_;
  Channels<float> block_{};
  int position_ = 0;
  int hopStart_ = 0;
};
