#pragma once

#include <zlib.h>

#include "io/files/stream.h"

/// Compresses what is written through it into another stream, or reads compressed data from one.
/// Host states, presets and archives are stored this way, in the zlib format.
///
/// A compressing stream ends with `Finish`. Without it the data has no end and is lost.
class YZLibStream : public YStream {
 public:
  YZLibStream() = default;
  YZLibStream(YStream& target, bool deflating) : YZLibStream() { Initialize(&target, deflating); }
  ~YZLibStream() override { Release(); }
  YZLibStream(const YZLibStream&) = delete;
  YZLibStream& operator=(const YZLibStream&) = delete;

  /// Works on `target` from now on; quality goes from 0, uncompressed, to 100.
  void Initialize(YStream* target, bool deflating, int32_t quality = 100);
  void Finish();
  /// Lets go of the other stream. Throws when a compressing stream was not finished.
  void Close();

  YStream& GetSubStream() override { return target_ ? *target_ : YStream::GetSubStream(); }
  void Write(const void* data, int64_t count) override;
  /// Returns less than asked only at the end of the compressed data, whatever follows it.
  int64_t Read(void* buffer, int64_t count) override;
  /// Counts uncompressed bytes.
  int64_t GetPosition() override { return total_; }
  void Flush() override { GetSubStream().Flush(); }
  bool IsEnd() override;

 private:
  enum class State { Closed, Deflating, Inflating, Ended };
  static constexpr size_t kArea = 4096;

  void Deflate(int flush);
  /// Returns how many bytes came out.
  uInt Inflate(uint8_t* target, uInt room);
  void Release() noexcept;

  State state_ = State::Closed;
  YStream* target_ = nullptr;
  z_stream stream_ = {};
  int64_t total_ = 0;
  uint8_t area_[kArea];  // compressed bytes on their way
};
