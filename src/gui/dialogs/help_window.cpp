#include "gui/dialogs/help_window.h"

#include <functional>

#include "gui/dialogs/control_help.h"
#include "gui/dialogs/documentation_page.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/viewer_window.h"
#include "gui/markup/stml.h"
#include "gui/window/window_state.h"
#include "text/exception.h"

namespace {

constexpr int32_t kHelpKey = 0x504C4548;

/// Keeps a window with the control that it explains until the user closes it or the control goes.
/// Help may stay open for long, so it has no loop of its own, below which a host would wait.
class HelpWindow : public YEventTarget {
 public:
  /// What follows when the user has closed the window.
  using Finish = std::function<void(YControl& subject, const YControl& window)>;

  /// Takes the place of one that is open.
  static void Show(YControl& subject, std::unique_ptr<YControl> window, Finish finish = {}) {
    subject.attachments.RemoveSlot(kHelpKey);
    YControl& shown = *window;
    subject.attachments.InsertSlot(
        kHelpKey, std::make_unique<HelpWindow>(subject, std::move(window), finish));
    shown.ShowModeless(subject.rootWindow);
  }

  HelpWindow(YControl& subject, std::unique_ptr<YControl> window, Finish finish)
      : subject_(subject), window_(std::move(window)), finish_(finish) {
    window_->OnNotify2.AddHandler<&HelpWindow::OnClosed>(*this);
  }
  /// A window that is still open closes now, and has nobody to tell.
  ~HelpWindow() override {
    if (window_) window_->OnNotify2.RemoveTarget(*this);
  }

 private:
  void OnClosed(const YOnNotifyParams&) {
    YControl& subject = subject_;
    const Finish finish = finish_;
    const std::unique_ptr<YControl> window = std::move(window_);
    subject.attachments.RemoveSlot(kHelpKey);  // this object
    if (finish) finish(subject, *window);
  }

  YControl& subject_;
  std::unique_ptr<YControl> window_;
  const Finish finish_;
};

std::unique_ptr<YViewerWindow> MakeViewer(YControl& owner, const YContentDataRef& content,
                                          const YString& title = {}) {
  auto window = std::make_unique<YViewerWindow>(&owner, YString("help"), content, title);
  window->minClientWidth = 400;
  window->autoSaveState = false;
  return window;
}

void AddBrowserButton(YViewerWindow& window) {
  YButton& button = window.AddButton("Generate", Translate("View in web browser"));
  button.modalValue = YModalValue::Yes;
  button.SetHelp(Translate(
      "<name>View in web browser button</name> generates the documentation as HTML and opens it "
      "in your web browser. This has a few advantages. First you can control the layout, font "
      "sizes etc., the same way you are used to in your browser. Second, you can browse it "
      "offline, thus without having the software open, on your mobile for instance."));
}

/// For those who publish the help: they choose where the page lies.
void AskWhereToSavePage(YControl& subject) {
  auto dialog =
      std::make_unique<YFileDialog>(subject.rootWindow, YString("generatedocumentation"),
                                    YFileDialog::Save, Translate("Generate documentation"),
                                    YFileTypeFilterList{{Translate("HTM files"), YString("htm")}});
  HelpWindow::Show(subject, std::move(dialog), [](YControl& control, const YControl& window) {
    if (!window.HasEndedWith(YModalValue::Ok)) return;
    YGenerateDocumentation(control, static_cast<const YFileDialog&>(window).GetFilePath());
  });
}

/// A menu closes as soon as the help gets the keyboard, and would take it along.
YControl& FindLastingWindow(YControl& control) {
  YControl* window = control.rootWindow;
  while (window->closeOnDeactivation && window->Window().owner) {
    window = window->Window().owner->rootWindow;
  }
  return *window;
}

}  // namespace

void YShowHelpWindow(const YContentDataRef& content, YControl& owner, const YString& title) {
  HelpWindow::Show(owner, MakeViewer(*owner.rootWindow, content, title));
}

void YShowControlHelp(YHelpRequest request, YControl& control) {
  if (request == YHelpRequest::Page) return AskWhereToSavePage(control);
  YControl& owner = FindLastingWindow(control);
  const YString help = YMakeControlHelp(control);
  if (help.IsEmpty()) {
    if (request == YHelpRequest::Key) return;
    return YShowHelpWindow(
        YContentDataRef::FromText(Translate("Sorry, no help is defined for this control.")), owner);
  }
  auto window =
      MakeViewer(owner, YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(help)));
  // Of a menu there will be nothing left to show in the page, unless it is written now.
  const bool isInMenu = &owner != control.rootWindow;
  YControl& subject = YGetHelpSubject(control);
  YString page;
  if (isInMenu) guarded("YShowControlHelp", [&] { page = YSaveDocumentation(subject); });
  if (!isInMenu || !page.IsEmpty()) AddBrowserButton(*window);
  HelpWindow::Show(isInMenu ? owner : subject, std::move(window),
                   [page](YControl& explained, const YControl& closed) {
                     if (closed.HasEndedWith(YModalValue::Yes)) YOpenDocumentation(explained, page);
                   });
}
