#pragma once

#include <cstdint>
#include <vector>

#include "io/files/stream.h"

struct nettle_hash;

/// Computes a digest of everything that is written to it: write, `Finish`, then take the digest.
class YHashStream : public YStream {
 public:
  void Write(const void* data, int64_t count) override;

  /// Starts a new digest.
  void Reset();
  void Finish();
  int32_t GetDigestSize() const { return static_cast<int32_t>(digest_.size()); }
  void WriteDigest(YStream& target) const;
  /// The digest in upper-case hexadecimal digits.
  YString GetDigestText() const;

 protected:
  explicit YHashStream(const nettle_hash& algorithm);

 private:
  const nettle_hash& algorithm_;
  std::vector<uint64_t> state_;  // in words, since it holds some
  std::vector<uint8_t> digest_;
};

/// MD5, 16 bytes.
class YMD5Stream : public YHashStream {
 public:
  YMD5Stream();
  /// The digest of a text's 8-bit form, in which accented letters lose their accents.
  static YString HashText(const YString& text);
};

/// RIPEMD-160, 20 bytes.
class YRIPEMDStream : public YHashStream {
 public:
  YRIPEMDStream();
};
