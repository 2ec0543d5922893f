/*
 * Builds MPEG audio in memory from silent frames, wraps it in tags, WAVE chunks and program stream
 * packets, and checks what ReadMP3File makes of it. The sound itself is checked with a tone that
 * the programs sox and lame write into a temporary folder, so both must be installed. The last
 * test damages such files at random.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <numbers>
#include <random>
#include <string>

#include "dsp/audiofile/audio_file.h"
#include "io/files/memory_stream.h"
#include "support/printers.h"
#include "support/temp_folder.h"

namespace {

std::string Zeros(size_t count) {
  return std::string(count, '\0');
}

/// Silent frames of layer III: 1152 samples at 44.1 kHz in stereo, in 417 bytes each.
std::string Frames(int count) {
  std::string frames;
  // The header's fourth byte is the first of the zeros and means stereo. At 128 kbit/s a frame
  // takes 144 * 128000 / 44100 = 417.96 bytes, cut to 417 = 3 + 414.
  for (int i = 0; i < count; ++i) frames += "\xFF\xFB\x90" + Zeros(414);
  return frames;
}

YAudioSampleBuffer Read(const std::string& bytes) {
  YMemoryStream stream;
  stream.Attach(bytes.data(), bytes.size());
  YAudioSampleBuffer buffer;
  ReadMP3File(buffer, stream);
  return buffer;
}

// The length goes low byte first: 2085 becomes 25 08 00 00. Its upper bytes are fixed at zero, so
// a body may have 65535 bytes at most. An odd body gets no padding byte here.
std::string Chunk(const std::string& id, const std::string& body) {
  return id + static_cast<char>(body.size()) + static_cast<char>(body.size() >> 8) + Zeros(2) +
         body;
}

/// A packet of a program stream: a start code, the length in two bytes, and what comes behind.
std::string Packet(char id, const std::string& body) {
  // The literal begins with a zero byte, hence its explicit length. The packet's length goes high
  // byte first, unlike in Chunk: 417 becomes 01 A1.
  return std::string("\0\0\1", 3) + id + static_cast<char>(body.size() >> 8) +
         static_cast<char>(body.size()) + body;
}

TEST(MP3File, FindsTheAudio) {
  const std::string frames = Frames(10);
  const std::string pack = std::string("\0\0\1\xBA\x44", 5) + "123456789";
  // The payload looks like the start of a frame, so a reader that searched the whole stream for
  // one would begin in the video.
  const std::string video = Packet('\xE0', std::string("\x80\0\0\xFF\xFB\x90", 6));
  struct Case {
    const char* name;
    std::string bytes;
    int frames;
  };
  // The tag's size bytes 3 and 7 hold seven bits each: 3 * 128 + 7 = 391. One odd RIFF chunk is
  // padded and the other isn't, and frames behind the data chunk don't count. The cut at byte 1000
  // lies in the third frame, which starts at 834, so the reader has to join packets and leave out
  // those of stream C1.
  for (const auto& [name, bytes, count] : std::initializer_list<Case>{
           {"plain", frames, 10},
           {"behind zeros", Zeros(700) + frames, 10},
           {"behind many zeros", Zeros(2000) + frames, 10},
           {"behind a tag",
            std::string("ID3\3\0\0\0\0\3\7", 10) + std::string(3 * 128 + 7, '\xFF') + frames, 10},
           {"behind information",
            std::string("INFO\0\0\1\2", 8) + std::string(258, '\xFF') + frames, 10},
           {"RIFF",
            "RIFF1234WAVE" + Chunk("fmt ", Zeros(18)) + Chunk("odd ", "123") + Zeros(1) +
                Chunk("LIST", "12345") + Chunk("data", Frames(5)) + Frames(5),
            5},
           {"program stream",
            pack + Packet('\xBB', "header") + video +
                Packet('\xC0', std::string("\x80\x80\5", 3) + "stamp" + frames.substr(0, 1000)) +
                video + Packet('\xC1', Frames(1)) + pack +
                Packet('\xC0', std::string("\x80\0\0", 3) + frames.substr(1000)),
            10},
           {"older program stream",
            std::string("\0\0\1\xBA\x21", 5) + "1234567" +
                Packet('\xC0',
                       "\xFF\xFF\x40\x20\x31" + std::string("123456789") + frames.substr(0, 1000)) +
                Packet('\xC0', std::string("\x0F") + frames.substr(1000)),
            10},
       }) {
    SCOPED_TRACE(name);
    const YAudioSampleBuffer buffer = Read(bytes);
    EXPECT_EQ(buffer.Length(), count * 1152);
    EXPECT_EQ(buffer.ChannelCount(), 2);
    EXPECT_EQ(buffer.sampleRate, 44100);
    EXPECT_EQ(buffer.bitsPerSample, 16);
  }
}

TEST(MP3File, RefusesWhatItIsNot) {
  std::string noise;
  for (uint32_t i = 0, state = 1; i < 30000; ++i) noise += (state = state * 214013 + 2531011) >> 16;
  const std::string invalid = "Invalid file contents. ";
  // Noise behind two good frames gets another message than noise alone, because decoding has begun
  // by then. The last case has valid frames, but in a video packet, where they mustn't be found.
  for (const auto& [bytes, message] : std::initializer_list<std::pair<std::string, std::string>>{
           {"", "Error initializing MPEG decoder."},
           {"Just a text, whatever its name says.", "Error initializing MPEG decoder."},
           {noise, "Error initializing MPEG decoder."},
           {Frames(2) + noise, "Error decompressing MPEG stream."},
           {"RIFF1234WAVE" + Chunk("fmt ", Zeros(18)), "Invalid MPEG header in WAVE file."},
           {"INFO\xFF\1\1\1", "Invalid MPEG header in WAVE file."},
           {std::string("\0\0\1\xBA", 4) + Packet('\xE0', Frames(3)), "MPEG stream header error."},
       }) {
    EXPECT_EQ(MessageOf([&] { Read(bytes); }), YString::FromUTF8(invalid + message));
  }
}

/// Half a second of a tone, as an encoder writes it.
std::string EncodeTone(const TempFolder& folder, const std::string& options = "-b 160") {
  const std::string path = folder.Path() / "tone";
  const std::string command = "sox -n -r 44100 -c 1 -b 16 " + path +
                              ".wav synth 0.5 sine 441 gain -6.02 && lame --quiet " + options +
                              " " + path + ".wav " + path + ".mp3";
  // ASSERT macros need a function that returns void, so a failed command is reported here and the
  // test goes on.
  EXPECT_EQ(std::system(command.c_str()), 0) << command;
  return folder.Read("tone.mp3");
}

TEST(MP3File, SoundsAsItDidBefore) {
  // A free format header doesn't tell the bit rate, so the reader must find the length of a frame
  // in another way.
  for (const char* options : {"-b 160", "--freeformat -b 200"}) {
    SCOPED_TRACE(options);
    const TempFolder folder;
    EncodeTone(folder, options);
    YAudioSampleBuffer buffer;
    LoadAudioFile(buffer, folder / "tone.mp3");
    ASSERT_EQ(buffer.ChannelCount(), 1);
    ASSERT_GT(buffer.Length(), 20000);
    // The encoder makes it a twentieth quieter. One sample more or less would be a difference of
    // 0.04.
    constexpr int kDelay = 1105;  // of encoder and decoder
    // A period has 100 samples. The start at 4000 leaves out the delay and the onset, and a
    // twentieth of 0.5 is 0.025, within the tolerance.
    for (int i = 4000; i < 20000; ++i) {
      const double expected = 0.5 * std::sin(2 * std::numbers::pi * 441 * (i - kDelay) / 44100);
      ASSERT_NEAR(buffer.Channel(0)[i], expected, 0.03) << i;
    }
  }
}

// Whatever a file holds, the answer is a buffer or a YException.
TEST(MP3File, SurvivesBrokenFiles) {
  const TempFolder folder;
  const std::string tone = EncodeTone(folder);
  const std::string files[] = {
      tone,
      "ID3" + Zeros(7) + tone,
      "RIFF1234WAVE" + Chunk("fmt ", Zeros(18)) + Chunk("data", tone),
      std::string("\0\0\1\xBA", 4) + Packet('\xC0', std::string("\x80\0\0", 3) + tone),
  };
  std::mt19937 random(1);
  int loaded = 0;
  for (int round = 0; round < 400; ++round) {
    std::string bytes = files[round % 4];
    if (round % 3 == 0) bytes.resize(random() % bytes.size());
    // Half of the rounds damage the first 100 bytes, where the wrappers' headers are. As the
    // period of 8 is twice that of the files, each file gets both kinds.
    const size_t range = round % 8 < 4 ? 100 : bytes.size();
    // Makes one to eight changes. A file that was cut to nothing has no byte to change and is read
    // empty.
    for (int faults = random() % 8; faults >= 0 && !bytes.empty(); --faults) {
      bytes[random() % std::min(range, bytes.size())] = static_cast<char>(random());
    }
    try {
      loaded += Read(bytes).Length() > 0;
    } catch (const YException&) {
    }
  }
  // Both outcomes must occur: too few loaded files would mean that damage hides the decoder from
  // the test, too many that it does no harm.
  EXPECT_GT(loaded, 20);
  EXPECT_LT(loaded, 390);
}

}  // namespace
