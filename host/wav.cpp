#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>

#include "host/plugin.h"
#include "host/sound.h"

namespace host {

static_assert(std::endian::native == std::endian::little, "WAV files are little-endian");

namespace {

constexpr int kPcm = 1;
constexpr int kFloat = 3;
constexpr int kExtensible = 0xFFFE;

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
  if (format.bits == 8) return static_cast<float>(Load<std::uint8_t>(bytes) - 128) / 128;
  // The bytes fill a 32-bit number from its top, whatever their count.
  std::int32_t value = 0;
  const std::size_t size = format.bits / 8u;
  std::memcpy(reinterpret_cast<char*>(&value) + 4 - size, bytes, size);
  return static_cast<float>(value / 2147483648.0);
}

bool IsKnown(const Format& format) {
  const bool pcm =
      format.tag == kPcm && format.bits % 8 == 0 && format.bits >= 8 && format.bits <= 32;
  const bool floating = format.tag == kFloat && (format.bits == 32 || format.bits == 64);
  return (pcm || floating) && format.channels > 0 && format.rate > 0 &&
         format.bytesPerFrame == format.channels * format.bits / 8;
}

}  // namespace

Sound ReadWav(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string content{std::istreambuf_iterator<char>(file), {}};
  if (!file) throw Failure("can't read " + path.string());
  const std::string_view all = content;
  if (!all.starts_with("RIFF") || all.substr(std::min<std::size_t>(8, all.size()), 4) != "WAVE") {
    throw Failure(path.string() + " is no WAV file");
  }

  Format format{};
  for (std::size_t place = 12; place + 8 <= all.size();) {
    const std::string_view name = all.substr(place, 4);
    const std::size_t size = Load<std::uint32_t>(&all[place + 4]);
    const std::string_view chunk = all.substr(place + 8, size);
    if (name == "fmt " && chunk.size() >= sizeof format) {
      std::memcpy(&format, chunk.data(), sizeof format);
      // The extended form keeps the true tag at the head of a longer identifier.
      if (format.tag == kExtensible && chunk.size() >= 26)
        format.tag = Load<std::uint16_t>(&chunk[24]);
    }
    if (name == "data") {
      if (!IsKnown(format)) throw Failure(path.string() + " has an unknown sample format");
      Sound sound;
      sound.rate = static_cast<int>(format.rate);
      sound.Resize(chunk.size() / format.bytesPerFrame);
      for (std::size_t c = 0; c < 2; ++c) {
        const char* next = chunk.data() + (c < format.channels ? c * format.bits / 8 : 0);
        for (float& sample : sound.channels[c]) {
          sample = Sample(next, format);
          next += format.bytesPerFrame;
        }
      }
      return sound;
    }
    place += 8 + size + size % 2;
  }
  throw Failure(path.string() + " holds no sound");
}

void WriteWav(const std::filesystem::path& path, const Sound& sound) {
  const std::size_t frames = sound.Frames();
  if (frames > UINT32_MAX / 8 - 16) throw Failure("too long for a WAV file");
  const auto count = static_cast<std::uint32_t>(frames);
  const auto rate = static_cast<std::uint32_t>(sound.rate);
  // Floating point needs the longer format chunk, with an empty extension, and the number of
  // frames.
  std::string header;
  const auto add = [&](std::string_view name, const auto&... values) {
    header += name;
    (header.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
  };
  add("RIFF", 4 + 8 + 18 + 8 + 4 + 8 + count * 8);
  add("WAVEfmt ", 18u, Format{kFloat, 2, rate, rate * 8, 8, 32}, std::uint16_t{0});
  add("fact", 4u, count);
  add("data", count * 8);

  std::vector<float> samples;
  samples.reserve(frames * 2);
  for (std::size_t i = 0; i < frames; ++i) {
    samples.insert(samples.end(), {sound.channels[0][i], sound.channels[1][i]});
  }
  std::ofstream file(path, std::ios::binary);
  file << header;
  file.write(reinterpret_cast<const char*>(samples.data()),
             static_cast<std::streamsize>(samples.size() * sizeof(float)));
  file.close();
  if (!file) throw Failure("can't write " + path.string());
}

}  // namespace host
