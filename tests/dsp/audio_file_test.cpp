/*
 * Feeds the readers of WAV, AIFF, YAF and FLAC with files that are put together byte by byte,
 * encoded by libFLAC or converted by sox, and checks samples, properties and error messages. The
 * small builders make single chunks, and Wav or Aiff puts the header before them, so a test can
 * leave out, reorder or damage one part. ReadWith runs a reader on bytes in memory; the tests with
 * a folder need real files, for sox or for LoadAudioFile.
 */
#include "dsp/audiofile/audio_file.h"

#include <FLAC/stream_encoder.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "io/files/memory_stream.h"
#include "support/printers.h"

namespace {

using testing::ElementsAre;

// The lowest byte comes first. A negative value is widened with its sign and then cut to the bytes
// asked for, so Little(-2, 2) gives FE FF.
std::string Little(uint64_t value, int bytes) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
  return text;
}
std::string Big(uint64_t value, int bytes) {
  const std::string little = Little(value, bytes);
  return {little.rbegin(), little.rend()};
}

std::string WavFormat(int tag, int channels, int bits, const std::string& extension = "",
                      int bytesPerFrame = 0) {
  // The length covers the 16 fixed bytes and the extension. The byte rate is 0, and so is the
  // frame size by default, which the reader has to accept. A given frame size that doesn't fit is
  // refused, as SaysWhatIsWrong shows with 8 bytes for two channels of 24 bits, which take 6.
  return "fmt " + Little(16 + extension.size(), 4) + Little(tag, 2) + Little(channels, 2) +
         Little(44100, 4) + Little(0, 4) + Little(bytesPerFrame, 2) + Little(bits, 2) + extension;
}
std::string Wav(const std::string& chunks) {
  // The RIFF length stays 0, so the reader has to find its way by the chunks alone.
  return "RIFF" + Little(0, 4) + "WAVE" + chunks;
}
std::string WavData(const std::string& data) {
  return "data" + Little(data.size(), 4) + data;
}

// AIFF has the rate as an 80-bit float: two bytes of sign and exponent, then the mantissa, whose
// upper 16 bits, 0xAC44, are 44100 here.
const std::string k44100 = "\x40\x0E\xAC\x44" + std::string(6, '\0');
std::string AiffCommon(int channels, int bits, const std::string& rate = k44100) {
  // 18 is 2 + 4 + 2 for the numbers and 10 for the rate. The frame count stays 0, so the reader
  // has to take the length from the sound data.
  return "COMM" + Big(18, 4) + Big(channels, 2) + Big(0, 4) + Big(bits, 2) + rate;
}
std::string Aiff(const std::string& chunks) {
  return "FORM" + Big(0, 4) + "AIFF" + chunks;
}
std::string AiffData(const std::string& data, int offset = 0) {
  // The chunk's length includes the 8 bytes of offset and block size. The filler stands between
  // them and the sound, so a reader that ignored the offset would return the filler as samples.
  return "SSND" + Big(8 + offset + data.size(), 4) + Big(offset, 4) + Big(0, 4) +
         std::string(offset, 'x') + data;
}

std::string Yaf(int rate, int channels, int frames, float peak, const std::string& data) {
  // The sound starts after 60 bytes: the mark, 32 bytes of filler, four numbers and 8 more bytes
  // of filler. The peak is stored as the bits of a float.
  return "YAF1" + std::string(32, 'x') + Little(rate, 4) + Little(channels, 4) + Little(frames, 4) +
         Little(std::bit_cast<uint32_t>(peak), 4) + std::string(8, 'x') + data;
}

using Reader = void (*)(YAudioSampleBuffer&, YStream&);

YAudioSampleBuffer ReadWith(Reader reader, const std::string& bytes) {
  YMemoryStream stream;
  stream.Attach(bytes.data(), bytes.size());
  YAudioSampleBuffer buffer;
  reader(buffer, stream);
  return buffer;
}

std::vector<float> Samples(const YAudioSampleBuffer& buffer, int channel = 0) {
  return {buffer.Channel(channel), buffer.Channel(channel) + buffer.Length()};
}

