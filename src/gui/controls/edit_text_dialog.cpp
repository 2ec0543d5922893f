#include "gui/controls/edit_text_dialog.h"

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/keyboard.h"
#include "gui/controls/message_window.h"
#include "gui/window/content_controls.h"
#include "gui/window/layout.h"

namespace {

bool ShowsAnything(const YContentDataRef& content) {
  return content &&
         (content->object || content->image.index() != 0 || !content->GetText().IsEmpty());
}

}  // namespace

YEditTextDialog::YEditTextDialog(YControl* owner, const YContentDataRef& prompt,
                                 const YString& text, const Options& options)
    : YControl(nullptr,
               options.isMultiLine ? YString("EditDialogMultiLine") : YString("EditDialog")) {
  InitializeWindow(owner, options.caption, {YGetDialogWidth(owner), 1}, {}, true);
  saveSubControlState = false;
  autoDetectMinimalSize = false;
  adapted = false;
  if (options.caption.IsEmpty()) {
    // Without a title bar, its frame tells it from the window below.
    controlType = YControlType::Menu;
    SetCaptionType(YCaptionType::None);
    movable = saveWindowPos = false;
  }
  // The keyboard is another one for each filter, and with it the size.
  saveWindowSize = options.isMultiLine;

  auto& buttons = AddLayout<YLayoutBottom>();
  YStatic* info = nullptr;
  if (ShowsAnything(prompt)) {
    info = &AddChild<YStatic>("Info", prompt);
    info->layoutBorderX = 5;
    info->layoutBorderY = 10;
  }
  editor_ = options.isMultiLine ? &AddChild<YMultiLineEdit>("Editor", text)
                                : &AddChild<YEdit>("Editor", text);
  editor_->layoutBorderX = editor_->layoutBorderY = 5;
  if (options.filter) editor_->SetFilter(*options.filter);
  if (options.isPassword) editor_->SetMaskCharacter(u'\u25CF');
  if (options.isMultiLine) {
    editor_->minClientWidth = editor_->minClientHeight = 200;
    auto& column = AddLayout<YLayoutVertical>();
    if (info) {
      info->layoutRatioY = 0;
      column.AddControl(*info);
    }
    column.AddControl(*editor_);
    column.AddControl(AddKeyboard());
  } else {
    editor_->SelectAll();
    editor_->layoutRatioX = 100;
    AddLayout<YLayoutBottom>().AddControl(AddKeyboard());
    AddLayout<YLayoutBottom>().AddControl(*editor_);
    if (info) SetClientControl(info);
  }

  const auto addButton = [&](const YString& name, YStdIcon icon, YModalValue value) -> YButton& {
    auto& button = AddChild<YButton>(name, YContentDataRef::FromStdIcon(icon));
    button.modalValue = value;
    buttons.AddControl(button);
    return button;
  };
  addButton("Ok", YStdIcon::Ok, YModalValue::Ok).MakeDefaultButton();
  if (options.withCancel) addButton("Cancel", YStdIcon::Cancel, YModalValue::Cancel);
  editor_->SetFocus();
  OnNotify2.AddHandler<&YEditTextDialog::OnClosed>(*this);
}

YControl& YEditTextDialog::AddKeyboard() {
  auto& keyboard =
      AddChild<YKeyboardControl>("Keyboard", editor_->GetFilter(), editor_->IsMultiLine());
  keyboard.targetEdit = editor_;
  keyboard.layoutRatioY = 0;
  return keyboard;
}

bool YEditTextDialog::Execute(const YContentDataRef& prompt, YString& text, YControl* owner,
                              const Options& options) {
  const YCursorOverridePause pause;
  YEditTextDialog dialog(owner, prompt, text, options);
  if (dialog.RunModal(owner) != static_cast<int32_t>(YModalValue::Ok)) return false;
  text = dialog.editor_->GetText();
  return true;
}

void YEditTextDialog::OnClosed(const YOnNotifyParams&) {
  if (HasEndedWith(YModalValue::Ok)) OnText.Raise({{this}, editor_->GetText()});
}
