#pragma once

#include "host/sound.h"

namespace host {

/// The whole of a sound, read in pieces that fit nothing.
inline Sound ReadAll(const Source& source) {
  constexpr int kPiece = 7;
  std::array<float, kPiece> left, right;
  Sound sound{source.rate, {}};
  for (int count = kPiece; count == kPiece;) {
    count = source.read({left.data(), right.data()}, kPiece);
    sound.channels[0].insert(sound.channels[0].end(), left.begin(), left.begin() + count);
    sound.channels[1].insert(sound.channels[1].end(), right.begin(), right.begin() + count);
  }
  return sound;
}

}  // namespace host
