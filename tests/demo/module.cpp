// The demonstration effect as a plug-in of its own, which hosts can tell from the product.
#include "demo/effect.h"
#include "demo/panel.h"
#include "demo/places.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/windows.h"
#include "module/product.h"
#include "platform/vst/vst2_records.h"
#include "shell/editor/kestova_editor.h"

namespace {

/// The deepest one, of those that can be seen.
const YControl* FindControl(const YControl& owner, const YString& name) {
  for (const auto& child : owner.children) {
    // A hidden control keeps everything within it from the search, even children that are marked
    // visible themselves.
    if (!child->visible) continue;
    if (const YControl* const found = FindControl(*child, name)) return found;
    if (child->identifier == name) return child.get();
  }
  return nullptr;
}

void Fill(DemoPlace& place, const YControl& control) {
  const auto* const editor = dynamic_cast<const YGraphEditor*>(&control);
  // Either rectangle is relative to the control; its position and the window's corner are added
  // below to reach the screen.
  const YRect rect = editor ? editor->GetPlot() : YRect::At({}, control.GetEffectiveSize());
  const YPoint window =
      YWindows::GetInstance()->GetWindowSystem().GetRectangle(*control.rootWindow).TopLeft();
  const YRect found = rect + control.GetAbsolutePosition() + window;
  place = {found.left, found.top, found.right, found.bottom, {}};
  // copy writes no terminator: the empty braces above have zeroed the array, and stopping at 63
  // characters leaves the last zero in place.
  control.rootWindow->identifier.ToStdString().copy(place.window, sizeof place.window - 1);
}

int64_t FindPlace(YModule&, YEventArguments& arguments) {
  const YWindows* const windows = YWindows::GetInstance();
  if (!windows) return 0;
  const YString name = YString::FromCString(arguments[0].As<const char*>());
  auto& place = *arguments[1].As<DemoPlace*>();
  if (name.IsEmpty()) {
    const YControl* const window = windows->GetWindowSystem().GetForegroundWindow();
    if (window) Fill(place, *window);
    return window != nullptr;
  }
  for (const YControl* const window : windows->windows) {
    // Closed windows are passed over. When no window has the control, place stays as the caller
    // left it.
    const YControl* const found = window->windowOpen ? FindControl(*window, name) : nullptr;
    if (!found) continue;
    Fill(place, *found);
    return 1;
  }
  return 0;
}

constexpr YSubsystem kSubsystems[] = {
    {YWindows::Start, YWindows::DestroyGlobalInstance},
    {[](YModule& module) { module.AddService(kFindPlace, FindPlace); }, [] {}},
};
// The comma makes the call part of a static's initializer, so the subsystems are registered
// without any code having to ask for it.
[[maybe_unused]] const bool known = (YModule::SetSubsystems(kSubsystems), true);

}  // namespace

// Hosts find the plug-in of a saved project by its ids, so a change here would lose it there. The
// VST3 one has sixteen characters, as many as a class ID has bytes.
const YProductIdentity kProductIdentity{.name = "YDemo",
                                        .vst2 = Vst2::fourCharacters("YDem"),
                                        .vst3 = "KestovaDemoPlugi",
                                        .category = "Fx|Stereo"};

std::unique_ptr<YHostedPlugin> CreateKestovaAudioEffectPlugin() {
  auto hosted = std::make_unique<YHostedPlugin>();
  auto plugin = std::make_unique<YKestovaAudioEffectPlugin>();
  plugin->Initialize("YDemo", "Kestova", YCallEffect<YDemoEffect>, {700, 0});
  // The cast holds only as long as Initialize is given YDemoEffect as the effect to make.
  auto* const effect = static_cast<YDemoEffect*>(plugin->GetEffect());
  if (!effect) return nullptr;
  effect->makeEditor = [effect](YPluginEditorRecord& editor) {
    return std::make_unique<YDemoPanel>(*effect, *editor.userArea);
  };
  // This captures the object and not the unique_ptr, which is empty after the move below; the
  // object itself stays where it is.
  plugin->makeEditor = [&shell = *plugin] { return YKestovaEditor::Make(shell); };
  hosted->plugin = std::move(plugin);
  return hosted;
}
