/*
 * Creates the buttons that close a dialog and places them in a layout at its bottom. A standard
 * button takes its text, icon and modal value from one table; the groups below add such buttons,
 * or plain ones with icons alone, and make the first of them the default.
 */
#include "gui/controls/standard_buttons.h"

#include "gui/window/layout.h"

namespace {

struct Kind {
  const char* text;
  YStdIcon icon;
  YModalValue value;
};
// Indexed by the value of YStdButton, so the entries must keep the order of that enumeration.
// Close gives the same modal value as Cancel, so the two can't be told apart by the result.
constexpr Kind kKinds[] = {
    {"Ok", YStdIcon::Ok, YModalValue::Ok},
    {"Cancel", YStdIcon::Cancel, YModalValue::Cancel},
    {"Close", YStdIcon::Cancel, YModalValue::Cancel},
    {"Yes", YStdIcon::Ok, YModalValue::Yes},
    {"No", YStdIcon::Cancel, YModalValue::No},
    {"Process", YStdIcon::Process, YModalValue::None},
};

}  // namespace

YStandardButton::YStandardButton(YControl* parentControl, const YString& name, YStdButton kind)
    : YButton(
          parentControl, name,
          YContentDataRef::FromTextAndImage(TranslateLiteral(kKinds[static_cast<int>(kind)].text),
                                            kKinds[static_cast<int>(kind)].icon)) {
  modalValue = kKinds[static_cast<int>(kind)].value;
}

YOkCancelButtons::YOkCancelButtons(YControl& window, bool withCancel)
    : layout(window.AddLayout<YLayoutBottom>()),
      ok(window.AddChild<YStandardButton>("okbutton", YStdButton::Ok)) {
  ok.minClientHeight = 20;
  ok.MakeDefaultButton();
  layout.AddControl(ok);
  // `cancel` isn't assigned in this case, so users of the pointer have to allow for that.
  if (!withCancel) return;
  cancel = &window.AddChild<YStandardButton>("cancelbutton", YStdButton::Cancel);
  layout.AddControl(*cancel);
}

YDialogButtons::YDialogButtons(YControl& control)
    : layout(control.AddOuterLayout<YLayoutBottom>()),
      ok(control.AddChild<YButton>("buttonok", YContentDataRef::FromStdIcon(YStdIcon::Ok))),
      cancel(control.AddChild<YButton>("buttoncancel",
                                       YContentDataRef::FromStdIcon(YStdIcon::Cancel))) {
  // These are plain buttons that take nothing from the table, so their modal values are set by
  // hand.
  ok.modalValue = YModalValue::Ok;
  ok.MakeDefaultButton();
  layout.AddControl(ok);
  cancel.modalValue = YModalValue::Cancel;
  layout.AddControl(cancel);
}

YCloseButtons::YCloseButtons(YControl& window)
    : layout(window.AddLayout<YLayoutBottom>()),
      close(window.AddChild<YStandardButton>("closebutton", YStdButton::Close)) {
  close.MakeDefaultButton();
  layout.AddControl(close);
}
