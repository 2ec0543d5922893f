#include "module/product.h"

#include "effect/effect_interface.h"
#include "shell/kestova_plugin.h"

std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin() {
  constexpr YEditorSize kMinimumEditorSize{700, 0};
  auto hosted = std::make_unique<YHostedPlugin>();
  auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, kMinimumEditorSize);
  if (!plugin->GetEffect()) return nullptr;
  hosted->plugin = std::move(plugin);
  return hosted;
}
