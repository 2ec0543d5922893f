#pragma once

#include <array>
#include <cstdint>
#include <vector>

/// Keeps an output from blasting, whatever has made it loud: no sample is more than 6 dB above the
/// peak that the input has just had. What is quiet is no blast, even if nothing comes in.
class YBlastGuard {
 public:
  /// A peak of the input counts for so many seconds. What sounds goes on as it is.
  void Setup(double sampleRate, double memory);
  void Grow(int32_t frames);
  /// The input begins anew, from silence.
  void Forget() { Assume(0); }
  /// Output that sounds already is no blast: for as long as a peak counts, it may be as loud as it
  /// is.
  void Spare();

  /// Comes first in each block. Without inputs, there is nothing to hold the output against.
  void Hear(const float* const* inputs, int32_t channels, int32_t frames);
  /// Comes in its place where the output may be as loud as it is. What is held down comes back
  /// within a tenth of a second, without a step.
  void LetGo(int32_t frames);
  bool IsHolding() const { return isHolding_; }
  /// Where the output is too loud, its gain falls within some milliseconds, and until then its
  /// crests are bent. The gain is back within a tenth of a second.
  void Process(float* const* outputs, int32_t channels, int32_t frames);

 private:
  void Assume(float peak);
  void BeginPeriod();

  /// The input's, in as many periods. The last one is still going on.
  std::array<float, 8> peaks_{};
  float peak_ = 0;  // the highest of them
  int32_t periodLength_ = 0;
  int32_t periodRest_ = 0;
  std::vector<float> limits_;  // for each sample of the block

  float limit_ = 0;
  bool isHolding_ = false;  // the output below that
  double gain_ = 1;
  // The part of each way that one sample takes.
  double fall_ = 0;
  double rise_ = 0;
  float following_ = 0;
};
