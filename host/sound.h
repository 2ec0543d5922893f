// Stereo sound: read from a WAV file, written to one, or made by the program itself.
#pragma once

#include <array>
#include <filesystem>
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

/// Takes PCM of 8 to 32 bits and floating point. One channel becomes two, further ones are left
/// out.
Sound ReadWav(const std::filesystem::path& path);
/// Writes floating point of 32 bits.
void WriteWav(const std::filesystem::path& path, const Sound& sound);

/// How long the tune is before it repeats.
inline constexpr double kTuneSeconds = 8;

/// "tune", "noise", "sweep", "impulse" or "silence"; none of these: nothing.
std::optional<Sound> MakeSound(std::string_view name, int rate, double seconds);

}  // namespace host
