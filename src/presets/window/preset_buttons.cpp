/*
 * Adds the preset buttons to a control's caption and turns their clicks into calls on the preset
 * manager. Loading, adding and breeding run through `Try`, which shows a `YException` as a message
 * instead of letting it reach the caption. The window, the menu and the dialog are modeless, so
 * they are kept in members and their results come back through events. Adding from the menu thus
 * takes two steps: `OnMenuClosed` fills `draft_`, and `AddPreset` stores it once there is a name
 * or none is needed.
 */
#include "presets/window/preset_buttons.h"

#include "gui/controls/message_window.h"
#include "gui/window/caption_button.h"
#include "gui/window/windows.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_menu.h"
#include "presets/window/preset_name_dialog.h"
#include "presets/window/preset_picture.h"
#include "presets/window/preset_window.h"
#include "text/exception.h"

YPresetButtons::YPresetButtons(YPresetManagerBase& manager, YControl& host, uint8_t options)
    : manager_(manager), host_(host) {
  // Follows the newest button, since `add` returns only its click event and later lines still have
  // to reach the button.
  YCaptionButton* last = nullptr;
  const auto add = [&](const YString& name, const YContentDataRef& content,
                       const YString& help) -> auto& {
    last = &host.AddOwnedObject(std::make_unique<YCaptionButton>(name, content));
    last->help = help;
    return last->OnClick;
  };
  if (options & WithRandom) {
    add("Random", YContentDataRef::FromText(Translate("Random")),
        Translate("<name>Random button</name> generates random settings using existing presets."))
        .AddHandler<&YPresetButtons::OnRandomButton>(*this);
    last->spaceBefore = true;
  }
  auto& click =
      add("presetbutton",
          options & OnlyPresets
              ? YContentDataRef::FromStdIcon(YStdIcon::Process)
              : YContentDataRef::FromTextAndImage(Translate("Presets"), YStdIcon::Process),
          Translate("<name>Presets button</name> displays a window where you can load and manage "
                    "available presets. Hold <control>Ctrl</control> to load a random preset "
                    "instead."));
  // Must be taken before the next calls of `add` move `last` on to other buttons.
  presetsButton_ = last;
  if (options & OpensMenu) {
    click.AddHandler<&YPresetButtons::OnPresetsMenu>(*this);
  } else {
    click.AddHandler<&YPresetButtons::OnPresetsButton>(*this);
  }
  if (!(options & OnlyPresets)) {
    add("presetprevious", YContentDataRef::FromStdIcon(YStdIcon::Left),
        Translate("<name><img icon=left> button</name> loads previous preset."))
        .AddHandler<&YPresetButtons::OnPreviousButton>(*this);
    add("presetnext", YContentDataRef::FromStdIcon(YStdIcon::Right),
        Translate("<name><img icon=right> button</name> loads next preset."))
        .AddHandler<&YPresetButtons::OnNextButton>(*this);
  }
  // With `OnlyPresets` this is still the presets button; otherwise it is the one for the next
  // preset.
  last->spaceBefore = true;
}

// Defined here because `std::unique_ptr` needs the complete window and menu types to delete them;
// the header only declares these.
YPresetButtons::~YPresetButtons() = default;

template <class Action>
void YPresetButtons::Try(Action action) {
  try {
    action();
  } catch (const YException& exception) {
    dialog_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), &host_);
    dialog_->ShowModeless();
  }
}

void YPresetButtons::ShowPresetWindow() {
  Try([&] {
    // The new window is built before the old one is destroyed, so a constructor that throws leaves
    // the old one in place.
    window_ = std::make_unique<YPresetWindow>(manager_, &host_);
    window_->ShowModeless();
    OnWindowOpened.Raise({this});
  });
}

void YPresetButtons::ActualiseWindow() {
  // A closed window stays in `window_` until it is replaced, so its existence alone doesn't mean
  // that it is shown.
  if (window_ && window_->dialogOpen) window_->TakeInChanges();
}

void YPresetButtons::OnPresetsButton(const YOnNotifyParams&) {
  if (YWindows::GetInstance()->GetWindowSystem().GetKeyboardState() & YModifierCtrl) {
    Try([&] { manager_.LoadRandomPreset(); });
  } else {
    ShowPresetWindow();
  }
}

void YPresetButtons::OnPresetsMenu(const YOnNotifyParams&) {
  try {
    menu_ = std::make_unique<YPresetMenu>(manager_);
  } catch (const YException&) {
    // There is nothing to list. The window knows more about it.
    return ShowPresetWindow();
  }
  menu_->OnNotify2.AddHandler<&YPresetButtons::OnMenuClosed>(*this);
  menu_->ShowModeless(&host_);
}

void YPresetButtons::OnMenuClosed(const YOnNotifyParams&) {
  // The commands come first; any other result is either the index of a preset or yields null, and
  // then nothing happens.
  if (menu_->GetResult() == YPresetMenu::kEdit) return ShowPresetWindow();
  if (menu_->GetResult() == YPresetMenu::kAdd) {
    // Made before the name is asked for, so the draft doesn't depend on what happens while the
    // dialog is open.
    draft_ = manager_.MakePreset({});
    if (YPresetPicture::Find(manager_)) return AddPreset({});
    auto question = std::make_unique<YPresetNameDialog>(&host_, 0);
    question->OnName.AddHandler<&YPresetButtons::AddPreset>(*this);
    question->ShowModeless();
    dialog_ = std::move(question);
  } else if (YXMLItem* const preset = menu_->GetChosenPreset()) {
    Try([&] { manager_.ApplyPresetItem(*preset); });
  }
}

void YPresetButtons::AddPreset(const YOnStringParams& name) {
  // The text is empty only for presets shown as pictures: the name dialog doesn't raise `OnName`
  // without a text.
  if (!name.text.IsEmpty()) draft_.SetAttribute("name", name.text);
  Try([&] { manager_.AddPreset(std::move(draft_)); });
}

void YPresetButtons::OnPreviousButton(const YOnNotifyParams&) {
  Try([&] { manager_.LoadPresetByOffset(-1); });
}

void YPresetButtons::OnNextButton(const YOnNotifyParams&) {
  Try([&] { manager_.LoadPresetByOffset(1); });
}

void YPresetButtons::Randomize() {
  Try([&] { manager_.Randomize(); });
}
