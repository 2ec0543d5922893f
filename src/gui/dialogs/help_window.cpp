#include "gui/dialogs/help_window.h"

#include "gui/dialogs/control_help.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/markup/stml.h"
#include "gui/window/window_state.h"

namespace {

constexpr int32_t kHelpKey = 0x504C4548;

/// Belongs to the window for which it was opened, and goes when the user closes it. Help may stay
/// open for long, so it has no loop of its own, below which a host would wait.
class HelpWindow : public YEventTarget {
 public:
  HelpWindow(YControl& owner, const YContentDataRef& content, const YString& title)
      : owner_(owner), window_(&owner, "help", content, title) {
    window_.minClientWidth = 400;
    window_.autoSaveState = false;
    window_.OnNotify2.AddHandler<&HelpWindow::OnClosed>(*this);
  }
  void Show() { window_.ShowModeless(&owner_); }

 private:
  void OnClosed(const YOnNotifyParams&) { owner_.attachments.RemoveSlot(kHelpKey); }

  YControl& owner_;
  YViewerWindow window_;
};

}  // namespace

void YShowHelpWindow(const YContentDataRef& content, YControl& owner, const YString& title) {
  owner.attachments.RemoveSlot(kHelpKey);  // one that is open would take the slot along as it goes
  auto made = std::make_unique<HelpWindow>(owner, content, title);
  HelpWindow& window = *made;
  owner.attachments.InsertSlot(kHelpKey, std::move(made));
  window.Show();
}

void YShowControlHelp(YHelpRequest request, YControl& control) {
  // A menu closes as soon as the help gets the keyboard, and would take it along.
  YControl* owner = control.rootWindow;
  while (owner->closeOnDeactivation && owner->Window().owner) {
    owner = owner->Window().owner->rootWindow;
  }
  const YString help = YMakeControlHelp(control);
  if (!help.IsEmpty()) {
    YShowHelpWindow(YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(help)), *owner);
  } else if (request == YHelpRequest::Button) {
    YShowHelpWindow(
        YContentDataRef::FromText(Translate("Sorry, no help is defined for this control.")),
        *owner);
  }
}
