#include "demo/panel.h"

#include "gui/controls/button.h"
#include "gui/editors/envelope_editor.h"
#include "gui/editors/signal_generator_editor.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"

YDemoPanel::YDemoPanel(YDemoEffect& effect, YControl& area) : effect_(effect), area_(area) {
  auto& buttons = area.AddLayout<YLayoutBottom>();
  buttons.AddControl(
      area.AddChild<YButton>("editlevels", YContentDataRef::FromText("Edit levels"),
                             YHandlerEntry<YOnClickParams>::To<&YDemoPanel::OnEditLevels>(*this)));
  auto& row = area.AddLayout<YLayoutHorizontal>();

  auto& generator = area.AddChild<YSignalGeneratorEditor>("generator", &effect.generator);
  generator.SetCaption("Signal generator", YCaptionType::Small);
  row.AddControl(generator);

  auto& levels = area.AddChild<YEnvelopeEditorControl>("levels", &effect.envelope, effect.lock);
  levels.SetCaption("Levels", YCaptionType::Small);
  levels.SetHelp("<name>Levels</name> defines how much comes out of each level.");
  levels.OnNotify.AddHandler<&YDemoPanel::OnLevelsChange>(*this);
  effect.envelopeEvents.OnAutomation.AddHandler<&YControl::OnActualiseEvent>(levels);
  row.AddControl(levels);
}

YDemoPanel::~YDemoPanel() = default;

void YDemoPanel::OnLevelsChange(const YOnNotifyParams&) {
  effect_.ParameterChanged(-1);
  effect_.envelopeEvents.OnEdit.Raise({});
  effect_.envelopeEvents.OnAutomation.Raise({});
}

void YDemoPanel::OnEditLevels(const YOnNotifyParams&) {
  window_ =
      std::make_unique<YEnvelopeEditor>(area_.rootWindow, YString("leveleditor"),
                                        YString("Edit levels"), effect_.envelope, effect_.lock);
  window_->OnNotify.AddHandler<&YDemoPanel::OnLevelsChange>(*this);
  window_->ShowModeless();
}
