/*
 * Builds a popup menu for the plug-in's present state and carries out what the user picks from it.
 * Show() gives the items numbers from Command and doesn't wait for a choice; when the menu closes,
 * OnClosed() hands its result to Run() inside Try(), which turns a YException into an error
 * message. Run() opens a window, asks a question, starts a request or changes a setting. Windows
 * and messages outlive the method that opens them, so members hold them.
 */
#include "shell/editor/main_menu.h"

#include "gui/appearance/style_configuration.h"
#include "gui/style/style_settings.h"
#include "io/files/execute.h"
#include "plugin/plugin_configuration.h"
#include "text/exception.h"

namespace {

// An item's number comes back as the menu's result. Run() takes a number without a case of its own
// for an editor mode, so a new command needs its case there, and the numbers from 30 up belong to
// the modes.
enum Command : int64_t {
  OpenMIDI = 0,
  OpenStyle = 1,
  OpenHomePage = 10,
  WriteNote = 11,
  WriteMail = 12,
  OpenTutorials = 13,
  SubmitPreset = 14,
  CheckForUpdates = 15,
  OpenSettingsWindow = 20,
  SetDefaultSize = 21,
  SetDefaultSettings = 22,
  ResetDefaults = 23,
  FirstEditorMode = 30,
};

// The position is the number that is kept as the editor mode, so another order would give a kept
// mode another name.
constexpr const char* kEditorModes[] = {"Sliders", "Knobs", "Buttons"};

}  // namespace

void YMainMenu::Show() {
  menu_ = std::make_unique<YMenu>(nullptr, YString("MixerModeMenu"));
  const auto add = [&](int64_t command, YStdIcon icon, const YString& title,
                       const YString& description) {
    menu_->AddItem(YMenuItem::CreateWithDescription(title, description, icon, command));
  };
  add(OpenSettingsWindow, YStdIcon::Process, Translate("Settings"),
      Translate("Displays plugin processing settings defining mostly audio quality and "
                "performance."));
  add(OpenMIDI, YStdIcon::Process, Translate("MIDI settings"),
      Translate("Displays a setup for external MIDI controllers."));
  add(OpenStyle, YStdIcon::Eye, Translate("Style"),
      Translate("Shows a style configuration, which defines appearance and size of the plugin."));
  menu_->AddItem(YMenuItem::CreateSeparator());
  if (root_.resizableX || root_.resizableY) {
    add(SetDefaultSize, YStdIcon::Process, Translate("Set default editor size"),
        Translate("Sets current size of the GUI as default for all new instances of this plugin."));
  }
  add(ResetDefaults, YStdIcon::Process, Translate("Reset default editor size and style"),
      Translate("Reverts to original style and default size of the GUI."));
  add(SetDefaultSettings, YStdIcon::Process, Translate("Set default settings"),
      Translate("Sets current settings as defaults for all new instances of this plugin."));
  menu_->AddItem(YMenuItem::CreateSeparator());
  // Mode 1 gets the number 31, and Run() takes the 30 off again.
  for (int32_t mode = 0; mode < static_cast<int32_t>(std::size(kEditorModes)); ++mode) {
    add(FirstEditorMode + mode,
        mode == plugin_.editorMode ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff,
        YString::FromLiteral(kEditorModes[mode]),
        Translate("Changes the editor mode for all instances of the plugin, the change may need "
                  "restart of your host."));
  }
  // One line for both groups below, and none when neither has an item.
  if (!plugin_.webAddress.IsEmpty() || !plugin_.mailAddress.IsEmpty()) {
    menu_->AddItem(YMenuItem::CreateSeparator());
  }
  if (!plugin_.webAddress.IsEmpty()) {
    add(CheckForUpdates, YStdIcon::Process, Translate("Check for updates"),
        Translate("Checks Kestova server for potential updates."));
    add(OpenHomePage, YStdIcon::Web, Translate("Home"), Translate("Opens ") + plugin_.webAddress);
    add(OpenTutorials, YStdIcon::Web, Translate("Audio tutorials"),
        Translate("Opens Kestova audio processing tutorials page."));
    add(WriteNote, YStdIcon::Pencil, Translate("Contact support"),
        Translate("Lets you write a message to Kestova."));
    add(SubmitPreset, YStdIcon::Pencil, Translate("Submit preset"),
        Translate("Sends current settings to Kestova as a preset for everybody."));
  }
  if (!plugin_.mailAddress.IsEmpty()) {
    add(WriteMail, YStdIcon::Mail, Translate("Mail support"),
        Translate("Opens ") + plugin_.mailAddress + Translate(" in your mail client."));
  }
  menu_->OnNotify2.AddHandler<&YMainMenu::OnClosed>(*this);
  menu_->ShowModeless(&root_);
}

void YMainMenu::OnClosed(const YOnNotifyParams&) {
  Try([this] { Run(menu_->GetResult()); });
}

// Exceptions other than YException pass through. The guard covers only what runs during the call:
// the answer to a question comes after Run() has returned, which is why ResetSizeAndStyle() and
// ReplaceDefaultSettings() call Try() themselves.
template <class Action>
void YMainMenu::Try(Action action) {
  try {
    action();
  } catch (const YException& exception) {
    Open(YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), &root_));
  }
}

