#pragma once

#include <cstdint>
#include <vector>

#include "plugin/parameters/automation.h"

/// Lets parameters glide to new values while blocks are processed in parts, each with the values
/// that the glides have got to. A jump takes 20 milliseconds, in as many blocks as that needs.
/// Automation, which brings a new value with every block, is followed within the block.
///
/// Between blocks each parameter holds its own value, so nobody else meets one on its way. A value
/// that changes during a block counts from the next one on.
class YParameterGlides {
 public:
  /// Takes the parameters that want to glide.
  void Build(const std::vector<YAutomationAdapter*>& adapters);
  /// The present values are in force already.
  void Skip();

  /// Begins a block, of which each part may have up to `longestPart` frames while anything glides.
  void Begin(int32_t frames, int32_t longestPart, double sampleRate);
  /// Before each part of it, with the length of the part before. Returns whether anything glides.
  bool Advance(int32_t frames);
  /// Ends the block, with the length of its last part.
  void Finish(int32_t frames);

 private:
  struct Glide {
    YAutomationAdapter* adapter;
    int32_t sub;
    double target = 0;
    double current = 0;
    int32_t rest = 0;      // frames until it arrives
    bool active = false;   // in this block
    bool changed = false;  // the target, with this block

    void SetTarget(double value, int32_t frames, double sampleRate);
    void Move(int32_t frames);
  };
  std::vector<Glide> glides_;
};
