/*
 * Sends notes and presets from forms to the plug-in's web address, and opens a mail program on
 * request. Open keeps one form and the text that confirms it; the form's send event collects what
 * was written and starts request_, whose answer reaches TakeAnswer. That either reports an error
 * and leaves the form open, or closes the form and confirms. Mail takes a separate path through
 * mail_ and TakeMailAnswer.
 */
#include "shell/editor/contact_forms.h"

#include "core/date_time.h"
#include "io/files/execute.h"
#include "io/net/note.h"

YString YContactCheckNumber(int32_t multiplier) {
  const uint32_t year = YDateTime::GetSystemTime().year;
  // Unsigned arithmetic wraps at 2^32, where a signed overflow would be undefined. The year 2024
  // times 2000000 is 4048000000, which becomes -246967296 as a signed number.
  return YString::FromInteger(static_cast<int32_t>(year * static_cast<uint32_t>(multiplier)));
}

YContactForms::YContactForms(YKestovaAudioEffectPlugin& plugin, YControl& root)
    : plugin_(plugin), root_(root) {
  request_.OnAnswer().AddHandler<&YContactForms::TakeAnswer>(*this);
  mail_.OnAnswer.AddHandler<&YContactForms::TakeMailAnswer>(*this);
}

void YContactForms::ShowContactForm() {
  YContentDataRef information = YContentDataRef::FromTextAndImage(
      Translate("You can use this form to contact Kestova directly. You can present your notes, "
                "opinions, ideas, bugs or just anything you want our people to know. This way we "
                "would like to improve our software as much as possible!"),
      YStdBitmap::Notice);
  information.MakeUnique().textLayout = YTextVerticalCenter;
  auto form = std::make_unique<YNoteWindow>(&root_, YString("note"), YString(), information);
  form->OnSend.AddHandler<&YContactForms::SendNote>(*this);
  Open(std::move(form), Translate("Your note has successfully been posted."));
}

void YContactForms::ShowPresetForm() {
  auto form = std::make_unique<YNoteWindowWithAttachement>(YString("SendPreset"));
  form->OnSend.AddHandler<&YContactForms::SendPreset>(*this);
  Open(std::move(form), Translate("Your preset has successfully been submitted."));
}

void YContactForms::Open(std::unique_ptr<YControl> form, const YString& confirmation) {
  // Destroys the form opened before, so there is one at a time.
  form_ = std::move(form);
  confirmation_ = confirmation;
  form_->ShowModeless(&root_);
}

YString YContactForms::GetSubject(const YString& kind) const {
  return (plugin_.productName + " (" + kind + ")").ToUpper();
}

void YContactForms::SendNote(const YOnNotifyParams&) {
  // The cast is unchecked. It holds because this handler is connected only to the YNoteWindow that
  // ShowContactForm hands to Open.
  const auto& form = static_cast<const YNoteWindow&>(*form_);
  // The function gets copies of the texts and numbers it needs, so it touches neither the form nor
  // the plug-in while it runs.
  request_.Start(*form_, Translate("Sending your note"),
                 [url = GetURL(), check = YContactCheckNumber(plugin_.contactMultiplier),
                  subject = GetSubject("prog"), text = form.GetText(),
                  email = form.GetEmail()](const YRequestRun& run) {
                   YNote::Validate({url, check, run.stop}, subject, text, email);
                   return YString();
                 });
}

void YContactForms::SendPreset(const YOnNotifyParams&) {
  const auto& form = static_cast<const YNoteWindowWithAttachement&>(*form_);
  const YNote::Author author{form.GetName(), form.GetEmail(), form.GetWebsite(), form.GetNotes()};

  YXMLItem document("TESTINGPRESET");
  // AddSubItem returns the new child, and the assignment replaces that unnamed child with the
  // whole preset. The author's element becomes its sibling.
  document.AddSubItem({}) = plugin_.presetManager.MakePreset("TEST " + author.name);
  YXMLItem& about = document.AddSubItem("AUTHOR");
  const auto add = [&](const YString& name, const YString& value) {
    // A field left blank gives no attribute at all.
    if (!value.IsEmpty()) about.SetAttribute(name, value);
  };
  add("Name", author.name);
  add("Email", author.email);
  add("WWW", author.website);
  about.SetText(author.notes);

  const YString fileName =
      plugin_.productName + "presets" + YDateTime::GetLocalTime().ToText() + ".xml";
  request_.Start(
      *form_, Translate("Sending your preset"),
      [url = GetURL(), check = YContactCheckNumber(plugin_.contactMultiplier),
       subject = GetSubject("preset"), author, document, fileName](const YRequestRun& run) {
        YNote::AttachPresetXML({url, check, run.stop}, subject, author, document, fileName);
        return YString();
      });
}

void YContactForms::TakeAnswer(const YOnAnswerParams& answer) {
  if (answer.isError) {
    message_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(answer.text), form_.get());
  } else {
    // The form ends before the confirmation appears, which is why that message gets root_ as its
    // owner, while an error gets the form.
    form_->EndWindow(YModalValue::Ok);
    message_ =
        YMessageDialogWindow::MakeInformation(YContentDataRef::FromText(confirmation_), &root_);
  }
  message_->ShowModeless();
}

void YContactForms::WriteMail() {
  mail_.Start([address = plugin_.mailAddress, subject = plugin_.productName](const YRequestRun&) {
    YFile::ExecuteMail(address, subject);
    return YString();
  });
}

void YContactForms::TakeMailAnswer(const YOnAnswerParams& answer) {
  // Success stays silent; only a failure to open the mail program is told.
  if (!answer.isError) return;
  message_ = YMessageDialogWindow::MakeInformation(YContentDataRef::FromText(answer.text), &root_);
  message_->ShowModeless();
}
