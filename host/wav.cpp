/*
 * Reads WAV files as blocks of stereo floats and writes stereo files of 32-bit floats. ReadWav
 * walks the chunks up to the sound, then returns a function that shares the open file and yields
 * the next frames at each call, so a whole file is never held in memory. WavWriter works in the
 * other direction: it starts with a header that claims the greatest length, appends blocks, and
 * Close puts the true length in its place.
 */
#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>

#include "host/plugin.h"
#include "host/sound.h"

namespace host {

static_assert(std::endian::native == std::endian::little, "WAV files are little-endian");

namespace {

constexpr int kPcm = 1;
constexpr int kFloat = 3;
constexpr int kExtensible = 0xFFFE;
// 536870895 frames of 8 bytes. The 16 frames taken off leave room for the header, so the sizes in
// WriteHeader still fit 32 bits: 536870895 * 8 + 50 = 4294967210.
constexpr std::uint32_t kMostFrames = UINT32_MAX / 8 - 16;

/// What the format chunk begins with, and its length in the file.
struct Format {
  std::uint16_t tag;
  std::uint16_t channels;
  std::uint32_t rate;
  std::uint32_t bytesPerSecond;
  std::uint16_t bytesPerFrame;
  std::uint16_t bits;
};
static_assert(sizeof(Format) == 16);

// Copies instead of casting a pointer, since a number may start at an address that isn't aligned
// for its type.
template <class Number>
Number Load(const char* bytes) {
  Number number;
  std::memcpy(&number, bytes, sizeof number);
  return number;
}

float Sample(const char* bytes, const Format& format) {
  if (format.tag == kFloat) {
    return format.bits == 32 ? Load<float>(bytes) : static_cast<float>(Load<double>(bytes));
  }
  // Samples of 8 bits are unsigned with silence at 128: 0 gives -1, and 255 gives 127/128.
  if (format.bits == 8) return static_cast<float>(Load<std::uint8_t>(bytes) - 128) / 128;
  // The bytes fill a 32-bit number from its top, whatever their count.
  std::int32_t value = 0;
  const std::size_t size = format.bits / 8u;
  // On a little-endian machine the top bytes come last. With 16 bits, 0x4000 lands in bytes 2 and
  // 3, becomes 0x40000000 and yields 0.5; the sign comes out right for each size.
  std::memcpy(reinterpret_cast<char*>(&value) + 4 - size, bytes, size);
  return static_cast<float>(value / 2147483648.0);
}

bool IsKnown(const Format& format) {
  const bool pcm =
      format.tag == kPcm && format.bits % 8 == 0 && format.bits >= 8 && format.bits <= 32;
  const bool floating = format.tag == kFloat && (format.bits == 32 || format.bits == 64);
  // Read divides by the frame size and steps through the block with it, so it must be above zero
  // and agree with the channels and bits.
  return (pcm || floating) && format.channels > 0 && format.rate > 0 &&
         format.bytesPerFrame == format.channels * format.bits / 8;
}

/// What is open of a file: the samples that haven't been read yet.
struct OpenWav {
  std::ifstream file;
  Format format{};
  std::size_t bytesLeft = 0;
  std::vector<char> block;

