#include "io/files/file_stream.h"

#include <cstring>

#include "io/files/path.h"
#include "platform/file.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {
YException FileError(const YString& message, const YString& name, YErrorCode code) {
  return YException(YFormat(Translate(message), name), code);
}

YException CreationError(const YString& name) {
  if (!PlatformFile::CanWrite(YPath::GetDirectory(name).ToStdString())) {
    return FileError(
        "File \"{0}\" could not be created. Make sure its directory exists and isn't "
        "write-protected.",
        name, YErrorCode::Open);
  }
  return FileError(
      "File \"{0}\" could not be created. Make sure there is no write-protected file already "
      "existing.",
      name, YErrorCode::Open);
}

const char* ModeFor(uint8_t flags) {
  if (flags & YOpenWrite) return flags & YOpenCreate ? "w+b" : "r+b";
  return flags & YOpenRead ? "rb" : nullptr;
}
}  // namespace

YStdFileStream::~YStdFileStream() {
  guarded("YStdFileStream::~YStdFileStream", [this] { YStdFileStream::Close(); });
}

void YStdFileStream::Open(const YString& path, uint8_t flags) {
  Close();
  if (!path.IsEmpty()) name_ = path;
  const std::string file = name_.ToStdString();
  const char* mode = ModeFor(flags);
  const bool creates = flags & YOpenCreate;
  if (!file.empty() && mode) {
    // A write-protected file gives way to a new one; any other keeps its links and its rights.
    if (creates && (flags & YOpenWrite) && !PlatformFile::CanWrite(file)) {
      PlatformFile::DeleteFile(PlatformFile::Resolve(file));
    }
    readHandle_ = writeHandle_ = PlatformFile::Open(file, mode);
  }
  if (!readHandle_) {
    if (creates) throw CreationError(name_);
    throw FileError("File \"{0}\" could not be opened. Make sure it exists.", name_,
                    YErrorCode::Open);
  }
  openSize_ = GetSize();
}

void YStdFileStream::Close() {
  std::FILE* const file = readHandle_;
  const bool wasWriting = last_ == Last::Write;
  readHandle_ = writeHandle_ = nullptr;
  last_ = Last::Neither;
  if (!file) return;
  const bool hadError = std::ferror(file);
  if ((std::fclose(file) != 0 || hadError) && wasWriting) ThrowWriteError();
}

void YStdFileStream::CheckOpen() const {
  if (!IsValid()) {
    throw YException(Translate("File stream is not initialized."), YErrorCode::NotInitialized);
  }
}

void YStdFileStream::ThrowWriteError() const {
  throw FileError("Error writing to file \"{0}\". Probably disk full.", name_, YErrorCode::Data);
}

void YStdFileStream::Turn(Last next) {
  if (last_ != next && last_ != Last::Neither && readHandle_ == writeHandle_) {
    if (fseeko(readHandle_, 0, SEEK_CUR) != 0 && last_ == Last::Write) ThrowWriteError();
  }
  last_ = next;
}

void YStdFileStream::Write(const void* data, int64_t count) {
  CheckOpen();
  if (count < 1) return;
  Turn(Last::Write);
  const auto size = static_cast<size_t>(count);
  if (std::fwrite(data, 1, size, writeHandle_) < size) ThrowWriteError();
}

int64_t YStdFileStream::Read(void* buffer, int64_t count) {
  CheckOpen();
  if (count < 1) return 0;
  Turn(Last::Read);
  const auto size = static_cast<size_t>(count);
  const size_t got = std::fread(buffer, 1, size, readHandle_);
  if (got < size && std::ferror(readHandle_)) {
    throw FileError("Error reading from file \"{0}\".", name_, YErrorCode::Data);
  }
  return static_cast<int64_t>(got);
}

void YStdFileStream::Seek(int64_t offset, YSeekOrigin origin) {
  CheckOpen();
  constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
  const bool isKnown = origin >= YSeekOrigin::Start && origin <= YSeekOrigin::End;
  if (!isKnown || fseeko(readHandle_, offset, kOrigins[static_cast<int32_t>(origin)]) != 0) {
    throw YException(Translate("Could not perform file seek."), YErrorCode::Data);
  }
}

int64_t YStdFileStream::GetPosition() {
  CheckOpen();
  return ftello(readHandle_);
}

int64_t YStdFileStream::GetSize() {
  const int64_t position = GetPosition();
  Seek(0, YSeekOrigin::End);
  const int64_t size = GetPosition();
  Seek(position);
  return size;
}

void YStdFileStream::Flush() {
  CheckOpen();
  if (std::fflush(writeHandle_) != 0) ThrowWriteError();
}

void YStdFileStream::Sync() {
  Flush();
  if (!PlatformFile::Sync(writeHandle_)) ThrowWriteError();
}

void YStdFileStream::Truncate() {
  Flush();
  if (!PlatformFile::Truncate(writeHandle_, GetPosition())) ThrowWriteError();
}

YReplacingFileStream::YReplacingFileStream(const YString& path)
    : target_(PlatformFile::Resolve(path.ToStdString())) {
  name_ = path;
  readHandle_ = writeHandle_ = PlatformFile::CreateBeside(target_, newFile_);
  if (!readHandle_) throw CreationError(name_);
}

YReplacingFileStream::~YReplacingFileStream() {
  if (!newFile_.empty()) PlatformFile::DeleteFile(newFile_);
}

void YReplacingFileStream::Commit() {
  Sync();
  PlatformFile::CopyRights(target_, newFile_);
  if (!PlatformFile::Replace(newFile_, target_)) throw CreationError(name_);
  newFile_.clear();
  Close();
}

YConsoleStream::YConsoleStream() {
  readHandle_ = stdin;
  writeHandle_ = stdout;
}

void YConsoleStream::Close() {
  readHandle_ = writeHandle_ = nullptr;
}

void YConsoleStream::Write(const void* data, int64_t count) {
  if (count > 0) std::fwrite(data, 1, static_cast<size_t>(count), stdout);
}

int64_t YConsoleStream::Read(void* buffer, int64_t count) {
  if (count < 1) return 0;
  return static_cast<int64_t>(std::fread(buffer, 1, static_cast<size_t>(count), stdin));
}

YLineStatus YConsoleStream::ReadLine(char* buffer, int32_t capacity) {
  if (!std::fgets(buffer, capacity, stdin)) {
    *buffer = 0;
    return YLineStatus::None;
  }
  buffer[std::strcspn(buffer, "\r\n")] = 0;
  return YLineStatus::Complete;
}
