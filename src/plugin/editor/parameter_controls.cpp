// The control of a single parameter.
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "plugin/editor/parameter_entry.h"
#include "plugin/parameters/parameter_description.h"
#include "plugin/parameters/parameter_value.h"
#include "text/formatter.h"
#include "text/translation.h"

namespace {

YString GetHelpWithRange(const YParameterDescription& record) {
  if (record.help.IsEmpty()) return {};
  return record.help + YFormat(Translate("<p><range>Range: {0} to {1}, default {2}</range>"),
                               record.GetTextAt(0), record.GetTextAt(1),
                               record.GetTextAt(record.GetNormalizedDefault()));
}

YControl& CreateNumberControl(YControl& owner, YParameterDescription& record,
                              YParameterStyle style) {
  auto value = YMakeParameterValue(record);
  switch (style) {
    case YParameterStyle::Knobs: {
      auto& knob = owner.AddChild<YKnob>(record.id, std::move(value));
      knob.SetExtraContent(YContentDataRef::FromText(record.name));
      return knob;
    }
    case YParameterStyle::Buttons:
      return owner.AddChild<YValueButton>(record.id, std::move(value));
    default:
      return owner.AddChild<YTracker>(record.id, std::move(value));
  }
}

}  // namespace

YControl* YCreateParameterControl(YControl& owner, YParameterDescription& record,
                                  YParameterStyle style) {
  YControl* control = nullptr;
  YString help = record.help;
  switch (record.kind) {
    case YParameterKind::Float:
      control = &CreateNumberControl(owner, record, style);
      help = GetHelpWithRange(record);
      break;
    case YParameterKind::Integer:
      control = record.integer.switcher
                    ? &owner.AddChild<YSwitcher>(record.id, YMakeParameterValue(record))
                    : &CreateNumberControl(owner, record, style);
      help = GetHelpWithRange(record);
      break;
    case YParameterKind::Enumeration:
      control = &owner.AddChild<YSwitcher>(record.id, YMakeParameterValue(record));
      break;
    case YParameterKind::Text:
      control = &owner.AddChild<YEdit>(record.id, record.textValue);
      break;
    default:
      return nullptr;
  }
  if (!help.IsEmpty()) control->SetHelp(help);
  return control;
}

bool YShowsParameterName(const YParameterDescription& record, YParameterStyle style) {
  switch (record.kind) {
    case YParameterKind::Float:
      return style == YParameterStyle::Knobs;
    case YParameterKind::Integer:
      return style == YParameterStyle::Knobs && !record.integer.switcher;
    case YParameterKind::Switch:
    case YParameterKind::Button:
      return true;
    default:
      return false;
  }
}