void YMainMenu::Run(int64_t command) {
  switch (command) {
    case YMenu::kNothingChosen:
      return;
    case OpenMIDI:
      return OpenMIDISettings();
    case OpenStyle:
      return OpenStyleWindow();
    case OpenSettingsWindow:
      return OpenSettings();
    case SetDefaultSize:
      static_cast<YEditorWindow&>(*plugin_.editor).SetDefaultSizeToCurrent();
      return Tell(Translate("Default editor size has successfully been set."));
    case SetDefaultSettings:
      // Asks only when HasOtherDefaultSettings() says that there is something to replace. The
      // empty braces stand for the event, which the handler ignores.
      if (!plugin_.HasOtherDefaultSettings()) return ReplaceDefaultSettings({});
      return Ask<&YMainMenu::ReplaceDefaultSettings>(
          Translate("Are you sure you want to replace the default settings?"));
    case ResetDefaults:
      return Ask<&YMainMenu::ResetSizeAndStyle>(
          Translate("Are you sure you want to reset the default editor size and style?"));
    case OpenHomePage:
      return YFile::ExecuteWWW(plugin_.webAddress +
                               "/plugins/product.php?id=" + plugin_.productName);
    case OpenTutorials:
      return YFile::ExecuteWWW(plugin_.webAddress + "/audiotutorials/");
    case CheckForUpdates:
      return updateCheck_.Start();
    case WriteNote:
      return contactForms_.ShowContactForm();
    case SubmitPreset:
      return contactForms_.ShowPresetForm();
    case WriteMail:
      return contactForms_.WriteMail();
    default:
      // A number without a case above lands here: 32 - 30 gives mode 2, "Buttons".
      plugin_.editorMode = static_cast<int32_t>(command - FirstEditorMode);
      YPluginConfiguration::SetEditorMode(plugin_.editorMode);
      // Later, since this menu belongs to what is built anew.
      static_cast<YEditorWindow&>(*plugin_.editor).PostRebuild();
  }
}

void YMainMenu::OpenSettings() {
  settings_ = std::make_unique<YKestovaAudioEffectPlugin::SettingsWindow>(plugin_, exchange_);
  settings_->ShowModeless(&root_);
}

/// It stays open beside the editor, so that one can turn a dial and watch.
void YMainMenu::OpenMIDISettings() {
  midiSettings_.reset();  // one that is open tells when it closes
  // Assigned over an open window, the new one would be stored first and the old one destroyed
  // after it, and the old one's notice would make OnMIDISettingsNotify() reset the new one. After
  // the reset above, the member is already null when that notice comes.
  midiSettings_ = std::make_unique<YKestovaAudioEffectPlugin::ControllerEditor>(plugin_);
  midiSettings_->OnNotify2.AddHandler<&YMainMenu::OnMIDISettingsNotify>(*this);
  midiSettings_->SetOwner(&root_);
  midiSettings_->Show();
  midiSettings_->ActivateWindow();
}

/// All plug-ins of the process share the style, so there is one window for it. It goes with the
/// editor that has asked for it last, since the host may have hidden the one before.
void YMainMenu::OpenStyleWindow() {
  // One for all menus, and weak so that it keeps no window alive by itself: the shares in the
  // menus' style_ do that.
  static std::weak_ptr<YControl> last;
  if (YControl* const open = YFindStyleWindow()) {
    // This menu takes a share too, so that the window outlives the editor that has opened it
    // first.
    style_ = last.lock();
    open->SetOwner(&root_);
    return open->ActivateWindow();
  }
  style_ = YMakeStyleWindow(root_);
  last = style_;
  style_->ShowModeless();
}

void YMainMenu::ActualiseWindows() {
  // The window is there only between OpenMIDISettings() and its closing notice; otherwise the
  // pointer is null.
  if (midiSettings_) midiSettings_->Actualise();
}

template <auto Answer>
void YMainMenu::Ask(const YString& question) {
  // Without confirmations the answer runs at once, within this call. Otherwise it hangs on "Yes"
  // alone, and any other end of the question changes nothing.
  if (!YPluginConfiguration::GetConfirmationEnabled()) return (this->*Answer)({});
  auto window = YMessageDialogWindow::MakeQuestion(YContentDataRef::FromText(question), &root_);
  window->OnYes.AddHandler<Answer>(*this);
  Open(std::move(window));
}

void YMainMenu::ResetSizeAndStyle(const YOnNotifyParams&) {
  // The first failure ends the steps, so the message of success appears only when both resets have
  // gone through.
  Try([this] {
    YPluginConfiguration::ResetDefaultSize(plugin_.GetCompactName());
    YStyleSettings::Reset();
    Tell(
        Translate("Default editor size and style has successfully been reverted to original "
                  "settings. Please restart your host for the changes to take effect."));
  });
}

void YMainMenu::ReplaceDefaultSettings(const YOnNotifyParams&) {
  Try([this] {
    plugin_.SetDefaultSettingsToCurrent();
    Tell(Translate("Default settings have successfully been set."));
  });
}

void YMainMenu::Tell(const YString& text) {
  Open(YMessageDialogWindow::MakeInformation(YContentDataRef::FromText(text), &root_));
}

void YMainMenu::Open(std::unique_ptr<YMessageDialogWindow> message) {
  // The member keeps the window alive after this returns. There is room for one message, so a new
  // one replaces the one before.
  message_ = std::move(message);
  message_->ShowModeless();
}
