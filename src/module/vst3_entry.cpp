// The entry of VST 3 hosts: a factory for one class.
#include <string>
#include <string_view>

#include "module/export.h"
#include "module/product.h"
#include "platform/vst/text.h"
#include "plugin/hosts/vst3_adapter.h"
#include "plugin/version.h"
#include "text/exception.h"

namespace {

// The structure starts out zeroed, so without a mail address the e-mail field stays an empty
// string.
Vst3::PFactoryInfo GetFactoryInfo() {
  Vst3::PFactoryInfo info{};
  copyText(info.vendor, std::string_view("Kestova"));
  copyText(info.url, kProductIdentity.webAddress);
  if (!kProductIdentity.mailAddress.empty()) {
    const std::string address = "mailto:" + std::string(kProductIdentity.mailAddress);
    copyText(info.email, std::string_view(address));
  }
  info.flags = Vst3::kUnicode;
  return info;
}

Vst3::PClassInfo2 GetClassInfo() {
  Vst3::PClassInfo2 info{};
  // Copies at most as many bytes as the field holds and adds no terminator, since the class id is
  // raw bytes and not a string.
  kProductIdentity.vst3.copy(info.cid, sizeof info.cid);
  info.cardinality = Vst3::kManyInstances;
  copyText(info.category, std::string_view("Audio Module Class"));
  copyText(info.name, kProductIdentity.name);
  copyText(info.subCategories, kProductIdentity.category);
  const std::string version = std::to_string(kMajorVersion) + '.' + std::to_string(kMinorVersion);
  copyText(info.version, std::string_view(version));
  copyText(info.sdkVersion, std::string_view("VST 3.5.2"));
  return info;
}

// The factory calls this for each new instance. A product without an effect and an exception both
// end as null, so nothing is thrown into the host.
Vst3::FUnknown* CreateVST3PluginInstance() {
  return guarded(
      "VST3 Plugin main", static_cast<Vst3::FUnknown*>(nullptr), []() -> Vst3::FUnknown* {
        std::unique_ptr<YHostedPlugin> hosted = CreateKestovaAudioEffectPlugin();
        if (!hosted) return nullptr;
        // Each VST 3 interface derives from FUnknown, so a class with several of them has several
        // such bases; the cast names the one to convert through.
        return static_cast<Vst3::IAudioProcessor*>(new YAudioPluginVST3Adapter(std::move(hosted)));
      });
}

}  // namespace

YEXPORT Vst3::IPluginFactory* GetPluginFactory() {
  static Vst3::CPluginFactory factory(GetFactoryInfo(),
                                      {{GetClassInfo(), CreateVST3PluginInstance}});
  // Hosts release the factory when they are done, so each call adds the reference that they will
  // give back.
  factory.addRef();
  return &factory;
}

// Hosts call these right after loading the library and right before they let go of it. Everything
// starts and ends with the plug-ins themselves.
YEXPORT bool ModuleEntry(void*) {
  // Hosts take false for a failed start and give the library up.
  return true;
}
YEXPORT bool ModuleExit() {
  return true;
}
YEXPORT bool InitDll() {
  return true;
}
YEXPORT bool ExitDll() {
  return true;
}
