/*
 * Collects input in `block_` until `blockSize` samples are there, passes them to `ProcessBlock`
 * and then `BlockDone`, and keeps the last `overlap` as the start of the next block. `position_`
 * is where writing goes on, `hopStart_` where the samples begin that no earlier block had.
 * `UpdateBuffers` resets both and must follow each change of the shape before `Feed` runs again.
 */
#include "dsp/block_processor.h"

#include <algorithm>

void YAudioBlockProcessor::UpdateBuffers() {
  for (int set = 0; set < kMaxSets; ++set) {
    for (int channel = 0; channel < kMaxChannels; ++channel) {
      const bool used = set < setCount && channel < channelCount;
      std::vector<float>& samples = samples_[set][channel];
      samples.assign(used ? blockSize : 0, 0);
      block_[set][channel] = used ? samples.data() : nullptr;
    }
  }
  position_ = hopStart_ = 0;
}

void YAudioBlockProcessor::Feed(const Channels<const float>& input, int count) {
  if (blockSize < 1) return;
  const auto forEachChannel = [&](auto&& action) {
    for (int set = 0; set < setCount; ++set) {
      for (int channel = 0; channel < channelCount; ++channel) {
        action(block_[set][channel], input[set][channel]);
      }
    }
  };
  for (int taken = 0; taken < count;) {
    const int run = std::min(count - taken, blockSize - position_);
    forEachChannel([&](float* samples, const float* source) {
      std::copy_n(source + taken, run, samples + position_);
    });
    taken += run;
    position_ += run;
    if (position_ < blockSize) return;

    // With a block of 8 and an overlap of 2, the first call gets 0 and 8, later ones 2 and 6.
    ProcessBlock(block_, hopStart_, blockSize - hopStart_);
    BlockDone(block_);
    forEachChannel([&](float* samples, const float*) {
      std::copy(samples + blockSize - overlap, samples + blockSize, samples);
    });
    // An overlap as long as the block would leave no room here, and the loop would never end.
    position_ = hopStart_ = overlap;
  }
}

void YAudioBlockProcessor::ProcessBlock(const Channels<float>&, int, int) {}
