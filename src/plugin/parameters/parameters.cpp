/*
 * Adapters that pass the host's normalized values on to a parameter's record. A write changes the
 * record first and then goes to OnValueWritten, where the two kinds part: a parameter of the
 * effect informs the effect, may mark its processing info as pending and asks for its control to
 * be refreshed, while a framework parameter raises its events. Gliding values take a shorter way:
 * they change the record and ask for new processing values, with no word to the effect or the
 * editor.
 */
#include "plugin/parameters/parameters.h"

#include "plugin/audio_plugin.h"
#include "plugin/effect.h"
#include "plugin/plugin_editor.h"

ParameterMainBase::ParameterMainBase(YParameterDescription& record)
    : description(record),
      parameterName(record.name),
      context(JoinParameterNames(record.outerContext, record.innerContext)) {
  order = record.order;
}

void ParameterMainBase::SetValue(int32_t /*sub*/, double value, bool quiet) {
  // The record has to change before the notice goes out, since handlers that read the parameter
  // would otherwise get the old value.
  description.SetNormalized(value);
  OnValueWritten(quiet);
}

YAutomationType ParameterMainBase::GetType(int32_t /*sub*/) {
  switch (description.kind) {
    case YParameterKind::Integer:
      return YAutomationType::Integer;
    case YParameterKind::Enumeration:
      return YAutomationType::Enumeration;
    case YParameterKind::Switch:
    case YParameterKind::Group:
      return YAutomationType::Switch;
    default:
      return YAutomationType::Continuous;
  }
}

YString ParameterMainBase::GetName() {
  return JoinParameterNames(JoinParameterNames(name, context), groupName);
}

YString ParameterMainBase::GetValueNameFrom01(int32_t /*sub*/, double value) {
  return description.GetTextAt(value);
}

double ParameterMainBase::ParseValueName(int32_t /*sub*/, const YString& text) {
  return description.FindNormalized(text);
}

// The flag alone isn't enough: a switch or an enumeration that carries it still answers false.
bool ParameterMainBase::IsInterpolated(int32_t /*sub*/) {
  return description.Has(kParameterInterpolated) &&
         (description.kind == YParameterKind::Float || description.kind == YParameterKind::Integer);
}

void ParameterMainBase::SetInterpolated(int32_t /*sub*/, bool on) {
  if (on) {
    // A glide starts at the present value. Without these copies the flag would bring back whatever
    // the last glide left behind. Both are copied, so the kind needs no test.
    description.number.gliding = description.number.value;
    description.integer.gliding = description.integer.value;
    description.flags |= kParameterGliding;
  } else {
    description.flags &= ~uint32_t{kParameterGliding};
  }
  NeedUpdateProcessing();
}

void ParameterMainBase::SetGlidingValue(int32_t /*sub*/, double value) {
  description.SetGlidingNormalized(value);
  NeedUpdateProcessing();
}

void ParameterBase::StoreValueAt(int32_t /*sub*/, double value, YXMLItem& settings) {
  YPlugin::StoreParameterAt(value, description, settings);
}

void ParameterBase::Randomize(double amount) {
  effect.RandomizeParameter(description, amount);
}

void ParameterBase::UpdateEditor() {
  if (!plugin || !plugin->editor) return;
  // A group's switch refreshes all parameters in the editor, any other kind just its own control.
  if (description.kind == YParameterKind::Group) {
    plugin->editor->UpdateAllParameters();
  } else {
    plugin->editor->UpdateParameter(effectIndex);
  }
}

void ParameterBase::OnValueWritten(bool quiet) {
  // A quiet value is already in the record here; what it skips is the effect, the pending flag and
  // the editor.
  if (quiet) return;
  effect.ParameterChanged(effectIndex);
  NeedUpdateProcessing();
  if (plugin) plugin->parameters.NeedUpdateEditor(*this);
}

void ParameterBase::NeedUpdateProcessing() {
  if (description.Has(kParameterNeedsUpdate)) effect.info.updatePending = true;
}

void ParameterBaseCustom::StoreValueAt(int32_t /*sub*/, double value, YXMLItem& settings) {
  // An empty std::function throws when called, so a parameter without this hook stores nothing.
  if (storeValueAt) storeValueAt(value, settings);
}

void ParameterBaseCustom::UpdateEditor() {
  OnNotify.AddPending({{}, this});
}

void ParameterBaseCustom::OnValueWritten(bool quiet) {
  if (!quiet && plugin) plugin->parameters.NeedUpdateEditor(*this);
  OnValueSet.Raise({{}, this});
}
