#pragma once

#include "io/files/stream.h"
#include "text/data_block.h"

/// Bytes in memory, for documents on their way to or from a host, a value or a file.
///
/// The finished bytes are handed out as a block without copying; a stream that writes on while
/// somebody else holds the block changes a copy of its own. It also reads, in place, bytes that
/// belong to somebody else. It holds less than 2 GB.
class YMemoryStream : public YStream {
 public:
  YMemoryStream() = default;
  explicit YMemoryStream(YDataBlock block) : block_(std::move(block)) {}

  void Clear() { SetDataBlock({}); }
  /// Reads bytes that the caller keeps alive.
  void Attach(const void* bytes, int64_t size);
  void SetDataBlock(YDataBlock block);
  /// The bytes written so far, no more and no less.
  const YDataBlock& GetDataBlock() const { return block_; }
  /// The byte at the current position.
  const uint8_t* GetCurrentData() const { return block_.Data() + position_; }
  /// Gives back memory that was kept for further writing.
  void Compact();

  void Write(const void* data, int64_t count) override;
  int64_t Read(void* buffer, int64_t count) override;
  /// Unlike other streams, this one takes a 0 for a character.
  YLineStatus ReadLine(char* buffer, int32_t capacity) override;
  /// Stops at the ends of the data.
  void Seek(int64_t offset, YSeekOrigin origin = YSeekOrigin::Start) override;
  int64_t GetPosition() override { return position_; }
  int64_t GetSize() override { return static_cast<int64_t>(block_.Size()); }
  bool IsEnd() override { return position_ >= GetSize(); }
  void Flush() override {}

 private:
  YDataBlock block_;
  int64_t position_ = 0;
};
