/*
 * Loads and saves PNG and TGA pictures and compares the pixels with what ImageMagick reads from
 * the same files. The fixture makes one photo in a temporary folder, Write converts it into many
 * variants, and Dump turns these into raw bytes that Difference holds against the loaded bitmap.
 * Each variant is also damaged at random and loaded again, where a YException is as good as a
 * picture. The remaining tests build small files by hand to pin down error messages and single
 * pixels. The commands convert and pngcheck have to be installed.
 */
#include "gui/draw/image_file.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <cstdlib>
#include <random>

#include "io/files/memory_stream.h"
#include "support/printers.h"
#include "support/temp_folder.h"

namespace {
YMemoryStream StreamOf(const std::string& bytes) {
  return YMemoryStream(YDataBlock({bytes.begin(), bytes.end()}));
}
// Besides loading whole files, this is handed to TryDamagedCopies as its loader, so its parameters
// have to fit the call there.
void LoadPNGFrom(YBitmap& bitmap, const std::string& bytes) {
  YMemoryStream stream = StreamOf(bytes);
  LoadPNG(bitmap, stream);
}
void LoadTGAFrom(YBitmap& bitmap, const std::string& bytes) {
  YMemoryStream stream = StreamOf(bytes);
  LoadTGA(bitmap, stream);
}
std::string SavedPNG(const YBitmap& bitmap) {
  YMemoryStream stream;
  SavePNG(bitmap, stream);
  const auto bytes = stream.GetDataBlock().Bytes();
  return {bytes.begin(), bytes.end()};
}

/// The largest difference between a picture and a dump of red, green, blue and alpha bytes.
int Difference(const YBitmap& bitmap, const std::string& dump) {
  const auto count = static_cast<size_t>(bitmap.Width()) * static_cast<size_t>(bitmap.Height());
  // Bytes differ by 255 at most, so 1000 fails any limit in these tests. It stands for a dump that
  // is missing or has another size than the picture.
  if (dump.empty() || dump.size() != count * 4) return 1000;
  int most = 0;
  for (size_t i = 0; i < count; ++i) {
    const YColor pixel = bitmap.Pixels()[i];
    const uint8_t channels[] = {pixel.red, pixel.green, pixel.blue, pixel.alpha};
    for (size_t channel = 0; channel < 4; ++channel) {
      const auto expected = static_cast<uint8_t>(dump[i * 4 + channel]);
      most = std::max(most, std::abs(channels[channel] - expected));
    }
  }
  return most;
}

/// A photo with a transparent gradient over it, which ImageMagick writes and reads by itself.
class ImageFolder : public testing::Test {
 protected:
  ImageFolder() {
    // The exclamation mark forces the exact size. With 37 pixels in a row, a picture of 1 bit a
    // pixel needs 5 bytes for each row and leaves 3 bits of the last one unused.
    Run("convert rose: -resize 37x23! \\( -size 37x23 gradient:white-black \\) -alpha off "
        "-compose CopyOpacity -composite photo.png");
  }
  /// Writes the photo to one file for each text of options.
  template <class Kinds>
  std::vector<std::string> Write(const Kinds& kinds, const std::string& type) {
    // A command that does nothing but succeed, so that each conversion can be appended in the same
    // way with its && in front.
    std::string command = "true";
    std::vector<std::string> names;
    for (const char* options : kinds) {
      names.push_back(std::to_string(names.size()) + type);
      command += " && convert photo.png " + std::string(options) + " " + names.back();
    }
    Run(command);
    return names;
  }
  /// The pixels of some files, as red, green, blue and alpha bytes.
  std::vector<std::string> Dump(const std::vector<std::string>& names) {
    // One process reads all the files. Each is turned upright, reduced to 8 bits a channel and
    // written beside its source, so 0.png gives 0.png.rgba. The closing null: drops the pictures
    // that remain in memory.
    std::string command = "convert";
    for (const std::string& name : names) {
      command += " \\( " + name + " -auto-orient -depth 8 -write " + name + ".rgba \\)";
    }
    Run(command + " null:");
    std::vector<std::string> dumps;
    for (const std::string& name : names) dumps.push_back(folder_.Read(name + ".rgba"));
    return dumps;
  }
  void Run(const std::string& command) const {
    const std::string whole = "cd " + folder_.Path().string() + " && " + command;
    // A failed assertion leaves this function but not its caller, which goes on with files that
    // may be missing. Difference then reports the empty dumps.
    ASSERT_EQ(std::system(whole.c_str()), 0) << command;
  }

