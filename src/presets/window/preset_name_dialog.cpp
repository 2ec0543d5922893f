/*
 * Passes an entered name on through `OnName`, and shows the dialog again when the text is empty,
 * so that handlers of `OnName` get a text that isn't empty.
 */
#include "presets/window/preset_name_dialog.h"

#include "text/translation.h"

YPresetNameDialog::YPresetNameDialog(YControl* ownerControl, const YString& prompt,
                                     const YString& presetName)
    : YEditTextDialog(ownerControl, YContentDataRef::FromText(prompt), presetName, Options()) {
  OnText.AddHandler<&YPresetNameDialog::OnEntered>(*this);
}

// With four presets it proposes "Preset 5"; whether that name is taken isn't checked.
YPresetNameDialog::YPresetNameDialog(YControl* ownerControl, int32_t presetCount)
    : YPresetNameDialog(ownerControl, Translate("Enter name of the new preset"),
                        Translate("Preset ") + YString::FromInteger(presetCount + 1)) {}

void YPresetNameDialog::OnEntered(const YOnStringParams& entered) {
  if (entered.text.IsEmpty()) {
    ShowModeless();
  } else {
    OnName.Raise(entered);
  }
}
