#include "gui/dialogs/help_window.h"

#include "gui/controls/message_window.h"
#include "gui/dialogs/control_help.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/markup/stml.h"

void YShowHelpWindow(const YContentDataRef& content, YControl* owner, const YString& title) {
  const YCursorOverridePause pause;
  YViewerWindow window(owner, "help", content, title);
  window.minClientWidth = 400;
  window.autoSaveState = false;
  window.RunModal();
}

void YShowControlHelp(YHelpRequest request, YControl& control) {
  const YString help = YMakeControlHelp(control);
  if (!help.IsEmpty()) {
    YShowHelpWindow(YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(help)),
                    control.rootWindow);
  } else if (request == YHelpRequest::Button) {
    YShowHelpWindow(
        YContentDataRef::FromText(Translate("Sorry, no help is defined for this control.")),
        control.rootWindow);
  }
}
