#pragma once

#include "gui/draw/color.h"
#include "gui/window/panels.h"
#include "presets/preset_manager.h"
#include "values/variable_ref.h"

/// Chooses a colour with its alpha: from a palette, in a field of hue, saturation and value, by
/// numbers or as text. All of them show the same colour at any time.
class YColorEditor : public YPanel, public YPresetBase {
 public:
  YColorEditor(YControl* parent, const YString& name, const YVariableRef<YColor>& color = {});
  ~YColorEditor() override;

  /// Raises no event; what the user does is posted as `OnNotify`.
  void SetColor(const YVariableRef<YColor>& color);
  YColor GetColor() const;
};
