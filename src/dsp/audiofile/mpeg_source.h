#pragma once

#include <cstdint>
#include <span>

#include "io/files/stream.h"

/// Finds the MPEG audio in a stream: behind a tag, in a chunk of a RIFF file, or in the packets of
/// a program stream, between those of the pictures.
class YMPEGSource {
 public:
  /// Moves the stream to where the audio begins. Throws when a container lacks what it promises.
  explicit YMPEGSource(YStream& stream);

  /// Fills the buffer, as far as there is audio left. Returns how many bytes there are.
  int64_t Read(std::span<uint8_t> buffer);

 private:
  void SkipToFrame();
  void FindDataChunk();
  bool FindPacket();
  /// How many of `count` bytes of a packet are left behind its header.
  int64_t SkipPacketHeader(int64_t count);

  YStream& stream_;
  int64_t left_;           // until the end, or to the next packet
  bool isPacked_ = false;  // in a program stream
};
