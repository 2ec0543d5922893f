#pragma once

#include "core/event.h"

/// How the editors of an object and its host parameters hear of each other. The events belong to
/// the object, which outlives both.
struct YModelEvents {
  /// Posted by an editor when the user has changed something.
  YEvent<YOnNotifyParams> OnEdit;
  /// Raised on the user-interface thread, some time after the host has changed something.
  YEvent<YOnNotifyParams> OnAutomation;
};
