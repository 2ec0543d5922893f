#include "io/crypto/hash_stream.h"

#include <algorithm>
#include <bit>

#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"

namespace {
constexpr uint32_t kInitial[] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};

constexpr uint32_t kSines[64] = {
    // 2^32 times the sine of 1 to 64, without the sign
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
};
constexpr uint8_t kMD5Shifts[4][4] = {
    {7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

/// One of the two lines of RIPEMD-160: the word and the shift of each step, the constant of each
/// round, and the functions in their order.
struct Line {
  uint8_t words[80];
  uint8_t shifts[80];
  uint32_t constants[5];
  bool isReversed;
};
constexpr Line kLeft = {
    {0,  1, 2,  3, 4,  5,  6, 7,  8, 9,  10, 11, 12, 13, 14, 15, 7,  4,  13, 1,
     10, 6, 15, 3, 12, 0,  9, 5,  2, 14, 11, 8,  3,  10, 14, 4,  9,  15, 8,  1,
     2,  7, 0,  6, 13, 11, 5, 12, 1, 9,  11, 10, 0,  8,  12, 4,  13, 3,  7,  15,
     14, 5, 6,  2, 4,  0,  5, 9,  7, 12, 2,  10, 14, 1,  3,  8,  11, 6,  15, 13},
    {11, 14, 15, 12, 5, 8,  7,  9,  11, 13, 14, 15, 6,  7,  9,  8,  7,  6,  8,  13,
     11, 9,  7,  15, 7, 12, 15, 9,  11, 7,  13, 12, 11, 13, 6,  7,  14, 9,  13, 15,
     14, 8,  13, 6,  5, 12, 7,  5,  11, 12, 14, 15, 14, 15, 9,  8,  9,  14, 5,  6,
     8,  6,  5,  12, 9, 15, 5,  11, 6,  8,  13, 12, 5,  12, 13, 14, 11, 8,  5,  6},
    {0, 0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xA953FD4E},
    false};
constexpr Line kRight = {
    {5,  14, 7,  0,  9,  2,  11, 4,  13, 6, 15, 8, 1,  10, 3,  12, 6, 11, 3, 7,
     0,  13, 5,  10, 14, 15, 8,  12, 4,  9, 1,  2, 15, 5,  1,  3,  7, 14, 6, 9,
     11, 8,  12, 2,  10, 0,  4,  13, 8,  6, 4,  1, 3,  11, 15, 0,  5, 12, 2, 13,
     9,  7,  10, 14, 12, 15, 10, 4,  1,  5, 8,  7, 6,  2,  13, 14, 0, 3,  9, 11},
    {8,  9,  9,  11, 13, 15, 15, 5, 7,  7,  8,  11, 14, 14, 12, 6,  9,  13, 15, 7,
     12, 8,  9,  11, 7,  7,  12, 7, 6,  15, 13, 11, 9,  7,  15, 11, 8,  6,  6,  14,
     12, 13, 5,  14, 13, 13, 7,  5, 15, 5,  8,  11, 14, 14, 6,  14, 6,  9,  12, 9,
     12, 5,  15, 8,  8,  5,  12, 9, 12, 5,  14, 6,  8,  13, 6,  5,  15, 13, 11, 11},
    {0x50A28BE6, 0x5C4DD124, 0x6D703EF3, 0x7A6D76E9, 0},
    true};

uint32_t Mix(int function, uint32_t x, uint32_t y, uint32_t z) {
  switch (function) {
    case 0:
      return x ^ y ^ z;
    case 1:
      return (x & y) | (~x & z);
    case 2:
      return (x | ~y) ^ z;
    case 3:
      return (x & z) | (y & ~z);
    default:
      return x ^ (y | ~z);
  }
}

std::array<uint32_t, 5> RunLine(const Line& line, std::array<uint32_t, 5> state,
                                const std::array<uint32_t, 16>& words) {
  auto& [a, b, c, d, e] = state;
  for (int step = 0; step < 80; ++step) {
    const int round = step / 16;
    const uint32_t sum = a + Mix(line.isReversed ? 4 - round : round, b, c, d) +
                         words[line.words[step]] + line.constants[round];
    const uint32_t next = std::rotl(sum, line.shifts[step]) + e;
    a = e;
    e = d;
    d = std::rotl(c, 10);
    c = b;
    b = next;
  }
  return state;
}
}  // namespace

YHashStream::YHashStream(std::span<const uint32_t> initial) : initial_(initial) {
  Reset();
}

void YHashStream::Reset() {
  std::copy(initial_.begin(), initial_.end(), state_.begin());
  pending_ = 0;
  total_ = 0;
}

void YHashStream::Write(const void* data, int64_t count) {
  if (count < 1) return;
  total_ += static_cast<uint64_t>(count);
  const auto* bytes = static_cast<const uint8_t*>(data);
  while (count > 0) {
    const int64_t taken = std::min(count, kBlock - pending_);
    std::copy_n(bytes, taken, block_.begin() + pending_);
    pending_ += taken;
    bytes += taken;
    count -= taken;
    if (pending_ < kBlock) return;
    ProcessBytes(block_.data());
    pending_ = 0;
  }
}

void YHashStream::ProcessBytes(const uint8_t* bytes) {
  Words words = {};
  for (size_t i = 0; i < kBlock; ++i)
    words[i / 4] |= static_cast<uint32_t>(bytes[i]) << 8 * (i % 4);
  ProcessBlock(words);
}

void YHashStream::Finish() {
  // A set bit, zeros up to the last 8 bytes of a block, and the number of bits.
  const uint64_t bits = 8 * total_;
  Write("\x80", 1);
  WritePadding((2 * kBlock - 8 - pending_) % kBlock);
  for (int i = 0; i < 8; ++i) {
    const auto byte = static_cast<uint8_t>(bits >> 8 * i);
    Write(&byte, 1);
  }
}

void YHashStream::WriteDigest(YStream& target) const {
  for (int32_t i = 0; i < GetDigestSize(); ++i) {
    const auto byte = static_cast<uint8_t>(state_[static_cast<size_t>(i / 4)] >> 8 * (i % 4));
    target.Write(&byte, 1);
  }
}

YString YHashStream::GetDigestText() const {
  YMemoryStream digest;
  WriteDigest(digest);
  return YHexaStream::EncodeBytes(digest);
}

YMD5Stream::YMD5Stream() : YHashStream(std::span(kInitial).first(4)) {}

YString YMD5Stream::HashText(const YString& text) {
  const YDataBlock bytes = text.ToBytes();
  YMD5Stream stream;
  stream.Write(bytes.Data(), static_cast<int64_t>(bytes.Size()));
  stream.Finish();
  return stream.GetDigestText();
}

void YMD5Stream::ProcessBlock(const Words& words) {
  uint32_t a = state_[0];
  uint32_t b = state_[1];
  uint32_t c = state_[2];
  uint32_t d = state_[3];
  for (uint32_t step = 0; step < 64; ++step) {
    const uint32_t round = step / 16;
    constexpr uint32_t kStride[] = {1, 5, 3, 7};
    constexpr uint32_t kStart[] = {0, 1, 5, 0};
    const uint32_t mixed = round == 0   ? (b & c) | (~b & d)
                           : round == 1 ? (b & d) | (c & ~d)
                           : round == 2 ? b ^ c ^ d
                                        : c ^ (b | ~d);
    const uint32_t word = words[(kStart[round] + kStride[round] * step) % 16];
    const uint32_t next =
        b + std::rotl(a + mixed + kSines[step] + word, kMD5Shifts[round][step % 4]);
    a = d;
    d = c;
    c = b;
    b = next;
  }
  state_[0] += a;
  state_[1] += b;
  state_[2] += c;
  state_[3] += d;
}

YRIPEMDStream::YRIPEMDStream() : YHashStream(kInitial) {}

void YRIPEMDStream::ProcessBlock(const Words& words) {
  const auto left = RunLine(kLeft, state_, words);
  const auto right = RunLine(kRight, state_, words);
  const auto old = state_;
  for (size_t i = 0; i < 5; ++i) {
    state_[i] = old[(i + 1) % 5] + left[(i + 2) % 5] + right[(i + 3) % 5];
  }
}
