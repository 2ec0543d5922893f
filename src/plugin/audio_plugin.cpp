/*
 * Runs the life of a plug-in's editor and brackets changes of set-up. Showing the editor or asking
 * for its size builds it on demand through `CreateEditor`; hiding only detaches it, and destroying
 * hides it first. The `editor` pointer changes under `editorLock`, but building and tearing down
 * happen outside that lock. `AllLocks::SetUp` does the waiting before the locks are taken and the
 * report of latency after their release.
 */
#include "plugin/audio_plugin.h"

#include <algorithm>

#include "io/xml/storable.h"
#include "plugin/audio_plugin_internal.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

YAudioPlugin::YAudioPlugin() : audio_(new Audio) {}

YAudioPlugin::~YAudioPlugin() {
  // Goes first, as hiding the editor ends edits through `parameters`, whose adapters are cleared
  // next.
  DestroyEditor();
  // Nobody may come for an adapter that is gone.
  parameters.ClearAutomationAdapters();
}

YString YAudioPlugin::GetCompactName() const {
  YString name;
  YStringBuilder builder(name);
  for (int32_t i = 0; i < productName.Length(); ++i) {
    // Drops control characters as well as blanks: "Ab Cd 2" becomes "AbCd2".
    if (productName[i] > u' ') builder.AppendChar(productName[i]);
  }
  builder.Flush();
  return name;
}

void YAudioPlugin::Store(const YStoreContext& context) {
  if (!context.store && editor) editor->Refresh();
}

void YAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  if (host) host->GenerateMIDIEvent(offset, message);
}

bool YAudioPlugin::CreateEditor() {
  if (editor) return true;
  if (!makeEditor) return false;
  // Building reads settings, for which it may have to wait; whoever changes them may wait for the
  // lock of the editor.
  std::unique_ptr<YPluginEditor> made =
      guarded("YAudioPlugin::CreateEditor", std::unique_ptr<YPluginEditor>(), makeEditor);
  if (!made) return false;
  {
    const YLocker locker(editorLock);
    editor = std::move(made);
  }
  parameters.StartEditorUpdates();
  return true;
}

void YAudioPlugin::DestroyEditor() {
  HideEditor();
  // Declared before the locker and so destroyed after it: the editor's destructor runs with
  // `editorLock` released.
  std::unique_ptr<YPluginEditor> last;
  const YLocker locker(editorLock);
  last.swap(editor);
}

void YAudioPlugin::ReplaceLostEditor() {
  if (!editor || editorVisible_ || !editor->IsLost()) return;
  const YEditorSize size = editor->GetSize();  // the host has made room for it
  DestroyEditor();
  if (CreateEditor()) editor->SetSize(size);
}

std::optional<YEditorSize> YAudioPlugin::FindEditorSize() {
  if (!CreateEditor()) return {};
  // Some hosts ask again when they have made their window.
  if (!editorVisible_) editor->FitScreen();
  return editor->GetSize();
}

bool YAudioPlugin::ShowEditor(uint64_t hostWindow) {
  ReplaceLostEditor();
  if (!CreateEditor()) return false;
  editor->Attach(hostWindow);
  editorVisible_ = true;
  unseenChanges_.Start();
  return true;
}

void YAudioPlugin::HideEditor() {
  parameters.EndEdits();
  // The exchange lets one call detach; repeated calls, or one without an editor, stop here.
  if (!editorVisible_.exchange(false)) return;
  editor->Detach();
  unseenChanges_.End();
}

bool YAudioPlugin::ResizeEditor(const YEditorSize& size) {
  return editor && host && host->ChangeEditorSize(size);
}

YAudioPlugin::AllLocks::SetUp::SetUp(YAudioPlugin& owner) : plugin(owner) {
  // Only the step from 0 to 1 waits; a nested `AllLocks` already has the locks.
  if (plugin.setUps_++ == 0) plugin.AwaitPause();
}

YAudioPlugin::AllLocks::SetUp::~SetUp() {
  // `setUp_` is the first member of `AllLocks`, so this runs after the lockers have let go. With
  // two nested, the inner one leaves 1 and returns; the outer one reaches 0 and reports.
  if (--plugin.setUps_ > 0) return;
  guarded("YAudioPlugin::UpdateLatency", [&] { plugin.UpdateLatency(); });
}
