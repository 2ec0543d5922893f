// An audio file in memory: up to eight channels of float samples and what is known about their
// source.
#pragma once

#include <array>
#include <limits>
#include <vector>

class YAudioSampleBuffer {
 public:
  static constexpr int kMaxChannels = 8;

  double sampleRate = 44100;
  int bitsPerSample = 16;   // in the source
  bool floatSource = true;  // whether the source held floating-point samples
  float scale = 0;          // the peak that a YAF file names; 0 for others

  /// Growing further throws, before any memory is taken.
  int maximumLength = std::numeric_limits<int>::max();

  int ChannelCount() const { return channelCount_; }
  int Length() const { return length_; }
  /// The samples of a channel. Those before the first and behind the last one may be read too, as
  /// 0, so that interpolation needs no special case at the ends.
  float* Channel(int channel) { return channels_[channel].data() + 1; }
  const float* Channel(int channel) const { return channels_[channel].data() + 1; }

  /// Makes the buffer this many channels of silence.
  void Allocate(int channelCount, int length);
  /// Gives the samples back. What is known about their source stays.
  void Release() { Allocate(0, 0); }

  /// Makes room, so that growing to `length` moves nothing.
  void Reserve(int length);
  /// Appends silence, to be written over.
  void Grow(int count);

 private:
  void CheckLength(int length) const;

  std::array<std::vector<float>, kMaxChannels> channels_;
  int channelCount_ = 0;
  int length_ = 0;
};
