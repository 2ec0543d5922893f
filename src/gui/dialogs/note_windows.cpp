/*
 * Builds two forms whose Ok button raises OnSend instead of ending the window. Both constructors
 * share AddLine for the labelled fields and AddButtons for the buttons, and keep pointers to the
 * fields. The handler of OnSend then reads the current input through the getters, which go
 * straight to the fields. Nothing is checked on the way, so empty input reaches the handler, too.
 */
#include "gui/dialogs/note_windows.h"

#include "gui/controls/edit.h"
#include "gui/controls/standard_buttons.h"
#include "gui/window/content_controls.h"
#include "gui/window/layout.h"

namespace {

// The field is made before its label, since the label needs it as the control that it describes.
YEdit& AddLine(YControl& window, const YString& name, const YString& label,
               const YString& hint = {}) {
  auto& edit = window.AddChild<YEdit>(name, YString(), true);
  edit.SetHintText(hint);
  YStatic::CreateLabel(window, YContentDataRef::FromText(label), edit);
  return edit;
}

void AddButtons(YControl& window, YEvent<YOnNotifyParams>& onSend) {
  YButton& ok = YOkCancelButtons(window, true).ok;
  // With this value a click doesn't end the window. It only goes on to onSend, a member of the
  // same window.
  ok.modalValue = YModalValue::None;
  ok.OnClick.ForwardTo(onSend);
}

}  // namespace

YNoteWindow::YNoteWindow(YControl* owner, const YString& name, const YString& title,
                         const YContentDataRef& information)
    : YControl(nullptr, name) {
  InitializeWindow(owner, title.IsEmpty() ? Translate("Enter your note") : title, {1, 1}, {}, true);
  // The text is optional. Its layout is added before the grid, so that it takes the top and the
  // form gets the rest.
  if (information) {
    auto& info = AddChild<YStatic>("info", information, true);
    info.layoutRatioY = 100;
    info.plasticAdaptSize = true;
    info.plasticAspectRatio = 2;
    AddLayout<YLayoutTop>().AddControl(info);
  }
  AddLayout<YLayoutGrid>(2);
  email_ = &AddLine(*this, "email", Translate("E-mail"));
  auto& text = AddChild<YMultiLineEdit>("text", YString(), true);
  // Keeps the note itself out of the saved state. The e-mail field is left at its default.
  text.enableSaveState = false;
  text.minClientWidth = 420;
  text.minClientHeight = 320;
  SetClientControl(&text);
  text_ = &text;
  AddButtons(*this, OnSend);
}

YString YNoteWindow::GetEmail() const {
  return email_->GetText();
}

YString YNoteWindow::GetText() const {
  return text_->GetText();
}

YNoteWindowWithAttachement::YNoteWindowWithAttachement(const YString& identifier,
                                                       const YString& title)
    : YControl(nullptr, identifier) {
  InitializeWindow(nullptr, title.IsEmpty() ? Translate("Submit preset") : title, {1, 1}, {}, true);
  YContentDataRef explanation = YContentDataRef::FromTextAndImage(
      Translate("If you click Ok, current settings will be sent to Kestova. We can then make it "
                "public in the next version or even create a template from it. You can specify "
                "info about you, which may be seen by all users of the preset. Creators of good "
                "presets may be also awarded by software for free."),
      YStdBitmap::Notice);
  explanation.MakeUnique().textLayout = YTextVerticalCenter;
  auto& info = AddChild<YStatic>("info", explanation, true);
  info.layoutRatioY = 100;
  info.minClientWidth = 420;
  info.plasticAspectRatio = 4;
  info.plasticAdaptSize = true;
  AddLayout<YLayoutTop>().AddControl(info);
  AddButtons(*this, OnSend);
  // Layouts are added from the outside in: explanation, buttons, border, and last the grid that
  // takes the four lines.
  AddLayout<YLayoutOccupyBorder>(0, 8, 0, 8);
  AddLayout<YLayoutGrid>(2);
  const YString optional = Translate("Not required");
  name_ = &AddLine(*this, "name", Translate("Name"), optional);
  // The only line without the hint that it may stay empty.
  email_ = &AddLine(*this, "email", Translate("E-mail"));
  website_ = &AddLine(*this, "www", Translate("Website"), optional);
  notes_ = &AddLine(*this, "note", Translate("Notes"), optional);
  // The buttons were created before the fields, so the focus is put on the first line explicitly.
  name_->SetFocus();
}

YString YNoteWindowWithAttachement::GetName() const {
  return name_->GetText();
}

YString YNoteWindowWithAttachement::GetEmail() const {
  return email_->GetText();
}

YString YNoteWindowWithAttachement::GetWebsite() const {
  return website_->GetText();
}

// ClosesOnEscape asks for this text alone: a name or website that has been filled in doesn't keep
// Escape from closing the window.
YString YNoteWindowWithAttachement::GetNotes() const {
  return notes_->GetText();
}
