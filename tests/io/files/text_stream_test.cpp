/*
 * Tests the buffered text layer that turns the bytes of a stream into lines and text into bytes.
 * PiecesStream stands at the lower end: it counts how far a reader has taken its data and keeps
 * each write as a piece of its own, so that the tests see when the buffers are filled and handed
 * over. The reader must give the same lines whatever its capacity. The writer holds text back
 * until a piece is full, it is detached or it is destroyed.
 */
#include "io/files/text_stream.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "io/files/stream.h"
#include "support/printers.h"

namespace {

/// Hands out `data` and remembers what it was given, piece by piece.
class PiecesStream : public YStream {
 public:
  explicit PiecesStream(std::string bytes = {}) : data(std::move(bytes)) {}
  int64_t Read(void* buffer, int64_t count) override {
    // Cuts the request to what is left, so the end of the data shows as 0 bytes read.
    count = std::min(count, static_cast<int64_t>(data.size() - position));
    std::memcpy(buffer, data.data() + position, static_cast<size_t>(count));
    position += static_cast<size_t>(count);
    return count;
  }
  void Write(const void* bytes, int64_t count) override {
    // Plays a target that fails, such as a full disk.
    if (isFull) throw YException("full");
    pieces.emplace_back(static_cast<const char*>(bytes), static_cast<size_t>(count));
  }

  std::string data;
  size_t position = 0;
  std::vector<std::string> pieces;
  bool isFull = false;
};

std::vector<std::string> Lines(const std::string& bytes, const YString& encoding,
                               int32_t capacity) {
  PiecesStream stream(bytes);
  YTextReader reader(stream, encoding, capacity);
  std::vector<std::string> lines;
  YString line;
  while (reader.ReadLine(line)) lines.push_back(line.ToStdString());
  // The call that finds no further line also empties the variable.
  EXPECT_EQ(line, "");
  return lines;
}

TEST(TextStream, ReadsLines) {
  struct Case {
    std::string bytes;
    YString encoding;
    std::vector<std::string> lines;
  };
  // A zero byte ends a line, and a lone carriage return makes none. Byte order marks are dropped,
  // and a UTF-8 sequence cut off by a line feed becomes character 1. In the UTF-16 case the last
  // character, U+010A, contains the byte 0A but must not end the line. Byte 80 under ISO-8859-1 is
  // read as the euro sign, as in windows-1252.
  const Case cases[] = {
      {"ab\r\ncd", "utf-8", {"ab", "cd"}},
      {"\n\na\n", "utf-8", {"", "", "a"}},
      {std::string("a\0b", 3), "utf-8", {"a", "b"}},
      {"\r", "utf-8", {}},
      {"\xEF\xBB\xBF\xC3\xA9\xC3\n\xF0\x9F\x98\x80", "utf-8", {"\xC3\xA9\1", "\xF0\x9F\x98\x80"}},
      {std::string("\xFF\xFE\x41\0\r\0\n\0\x0A\x01", 10), "utf-16", {"A", "\xC4\x8A"}},
      {"caf\xE9\n\x80", "ISO-8859-1", {"caf\xC3\xA9", "\xE2\x82\xAC"}},
      {std::string(3000, 'x') + "\ny", "", {std::string(3000, 'x'), "y"}},
  };
  for (const Case& c : cases) {
    // The small capacities cut sequences and line ends at different places.
    for (const int32_t capacity : {1, 2, 3, 1024}) {
      EXPECT_EQ(Lines(c.bytes, c.encoding, capacity), c.lines) << c.encoding << ' ' << capacity;
    }
  }
}

TEST(TextStream, ReadsNoFurtherThanAskedFor) {
  PiecesStream stream("HTTP/1.0 200 OK\r\n\x80");
  YTextReader reader(stream, "utf-8", 1);
  YString line;
  ASSERT_TRUE(reader.ReadLine(line));
  EXPECT_EQ(line, "HTTP/1.0 200 OK");
  // The line has 15 characters and two bytes of line end. With a capacity of 1 nothing behind them
  // has been fetched, so the rest can still be read in another encoding.
  EXPECT_EQ(stream.position, 17u);
  reader.SetEncoding("windows-1252");
  ASSERT_TRUE(reader.ReadLine(line));
  EXPECT_EQ(line.ToStdString(), "\xE2\x82\xAC");
}

TEST(TextStream, ChecksTheByteOrderMark) {
  // This is the big-endian mark; the reader accepts the little-endian one. It reads the mark on
  // construction, so the failure comes before any line is asked for.
  PiecesStream wrong("\xFE\xFF");
  EXPECT_EQ(MessageOf([&] { YTextReader(wrong, "utf-16"); }), "Invalid UTF8 header.");
  PiecesStream cut("\xFF");
  EXPECT_EQ(MessageOf([&] { YTextReader(cut, "utf-16"); }),
            "Could not read required data from stream.");
}

TEST(TextStream, WritesInPieces) {
  PiecesStream stream;
  YTextWriter writer(stream);
  for (int i = 0; i < 25; ++i)
    writer.WriteText(YString::FromCString(std::string(100, 'x').c_str()));
  // Of 2500 bytes, 2048 have gone out and 452 wait until Detach. Text written after that goes
  // nowhere.
  EXPECT_EQ(stream.pieces.size(), 2u);
  writer.Detach();
  writer.WriteText("lost");
  ASSERT_EQ(stream.pieces.size(), 3u);
  EXPECT_EQ(stream.pieces[1].size(), 1024u);
  EXPECT_EQ(stream.pieces[2].size(), 452u);
}

TEST(TextStream, HandsOverWhatWaitsWhenAnExceptionPasses) {
  PiecesStream stream;
  EXPECT_EQ(MessageOf([&] {
              YTextWriter writer(stream, "utf-16");
              writer.WriteLine("a");
              throw YException("elsewhere");
            }),
            "elsewhere");
  // back() needs a piece to exist. Only the last one is compared, since the text need not be the
  // first thing written.
  ASSERT_FALSE(stream.pieces.empty());
  EXPECT_EQ(stream.pieces.back(), std::string("a\0\n\0", 4));

  // Detach reports the failure by throwing. The writer is then destroyed while this exception
  // passes, and a second one leaving its destructor would end the program.
  stream.isFull = true;
  EXPECT_EQ(MessageOf([&] {
              YTextWriter writer(stream);
              writer.WriteLine("a");
              writer.Detach();
            }),
            "full");
}

}  // namespace
