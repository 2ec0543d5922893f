// The entry of VST 2.4 hosts. The linker exports it under the name `main` as well.
#include "module/export.h"
#include "module/product.h"
#include "plugin/hosts/vst2_adapter.h"
#include "text/exception.h"

YEXPORT Vst2::AEffect* VSTPluginMain(Vst2::audioMasterCallback host) {
  if (!host || host(nullptr, Vst2::HostOpcode::kVersion, 0, 0, nullptr, 0) == 0) return nullptr;
  return guarded("VST Plugin main", static_cast<Vst2::AEffect*>(nullptr), [&]() -> Vst2::AEffect* {
    std::unique_ptr<YHostedPlugin> hosted = CreateKestovaAudioEffectPlugin();
    if (!hosted) {
      YDebugTrace("Error creating Vst plugin object.");
      return nullptr;
    }
    // The host's close request deletes it.
    auto* const adapter = new Vst2::YAudioPluginVSTAdapter(host, std::move(hosted));
    adapter->setUniqueID(kProductIdentity.vst2);
    return adapter->getAeffect();
  });
}
