#include "gui/window/windows.h"

#include <algorithm>

#include "gui/window/control.h"
#include "gui/window/style.h"
#include "library/module_link.h"
#include "platform/desktop.h"
#include "text/exception.h"

constinit YWindows* YWindows::instance = nullptr;
constinit YWindows* YWindows::own = nullptr;

void YWindows::Start(YModule& module) {
  module.AddService("YWindowsConfiguration", AdoptGlobalInstance);
}

int64_t YWindows::AdoptGlobalInstance(YModule&, YEventArguments& arguments) {
  auto* const shared = arguments[0].As<YWindows*>();
  if (!shared || (instance && !instance->windows.empty())) return 0;
  instance = shared;
  shared->adopters_.push_back({&instance, &own});
  return 0;
}

void YWindowsModule::DLLLoaded(const YDynamicLibrary& library) {
  guarded("YWindowsModule::DLLLoaded", [&] {
    YEventArguments arguments{{YWindows::GetInstance(), 0, 0, 0}};
    if (YWindows::GetInstance()) library.CallService("YWindowsConfiguration", arguments);
  });
}

YWindows::YWindows(std::unique_ptr<YWindowServices> services,
                   std::unique_ptr<plat::Desktop> desktop)
    : services_(std::move(services)),
      windowSystem_(std::make_unique<YWindowSystem>(std::move(desktop))) {}

/// Other modules live on, and go back to their own.
YWindows::~YWindows() {
  for (const Adopter& adopter : adopters_) *adopter.instance = *adopter.own;
}

void YWindows::CreateGlobalInstance(std::unique_ptr<YWindowServices> services,
                                    std::unique_ptr<YStyle> style,
                                    std::unique_ptr<plat::Desktop> desktop) {
  if (instance) return;
  if (!desktop) desktop = plat::Desktop::OpenX11();
  std::unique_ptr<YWindows> made(new YWindows(std::move(services), std::move(desktop)));
  made->currentStyle_ = style ? std::move(style) : made->services_->MakeDefaultStyle();
  made->currentStyle_->LoadDefinition();
  instance = own = made.release();
}

void YWindows::DestroyGlobalInstance() {
  instance = own;
  // A window that somebody has forgotten keeps what it needs.
  if (own && !own->windows.empty()) return;
  delete std::exchange(own, nullptr);
  instance = nullptr;
}

void YWindows::RefreshStyle(const YStyle& style) {
  for (YControl* const window : std::vector(windows)) {
    // A host that gives an editor another size may close others.
    const bool lives = std::ranges::find(windows, window) != windows.end();
    if (lives && &window->GetStyle() == &style) window->FollowStyle();
  }
}

void YWindows::SetCursorOverride(YStdCursor cursor) {
  cursorOverride = cursor;
  UpdateCursor();
}

void YWindows::ClearCursorOverride() {
  cursorOverride.reset();
  UpdateCursor();
}

void YWindows::UpdateCursor() {
  if (YControl* const window = windowSystem_->GetForegroundWindow())
    window->GetUnderCursorAndUpdate();
}