TEST(AudioFile, DecodesEveryWidth) {
  struct Case {
    const char* name;
    Reader reader;
    std::string file;
    std::vector<float> expected;
  };
  const uint32_t half = std::bit_cast<uint32_t>(0.5f);
  // Literals with zero bytes need their length beside them, or the text would end there. Signed
  // samples are divided by the highest positive value, so the lowest one of 16 bits gives -32768 /
  // 32767, a little below -1. WAV samples of 8 bits are unsigned with 127 as zero, so 255 gives
  // 128 / 127. In the YAF case the peak of 0.5 brings full scale down to 0.5.
  for (const auto& [name, reader, file, expected] : std::initializer_list<Case>{
           {"WAV 8",
            ReadWAVStream,
            Wav(WavFormat(1, 1, 8) + WavData({"\0\x7F\xFF", 3})),
            {-1, 0, 128 / 127.0f}},
           {"WAV 16",
            ReadWAVStream,
            Wav(WavFormat(1, 1, 16) + WavData({"\xFF\x7F\x00\x80", 4})),
            {1, -32768 / 32767.0f}},
           {"WAV 24",
            ReadWAVStream,
            Wav(WavFormat(1, 1, 24) + WavData({"\xFF\xFF\x7F\x00\x00\x80", 6})),
            {1, -8388608 / 8388607.0f}},
           {"WAV 32",
            ReadWAVStream,
            Wav(WavFormat(1, 1, 32) + WavData(Little(1u << 30, 4))),
            {0.5}},
           {"WAV float", ReadWAVStream, Wav(WavFormat(3, 1, 32) + WavData(Little(half, 4))), {0.5}},
           {"AIFF 8", ReadAIFFFile, Aiff(AiffCommon(1, 8) + AiffData("\x7F\x81")), {1, -1}},
           {"AIFF 16",
            ReadAIFFFile,
            Aiff(AiffCommon(1, 16) + AiffData("\x7F\xFF\x80\x01")),
            {1, -1}},
           {"AIFF 24", ReadAIFFFile, Aiff(AiffCommon(1, 24) + AiffData("\x7F\xFF\xFF")), {1}},
           {"AIFF 32", ReadAIFFFile, Aiff(AiffCommon(1, 32) + AiffData(Big(1u << 30, 4))), {0.5}},
           {"YAF",
            ReadYAFFile,
            Yaf(8000, 1, 2, 0.5f, Little(0x7FFFFFFF, 4) + Little(1u << 31, 4)),
            {0.5, -0.5}},
       }) {
    SCOPED_TRACE(name);
    const YAudioSampleBuffer buffer = ReadWith(reader, file);
    EXPECT_THAT(Samples(buffer), testing::Pointwise(testing::FloatEq(), expected));
    // The buffer has a sample of padding on either side, so -1 is a valid index, and both have to
    // be silent.
    EXPECT_EQ(buffer.Channel(0)[-1], 0);
    EXPECT_EQ(buffer.Channel(0)[buffer.Length()], 0);
  }
}

