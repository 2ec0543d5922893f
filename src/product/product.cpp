/*
 * Binds one effect to the shell around it: it states the product's identity, registers the start
 * and end of the window system, and builds the hosted plug-in. CreateKestovaAudioEffectPlugin
 * initializes the shell with the effect's interface, then stores two functions for making editors.
 * The shell's function makes the editor as a whole; the effect's adds a face through MakeFace.
 */
#include "module/product.h"

#include "effect/corvane_effect.h"
#include "effect/editor/corvane_face.h"
#include "effect/effect_interface.h"
#include "gui/window/windows.h"
#include "platform/vst/vst2_records.h"
#include "plugin/editor/plugin_parameters.h"
#include "shell/editor/kestova_editor.h"

namespace {

/// What starts and ends with the library.
constexpr YSubsystem kSubsystems[] = {{YWindows::Start, YWindows::DestroyGlobalInstance}};
// The call has to run while the library's globals are initialized; the comma operator turns it
// into a value that a constant can hold.
[[maybe_unused]] const bool known = (YModule::SetSubsystems(kSubsystems), true);

/// What the effect shows beside its parameters.
std::unique_ptr<YObject> MakeFace(YCorvaneAudioEffectPlugin& effect, YPluginEditorRecord& editor) {
  if (!editor.sideArea) return nullptr;
  YCorvaneFace::Places places{*editor.userArea, *editor.sideArea, {}};
  for (int band = 0; band < YCorvaneFace::kBands; ++band) {
    places.bands[band] = editor.panel->FindControl(
        effect.IndexOf(band, YCorvaneAudioEffectPlugin::BandParameter(0)));
  }
  return std::make_unique<YCorvaneFace>(effect, places);
}

}  // namespace

const YProductIdentity kProductIdentity{.name = "YCorvane",
                                        .vst2 = Vst2::fourCharacters("ZV%%"),
                                        .vst3 = "hjtyxcbnZV%%ZV%%",
                                        .category = "Fx|Stereo",
                                        .webAddress = YCORVANE_WEB_ADDRESS,
                                        .mailAddress = YCORVANE_MAIL_ADDRESS};

std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin() {
  constexpr YEditorSize kMinimumEditorSize{700, 0};
  auto hosted = std::make_unique<YHostedPlugin>();
  auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YCorvane", "Kestova", YCorvaneAudioEffectPluginInterface, kMinimumEditorSize);
  auto* effect = dynamic_cast<YCorvaneAudioEffectPlugin*>(plugin->GetEffect());
  // A missing effect and one of another type both end here, and the unique_ptrs free what was
  // built.
  if (!effect) return nullptr;
  effect->makeEditor = [effect](YPluginEditorRecord& editor) { return MakeFace(*effect, editor); };
  plugin->webAddress = YCORVANE_WEB_ADDRESS;
  plugin->mailAddress = YCORVANE_MAIL_ADDRESS;
  plugin->contactMultiplier = YCORVANE_CONTACT_MULTIPLIER;
  // Captures the object and not the unique_ptr, which the move below empties while the plug-in
  // keeps its address.
  plugin->makeEditor = [&shell = *plugin] { return YKestovaEditor::Make(shell); };
  hosted->plugin = std::move(plugin);
  return hosted;
}
