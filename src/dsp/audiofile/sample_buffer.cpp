#include "dsp/audiofile/sample_buffer.h"

#include <cstddef>

void YAudioSampleBuffer::Allocate(int channelCount, int length) {
  for (std::vector<float>& samples : channels_) samples = {};
  channelCount_ = channelCount;
  length_ = 0;
  Reserve(length);
  Grow(length);
}

void YAudioSampleBuffer::Reserve(int length) {
  for (int i = 0; i < channelCount_; ++i) channels_[i].reserve(size_t(length) + 2);
}

void YAudioSampleBuffer::Grow(int count) {
  length_ += count;
  for (int i = 0; i < channelCount_; ++i) channels_[i].resize(size_t(length_) + 2);
}
