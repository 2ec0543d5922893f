/*
 * Builds windows with a text, a picture and a row of answer buttons. ShowInformation, ShowError
 * and AskQuestion each take a window from the matching Make function and wait in Ask until it
 * closes; callers of the Make functions get the window itself and learn of a "yes" through
 * `OnYes`. The helpers at the end limit the width, suspend a cursor override and show a text when
 * there is no YWindows instance.
 */
#include "gui/controls/message_window.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/fitted_text.h"
#include "gui/window/layout.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"

namespace {
// Needs the YWindows instance, so no message window can be constructed before it exists.
// YShowSystemMessage does without it.
int64_t GetTime() {
  return YWindows::GetInstance()->GetWindowSystem().GetDesktop().GetTime();
}
}  // namespace

YMessageDialogWindow::YMessageDialogWindow(YControl* owner, const YString& title,
                                           const YContentDataRef& information, YStdBitmap picture,
                                           const std::vector<Answer>& answers, size_t defaultAnswer)
    : YControl(nullptr), made_(GetTime()) {
  InitializeWindow(owner, title, {YGetDialogWidth(owner), 1}, {}, true);
  resizableX = resizableY = false;
  autoSaveState = autoDetectMinimalSize = adapted = false;
  captionButtons = 0;

  auto& info = AddChild<YFittedText>("Info", information, true);
  info.layoutBorderX = info.layoutBorderY = 10;
  SetClientControl(&info);

  auto& buttons = AddLayout<YLayoutBottom>();
  for (size_t i = 0; i < answers.size(); ++i) {
    auto& button = AddChild<YButton>("Button" + YString::FromUnsigned(i), answers[i].content);
    button.modalValue = answers[i].value;
    buttons.AddControl(button);
    // Just one button gets the Enter key and the focus. An index beyond the answers would leave
    // both unassigned.
    if (i != defaultAnswer) continue;
    button.MakeDefaultButton();
    button.SetFocus();
  }
  AddLayout<YLayoutLeft>().AddControl(
      AddChild<YStatic>("Image", YContentDataRef::FromStdBitmap(picture)));
  OnNotify2.AddHandler<&YMessageDialogWindow::OnClosed>(*this);
}

/// The second press of a double click belongs to the button that asks. By then nobody has read what
/// he would answer.
bool YMessageDialogWindow::ProcessWindowSystemEvent(YControl* child, const YSystemEvent& event) {
  // Counts from construction, not from showing. With `made_` at 10000, a press at 10499 is
  // swallowed for the whole window and one at 10500 goes through; events other than presses pass
  // at once.
  constexpr int64_t kDoubleClick = 500;
  return (event.IsPress() && GetTime() < made_ + kDoubleClick) ||
         YControl::ProcessWindowSystemEvent(child, event);
}

// Any other ending, such as "no", raises nothing.
void YMessageDialogWindow::OnClosed(const YOnNotifyParams&) {
  if (HasEndedWith(YModalValue::Yes)) OnYes.Raise({this});
}

YModalValue YMessageDialogWindow::Ask() {
  // Lives until RunModal has returned, so the override comes back only after the answer.
  const YCursorOverridePause pause;
  return static_cast<YModalValue>(RunModal());
}

void YMessageDialogWindow::ShowInformation(const YContentDataRef& information, YControl* owner,
                                           const YString& title) {
  // The temporary pointer keeps the window alive until Ask returns, and then deletes it.
  MakeInformation(information, owner, title)->Ask();
}

void YMessageDialogWindow::ShowError(const YContentDataRef& information, YControl* owner,
                                     const YString& title) {
  MakeError(information, owner, title)->Ask();
}

bool YMessageDialogWindow::AskQuestion(const YContentDataRef& question, YControl* owner,
                                       bool defaultYes, const YString& title) {
  // Whatever isn't Yes counts as "no", including a window closed without a button.
  return MakeQuestion(question, owner, defaultYes, title)->Ask() == YModalValue::Yes;
}

std::unique_ptr<YMessageDialogWindow> YMessageDialogWindow::MakeInformation(
    const YContentDataRef& information, YControl* owner, const YString& title) {
  // The answer names no value and so gets the default, `YModalValue::Ok`.
  return std::make_unique<YMessageDialogWindow>(
      owner, title.IsEmpty() ? Translate("Information") : title, information, YStdBitmap::Notice,
      std::vector<Answer>{{YContentDataRef::FromStdIcon(YStdIcon::Ok)}});
}

std::unique_ptr<YMessageDialogWindow> YMessageDialogWindow::MakeError(
    const YContentDataRef& information, YControl* owner, const YString& title) {
  return std::make_unique<YMessageDialogWindow>(
      owner, title.IsEmpty() ? Translate("Error") : title, information, YStdBitmap::Exclamation,
      std::vector<Answer>{
          {YContentDataRef::FromTextAndImage(Translate("Close"), YStdIcon::Close)}});
}

std::unique_ptr<YMessageDialogWindow> YMessageDialogWindow::MakeQuestion(
    const YContentDataRef& question, YControl* owner, bool defaultYes, const YString& title) {
  // The default is chosen by position, 0 for "Yes" and 1 for "No", so the order of the answers
  // must match the last argument.
  return std::make_unique<YMessageDialogWindow>(
      owner, title.IsEmpty() ? Translate("Question") : title, question, YStdBitmap::Question,
      std::vector<Answer>{
          {YContentDataRef::FromTextAndImage(Translate("Yes"), YStdIcon::Ok), YModalValue::Yes},
          {YContentDataRef::FromTextAndImage(Translate("No"), YStdIcon::Close), YModalValue::No}},
      defaultYes ? 0 : 1);
}

int32_t YGetDialogWidth(const YControl* owner) {
  // A large screen has room for more windows, not for wider ones.
  constexpr int32_t kWidest = 480;
  // A work area 1600 wide gives 400; one of 2560 would give 640 and is held at 480.
  return std::min(YControl::GetWorkArea(owner).Width() / 4, kWidest);
}

// Without an override `saved_` is empty and both ends do nothing. That also makes nested pauses
// work: the inner one finds the override cleared already.
YCursorOverridePause::YCursorOverridePause() : saved_(YWindows::GetInstance()->cursorOverride) {
  if (saved_) YWindows::GetInstance()->ClearCursorOverride();
}

YCursorOverridePause::~YCursorOverridePause() {
  if (saved_) YWindows::GetInstance()->SetCursorOverride(*saved_);
}

void YShowSystemMessage(const YString& text) {
  const YWindows* windows = YWindows::GetInstance();
  // A desktop opened here belongs to `own` and lasts until the text has been shown; that of an
  // existing YWindows is only borrowed.
  const std::unique_ptr<plat::Desktop> own = windows ? nullptr : plat::Desktop::OpenX11();
  plat::Desktop* const desktop = windows ? &windows->GetWindowSystem().GetDesktop() : own.get();
  // Without a display there is nobody to tell.
  if (desktop) desktop->ShowText(text.ToStdWide());
}
