#include <FLAC/stream_decoder.h>

#include <algorithm>
#include <cmath>
#include <exception>
#include <limits>
#include <memory>

#include "dsp/audiofile/audio_file.h"
#include "text/exception.h"

namespace {

/// What the decoder's callbacks work with. They are called from C, so no exception may leave them.
struct Client {
  YAudioSampleBuffer& buffer;
  YStream& stream;
  int64_t length = 0;            // in frames, as the file names it
  bool accepted = false;         // whether the buffer has the shape of a stream that can be loaded
  std::exception_ptr failure{};  // of the buffer, which has no room for the sound

  static Client& From(void* data) { return *static_cast<Client*>(data); }
};

/// Runs a callback's body; when it throws, the decoder gets `failure`, and the exception is kept
/// for those who want to tell more.
template <class Status, class Body>
Status Shielded(Status failure, Body&& body, std::exception_ptr* kept = nullptr) noexcept {
  try {
    return body();
  } catch (...) {
    if (kept) *kept = std::current_exception();
    return failure;
  }
}

FLAC__StreamDecoderReadStatus Read(const FLAC__StreamDecoder*, FLAC__byte* target, size_t* count,
                                   void* data) {
  return Shielded(FLAC__STREAM_DECODER_READ_STATUS_ABORT, [&] {
    if (*count == 0) return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
    *count = Client::From(data).stream.Read(target, *count);
    return *count == 0 ? FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM
                       : FLAC__STREAM_DECODER_READ_STATUS_CONTINUE;
  });
}

FLAC__StreamDecoderSeekStatus Seek(const FLAC__StreamDecoder*, FLAC__uint64 offset, void* data) {
  return Shielded(FLAC__STREAM_DECODER_SEEK_STATUS_ERROR, [&] {
    Client::From(data).stream.Seek(offset);
    return FLAC__STREAM_DECODER_SEEK_STATUS_OK;
  });
}

FLAC__StreamDecoderTellStatus Tell(const FLAC__StreamDecoder*, FLAC__uint64* offset, void* data) {
  return Shielded(FLAC__STREAM_DECODER_TELL_STATUS_ERROR, [&] {
    *offset = Client::From(data).stream.GetPosition();
    return FLAC__STREAM_DECODER_TELL_STATUS_OK;
  });
}

FLAC__StreamDecoderLengthStatus Length(const FLAC__StreamDecoder*, FLAC__uint64* length,
                                       void* data) {
  return Shielded(FLAC__STREAM_DECODER_LENGTH_STATUS_ERROR, [&] {
    *length = Client::From(data).stream.GetSize();
    return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
  });
}

FLAC__bool IsEnd(const FLAC__StreamDecoder*, void* data) {
  return Shielded<FLAC__bool>(true, [&] { return Client::From(data).stream.IsEnd(); });
}

void TakeMetadata(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* block, void* data) {
  if (block->type != FLAC__METADATA_TYPE_STREAMINFO) return;
  const FLAC__StreamMetadata_StreamInfo& info = block->data.stream_info;
  Client& client = Client::From(data);
  const auto accept = [&] {
    if (info.total_samples < 1 || info.total_samples > std::numeric_limits<int32_t>::max() ||
        info.sample_rate < 11000 || info.sample_rate > 9999999 || info.bits_per_sample < 8 ||
        info.channels < 1 || info.channels > YAudioSampleBuffer::kMaxChannels) {
      return false;
    }
    client.length = static_cast<int64_t>(info.total_samples);
    client.buffer.Allocate(info.channels, 0);
    client.buffer.sampleRate = info.sample_rate;
    client.buffer.bitsPerSample = info.bits_per_sample;
    // The number of samples is a claim. Files smaller than a byte for each are rare, and may grow.
    client.buffer.Reserve(std::min<int64_t>(info.total_samples, client.stream.GetSize()));
    return true;
  };
  client.accepted = Shielded(false, accept, &client.failure);
}

FLAC__StreamDecoderWriteStatus Write(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                     const FLAC__int32* const samples[], void* data) {
  Client& client = Client::From(data);
  const auto append = [&] {
    YAudioSampleBuffer& buffer = client.buffer;
    const int first = buffer.Length(), count = frame->header.blocksize;
    // A frame may lie about its channels, and has no samples for those that it lacks.
    if (!client.accepted || static_cast<int>(frame->header.channels) != buffer.ChannelCount() ||
        first > std::numeric_limits<int32_t>::max() - count) {
      return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    }
    buffer.Grow(count);
    const float factor = std::ldexp(1 / 2147483520.0f, 32 - frame->header.bits_per_sample);
    for (int channel = 0; channel < buffer.ChannelCount(); ++channel) {
      float* target = buffer.Channel(channel) + first;
      for (int i = 0; i < count; ++i) target[i] = samples[channel][i] * factor;
    }
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
  };
  return Shielded(FLAC__STREAM_DECODER_WRITE_STATUS_ABORT, append, &client.failure);
}

void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

}  // namespace

void ReadFLACFile(YAudioSampleBuffer& buffer, YStream& stream) {
  const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
      FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
  if (!decoder) throw YException(Translate("Error allocating flac decoder."));
  buffer.Release();
  Client client{buffer, stream};
  if (FLAC__stream_decoder_init_stream(decoder.get(), Read, Seek, Tell, Length, IsEnd, Write,
                                       TakeMetadata, IgnoreError,
                                       &client) != FLAC__STREAM_DECODER_INIT_STATUS_OK) {
    throw YException(Translate("Error initializing flac decoder."));
  }
  // A file that was cut off ends like any other.
  if (!FLAC__stream_decoder_process_until_end_of_stream(decoder.get()) || !client.accepted ||
      buffer.Length() < client.length) {
    if (client.failure) std::rethrow_exception(client.failure);
    throw YException(Translate("Could not load flac file."));
  }
}
