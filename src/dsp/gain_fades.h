#pragma once

#include <cstdint>

// Two short ways on which an output gets a gain that it is about to lose. `YLoudnessMatcher` has
// them run while its own gain is at the new place already.

/// Leaves what ends the gain that it had while it fades out: below it, what begins has less.
class YPartFade {
 public:
  /// The gain falls by this factor. What ends fades from so many samples on.
  void Begin(double factor, int32_t delay);
  void Skip() { excess_ = 0; }
  bool IsOver() const { return excess_ == 0; }
  /// An effect fades its parts, and this takes as long. The gain falls the faster the further it
  /// has to go: what begins is never louder than it will be, and what ends has no step.
  void Process(float* const* outputs, int32_t channels, int32_t frames, double sampleRate);

 private:
  double excess_ = 0;  // the output gets 1 / (1 - `excess_`)
  int32_t delay_ = 0;
};

/// Gives an output what a parameter still owes it that is gliding to a louder place, or takes away
/// what one that becomes quieter still has.
class YParameterDebt {
 public:
  /// The parameter makes the output louder by a factor, and is heard so many samples later.
  void Add(double factor, int32_t delay) { *this = {factor_ * factor, delay}; }
  void Skip() { *this = {}; }
  bool IsOver() const { return factor_ == 1; }
  /// Blocks that are longer than `glide` samples take the parameter there in one go.
  void Process(float* const* outputs, int32_t channels, int32_t frames, int32_t glide);

  YParameterDebt() = default;

 private:
  YParameterDebt(double factor, int32_t delay) : factor_(factor), delay_(delay) {}

  double factor_ = 1;
  int32_t delay_ = 0;
  int32_t passed_ = 0;  // samples since it began to glide
  int32_t glide_ = 0;   // and how many it takes
};
