#pragma once

#include "gui/controls/standard_buttons.h"
#include "gui/window/content.h"

/// Shows a text that may be long. It scrolls, and any key that closes a window closes this one.
class YViewerWindow : public YControl {
 public:
  /// Without a title it says "Information".
  YViewerWindow(YControl* owner, const YString& name, const YContentDataRef& content,
                const YString& title = {}, bool taskButton = true);

  /// Puts another button before the one that closes the window.
  YButton& AddButton(const YString& name, const YString& text);

 private:
  YButton* ok_;
};
