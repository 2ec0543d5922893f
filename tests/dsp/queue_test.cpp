/*
 * Checks the array queue and the delay line, two ways to delay a stream, against the same expected
 * samples. A queue delays by the zeros put into it first, a delay line by its set length. Both can
 * also change their length while they hold samples, and then stretch or shrink the content by
 * linear interpolation from its first to its last sample.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <vector>

#include "dsp/array_queue.h"
#include "dsp/delay_line.h"
#include "support/printers.h"

namespace {

using testing::ElementsAre;

// Starts at 1 by default, so that samples differ from the zeros of a delay. Floats hold these
// whole numbers exactly, which allows comparing for equality.
std::vector<float> Ramp(int count, float first = 1) {
  std::vector<float> ramp(count);
  std::iota(ramp.begin(), ramp.end(), first);
  return ramp;
}

TEST(ArrayQueue, RefusesToRunShort) {
  YArrayQueue<double> queue;
  const double values[] = {1, 2, 3};
  double out[4] = {};
  queue.Append(values, 3);
  EXPECT_EQ(MessageOf([&] { queue.Read(out, 4); }), "Not enough data in the queue.");
  // The refused read took nothing out, so all three values are still there.
  queue.Read(out, 3);
  EXPECT_THAT(out, ElementsAre(1, 2, 3, 0));
  EXPECT_EQ(queue.Count(), 0);
}

// A stream through a queue and through a delay line, in blocks of any length, both in place and
// into another array, is the stream itself, late by the samples that were in there first.
TEST(ArrayQueue, DelaysLikeADelayLine) {
  for (const int delay : {1, 2, 15, 300, 5000}) {
    SCOPED_TRACE(delay);
    YArrayQueue<float> queue;
    queue.AppendZeros(delay);
    YAudioFilters::Delay<float> line;
    EXPECT_TRUE(line.SetDelay(delay));
    // The result tells whether the length has changed.
    EXPECT_FALSE(line.SetDelay(delay));

    const std::vector<float> input = Ramp(20000);
    std::vector<float> queued = input, delayed = input, elsewhere(input.size());
    // Copied before any sample has passed, so both lines start with the same zeros and run
    // independently.
    YAudioFilters::Delay<float> other = line;
    std::mt19937 random(delay);
    for (int at = 0; at < 20000;) {
      // Can be 0, which the three calls have to bear; the loop then draws again.
      const int count = std::min<int>(random() % 1000, 20000 - at);
      queue.DelayThrough(&queued[at], &queued[at], count);
      line.Process(&delayed[at], &delayed[at], count);
      other.Process(&input[at], &elsewhere[at], count);
      at += count;
    }
    std::vector<float> expected(delay, 0.0f);
    expected.insert(expected.end(), input.begin(), input.end() - delay);
    EXPECT_EQ(queued, expected);
    EXPECT_EQ(delayed, expected);
    EXPECT_EQ(elsewhere, expected);
  }
}

TEST(DelayLine, StretchesItsContent) {
  YAudioFilters::Delay<float> line;
  float out[16] = {};
  line.SetDelay(4);
  const float first[] = {9, 9, 1, 2, 3, 5};  // the last four stay, wrapped around the ring's end
  line.Process(first, out, 6);
  // Four samples become seven, so the new ones lie (4 - 1) / (7 - 1) = 0.5 apart in the old.
  line.SetDelay(7);
  line.Process(std::vector<float>(7).data(), out, 7);
  EXPECT_THAT(std::vector(out, out + 7), ElementsAre(1, 1.5, 2, 2.5, 3, 4, 5));

  line.Process(Ramp(7, 0).data(), out, 7);
  // Shrinking picks places 6 / 2 = 3 apart, without averaging what lies between.
  line.SetDelay(3);
  line.Process(std::vector<float>(3).data(), out, 3);
  EXPECT_THAT(std::vector(out, out + 3), ElementsAre(0, 3, 6));
  EXPECT_TRUE(line.SetDelay(0));
  // A line keeps at least one sample, and so does a queue below.
  EXPECT_EQ(line.Length(), 1);
}

TEST(ArrayQueue, StretchesItsContent) {
  YArrayQueue<double> queue;
  queue.ResizeResampled(0);
  EXPECT_EQ(queue.Count(), 1);
  queue.Clear();
  const double values[] = {7, 0, 1, 2};
  queue.Append(values, 4);
  // Moves the start of the content off the start of the array, so resampling has to begin at the
  // first sample that is left.
  queue.Discard(1);
  queue.ResizeResampled(5);
  EXPECT_THAT(std::vector(queue.Data(), queue.Data() + queue.Count()),
              ElementsAre(0, 0.5, 1, 1.5, 2));
  queue.ResizeResampled(3);
  EXPECT_THAT(std::vector(queue.Data(), queue.Data() + queue.Count()), ElementsAre(0, 1, 2));
}

}  // namespace
