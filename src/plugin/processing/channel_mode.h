#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "text/enum_identifiers.h"

/// Which of the host's channels the effect processes, and in what form it gets them.
enum class YChannelMode : int32_t {
  LeftRight,
  Left,
  Right,
  Mono,
  Stereo,
  MonoStereo,
  LeftRightNegative,
  Surround,
};

struct YChannelModeInfo {
  const char* name;  // also in stored settings
  const char* midSideName;
  const char* shortName;
  const char* description;
  int32_t effectChannels;  // at most so many go through the effect
  int32_t channels;        // at most so many of each group are processed at all
  bool monoStyle;          // the effect gets something else than left and right
};

inline constexpr std::array<YChannelModeInfo, 8> kChannelModes{{
    {"Left + Right", "Left + Right", "L+R", "Default setting for stereo (or mono) processing.", 2,
     2, false},
    {"Left", "Left", "L", "Processes the left channel only.", 1, 2, false},
    {"Right", "Right", "R", "Processes the right channel only.", 1, 2, false},
    {"Mono", "Mid", "M", "Processes mono content.", 1, 2, true},
    {"Stereo", "Side", "S", "Processes stereo content.", 1, 2, true},
    {"Mono + Stereo", "Mid + Side", "M+S", "Processes mono & stereo contents separately.", 2, 2,
     true},
    {"Left + Right (neg)", "Left + Right (neg)", "L+R-",
     "Processes both channels, but inverts the right one.", 2, 2, true},
    {"Surround", "Surround", "7.1", "Surround processing of up to 8 channels.", 8, 8, false},
}};

inline constexpr auto kChannelModeNames = [] {
  std::array<std::string_view, kChannelModes.size()> names;
  for (size_t i = 0; i < names.size(); ++i) names[i] = kChannelModes[i].name;
  return names;
}();
constexpr YEnumIdentifiers GetIdentifiers(YChannelMode) {
  return YEnumIdentifiers(kChannelModeNames);
}

constexpr const YChannelModeInfo& GetInfo(YChannelMode mode) {
  return kChannelModes[static_cast<size_t>(mode)];
}
