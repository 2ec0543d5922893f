/*
 * Tests the streams from their common base class down to memory, files and the console.
 * PlainStream overrides just Read and Write, so reading lines, decoding text, padding and seeking
 * run there on what the base class makes of these two. The memory tests follow one position
 * through seeks and writes and check who owns the bytes; the file tests work in temporary folders
 * and compare what is on disk after Close or Commit. Errors are compared by their text, where
 * MessageOf gives "nothing thrown" if no exception came.
 */
#include "io/files/stream.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <string>
#include <string_view>
#include <vector>

#include "io/files/file_stream.h"
#include "io/files/memory_stream.h"
#include "support/printers.h"
#include "support/temp_folder.h"
#include "text/exception.h"

namespace {

/// Provides reading and writing alone, as a connection does.
class PlainStream : public YStream {
 public:
  explicit PlainStream(std::string data = {}) : data_(std::move(data)) {}
  void Write(const void* data, int64_t count) override {
    pieces.push_back(count);
    data_.append(static_cast<const char*>(data), static_cast<size_t>(count));
  }
  int64_t Read(void* buffer, int64_t count) override {
    // std::string::copy throws if read_ lies beyond the end, which cannot happen because read_
    // grows only by what was copied. At the end it copies nothing, and the caller gets 0.
    const size_t got = data_.copy(static_cast<char*>(buffer), static_cast<size_t>(count), read_);
    read_ += got;
    return static_cast<int64_t>(got);
  }
  const std::string& Data() const { return data_; }
  // Holds the size of each Write call in order, so that a test can see how the data was split.
  std::vector<int64_t> pieces;

