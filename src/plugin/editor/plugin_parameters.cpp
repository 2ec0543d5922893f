/*
 * Swaps the controls of one effect for those of another and keeps controls and descriptions in
 * step. CreateControls removes the old contents, lets Builder make new ones, has the effect add
 * its own editor and then brings in the values. From there on, Update carries a description's
 * value to its control, while the handlers of Entry take the user's change into the description,
 * then to the effect, then to whoever listens. The advanced window is a second panel for the same
 * effect, owned by the main one.
 */
#include "plugin/editor/plugin_parameters.h"

#include <utility>

#include "gui/controls/scroller.h"
#include "gui/window/window_state.h"
#include "plugin/editor/parameter_groups.h"
#include "plugin/parameters/parameter_description.h"
#include "presets/preset_manager.h"

YPluginParameters::YPluginParameters(YControl* parentControl, const YString& name, bool framed,
                                     bool scrolls)
    : YPanel(parentControl, name, framed), scrolls_(scrolls) {
  helpFromSubControls = true;
}

YPluginParameters::~YPluginParameters() {
  DestroyControls();
}

void YPluginParameters::CreateControls(YPlugin* newEffect, bool advanced) {
  const YControlLock lock(*this);
  // The same effect returns at once, even with another value of advanced. To build anew for it,
  // call DestroyControls first, which sets effect_ to null.
  if (newEffect == effect_) return;
  const bool hadFocus = ReplaceControls(newEffect, advanced);
  if (!rootWindow->shown) return;
  rootWindow->BuildFocusChain();
  if (hadFocus) {
    if (YControl* const next = FindNextFocusable()) next->SetFocus();
  }
  Refresh();
}

/// Nothing is laid out or painted half built. Returns whether the focus was in what has gone.
bool YPluginParameters::ReplaceControls(YPlugin* newEffect, bool advanced) {
  const YWindowUnshown unshown(*this);
  const bool hadFocus = DestroyControls();
  effect_ = newEffect;
  isAdvanced_ = advanced;
  if (!effect_) return hadFocus;
  if (scrolls_ && !(effect_->info.flags & kPluginNoScroller)) {
    auto& scroller = AddChild<YScroller>("container", YScroller::Vertical);
    SetClientControl(&scroller);
    content_ = &scroller.container;
  }
  Builder(*this).Build();
  // The effect's editor needs the areas that Build has filled in, so it can't come earlier.
  if (!advanced) effect_->CreateEditor(areas_);
  UpdateAllControls();
  return hadFocus;
}

bool YPluginParameters::DestroyControls() {
  const YControlLock lock(*this);
  if (!effect_) return false;
  // The advanced window goes first, while the effect is still set. The entries go before
  // DestroyChildren, so that preset buttons go before the groups they were made for. A second call
  // finds effect_ null and returns false.
  advanced_.reset();
  if (!isAdvanced_) effect_->DestroyEditor(areas_);
  areas_ = {};
  content_ = this;
  standardArea_ = nullptr;
  entries_.clear();
  effect_ = nullptr;
  return DestroyChildren();
}

// ---- What the controls show

YControl* YPluginParameters::FindControl(int32_t index) const {
  const bool exists = index >= 0 && index < static_cast<int32_t>(entries_.size());
  return exists && entries_[index] ? entries_[index]->control : nullptr;
}

void YPluginParameters::UpdateParameterControl(int32_t index) {
  const YControlLock lock(*this);
  if (index < 0 || index >= static_cast<int32_t>(entries_.size())) return;
  if (entries_[index]) entries_[index]->Update();
  if (advanced_) advanced_->UpdateParameterControl(index);
}

void YPluginParameters::UpdateAllControls() {
  const YControlLock lock(*this);
  for (const auto& entry : entries_) {
    if (entry) entry->Update();
  }
  if (advanced_) advanced_->UpdateAllControls();
}

void YPluginParameters::Entry::Update() {
  const bool enabled = record.Has(kParameterEnabled);
  if (control) control->SetEnabled(enabled);
  if (record.kind == YParameterKind::Group) {
    if (!captionButton) return;
    const bool on = *record.group.on != 0;
    captionButton->SetSwitched(on);
    if (control->childrenTakeInput == on) return;
    control->childrenTakeInput = on;
    control->Refresh();
    return;
  }
  if (captionButton) {
    captionButton->enabled = enabled;
    captionButton->SetSwitched(record.IsOn());
    panel.Invalidate();
  } else if (control) {
    YShowParameter(*control, record);
  }
}

// ---- What the user does

void YPluginParameters::Entry::OnControlChange(const YOnNotifyParams&) {
  YTakeParameter(*control, record);
  panel.ReportChange(*this);
}

void YPluginParameters::Entry::OnCaptionButton(const YOnItemParams<YCaptionButton*>& event) {
  const uint8_t on = event.item->IsSwitched();
  if (record.kind == YParameterKind::Group) {
    *record.group.on = on;
  } else {
    record.toggle.value = on;
  }
  // For a group, this also decides whether its children take input.
  Update();
  panel.ReportChange(*this);
}

void YPluginParameters::Entry::OnButton(const YOnClickParams&) {
  if (record.onButton) record.onButton(index);
}

void YPluginParameters::ReportChange(Entry& entry) {
  // The effect hears of the change first, and the listeners raised at the end count on that.
  effect_->ParameterChanged(entry.index);
  if (entry.record.Has(kParameterNeedsUpdate)) effect_->info.updatePending = true;
  // The parameter may have a control in the other window, too.
  if (YPluginParameters* const other = main_ ? main_ : advanced_.get()) {
    if (other->FindControl(entry.index)) other->entries_[entry.index]->Update();
  }
  // A change in the advanced window is raised by the main panel, so whoever listens there hears of
  // both.
  YPluginParameters& reporting = main_ ? *main_ : *this;
  reporting.OnPluginParameterChange.Raise({{&reporting}, entry.index});
}

void YPluginParameters::OnAdvancedButton(const YOnClickParams&) {
  if (advanced_) advanced_->ShowModeless();
}
