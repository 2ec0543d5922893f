/*
 * Checks the Blowfish and RSA streams and the big integers that RSA arithmetic needs. A cipher
 * stream wraps a memory stream: what is written to it arrives there encoded, and reading through
 * it decodes. Known results from other programs pin down the byte order, while round trips cover
 * generated keys, chaining and leftover bytes. The key has to be in place before data passes, and
 * the memory stream must be rewound before a reader starts. The integer tests rely on the identity
 * of division and on numbers known to be prime or not.
 */
#include <gtest/gtest.h>

#include <string>

#include "io/crypto/blowfish_stream.h"
#include "io/crypto/rsa_stream.h"
#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

// Takes the stream right after writing, without a rewind by the caller.
YString Hex(YMemoryStream& stream) {
  return YHexaStream::EncodeBytes(stream);
}

// Pieces of five bytes don't divide the cipher blocks of 8 or 16, so the stream has to keep
// decoded bytes from one call to the next.
std::string Read(YStream& stream) {
  std::string bytes;
  char piece[5];
  for (int64_t count; (count = stream.Read(piece, 5)) > 0;) {
    bytes.append(piece, static_cast<size_t>(count));
  }
  return bytes;
}

TEST(CryptoStream, BlowfishEqualsOtherPrograms) {
  // What libcrypto makes of these blocks, with the bytes of each half reversed on both sides.
  std::string key;
  // Bytes 1 to 56 make the longest key that Blowfish officially takes, 448 bits. The second case
  // goes beyond it with 60 bytes.
  for (char byte = 1; byte <= 56; ++byte) key += byte;
  const struct {
    std::string key, plain;
    YString encoded;
  } cases[] = {{key, std::string(8, '\0'), "F8579FADC155887C"},
               {key + "more", "ABCDEFGH", "C121969B0F689FE6"},
               {"abc", "ABCDEFGH", "ACA76C578367D8B7"}};
  for (const auto& expected : cases) {
    YMemoryStream encoded;
    YBlowfishStream cipher(encoded);
    cipher.SetKeyText(YString::FromUTF8(expected.key));
    cipher.Write(expected.plain.data(), 8);
    EXPECT_EQ(Hex(encoded), expected.encoded);
  }
  YMemoryStream none;
  EXPECT_EQ(MessageOf([&] { YBlowfishStream(none).SetKeyLength(8); }),
            "Service \"set crypto key length\" is not implemented.");
}

TEST(CryptoStream, ChainsBlocksAndKeepsTheRest) {
  // Two equal blocks of eight bytes and a rest of four.
  const std::string plain = "same    same    rest";
  for (const bool chained : {false, true}) {
    YMemoryStream key;
    YMemoryStream encoded;
    // Writer and reader need the same processor, or the second block would not decode to what was
    // written.
    const auto prepare = [&](YBlowfishStream& cipher) {
      if (chained) cipher.SetProcessor(std::make_unique<YBufferingStream::CBCBlockModification>());
    };
    YBlowfishStream writer(encoded);
    writer.GenerateKey();
    writer.WriteKey(key);
    prepare(writer);
    writer.Write(plain.data(), 3);
    // After 3 + 17 = 20 bytes two blocks are out, and the last four bytes wait for FinishBlock.
    writer.Write(plain.data() + 3, 17);
    EXPECT_EQ(encoded.GetSize(), 16);
    writer.FinishBlock();
    // Without chaining the rest is filled up to a whole block, 24 bytes in all; with chaining the
    // length stays 20.
    EXPECT_EQ(encoded.GetSize(), chained ? 20 : 24);
    const YString text = Hex(encoded);
    // Sixteen hex digits are one block. Equal blocks give equal output unless each depends on the
    // one before it.
    EXPECT_EQ(text.Mid(0, 16) == text.Mid(16, 16), !chained);

    encoded.Seek(0);
    key.Seek(0);
    YBlowfishStream reader(encoded);
    reader.ReadKey(key);
    prepare(reader);
    // The filling can't be told from data, so it comes back as four zeros.
    EXPECT_EQ(Read(reader), chained ? plain : plain + std::string(4, '\0'));
    if (chained) continue;
    // From 11 to 24 are 13 bytes: one whole block and five bytes that can't be decoded.
    encoded.Seek(11);
    EXPECT_EQ(MessageOf([&] { Read(reader); }), "Could not read required data from stream.");
  }
}

