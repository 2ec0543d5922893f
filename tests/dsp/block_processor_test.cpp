/*
 * Feeds a rising ramp to a YAudioBlockProcessor in pieces and checks where its blocks begin and
 * end, with and without overlap. Recorder notes the first sample of a block in ProcessBlock and
 * its last one in BlockDone, so BlockDone relies on the entry that ProcessBlock has just added.
 * The ramp counts from 1, so a recorded value tells its place in the stream.
 */
#include "dsp/block_processor.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace {

struct Recorder : YAudioBlockProcessor {
  struct Block {
    int hopStart, length;
    float first, last;  // of the second channel
    bool operator==(const Block&) const = default;
  };
  std::vector<Block> blocks;

  void SetUp(int size, int shared) {
    channelCount = 2;
    blockSize = size;
    overlap = shared;
    UpdateBuffers();
  }
  void ProcessBlock(const Channels<float>& block, int hopStart, int length) override {
    blocks.push_back({hopStart, length, block[0][1][0], 0});
  }
  void BlockDone(const Channels<float>& block) override {
    blocks.back().last = block[0][1][blockSize - 1];
  }
};

TEST(BlockProcessor, CutsTheStreamIntoOverlappingBlocks) {
  std::vector<float> left(4096), right(4096);
  std::iota(right.begin(), right.end(), 1.0f);
  Recorder recorder;
  const auto feed = [&](int first, int count) {
    recorder.Feed({{{left.data() + first, right.data() + first}}}, count);
  };
  feed(0, 4096);
  // Before SetUp there is no block size, and samples fed then must not start a block.
  EXPECT_TRUE(recorder.blocks.empty());

  recorder.SetUp(2048, 0);
  feed(0, 3000);
  feed(3000, 0);
  // Of 3000 samples, 952 are left waiting. The empty feed must not disturb them; 1096 more
  // complete the second block.
  EXPECT_EQ(recorder.blocks.size(), 1u);
  feed(3000, 1096);
  EXPECT_THAT(recorder.blocks, testing::ElementsAre(Recorder::Block{0, 2048, 1, 2048},
                                                    Recorder::Block{0, 2048, 2049, 4096}));
  recorder.blocks.clear();
  recorder.SetUp(1024, 512);
  feed(0, 2048);
  // With 512 shared samples a block starts every 512, at 1, 513 and 1025. The first is new
  // throughout, while the others are new from 512 on, which hopStart and length report.
  EXPECT_THAT(recorder.blocks, testing::ElementsAre(Recorder::Block{0, 1024, 1, 1024},
                                                    Recorder::Block{512, 512, 513, 1536},
                                                    Recorder::Block{512, 512, 1025, 2048}));
  // A smaller block starts as new as the first one did.
  recorder.blocks.clear();
  recorder.SetUp(256, 0);
  feed(0, 256);
  EXPECT_THAT(recorder.blocks, testing::ElementsAre(Recorder::Block{0, 256, 1, 256}));
}

}  // namespace
