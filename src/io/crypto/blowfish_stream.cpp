#include "io/crypto/blowfish_stream.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>
#include <utility>

#include "platform/random.h"

namespace {
constexpr size_t kBlock = 8;
static_assert(std::endian::native == std::endian::little, "halves are taken as they lie");

constexpr uint32_t kInitial[] = {
#include "io/crypto/blowfish_tables.inc"
};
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
    key_[i] = index < text.Length() ? static_cast<uint8_t>(text[index]) : uint8_t{0};
  }
  ScheduleKey();
}

uint32_t YBlowfishStream::Scramble(uint32_t half) const {
  const uint32_t sum = boxes_[0][half >> 24] + boxes_[1][half >> 16 & 0xFF];
  return (sum ^ boxes_[2][half >> 8 & 0xFF]) + boxes_[3][half & 0xFF];
}

YBlowfishStream::Halves YBlowfishStream::Encrypt(Halves halves) const {
  auto& [left, right] = halves;
  for (size_t round = 0; round < 16; ++round) {
    left ^= subkeys_[round];
    right ^= Scramble(left);
    std::swap(left, right);
  }
  return {right ^ subkeys_[17], left ^ subkeys_[16]};
}

void YBlowfishStream::ScheduleKey() {
  std::copy_n(kInitial, subkeys_.size(), subkeys_.begin());
  const uint32_t* next = std::begin(kInitial) + subkeys_.size();
  for (auto& box : boxes_) {
    std::copy_n(next, box.size(), box.begin());
    next += box.size();
  }
  size_t at = 0;
  for (uint32_t& subkey : subkeys_) {
    uint32_t word = 0;
    for (int i = 0; i < 4; ++i) word = word << 8 | key_[at++ % key_.size()];
    subkey ^= word;
  }
  // The cipher encrypts its own tables, two words at a time.
  Halves halves = {0, 0};
  const auto encrypt = [&](auto& words) {
    for (size_t i = 0; i < words.size(); i += 2) {
      halves = Encrypt(halves);
      words[i] = halves.left;
      words[i + 1] = halves.right;
    }
  };
  encrypt(subkeys_);
  for (auto& box : boxes_) encrypt(box);
}

void YBlowfishStream::EncodeBlock(const uint8_t* plain, uint8_t* encoded) {
  Halves halves;
  std::memcpy(&halves, plain, kBlock);
  halves = Encrypt(halves);
  std::memcpy(encoded, &halves, kBlock);
}

void YBlowfishStream::DecodeBlock(const uint8_t* encoded, uint8_t* plain) {
  Halves halves;
  std::memcpy(&halves, encoded, kBlock);
  auto& [left, right] = halves;
  for (size_t round = 17; round > 1; --round) {
    left ^= subkeys_[round];
    right ^= Scramble(left);
    std::swap(left, right);
  }
  halves = {right ^ subkeys_[0], left ^ subkeys_[1]};
  std::memcpy(plain, &halves, kBlock);
}