TEST(AudioFile, FindsItsWayThroughChunks) {
  // An odd chunk with its pad byte; a format with an extension; half a frame at the end.
  const YAudioSampleBuffer wav =
      ReadWith(ReadWAVStream, Wav("LIST" + Little(7, 4) + "1234567\x01" + WavFormat(1, 3, 8, "xx") +
                                  WavData("\x7F\x80\x7F\x7F\x81\x7F\x7F")));
  EXPECT_EQ(wav.ChannelCount(), 3);
  EXPECT_EQ(wav.sampleRate, 44100);
  EXPECT_EQ(wav.bitsPerSample, 8);
  EXPECT_FALSE(wav.floatSource);
  // Seven bytes hold two frames of three channels, and the seventh is dropped. Channel 1 has 0x80
  // and 0x81, which are 1 and 2 above the zero of 0x7F.
  EXPECT_THAT(Samples(wav, 1), ElementsAre(1 / 127.0f, 2 / 127.0f));

  // AIFF: odd chunks with and without their pad byte, and data that begins late.
  for (const std::string& pad : {std::string(1, '\0'), std::string()}) {
    // The name has three bytes, so its chunk is odd: with or without the pad byte the reader has
    // to arrive at the same COMM chunk. Four bytes of filler precede the single stereo frame.
    const YAudioSampleBuffer aiff =
        ReadWith(ReadAIFFFile,
                 Aiff("NAME" + Big(3, 4) + "abc" + pad + AiffCommon(2, 8) + AiffData("\1\2", 4)));
    EXPECT_EQ(aiff.sampleRate, 44100);
    EXPECT_THAT(Samples(aiff, 1), ElementsAre(2 / 127.0f));
  }
  // The exponent is one lower than in k44100, so 0xAC45 stands for 44101 / 2 = 22050.5, which has
  // to become 22051. The explicit length keeps the zero bytes in.
  const std::string rate("\x40\x0D\xAC\x45\0\0\0\0\0\0", 10);
  EXPECT_EQ(ReadWith(ReadAIFFFile, Aiff(AiffCommon(1, 8, rate) + AiffData("1"))).sampleRate, 22051);

  const YAudioSampleBuffer yaf =
      ReadWith(ReadYAFFile, Yaf(8000, 2, 1, 1, Little(0, 4) + Little(0x7FFFFFFF, 4)));
  EXPECT_EQ(yaf.sampleRate, 8000);
  EXPECT_EQ(yaf.scale, 1);
  EXPECT_THAT(Samples(yaf, 1), ElementsAre(1));
}

TEST(AudioFile, SaysWhatIsWrong) {
  const std::string format = WavFormat(1, 2, 16);
  const std::string bits = AiffCommon(2, 16);
  struct Case {
    Reader reader;
    std::string file;
    YString message;
  };
  const YString prefix = "Invalid file contents. ";
  // The message tells how far the reader came before it gave up. Lengths far beyond the stream,
  // such as 0x7FFFFFFF with four bytes behind it or -9, which is written as 0xFFFFFFF7, have to
  // end in a message as well.
  for (const auto& [reader, file, message] : std::initializer_list<Case>{
           {ReadWAVStream, "RIFF", prefix + "No WAVE header found."},
           {ReadWAVStream, "RIFX....WAVE", prefix + "The stream is not a RIFF standard file."},
           {ReadWAVStream, "RIFF....WAVY", prefix + "Not a WAVE file."},
           {ReadWAVStream, Wav(format), prefix + "No chunk identifier found."},
           {ReadWAVStream, Wav("fmt "), prefix + "No format chunk found."},
           {ReadWAVStream, Wav("fmt " + Little(1u << 31, 4) + WavFormat(1, 2, 16).substr(8)),
            prefix + "No format chunk found."},
           {ReadWAVStream, Wav(WavFormat(-2, 2, 16)),
            prefix + "Invalid WAVE file format tag contents."},
           {ReadWAVStream, Wav(WavFormat(1, 2, 24, "", 8)),
            prefix + "Invalid WAVE file format tag contents."},
           {ReadWAVStream, Wav("LIST"), prefix + "No unknown chunk length found."},
           {ReadWAVStream, Wav("LIST" + Little(-9, 4)), prefix + "No unknown chunk length found."},
           {ReadWAVStream, Wav(format + "data"), prefix + "No data chunk length found."},
           {ReadWAVStream, Wav(format + WavData("")), prefix + "Invalid data chunk length."},
           {ReadWAVStream, Wav(WavData("1234")), prefix + "No format chunk found."},
           {ReadWAVStream, Wav(WavFormat(1, 9, 16) + WavData("1234")),
            prefix + "No format chunk found."},
           {ReadWAVStream, Wav(format + "data" + Little(0x7FFFFFFF, 4) + "1234"),
            prefix + "Could not load WAV samples."},
           {ReadWAVStream, Wav(WavFormat(1, 2, 12) + WavData("1234")), "Invalid source bitrate."},
           {ReadAIFFFile, "FORM", "Could not read required data from stream."},
           {ReadAIFFFile, "FORM1234AIFC", prefix + "The stream is not an AIFF standard file."},
           {ReadAIFFFile, Aiff(AiffData("1234")),
            prefix + "The stream is not an AIFF standard file."},
           {ReadAIFFFile, Aiff(bits + "SSND" + Big(8, 4) + Big(1, 4) + Big(0, 4)),
            prefix + "Could not load AIFF samples."},
           {ReadAIFFFile, Aiff(bits + "SSND" + Big(0x7FFFFFFF, 4) + Big(0, 8)),
            prefix + "Could not load AIFF samples."},
           {ReadYAFFile, "YAF1", prefix + "No YAF header found."},
           {ReadYAFFile, Yaf(8000, 0, 1, 1, "1234"), prefix + "Invalid YAF header."},
           {ReadYAFFile, Yaf(8000, 8, 0x7FFFFFFF, 1, "1234"), prefix + "Could not load samples."},
           {ReadFLACFile, "fLaC", "Could not load flac file."},
       }) {
    // MessageOf answers "nothing thrown" when there is no exception, so a reader that accepts one
    // of these files fails here too.
    EXPECT_EQ(MessageOf([&] { ReadWith(reader, file); }), message);
  }
}