  TempFolder folder_;
};

/// Gives each chunk the check sum of its damaged contents: only so the damage gets to the decoder.
/// The picture stays small, which keeps the test quick.
void MendChunks(std::string& png) {
  // Width and height are numbers of four bytes, highest first, at 16 and 20. Clearing the upper
  // two bytes of each keeps them below 65,536.
  for (const size_t high : {16u, 17u, 20u, 21u}) {
    if (high < png.size()) png[high] = 0;
  }
  const auto number = [&](size_t at) {
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i) value = value << 8 | static_cast<uint8_t>(png[at + i]);
    return value;
  };
  // A chunk is a length, a type of 4 bytes, the contents and a check sum, so it takes 12 bytes
  // more than its length. The walk starts behind the signature of 8 bytes. The size is tested
  // first, because the subtraction would wrap around in a shorter rest, and a chunk that reaches
  // past the end stops the walk. A header of 13 bytes at 8 leads to the next chunk at 33.
  for (size_t at = 8; at + 12 <= png.size() && number(at) <= png.size() - at - 12;) {
    const uint32_t length = number(at);
    const auto* const bytes = reinterpret_cast<const Bytef*>(png.data() + at + 4);
    // The sum covers the type and the contents, but not the length, hence the 4 bytes more.
    const uLong sum = crc32(0, bytes, length + 4);
    for (size_t i = 0; i < 4; ++i)
      png[at + 8 + length + i] = static_cast<char>(sum >> (24 - 8 * i));
    at += 12 + length;
  }
}

/// Whatever stands in a file, it either loads or throws.
template <class Load, class Mend>
void TryDamagedCopies(const std::string& whole, Load load, Mend mend) {
  // A fixed seed gives the same damage in each run, so a failure can be repeated.
  std::mt19937 random(17);
  for (int i = 0; i < 40; ++i) {
    std::string damaged = whole;
    // Most of what matters stands at the start.
    for (int changes = 0; changes <= i % 4; ++changes) {
      // About half of the changes are drawn from the first 64 bytes, the others from the whole
      // file.
      const size_t range = random() % 2 ? 64 : damaged.size();
      damaged[random() % std::min(range, damaged.size())] = static_cast<char>(random());
    }
    // Every fifth copy is cut off as well, possibly down to nothing. This comes after the changes,
    // since they divide by the size and would fail on an empty copy.
    if (i % 5 == 0) damaged.resize(random() % damaged.size());
    mend(damaged);
    try {
      YBitmap bitmap;
      load(bitmap, damaged);
      EXPECT_TRUE(bitmap.IsEmpty() || bitmap.Pixels());
    } catch (const YException&) {
    }
  }
}

TEST_F(ImageFolder, ReadsAndWritesPNGs) {
  constexpr const char* kKinds[] = {
      "-define png:format=png32",
      "-define png:format=png32 -interlace PNG",
      "-alpha off -define png:format=png24",
      "-alpha off -colorspace gray",
      "-alpha off -colorspace gray -monochrome",
      "-alpha off -colorspace gray -posterize 4 -transparent black -define png:color-type=0",
      "-colorspace gray -type GrayscaleMatte",
      "-alpha off -colors 200 -define png:format=png8",
      "-alpha off -colors 14 -define png:color-type=3 -interlace PNG",
      "-channel A -threshold 50% +channel -colors 100 -define png:format=png8",
      "-resize 99% -define png:format=png64",
      "-alpha off -resize 99% -define png:format=png48",
      "-alpha off -colorspace gray -resize 99% -define png:color-type=0 -define png:bit-depth=16",
  };
  // The index of the first kind with 16 bits a channel. Kinds of up to 8 bits have to stand before
  // it and those of 16 behind, since the comparisons below depend on it.
  constexpr size_t kFirstWith16Bits = 10;
  const std::vector<std::string> names = Write(kKinds, ".png");
  const std::vector<std::string> pixels = Dump(names);
  std::vector<std::string> saved;
  for (size_t i = 0; i < names.size(); ++i) {
    SCOPED_TRACE(kKinds[i]);
    const std::string file = folder_.Read(names[i]);
    YBitmap bitmap;
    LoadPNGFrom(bitmap, file);
    // Reducing 16 bits to 8 may round differently in the two programs, so a difference of 1 is
    // allowed there. Everything else must match exactly.
    EXPECT_LE(Difference(bitmap, pixels[i]), i < kFirstWith16Bits ? 0 : 1);
    TryDamagedCopies(file, LoadPNGFrom, MendChunks);

    saved.push_back("saved" + names[i]);
    folder_.Write(saved.back(), SavedPNG(bitmap));
    YBitmap again;
    LoadPNGFrom(again, folder_.Read(saved.back()));
    // A picture with a palette keeps it when saved, and one without doesn't gain one.
    EXPECT_EQ(again.IsIndexed(), bitmap.IsIndexed());
  }
  Run("pngcheck -q saved*");
  const std::vector<std::string> savedPixels = Dump(saved);
  // The kinds with 16 bits are left out, as they may already differ by 1 after loading.
  for (size_t i = 0; i < kFirstWith16Bits; ++i) EXPECT_EQ(savedPixels[i], pixels[i]) << kKinds[i];
}

