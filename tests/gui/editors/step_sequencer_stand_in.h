#pragma once

#include "gui/editors/step_sequencer_editor.h"

/// An empty window, for as long as there is no other.
[[gnu::weak]] YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name,
                                                         int32_t&, std::array<float, 32>&,
                                                         const Levels&)
    : YControl(nullptr, name) {
  InitializeWindow(owner, "Step sequencer", {200, 100});
}
[[gnu::weak]] YStepSequencerEditor::~YStepSequencerEditor() = default;
