#pragma once

#include <cstdio>
#include <string>

#include "io/files/stream.h"

/// How a file is opened. Reading an existing file takes `YOpenRead`, writing a new one
/// `YOpenWrite | YOpenCreate`.
enum YOpenFlags : uint8_t {
  YOpenRead = 1,
  YOpenWrite = 2,
  YOpenCreate = 4,  // with writing: starts with an empty file
};

/// A file on the disk. Others may open it at the same time.
///
/// Small pieces wait in a buffer, so a full disk may show only in `Flush` or `Close`: whoever saves
/// something calls `Close`, since the destructor reports nothing.
class YStdFileStream : public YStream {
 public:
  YStdFileStream() = default;
  YStdFileStream(const YString& path, uint8_t flags) : YStdFileStream() { Open(path, flags); }
  ~YStdFileStream() override;
  YStdFileStream(const YStdFileStream&) = delete;
  YStdFileStream& operator=(const YStdFileStream&) = delete;

  /// Closes what was open. The empty path opens the last file again.
  void Open(const YString& path, uint8_t flags);
  virtual void Close();
  const YString& GetName() const { return name_; }

  void Write(const void* data, int64_t count) override;
  int64_t Read(void* buffer, int64_t count) override;
  void Seek(int64_t offset, YSeekOrigin origin = YSeekOrigin::Start) override;
  int64_t GetPosition() override;
  int64_t GetSize() override;
  /// Whether the position has reached the end that the file had when it was opened.
  bool IsEnd() override { return GetPosition() >= openSize_; }
  void Flush() override;
  /// As `Flush`, and waits until the bytes are safe on the disk.
  void Sync();
  void Truncate() override;
  bool IsValid() const override { return readHandle_ || writeHandle_; }

 protected:
  std::FILE* readHandle_ = nullptr;
  std::FILE* writeHandle_ = nullptr;  // for a file the same as the one for reading
  YString name_;

 private:
  enum class Last { Neither, Read, Write };
  void CheckOpen() const;
  [[noreturn]] void ThrowWriteError() const;
  /// The C library wants a seek between reading and writing.
  void Turn(Last next);

  int64_t openSize_ = 0;
  Last last_ = Last::Neither;
};

/// Writes a file that takes the place of the old one only when it is complete: whatever goes wrong
/// before `Commit` has returned leaves the old file as it was.
class YReplacingFileStream : public YStdFileStream {
 public:
  explicit YReplacingFileStream(const YString& path);
  ~YReplacingFileStream() override;

  void Commit();

 private:
  std::string target_;
  std::string newFile_;  // beside the target; empty once it has taken its place
};

/// Standard input and output, which stay open.
class YConsoleStream : public YStdFileStream {
 public:
  YConsoleStream();
  ~YConsoleStream() override { Close(); }

  void Close() override;
  void Write(const void* data, int64_t count) override;
  int64_t Read(void* buffer, int64_t count) override;
  YLineStatus ReadLine(char* buffer, int32_t capacity) override;
};
