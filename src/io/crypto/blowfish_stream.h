#pragma once

#include <nettle/blowfish.h>

#include <array>

#include "io/crypto/crypto_stream.h"

/// The Blowfish cipher. The key always counts as 56 bytes, with zeros behind a shorter one, and
/// each half of a block stands with its lowest byte first.
class YBlowfishStream : public YCryptoStream {
 public:
  explicit YBlowfishStream(YStream& target);

  void GenerateKey(bool randomExponent = false) override;
  void WriteKey(YStream& target, bool privatePart = false) const override;
  void ReadKey(YStream& source, bool privatePart = false) override;
  void SetKeyText(const YString& text) override;

 protected:
  void EncodeBlock(const uint8_t* plain, uint8_t* encoded) override;
  void DecodeBlock(const uint8_t* encoded, uint8_t* plain) override;

 private:
  void ScheduleKey();

  std::array<uint8_t, 56> key_ = {};
  blowfish_ctx cipher_;
};
