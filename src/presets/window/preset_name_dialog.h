#pragma once

#include "gui/controls/edit_text_dialog.h"

/// Asks for the name of a new preset until there is one, or the user cancels.
class YPresetNameDialog final : public YEditTextDialog {
 public:
  /// It proposes the number behind those that are there.
  YPresetNameDialog(YControl* owner, int32_t presetCount);

  YEvent<YOnStringParams> OnName;

 private:
  void OnEntered(const YOnStringParams& entered);
};
