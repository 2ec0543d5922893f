#pragma once

#include <memory>

#include "gui/editors/envelope_graph.h"
#include "gui/window/control.h"

class YPresetButtons;

/// A window for one envelope. Changes work at once and are posted as `OnNotify`; "cancel" gives
/// back what was there when the window was made.
class YEnvelopeEditor : public YControl {
 public:
  YEnvelopeEditor(YControl* owner, const YString& name, const YString& title, YEnvelope& envelope,
                  YSynchronizer* lock = nullptr);
  ~YEnvelopeEditor() override;
};

/// The same within other windows, without buttons. It may go on to another envelope; without one it
/// is disabled.
class YEnvelopeEditorControl : public YControl {
 public:
  YEnvelopeEditorControl(YControl* parent, const YString& name, YEnvelope* envelope = nullptr,
                         YSynchronizer* lock = nullptr);
  ~YEnvelopeEditorControl() override;

  void SetEnvelope(YEnvelope* envelope, YSynchronizer* lock = nullptr);
};
