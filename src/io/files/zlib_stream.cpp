#include "io/files/zlib_stream.h"

#include <algorithm>
#include <limits>

#include "text/exception.h"

namespace {
// zlib counts in 32 bits.
constexpr int64_t kMostAtOnce = std::numeric_limits<int32_t>::max();

YException InvalidContent(YErrorCode code) {
  return YException(Translate("Source compressed stream has invalid content."), code);
}
}  // namespace

void YZLibStream::Initialize(YStream* target, bool deflating, int32_t quality) {
  Close();
  total_ = 0;
  if (!target) return;
  stream_ = {};
  if (deflating) {
    if (deflateInit(&stream_, std::clamp((quality - 1) / 10, 0, 9)) != Z_OK) {
      throw YException(Translate("Could not initialize deflating."), YErrorCode::Open);
    }
  } else if (inflateInit(&stream_) != Z_OK) {
    throw YException(Translate("Could not initialize inflating."), YErrorCode::Open);
  }
  target_ = target;
  state_ = deflating ? State::Deflating : State::Inflating;
}

void YZLibStream::Release() noexcept {
  if (state_ == State::Deflating) deflateEnd(&stream_);
  if (state_ == State::Inflating) inflateEnd(&stream_);
  state_ = State::Closed;
}

void YZLibStream::Close() {
  if (state_ == State::Deflating) {
    throw YException("ZLIB stream has not been terminated.", YErrorCode::Data);
  }
  Release();
  target_ = nullptr;
}

void YZLibStream::Deflate(int flush) {
  do {
    stream_.next_out = area_;
    stream_.avail_out = kArea;
    deflate(&stream_, flush);
    const auto produced = static_cast<int64_t>(kArea - stream_.avail_out);
    if (produced > 0) target_->Write(area_, produced);
  } while (stream_.avail_out == 0);
}

void YZLibStream::Write(const void* data, int64_t count) {
  if (state_ != State::Deflating) return YStream::Write(data, count);
  const auto* bytes = static_cast<const uint8_t*>(data);
  for (int64_t rest = count; rest > 0;) {
    const int64_t piece = std::min(rest, kMostAtOnce);
    stream_.next_in = const_cast<Bytef*>(bytes);
    stream_.avail_in = static_cast<uInt>(piece);
    Deflate(Z_NO_FLUSH);
    bytes += piece;
    rest -= piece;
    total_ += piece;
  }
}

void YZLibStream::Finish() {
  if (state_ != State::Deflating) return;
  stream_.avail_in = 0;
  Deflate(Z_FINISH);
  Release();
}

uInt YZLibStream::Inflate(uint8_t* target, uInt room) {
  if (stream_.avail_in == 0) {
    const int64_t got = target_->Read(area_, kArea);
    if (got < 1) throw InvalidContent(YErrorCode::General);
    stream_.next_in = area_;
    stream_.avail_in = static_cast<uInt>(got);
  }
  stream_.next_out = target;
  stream_.avail_out = room;
  const int result = inflate(&stream_, Z_SYNC_FLUSH);
  if (result == Z_STREAM_END) {
    Release();
    state_ = State::Ended;
  } else if (result != Z_OK && result != Z_BUF_ERROR) {
    throw InvalidContent(YErrorCode::Data);
  }
  return room - stream_.avail_out;
}

int64_t YZLibStream::Read(void* buffer, int64_t count) {
  if (state_ == State::Ended || count < 1) return 0;
  if (state_ != State::Inflating) return YStream::Read(buffer, count);
  auto* bytes = static_cast<uint8_t*>(buffer);
  int64_t read = 0;
  while (read < count && state_ == State::Inflating) {
    const uInt produced =
        Inflate(bytes + read, static_cast<uInt>(std::min(count - read, kMostAtOnce)));
    read += produced;
    total_ += produced;
  }
  return read;
}

bool YZLibStream::IsEnd() {
  // The end mark may still be unread behind the last byte. With room for nothing, all input goes
  // only when there is no byte in it.
  uint8_t none;
  while (state_ == State::Inflating) {
    Inflate(&none, 0);
    if (stream_.avail_in > 0) break;
  }
  return state_ == State::Ended;
}
