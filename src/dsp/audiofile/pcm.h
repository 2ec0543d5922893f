// What the readers of uncompressed audio share: samples as they lie in a file, and the way from
// there into a buffer.
#pragma once

#include <cstdint>
#include <functional>

#include "dsp/audiofile/sample_buffer.h"
#include "io/files/stream.h"
#include "text/string.h"

/// Interleaved samples: a frame holds one of each channel.
struct YPCMFormat {
  int channels = 0;
  int bitsPerSample = 0;
  bool floatSamples = false;  // matters for 32 bits only
  bool bigEndian = false;     // as in AIFF, where samples of 8 bits have a sign, too

  int BytesPerFrame() const { return bitsPerSample / 8 * channels; }
  /// Whether there is a frame at all and the buffer has room for its channels.
  bool IsPossible() const {
    return channels >= 1 && channels <= YAudioSampleBuffer::kMaxChannels && bitsPerSample >= 8;
  }
};

/// Adds frames to a buffer that has as many channels as they have.
void AppendPCMSamples(YAudioSampleBuffer& buffer, const uint8_t* bytes, int frames,
                      const YPCMFormat& format);

/// Makes the buffer hold the frames in the next `byteCount` bytes. When the stream has fewer bytes,
/// it throws `failure` and allocates nothing, whatever the file claims.
void ReadPCMSamples(YAudioSampleBuffer& buffer, YStream& stream, int64_t byteCount,
                    const YPCMFormat& format, const YString& failure);

/// Reads `count` items of some bytes each, and hands them out in pieces that stay in the
/// processor's caches: `take` receives the bytes, the index of the first item and the number of
/// items.
void ReadInPieces(YStream& stream, int count, int bytesPerItem, const YString& failure,
                  const std::function<void(const uint8_t* bytes, int first, int items)>& take);

/// Skips the body of a RIFF or IFF chunk. One of odd length should be followed by a 0, which many
/// writers forget; no identifier of a chunk begins with one.
void SkipChunk(YStream& stream, int64_t length);
