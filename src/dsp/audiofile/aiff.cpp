// AIFF with integer samples; the compressed kind, AIFC, is refused.
#include <cmath>
#include <cstring>

#include "dsp/audiofile/audio_file.h"
#include "dsp/audiofile/pcm.h"
#include "text/exception.h"

namespace {

constexpr char kNoAIFF[] = "The stream is not an AIFF standard file.";

/// A number whose highest byte comes first.
template <class Integer>
Integer ReadBig(YStream& stream) {
  // The bytes gather in 32 bits, so Integer may have at most four bytes. The cast then restores
  // the sign: FF FE gives 0xFFFE, which is -2 as int16_t.
  uint8_t bytes[sizeof(Integer)];
  stream.ReadExactly(bytes, sizeof bytes);
  uint32_t value = 0;
  for (const uint8_t byte : bytes) value = value << 8 | byte;
  return static_cast<Integer>(value);
}

// Uses up the four bytes whether they match or not.
bool ReadsAs(YStream& stream, const char* expected) {
  char id[4];
  stream.ReadExactly(id, sizeof id);
  return std::memcmp(id, expected, sizeof id) == 0;
}

/// The sample rate is stored as an extended float: sign and exponent, then 64 bits of mantissa.
double ReadExtended(YStream& stream) {
  const auto head = ReadBig<uint16_t>(stream);
  const auto high = ReadBig<uint32_t>(stream), low = ReadBig<uint32_t>(stream);
  const int exponent = (head & 0x7FFF) - 16383;
  // An exponent of all ones means infinity or no number; ReadAIFFFile refuses both through
  // isfinite.
  if (exponent == 0x7FFF - 16383) return INFINITY;
  // The top bit of the mantissa counts 2^exponent. For 44100, head is 0x400E and exponent 15; high
  // is 0xAC440000, and scaled by 2^-16 it gives 44100.
  const double value = std::ldexp(high, exponent - 31) + std::ldexp(low, exponent - 63);
  return head & 0x8000 ? -value : value;
}

}  // namespace

void ReadAIFFFile(YAudioSampleBuffer& buffer, YStream& stream) {
  buffer.Release();
  if (!ReadsAs(stream, "FORM")) YThrowInvalidContents(kNoAIFF);
  ReadBig<int32_t>(stream);
  if (!ReadsAs(stream, "AIFF")) YThrowInvalidContents(kNoAIFF);

  YPCMFormat format{.bigEndian = true};
  // Only the samples or an exception end this loop. COMM has to come before SSND, because format
  // starts without channels and IsPossible then refuses it.
  while (true) {
    char id[4];
    stream.ReadExactly(id, sizeof id);
    const auto length = ReadBig<int32_t>(stream);
    if (length < 0) YThrowInvalidContents(kNoAIFF);
    if (std::memcmp(id, "COMM", 4) == 0) {
      format.channels = ReadBig<int16_t>(stream);
      ReadBig<int32_t>(stream);  // the number of frames, which follows from the length of the data
      format.bitsPerSample = ReadBig<int16_t>(stream);
      buffer.sampleRate = std::floor(ReadExtended(stream) + 0.5);
      // The fields above take 2 + 4 + 2 + 10 = 18 bytes; a shorter chunk would make SkipChunk go
      // backwards.
      if (length < 18 || !std::isfinite(buffer.sampleRate)) YThrowInvalidContents(kNoAIFF);
      SkipChunk(stream, length - 18);
    } else if (std::memcmp(id, "SSND", 4) == 0) {
      if (!format.IsPossible()) YThrowInvalidContents(kNoAIFF);
      const int64_t offset = ReadBig<uint32_t>(stream);
      ReadBig<int32_t>(stream);
      // Offset and block size take 8 bytes of the chunk. As offset is never negative, a length
      // below 8 fails here too, and the byte count passed on stays at 0 or more.
      if (offset > length - 8) YThrowInvalidContents("Could not load AIFF samples.");
      stream.Seek(offset, YSeekOrigin::Current);
      buffer.bitsPerSample = format.bitsPerSample;
      buffer.floatSource = false;
      return ReadPCMSamples(buffer, stream, length - 8 - offset, format,
                            "Could not load AIFF samples.");
    } else {
      SkipChunk(stream, length);
    }
  }
}
