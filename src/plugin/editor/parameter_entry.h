#pragma once

#include <memory>

#include "gui/window/caption_button.h"
#include "plugin/editor/plugin_parameters.h"
#include "presets/window/preset_buttons.h"

/// A parameter in the panel: what shows it, and what happens when the user changes it.
struct YPluginParameters::Entry : YEventTarget {
  Entry(YPluginParameters& owner, YParameterDescription& description, int32_t number)
      : panel(owner), record(description), index(number) {}

  /// Brings up to date what is shown of the value, and whether it can be changed.
  void Update();

  void OnControlChange(const YOnNotifyParams&);
  void OnButton(const YOnClickParams&);
  /// Of a switch in a caption, or that of a whole group.
  void OnCaptionButton(const YOnItemParams<YCaptionButton*>& event);

  YPluginParameters& panel;
  YParameterDescription& record;
  const int32_t index;
  YControl* control = nullptr;
  YCaptionButton* captionButton = nullptr;
  std::unique_ptr<YPresetButtons> presetButtons;
};

/// The styles of the panel, by the numbers that settings hold.
enum class YParameterStyle : int32_t { Sliders, Knobs, Buttons };

/// The control that edits a parameter. Null for kinds that have none.
YControl* YCreateParameterControl(YControl& owner, YParameterDescription& record,
                                  YParameterStyle style);
/// Bring the record's value to that control, and back what the user has done there. Most controls
/// edit the record by themselves; switches and lines of text don't.
void YShowParameter(YControl& control, const YParameterDescription& record);
void YTakeParameter(const YControl& control, YParameterDescription& record);
/// Whether such a control shows the parameter's name itself.
bool YShowsParameterName(const YParameterDescription& record, YParameterStyle style);
