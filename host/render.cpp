#include "host/render.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <thread>

namespace host {

namespace {

void Play(Plugin& plugin, Sound& input, Sound& output, BlockSizes& sizes,
          std::vector<MidiMessage>& midi, bool inRealTime) {
  const std::size_t total = input.Frames();
  const auto start = std::chrono::steady_clock::now();
  auto message = midi.begin();
  for (std::size_t place = 0; place < total;) {
    Block block;
    block.position = static_cast<std::int64_t>(place);
    block.frames =
        static_cast<int>(std::min(static_cast<std::size_t>(sizes.Next()), total - place));
    for (std::size_t c = 0; c < 2; ++c) {
      block.inputs[c] = input.channels[c].data() + place;
      block.outputs[c] = output.channels[c].data() + place;
    }
    const auto first = message;
    for (; message != midi.end() && message->frame < block.position + block.frames; ++message) {
      message->frame -= block.position;
    }
    block.midi = {first, message};
    plugin.Process(block);
    place += static_cast<std::size_t>(block.frames);
    if (inRealTime) {
      const std::chrono::duration<double> heard(static_cast<double>(place) / input.rate);
      std::this_thread::sleep_until(
          start + std::chrono::duration_cast<std::chrono::steady_clock::duration>(heard));
    }
  }
}

}  // namespace

int BlockSizes::Next() {
  if (frames_ > 0) return frames_;
  const auto number = random_();
  return number % 8 == 0 ? 0 : static_cast<int>(1 + number / 8 % kLargestRandom);
}

Sound Render(Plugin& plugin, Sound input, BlockSizes sizes, std::vector<MidiMessage> midi,
             const std::function<void()>& meanwhile) {
  const auto latency = static_cast<std::size_t>(std::max(plugin.Latency(), 0));
  input.Resize(input.Frames() + latency);
  std::stable_sort(midi.begin(), midi.end(),
                   [](const auto& a, const auto& b) { return a.frame < b.frame; });
  Sound output;
  output.rate = input.rate;
  output.Resize(input.Frames());
  auto playing = std::async(
      std::launch::async, [&] { Play(plugin, input, output, sizes, midi, meanwhile != nullptr); });
  while (meanwhile && playing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
    meanwhile();
  }
  playing.get();
  for (auto& channel : output.channels) {
    channel.erase(channel.begin(), channel.begin() + static_cast<std::ptrdiff_t>(latency));
  }
  return output;
}

}  // namespace host
