/*
 * Drives a plug-in with a sound in blocks and passes the result to a callback. The public Render
 * sorts the messages and starts Play on a second thread, while the calling thread either waits or
 * keeps running `meanwhile`. Play pulls from the source, lets the plug-in process, and drops the
 * first frames to make up for its latency. The plug-in must have been started with at least the
 * largest block size.
 */
#include "host/render.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <thread>

namespace host {

namespace {

using Write = std::function<void(const Channels& channels, int frames)>;

Channels At(Sound& sound, int frame) {
  return {sound.channels[0].data() + frame, sound.channels[1].data() + frame};
}

void Play(Plugin& plugin, const Source& input, const Write& write, BlockSizes& sizes,
          std::vector<MidiMessage>& midi, bool inRealTime) {
  // What comes out before the sound begins, and as much of it is still inside at its end.
  int early = std::max(plugin.Latency(), 0);
  const Source source = Extend(input, early);
  Sound in, out;
  // Both buffers get their full size once, since the block keeps pointers into them for the whole
  // run.
  in.Resize(static_cast<std::size_t>(sizes.Largest()));
  out.Resize(static_cast<std::size_t>(sizes.Largest()));
  Block block;
  block.inputs = At(in, 0);
  block.outputs = At(out, 0);
  const auto start = std::chrono::steady_clock::now();
  auto message = midi.begin();
  for (bool goesOn = true; goesOn;) {
    const int wanted = sizes.Next();
    // A short read marks the end, but its frames are still played: 1000 frames in blocks of 512 go
    // out as 512 and 488. A wanted size of zero is no end, and that empty block reaches the
    // plug-in too.
    block.frames = source.read(block.inputs, wanted);
    goesOn = block.frames == wanted;
    if (!goesOn && block.frames == 0) return;
    const auto first = message;
    // The messages are sorted, so one pass hands out each at most once. Frame 700 falls into the
    // second block of 512 and becomes 188 there.
    for (; message != midi.end() && message->frame < block.position + block.frames; ++message) {
      message->frame -= block.position;
    }
    block.midi = {first, message};
    plugin.Process(block);
    // With a latency of 700 and blocks of 512, the first block is dropped whole, and the second
    // loses 188 frames and writes 324.
    const int skipped = std::min(block.frames, early);
    early -= skipped;
    write(At(out, skipped), block.frames - skipped);
    block.position += block.frames;
    if (inRealTime) {
      const std::chrono::duration<double> heard(static_cast<double>(block.position) / source.rate);
      // Waiting for a time counted from the start keeps small delays from adding up.
      std::this_thread::sleep_until(
          start + std::chrono::duration_cast<std::chrono::steady_clock::duration>(heard));
    }
  }
}

}  // namespace

int BlockSizes::Next() {
  if (frames_ > 0) return frames_;
  const auto number = random_();
  // The lowest three bits make one block in eight empty, and the rest choose the length. 17 leaves
  // 1, so it isn't empty, and 17 / 8 is 2, which gives 3 frames.
  return number % 8 == 0 ? 0 : static_cast<int>(1 + number / 8 % kLargestRandom);
}

void Render(Plugin& plugin, const Source& input, const Write& write, BlockSizes sizes,
            std::vector<MidiMessage> midi, const std::function<void()>& meanwhile) {
  // Messages for the same frame must keep the order in which they were given.
  std::stable_sort(midi.begin(), midi.end(),
                   [](const auto& a, const auto& b) { return a.frame < b.frame; });
  // The policy is needed: a deferred task would never become ready, and the loop below would not
  // end.
  auto playing = std::async(std::launch::async,
                            [&] { Play(plugin, input, write, sizes, midi, meanwhile != nullptr); });
  while (meanwhile && playing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
    meanwhile();
  }
  // This waits for the thread and throws here whatever was thrown there.
  playing.get();
}

Sound Render(Plugin& plugin, Sound input, BlockSizes sizes, std::vector<MidiMessage> midi,
             const std::function<void()>& meanwhile) {
  // The rate is read before the input is moved away below.
  Sound output{input.rate, {}};
  const auto append = [&](const Channels& channels, int frames) {
    for (std::size_t c = 0; c < 2; ++c) {
      output.channels[c].insert(output.channels[c].end(), channels[c], channels[c] + frames);
    }
  };
  Render(plugin, FromMemory(std::move(input)), append, sizes, std::move(midi), meanwhile);
  return output;
}

}  // namespace host
