/*
 * Makes the plug-in's editor and carries parameter changes between its controls and the automation
 * adapters. Make ensures that the process has a window system, replacing one whose display is lost
 * once no window is left on it, then returns a window that builds YKestovaEditor inside its root.
 * A change made in a control goes out through OnParameterChange, while UpdateParameter and
 * UpdateAllParameters bring the controls up to date in the other direction.
 */
#include "shell/editor/kestova_editor.h"

#include "gui/controls/message_window.h"
#include "gui/forms/form_services.h"
#include "gui/style/style_settings.h"
#include "gui/window/style.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "text/exception.h"

namespace {

/// A display that has gone makes room for the next one when none of its windows is left. Closed
/// editors are kept for the next time, which never comes for these.
void LeaveLostDisplay() {
  // Gathered first, because destroying an editor may alter the window list that is being walked.
  std::vector<YAudioPlugin*> plugins;
  for (YControl* const window : YWindows::GetInstance()->windows) {
    auto* const root = dynamic_cast<YAudioPlugin::YEditor*>(window);
    if (root && !root->plugin.IsEditorVisible()) plugins.push_back(&root->plugin);
  }
  for (YAudioPlugin* const plugin : plugins) plugin->DestroyEditor();
  if (YWindows::GetInstance()->windows.empty()) YWindows::DestroyGlobalInstance();
}

/// All plug-ins of a process share their windows and the skin of the first one.
bool CreateWindowSystem() {
  if (YWindows::GetInstance() && YWindows::GetInstance()->GetWindowSystem().IsLost())
    LeaveLostDisplay();
  if (YWindows::GetInstance()) return true;
  try {
    YWindows::CreateGlobalInstance(std::make_unique<YFormServices>(),
                                   YStyleSettings::CreateStyle());
    return true;
  } catch (const YException&) {
    YShowSystemMessage(
        Translate("Could not load required resources. The software hasn't been installed "
                  "correctly. Please reinstall the software and contact our support if it won't "
                  "help."));
    return false;
  }
}

}  // namespace

std::unique_ptr<YPluginEditor> YKestovaEditor::Make(YKestovaAudioEffectPlugin& plugin) {
  if (!CreateWindowSystem()) return nullptr;
  // The function runs with the root that the window supplies. It holds a reference to the plug-in,
  // which must therefore outlive it.
  return std::make_unique<YEditorWindow>(plugin, [&plugin](YAudioPlugin::YEditor& root) {
    return std::make_unique<YKestovaEditor>(plugin, root);
  });
}

// slots_ is built with footRow_, so footRow_ must be declared before it: members are initialized
// in declaration order, whatever this list says.
YKestovaEditor::YKestovaEditor(YKestovaAudioEffectPlugin& plugin, YAudioPlugin::YEditor& root)
    : plugin_(plugin),
      parameters_(root.AddChild<YPluginParameters>("MainPluginParameters", false)),
      titleBar_(plugin, root),
      footRow_(plugin, root),
      slots_(plugin, root, footRow_) {
  root.SetClientControl(&parameters_);
  root.OnTick.ForwardTo(parameters_.OnTick);
  parameters_.OnPluginParameterChange.AddHandler<&YKestovaEditor::OnParameterChange>(*this);
  parameters_.CreateControls(plugin.GetEffect());
  for (YAutomationAdapter* const adapter : plugin.parameters.GetAutomationAdapters())
    adapter->ConnectEditor();
}

void YKestovaEditor::UpdateParameter(int32_t effectIndex) {
  parameters_.UpdateParameterControl(effectIndex);
}

void YKestovaEditor::UpdateAllParameters() {
  parameters_.UpdateAllControls();
  titleBar_.ActualiseWindows();
}

void YKestovaEditor::OnParameterChange(const YOnItemParams<int32_t>& event) {
  YAutomationAdapter* const adapter = plugin_.parameters.FindEffectParameter(event.item);
  // A parameter without an adapter has nowhere to send the edit, so its change ends here.
  if (adapter) adapter->SendEdit();
}