/// A FLAC file of one long tone at full scale.
std::string Flac(int channels, int bits) {
  std::string file;
  // A lambda without captures converts to the C callback; the file reaches it through the last
  // argument of the init call.
  const auto write = [](const FLAC__StreamEncoder*, const FLAC__byte* bytes, size_t count, uint32_t,
                        uint32_t, void* data) {
    static_cast<std::string*>(data)->append(reinterpret_cast<const char*>(bytes), count);
    return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
  };
  constexpr int kFrames = 5000;
  FLAC__StreamEncoder* encoder = FLAC__stream_encoder_new();
  FLAC__stream_encoder_set_streamable_subset(encoder, false);
  FLAC__stream_encoder_set_channels(encoder, channels);
  FLAC__stream_encoder_set_bits_per_sample(encoder, bits);
  // There is no seek callback, so the encoder can't come back to fill in the total; the count
  // given here is what the header keeps.
  FLAC__stream_encoder_set_total_samples_estimate(encoder, kFrames);
  FLAC__stream_encoder_init_stream(encoder, write, nullptr, nullptr, nullptr, &file);
  std::vector<FLAC__int32> samples(kFrames * channels);
  for (size_t i = 0; i < samples.size(); ++i) {
    // The sign changes every 50 frames, alike in all channels: frame 0 is at the top and frame 50
    // at the bottom. With 16 bits the samples are 32767 and -32767.
    samples[i] = (i / channels / 50 % 2 == 0 ? 1 : -1) * ((1 << (bits - 1)) - 1);
  }
  FLAC__stream_encoder_process_interleaved(encoder, samples.data(), kFrames);
  // Finishing writes out the samples still held back, so it has to come before the file is
  // returned.
  FLAC__stream_encoder_finish(encoder);
  FLAC__stream_encoder_delete(encoder);
  return file;
}

/// Where the sound of a FLAC file begins: behind its chain of blocks.
size_t SoundStart(const std::string& file) {
  // The chain starts after the four bytes of the mark. A block's header has a flag for the last
  // block in its top bit and the length in its last three bytes, highest first. A first block of
  // 34 bytes thus leads from 4 to 42. Only the flag ends the loop, so the file must have a whole
  // chain.
  for (size_t at = 4;;) {
    const auto byte = [&](int i) { return static_cast<uint8_t>(file[at + i]); };
    const bool isLast = byte(0) & 0x80;
    at += 4 + (byte(1) << 16 | byte(2) << 8 | byte(3));
    if (isLast) return at;
  }
}

TEST(AudioFile, ReadsFlacOfAnyWidth) {
  for (const int bits : {8, 12, 16, 20, 24}) {
    const YAudioSampleBuffer buffer = ReadWith(ReadFLACFile, Flac(1, bits));
    ASSERT_EQ(buffer.Length(), 5000);
    EXPECT_EQ(buffer.bitsPerSample, bits);
    // Full scale is one step short of 1, and a step is 2^(1 - bits), or 1/32768 at 16 bits; the
    // extra 1e-7 is for float rounding.
    EXPECT_NEAR(buffer.Channel(0)[0], 1, std::ldexp(1.0, 1 - bits) + 1e-7) << bits;
    EXPECT_NEAR(buffer.Channel(0)[50], -1, std::ldexp(1.0, 1 - bits) + 1e-7) << bits;
  }
}

