#pragma once

#include <atomic>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "plugin/parameters/parameter_description.h"
#include "plugin/version.h"

class YMIDIProcessor;

/// What the plug-in and its effect tell each other without a call.
struct YPluginSharedState {
  int32_t version = kSettingsVersion;   // of the settings; a load overwrites it
  std::atomic<bool> monoStyle{false};   // the effect gets something else than left and right
  const int32_t* editorMode = nullptr;  // control style of the parameter panel
  /// Whether somebody sees the editor, which outlives the host's window. Null where nobody knows.
  const std::atomic<bool>* editorVisible = nullptr;
};

/// Bits of `YPluginInfo::flags`.
enum YPluginInfoFlag : uint16_t {
  kPluginStandard = 1 << 1,    // all effects have it
  kPluginNoScroller = 1 << 2,  // 2 to 5: layout of the parameter panel
  kPluginSplitLayout = 1 << 3,
  kPluginUserAreaVariant = 1 << 4,
  kPluginTwoColumns = 1 << 5,
  kPluginWantsTime = 1 << 6,          // tempo and position, before every block
  kPluginDynamicParameters = 1 << 7,  // has a second set of descriptions, which may change
};

/// An effect's description of itself. The effect fills it in its constructor; the host side keeps a
/// pointer to it.
struct YPluginInfo {
  uint16_t flags = kPluginStandard | kPluginTwoColumns;
  std::span<YParameterDescription> parameters;
  std::span<YSpecialDescription> specials;
  std::vector<YParameterDescription*> dynamicParameters;
  std::vector<YSpecialDescription*> dynamicSpecials;

  int32_t inputPairs = 1;  // the main input, then side chains
  int32_t maximumInputBuses = 1;
  int32_t maximumBlockSize =
      std::numeric_limits<int32_t>::max();  // frames the effect takes in one call
  YMIDIProcessor* midiProcessor = nullptr;  // wants the host's MIDI

  /// Which part of its sound the effect has put out in the last block; 0 is the whole. Loudness
  /// matching needs to know when that changes. The effect has to fade from part to part with a time
  /// constant of 4 milliseconds, on which `YPartFade` counts.
  int32_t heardPart = 0;

  /// Set when a parameter changed that needs `UpdateProcessing`. The audio thread clears it, then
  /// updates, before the next block.
  std::atomic<bool> updatePending{false};

  YPluginSharedState ownState;
  YPluginSharedState* sharedState = &ownState;  // the plug-in points it at its own
};
