// Plays a sound through a plug-in, block by block.
#pragma once

#include <functional>
#include <random>
#include <vector>

#include "host/plugin.h"
#include "host/sound.h"

namespace host {

/// The sizes of the blocks that a plug-in gets: all equal, or as irregular as hosts can be.
class BlockSizes {
 public:
  static BlockSizes Equal(int frames) { return BlockSizes(frames, 0); }
  /// From 1 to 2048 frames, and now and then a block without any.
  static BlockSizes Random(std::uint32_t seed) { return BlockSizes(0, seed); }

  int Next();
  int Largest() const { return frames_ > 0 ? frames_ : kLargestRandom; }

 private:
  static constexpr int kLargestRandom = 2048;

  BlockSizes(int frames, std::uint32_t seed) : frames_(frames), random_(seed) {}

  int frames_;
  std::mt19937 random_;
};

/// Plays `input` through a plug-in that has been started, on an audio thread of its own, as any
/// host does, and hands on what comes out. That is as long as the input and in time with it: what
/// the plug-in reports as its latency is cut off at the front and played on at the end.
///
/// With something to do `meanwhile`, the sound plays as slowly as one hears it, and this thread
/// calls that again and again until the end.
void Render(Plugin& plugin, const Source& input,
            const std::function<void(const Channels& channels, int frames)>& write,
            BlockSizes sizes, std::vector<MidiMessage> midi,
            const std::function<void()>& meanwhile = {});
/// The same in memory.
Sound Render(Plugin& plugin, Sound input, BlockSizes sizes, std::vector<MidiMessage> midi,
             const std::function<void()>& meanwhile = {});

}  // namespace host
