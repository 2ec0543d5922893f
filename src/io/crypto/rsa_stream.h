#pragma once

#include "io/crypto/big_integer.h"
#include "io/crypto/crypto_stream.h"

/// The RSA cipher: each block of half the key's length becomes one of the whole length. The blocks
/// are bare numbers without padding, so equal blocks give equal results.
class YRSAStream : public YCryptoStream {
 public:
  using YCryptoStream::YCryptoStream;

  /// Rounds up to a multiple of 64 bits.
  void SetKeyLength(int32_t bits) override;
  void GenerateKey(bool randomExponent = false) override;
  void WriteKey(YStream& target, bool privatePart) const override;
  /// Reads a key of the length that was set.
  void ReadKey(YStream& source, bool privatePart) override;

 protected:
  void EncodeBlock(const uint8_t* plain, uint8_t* encoded) override;
  void DecodeBlock(const uint8_t* encoded, uint8_t* plain) override;

 private:
  size_t keyWords_ = 0;
  YBigInteger publicExponent_;
  YBigInteger privateExponent_;
  YBigInteger modulus_;
};
