// Stereo sound: read from a WAV file, written to one, or made by the program itself.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace host {

struct Sound {
  int rate = 44100;
  std::array<std::vector<float>, 2> channels;

  std::size_t Frames() const { return channels[0].size(); }
  /// Cuts the sound or adds silence.
  void Resize(std::size_t frames) {
    for (auto& channel : channels) channel.resize(frames);
  }
};

using Channels = std::array<float*, 2>;

/// A sound that comes block by block, since recordings can be longer than the memory.
struct Source {
  int rate = 44100;
  /// Fills the next frames and answers how many there were. Fewer than asked for are the last ones.
  std::function<int(const Channels& channels, int frames)> read;
};

/// Takes PCM of 8 to 32 bits and floating point, in one channel, which becomes two, or in two.
Source ReadWav(const std::filesystem::path& path);

/// Writes floating point of 32 bits.
class WavWriter {
 public:
  WavWriter(const std::filesystem::path& path, int rate);
  void Write(const Channels& channels, int frames);
  /// Throws Failure when not everything has reached the disk.
  void Close();

 private:
  void WriteHeader(std::uint32_t frames);

  std::filesystem::path path_;
  std::ofstream file_;
  int rate_;
  std::size_t frames_ = 0;
  std::vector<float> block_;
};

/// How long the tune is before it repeats.
inline constexpr double kTuneSeconds = 8;

/// "tune", "noise", "sweep", "impulse" or "silence"; none of these: nothing.
std::optional<Sound> MakeSound(std::string_view name, int rate, double seconds);
Source FromMemory(Sound sound);
/// Lets a sound go on with so many frames of silence, and cuts it after the last one that is
/// wanted.
Source Extend(Source source, std::int64_t silence, std::int64_t length = INT64_MAX);

}  // namespace host
