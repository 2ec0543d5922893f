/*
 * Connects the foot row's buttons and the slot selector with the plug-in. The selector writes
 * straight into the plug-in's `requestedSlot`, and `OnChangePreset` there does the switching; the
 * tick watches the same variable for changes from elsewhere. Morphing goes through a chain of
 * modeless windows: the mixer ends in `OnMorphEnded`, which puts the mix into a slot and asks
 * about it, and `OnQuestionClosed` carries out the answer. `morph_` has to live until then, since
 * the answer still moves or cancels its mix.
 */
#include "shell/editor/slot_controls.h"

#include "gui/markup/stml.h"
#include "gui/window/clipboard.h"
#include "io/xml/storable.h"
#include "library/module.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

constexpr YString kClipboardFormat = "YAudioPluginSettings";
/// The first slot that isn't mixed.
constexpr int32_t kFirstFree = YSlotMorph::kCorners;

}  // namespace

YSlotControls::YSlotControls(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root,
                             YFootRow& row)
    : plugin_(plugin),
      root_(root),
      selector_(row.GetRow().AddChild<YSelector>("presets")),
      shownSlot_(plugin.requestedSlot) {
  // Items go in by slot number, so that the first entry is "A" and stands for slot 0.
  for (int32_t slot = 0; slot < YKestovaAudioEffectPlugin::kSlots; ++slot) {
    selector_.AddItem(YContentDataRef::FromText(plugin.GetSlotName(slot)));
  }
  selector_.SetValueVariable(&plugin.requestedSlot);
  selector_.SetFont(YStdFont::Bold);
  selector_.SetHelp(YModule::LoadDocumentation("FAHPresets"));
  selector_.OnNotify.AddHandler<&YSlotControls::OnPresetSelectorChange>(*this);
  row.AddControl(selector_);

  row.AddButton(
         "AH", YContentDataRef::FromText("A/B"),
         Translate(
             "<name>A/B button</name> switches between the last two letters that you have chosen. "
             "You can do the same thing by clicking on particular letter, but this makes it easier "
             "letting you close your eyes and listen, hence avoiding prejudice."))
      .OnClick.AddHandler<&YSlotControls::OnABButton>(*this);
  row.AddButton("Morph", YContentDataRef::FromStdIcon(YStdIcon::Arrow),
                YModule::LoadDocumentation("FAHMorphing"))
      .OnClick.AddHandler<&YSlotControls::OnPresetMorph>(*this);
  row.AddButton("copy", YContentDataRef::FromStdIcon(YStdIcon::ClipboardCopy),
                Translate("<name><img icon=clipboardcopy> button</name> copies current settings to "
                          "clipboard. Other letters and upsampling settings are not copied."))
      .OnClick.AddHandler<&YSlotControls::OnCopySettings>(*this);
  row.AddButton("paste", YContentDataRef::FromStdIcon(YStdIcon::ClipboardPaste),
                Translate("<name><img icon=clipboardpaste> button</name> pastes settings from "
                          "clipboard. They replace those of the current letter."))
      .OnClick.AddHandler<&YSlotControls::OnPasteSettings>(*this);
  root.OnTick.AddHandler<&YSlotControls::OnTick>(*this);
}

void YSlotControls::OnTick(const YOnNotifyParams&) {
  // Read once, so that what is compared and what is remembered agree even when MIDI writes in
  // between.
  const int32_t slot = plugin_.requestedSlot;
  const bool changed = std::exchange(shownSlot_, slot) != slot;
  // Nobody has accepted the mix, so no slot may keep it.
  if (morph_ && morph_->windowOpen && (changed || morph_->morph.IsOutdated())) {
    // Has to come before `OnChangePreset`, which stores what is playing into the slot that it
    // leaves.
    morph_->CancelWindow();
  }
  if (!changed) return;
  selector_.Invalidate();
  // Does nothing when the selector's own handler has already switched: then the requested slot is
  // the current one.
  plugin_.OnChangePreset();
}

// ---- Morphing

void YSlotControls::OnPresetMorph(const YOnClickParams&) {
  if (morph_ && morph_->windowOpen) return;  // a second click came before the first had its effect
  morph_ = std::make_unique<ABCDEditor>(&root_, plugin_);
  morph_->OnNotify2.AddHandler<&YSlotControls::OnMorphEnded>(*this);
  morph_->ShowModeless();
}

