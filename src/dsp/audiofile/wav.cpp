// RIFF WAVE with integer or floating-point samples.
#include <cstring>

#include "dsp/audiofile/audio_file.h"
#include "dsp/audiofile/pcm.h"
#include "text/exception.h"

namespace {

// Only plain integer and floating-point samples are taken; `ReadFormat` refuses each other tag.
constexpr int16_t kIntegerTag = 1, kFloatTag = 3;

// Anything short of `count` bytes ends the load with `failure`, so callers go on only with a
// completely filled target.
void Require(YStream& stream, void* target, int count, const YString& failure) {
  if (stream.Read(target, count) < count) YThrowInvalidContents(failure);
}

// The length is signed, so a chunk of 2 GiB or more reads as negative and is refused. An empty
// chunk passes.
int32_t ReadLength(YStream& stream, const YString& failure) {
  int32_t length = 0;
  Require(stream, &length, sizeof length, failure);
  if (length < 0) YThrowInvalidContents(failure);
  return length;
}

// Filled straight from the stream, so order and sizes of the members must stay those of the file.
// The chunk's identifier has been read before; the length comes first.
struct FormatChunk {
  int32_t length;
  int16_t tag;
  int16_t channels;
  int32_t sampleRate;
  int32_t byteRate;
  int16_t blockAlign;
  int16_t bitsPerSample;
};
static_assert(sizeof(FormatChunk) == 20);

FormatChunk ReadFormat(YStream& stream) {
  FormatChunk chunk;
  Require(stream, &chunk, sizeof chunk, "No format chunk found.");
  // 24 bits may lie in four bytes each, and nothing tells in which three. The size of other frames
  // is wrong in too many files to ask for it.
  const bool isPadded = chunk.bitsPerSample == 24 && chunk.blockAlign == 4 * chunk.channels;
  if ((chunk.tag != kIntegerTag && chunk.tag != kFloatTag) || isPadded) {
    YThrowInvalidContents("Invalid WAVE file format tag contents.");
  }
  // The length counts only what lies behind itself, of which 20 − 4 = 16 bytes are read by now. A
  // chunk that names 18 leaves 2 to skip, and one that names fewer than 16 is refused, so the rest
  // is never negative.
  constexpr int kRead = sizeof chunk - sizeof chunk.length;
  if (chunk.length < kRead) YThrowInvalidContents("No format chunk found.");
  SkipChunk(stream, chunk.length - kRead);
  return chunk;
}

}  // namespace

void ReadWAVStream(YAudioSampleBuffer& buffer, YStream& stream) {
  // Goes first, so that a load that fails in the header or the chunks leaves no samples of an
  // earlier file.
  buffer.Release();
  char header[12];
  Require(stream, header, sizeof header, "No WAVE header found.");
  if (std::memcmp(header, "RIFF", 4) != 0) {
    YThrowInvalidContents("The stream is not a RIFF standard file.");
  }
  if (std::memcmp(header + 8, "WAVE", 4) != 0) YThrowInvalidContents("Not a WAVE file.");

  YPCMFormat format;
  // Chunks are taken as they come until the samples start, so the format has to precede them. If
  // it occurs twice, the later one counts. A stream that ends without samples leaves the loop
  // through `Require`.
  while (true) {
    char id[4];
    Require(stream, id, sizeof id, "No chunk identifier found.");
    if (std::memcmp(id, "fmt ", 4) == 0) {
      const FormatChunk chunk = ReadFormat(stream);
      format = {chunk.channels, chunk.bitsPerSample, chunk.tag == kFloatTag};
      buffer.sampleRate = chunk.sampleRate;
    } else if (std::memcmp(id, "data", 4) == 0) {
      break;
    } else {
      // Chunks are padded to an even length: one of 5 bytes takes up 6. In 64 bits, the added byte
      // can't overflow the greatest length.
      const int64_t length = ReadLength(stream, "No unknown chunk length found.");
      stream.Seek(length + length % 2, YSeekOrigin::Current);
    }
  }
  int32_t length = 0;
  Require(stream, &length, sizeof length, "No data chunk length found.");
  // Unlike the chunks that are skipped, this one may not be empty either.
  if (length < 1) YThrowInvalidContents("Invalid data chunk length.");
  if (!format.IsPossible()) YThrowInvalidContents("No format chunk found.");
  buffer.bitsPerSample = format.bitsPerSample;
  buffer.floatSource = format.floatSamples;
  ReadPCMSamples(buffer, stream, length, format, "Could not load WAV samples.");
}
