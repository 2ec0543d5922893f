/*
 * Keeps the arrays of all channels in use at one common length, with two elements more than that
 * behind the samples, and checks a new length against maximumLength before touching them.
 */
#include "dsp/audiofile/sample_buffer.h"

#include <cstddef>

#include "text/exception.h"

void YAudioSampleBuffer::CheckLength(int length) const {
  if (length > maximumLength) throw YException(Translate("The audio file is too long."));
}

void YAudioSampleBuffer::Allocate(int channelCount, int length) {
  // Empties every array, also those beyond the new channel count, so that Grow fills with zeros
  // from the start.
  for (std::vector<float>& samples : channels_) samples = {};
  channelCount_ = channelCount;
  length_ = 0;
  Reserve(length);
  Grow(length);
}

void YAudioSampleBuffer::Reserve(int length) {
  CheckLength(length);
  for (int i = 0; i < channelCount_; ++i) channels_[i].reserve(size_t(length) + 2);
}

void YAudioSampleBuffer::Grow(int count) {
  CheckLength(length_ + count);
  length_ += count;
  for (int i = 0; i < channelCount_; ++i) channels_[i].resize(size_t(length_) + 2);
}