/// Whatever happens before the user answers, or if he never does: the project holds the mix. In a
/// spare slot it replaces nothing.
void YSlotControls::OnMorphEnded(const YOnNotifyParams&) {
  const int32_t slot = plugin_.GetCurrentSlot();
  // No question is needed when the mix was not accepted, when it changed nothing, or when the
  // current slot is none of those that are mixed: in "E", slot 4, it alters none of A to D.
  if (!morph_->HasEndedWith(YModalValue::Ok) || slot >= kFirstFree || !morph_->morph.HasChanged())
    return morph_.reset();
  mixSlot_ = plugin_.FindSpareSlot(kFirstFree);
  const bool isSpare = mixSlot_ < YKestovaAudioEffectPlugin::kSlots;
  if (isSpare) {
    morph_->morph.MoveToSlot(mixSlot_);
    // Equal to `shownSlot_` again, so `OnTick` sees no change and doesn't switch away from the
    // mix.
    plugin_.requestedSlot = slot;  // is shown until then
  } else {
    // With all slots in use, the mix stays in the current one for now. The first unmixed slot is
    // offered, though taking it costs its settings, which the text below then says.
    morph_->morph.Accept();
    mixSlot_ = kFirstFree;
  }
  // With B playing and E spare, the text speaks of B as the one to be replaced and offers E.
  YString question = YFormat(
      Translate("Preset {0} is currently selected, which means that the changes you have made "
                "using ABCD morphing will replace it. ABCD morphing uses presets A,B,C and D, so "
                "next time you use it you would be morphing different presets, because you are "
                "going to change one of them."),
      plugin_.GetSlotName(slot));
  question += "<p><p><b>" + YFormat(Translate("Would you like to select preset {0}, so that the "
                                              "ABCD settings will be preserved?"),
                                    plugin_.GetSlotName(mixSlot_));
  if (!isSpare) {
    question += " " + YFormat(Translate("The settings that preset {0} holds now will be lost."),
                              plugin_.GetSlotName(mixSlot_));
  }
  question_ = YMessageDialogWindow::MakeQuestion(
      YContentDataRef::FromAttachedObject(std::make_unique<YSTML>(question)), &root_, isSpare);
  question_->OnNotify2.AddHandler<&YSlotControls::OnQuestionClosed>(*this);
  question_->ShowModeless();
}

void YSlotControls::OnQuestionClosed(const YOnNotifyParams&) {
  // Another sound may play by now.
  if (!morph_->morph.IsOutdated()) TakeAnswer();
  // MIDI may have asked for another slot a moment ago.
  if (plugin_.requestedSlot == shownSlot_) plugin_.requestedSlot = plugin_.GetCurrentSlot();
  // Only now, since `TakeAnswer` still needs the mix.
  morph_.reset();
  if (plugin_.host) plugin_.host->ReportChange();
}

// The mix is already in one of two places: in the offered slot when that was spare, or else in the
// current one. So one of the two answers finds its work done, and `hasMoved` tells which.
void YSlotControls::TakeAnswer() {
  const bool hasMoved = plugin_.GetCurrentSlot() == mixSlot_;
  if (question_->HasEndedWith(YModalValue::Yes)) {
    morph_->morph.MoveToSlot(mixSlot_);
  } else if (question_->HasEndedWith(YModalValue::No)) {
    // With C playing and the mix in E, the current slot goes from 4 back to 2: C now has the mix,
    // and E its own settings.
    if (hasMoved) plugin_.ContinueInPreviousSlot();
  } else if (!hasMoved && plugin_.IsEditorVisible()) {
    // With a spare slot, a question without an answer leaves the mix there, where it harms
    // nothing. When the editor has gone, it isn't cancelled either.
    morph_->morph.Cancel();  // by Escape: both answers would replace something
  }
}

// ---- Clipboard

void YSlotControls::OnCopySettings(const YOnClickParams&) {
  YXMLItem settings(kClipboardFormat);
  // `Store` would add the slots and the up-sampling; this writes only what is playing.
  plugin_.StoreSettings(Saving(settings));
  YClipboard::SetDocument(kClipboardFormat, settings);
}

// The clipboard is read into a separate element first, so when that fails, the settings that are
// playing stay untouched.
void YSlotControls::OnPasteSettings(const YOnClickParams&) {
  YXMLItem settings;
  try {
    YClipboard::GetDocument(kClipboardFormat, settings);
  } catch (const YException&) {
    return;  // it holds something else, or nothing
  }
  plugin_.LoadPreset(settings);
}
