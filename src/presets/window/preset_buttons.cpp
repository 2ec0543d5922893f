#include "presets/window/preset_buttons.h"

#include "gui/window/caption_button.h"
#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/windows.h"
#include "presets/preset_manager.h"
#include "text/exception.h"

YPresetButtons::YPresetButtons(YPresetManagerBase& manager, YControl& host)
    : manager_(manager), host_(host) {
  const auto add = [&](const YString& name, YStdIcon icon, const YString& help) -> auto& {
    YCaptionButton& button = host.AddOwnedObject(
        std::make_unique<YCaptionButton>(name, YContentDataRef::FromStdIcon(icon)));
    button.help = help;
    return button;
  };
  add("presetprevious", YStdIcon::Left,
      Translate("<name><img icon=left> button</name> loads previous preset."))
      .OnClick.AddHandler<&YPresetButtons::OnPreviousButton>(*this);
  YCaptionButton& next = add("presetnext", YStdIcon::Right,
                             Translate("<name><img icon=right> button</name> loads next preset."));
  next.OnClick.AddHandler<&YPresetButtons::OnNextButton>(*this);
  next.spaceBefore = true;
}

void YPresetButtons::LoadPresetByOffset(int32_t offset) {
  try {
    manager_.LoadPresetByOffset(offset);
  } catch (const YException& exception) {
    YWindows::GetInstance()->GetServices().ShowError(exception.message, &host_);
  }
}
