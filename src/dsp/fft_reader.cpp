/*
 * Collects samples until a frame is full, transforms a windowed copy for ProcessFrame and keeps
 * the tail as the start of the next frame.
 */
#include "dsp/fft_reader.h"

#include <algorithm>

#include "vector/array.h"

void YAudioFFTReader::SetFrames(int size, double overlap) {
  input_.resize(size);
  frame_.resize(size);
  // An overlap of the whole size would leave Process no room for new samples, and it would loop
  // for ever.
  overlap_ = std::clamp(static_cast<int>(size * overlap), 0, size - 1);
  filled_ = std::min(filled_, overlap_);
  window_.Build(size, YWindowType::Hann);
  fft_.Prepare(size);
}

void YAudioFFTReader::Process(const float* samples, int count) {
  while (count > 0) {
    const int run = std::min(count, FrameSize() - filled_);
    std::copy_n(samples, run, &input_[filled_]);
    filled_ += run;
    samples += run;
    count -= run;
    if (filled_ < FrameSize()) return;
    // input_ itself stays unfaded, as its tail is used again.
    MulArrays(frame_.data(), input_.data(), window_.Values(), FrameSize());
    fft_.Forward(frame_.data());
    ProcessFrame(frame_.data());
    std::copy(input_.end() - overlap_, input_.end(), input_.begin());
    filled_ = overlap_;
  }
}
