#include "gui/dialogs/viewer_window.h"

#include "gui/controls/scroller.h"

YViewerWindow::YViewerWindow(YControl* owner, const YString& name, const YContentDataRef& content,
                             const YString& title, bool taskButton)
    : YControl(nullptr, name) {
  InitializeWindow(owner, title.IsEmpty() ? Translate("Information") : title, {1, 1}, {},
                   taskButton);
  auto& viewer = AddChild<YViewer>("viewer", content, true);
  viewer.controlType = YControlType::NoBackground;
  SetClientControl(&viewer);
  YOkCancelButtons(*this, false);
}
