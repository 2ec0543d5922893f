#include "shell/editor/kestova_editor.h"

#include "gui/style/style_settings.h"
#include "gui/window/style.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "shell/editor/window_services.h"
#include "text/exception.h"

namespace {

/// All plug-ins of a process share their windows and the skin of the first one.
bool CreateWindowSystem() {
  if (YWindows::GetInstance()) return true;
  try {
    YWindows::CreateGlobalInstance(std::make_unique<YEditorServices>(),
                                   YStyleSettings::CreateStyle());
    return true;
  } catch (const YException&) {
    // Without a display there is nobody to tell.
    if (const auto desktop = plat::Desktop::OpenX11()) {
      desktop->ShowText(
          Translate("Could not load required resources. The software hasn't been installed "
                    "correctly. Please reinstall the software and contact our support if it won't "
                    "help.")
              .ToStdWide());
    }
    return false;
  }
}

}  // namespace

std::unique_ptr<YPluginEditor> YKestovaEditor::Make(YKestovaAudioEffectPlugin& plugin) {
  if (!CreateWindowSystem()) return nullptr;
  return std::make_unique<YEditorWindow>(plugin, [&plugin](YAudioPlugin::YEditor& root) {
    return std::make_unique<YKestovaEditor>(plugin, root);
  });
}

YKestovaEditor::YKestovaEditor(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root) {
  root.SetCaption(plugin.productName, YCaptionType::Large);
}

void YKestovaEditor::UpdateParameter(int32_t) {}

void YKestovaEditor::UpdateAllParameters() {}
