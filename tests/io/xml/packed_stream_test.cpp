/*
 * Tests how binary data is packed into the text of an XML item, as hexadecimal digits with or
 * without zlib compression, and how it is read back. Noise supplies repeatable data that hardly
 * shrinks, and memory streams hold the packed form, so that a test can cut it or add bytes behind
 * it. A deflating stream has to be finished before it is closed or its output is read.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "io/files/memory_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

/// Bytes without a pattern that compression could use.
std::vector<uint8_t> Noise(size_t size) {
  std::vector<uint8_t> bytes(size);
  uint32_t state = 1;
  // A linear congruential generator with a fixed start, so each run gets the same bytes. The
  // unsigned state wraps around by definition, and bits 16 to 23 are taken because the lowest bits
  // of such a generator repeat quickly.
  for (uint8_t& byte : bytes) byte = static_cast<uint8_t>((state = state * 214013 + 2531011) >> 16);
  return bytes;
}

YMemoryStream Deflated(const std::vector<uint8_t>& bytes) {
  YMemoryStream packed;
  YZLibStream deflater(packed, true);
  deflater.Write(bytes.data(), static_cast<int64_t>(bytes.size()));
  // Writes out what the compressor still holds; without it the packed data would be incomplete.
  deflater.Finish();
  packed.Seek(0);
  return packed;
}

TEST(PackedStream, KeepsBlocksOfEverySizeInText) {
  for (const size_t size : {0, 1, 4095, 4096, 8192, 1'048'576}) {
    for (const bool compressed : {false, true}) {
      const std::vector<uint8_t> bytes = Noise(size);
      YXMLItem item;
      YHexaStream::EncodeValue(item, bytes.data(), static_cast<int64_t>(size), compressed);

      YMemoryStream stream;
      // Decoding must append at the current position and then return to it, so the stream stands
      // at 100 with the decoded bytes ahead.
      stream.WritePadding(100);
      YHexaStream::DecodeToStream(item, stream, compressed);
      ASSERT_EQ(stream.GetPosition(), 100);
      // Has to hold before the comparison below, which reads this many bytes from the stream's
      // memory.
      ASSERT_EQ(stream.GetSize(), 100 + static_cast<int64_t>(size));
      ASSERT_TRUE(std::equal(bytes.begin(), bytes.end(), stream.GetCurrentData())) << size;

      std::vector<uint8_t> value(size);
      YHexaStream::DecodeValue(item, value.data(), static_cast<int64_t>(size), compressed);
      ASSERT_EQ(value, bytes);
    }
  }
}

TEST(PackedStream, ReadsValuesOfAnotherLength) {
  YXMLItem item;
  YHexaStream::EncodeValue(item, "\x01\xAB\xFF", 3, false);
  EXPECT_EQ(item.GetText(), "01ABFF");
  // Small letters count as digits, and the seventh digit, half a byte, is ignored.
  item.SetText("01abff7");
  uint8_t value[5] = {9, 9, 9, 9, 9};
  YHexaStream::DecodeValue(item, value, 2, false);
  EXPECT_EQ(value[2], 9);
  // The text holds three bytes only, so the last two keep their 9. When fewer are asked for, as
  // above, nothing is written behind them.
  YHexaStream::DecodeValue(item, value, 5, false);
  EXPECT_EQ((std::vector<uint8_t>(value, value + 5)), (std::vector<uint8_t>{1, 0xAB, 0xFF, 9, 9}));

  // Compressed values are stricter: three bytes packed and four asked for is an error.
  YHexaStream::EncodeValue(item, "abc", 3, true);
  EXPECT_EQ(MessageOf([&] { YHexaStream::DecodeValue(item, value, 4, true); }),
            "Value doesn't have correct format.");
  for (const YString& text :
       {YString("0G"), YString::FromWide(u"4\xC1"), YString::FromUTF8("4\xC5\x81")}) {
    // Cut to 7 bits, U+00C1 would look like the digit A, and so would U+0141 cut to 8 bits. Both
    // must be refused.
    item.SetText(text);
    EXPECT_EQ(MessageOf([&] { YHexaStream::DecodeValue(item, value, 1, false); }),
              "Invalid character to be converted to a number.");
  }
}

TEST(PackedStream, CountsBytesNotDigits) {
  YMemoryStream digits;
  digits.Attach("0123456789", 10);
  YHexaStream stream(digits);
  EXPECT_EQ(stream.GetSize(), 5);
  // Positions count bytes of two digits each, so byte 2 begins at the digit 4.
  stream.Seek(2);
  uint8_t byte = 0;
  stream.ReadExactly(&byte, 1);
  EXPECT_EQ(byte, 0x45);
  EXPECT_EQ(stream.GetPosition(), 3);
}

TEST(PackedStream, EndsWithTheCompressedData) {
  const std::vector<uint8_t> bytes = Noise(5000);
  YMemoryStream packed = Deflated(bytes);
  const int64_t size = packed.GetSize();
  packed.Seek(0, YSeekOrigin::End);
  // These bytes lie behind the compressed data and must not be taken for a part of it.
  packed.Write("what follows", 12);
  packed.Seek(0);

  YZLibStream inflater(packed, false);
  std::vector<uint8_t> read(20'000);
  EXPECT_EQ(inflater.Read(read.data(), 4999), 4999);
  EXPECT_FALSE(inflater.IsEnd());
  // The last byte brings the end with it, without a further read that returns 0.
  EXPECT_EQ(inflater.Read(read.data(), 1), 1);
  EXPECT_TRUE(inflater.IsEnd());
  EXPECT_EQ(inflater.Read(read.data(), 20'000), 0);
  EXPECT_EQ(inflater.GetPosition(), 5000);

  // Gives the code of the exception, or nothing if none came, which then matches neither expected
  // code.
  const auto failure = [&](YMemoryStream source) -> std::optional<YErrorCode> {
    try {
      YZLibStream(source, false).Read(read.data(), 20'000);
    } catch (const YException& exception) {
      EXPECT_EQ(exception.message, "Source compressed stream has invalid content.");
      return exception.code;
    }
    return {};
  };
  YMemoryStream cut;
  // Half of the data is valid as far as it goes but breaks off, which has another code than bytes
  // that were never compressed. The stream borrows the memory of packed, which must stay unchanged
  // meanwhile.
  cut.Attach(packed.GetDataBlock().Data(), size / 2);
  EXPECT_EQ(failure(cut), YErrorCode::General);
  EXPECT_EQ(failure(YMemoryStream(YDataBlock(Noise(100)))), YErrorCode::Data);
}

TEST(PackedStream, InsistsOnBeingFinished) {
  YMemoryStream packed;
  YZLibStream deflater(packed, true);
  deflater.Write("abc", 3);
  // The failed Close leaves the stream usable, so it can still be finished and closed.
  EXPECT_EQ(MessageOf([&] { deflater.Close(); }), "ZLIB stream has not been terminated.");
  deflater.Finish();
  deflater.Close();
}

}  // namespace