TEST(AudioFile, RefusesFlacThatLosesSound) {
  const std::string stereo = Flac(2, 16), mono = Flac(1, 16);
  const std::string spliced = stereo.substr(0, SoundStart(stereo)) + mono.substr(SoundStart(mono));
  // One file has mono sound behind a stereo header, the other ends after two thirds. Both begin
  // with an intact header, and the reader must not return just the part it could decode.
  for (const std::string& file : {spliced, stereo.substr(0, stereo.size() * 2 / 3)}) {
    EXPECT_EQ(MessageOf([&] { ReadWith(ReadFLACFile, file); }), "Could not load flac file.");
  }
}

TEST(AudioFile, TakesNoMoreThanTheBufferMayHold) {
  const std::string wav = Wav(WavFormat(1, 1, 8) + WavData(std::string(5000, 'x')));
  for (const auto& [reader, file] :
       {std::pair<Reader, std::string>{ReadWAVStream, wav}, {ReadFLACFile, Flac(1, 16)}}) {
    YMemoryStream stream;
    stream.Attach(file.data(), file.size());
    YAudioSampleBuffer buffer;
    // Both files have 5000 frames, one more than allowed. The limit has to be set before reading,
    // so ReadWith, which makes its own buffer, doesn't serve here.
    buffer.maximumLength = 4999;
    EXPECT_EQ(MessageOf([&] { reader(buffer, stream); }), "The audio file is too long.");
  }
}

/// A folder of files that sox and this test write, gone with the test.
class SoundFolder : public testing::Test {
 protected:
  void SetUp() override {
    std::string name = "/tmp/dsp-sounds-XXXXXX";
    // mkdtemp writes the final name over the X's in place. folder_ is set only on success;
    // otherwise it stays empty and TearDown removes nothing.
    ASSERT_TRUE(mkdtemp(name.data()));
    folder_ = name;
  }
  void TearDown() override { std::filesystem::remove_all(folder_); }

