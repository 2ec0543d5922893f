/*
 * Carries numbers between a signal generator and the controls of its windows. `Bind` ties a
 * control to a field; when the user changes the control, the field is written under the
 * generator's lock, the change is announced, and `Apply` computes the shape and notifies
 * listeners. `Actualise` goes the other way, from the fields to the controls.
 */
#include "gui/generators/generator_window.h"

#include <algorithm>

#include "gui/controls/value_control.h"
#include "gui/window/panels.h"
#include "values/number_value.h"

namespace {

YValueNumber<double>& GetNumber(const YControlValue& control) {
  return static_cast<YValueNumber<double>&>(*control.GetValue());
}

}  // namespace

YGeneratorWindow::YGeneratorWindow(const YString& name, const YString& title, YPoint size,
                                   YSignalGenerator& generator)
    : YWindow(nullptr, name, title, size), generator_(generator) {
  const YPoint screen = GetWorkArea(nullptr).Size();
  // On a work area of 1280 by 700, a window of 752 by 758 becomes 752 by 700.
  SetSize({std::min(width, screen.x), std::min(height, screen.y)});
  captionButtons &= static_cast<uint8_t>(~ButtonMinimize);
  saveSubControlState = false;  // the generator's owner keeps it
  generator.events.OnAutomation.AddHandler<&YControl::OnActualiseEvent>(*this);
}

YPanel& YGeneratorWindow::AddPanel(const YString& name, const YString& title, const YString& text) {
  auto& panel = AddChild<YPanel>(name, true);
  panel.SetCaption(title, YCaptionType::Normal);
  panel.SetShowHelp(0);
  panel.SetHelp(text);
  return panel;
}

void YGeneratorWindow::Bind(YControlValue& control, double& field, std::function<void()> announce) {
  control.OnNotify.AddHandler<&YGeneratorWindow::OnSettingChange>(*this);
  bound_.push_back({control, field, std::move(announce)});
}

void YGeneratorWindow::OnSettingChange(const YOnNotifyParams& change) {
  const auto changed = std::ranges::find(
      bound_, change.sender, [](const Bound& each) -> YObject* { return &each.control; });
  // Notifications from controls that were not bound are ignored.
  if (changed == bound_.end()) return;
  {
    // Released before `Apply`, whose overrides may take the same lock.
    const YLocker locker(generator_.lock);
    changed->field = GetNumber(changed->control).Get();
  }
  changed->announce();
  Apply();
}

void YGeneratorWindow::Apply() {
  generator_.ComputeShape();
  PostNotify();
}

void YGeneratorWindow::Actualise() {
  const YControlLock controlLock(*this);
  {
    // Only the numbers are copied under the lock. The controls show them afterwards, when the
    // sound can go on.
    const YLocker locker(generator_.lock);
    for (const Bound& each : bound_) GetNumber(each.control).variable.Set(each.field);
  }
  for (const Bound& each : bound_) each.control.Actualise();
}
