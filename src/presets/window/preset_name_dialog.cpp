#include "presets/window/preset_name_dialog.h"

#include "text/translation.h"

YPresetNameDialog::YPresetNameDialog(YControl* ownerControl, int32_t presetCount)
    : YEditTextDialog(ownerControl,
                      YContentDataRef::FromText(Translate("Enter name of the new preset")),
                      Translate("Preset ") + YString::FromInteger(presetCount + 1), Options()) {
  OnText.AddHandler<&YPresetNameDialog::OnEntered>(*this);
}

void YPresetNameDialog::OnEntered(const YOnStringParams& entered) {
  if (entered.text.IsEmpty()) {
    ShowModeless();
  } else {
    OnName.Raise(entered);
  }
}
