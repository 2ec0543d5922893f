/*
 * Compares the MD5 and RIPEMD digests with those of other programs. Digest feeds a stream in
 * pieces of a given size, finishes it and takes the text, so the same bytes must give the same
 * digest however they are cut. The sizes lie around the 64-byte block, where the padding changes.
 */
#include "io/crypto/hash_stream.h"

#include <gtest/gtest.h>

#include <string>

#include "support/printers.h"

namespace {

template <class Hash>
YString Digest(const std::string& bytes, size_t piece) {
  Hash hash;
  // Leaves a block half filled, so that a Reset that forgot it would spoil the digest.
  hash.Write("what was before", 15);
  hash.Reset();
  for (size_t i = 0; i < bytes.size(); i += piece) {
    // The last piece is shorter: 55 bytes in pieces of 50 go as 50 and 5.
    hash.Write(&bytes[i], static_cast<int64_t>(std::min(piece, bytes.size() - i)));
  }
  hash.Finish();
  return hash.GetDigestText();
}

TEST(HashStream, EqualsOtherPrograms) {
  // What md5sum and openssl make of this many letters "a".
  const struct {
    size_t size;
    YString md5, ripemd;
  } cases[] = {
      {0, "D41D8CD98F00B204E9800998ECF8427E", "9C1185A5C5E9FC54612808977EE8F548B2258D31"},
      {55, "EF1772B6DFF9A122358552954AD0DF65", "0D8A8C9063A48576A7C97E9F95253A6E53FF6765"},
      {56, "3B0C8AC703F828B04C6C197006D17218", "E72334B46C83CC70BEF979E15453706C95B888BE"},
      {64, "014842D480B571495A4A0363793F7367", "9DFB7D374AD924F3F88DE96291C33E9ABED53E32"},
      {1'000'000, "7707D6AE4E027C70EEA2A935C2296F21", "52783243C1697BDBE16D37F97F68F08325DC1528"},
  };
  // Padding takes at least nine bytes: 55 + 9 just fill a block, while 56 need a second one.
  for (const auto& [size, md5, ripemd] : cases) {
    for (const size_t piece : {1, 50, 4096}) {
      EXPECT_EQ(Digest<YMD5Stream>(std::string(size, 'a'), piece), md5) << size;
      EXPECT_EQ(Digest<YRIPEMDStream>(std::string(size, 'a'), piece), ripemd) << size;
    }
  }
  EXPECT_EQ(YMD5Stream::HashText("abc"), "900150983CD24FB0D6963F7D28E17F72");
  // The letter à counts as a plain a here. The literal is split because "bc" would otherwise be
  // read as part of the hex number.
  EXPECT_EQ(YMD5Stream::HashText(YString::FromUTF8("\xC3\xA0"
                                                   "bc")),
            YMD5Stream::HashText("abc"));
}

}  // namespace