TEST_F(ImageFolder, ReadsTGAs) {
  constexpr const char* kKinds[] = {
      "-compress None -orient TopLeft",
      "-compress RLE -orient BottomLeft",
      "-alpha off -compress RLE -orient TopLeft",
      "-alpha off -compress None -orient BottomLeft",
      "-alpha off -colors 90 -type Palette -compress RLE -orient TopLeft",
      "-alpha off -colors 90 -type Palette -compress None -orient BottomLeft",
      "-alpha off -colorspace gray -compress RLE -orient BottomLeft",
  };
  const std::vector<std::string> names = Write(kKinds, ".tga");
  const std::vector<std::string> pixels = Dump(names);
  for (size_t i = 0; i < names.size(); ++i) {
    SCOPED_TRACE(kKinds[i]);
    const std::string file = folder_.Read(names[i]);
    YBitmap bitmap;
    LoadTGAFrom(bitmap, file);
    EXPECT_EQ(Difference(bitmap, pixels[i]), 0);
    // TGA files hold no check sums, so there is nothing to mend.
    TryDamagedCopies(file, LoadTGAFrom, [](std::string&) {});
  }
}

TEST(ImageFile, SaysWhatIsWrong) {
  YBitmap bitmap;
  const auto png = [&](const std::string& bytes) {
    return MessageOf([&] { LoadPNGFrom(bitmap, bytes); });
  };
  const auto tga = [&](const std::string& bytes) {
    return MessageOf([&] { LoadTGAFrom(bitmap, bytes); });
  };
  EXPECT_EQ(png("no picture at all"), "Error loading a PNG file.");
  EXPECT_EQ(png(""), "Error loading a PNG file.");
  EXPECT_EQ(MessageOf([&] { SavedPNG(bitmap); }), "Empty image cannot be saved to PNG.");
  EXPECT_EQ(tga("short"), "Invalid file contents. No TGA header present.");
  std::string header(18, '\0');
  // Width and height are numbers of two bytes, lowest first, at 12 and 14: this makes 2 by 2
  // pixels.
  header[12] = header[14] = 2;
  EXPECT_EQ(tga(header), "Invalid file contents. Invalid TGA header.");  // 0 bits a pixel
  header[16] = 24;
  // The header is valid now, but no pixels follow it.
  EXPECT_EQ(tga(header), "Could not read required data from stream.");
  // With the upper bytes set, both sides become 127 * 256 + 2 = 32,514 pixels.
  header[13] = header[15] = 127;
  EXPECT_EQ(tga(header), "Invalid file contents. The image is too large.");
  // A width of 0 is no error: it loads as an empty picture, whatever the height.
  header[12] = header[13] = 0;
  EXPECT_EQ(tga(header), "nothing thrown");
  EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(ImageFile, KeepsTheErrorsOfAStream) {
  class FailingStream : public YStream {
    int64_t Read(void*, int64_t) override { throw YException("The line is dead."); }
    void Write(const void*, int64_t) override { throw YException("The disk is full."); }
  } stream;
  // The picture needs a pixel, because an empty one is refused with a message of its own before
  // the stream matters.
  YBitmap bitmap({1, 1});
  EXPECT_EQ(MessageOf([&] { SavePNG(bitmap, stream); }), "The disk is full.");
  EXPECT_EQ(MessageOf([&] { LoadPNG(bitmap, stream); }), "The line is dead.");
}

TEST(ImageFile, ReadsTGAPixels) {
  // A name of 2 bytes, 5 pixels of 16 bits in a row, three of them from one run that is too long.
  const std::string file = std::string("\2\0\12\0\0\0\0\0\0\0\0\0\5\0\1\0\20\40", 18) +
                           std::string("id\1\xFF\xFF\xFF\x7F\xFF\x1F\0", 10);
  YBitmap bitmap;
  LoadTGAFrom(bitmap, file);
  const YColor expected[] = {
      {248, 248, 248, 128}, {248, 248, 248, 0}, {248, 0, 0, 0}, {248, 0, 0, 0}, {248, 0, 0, 0}};
  ASSERT_EQ(bitmap.Size(), (YPoint{5, 1}));
  EXPECT_TRUE(std::equal(expected, expected + 5, bitmap.Pixels()));
}
}  // namespace
