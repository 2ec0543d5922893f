/*
 * Turns interleaved samples into one float array per channel. ReadPCMSamples compares the byte
 * count with what the stream has left, prepares the buffer and lets ReadInPieces pass blocks of
 * whole frames to AppendPCMSamples, which grows the buffer and decodes into its new end.
 * GetDecoder picks a function made for one sample width and byte order, so the choice falls once
 * per block and not for each sample.
 */
#include "dsp/audiofile/pcm.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "text/exception.h"

namespace {

// One sample from its bytes, lowest first unless kBig.

template <bool kBig>
struct Bits8 {
  static constexpr int kBytes = 1;
  static float Decode(const uint8_t* bytes) {
    return (kBig ? static_cast<int8_t>(*bytes) : *bytes - 127) * (1 / 127.0f);
  }
};

template <bool kBig>
struct Bits16 {
  static constexpr int kBytes = 2;
  static float Decode(const uint8_t* bytes) {
    uint16_t word;
    std::memcpy(&word, bytes, sizeof word);
    // The shift works in int, and the assignment cuts it back to 16 bits: 0x1234 becomes 0x123412,
    // then 0x3412.
    if (kBig) word = word << 8 | word >> 8;
    return static_cast<int16_t>(word) * (1 / 32767.0f);
  }
};

template <bool kBig>
struct Bits24 {
  static constexpr int kBytes = 3;
  static float Decode(const uint8_t* bytes) {
    const uint32_t high = bytes[kBig ? 0 : 2], low = bytes[kBig ? 2 : 0];
    // The sample fills the upper three bytes, so that shifting back by 8 extends its sign: FF FF
    // FF becomes 0xFFFFFF00, then -1.
    const auto word = static_cast<int32_t>(high << 24 | uint32_t(bytes[1]) << 16 | low << 8);
    return (word >> 8) * (1 / 8388607.0f);
  }
};

template <bool kBig>
uint32_t Word32(const uint8_t* bytes) {
  uint32_t word;
  std::memcpy(&word, bytes, sizeof word);
  return kBig ? __builtin_bswap32(word) : word;
}

template <bool kBig>
struct Bits32 {
  static constexpr int kBytes = 4;
  static float Decode(const uint8_t* bytes) {
    // The divisor is 2^31 - 128, the largest float below 2^31; the highest int32_t has no exact
    // float.
    return static_cast<float>(static_cast<int32_t>(Word32<kBig>(bytes))) * (1 / 2147483520.0f);
  }
};

template <bool kBig>
struct Float32 {
  static constexpr int kBytes = 4;
  // Taken as it is, without limiting it to the range from -1 to 1.
  static float Decode(const uint8_t* bytes) { return std::bit_cast<float>(Word32<kBig>(bytes)); }
};

using Decoder = void (*)(const uint8_t* bytes, int frames, int channels, float* const* dst);

template <class Sample>
void Decode(const uint8_t* bytes, int frames, int channels, float* const* dst) {
  if (channels == 2) {
    float* left = dst[0];
    float* right = dst[1];
    for (int i = 0; i < frames; ++i, bytes += 2 * Sample::kBytes) {
      left[i] = Sample::Decode(bytes);
      right[i] = Sample::Decode(bytes + Sample::kBytes);
    }
    return;
  }
  // One channel after the other, each stepping over a whole frame: with three channels of 16 bits,
  // channel 1 starts at byte 2 and advances by 6.
  for (int channel = 0; channel < channels; ++channel) {
    const uint8_t* at = bytes + channel * Sample::kBytes;
    for (int i = 0; i < frames; ++i, at += channels * Sample::kBytes) {
      dst[channel][i] = Sample::Decode(at);
    }
  }
}

template <bool kBig>
Decoder GetDecoder(const YPCMFormat& format) {
  switch (format.bitsPerSample) {
    case 8:
      return Decode<Bits8<kBig>>;
    case 16:
      return Decode<Bits16<kBig>>;
    case 24:
      return Decode<Bits24<kBig>>;
    case 32:
      return format.floatSamples ? Decode<Float32<kBig>> : Decode<Bits32<kBig>>;
    default:
      // IsPossible lets widths such as 12 or 20 pass; they fail here, before AppendPCMSamples has
      // grown the buffer.
      throw YException(Translate("Invalid source bitrate."));
  }
}

}  // namespace

void AppendPCMSamples(YAudioSampleBuffer& buffer, const uint8_t* bytes, int frames,
                      const YPCMFormat& format) {
  const Decoder decode = format.bigEndian ? GetDecoder<true>(format) : GetDecoder<false>(format);
  // The old length is where the new frames go, so it is taken before Grow. The channel pointers
  // are fetched after it, since growing may move the arrays.
  const int first = buffer.Length();
  buffer.Grow(frames);
  float* dst[YAudioSampleBuffer::kMaxChannels];
  for (int i = 0; i < format.channels; ++i) dst[i] = buffer.Channel(i) + first;
  decode(bytes, frames, format.channels, dst);
}

void ReadPCMSamples(YAudioSampleBuffer& buffer, YStream& stream, int64_t byteCount,
                    const YPCMFormat& format, const YString& failure) {
  // The format needs at least one channel and 8 bits, or this divides by zero. An incomplete last
  // frame is dropped: 1003 bytes at 4 per frame give 250 frames.
  const int64_t frames = byteCount / format.BytesPerFrame();
  if (frames * format.BytesPerFrame() > stream.GetSize() - stream.GetPosition()) {
    YThrowInvalidContents(failure);
  }
  buffer.Allocate(format.channels, 0);
  // Room for everything at once, so that appending the pieces moves no samples.
  buffer.Reserve(static_cast<int>(frames));
  ReadInPieces(stream, static_cast<int>(frames), format.BytesPerFrame(), failure,
               [&](const uint8_t* bytes, int /*first*/, int count) {
                 AppendPCMSamples(buffer, bytes, count, format);
               });
}

void ReadInPieces(YStream& stream, int count, int bytesPerItem, const YString& failure,
                  const std::function<void(const uint8_t*, int, int)>& take) {
  uint8_t bytes[32768];
  // Only whole items go into a piece: at 6 bytes each, 5461 of them fill 32766 bytes. An item has
  // to fit into the array, or the loop would not advance.
  const int most = static_cast<int>(sizeof bytes) / bytesPerItem;
  for (int first = 0, items; first < count; first += items) {
    items = std::min(most, count - first);
    if (stream.Read(bytes, items * bytesPerItem) < items * bytesPerItem) {
      YThrowInvalidContents(failure);
    }
    take(bytes, first, items);
  }
}

void SkipChunk(YStream& stream, int64_t length) {
  stream.Seek(length, YSeekOrigin::Current);
  uint8_t next;
  // A byte other than 0 already belongs to the next identifier and is given back. At the end of
  // the stream there is none to return.
  if (length % 2 != 0 && stream.Read(&next, 1) == 1 && next != 0)
    stream.Seek(-1, YSeekOrigin::Current);
}
