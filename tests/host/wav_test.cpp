/*
 * Checks reading and writing of WAV files through real files in the test folder. FileOf builds
 * files byte by byte with awkward but legal parts, ReadWav opens them and ReadAll drains the
 * source in small pieces. Another test sends samples through WavWriter and back, and the last one
 * expects a Failure for content that can't be played.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <fstream>

#include "host/plugin.h"
#include "host/read_all.h"

namespace host {
namespace {

std::filesystem::path Temporary(const std::string& name) {
  return std::filesystem::path(testing::TempDir()) / name;
}

// Copies each number as it lies in memory, so the argument's type decides how many bytes are
// written, and the order is right for WAV only on a little-endian machine.
template <class... Numbers>
void Append(std::string& bytes, Numbers... numbers) {
  (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
}

// The tag is the format number of the WAV header: 1 for integers, 3 for floating point, 7 for
// mu-law.
std::string FileOf(std::uint16_t tag, std::uint16_t bits, const std::string& samples,
                   std::uint16_t channels = 2) {
  std::string bytes = "RIFF????WAVEjunk";
  // Chunks start at even offsets, so a reader that skips just the three bytes would look for "fmt
  // " one byte early.
  Append(bytes, std::uint32_t{3});
  bytes += "odd!";  // three bytes and one to make them even
  bytes += "fmt ";
  // The cast matters: the product is an int, which would be written as four bytes and shift the
  // field after it.
  Append(bytes, std::uint32_t{16}, tag, channels, std::uint32_t{48000}, std::uint32_t{0},
         static_cast<std::uint16_t>(channels * bits / 8), bits);
  bytes += "data";
  // A recorder that was cut off leaves the length open.
  Append(bytes, std::uint32_t{0xFFFFFFFF});
  return bytes + samples;
}

TEST(Wav, ReadsEveryUsualSampleFormat) {
  std::string wide, middle, narrow, floating;
  // Two frames: a quarter and minus a half to the left, and the reverse.
  for (const double value : {0.25, -0.5, -0.5, 0.25}) {
    // A quarter becomes 0x20000000; its upper half, 0x2000, is the 16-bit sample.
    const auto full = static_cast<std::int32_t>(value * 2147483648.0);
    Append(wide, static_cast<std::int16_t>(full >> 16));
    // Leaves out the lowest byte, which comes first in memory, and keeps the upper three.
    middle.append(reinterpret_cast<const char*>(&full) + 1, 3);
    // Samples of 8 bits are unsigned around 128, so a quarter is 160 and minus a half is 64.
    Append(narrow, static_cast<std::uint8_t>(128 + value * 128));
    Append(floating, value);
  }
  const std::pair<std::string, std::string> files[] = {
      {"16 bits", FileOf(1, 16, wide)},
      {"24 bits", FileOf(1, 24, middle)},
      {"8 bits", FileOf(1, 8, narrow)},
      {"64 bits, floating", FileOf(3, 64, floating)},
  };
  const auto path = Temporary("formats.wav");
  for (const auto& [name, content] : files) {
    SCOPED_TRACE(name);
    // The unnamed stream closes at the end of this statement, so the content is on disk before
    // ReadWav opens it.
    std::ofstream(path, std::ios::binary) << content;
    const Sound sound = ReadAll(ReadWav(path));
    EXPECT_EQ(sound.rate, 48000);
    EXPECT_EQ(sound.channels[0], (std::vector<float>{0.25f, -0.5f}));
    EXPECT_EQ(sound.channels[1], (std::vector<float>{-0.5f, 0.25f}));
  }
}

TEST(Wav, ReadsWhatItWrote) {
  // Values above full scale and very small ones show that nothing is clipped or rounded on the
  // way.
  Sound sound{96000, {{{0.1f, -2.5f, 0}, {1e-9f, 0.5f, 1}}}};
  const auto path = Temporary("written.wav");
  WavWriter file(path, sound.rate);
  file.Write({sound.channels[0].data(), sound.channels[1].data()}, 2);
  file.Write({sound.channels[0].data() + 2, sound.channels[1].data() + 2}, 1);
  file.Close();
  const Sound read = ReadAll(ReadWav(path));
  EXPECT_EQ(read.rate, 96000);
  EXPECT_EQ(read.channels, sound.channels);
}

TEST(Wav, RefusesWhatItCantPlayAsItIs) {
  const auto path = Temporary("broken.wav");
  const std::string good = FileOf(1, 16, "12345678");
  // The header takes 48 bytes before "data", so 30 bytes end inside the length of "fmt " and 50
  // inside the name "data". The last three are whole but have 12 bits, mu-law samples or six
  // channels.
  for (const std::string& content :
       {std::string(), std::string("RIFF"), std::string("no sound at all"), good.substr(0, 30),
        good.substr(0, 50), FileOf(1, 12, "12345678"), FileOf(7, 8, "1234"),
        FileOf(1, 16, "123456789012", 6)}) {
    std::ofstream(path, std::ios::binary) << content;
    EXPECT_THROW(ReadWav(path), Failure) << content.size() << " bytes";
  }
  EXPECT_THROW(ReadWav(Temporary("missing.wav")), Failure);
}

}  // namespace
}  // namespace host
