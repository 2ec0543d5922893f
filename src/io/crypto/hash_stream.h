#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "io/files/stream.h"

/// Computes a digest of everything that is written to it: write, `Finish`, then take the digest.
class YHashStream : public YStream {
 public:
  void Write(const void* data, int64_t count) override;

  /// Starts a new digest.
  void Reset();
  void Finish();
  int32_t GetDigestSize() const { return static_cast<int32_t>(4 * initial_.size()); }
  void WriteDigest(YStream& target) const;
  /// The digest in upper-case hexadecimal digits.
  YString GetDigestText() const;

 protected:
  static constexpr int64_t kBlock = 64;
  using Words = std::array<uint32_t, kBlock / 4>;

  /// `initial` is the state in which a digest starts.
  explicit YHashStream(std::span<const uint32_t> initial);
  virtual void ProcessBlock(const Words& words) = 0;

  std::array<uint32_t, 5> state_ = {};

 private:
  void ProcessBytes(const uint8_t* bytes);

  std::span<const uint32_t> initial_;
  std::array<uint8_t, kBlock> block_;
  int64_t pending_ = 0;  // bytes that wait in the block
  uint64_t total_ = 0;
};

/// MD5, 16 bytes.
class YMD5Stream : public YHashStream {
 public:
  YMD5Stream();
  /// The digest of a text's 8-bit form, in which accented letters lose their accents.
  static YString HashText(const YString& text);

 protected:
  void ProcessBlock(const Words& words) override;
};

/// RIPEMD-160, 20 bytes.
class YRIPEMDStream : public YHashStream {
 public:
  YRIPEMDStream();

 protected:
  void ProcessBlock(const Words& words) override;
};
