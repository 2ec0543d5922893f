// The demonstration effect as a plug-in of its own, which hosts can tell from the product.
#include "demo/effect.h"
#include "demo/panel.h"
#include "gui/window/windows.h"
#include "module/product.h"
#include "platform/vst/vst2_records.h"
#include "shell/editor/kestova_editor.h"

namespace {

constexpr YSubsystem kSubsystems[] = {{YWindows::Start, YWindows::DestroyGlobalInstance}};
[[maybe_unused]] const bool known = (YModule::SetSubsystems(kSubsystems), true);

}  // namespace

const YProductIdentity kProductIdentity{"YDemo", Vst2::fourCharacters("YDem"), "KestovaDemoPlugi"};

std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin() {
  auto hosted = std::make_unique<YHostedPlugin>();
  auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YDemo", "Kestova", YCallEffect<YDemoEffect>, {700, 0});
  auto* const effect = static_cast<YDemoEffect*>(plugin->GetEffect());
  if (!effect) return nullptr;
  effect->makeEditor = [effect](YPluginEditorRecord& editor) {
    return std::make_unique<YDemoPanel>(*effect, *editor.userArea);
  };
  plugin->makeEditor = [&shell = *plugin] { return YKestovaEditor::Make(shell); };
  hosted->plugin = std::move(plugin);
  return hosted;
}
