#include "io/files/text_stream.h"

#include <algorithm>
#include <utility>

#include "io/files/stream.h"
#include "text/exception.h"

YTextReader::YTextReader(YStream& source, const YString& encoding, int32_t capacity)
    : source_(source),
      codec_(&YEncoding::FindCodec(encoding)),
      buffer_(static_cast<size_t>(std::max(capacity, 1))) {
  codec_->ReadMark(source);
}

std::span<const uint8_t> YTextReader::Peek() {
  if (position_ == filled_) {
    const int64_t count = source_.Read(buffer_.data(), static_cast<int64_t>(buffer_.size()));
    filled_ = static_cast<size_t>(std::max<int64_t>(count, 0));
    position_ = 0;
  }
  return {buffer_.data() + position_, filled_ - position_};
}

YTextWriter::YTextWriter(YStream& target, const YString& encoding, int32_t capacity)
    : target_(&target),
      codec_(&YEncoding::FindCodec(encoding)),
      buffer_(static_cast<size_t>(std::max(capacity, 1))) {
  codec_->WriteMark(target);
}

YTextWriter::~YTextWriter() {
  guarded("YTextWriter::~YTextWriter", [this] { Detach(); });
}

void YTextWriter::Put(std::span<const uint8_t> bytes) {
  while (!bytes.empty()) {
    if (count_ == buffer_.size()) Flush();
    const auto taken = bytes.first(std::min(bytes.size(), buffer_.size() - count_));
    std::copy(taken.begin(), taken.end(), buffer_.data() + count_);
    count_ += taken.size();
    bytes = bytes.subspan(taken.size());
  }
}

void YTextWriter::Detach() {
  if (target_) Flush();
  target_ = nullptr;
}

void YTextWriter::Flush() {
  // The count falls first: a stream that refuses the bytes must not be offered them again.
  const auto count = static_cast<int64_t>(std::exchange(count_, 0));
  if (count > 0) target_->Write(buffer_.data(), count);
}
