#pragma once

#include <cstdint>
#include <vector>

#include "plugin/parameters/automation.h"

/// Lets parameters glide through a block that is processed in parts: the first part runs with the
/// values of the last block, the end of the block reaches the present ones. A value that changes
/// meanwhile stays for the next block.
class YParameterGlides {
 public:
  /// Takes the parameters that want to glide.
  void Build(const std::vector<YAutomationAdapter*>& adapters);

  /// Returns whether anything glides in a block of that many frames.
  bool Prepare(int32_t frames);
  void Advance(int32_t frames);
  void Finish();
  /// The present values are in force already.
  void Skip();

 private:
  struct Glide {
    YAutomationAdapter* adapter;
    int32_t sub;
    double start = 0;   // where the last block ended
    double target = 0;  // where this one ends
    double current = 0;
    double step = 0;  // for one frame
    bool active = false;
  };
  std::vector<Glide> glides_;
};
