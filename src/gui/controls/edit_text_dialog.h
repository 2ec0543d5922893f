#pragma once

#include "gui/window/content.h"
#include "gui/window/control.h"
#include "text/char_filter.h"

class YEdit;

struct YOnStringParams : YOnNotifyParams {
  YString text;
};

/// Asks the user for a text. Either wait for it:
///
///   if (YEditTextDialog::Execute(prompt, name, owner)) Rename(name);
///
/// or connect to `OnText` and show the window with `ShowModeless`, as whatever stands in the window
/// of a host must do.
class YEditTextDialog : public YControl {
 public:
  struct Options {
    bool withCancel = true;
    YString caption = {};  // without one the window has no title bar
    const YCharFilter* filter = nullptr;
    bool isPassword = false;
    bool isMultiLine = false;
  };

  YEditTextDialog(YControl* owner, const YContentDataRef& prompt, const YString& text,
                  const Options& options);

  /// Returns whether the user has confirmed; else the text stays as it is.
  static bool Execute(const YContentDataRef& prompt, YString& text, YControl* owner,
                      const Options& options);
  static bool Execute(const YContentDataRef& prompt, YString& text, YControl* owner) {
    return Execute(prompt, text, owner, Options());
  }

  YEdit& GetEditor() const { return *editor_; }

  /// Raised when the window closes and the user has confirmed.
  YEvent<YOnStringParams> OnText;

 private:
  YControl& AddKeyboard();
  void OnClosed(const YOnNotifyParams&);

  YEdit* editor_;
};
