#include "io/files/memory_stream.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>

#include "text/exception.h"

namespace {
constexpr int64_t kLimit = std::numeric_limits<int32_t>::max();
}  // namespace

void YMemoryStream::Attach(const void* bytes, int64_t size) {
  SetDataBlock(YDataBlock::Borrow(bytes, static_cast<size_t>(std::max<int64_t>(size, 0))));
}

void YMemoryStream::SetDataBlock(YDataBlock block) {
  block_ = std::move(block);
  position_ = 0;
}

void YMemoryStream::Compact() {
  if (!block_.IsOwned()) return;
  block_.MutableBytes().shrink_to_fit();
  block_.Refresh();
}

void YMemoryStream::Write(const void* data, int64_t count) {
  if (count < 1) return;
  if (count > kLimit - position_) throw YException(Translate("Out of memory."));
  const auto* source = static_cast<const uint8_t*>(data);
  try {
    std::vector<uint8_t>& bytes = block_.MutableBytes();
    const int64_t overwritten = std::min(count, static_cast<int64_t>(bytes.size()) - position_);
    std::copy_n(source, overwritten, bytes.begin() + position_);
    bytes.insert(bytes.end(), source + overwritten, source + count);
  } catch (const std::bad_alloc&) {
    throw YException(Translate("Out of memory."));
  }
  block_.Refresh();
  position_ += count;
}

int64_t YMemoryStream::Read(void* buffer, int64_t count) {
  count = std::clamp<int64_t>(count, 0, GetSize() - position_);
  if (count > 0) std::memcpy(buffer, GetCurrentData(), static_cast<size_t>(count));
  position_ += count;
  return count;
}

YLineStatus YMemoryStream::ReadLine(char* buffer, int32_t capacity) {
  if (IsEnd()) {
    *buffer = 0;
    return YLineStatus::None;
  }
  YLineStatus status = YLineStatus::Complete;
  for (int32_t room = capacity - 1; !IsEnd();) {
    if (room < 1) {
      status = YLineStatus::Continues;
      break;
    }
    const auto byte = static_cast<char>(*GetCurrentData());
    ++position_;
    if (byte == '\n') break;
    if (byte == '\r') continue;
    *buffer++ = byte;
    --room;
  }
  *buffer = 0;
  return status;
}

void YMemoryStream::Seek(int64_t offset, YSeekOrigin origin) {
  if (origin < YSeekOrigin::Start || origin > YSeekOrigin::End) {
    throw YException("Invalid seek origin.", YErrorCode::InvalidArgument);
  }
  const int64_t base = origin == YSeekOrigin::Start     ? 0
                       : origin == YSeekOrigin::Current ? position_
                                                        : GetSize();
  position_ = std::clamp<int64_t>(base + std::clamp(offset, -kLimit, kLimit), 0, GetSize());
}
