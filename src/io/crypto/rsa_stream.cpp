/*
 * Generates RSA keys, and reads blocks as numbers, raises them to an exponent modulo `modulus_`
 * and stores the results as blocks. `SetKeyLength` comes first: it sets `keyWords_`, on which
 * block sizes, key generation and key reading depend. Encoding uses the public exponent and
 * decoding the private one, so one direction needs only its own exponent and the modulus.
 */
#include "io/crypto/rsa_stream.h"

#include <cstring>

namespace {
constexpr size_t kWord = sizeof(uint32_t);

// Blocks and stored keys hold their words and bytes lowest first, as memory does.
YBigInteger FromBytes(const uint8_t* bytes, size_t count) {
  YBigInteger number(count);
  std::memcpy(&number[0], bytes, count * kWord);
  return number;
}

// Fills up with zero words, since a result can be shorter than its block.
void ToBytes(YBigInteger number, uint8_t* bytes, size_t count) {
  number.Resize(count);
  std::memcpy(bytes, number.GetWords().data(), count * kWord);
}
}  // namespace

void YRSAStream::SetKeyLength(int32_t bits) {
  // 1000 bits give 1063 / 64 * 8 = 128 bytes: 32 words, plain blocks of 64 bytes and encoded ones
  // of 128.
  const auto keyBytes = static_cast<size_t>((bits + 63) / 64 * 8);
  keyWords_ = keyBytes / kWord;
  SetBlockSizes(keyBytes / 2, keyBytes);
  for (YBigInteger* part : {&publicExponent_, &privateExponent_, &modulus_}) {
    part->Resize(keyWords_);
  }
}

void YRSAStream::GenerateKey(bool randomExponent) {
  constexpr int kRounds = 50;
  const YBigInteger one(1, 1);
  YBigInteger p(keyWords_ / 2);
  YBigInteger q(keyWords_ / 2);
  YBigInteger steps;
  do {
    p.GeneratePrime(kRounds);
    do {
      q.GeneratePrime(kRounds);
    } while (q == p);
    modulus_ = p * q;
    steps = (p - one) * (q - one);
    publicExponent_ = YBigInteger(keyWords_, 65537);
    if (randomExponent) {
      publicExponent_.GeneratePrime(static_cast<int>(keyWords_) + kRounds);
    }
    // A missing inverse is 0, which leaves the remainder 0 instead of 1 below, so new primes are
    // drawn.
    privateExponent_ = YBigInteger::ModInverse(publicExponent_, steps);
    // Without an inverse the primes don't go with the exponent.
  } while (YBigInteger::Divide(publicExponent_ * privateExponent_, steps).remainder != one);
  // `ReadKey` expects exactly `keyWords_` words, and an inverse may have fewer.
  privateExponent_.Resize(keyWords_);
}

void YRSAStream::WriteKey(YStream& target, bool privatePart) const {
  for (const YBigInteger* part : {&modulus_, privatePart ? &privateExponent_ : &publicExponent_}) {
    target.Write(part->GetWords().data(), static_cast<int64_t>(part->GetWords().size() * kWord));
  }
}

void YRSAStream::ReadKey(YStream& source, bool privatePart) {
  for (YBigInteger* part : {&modulus_, privatePart ? &privateExponent_ : &publicExponent_}) {
    std::vector<uint8_t> bytes(keyWords_ * kWord);
    source.ReadExactly(bytes.data(), static_cast<int64_t>(bytes.size()));
    *part = FromBytes(bytes.data(), keyWords_);
  }
}

void YRSAStream::EncodeBlock(const uint8_t* plain, uint8_t* encoded) {
  // Half the words stay below a generated modulus, whose top bit is set, so decoding can restore
  // the number.
  const YBigInteger number = FromBytes(plain, keyWords_ / 2);
  ToBytes(YBigInteger::ModPow(number, publicExponent_, modulus_), encoded, keyWords_);
}

void YRSAStream::DecodeBlock(const uint8_t* encoded, uint8_t* plain) {
  const YBigInteger number = FromBytes(encoded, keyWords_);
  ToBytes(YBigInteger::ModPow(number, privateExponent_, modulus_), plain, keyWords_ / 2);
}
