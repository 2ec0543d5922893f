/*
 * Gives an editor's windows the few services they call for, leaving help and the loading of
 * children without effect.
 */
#include "shell/editor/window_services.h"

#include "gui/style/style_settings.h"
#include "gui/window/style.h"
#include "platform/desktop.h"

// Agrees without showing anything, so callers go on as after a "yes".
bool YEditorServices::AskQuestion(const YContentDataRef&, YControl*) {
  return true;
}

void YEditorServices::ShowError(const YString& message, YControl*) {
  YWindows::GetInstance()->GetWindowSystem().GetDesktop().ShowText(message.ToStdWide());
}

void YEditorServices::ShowHelp(int32_t, YControl&) {}

void YEditorServices::LoadChildren(YControl&, const YXMLItem&, bool) {}

std::unique_ptr<YStyle> YEditorServices::MakeDefaultStyle() {
  return YStyleSettings::CreateStyle();
}
