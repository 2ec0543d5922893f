#pragma once

#include <memory>

#include "gui/generators/signal_generator_editor.h"

/// The windows for what a signal generator editor has no room for. They change the generator at
/// once, compute its shape anew, tell the host's parameters by the events of the generator, and
/// post `OnNotify`. The caller keeps a window and shows it with `ShowModeless`.

/// The custom sample, added harmonics, and what bends the finished shape.
std::unique_ptr<YControl> YMakeAdvancedGeneratorWindow(YSignalGenerator& generator);

/// Draws the harmonics at random, or finds them in a sound from a file.
std::unique_ptr<YControl> YMakeHarmonicsGeneratorWindow(YSignalGenerator& generator,
                                                        YSignalGeneratorEditor::Controls controls);
