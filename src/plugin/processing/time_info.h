#pragma once

#include <cstdint>

/// Musical time, as an effect gets it. Tempo in beats per minute, positions in quarter notes; -1
/// stands for what is unknown or, but for the tempo, doesn't apply while the transport stands
/// still.
struct YTimeInfo {
  double tempo = -1;
  double position = -1;
  double barStart = -1;
  int32_t numerator = -1;
  int32_t denominator = -1;
};

/// The host's transport. The host's side writes it before each block, on the audio thread.
struct YTransport : YTimeInfo {
  YTransport() : YTimeInfo{120, 0, 0, 4, 4} {}

  double cycleStart = -1;  // both -1 without a cycle
  double cycleEnd = -1;
  bool playing = false;
  bool positionJumped = false;
  bool playStateChanged = false;
};
