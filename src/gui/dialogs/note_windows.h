#pragma once

#include "gui/window/content.h"
#include "gui/window/control.h"

class YEdit;

/// Lets the user write to the makers. "Ok" doesn't close it, so that nothing is lost when the note
/// can't be sent: whoever shows the window ends it once the note has arrived. Escape closes it as
/// long as there is no note.
class YNoteWindow : public YControl {
 public:
  /// `information` stands above the form, if there is any. Without a title it says "Enter your
  /// note".
  YNoteWindow(YControl* owner, const YString& name, const YString& title = {},
              const YContentDataRef& information = {});

  YEvent<YOnNotifyParams> OnSend;

  YString GetEmail() const;
  YString GetText() const;

  bool ClosesOnEscape() const override { return GetText().IsEmpty(); }

 private:
  YEdit* email_;
  YEdit* text_;
};

/// The same for a preset that the user gives to everybody, with what others may know about its
/// author.
class YNoteWindowWithAttachement : public YControl {
 public:
  explicit YNoteWindowWithAttachement(const YString& identifier, const YString& title = {});

  YEvent<YOnNotifyParams> OnSend;

  YString GetName() const;
  YString GetEmail() const;
  YString GetWebsite() const;
  YString GetNotes() const;

  bool ClosesOnEscape() const override { return GetNotes().IsEmpty(); }

 private:
  YEdit* name_;
  YEdit* email_;
  YEdit* website_;
  YEdit* notes_;
};