  // Returns the number of frames read, which is below `frames` at the end of the sound; the rest
  // of `channels` stays untouched. An incomplete last frame is dropped.
  int Read(const Channels& channels, int frames) {
    const std::size_t frameSize = format.bytesPerFrame;
    block.resize(static_cast<std::size_t>(frames) * frameSize);
    file.read(block.data(), static_cast<std::streamsize>(std::min(block.size(), bytesLeft)));
    const auto size = static_cast<std::size_t>(file.gcount());
    bytesLeft -= size;
    const std::size_t count = size / frameSize;
    for (std::size_t c = 0; c < 2; ++c) {
      // A mono file has no second channel, so both outputs take the first.
      const char* next = block.data() + (c < format.channels ? c * format.bits / 8 : 0);
      for (float& sample : std::span(channels[c], count)) {
        sample = Sample(next, format);
        next += frameSize;
      }
    }
    return static_cast<int>(count);
  }
};

}  // namespace

Source ReadWav(const std::filesystem::path& path) {
  const auto wav = std::make_shared<OpenWav>();
  std::ifstream& file = wav->file;
  file.open(path, std::ios::binary);
  if (!file) throw Failure("can't read " + path.string());
  char head[12] = {};
  file.read(head, sizeof head);
  if (!std::string_view(head, 4).starts_with("RIFF") || std::string_view(head + 8, 4) != "WAVE") {
    throw Failure(path.string() + " is no WAV file");
  }

  Format& format = wav->format;
  while (file.read(head, 8)) {
    const std::string_view name(head, 4);
    const std::size_t size = Load<std::uint32_t>(head + 4);
    if (name == "data") {
      // Also refuses a file whose sound comes before its format chunk, as the tag is still 0 then.
      if (!IsKnown(format)) throw Failure(path.string() + " has an unknown sample format");
      if (format.channels > 2) throw Failure(path.string() + " has more than two channels");
      wav->bytesLeft = size;
      // Copies of this function share one open file, and so one reading position.
      return {static_cast<int>(format.rate),
              [wav](const Channels& channels, int frames) { return wav->Read(channels, frames); }};
    }
    // The extended form keeps the true tag at the head of a longer identifier.
    char chunk[26] = {};
    const std::size_t known = std::min(size, sizeof chunk);
    file.read(chunk, static_cast<std::streamsize>(known));
    if (name == "fmt ") {
      std::memcpy(&format, chunk, sizeof format);
      if (format.tag == kExtensible) format.tag = Load<std::uint16_t>(&chunk[24]);
    }
    // Chunks are padded to an even length: one of 5 bytes is read whole, then 1 more is skipped.
    file.ignore(static_cast<std::streamsize>(size + size % 2 - known));
  }
  throw Failure(path.string() + " holds no sound");
}

WavWriter::WavWriter(const std::filesystem::path& path, int rate)
    : path_(path), file_(path, std::ios::binary), rate_(rate) {
  // Until the length is known: a file that is cut off can be read to its end.
  WriteHeader(kMostFrames);
}

void WavWriter::WriteHeader(std::uint32_t frames) {
  const auto rate = static_cast<std::uint32_t>(rate_);
  // Floating point needs the longer format chunk, with an empty extension, and the number of
  // frames.
  std::string header;
  const auto add = [&](std::string_view name, const auto&... values) {
    header += name;
    (header.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
  };
  // Counts what follows this field: 50 bytes of header and 8 for each frame. The header is 58
  // bytes long for any length, so Close can overwrite it without touching the sound.
  add("RIFF", 4 + 8 + 18 + 8 + 4 + 8 + frames * 8);
  add("WAVEfmt ", 18u, Format{kFloat, 2, rate, rate * 8, 8, 32}, std::uint16_t{0});
  add("fact", 4u, frames);
  add("data", frames * 8);
  file_ << header;
}

void WavWriter::Write(const Channels& channels, int frames) {
  frames_ += static_cast<std::size_t>(frames);
  if (frames_ > kMostFrames) throw Failure("too long for a WAV file");
  block_.clear();
  for (int i = 0; i < frames; ++i) block_.insert(block_.end(), {channels[0][i], channels[1][i]});
  file_.write(reinterpret_cast<const char*>(block_.data()),
              static_cast<std::streamsize>(block_.size() * sizeof(float)));
}

void WavWriter::Close() {
  file_.seekp(0);
  WriteHeader(static_cast<std::uint32_t>(frames_));
  file_.close();
  // An earlier failure to open or write sticks to the stream and is reported here too.
  if (!file_) throw Failure("can't write " + path_.string());
}

}  // namespace host
