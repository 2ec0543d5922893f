/*
 * Builds a window of three panels with check boxes and puts each change into effect at once,
 * without an "Ok". The boxes start from the values in the plug-in, the configuration and YWindows,
 * and their handlers write back there. Switches that the configuration keeps go through Keep(),
 * which turns the box back when saving fails. For channel modes and protection levels, Choices
 * pairs the boxes with numbers, and GetChosen() gives the number of the checked one. The button
 * for the exchange starts the editor's shared request and follows it through a progress window.
 */
#include "shell/editor/settings_window.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/windows.h"
#include "plugin/plugin_configuration.h"
#include "text/exception.h"

using SettingsWindow = YKestovaAudioEffectPlugin::SettingsWindow;

namespace {

/// While parameters glide, sound is processed in blocks of that size.
constexpr struct {
  const char* name;
  const char* description;
  // A level is recognised by this number alone: a present size of 256 checks "Normal protection",
  // and a size that isn't in the table checks none.
  int32_t blockSize;
} kProtections[] = {
    {"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
    {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
    {"High protection", "High quality, higher CPU hit.", 32},
    {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
    {"Extreme protection",
     "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

}  // namespace

SettingsWindow::SettingsWindow(YKestovaAudioEffectPlugin& plugin, YOnlineExchange& exchange)
    : YControl(nullptr, "Settings"),
      plugin_(plugin),
      exchange_(exchange),
      exchangeProgress_(exchange.request) {
  InitializeWindow(nullptr, Translate("Settings"), {1, 1});
  saveSubControlState = false;  // the plug-in keeps what they show
  // This comes before the panels, since AddPanel() puts them into the window's last layout.
  AddLayout<YLayoutGrid>(1);
  AddGeneralSettings();
  AddChannelModes();
  AddAutomationProtection();
}

YPanel& SettingsWindow::AddPanel(const YString& name, const YString& title) {
  auto& panel = AddChild<YPanel>(name, true);
  panel.SetCaption(title, YCaptionType::Normal);
  panel.SetShowHelp(0);
  layouts.back()->AddControl(panel);
  return panel;
}

YCheckBox& SettingsWindow::AddBox(YPanel& panel, const YString& name, const YString& title,
                                  const YString& description, const YCheckBox::State& state) {
  auto& box = panel.AddChild<YCheckBoxWithInfo>(name, title, description, state);
  box.layoutBorderX = 2;  // in line with the text of the caption
  panel.AddLayout<YLayoutTop>().AddControl(box);
  return box;
}

// ---- All instances

void SettingsWindow::Keep(YCheckBox& box, void (*set)(bool on)) {
  // The box has already changed when its handler comes here, so IsOn() is the new value. When
  // saving throws, the box is turned back, so that it doesn't show what wasn't kept.
  try {
    set(box.IsOn());
  } catch (const YException& exception) {
    box.SetOn(!box.IsOn());
    Tell(YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), this));
  }
}

void SettingsWindow::Tell(std::unique_ptr<YMessageDialogWindow> message) {
  message_ = std::move(message);
  message_->ShowModeless();
}

void SettingsWindow::AddGeneralSettings() {
  YPanel& panel = AddPanel("general", Translate("General settings"));
  // Without a web address, the box, the button and their handlers are all left out.
  if (!plugin_.webAddress.IsEmpty()) AddOnlineExchange(panel);
  showConfirmations_ =
      &AddBox(panel, "showconfirmations", Translate("Show confirmations for destructive actions"),
              Translate("Should a confirmation window be shown when resetting settings etc.?"),
              YPluginConfiguration::GetConfirmationEnabled());
  showConfirmations_->OnNotify.AddHandler<&SettingsWindow::OnShowConfirmationsChange>(*this);
  highQualityUpsampling_ = &AddBox(panel, "hqupsampling", Translate("High-quality upsampling"),
                                   Translate("Provides maximum quality when upsampling and "
                                             "requires less CPU, but induces latency."),
                                   bool{plugin_.highQualityUpsampling});
  highQualityUpsampling_->OnNotify.AddHandler<&SettingsWindow::OnHQUpsamplingChange>(*this);
  // The state is the address of the flag in YWindows, which all instances share, while the other
  // boxes get a plain bool.
  tabletMode_ = &AddBox(panel, "TabletMode", Translate("Tablet mode"),
                        Translate("Enables better support for tablets at the expense of worse "
                                  "support for mouse."),
                        &YWindows::GetInstance()->tabletMode);
  tabletMode_->OnNotify.AddHandler<&SettingsWindow::OnTabletModeChange>(*this);
}

void SettingsWindow::AddOnlineExchange(YPanel& panel) {
  exchangesPresets_ =
      &AddBox(panel, "enableonlinepresetexchange", Translate("Enable online preset exchange"),
              Translate("This feature shares your presets and receives presets from other users."),
              YPluginConfiguration::GetOnlinePresetExchange());
  exchangesPresets_->OnNotify.AddHandler<&SettingsWindow::OnEnableOnlinePresetExchange>(*this);
  auto& now = panel.AddChild<YButton>("onlinepresetexchangenow",
                                      YContentDataRef::FromText("Exchange now!"));
  now.layoutRatioX = now.layoutRatioY = 0;
  now.OnClick.AddHandler<&SettingsWindow::OnExchangeNow>(*this);
  // The last layout is the one that AddBox() has just made for the check box, so the button shares
  // it. Another box added in between would draw the button to itself.
  panel.layouts.back()->AddControl(now);
  // It hangs on the progress and not on the request, so that an exchange which runs by itself
  // brings no message unless the user is waiting for it.
  exchangeProgress_.OnAnswer.AddHandler<&SettingsWindow::OnExchanged>(*this);
}

void SettingsWindow::OnEnableOnlinePresetExchange(const YOnNotifyParams&) {
  Keep(*exchangesPresets_, YPluginConfiguration::SetOnlinePresetExchange);
}

/// Also while the exchange is switched off: the user has asked for it.
void SettingsWindow::OnExchangeNow(const YOnClickParams&) {
  // This does nothing while an exchange is running, and the progress window then follows that one
  // to its answer.
  exchange_.Start(YPresetExchange::Occasion::Request);
  exchangeProgress_.Show(*this,
                         Translate("Searching for internet connection for online preset exchange"),
                         YPresetExchange::kSteps, Translate("Performing online preset exchange"));
}

// The progress window is gone by now, so OnExchangeNow() can open the next one from in here.
void SettingsWindow::OnExchanged(const YOnAnswerParams& answer) {
  // One that had begun by itself found that it wasn't due.
  if (answer.text.IsEmpty()) return OnExchangeNow({});
  const auto make =
      answer.isError ? YMessageDialogWindow::MakeError : YMessageDialogWindow::MakeInformation;
  // A call through a function pointer has no default arguments, so the last one is written out.
  Tell(make(YContentDataRef::FromText(answer.text), this, {}));
}

void SettingsWindow::OnShowConfirmationsChange(const YOnNotifyParams&) {
  Keep(*showConfirmations_, YPluginConfiguration::SetConfirmationEnabled);
}

/// At once, since the latency that the host asks for goes by the switch.
void SettingsWindow::OnHQUpsamplingChange(const YOnNotifyParams&) {
  // Held to the end of the method, so that the switch and the new set-up of the processing fall
  // under the same locks.
  const YAudioPlugin::AllLocks locks(plugin_);
  plugin_.highQualityUpsampling = highQualityUpsampling_->IsOn();
  plugin_.InitProcessing();
}

void SettingsWindow::OnTabletModeChange(const YOnNotifyParams&) {
  Keep(*tabletMode_, YPluginConfiguration::SetTabletMode);
  // All instances share it, and several may show it.
  for (YControl* const window : YWindows::GetInstance()->windows) window->Invalidate();
}

// ---- How this one processes

int32_t SettingsWindow::Choices::GetChosen() const {
  // The search goes by the box's address: with "High protection" checked, the result is 32. One of
  // the boxes in values must be checked when this is called.
  const YCheckBox* const checked = GetChecked();
  return std::ranges::find(values, checked, [](const auto& each) { return each.first; })->second;
}

void SettingsWindow::AddChannelModes() {
  YPanel& panel = AddPanel("Channel", Translate("Channel mode"));
  for (size_t i = 0; i < kChannelModes.size(); ++i) {
    const YChannelModeInfo& info = kChannelModes[i];
    // Modes with another number of channels get no box, so a box's position isn't its mode. That
    // is why values keeps the index: if entry 0 were left out, the first box would still stand for
    // 1.
    if (info.effectChannels != 2) continue;
    // The index is taken as the enum's value, so the table must keep the order of YChannelMode.
    const auto mode = static_cast<YChannelMode>(i);
    YCheckBox& box = AddBox(panel, {}, YString::FromLiteral(info.midSideName),
                            TranslateLiteral(info.description), plugin_.channelMode == mode);
    channelModes_.Add(box);
    channelModes_.values.emplace_back(&box, static_cast<int32_t>(i));
    box.OnNotify.AddHandler<&SettingsWindow::OnChannelModeChange>(*this);
  }
}

void SettingsWindow::OnChannelModeChange(const YOnNotifyParams&) {
  plugin_.SetChannelMode(static_cast<YChannelMode>(channelModes_.GetChosen()));
}

void SettingsWindow::AddAutomationProtection() {
  YPanel& panel = AddPanel("Modulator", Translate("Automation protection"));
  for (const auto& level : kProtections) {
    YCheckBox& box =
        AddBox(panel, {}, YString::FromLiteral(level.name), YString::FromLiteral(level.description),
               plugin_.GetMaximumLFOBlockSize() == level.blockSize);
    protections_.Add(box);
    protections_.values.emplace_back(&box, level.blockSize);
    box.OnNotify.AddHandler<&SettingsWindow::OnAutomationProtectionChange>(*this);
  }
}

void SettingsWindow::OnAutomationProtectionChange(const YOnNotifyParams&) {
  plugin_.SetMaximumLFOBlockSize(protections_.GetChosen());
}
