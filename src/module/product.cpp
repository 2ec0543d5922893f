/*
 * Names the subsystems that run with the library and builds the plug-in object that both host
 * interfaces wrap.
 */
#include "module/product.h"

#include "effect/effect_interface.h"
#include "gui/window/windows.h"
#include "shell/editor/kestova_editor.h"

namespace {

/// What starts and ends with the library.
constexpr YSubsystem kSubsystems[] = {{YWindows::Start, YWindows::DestroyGlobalInstance}};
// Runs as a static initializer for its side effect, ahead of the host's first call for a plug-in;
// the value itself means nothing.
[[maybe_unused]] const bool known = (YModule::SetSubsystems(kSubsystems), true);

}  // namespace

std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin() {
  constexpr YEditorSize kMinimumEditorSize{700, 0};
  auto hosted = std::make_unique<YHostedPlugin>();
  auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, kMinimumEditorSize);
  if (!plugin->GetEffect()) return nullptr;
  plugin->webAddress = YCORVANE_WEB_ADDRESS;
  plugin->mailAddress = YCORVANE_MAIL_ADDRESS;
  // Captures the plug-in object, not the pointer to it, so the reference survives the move below.
  plugin->makeEditor = [&shell = *plugin] { return YKestovaEditor::Make(shell); };
  hosted->plugin = std::move(plugin);
  return hosted;
}