 private:
  std::string data_;
  size_t read_ = 0;
};

void Fill(YStream& stream, std::string_view bytes) {
  stream.Write(bytes.data(), static_cast<int64_t>(bytes.size()));
}

// The view borrows the bytes of the block. A temporary block lives to the end of the full
// expression, which is long enough for a comparison.
std::string_view Content(const YDataBlock& block) {
  return {reinterpret_cast<const char*>(block.Data()), block.Size()};
}

TEST(Stream, ReadsLinesInPieces) {
  // The 13 bytes include the zero that ends the literal. A zero byte ends a line as a line feed
  // does: the first one gives an empty line, the last one completes "fg", and the carriage return
  // before it is dropped.
  PlainStream stream({"a\r\nbcde\n\0fg\r", 13});
  struct Step {
    YLineStatus status;
    const char* text;
  };
  // "bcde" fills the buffer, so its line feed comes alone.
  for (const Step& step : std::vector<Step>{{YLineStatus::Complete, "a"},
                                            {YLineStatus::Continues, "bcde"},
                                            {YLineStatus::Complete, ""},
                                            {YLineStatus::Complete, ""},
                                            {YLineStatus::Complete, "fg"},
                                            {YLineStatus::None, ""}}) {
    // Room for four characters and the terminating zero.
    char buffer[5];
    EXPECT_EQ(stream.ReadLine(buffer, sizeof buffer), step.status);
    EXPECT_STREQ(buffer, step.text);
  }
}

TEST(Stream, ReadsTextInAnyEncodingWithoutLoss) {
  // The sequence of "é" lies across the piece of 255 bytes in which lines are read.
  const std::string line = std::string(254, 'x') + "\xC3\xA9";
  // E9 followed by a line feed is not valid UTF-8, so this line is taken byte for character
  // instead of being refused. The second line feed gives an empty line, after which nothing is
  // left and the next call throws.
  PlainStream lines(line + "\nCaf\xE9\n\n");
  EXPECT_EQ(lines.ReadTextLine().ToStdString(), line);
  EXPECT_EQ(lines.ReadTextLine(), "Caf\xE9");
  EXPECT_EQ(lines.ReadTextLine(), "");
  EXPECT_EQ(MessageOf([&] { lines.ReadTextLine(); }), "Could not load a line from stream.");

  // The three bytes of the euro sign begin at byte 1024, so reading in pieces of 1024 bytes would
  // cut them apart. Of the six bytes behind it, two vanish, the tab stays and the invalid FF comes
  // out as U+00FF.
  const std::string text = std::string(1023, 'x') + "\xE2\x82\xAC";
  PlainStream all(text + std::string("\r\n\0\x01\t\xFF", 6));
  EXPECT_EQ(all.ReadAllText().ToStdString(), text + "\n\n\t\xC3\xBF");
}

TEST(Stream, WritesTextAndPadding) {
  PlainStream stream;
  stream.WriteLine(YString::FromWide(u"\xE9"));
  EXPECT_EQ(stream.Data(), "\xC3\xA9\n");
  // Forgets the line written above, so that only padding is counted. A negative count writes
  // nothing, and 2500 is split into 1024 + 1024 + 452.
  stream.pieces.clear();
  stream.WritePadding(-1);
  stream.WritePadding(2500);
  EXPECT_EQ(stream.pieces, (std::vector<int64_t>{1024, 1024, 452}));
}

TEST(Stream, SeeksForwardByReading) {
  PlainStream stream("abcdef");
  // This stream has no way to jump, so "a" and "b" are read and thrown away.
  stream.Seek(2, YSeekOrigin::Current);
  char byte = 0;
  stream.ReadExactly(&byte, 1);
  EXPECT_EQ(byte, 'c');
  EXPECT_EQ(MessageOf([&] { stream.Seek(-1, YSeekOrigin::Current); }),
            "Service \"backward seek in a stream\" is not implemented.");
  // Seeking past the end passes silently; only the next read that insists on its data fails.
  stream.Seek(5000, YSeekOrigin::Current);
  EXPECT_EQ(MessageOf([&] { stream.ReadExactly(&byte, 1); }),
            "Could not read required data from stream.");
}

TEST(MemoryStream, WritesReadsAndStaysInsideItsData) {
  YMemoryStream stream;
  EXPECT_TRUE(stream.IsEnd());
  Fill(stream, "abcdef");
  // Each seek starts where the one before ended, and the result is held between 0 and the size 6:
  // from 2, going back 5 gives 0, and from 5, going on 9 gives 6. An offset of 2^32 would become 0
  // if it were cut to 32 bits.
  const struct {
    int64_t offset;
    YSeekOrigin origin;
    int64_t position;
  } seeks[] = {{2, YSeekOrigin::Start, 2},
               {-5, YSeekOrigin::Current, 0},
               {-1, YSeekOrigin::End, 5},
               {9, YSeekOrigin::Current, 6},
               {int64_t{1} << 32, YSeekOrigin::Start, 6},
               {INT64_MIN, YSeekOrigin::End, 0}};
  for (const auto& seek : seeks) {
    stream.Seek(seek.offset, seek.origin);
    EXPECT_EQ(stream.GetPosition(), seek.position);
  }
  stream.Seek(4);
  Fill(stream, "XYZ");
  EXPECT_EQ(Content(stream.GetDataBlock()), "abcdXYZ");
  // The size must be refused before a byte is copied, since the source is much shorter than the
  // count claims. The reads below show that the data still ends at 7.
  EXPECT_EQ(MessageOf([&] { stream.Write("", int64_t{1} << 31); }), "Out of memory.");
  char buffer[16];
  stream.Seek(5);
  EXPECT_EQ(stream.Read(buffer, 16), 2);
  EXPECT_EQ(stream.Read(buffer, 16), 0);
}

TEST(MemoryStream, NeverChangesBytesThatOthersHold) {
  YMemoryStream stream;
  Fill(stream, "old");
  // The block shares the bytes of the stream, so the next write has to go to a copy.
  const YDataBlock taken = stream.GetDataBlock();
  stream.Seek(0);
  Fill(stream, "new!");
  EXPECT_EQ(Content(taken), "old");
  EXPECT_EQ(Content(stream.GetDataBlock()), "new!");

  const std::string host = "chunk";
  stream.Attach(host.data(), static_cast<int64_t>(host.size()));
  // Attach borrows the caller's memory without copying it; the first write makes the stream's own
  // copy.
  EXPECT_EQ(stream.GetCurrentData(), reinterpret_cast<const uint8_t*>(host.data()));
  Fill(stream, "C");
  EXPECT_EQ(host, "chunk");
  EXPECT_EQ(Content(stream.GetDataBlock()), "Chunk");
}

TEST(FileStream, CreatesUpdatesAndReads) {
  TempFolder folder;
  folder.Write("a", "something old");
  YStdFileStream file(folder / "a", YOpenWrite | YOpenCreate);
  Fill(file, "0123456789");
  file.Close();

  // Without a name, the stream opens the file it had before. Its size is 10 now, so nothing of the
  // longer old content has survived the first opening.
  file.Open({}, YOpenRead | YOpenWrite);
  char buffer[4] = {};
  EXPECT_EQ(file.Read(buffer, 3), 3);
  // Reading and writing share one position: after "012" the two bytes replace "34", and reading
  // goes on at "5".
  Fill(file, "xx");
  EXPECT_EQ(file.Read(buffer, 3), 3);
  EXPECT_STREQ(buffer, "567");
  EXPECT_EQ(file.GetSize(), 10);
  EXPECT_FALSE(file.IsEnd());
  // Cuts the file at the current position, 3 + 2 + 3 = 8, which drops "89".
  file.Truncate();
  file.Close();
  EXPECT_EQ(folder.Read("a"), "012xx567");
  EXPECT_FALSE(file.IsValid());
  EXPECT_EQ(MessageOf([&] { file.GetSize(); }), "File stream is not initialized.");
}

TEST(FileStream, WritesFilesAnewBehindTheirLinksAndWithTheirRights) {
  TempFolder folder;
  const std::string file = folder.Path() / "file";
  // The target is relative to the link's folder and does not exist yet, so the first write has to
  // create the file behind a dangling link.
  std::filesystem::create_symlink("file", folder.Path() / "link");
  // What a crash has left behind and nobody can open must not get in the way.
  std::filesystem::create_directory(folder.Path() / "file.new0");
  const auto write = [&](bool replaces, std::string_view bytes) {
    if (replaces) {
      YReplacingFileStream stream(folder / "link");
      Fill(stream, bytes);
      stream.Commit();
    } else {
      YStdFileStream stream(folder / "link", YOpenWrite | YOpenCreate);
      Fill(stream, bytes);
      stream.Close();
    }
  };
  for (const bool replaces : {false, true}) {
    write(replaces, "first");
    EXPECT_EQ(folder.Read("file"), "first");

    struct stat before;
    struct stat after;
    chmod(file.c_str(), 0640);
    // Only some users may give a file to another group.
    EXPECT_TRUE(chown(file.c_str(), static_cast<uid_t>(-1), 1) == 0 || getuid() != 0);
    stat(file.c_str(), &before);
    write(replaces, "second");
    stat(file.c_str(), &after);
    EXPECT_EQ(folder.Read("file"), "second");
    EXPECT_EQ(after.st_mode, before.st_mode);
    EXPECT_EQ(after.st_gid, before.st_gid);
    EXPECT_TRUE(std::filesystem::is_symlink(folder.Path() / "link"));

    // A file without write permission is still written anew, in both ways.
    chmod(file.c_str(), 0400);
    write(replaces, "third");
    EXPECT_EQ(folder.Read("file"), "third");
    // The next round must again begin with a link that leads nowhere.
    std::filesystem::remove(file);
  }

  // A pipe stands for devices, which nothing may replace.
  mkfifo(file.c_str(), 0600);
  EXPECT_NE(MessageOf([&] { YReplacingFileStream stream(folder / "link"); }), "nothing thrown");
}

TEST(FileStream, ReportsWhatItCannotOpen) {
  TempFolder folder;
  const YString missing = folder / "no/file";
  EXPECT_EQ(MessageOf([&] { YStdFileStream(missing, YOpenRead); }),
            "File \"" + missing + "\" could not be opened. Make sure it exists.");
  // The advice depends on the cause: the first path lacks its directory, while the second names
  // the folder itself, which exists but is no file.
  for (const auto& [path, advice] :
       {std::pair(missing, "its directory exists and isn't write-protected."),
        {folder / "", "there is no write-protected file already existing."}}) {
    const YString message =
        "File \"" + path + "\" could not be created. Make sure " + YString::FromCString(advice);
    EXPECT_EQ(MessageOf([&] { YStdFileStream(path, YOpenWrite | YOpenCreate); }), message);
    EXPECT_EQ(MessageOf([&] { YReplacingFileStream stream(path); }), message);
  }
  // The C library on Linux can open a directory for reading and fail only at the first read, so
  // the stream has to notice this itself.
  EXPECT_NE(MessageOf([&] { YStdFileStream(folder / "", YOpenRead); }), "nothing thrown");
}

TEST(ConsoleStream, TalksToStandardInputAndOutput) {
  TempFolder folder;
  folder.Write("input", "one\r\ntwo");
  ASSERT_TRUE(std::freopen((folder.Path() / "input").c_str(), "r", stdin));
  testing::internal::CaptureStdout();
  {
    // The block ends the console stream before the printf below, which shows that its destructor
    // leaves standard output open.
    YConsoleStream console;
    console.WriteLine(console.ReadTextLine());
    console.WriteLine(YString::FromWide(u"\xE9"));
    char buffer[9] = {};
    EXPECT_EQ(console.Read(buffer, 8), 3);
    EXPECT_STREQ(buffer, "two");
    EXPECT_EQ(console.ReadLine(buffer, 9), YLineStatus::None);
  }
  std::printf("still open");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "one\n\xC3\xA9\nstill open");
}

}  // namespace
