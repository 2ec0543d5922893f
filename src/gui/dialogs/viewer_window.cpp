/*
 * Puts a scrolling viewer above a row of buttons. The constructor keeps the Ok button, through
 * which AddButton later finds the row.
 */
#include "gui/dialogs/viewer_window.h"

#include "gui/controls/scroller.h"
#include "gui/window/layout.h"

YViewerWindow::YViewerWindow(YControl* owner, const YString& name, const YContentDataRef& content,
                             const YString& title, bool taskButton)
    : YControl(nullptr, name) {
  InitializeWindow(owner, title.IsEmpty() ? Translate("Information") : title, {1, 1}, {},
                   taskButton);
  auto& viewer = AddChild<YViewer>("viewer", content, true);
  viewer.controlType = YControlType::NoBackground;
  SetClientControl(&viewer);
  ok_ = &YOkCancelButtons(*this, false).ok;
}

// Several added buttons stand in the order of the calls: after A and B the row reads A, B, Ok.
YButton& YViewerWindow::AddButton(const YString& name, const YString& text) {
  auto& button = AddChild<YButton>(name, YContentDataRef::FromText(text));
  YLayout& row = *ok_->layout;
  row.AddControl(button);
  row.AddControl(*ok_);  // once more, which makes it the last
  return button;
}
