#include "io/files/stream.h"

#include <algorithm>
#include <string>

#include "text/exception.h"
#include "text/formatter.h"
#include "text/loose_text.h"

namespace {
constexpr int64_t kPiece = 1024;
constexpr int64_t kCopyPiece = 4096;
}  // namespace

void YThrowNotImplemented(const YString& operation) {
  throw YException(YFormat(Translate("Service \"{0}\" is not implemented."), Translate(operation)),
                   YErrorCode::NotProvided);
}

YStream& YStream::GetSubStream() {
  YThrowNotImplemented("return substream");
}
void YStream::Write(const void*, int64_t) {
  YThrowNotImplemented("write to stream");
}
int64_t YStream::Read(void*, int64_t) {
  YThrowNotImplemented("read from stream");
}
int64_t YStream::GetPosition() {
  YThrowNotImplemented("get stream position");
}
int64_t YStream::GetSize() {
  YThrowNotImplemented("stream size detection");
}
bool YStream::IsEnd() {
  YThrowNotImplemented("end of stream test");
}
void YStream::Flush() {
  YThrowNotImplemented("flush stream");
}
void YStream::Truncate() {
  YThrowNotImplemented("truncate stream");
}

void YStream::ReadExactly(void* buffer, int64_t count) {
  if (count > 0 && Read(buffer, count) < count) ThrowReadFailure();
}

void YStream::ThrowReadFailure() {
  throw YException(Translate("Could not read required data from stream."), YErrorCode::Data);
}

void YStream::WritePadding(int64_t count) {
  static constexpr char kZeros[kPiece] = {};
  for (; count > 0; count -= kPiece) Write(kZeros, std::min(count, kPiece));
}

void YStream::WriteString(const YString& text) {
  const YDataBlock bytes = text.ToUTF8();
  Write(bytes.Data(), static_cast<int64_t>(bytes.Size()));
}

void YStream::WriteLine(const YString& text) {
  WriteString(text);
  Write("\n", 1);
}

YLineStatus YStream::ReadLine(char* buffer, int32_t capacity) {
  YLineStatus status = YLineStatus::None;
  int32_t stored = 0;
  while (stored < capacity - 1) {
    char byte;
    if (Read(&byte, 1) < 1) {
      buffer[stored] = 0;
      return status;
    }
    if (byte == 0 || byte == '\n') {
      buffer[stored] = 0;
      return YLineStatus::Complete;
    }
    if (byte == '\r') continue;
    buffer[stored++] = byte;
    status = YLineStatus::Complete;
  }
  buffer[stored] = 0;
  return YLineStatus::Continues;
}

bool YStream::TryReadTextLine(YString& line) {
  std::string bytes;
  char piece[256];
  YLineStatus status;
  do {
    status = ReadLine(piece, sizeof piece);
    bytes += piece;
  } while (status == YLineStatus::Continues);
  line = YDecodeLoosely(bytes);
  return status != YLineStatus::None || !bytes.empty();
}

YString YStream::ReadTextLine() {
  YString line;
  if (!TryReadTextLine(line)) {
    throw YException(Translate("Could not load a line from stream."), YErrorCode::Data);
  }
  return line;
}

YString YStream::ReadAllText(bool fromStart) {
  if (fromStart) Seek(0);
  std::string bytes;
  char piece[kPiece];
  for (int64_t count; (count = Read(piece, kPiece)) > 0;) {
    for (const char byte : std::string_view(piece, static_cast<size_t>(count))) {
      const auto code = static_cast<unsigned char>(byte);
      if (code == 0) {
        bytes += '\n';
      } else if (code >= ' ' || code == '\t' || code == '\n') {
        bytes += byte;
      }
    }
  }
  return YDecodeLoosely(bytes);
}

void YStream::Seek(int64_t offset, YSeekOrigin origin) {
  int64_t distance = offset;
  switch (origin) {
    case YSeekOrigin::Start:
      distance -= GetPosition();
      break;
    case YSeekOrigin::Current:
      break;
    case YSeekOrigin::End:
      distance -= GetPosition();
      distance += GetSize();
      break;
    default:
      throw YException("Invalid seek origin.", YErrorCode::InvalidArgument);
  }
  if (distance < 0) YThrowNotImplemented("backward seek in a stream");
  char skipped[kPiece];
  while (distance > 0) {
    const int64_t wanted = std::min(distance, kPiece);
    if (Read(skipped, wanted) < wanted) return;
    distance -= wanted;
  }
}

void YStream::CopyTo(YStream& target) {
  char piece[kCopyPiece];
  int64_t count;
  do {
    count = Read(piece, kCopyPiece);
    if (count > 0) target.Write(piece, count);
  } while (count == kCopyPiece);
}
