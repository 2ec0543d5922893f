#include "dsp/audiofile/mpeg_source.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "dsp/audiofile/pcm.h"
#include "text/exception.h"

namespace {

constexpr int64_t kToTheEnd = std::numeric_limits<int64_t>::max();

/// A big-endian number; 0 where the stream has ended.
uint32_t ReadBig(YStream& stream, int byteCount) {
  uint8_t bytes[4];
  if (stream.Read(bytes, byteCount) < byteCount) return 0;
  uint32_t number = 0;
  for (int i = 0; i < byteCount; ++i) number = number << 8 | bytes[i];
  return number;
}

/// Each byte of the length has 7 bits.
uint32_t ReadTagLength(YStream& stream) {
  const uint32_t coded = ReadBig(stream, 4);
  return (coded & 0x7F) | (coded >> 1 & 0x3F80) | (coded >> 2 & 0x1FC000) |
         (coded >> 3 & 0xFE00000);
}

}  // namespace

YMPEGSource::YMPEGSource(YStream& stream) : stream_(stream), left_(kToTheEnd) {
  char start[4] = {};
  const int64_t count = stream.Read(start, sizeof start);
  const auto startsWith = [&](const char* text, size_t length) {
    return std::memcmp(start, text, length) == 0;
  };
  if (startsWith("\0\0\1\xBA", 4)) {
    isPacked_ = true;
    if (!FindPacket()) YThrowInvalidContents("MPEG stream header error.");
  } else if (startsWith("RIFF", 4)) {
    stream.Seek(8, YSeekOrigin::Current);
    FindDataChunk();
  } else if (startsWith("INFO", 4)) {
    const auto length = static_cast<int32_t>(ReadBig(stream, 4));
    if (length < 0) YThrowInvalidContents("Invalid MPEG header in WAVE file.");
    stream.Seek(length, YSeekOrigin::Current);
  } else if (startsWith("ID3", 3)) {
    stream.Seek(2, YSeekOrigin::Current);
    stream.Seek(ReadTagLength(stream), YSeekOrigin::Current);
  } else {
    stream.Seek(-count, YSeekOrigin::Current);
    SkipToFrame();
  }
}

/// Every frame starts with 11 bits that are 1. Behind junk, all 16 of them are no frame.
void YMPEGSource::SkipToFrame() {
  constexpr int kMost = 1024;
  uint8_t bytes[kMost + 1];
  const int64_t count = stream_.Read(bytes, sizeof bytes);
  const auto isFrame = [&](int64_t i) {
    return bytes[i] == 0xFF && bytes[i + 1] >= 0xE0 && (i == 0 || bytes[i + 1] != 0xFF);
  };
  int64_t start = 0;
  while (start + 1 < count && !isFrame(start)) ++start;
  stream_.Seek(start - count, YSeekOrigin::Current);
}

void YMPEGSource::FindDataChunk() {
  while (true) {
    char id[4];
    int32_t length = 0;
    if (stream_.Read(id, sizeof id) < 4 || stream_.Read(&length, sizeof length) < 4 || length < 0) {
      YThrowInvalidContents("Invalid MPEG header in WAVE file.");
    }
    if (std::memcmp(id, "data", 4) == 0) {
      left_ = length;
      return;
    }
    SkipChunk(stream_, length);
  }
}

/// Goes to the next packet of the first audio stream that has something in it.
bool YMPEGSource::FindPacket() {
  constexpr uint8_t kFirstWithLength = 0xBB, kAudio = 0xC0;
  uint32_t code = 0xFFFFFFFF;
  for (uint8_t byte; stream_.Read(&byte, 1) == 1;) {
    code = code << 8 | byte;
    // Other start codes stand before headers in which none can occur.
    if (code >> 8 != 1 || byte < kFirstWithLength) continue;
    const int64_t length = ReadBig(stream_, 2);
    left_ = byte == kAudio ? SkipPacketHeader(length) : 0;
    if (left_ > 0) return true;
    if (byte != kAudio) stream_.Seek(length, YSeekOrigin::Current);
    code = 0xFFFFFFFF;
  }
  return false;
}

int64_t YMPEGSource::SkipPacketHeader(int64_t count) {
  const auto take = [&](int bytes) {
    count -= bytes;
    return ReadBig(stream_, bytes);
  };
  const auto skip = [&](int64_t bytes) {
    bytes = std::min(bytes, count);
    count -= bytes;
    stream_.Seek(bytes, YSeekOrigin::Current);
  };
  if (count < 3) {
    skip(count);
    return 0;
  }
  uint32_t first = take(1);
  if (first >> 6 == 2) {  // MPEG-2: flags, and the length of what belongs to them
    take(1);
    skip(take(1));
    return count;
  }
  while (first == 0xFF && count > 0) first = take(1);  // stuffing
  if (first >> 6 == 1 && count > 1) {                  // the size of the decoder's buffer
    take(1);
    first = take(1);
  }
  // Time stamps for playing, or for playing and decoding.
  if (first >> 4 == 2) skip(4);
  if (first >> 4 == 3) skip(9);
  return count;
}

int64_t YMPEGSource::Read(std::span<uint8_t> buffer) {
  int64_t done = 0;
  while (done < static_cast<int64_t>(buffer.size())) {
    if (left_ == 0 && !(isPacked_ && FindPacket())) break;
    const int64_t wanted = std::min<int64_t>(buffer.size() - done, left_);
    const int64_t count = stream_.Read(buffer.data() + done, wanted);
    if (count < 1) break;
    done += count;
    if (left_ != kToTheEnd) left_ -= count;
  }
  return done;
}
