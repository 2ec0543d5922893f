#pragma once

#include "gui/controls/edit_text_dialog.h"

/// Asks for the name of a preset or a folder until there is one, or the user cancels.
class YPresetNameDialog final : public YEditTextDialog {
 public:
  YPresetNameDialog(YControl* owner, const YString& prompt, const YString& name);
  /// For a new preset; it proposes the number behind those that are there.
  YPresetNameDialog(YControl* owner, int32_t presetCount);

  YEvent<YOnStringParams> OnName;

 private:
  void OnEntered(const YOnStringParams& entered);
};
