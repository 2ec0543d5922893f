#pragma once

#include <memory>

#include "gui/controls/value_control.h"
#include "gui/window/caption_button.h"
#include "gui/window/panels.h"

/// A control with a value that moves from variable to variable.
template <class T>
struct YMovingValue {
  void Show(YShared<T>& shown) const {
    variable = &shown;
    control.Actualise();
  }

  YControlValue& control;
  YVariableRef<T>& variable;
};

/// Adds one to the last layout of a panel, with its label.
template <class Control, class Value>
auto YAddMovingValue(YPanel& panel, const YString& name, const YString& label, const YString& help,
                     std::unique_ptr<Value> value) {
  auto& variable = value->variable;
  auto& control = panel.AddChild<Control>(name, std::move(value));
  control.SetHelp(help);
  YStatic::CreateLabel(panel, YContentDataRef::FromText(label), control);
  return YMovingValue{control, variable};
}

/// Says which MIDI messages count: their channel, and the number of a controller or a note. Its
/// button "Learn" in the panel's caption is for whoever takes both from what is played.
class YMIDISource {
 public:
  enum Kind { Controller, Note };
  YMIDISource(YPanel& panel, Kind kind);

  /// Lets the controls edit these variables.
  void Show(YShared<int32_t>& channel, YShared<int32_t>& number) const;

  YCaptionButton& learn;

 private:
  YMovingValue<int32_t> channel_;
  YMovingValue<int32_t> number_;
};
