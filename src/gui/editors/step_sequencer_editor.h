#pragma once

#include <array>

#include "gui/window/control.h"

class YSignalGenerator;

/// A window in which the user draws up to 32 steps. Changes work at once and are posted as
/// `OnNotify`; "cancel" gives back what was there when the window was made.
class YStepSequencerEditor : public YControl {
 public:
  /// The steps of a generator, each with its own shape.
  YStepSequencerEditor(YControl* owner, const YString& name, YSignalGenerator& generator);
  /// Plain steps between two levels, which rise or fall from `base`.
  struct Levels {
    double minimum;
    double maximum;
    double base;
  };
  YStepSequencerEditor(YControl* owner, const YString& name, int32_t& count,
                       std::array<float, 32>& values, const Levels& levels);
  ~YStepSequencerEditor() override;
};
