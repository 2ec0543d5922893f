// The control of a single parameter.
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/selector.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "plugin/editor/parameter_entry.h"
#include "plugin/parameters/parameter_description.h"
#include "plugin/parameters/parameter_value.h"
#include "text/formatter.h"
#include "text/translation.h"

namespace {

YString GetHelpWithRange(const YParameterDescription& record) {
  // Without a help text there is no range either, so the result stays empty and no help is set on
  // the control.
  if (record.help.IsEmpty()) return {};
  // The texts are taken at the normalised positions 0 and 1 and at the default, so they carry the
  // parameter's own formatting. A gain might read "Range: -24 dB to 24 dB, default 0 dB".
  return record.help + YFormat(Translate("<p><range>Range: {0} to {1}, default {2}</range>"),
                               record.GetTextAt(0), record.GetTextAt(1),
                               record.GetTextAt(record.GetNormalizedDefault()));
}

YControl& CreateNumberControl(YControl& owner, YParameterDescription& record,
                              YParameterStyle style) {
  // Made once before the choice of control and moved into whichever one is created.
  auto value = YMakeParameterValue(record);
  switch (style) {
    case YParameterStyle::Knobs: {
      auto& knob = owner.AddChild<YKnob>(record.id, std::move(value));
      // The knob carries the name itself, which is why YShowsParameterName answers true for this
      // style. The other two controls are given no name.
      knob.SetExtraContent(YContentDataRef::FromText(record.name));
      return knob;
    }
    case YParameterStyle::Buttons:
      return owner.AddChild<YValueButton>(record.id, std::move(value));
    default:
      return owner.AddChild<YTracker>(record.id, std::move(value));
  }
}

YControl& CreateListControl(YControl& owner, YParameterDescription& record) {
  constexpr int32_t kSelectorHeight = 24;
  // The record and not the style decides how a list looks, so the style isn't passed in.
  if (!record.list.selector) {
    return owner.AddChild<YSwitcher>(record.id, YMakeParameterValue(record));
  }
  auto& selector = owner.AddChild<YSelector>(record.id, YMakeParameterValue(record));
  selector.gradientLook = true;
  selector.minClientHeight = kSelectorHeight;
  return selector;
}

// Neither control gets a value object, just an ID and a caption. Their state is therefore carried
// by hand, in YShowParameter and YTakeParameter.
YControl& CreateSwitchControl(YControl& owner, const YParameterDescription& record) {
  const YContentDataRef content = YContentDataRef::FromText(record.name);
  // The same flag picks the type in the casts further down, so it must not change once the control
  // exists.
  if (!record.toggle.button) return owner.AddChild<YCheckBox>(record.id, content);
  auto& button = owner.AddChild<YButton>(record.id, content);
  button.switchable = true;
  return button;
}

}  // namespace

// Creates the control as a child of the owner, which keeps it. Kinds without a case here, such as
// Button, give null, and the caller has to expect that.
YControl* YCreateParameterControl(YControl& owner, YParameterDescription& record,
                                  YParameterStyle style) {
  YControl* control = nullptr;
  // Starts as the plain help. The numeric kinds replace it with one that adds the range, which
  // would say nothing for a switch, a list or a text.
  YString help = record.help;
  switch (record.kind) {
    case YParameterKind::Float:
      control = &CreateNumberControl(owner, record, style);
      help = GetHelpWithRange(record);
      break;
    case YParameterKind::Integer:
      // An integer can ask for a switcher, and then the style has no influence.
      control = record.integer.switcher
                    ? &owner.AddChild<YSwitcher>(record.id, YMakeParameterValue(record))
                    : &CreateNumberControl(owner, record, style);
      help = GetHelpWithRange(record);
      break;
    case YParameterKind::Enumeration:
      control = &CreateListControl(owner, record);
      break;
    case YParameterKind::Switch:
      control = &CreateSwitchControl(owner, record);
      break;
    case YParameterKind::Text:
      // The edit starts with the current text but isn't tied to the record, so later changes go
      // through YShowParameter and YTakeParameter.
      control = &owner.AddChild<YEdit>(record.id, record.textValue, true);
      control->layoutRatioX = 100;
      break;
    default:
      return nullptr;
  }
  if (!help.IsEmpty()) control->SetHelp(help);
  return control;
}

// Tells whether the control already displays the name, so that it need not be labelled again. The
// answers have to match what the functions above create: a float shows its name as a knob but not
// as a tracker.
bool YShowsParameterName(const YParameterDescription& record, YParameterStyle style) {
  switch (record.kind) {
    case YParameterKind::Float:
      return style == YParameterStyle::Knobs;
    case YParameterKind::Integer:
      // A switcher doesn't show the name, even in the style with knobs.
      return style == YParameterStyle::Knobs && !record.integer.switcher;
    case YParameterKind::Switch:
    case YParameterKind::Button:
      return true;
    default:
      return false;
  }
}

// Brings the control up to date with the record. It must be the control that
// YCreateParameterControl made for this record, since the casts are unchecked.
void YShowParameter(YControl& control, const YParameterDescription& record) {
  if (record.kind == YParameterKind::Text) {
    auto& edit = static_cast<YEdit&>(control);
    // Text that is already the same isn't set again, which leaves the edit alone when nothing has
    // changed.
    if (edit.GetText() != record.textValue) edit.SetText(record.textValue);
  } else if (record.kind != YParameterKind::Switch) {
    // The remaining kinds were created with a value made from the record, so the control can
    // refresh itself.
    control.Actualise();
  } else if (record.toggle.button) {
    static_cast<YButton&>(control).SetSwitched(record.IsOn());
  } else {
    static_cast<YCheckBox&>(control).SetOn(record.IsOn());
  }
}

// The opposite of YShowParameter, for the two kinds whose controls keep a state of their own. For
// other kinds it does nothing, as their controls work through the value from YMakeParameterValue.
void YTakeParameter(const YControl& control, YParameterDescription& record) {
  if (record.kind == YParameterKind::Text) {
    record.textValue = static_cast<const YEdit&>(control).GetText();
  } else if (record.kind == YParameterKind::Switch) {
    record.toggle.value = record.toggle.button ? static_cast<const YButton&>(control).IsSwitched()
                                               : static_cast<const YCheckBox&>(control).IsOn();
  }
}
