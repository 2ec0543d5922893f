// YAF, the "Kestova Audio File": a header, then each channel as a run of integers, and the peak
// that the largest integer stands for.
#include <cstring>

#include "dsp/audiofile/audio_file.h"
#include "dsp/audiofile/pcm.h"
#include "text/exception.h"

namespace {

// Read in one go, so the unused parts are needed to keep the others in place: `sampleRate` at byte
// 36, `peak` at byte 48.
struct Header {
  char magic[4];
  char unused[32];
  int32_t sampleRate;
  int32_t channels;
  int32_t frames;
  float peak;
  char unusedToo[8];
};
static_assert(sizeof(Header) == 60);

}  // namespace

void ReadYAFFile(YAudioSampleBuffer& buffer, YStream& stream) {
  buffer.Release();
  Header header;
  if (stream.Read(&header, sizeof header) < int64_t(sizeof header)) {
    YThrowInvalidContents("No YAF header found.");
  }
  // The limit on channels also keeps `Channel` within the buffer's fixed array.
  if (std::memcmp(header.magic, "YAF1", 4) != 0 || header.channels < 1 ||
      header.channels > YAudioSampleBuffer::kMaxChannels || header.frames < 1 ||
      header.sampleRate < 1) {
    YThrowInvalidContents("Invalid YAF header.");
  }
  const YString failure = "Could not load samples.";
  // Compared before `Allocate`, so a header can't claim more memory than the stream has samples
  // for. Two channels of 1000 frames need 8000 bytes; more may follow. The product is formed in 64
  // bits, as it can exceed 32.
  if (int64_t(header.channels) * header.frames > (stream.GetSize() - stream.GetPosition()) / 4) {
    YThrowInvalidContents(failure);
  }
  buffer.sampleRate = header.sampleRate;
  buffer.scale = header.peak;
  buffer.bitsPerSample = 32;
  buffer.Allocate(header.channels, header.frames);
  // With a peak of 0.5, the integer 1073741824 becomes about 0.25. A double holds each 32-bit
  // integer exactly, so rounding to float comes last.
  const double factor = header.peak / 2147483647.0;
  for (int channel = 0; channel < header.channels; ++channel) {
    float* samples = buffer.Channel(channel);
    ReadInPieces(stream, header.frames, 4, failure,
                 [&](const uint8_t* bytes, int first, int count) {
                   for (int i = 0; i < count; ++i) {
                     int32_t sample;
                     std::memcpy(&sample, bytes + 4 * i, sizeof sample);
                     samples[first + i] = static_cast<float>(sample * factor);
                   }
                 });
  }
}
