#include "demo/panel.h"

#include "gui/editors/envelope_editor.h"
#include "gui/editors/step_sequencer_stand_in.h"
#include "gui/window/layout.h"

YDemoPanel::YDemoPanel(YDemoEffect& effect, YControl& area) : effect_(effect) {
  auto& levels = area.AddChild<YEnvelopeEditorControl>("levels", &effect.envelope, effect.lock);
  levels.SetCaption("Levels", YCaptionType::Normal);
  levels.SetHelp("<name>Levels</name> defines how much comes out of each level.");
  levels.OnNotify.AddHandler<&YDemoPanel::OnLevelsChange>(*this);
  effect.envelopeEvents.OnAutomation.AddHandler<&YControl::OnActualiseEvent>(levels);
  area.SetClientControl(&levels);
}

void YDemoPanel::OnLevelsChange(const YOnNotifyParams&) {
  effect_.ParameterChanged(-1);
  effect_.envelopeEvents.OnEdit.Raise({});
}
