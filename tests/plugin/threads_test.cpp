/*
 * Plays blocks on one thread while others change the set-up, save and automate, and counts what a
 * listener would notice: blocks passed on unprocessed, samples left unwritten and memory allocated
 * while playing. The audio thread decides how long the main test lasts, as the others go on until
 * it clears a shared flag. The last test measures whether a change of the set-up waits for the end
 * of a block.
 */
#include <thread>

#include "plugin/plugin_fixture.h"
#include "support/allocations.h"

namespace {

using ProcessingThreads = PluginTest;

// Far beyond anything the input of 0.25 can become with at most 24 dB, so finding it means that a
// sample was not written.
constexpr float kMarker = 1e30f;

/// A host's audio thread: a minute of sound in blocks of all lengths up to 512.
struct AudioThread {
  // Atomic because the main thread watches it during playback. The other two counts are read after
  // the join.
  std::atomic<int> skipped = 0;
  int untouched = 0;
  int allocations = 0;

  void Run(YAudioPlugin& plugin) {
    std::vector<float> left(512, 0.25f), right(512, -0.25f), a(512), b(512);
    const float* in[] = {left.data(), right.data()};
    float* out[] = {a.data(), b.data()};
    int length = 0;
    for (int done = 0; done < 60 * 44100; done += length) {
      // Gives lengths from 1 to 512 in a fixed, uneven order: 18, 28, 318 and so on.
      length = 1 + (length * 29 + 17) % 512;
      std::fill(a.begin(), a.end(), kMarker);
      std::fill(b.begin(), b.end(), kMarker);
      const int before = g_allocations;
      skipped += !plugin.ProcessBlock(in, out, length, true);
      allocations += g_allocations - before;
      // Skipped blocks are checked as well: even then the plug-in has to fill its outputs.
      for (int i = 0; i < length; ++i) untouched += a[i] == kMarker || b[i] == kMarker;
      // A host has other things to do between two blocks.
      if (length % 8 == 0) std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
  }
};

TEST_F(ProcessingThreads, AllocateNothingFromTheFirstBlockOn) {
  for (const int factor : {1, 2, 8}) {
    for (const bool highQuality : {false, true}) {
      TestPlugin plugin(YCallEffect<SidechainEffect<2>>);
      plugin.effect.latency = 200;
      plugin.highQualityUpsampling = highQuality;
      plugin.loudnessMatching = true;
      plugin.channelMode = YChannelMode::Mono;
      plugin.SetMaximumBlockSize(512);
      plugin.SetUpsamplingFactor(factor);
      plugin.InitProcessing();
      std::vector<float> channel(512);
      const float* in[] = {channel.data(), nullptr, nullptr, nullptr};
      float* out[] = {channel.data(), nullptr};
      // Counting starts behind InitProcessing, so even the first block has to do with the memory
      // reserved there.
      const int before = g_allocations;
      for (int i = 0; i < 20; ++i) {
        plugin.bypass = i % 7 == 6;
        plugin.effect.latency = i * 80;  // as a cross-over has it that is automated
        plugin.parameters.SetParameter(0, i / 20.0);
        // Plays in place, without a right channel or side chain, and changes between adding and
        // replacing from block to block.
        plugin.ProcessBlock(in, out, 512, i % 2);
      }
      EXPECT_EQ(g_allocations, before) << factor << (highQuality ? " in high quality" : "");
    }
  }
}

TEST_F(ProcessingThreads, PlayThroughSetUpChangesSavesAndAutomation) {
  TestPlugin plugin;
  plugin.SetMaximumBlockSize(512);
  plugin.InitProcessing();
  std::atomic<bool> playing = true;
  AudioThread audio;
  std::thread audioThread([&] {
    audio.Run(plugin);
    playing = false;
  });
  std::thread automation([&] {
    for (int i = 0; playing; ++i) {
      for (int index = 0; index < TestEffect::kCount; ++index) {
        plugin.parameters.SetParameter(index, i % 11 / 10.0);
        plugin.parameters.GetParameterValueName(index);
      }
      plugin.bypass = i % 5 == 0;
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
  });
  {
    // Short changes wait for the pause behind a block. This one is too long for any.
    const YAudioPlugin::AllLocks locks(plugin);
    while (playing && audio.skipped == 0) std::this_thread::yield();
  }
  constexpr double kRates[] = {44100, 48000, 96000};
  for (int i = 0; playing; ++i) {
    YXMLItem settings("settings");
    plugin.Store(Saving(settings));
    // Odd rounds choose the factors 2, 1 and 3 in turn; the rate changes in every round.
    if (i % 2) plugin.SetUpsamplingFactor(1 + i % 3);
    plugin.SetSampleRate(kRates[i % 3]);
    plugin.loudnessMatching = i % 4 == 0;
    plugin.InitProcessing();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  automation.join();
  audioThread.join();
  EXPECT_EQ(audio.untouched, 0);
  EXPECT_EQ(audio.allocations, 0);
  EXPECT_GT(audio.skipped, 0) << "nothing ever met";
}

TEST_F(ProcessingThreads, ChangeTheSetUpRightBehindABlock) {
  TestPlugin plugin;
  std::atomic<int> blocks = 0;
  std::atomic<bool> isOver = false;
  plugin.effect.onBlock = [&](const auto&, const auto&, int32_t) { ++blocks; };
  std::thread audio([&] {
    while (!isOver) {
      plugin.Play();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  });
  while (blocks == 0) std::this_thread::yield();
  constexpr int kTimes = 20;
  int waited = 0;
  for (int i = 0; i < kTimes; ++i) {
    // If the count has risen by the time the locks are held, a block was played in between, so the
    // change waited for it.
    const int before = blocks;
    const YAudioPlugin::AllLocks locks(plugin);
    waited += blocks > before;
    // The same thread has to get the locks again while it still holds them.
    const YAudioPlugin::AllLocks again(plugin);
  }
  isOver = true;
  audio.join();
  EXPECT_GT(waited, kTimes / 2) << "now and then a busy machine has no block to wait for";
}

}  // namespace
