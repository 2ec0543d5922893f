#pragma once

#include "gui/envelopes/envelope_graph.h"
#include "gui/graphs/axis_renderer.h"
#include "gui/window/control.h"
#include "presets/window/preset_buttons.h"

/// What both editors below are made of: an envelope on axes with percents, which fills its host,
/// and the way to presets of envelopes in the host's caption.
struct YEnvelopeEditorParts {
  YEnvelopeEditorParts(YControl& host, const YString& name, YEnvelope* envelope,
                       YSynchronizer* lock);

  YAxisRendererPercents percents[2];
  YEnvelopeGraph graph;
  YGraphEditor& editor;
  YPresetManagerT<YEnvelopeGraph> presets{graph, "yenvelope"};
  YPresetButtons presetButtons;
};

/// A window for one envelope. Changes work at once and are posted as `OnNotify`; "cancel" gives
/// back what was there when the window was made.
class YEnvelopeEditor : public YControl {
 public:
  /// `lock` guards the envelope against others; null when there are none.
  YEnvelopeEditor(YControl* owner, const YString& name, const YString& title, YEnvelope& envelope,
                  YSynchronizer* lock = nullptr);

 private:
  void OnClosed(const YOnNotifyParams&);

  YEnvelopeEditorParts parts_;
  const YEnvelope backup_;
};

/// The same within other windows, without buttons. It may go on to another envelope; without one it
/// is disabled. The axes stay those of the first one.
class YEnvelopeEditorControl : public YControl {
 public:
  YEnvelopeEditorControl(YControl* parent, const YString& name, YEnvelope* envelope = nullptr,
                         YSynchronizer* lock = nullptr);

  void SetEnvelope(YEnvelope* envelope, YSynchronizer* lock = nullptr);

 private:
  YEnvelopeEditorParts parts_;
};
