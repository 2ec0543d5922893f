/*
 * Lets several modules share one set of windows. In each module, instance is the set in use and
 * own the one it made itself; Use switches between them, moves the module's entry from one user
 * list to the other and directs wake-ups to the new desktop. A loading module hands its set to the
 * loaded library through the service that Start registers. When a set is destroyed, its remaining
 * users go back to their own.
 */
#include "gui/window/windows.h"

#include <algorithm>

#include "core/event.h"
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
  // Open windows stand in the list of the present instance, so a switch has to wait until there
  // are none.
  if (!shared || (instance && !instance->windows.empty())) return 0;
  Use(shared);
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
  while (!users_.empty()) users_.back().useOwn();
}

void YWindows::Use(YWindows* windows) {
  if (instance) {
    // The address of ProcessEvents identifies this module's entry. Removing it here is also what
    // lets the destructor's loop come to an end.
    std::erase_if(instance->users_, [](const User& user) {
      return user.processEvents == YEventProcessor::ProcessEvents;
    });
  }
  instance = windows;
  if (!windows) return YEventProcessor::SetWakeUp(nullptr, nullptr);
  windows->users_.push_back({YEventProcessor::ProcessEvents, [] { Use(own); }});
  YEventProcessor::SetWakeUp([](void* waiting) { static_cast<plat::Desktop*>(waiting)->Wake(); },
                             &windows->windowSystem_->GetDesktop());
}

void YWindows::ProcessEvents() {
  // A handler may end its module, or all windows.
  for (size_t i = 0; instance && i < instance->users_.size(); ++i)
    instance->users_[i].processEvents();
}

void YWindows::CreateGlobalInstance(std::unique_ptr<YWindowServices> services,
                                    std::unique_ptr<YStyle> style,
                                    std::unique_ptr<plat::Desktop> desktop) {
  if (instance) return;
  if (!desktop) desktop = plat::Desktop::OpenX11();
  std::unique_ptr<YWindows> made(new YWindows(std::move(services), std::move(desktop)));
  made->currentStyle_ = style ? std::move(style) : made->services_->MakeDefaultStyle();
  // If this throws, the unique_ptr still owns the object, and neither own nor instance has seen
  // it.
  made->currentStyle_->LoadDefinition();
  own = made.release();
  Use(own);
}

// Gives up an adopted instance first. The exchange makes own null before the destructor runs;
// otherwise useOwn would enter this module in the dying list again and again.
void YWindows::DestroyGlobalInstance() {
  Use(own);
  // A window that somebody has forgotten keeps what it needs.
  if (own && own->windows.empty()) delete std::exchange(own, nullptr);
}

void YWindows::RefreshStyle(YStyle& style) {
  // Hosts hear only of sizes that fit in the end.
  for (YControl* const window : windows) {
    if (window->anchored && window->shown && &window->GetStyle() == &style) window->FitStyle();
  }
  // Goes through a copy because FollowStyle may change the list, and looks each pointer up in the
  // real one before using it.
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
