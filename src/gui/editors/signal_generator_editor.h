#pragma once

#include <memory>

#include "gui/window/control.h"

class YSignalGenerator;

/// Edits a signal generator in place. The generator computes its shape anew after each change; the
/// host's parameters hear of it through the events of the generator, and others through `OnNotify`.
class YSignalGeneratorEditor : public YControl {
 public:
  /// What the settings are shown as.
  enum class Controls { Trackers, Knobs, ValueButtons };
  /// Without a generator it makes one of its own.
  YSignalGeneratorEditor(YControl* parent, const YString& name,
                         YSignalGenerator* generator = nullptr,
                         Controls controls = Controls::Trackers, bool wide = false);
  ~YSignalGeneratorEditor() override;
};
