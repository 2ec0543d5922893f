#pragma once

#include "gui/window/control.h"
#include "shell/slot_morph.h"

/// Mixes the settings "A" to "D" by a handle between them. Unless the window ends with "Ok", the
/// settings from before come back as soon as it leaves the screen.
class YKestovaAudioEffectPlugin::ABCDEditor final : public YControl {
 public:
  ABCDEditor(YControl* owner, YKestovaAudioEffectPlugin& plugin);

  YSlotMorph morph;

  bool HandleEvent(const YSystemEvent& event) override;
};