  YString PathOf(const std::string& name) const {
    return YString::FromUTF8((folder_ / name).string());
  }
  void Write(const std::string& name, const std::string& bytes) const {
    // The stream closes at the end of the statement, so the bytes are in the file before sox or a
    // reader opens it.
    std::ofstream(folder_ / name, std::ios::binary) << bytes;
  }
  std::string Bytes(const std::string& name) const {
    std::ifstream file(folder_ / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  /// Converts a file with sox, which reads and writes the formats by itself.
  void Convert(const std::string& arguments) const {
    // The names in the arguments are relative, hence the cd. The option -D turns off dither, which
    // could alter the samples that are compared.
    const std::string command = "cd " + folder_.string() + " && sox -D " + arguments;
    ASSERT_EQ(std::system(command.c_str()), 0) << command;
  }

  std::filesystem::path folder_;
};

std::string RawNoise(int samples) {
  // The fixed seed gives the same noise in every run. The count is of single 16-bit values, so a
  // stereo frame takes two.
  std::mt19937 random(5);
  std::string raw;
  for (int i = 0; i < samples; ++i) raw += Little(random(), 2);
  return raw;
}

TEST_F(SoundFolder, ReadsWhatOthersWrite) {
  const std::string raw = RawNoise(2 * 5 * 44100);
  Write("noise.raw", raw);
  const std::string source = "-t raw -r 44100 -e signed -b 16 -c 2 noise.raw ";
  for (const std::string name : {"noise.wav", "noise.AIFF", "noise.flac"}) {
    SCOPED_TRACE(name);
    Convert(source + (name == "noise.AIFF" ? "-t aiff " : "") + name);
    YAudioSampleBuffer buffer;
    LoadAudioFile(buffer, PathOf(name));
    ASSERT_EQ(buffer.ChannelCount(), 2);
    ASSERT_EQ(buffer.Length(), 5 * 44100);
    EXPECT_EQ(buffer.sampleRate, 44100);
    // FLAC samples are expected at almost exactly 1/32768 of their value, the others at 1/32767.
    // At full scale the two are about 3e-5 apart, far more than the tolerance, so a reader with
    // the wrong factor fails.
    const double factor = name == "noise.flac" ? 65536 * 4.656613428188905e-10 : 1 / 32767.0;
    for (int i = 0; i < buffer.Length(); ++i) {
      for (int channel = 0; channel < 2; ++channel) {
        int16_t sample;
        // The raw data is little-endian and interleaved; the copy takes two bytes in the machine's
        // own order, so the test needs a little-endian machine.
        std::memcpy(&sample, &raw[(2 * i + channel) * 2], 2);
        ASSERT_NEAR(buffer.Channel(channel)[i], sample * factor, 2e-7);
      }
    }
  }
}

TEST_F(SoundFolder, PicksTheReader) {
  const std::string wav = Wav(WavFormat(1, 1, 16) + WavData("1234"));
  // Without a known ending the contents decide, so this file and the next load as WAV. With
  // take.Aifc the ending wins over the contents, although it is in mixed case.
  Write("take.snd", wav);
  Write("take", wav);
  Write("take.Aifc", wav);
  Write("text.dat", "no sound at all");
  // A frame takes four bytes and there are three, so no whole frame is left.
  Write("short.wav", Wav(WavFormat(1, 2, 16) + WavData("123")));
  YAudioSampleBuffer buffer;
  const auto load = [&](const char* name) {
    return MessageOf([&] { LoadAudioFile(buffer, PathOf(name)); });
  };
  EXPECT_EQ(load("take.snd"), "nothing thrown");
  EXPECT_EQ(load("take"), "nothing thrown");
  EXPECT_EQ(load("take.Aifc"), "Invalid file contents. The stream is not an AIFF standard file.");
  EXPECT_EQ(load("text.dat"), "Unknown audio format " + PathOf("text.dat") + ".");
  EXPECT_EQ(load("short.wav"), "Empty audio file.");
  EXPECT_EQ(load("missing.wav"),
            "File \"" + PathOf("missing.wav") + "\" could not be opened. Make sure it exists.");
}

// Whatever a file holds, the answer is a buffer or a YException.
TEST_F(SoundFolder, SurvivesBrokenFiles) {
  Write("noise.raw", RawNoise(4000));
  const std::string source = "-t raw -r 44100 -e signed -b 16 -c 2 noise.raw ";
  std::vector<std::pair<Reader, std::string>> files;
  for (const auto& [reader, name] : {std::pair<Reader, std::string>{ReadWAVStream, "a.wav"},
                                     {ReadAIFFFile, "a.aiff"},
                                     {ReadFLACFile, "a.flac"}}) {
    Convert(source + name);
    files.emplace_back(reader, Bytes(name));
  }
  // 2000 frames of two channels with 4 bytes each are 16000 bytes, or 8000 values of noise.
  files.emplace_back(ReadYAFFile, Yaf(44100, 2, 2000, 1, RawNoise(8000)));

  std::mt19937 random(1);
  int loaded = 0;
  for (int round = 0; round < 2000; ++round) {
    // The pair is copied, so the faults of one round don't reach the next.
    auto [reader, bytes] = files[round % files.size()];
    if (round % 3 == 0) bytes.resize(random() % bytes.size());
    // Most faults go where the headers are.
    const size_t range = round % 2 == 0 ? 100 : bytes.size();
    // Counting down to 0 inclusive makes 1 to 8 faults. The cut above may have left no bytes at
    // all, and then the remainder below would divide by 0.
    for (int faults = random() % 8; faults >= 0 && !bytes.empty(); --faults) {
      bytes[random() % std::min(range, bytes.size())] = static_cast<char>(random());
    }
    try {
      // Only a YException is caught; any other exception fails the test.
      loaded += ReadWith(reader, bytes).Length() > 0;
    } catch (const YException&) {
    }
  }
  // Of the 2000 files more than a hundred have to load and more than a hundred have to be refused,
  // so that faults too harsh or too mild to try both outcomes are noticed.
  EXPECT_GT(loaded, 100);
  EXPECT_LT(loaded, 1900);
}

}  // namespace
