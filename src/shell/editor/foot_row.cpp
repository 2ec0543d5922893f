/*
 * Builds the bottom row of the editor and keeps it in step with the plug-in. The upsampling
 * switcher and the AGC button are bound to the plug-in's own variables, and their handlers let the
 * plug-in act on a new value. Since those variables also change without a click, OnTick compares
 * them with the values last shown and refreshes on a difference. The Set button starts gain_,
 * which works on the ticks of the same root.
 */
#include "shell/editor/foot_row.h"

#include <algorithm>

#include "gui/window/panels.h"
#include "library/module.h"

YFootRow::YFootRow(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root)
    : plugin_(plugin),
      gain_(plugin, root),
      row_(root.AddChild<YContainer>("container")),
      shownFactor_(plugin.upsampling.Get()),
      shownAGC_(plugin.loudnessMatching) {
  root.AddOuterLayout<YLayoutBottom>().AddControl(row_);  // as wide as the editor
  // AddControl puts controls into the last layout of the row, so this one must exist before the
  // first button is added.
  row_.AddLayout<YLayoutTop>();

  upsampling_ = &row_.AddChild<YSwitcher>("upsampling", plugin.upsampling);
  YStatic::CreateLabel(row_, YContentDataRef::FromText(Translate("Upsampling")), *upsampling_);
  upsampling_->layoutRatioX = 0;
  upsampling_->minClientWidth = 24;
  upsampling_->SetHelp(YModule::LoadDocumentation("FUpsampling"));
  upsampling_->OnNotify.AddHandler<&YFootRow::OnUpsamplingChange>(*this);

  agc_ = &AddButton("AGC", YContentDataRef::FromText("AGC"), YModule::LoadDocumentation("FAGC"));
  agc_->switchable = true;
  agc_->SetSwitchedVariable(&plugin.loudnessMatching);
  YContentDataRef switched = agc_->GetContent();
  // MakeUnique separates this content from the button's normal one, so that only the switched
  // state turns green.
  switched.MakeUnique().textColor = YStdColor::Green;
  agc_->SetSwitchedContent(switched);
  agc_->OnClick.AddHandler<&YFootRow::OnAGCChange>(*this);

  const auto isOutputGain = [](const YParameterDescription& parameter) {
    return parameter.Has(kParameterOutputGain);
  };
  // Without an output gain parameter there is nothing for the measurement to set, so such an
  // effect gets no button.
  if (std::ranges::any_of(plugin.GetEffect()->info.parameters, isOutputGain)) {
    AddButton(
        "SetAGC", YContentDataRef::FromText(Translate("Set")),
        Translate("<name>Set button</name> uses AGC (automatic gain compensation) processor to "
                  "calculate ideal output gain to make the output audio loudness equal to the "
                  "input level. If AGC is turned on, you can turn it off afterwards. If AGC is "
                  "turned off, clicking this button will temporarily enable it. To ensure correct "
                  "results, you should feed the plugin some \"universal\" signal, white noise in "
                  "most cases. Note however that the resulting output gain will probably not fix "
                  "all cases, and in many cases (e.g. tremolo) this is even not desired."))
        .OnClick.AddHandler<&YFootRow::OnSetButton>(*this);
  }

  root.OnTick.AddHandler<&YFootRow::OnTick>(*this);
}

YButton& YFootRow::AddButton(const YString& name, const YContentDataRef& content,
                             const YString& help) {
  auto& button = row_.AddChild<YButton>(name, content);
  button.layoutRatioX = 0;
  button.SetHelp(help);
  AddControl(button);
  return button;
}

void YFootRow::OnUpsamplingChange(const YOnNotifyParams&) {
  plugin_.UpdateUpsamplingFactor();
}

void YFootRow::OnTick(const YOnNotifyParams&) {
  if (const int32_t factor = plugin_.upsampling.Get(); shownFactor_ != factor) {
    // Remembered, so that one change leads to one refresh: going from 2 to 4 updates the switcher
    // on the next tick and not again.
    shownFactor_ = factor;
    upsampling_->Actualise();
  }
  if (shownAGC_ == plugin_.loudnessMatching) return;
  shownAGC_ = plugin_.loudnessMatching;
  agc_->Invalidate();
}
