/*
 * Fills the editor's caption and keeps it in step with the plug-in. Clicks write into the plug-in
 * and, for bypass and latency, tell the host; the tick goes the other way and brings the buttons
 * up to date after changes from outside. `shownBypass_` and `shownMode_` hold what the buttons
 * display, so that the caption is redrawn only when something differs.
 */
#include "shell/editor/title_bar.h"

#include "gui/markup/stml.h"
#include "library/module.h"
#include "plugin/version.h"
#include "text/formatter.h"

namespace {
// Names are shown as they stand in the table; of the menu's texts, only the descriptions are
// translated.
YString GetShortName(YChannelMode mode) {
  return YString::FromLiteral(GetInfo(mode).shortName);
}
}  // namespace

// The order of the members in the class counts here: `exchange_` is given `presets_`, and `menu_`
// is given `exchange_`. `AddButton` already runs for `bypass_`, which works because `root_` is set
// before it.
YTitleBar::YTitleBar(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root)
    : plugin_(plugin),
      root_(root),
      presets_(plugin.presetManager, root),
      exchange_(plugin, presets_),
      bypass_(AddButton("Bypass", Translate("Bypass"),
                        Translate("<name>Bypass button</name> lets the sound through as it came, "
                                  "so that you hear what the plugin does to it."))),
      shownBypass_(plugin.bypass),
      menu_(plugin, root, exchange_) {
  root.SetCaption(plugin.productName, YCaptionType::Large);
  root.SetCaptionContent(YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(YFormat(
      "<p singleline=1>{0} <normal>({1}.{2})", plugin.productName, kMajorVersion, kMinorVersion))));
  root.SetHelp(YModule::LoadDocumentation(plugin.productName));

  presets_.GetPresetsButton().help = YModule::LoadDocumentation("FPresets");

  bypass_.switchable = true;
  bypass_.SetSwitched(shownBypass_);
  bypass_.OnClick.AddHandler<&YTitleBar::OnBypassButton>(*this);

  YCaptionButton& panic = AddButton(
      "Panic", "!",
      Translate(
          "<name>! button</name> restarts the processing; your settings stay. You can use it to "
          "make the plugin report latency to the host again and to avoid any audio problems.<p>For "
          "example, some plugins having a look-ahead feature report the size of the look-ahead "
          "delay as latency, but this is inconvenient to do every time the look-ahead changes as "
          "it usually causes the playback to stop. So after you tweak the latency to a correct "
          "value, just click this button to make the track in time with others, minimizing phasing "
          "artifacts caused by the look-ahead delay mixing with undelayed audio signal in your "
          "host.<p>Another example, if some malfunctioning plugin generates extremely high values "
          "for the input of this plugin, a potential filter in it may start generating very high "
          "values as well and as a result the playback will stop. You can just click this button "
          "to reset the plugin and the playback will start again."));
  panic.content->MakeUnique().font = YStdFont::Bold;
  panic.OnClick.AddHandler<&YTitleBar::OnPanicButton>(*this);

  // Begins with the default of `shownMode_`; when the plug-in has another mode, the first tick
  // corrects the label.
  channelMode_ = &AddButton("ChannelMode", GetShortName(shownMode_),
                            YModule::LoadDocumentation("FChannelMode"));
  // Keeps the button from becoming narrower than this with the shortest names.
  channelMode_->minClientSize = {36, 0};
  channelMode_->OnClick.AddHandler<&YTitleBar::OnChannelModeButton>(*this);

  YCaptionButton& settings =
      AddButton("settings", Translate("Settings"), YModule::LoadDocumentation("FPluginSettings"));
  settings.spaceBefore = true;
  settings.OnClick.AddHandler<&YTitleBar::OnSettingsButton>(*this);

  root.OnTick.AddHandler<&YTitleBar::OnTick>(*this);
}

// The root owns the button, so the references and pointers kept here must not be used after the
// root has gone.
YCaptionButton& YTitleBar::AddButton(const YString& name, const YString& text,
                                     const YString& help) {
  YCaptionButton& button =
      root_.AddOwnedObject(std::make_unique<YCaptionButton>(name, YContentDataRef::FromText(text)));
  button.help = help;
  return button;
}

void YTitleBar::OnBypassButton(const Click& click) {
  // The button has switched itself by now, so its state is the wish. Setting `shownBypass_` as
  // well keeps the next tick from taking this for a change by the host.
  plugin_.bypass = shownBypass_ = click.item->IsSwitched();
  if (plugin_.host) plugin_.host->SendBypassAutomation(plugin_.bypass);
}

void YTitleBar::OnPanicButton(const Click&) {
  plugin_.RestartProcessing();
  // Also when it hasn't changed: the host may have missed it.
  if (plugin_.host) plugin_.host->ReportLatency();
}

void YTitleBar::OnChannelModeButton(const Click&) {
  // Kept in a member because the menu is modeless and stays open after this function returns. Each
  // click makes a new one.
  channelModes_ = std::make_unique<YMenu>(nullptr, YString("ChannelModeMenu"));
  for (size_t i = 0; i < kChannelModes.size(); ++i) {
    const YChannelModeInfo& mode = kChannelModes[i];
    if (mode.effectChannels != 2) continue;
    // The item carries the index in the table, not its row: if entry 1 is skipped, the second row
    // still returns 2. `OnChannelModeChosen` casts that number to the mode, so the table has to
    // keep the order of the enumeration.
    channelModes_->AddItem(YMenuItem::CreateWithDescription(YString::FromLiteral(mode.midSideName),
                                                            TranslateLiteral(mode.description), {},
                                                            static_cast<int64_t>(i)));
  }
  channelModes_->OnNotify2.AddHandler<&YTitleBar::OnChannelModeChosen>(*this);
  channelModes_->ShowModeless(&root_);
}

void YTitleBar::OnChannelModeChosen(const YOnNotifyParams&) {
  // Nothing was chosen. 0 is a real choice, the first entry of the table.
  if (channelModes_->GetResult() < 0) return;
  plugin_.SetChannelMode(static_cast<YChannelMode>(channelModes_->GetResult()));
  // Shows what the plug-in holds after the call, not what was asked for.
  ShowChannelMode(plugin_.channelMode);
}

void YTitleBar::ShowChannelMode(YChannelMode mode) {
  if (mode == shownMode_) return;
  shownMode_ = mode;
  *channelMode_->content = YContentDataRef::FromText(GetShortName(mode));
  root_.Refresh();
}

void YTitleBar::OnTick(const YOnNotifyParams&) {
  // One reading serves the comparison and the update, since the host may switch again in between.
  if (const bool bypassed = plugin_.bypass; bypassed != shownBypass_) {
    shownBypass_ = bypassed;
    bypass_.SetSwitched(bypassed);
    root_.Refresh();
  }
  ShowChannelMode(plugin_.channelMode);
}
