/*
 * Hands the host's calls for the editor window on to the plug-in, which shows, hides and measures
 * the editor itself; where an answer is due, a failure comes back as false.
 */
#include "plugin/hosts/vst2_editor.h"

#include <algorithm>

#include "plugin/hosts/host_keys.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

namespace Vst2 {

bool YAudioPluginVSTAdapter::YEditor::getRect(ERect** rect) {
  return guarded("YAudioPluginVSTAdapter::YEditor::getRect", false, [&] {
    const std::optional<YEditorSize> size = plugin_.FindEditorSize();
    if (!size) return false;
    // The record holds 16-bit numbers: a height of 40000 becomes 32767 instead of turning
    // negative.
    const auto limit = [](int32_t length) {
      return static_cast<int16_t>(std::clamp(length, 0, int32_t{INT16_MAX}));
    };
    // The order is top, left, bottom, right, so the height stands before the width.
    rect_ = {0, 0, limit(size->height), limit(size->width)};
    *rect = &rect_;
    return true;
  });
}

bool YAudioPluginVSTAdapter::YEditor::open(void* parentWindow) {
  return guarded("YAudioPluginVSTAdapter::YEditor::open", false,
                 [&] { return plugin_.ShowEditor(reinterpret_cast<uintptr_t>(parentWindow)); });
}

void YAudioPluginVSTAdapter::YEditor::close() {
  guarded("YAudioPluginVSTAdapter::YEditor::close", [&] { plugin_.HideEditor(); });
}

void YAudioPluginVSTAdapter::YEditor::idle() {
  guarded("YAudioPluginVSTAdapter::YEditor::idle", [&] {
    // The host may call while there is no editor.
    if (plugin_.editor) plugin_.editor->ProcessMessages();
  });
}

bool YAudioPluginVSTAdapter::YEditor::OnKey(bool down, const VstKeyCode& key) {
  return guarded("YAudioPluginVSTAdapter::YEditor::OnKey", false, [&] {
    return plugin_.editor &&
           ProcessVSTKeyDown(*plugin_.editor, down, static_cast<char16_t>(key.character), key.virt);
  });
}

}  // namespace Vst2
