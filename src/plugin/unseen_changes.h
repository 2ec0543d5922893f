#pragma once

#include <cstdint>
#include <optional>

#include "io/xml/xml_item.h"

class YAudioPlugin;

/// Hosts hear of parameters alone, and would let the user quit without saving whatever else has
/// changed. So the plug-in compares its settings while the editor is shown, and tells the host.
/// Belongs to the user-interface thread.
class YUnseenChanges {
 public:
  explicit YUnseenChanges(YAudioPlugin& plugin) : plugin_(plugin) {}

  /// The editor appears: what has changed before isn't the user's doing.
  void Start();
  /// Comes about twenty times a second.
  void Tick();
  /// The editor has disappeared.
  void End() { Compare(true); }

 private:
  void Compare(bool isLast);
  void RemoveParameters(YXMLItem& settings);

  YAudioPlugin& plugin_;
  std::optional<YXMLItem> stored_;  // all settings when they were compared last
  YXMLItem unseen_;                 // of those, what the host doesn't hear of
  uint32_t stateLoads_ = 0;         // of the plug-in, when that was known
  int32_t ticksToWait_ = 0;
};
