// MPEG audio of layers I to III.
#include <mpg123.h>

#include <limits>
#include <memory>

#include "dsp/audiofile/audio_file.h"
#include "dsp/audiofile/mpeg_source.h"
#include "dsp/audiofile/pcm.h"
#include "text/exception.h"

namespace {

/// Called from C, so no exception may leave it.
ssize_t Read(void* source, void* buffer, size_t count) noexcept {
  try {
    return static_cast<YMPEGSource*>(source)->Read({static_cast<uint8_t*>(buffer), count});
  } catch (...) {
    return -1;
  }
}

off_t RefuseToSeek(void*, off_t, int) noexcept {
  return -1;
}

}  // namespace

void ReadMP3File(YAudioSampleBuffer& buffer, YStream& stream) {
  buffer.Release();
  YMPEGSource source(stream);
  const std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> decoder(
      mpg123_new(nullptr, nullptr), mpg123_delete);
  mpg123_handle* const handle = decoder.get();
  constexpr double kIgnored = 0;
  if (!handle ||
      // Every sample counts, also what the encoder has put around the sound.
      mpg123_param(handle, MPG123_REMOVE_FLAGS, MPG123_GAPLESS, kIgnored) != MPG123_OK ||
      // Frames of free format end where the next one starts, so the decoder has to look ahead.
      mpg123_param(handle, MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_SKIP_ID3V2 | MPG123_SEEKBUFFER,
                   kIgnored) != MPG123_OK ||
      mpg123_format_none(handle) != MPG123_OK ||
      mpg123_format2(handle, 0, MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16) != MPG123_OK ||
      mpg123_replace_reader_handle(handle, Read, RefuseToSeek, nullptr) != MPG123_OK ||
      mpg123_open_handle(handle, &source) != MPG123_OK) {
    YThrowInvalidContents("Error decompressing MPEG stream.");
  }
  long rate = 0;
  int channels = 0, encoding = 0;
  if (mpg123_getformat(handle, &rate, &channels, &encoding) != MPG123_OK) {
    YThrowInvalidContents("Error initializing MPEG decoder.");
  }
  // Later frames may differ. The decoder then brings them to the form of the first one.
  mpg123_format_none(handle);
  if (mpg123_format(handle, rate, channels, encoding) != MPG123_OK) {
    YThrowInvalidContents("Error decompressing MPEG stream.");
  }

  const YPCMFormat format{channels, 16};
  buffer.Allocate(channels, 0);
  buffer.sampleRate = static_cast<double>(rate);
  buffer.bitsPerSample = format.bitsPerSample;
  uint8_t bytes[32768];
  int status = MPG123_OK;
  while (status == MPG123_OK || status == MPG123_NEW_FORMAT) {
    size_t count = 0;
    status = mpg123_read(handle, bytes, sizeof bytes, &count);
    const int frames = static_cast<int>(count) / format.BytesPerFrame();
    if (frames > std::numeric_limits<int>::max() - buffer.Length()) break;
    AppendPCMSamples(buffer, bytes, frames, format);
  }
  // Damage ends the sound early, as in every player. But where there is next to nothing before it,
  // other data have looked like a frame by chance.
  if (status == MPG123_ERR && buffer.Length() < rate / 10) {
    YThrowInvalidContents("Error decompressing MPEG stream.");
  }
}
