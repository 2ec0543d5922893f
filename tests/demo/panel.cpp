/*
 * Builds the demonstration panel from an XML form, adds the editors of the effect's generator and
 * envelope to it and connects the controls with their handlers. A change of the envelope, whether
 * from the row, the separate window or the menu, ends in OnLevelsChange, which has the effect
 * compute its gains anew and tells the listeners.
 */
#include "demo/panel.h"

#include "demo/panel_form.h"
#include "gui/appearance/style_configuration.h"
#include "gui/controls/button.h"
#include "gui/controls/menu_bar.h"
#include "gui/controls/tab_set.h"
#include "gui/envelopes/envelope_editor.h"
#include "gui/generators/signal_generator_editor.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "io/files/memory_stream.h"
#include "io/xml/xml_item.h"

namespace {

YXMLItem LoadForm() {
  // The size leaves out the terminating zero of the text, so kDemoForm has to be an array and not
  // a pointer.
  YMemoryStream text(YDataBlock::Borrow(kDemoForm, sizeof kDemoForm - 1));
  YXMLItem form;
  form.LoadFromStream(text);
  // Tests use the panel at random, some of them as root: nothing in it may delete files.
  YXMLTreeIterator elements(form);
  while (const YXMLItem* const element = elements.Next())
    if (element->GetName() == "fileselector") elements.RemoveCurrent();
  return form;
}

YControl* Find(const YControl& owner, const YString& name) {
  for (const auto& child : owner.children) {
    // A control is compared before its children, and hidden ones count too, so those on pages not
    // shown can be connected.
    if (child->identifier == name) return child.get();
    if (YControl* const found = Find(*child, name)) return found;
  }
  return nullptr;
}

template <class Control = YControl>
Control& Get(const YControl& form, const YString& name) {
  // The form must contain the name; a control of another type ends in std::bad_cast.
  return dynamic_cast<Control&>(*Find(form, name));
}

}  // namespace

YDemoPanel::YDemoPanel(YDemoEffect& effect, YControl& area) : effect_(effect), area_(area) {
  auto& panel = area.AddChild<YContainer>("panel");
  // The form brings the controls that the Get calls below look up, so it has to be loaded first.
  panel.LoadProperties(LoadForm());
  area.SetClientControl(&panel);
  pages_ = &Get(panel, "pages");
  tabs_ = &Get<YTabSet>(panel, "tabs");
  tabs_->OnNotify.AddHandler<&YDemoPanel::OnPageChange>(*this);
  Get<YMenuBar>(panel, "menu").OnMenu.AddHandler<&YDemoPanel::OnMenu>(*this);
  Get<YButton>(panel, "editlevels").OnClick.AddHandler<&YDemoPanel::OnEditLevels>(*this);
  Get<YButton>(panel, "editdefinition").OnClick.AddHandler<&YDemoPanel::OnEditDefinition>(*this);

  YControl& sound = Get(panel, "sound");
  YLayout& row = *sound.layouts.back();
  auto& generator = sound.AddChild<YSignalGeneratorEditor>("generator", &effect.generator);
  generator.SetCaption("Signal generator", YCaptionType::Small);
  row.AddControl(generator);

  auto& levels = sound.AddChild<YEnvelopeEditorControl>("levels", &effect.envelope, effect.lock);
  levels.SetCaption("Levels", YCaptionType::Small);
  levels.SetHelp("<name>Levels</name> defines how much comes out of each level.");
  levels.OnNotify.AddHandler<&YDemoPanel::OnLevelsChange>(*this);
  // Changes made outside this editor, such as a loaded state or an edit in the separate window,
  // reach it through this event.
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
  // Replacing window_ destroys the window opened before, so the panel holds one at a time.
  window_ =
      std::make_unique<YEnvelopeEditor>(area_.rootWindow, YString("leveleditor"),
                                        YString("Edit levels"), effect_.envelope, effect_.lock);
  window_->OnNotify.AddHandler<&YDemoPanel::OnLevelsChange>(*this);
  window_->ShowModeless();
}

void YDemoPanel::OnEditDefinition(const YOnNotifyParams&) {
  window_ = YMakeDefinitionWindow(area_);
  window_->ShowModeless();
}

void YDemoPanel::OnPageChange(const YOnNotifyParams&) {
  const auto& pages = pages_->children;
  // The pages have to be in the order of the tabs: tab 0 shows the first child.
  for (size_t i = 0; i < pages.size(); ++i)
    pages[i]->SetVisible(static_cast<int32_t>(i) == tabs_->GetSelected());
}

/// The entries have the gains of the highest level, in percent.
void YDemoPanel::OnMenu(const YOnMenuParams& choice) {
  {
    // The scope gives the lock back before OnLevelsChange raises its events, as the editor that
    // listens was given the same lock. A choice of 50 sets a gain of 0.5.
    const YLocker locker(*effect_.lock);
    effect_.envelope.points.back().y = static_cast<double>(choice.menu->GetResult()) / 100;
  }
  OnLevelsChange({});
}
