#pragma once

#include <cstdint>

#include "core/object.h"
#include "text/string.h"

/// Where a seek counts from.
enum class YSeekOrigin : int32_t { Start = 0, Current = 1, End = 2 };

/// What `YStream::ReadLine` found.
enum class YLineStatus : int32_t {
  Complete = 0,
  Continues = 1,  // the buffer is full; the next call reads on in the same line
  None = 2,       // the data had ended already
};

/// The one road for bytes: files, memory, compressed data, connections and ciphers are streams.
///
/// A stream to read from provides `Read`, one to write to `Write`. What a stream doesn't provide
/// throws "Service ... is not implemented.". Streams that work on another stream don't own it.
class YStream : public YObject {
 public:
  virtual YStream& GetSubStream();

  /// Writes all bytes or throws.
  virtual void Write(const void* data, int64_t count);
  /// Reads up to `count` bytes and returns how many; less than 1 means that the data has ended.
  virtual int64_t Read(void* buffer, int64_t count);
  /// Reads all bytes or throws.
  void ReadExactly(void* buffer, int64_t count);
  [[noreturn]] static void ThrowReadFailure();

  virtual void WritePadding(int64_t count);
  /// Writes UTF-8.
  virtual void WriteString(const YString& text);
  virtual void WriteLine(const YString& text);

  /// Reads a line, or the part of it that fits, and ends it with a 0. Carriage returns are dropped;
  /// a 0 ends a line like a line feed.
  virtual YLineStatus ReadLine(char* buffer, int32_t capacity);
  /// Both read a line of any length. UTF-8 becomes text; a byte that isn't UTF-8 is taken as
  /// Latin-1. At the end of the data the first returns false, the second throws.
  bool TryReadTextLine(YString& line);
  YString ReadTextLine();
  /// The rest of the stream as text, or all of it, without control characters other than tabs and
  /// line feeds.
  YString ReadAllText(bool fromStart = false);

  /// A stream without a way of its own moves forward by reading, and no further than to the end.
  virtual void Seek(int64_t offset, YSeekOrigin origin = YSeekOrigin::Start);
  virtual int64_t GetPosition();
  virtual int64_t GetSize();
  virtual bool IsEnd();
  virtual void Flush();
  /// Cuts the data at the current position.
  virtual void Truncate();
  /// Whether the stream is attached to anything.
  virtual bool IsValid() const { return true; }

  /// Copies everything from the current position on.
  void CopyTo(YStream& target);
};

/// For streams that lack an operation: throws "Service ... is not implemented.".
[[noreturn]] void YThrowNotImplemented(const YString& operation);