TEST(CryptoStream, RsaEqualsPlainArithmetic) {
  // Python's pow(m, 65537, n) with the bytes 0 to 31 as m.
  const YString modulus =
      "C5062B58D8539C765E1E5DBAF14CF75DD56C2E13105FECFD1A930BBB5948FF328F126ABE779359CA59BCA752C308"
      "D281"
      "573BC6178B6C0FEF7DC445E4F826430F";
  const YString power =
      "08A5657875F41E662F48BC1F38406F75C341E8821BC69C3B4A509D108435D800EAA25174ED884D474047CCB714C3"
      "66A8"
      "B8E40F007A05079AC9F0E306B03EDC611";
  // Turns the order of bytes round, two digits at a time: "0102AB" becomes "AB0201". The numbers
  // above have their highest byte first, the streams their lowest.
  const auto reversed = [](const YString& text) {
    YString bytes;
    for (int32_t i = text.Length() - 2; i >= 0; i -= 2) bytes += text.Mid(i, 2);
    return bytes;
  };
  YMemoryStream key;
  const auto append = [&](const YString& text) {
    const YDataBlock digits = reversed(text).ToUTF8();
    YMemoryStream source{digits};
    YHexaStream(source).CopyTo(key);
  };
  append(modulus);
  // 128 digits are 64 bytes, as wide as the modulus, because the key is read as two numbers of
  // equal size.
  append(YString::FromInteger(65537, 16, 128, u'0'));
  key.Seek(0);

  YMemoryStream encoded;
  YRSAStream cipher(encoded);
  EXPECT_EQ(MessageOf([&] { cipher.Write("x", 1); }), "Buffering stream has not been initialized.");
  // The numbers of the key have 512 bits, so a length of 500 has to be rounded up for the key to
  // fit.
  cipher.SetKeyLength(500);
  cipher.ReadKey(key, false);
  // The block goes out with its 32nd byte; nothing calls FinishBlock.
  for (uint8_t byte = 0; byte < 32; ++byte) cipher.Write(&byte, 1);
  EXPECT_EQ(Hex(encoded), reversed(power));
}

TEST(CryptoStream, RsaReadsWhatItWrites) {
  for (const bool randomExponent : {false, true}) {
    YMemoryStream encoded;
    YRSAStream writer(encoded);
    writer.SetKeyLength(256);
    writer.GenerateKey(randomExponent);
    const std::string plain = "two blocks of sixteen in all....";
    writer.Write(plain.data(), 32);
    // With 256 bits a block of 16 bytes becomes 32, so two blocks become 64.
    EXPECT_EQ(encoded.GetSize(), 64);

    YMemoryStream key;
    writer.WriteKey(key, true);
    EXPECT_EQ(key.GetSize(), 64);
    key.Seek(0);
    encoded.Seek(0);
    YRSAStream reader(encoded);
    reader.SetKeyLength(256);
    // The flag picks the exponent that undoes the writer's; it must be the same as in WriteKey.
    reader.ReadKey(key, true);
    EXPECT_EQ(Read(reader), plain);
  }
}

TEST(BigInteger, DividesExactly) {
  // Words at the edges lead into the rare corrections of long division.
  constexpr uint32_t kEdges[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0x80000001, 0xFFFFFFFE, 0xFFFFFFFF};
  // The fixed start gives the same numbers in every run, so a failure can be repeated.
  uint32_t state = 1;
  const auto number = [&](size_t count) {
    YBigInteger result(count);
    for (size_t i = 0; i < count; ++i) {
      state = state * 214013 + 2531011;
      // Of the 16 possible choices seven take a word from the edges and the other nine a mixed
      // one.
      const uint32_t choice = state >> 16 & 15;
      result[i] = choice < std::size(kEdges) ? kEdges[choice] : state;
    }
    return result;
  };
  for (int i = 0; i < 20'000; ++i) {
    // The lengths vary apart from each other, so the divisor is sometimes longer than the
    // dividend: i = 7 gives two words and four.
    const YBigInteger dividend = number(1 + i % 6);
    const YBigInteger divisor = number(1 + i % 4);
    // One word without a value is zero, which can't divide; the case is checked after the loop.
    if (divisor == YBigInteger(1)) continue;
    const auto [quotient, remainder] = YBigInteger::Divide(dividend, divisor);
    ASSERT_LT(remainder, divisor);
    ASSERT_EQ(quotient * divisor + remainder, dividend);
  }
  EXPECT_EQ(MessageOf([] { YBigInteger::Divide(YBigInteger(1, 7), YBigInteger(3)); }),
            "Big integer object has not been initialized.");
}

TEST(BigInteger, TellsPrimes) {
  // The last one passes for a prime with the bases 2, 3, 5 and 7.
  for (const uint32_t composite : {1u, 2u, 9u, 105u, 107u, 109u * 113, 3215031751u}) {
    // 2 and 107 are primes as well, but no is the expected answer for them. 109 * 113 has no
    // factor below 109.
    EXPECT_FALSE(YBigInteger(1, composite).IsProbablePrime(20)) << composite;
  }
  for (const uint32_t prime : {109u, 65537u, 4294967291u}) {
    EXPECT_TRUE(YBigInteger(2, prime).IsProbablePrime(20)) << prime;
  }
  YBigInteger number(2, 0x1A);
  EXPECT_EQ(number.ToHexText(), "000000000000001A");
  number.GeneratePrime(20);
  // Word 1 is the highest. With its two top bits set, the product of two such primes has the full
  // length: 0.75 * 0.75 is more than a half.
  EXPECT_GE(number[1], 0xC0000000);
}

}  // namespace
