/*
 * Encrypts blocks of 8 bytes with Nettle's Blowfish. `key_` holds the key's bytes and `cipher_`
 * the schedule computed from them; each method that changes `key_` runs `ScheduleKey` afterwards,
 * or blocks would still go through the old key. A block is turned, ciphered in place and turned
 * back.
 */
#include "io/crypto/blowfish_stream.h"

#include <algorithm>

#include "platform/random.h"

namespace {

constexpr size_t kBlock = BLOWFISH_BLOCK_SIZE;

/// The cipher takes the highest byte of each half first.
std::array<uint8_t, kBlock> TurnHalves(const uint8_t* block) {
  // Bytes 0 1 2 3 become 3 2 1 0 in each half; a second turn undoes the first.
  return {block[3], block[2], block[1], block[0], block[7], block[6], block[5], block[4]};
}

}  // namespace

YBlowfishStream::YBlowfishStream(YStream& target) : YCryptoStream(target) {
  SetBlockSizes(kBlock, kBlock);
  ScheduleKey();
}

void YBlowfishStream::GenerateKey(bool) {
  FillRandom(key_.data(), key_.size());
  ScheduleKey();
}

void YBlowfishStream::WriteKey(YStream& target, bool) const {
  target.Write(key_.data(), static_cast<int64_t>(key_.size()));
}

void YBlowfishStream::ReadKey(YStream& source, bool) {
  source.Read(key_.data(), static_cast<int64_t>(key_.size()));
  ScheduleKey();
}

void YBlowfishStream::SetKeyText(const YString& text) {
  for (size_t i = 0; i < key_.size(); ++i) {
    const auto index = static_cast<int32_t>(i);
    // Keeps the low 8 bits of each character; those from the 57th on are ignored.
    key_[i] = index < text.Length() ? static_cast<uint8_t>(text[index]) : uint8_t{0};
  }
  ScheduleKey();
}

void YBlowfishStream::ScheduleKey() {
  // Some keys count as weak; they encrypt all the same.
  blowfish_set_key(&cipher_, key_.size(), key_.data());
}

void YBlowfishStream::EncodeBlock(const uint8_t* plain, uint8_t* encoded) {
  auto block = TurnHalves(plain);
  blowfish_encrypt(&cipher_, kBlock, block.data(), block.data());
  std::ranges::copy(TurnHalves(block.data()), encoded);
}

void YBlowfishStream::DecodeBlock(const uint8_t* encoded, uint8_t* plain) {
  auto block = TurnHalves(encoded);
  blowfish_decrypt(&cipher_, kBlock, block.data(), block.data());
  std::ranges::copy(TurnHalves(block.data()), plain);
}
